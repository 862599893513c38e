import { createHash } from "node:crypto";
import { join, relative } from "node:path";
import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { dokumentasi } from "./scripts/dokumentasi.mjs";
import { letakEngine } from "./scripts/letak-engine.mjs";
import { skripHalaman } from "./scripts/skrip-halaman.mjs";
import { type Need, readNeeds, testFiles } from "./tests/bantuan/test-needs.ts";

const ALONE = testFiles(join(import.meta.dirname, "tests"))
  .filter((file) => readNeeds(file).has("alone"))
  .map((file) => relative(import.meta.dirname, file));

/** Another one gives the files other neighbours in their processes, and the same one the same again. */
const { SEED } = process.env;

/**
 * The longest files begin first: one of them begun last would keep the run from ending. The long ones have
 * much to do while the app is built for the browser, and the shortest fill what is left.
 */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = SEED ? shuffle(files, SEED) : await super.sort(files);
    const ranked = sorted.map((file) => ({ file, rank: rankOf(readNeeds(file.moduleId)) }));
    return ranked.toSorted((a, b) => a.rank - b.rank).map(({ file }) => file);
  }
}

/** Those that run alone stay in front: each of them among the others would end the process that these share. */
function shuffle(files: readonly TestSpecification[], seed: string): TestSpecification[] {
  const place = ({ moduleId, project }: TestSpecification) => {
    const name = seed + relative(import.meta.dirname, moduleId);
    return `${project.name} ${createHash("sha1").update(name).digest("hex")}`;
  };
  return files.toSorted((a, b) => (place(a) < place(b) ? -1 : 1));
}

function rankOf(needs: ReadonlySet<Need>): number {
  if (needs.has("longest")) return 0;
  if (needs.has("long")) return 1;
  if (needs.has("browser")) return 2;
  return needs.has("stateless") ? 4 : 3;
}

export default defineConfig({
  plugins: [letakEngine(), skripHalaman(), dokumentasi()],
  test: {
    globalSetup: "tests/bantuan/build-once.ts",
    isolate: false,
    // Threads that help to tidy up the memory cost more of the processor's time than they save.
    execArgv: ["--single-threaded-gc"],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Until a machine with other work gets to it.
    expect: { poll: { timeout: 30_000 } },
    sequence: { sequencer: LongestFirst },
    projects: [
      { extends: true, test: { name: "alone", isolate: true, include: ALONE } },
      // Files share a process, which saves most of the time that short ones take.
      {
        extends: true,
        test: {
          name: "others",
          setupFiles: "tests/bantuan/no-traces.ts",
          include: ["tests/**/*.test.{ts,tsx}"],
          exclude: ALONE,
        },
      },
    ],
  },
});
