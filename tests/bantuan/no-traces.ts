/** Runs before each test file of a process that others have used, too: what their modules remember goes. */
import { expect, vi } from "vitest";
import { readNeeds } from "./test-needs.ts";

/** What remembers nothing may still have been loaded by a file that put something else in a module's place. */
const state = globalThis as { keepsModules?: boolean };
const needs = readNeeds(expect.getState().testPath ?? "");
// To go on with the modules that are there saves most of the time that short files take.
const keepsModules = needs.has("stateless") || needs.has("browser");
if (!keepsModules || !state.keepsModules) vi.resetModules();
state.keepsModules = keepsModules;
