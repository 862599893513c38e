import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { dokumentasi } from "./scripts/dokumentasi.mjs";
import { letakEngine } from "./scripts/letak-engine.mjs";
import { skripHalaman } from "./scripts/skrip-halaman.mjs";

/**
 * These ask functions that remember nothing. Their files share a process and what is loaded there, which
 * saves most of their time; all others have a process for each file.
 */
const PURE = [
  "tests/editor/**/*.test.ts",
  "tests/engine/{analisis,bahasa,inti,kompilasi,komponen,konfigurasi,lsp,pemformat}/**/*.test.ts",
  "tests/engine/{jaringan,pemula,rute,runtime,util}/**/*.test.ts",
  "tests/engine/server/{klien-sajian,sesi}.test.ts",
  "tests/search/**/*.test.ts",
  "tests/workspace/model/**/*.test.ts",
];

/**
 * In this order the longest files begin: one of them begun last would keep the run from ending. Those that
 * need a browser come after others, which have work while the app is built.
 */
const LONG = [
  /\/(?:penggerak|kwg|program|impatient-user|isi)\.test\./,
  /\/tests\/app\/(?:preview|frame|editor-screen|terminal|transfers|code-editor)\./,
  /\/tests\/(?:app|device|platform)\//,
  /\/tests\/(?:workspace|engine\/(?:eksekusi|server|situs))\//,
];

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    return sorted.toSorted((a, b) => rankOf(a) - rankOf(b));
  }
}

function rankOf({ moduleId }: TestSpecification): number {
  const rank = LONG.findIndex((pattern) => pattern.test(moduleId));
  return rank === -1 ? LONG.length : rank;
}

export default defineConfig({
  plugins: [letakEngine(), skripHalaman(), dokumentasi()],
  test: {
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Until a machine with other work gets to it.
    expect: { poll: { timeout: 30_000 } },
    // Some tests watch the clock; a build machine may have other work. A real fault fails twice.
    retry: process.env.CI ? 1 : 0,
    sequence: { sequencer: LongestFirst },
    // In the order of their names: the short files come last.
    projects: [
      { extends: true, test: { name: "shared", isolate: false, include: PURE } },
      {
        extends: true,
        test: {
          name: "alone",
          globalSetup: "tests/bantuan/build-once.ts",
          include: ["tests/**/*.test.{ts,tsx}"],
          exclude: PURE,
        },
      },
    ],
  },
});
