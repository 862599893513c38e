import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { dokumentasi } from "./scripts/dokumentasi.mjs";
import { letakEngineApp } from "./scripts/letak-engine.mjs";
import { penggantiNode } from "./scripts/pengganti-node.mjs";
import { skripHalaman } from "./scripts/skrip-halaman.mjs";

export default defineConfig({
  plugins: [letakEngineApp(), skripHalaman(), dokumentasi(), react()],
  resolve: { alias: penggantiNode },
  build: {
    outDir: "dist/app",
    emptyOutDir: true,
    target: "es2022",
    // Small images travel inside the page: the splash screen shows its logo at once.
    assetsInlineLimit: 8192,
    chunkSizeWarningLimit: 4096,
  },
});
