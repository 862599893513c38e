/** Runs before each test file of a process that others have used, too: what their modules remember goes. */
import { vi } from "vitest";

vi.resetModules();
