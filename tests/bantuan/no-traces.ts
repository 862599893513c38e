/** Runs before each test file of a process that others have used, too: what their modules remember goes. */
import { expect, vi } from "vitest";

/**
 * These ask functions that remember nothing, or pages in a browser: they go on with the modules that are
 * there, which saves most of the time that short ones take.
 */
const WITHOUT_MEMORY = [
  "(?:app|editor|search|workspace/model)/",
  "engine/(?:analisis|bahasa|inti|kompilasi|komponen|konfigurasi|lsp|pemformat)/",
  "engine/(?:jaringan|pemula|rute|runtime|util)/",
  "engine/server/(?:klien-sajian|sesi)\\.test",
];
const KEEPS_MODULES = new RegExp(`/tests/(?:${WITHOUT_MEMORY.join("|")})`);

/** What remembers nothing may still have been loaded by a file that put something else in a module's place. */
const state = globalThis as { keepsModules?: boolean };
const keepsModules = KEEPS_MODULES.test(expect.getState().testPath ?? "");
if (!keepsModules || !state.keepsModules) vi.resetModules();
state.keepsModules = keepsModules;
