import { defineConfig } from "vite";

/** The device host: four programs for Node.js. The packages that they use stay outside, but for `ws`. */
export default defineConfig({
  publicDir: false,
  // To import a CommonJS package, Node.js first reads what it exports, which takes as long as its own start.
  ssr: { noExternal: ["ws"] },
  build: {
    ssr: true,
    target: "node20",
    outDir: "dist/device",
    emptyOutDir: true,
    rollupOptions: {
      input: {
        keeper: "device/keeper.ts",
        main: "device/main.ts",
        kwg: "device/kwg.ts",
        "query-process": "device/query-process.ts",
      },
    },
  },
});
