import { defineConfig } from "vitest/config";
import { dokumentasi } from "./scripts/dokumentasi.mjs";
import { letakEngine } from "./scripts/letak-engine.mjs";
import { skripHalaman } from "./scripts/skrip-halaman.mjs";

export default defineConfig({
  plugins: [letakEngine(), skripHalaman(), dokumentasi()],
  test: {
    globalSetup: "tests/bantuan/build-once.ts",
    include: ["tests/**/*.test.{ts,tsx}"],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Until a machine with other work gets to it.
    expect: { poll: { timeout: 30_000 } },
    // Some tests watch the clock; a build machine may have other work. A real fault fails twice.
    retry: process.env.CI ? 1 : 0,
  },
});
