import { defineConfig } from "vitest/config";
import { letakEngine } from "./scripts/letak-engine.mjs";

export default defineConfig({
  plugins: [letakEngine()],
  test: {
    include: ["tests/**/*.test.{ts,tsx}"],
    testTimeout: 20_000,
  },
});
