import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { dokumentasi } from "./scripts/dokumentasi.mjs";
import { letakEngine } from "./scripts/letak-engine.mjs";
import { skripHalaman } from "./scripts/skrip-halaman.mjs";

/** These let the disk of their process fail, or end it with work under way. */
const ALONE = [
  "tests/workspace/disk/disk-crash.test.ts",
  "tests/workspace/store/impatient-user.test.ts",
  "tests/workspace/store/**/{import-crash,typing-order}.test.ts",
];

/**
 * In this order the longest files begin: one of them begun last would keep the run from ending. The first ones
 * have much to do with few modules, while those of the others are read, and the app is built for the browser.
 */
const LONG = [
  /\/(?:impatient-user|penggerak|kwg|program|isi|rename\/acak)\.test\./,
  /\/tests\/workspace\/(?:disk|store)\/|\/git-panel\./,
  /\/tests\/app\/(?:preview|terminal|transfers|engine-package|doc-examples|program-host|code-editor)\./,
  // The first ones compute and the others wait: by their size they come well mixed.
  /\/tests\/(?:app|device|platform|scripts)\//,
  /\/tests\/(?:host|screens|ui|workspace|engine\/(?:basisdata|cli|eksekusi|server|situs))\//,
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
    globalSetup: "tests/bantuan/build-once.ts",
    isolate: false,
    // Threads that help to tidy up the memory cost more of the processor's time than they save.
    execArgv: ["--single-threaded-gc"],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Until a machine with other work gets to it.
    expect: { poll: { timeout: 30_000 } },
    // Some tests watch the clock; a build machine may have other work. A real fault fails twice.
    retry: process.env.CI ? 1 : 0,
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
