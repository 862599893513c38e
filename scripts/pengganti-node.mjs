// Engine code imports Node's modules by these names; in the app other files stand in for them.
import { fileURLToPath } from "node:url";

const PENGGANTI = {
  "node:crypto": "crypto",
  "node:fs": "fs",
  "node:net": "net",
  "node:os": "os",
  "node:path": "path",
  "node:perf_hooks": "perf-hooks",
  "node:url": "url",
  "node:util": "util",
  "node:vm": "vm",
  "node:worker_threads": "worker-threads",
};

/** Aliases for Vite. */
export const penggantiNode = Object.entries(PENGGANTI).map(([find, nama]) => ({
  find,
  replacement: fileURLToPath(new URL(`../src/host/shims/${nama}.ts`, import.meta.url)),
}));
