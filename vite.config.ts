import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { letakEngineApp } from "./scripts/letak-engine.mjs";
import { skripHalaman } from "./scripts/skrip-halaman.mjs";

/**
 * Engine code imports Node's modules by these names; in the page these files stand in for them.
 */
const STAND_INS = {
  "node:crypto": "crypto",
  "node:fs": "fs",
  "node:net": "net",
  "node:os": "os",
  "node:path": "path",
  "node:perf_hooks": "perf-hooks",
  "node:url": "url",
  "node:util": "util",
  "node:vm": "vm",
};

const standInPath = (name: string) =>
  fileURLToPath(new URL(`src/host/shims/${name}.ts`, import.meta.url));

export default defineConfig({
  plugins: [letakEngineApp(), skripHalaman(), react()],
  resolve: {
    alias: Object.entries(STAND_INS).map(([name, file]) => ({
      find: name,
      replacement: standInPath(file),
    })),
  },
  build: {
    outDir: "dist/app",
    emptyOutDir: true,
    target: "es2022",
    // Small images travel inside the page: the splash screen shows its logo at once.
    assetsInlineLimit: 8192,
    chunkSizeWarningLimit: 4096,
  },
});
