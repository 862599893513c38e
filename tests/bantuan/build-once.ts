/**
 * What tests run as users get it: the device host, the app, and pages of the tests' own. They are
 * built once in a run, by the first test that needs them, while others wait.
 */
import { existsSync, mkdirSync, mkdtempSync, rmdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { Rolldown } from "vite";
import { jalankanDiam } from "../../scripts/langkah.mjs";
import { testPages } from "./test-pages.ts";

export const PROJECT = fileURLToPath(new URL("../..", import.meta.url));
const WAIT_MS = 50;

/** Vitest calls this before all tests, for each of its projects, and what it returns after them. */
export default function setup(): () => void {
  const { env } = process;
  mkdirSync(join(PROJECT, "dist"), { recursive: true });
  const folder = (env.TEST_BUILD ??= mkdtempSync(join(PROJECT, "dist", ".test-")));
  // To read them takes a Node.js as long as its whole start, and the tests start hundreds.
  env.TEST_CERTIFICATES ??= env.NODE_EXTRA_CA_CERTS ?? "";
  delete env.NODE_EXTRA_CA_CERTS;
  return () => rmSync(folder, { recursive: true, force: true });
}

/** Returns the folder with "device", the host's programs, and "app", with every page at its path. */
export function buildOnce(): Promise<string> {
  return once("all", buildAll);
}

/** The browser may still be on its way when the first tests run. */
export async function browserOnce(): Promise<void> {
  await once("browser", async () => {
    const command = [process.execPath, join(PROJECT, "scripts/siapkan.mjs"), "--peramban"];
    await jalankanDiam(command, { env: { PERAMBAN_MENYUSUL: "" } });
  });
}

async function once(name: string, build: (folder: string) => Promise<void>): Promise<string> {
  const folder = join(process.env.TEST_BUILD ?? "", name);
  const done = `${folder}-done`;
  const begun = `${folder}-begun`;
  while (!existsSync(done)) {
    if (!claim(begun)) {
      await new Promise((resolve) => setTimeout(resolve, WAIT_MS));
      continue;
    }
    try {
      await build(folder);
    } catch (error) {
      rmdirSync(begun);
      throw error;
    }
    mkdirSync(done);
  }
  return folder;
}

/** True for the only one who has made the folder. */
function claim(folder: string): boolean {
  try {
    mkdirSync(folder);
    return true;
  } catch {
    return false;
  }
}

async function buildAll(folder: string): Promise<void> {
  const { build } = await import("vite");
  const common = { root: PROJECT, logLevel: "error" } as const;
  const pages = testPages(PROJECT);
  // Vitest has another word there, by which React would do all its work twice.
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  await Promise.all([
    build({
      ...common,
      configFile: join(PROJECT, "vite.device.config.ts"),
      build: { outDir: join(folder, "device") },
    }),
    build({
      ...common,
      plugins: [pages.plugin],
      build: {
        outDir: join(folder, "app"),
        rolldownOptions: {
          input: [join(PROJECT, "index.html"), ...pages.files],
          output: { strictExecutionOrder: true, codeSplitting: { groups: [asForUsers()] } },
        },
      },
    }),
  ]).finally(() => {
    process.env.NODE_ENV = NODE_ENV;
  });
}

/**
 * What the app loads at its start comes in one file, as in the build for users. Bundlers would else split
 * it into dozens, by which of the pages needs what. Each module there runs only when a page imports it.
 */
function asForUsers(): Rolldown.CodeSplittingGroup {
  const start = new Set<string>();
  const collect = (id: string, context: Rolldown.ChunkingContext) => {
    if (start.has(id)) return;
    start.add(id);
    for (const next of context.getModuleInfo(id)?.importedIds ?? []) collect(next, context);
  };
  return {
    name(id, context) {
      if (start.size === 0) collect(join(PROJECT, "src/app/main.tsx"), context);
      return start.has(id) ? "start" : null;
    },
  };
}
