/**
 * A device host's files and records inside this process, for pages that need nothing else of it. It can
 * be ended at any step of its work, like a program of its own: nothing that it calls from then on changes
 * the disk, and no request is answered until it is started again.
 */
import { join } from "node:path";
import { vi } from "vitest";
import type { findMethod, Method } from "../../device/parameters.ts";
import type { toRequestError } from "../../device/request-error.ts";
import { type Fault, injectFaults } from "../device/faults.mjs";
import type { Answer, PageDevice } from "./page-globals.ts";

interface Program {
  methods: Record<string, Method>;
  findMethod: typeof findMethod;
  toRequestError: typeof toRequestError;
}

/** The one that is at work, which takes no time of its own to be interrupted in. */
let working: KillableDevice | null = null;

injectFaults(
  () => (working?.isEnded ? { kill: 0 } : (working?.fault ?? null)),
  () => {
    if (working) working.isEnded = true;
    throw new Error("The device has ended.");
  },
);

export class KillableDevice implements PageDevice {
  readonly origin = "http://perangkat";
  readonly cookie = "kawung=";
  readonly key = "";
  /** What goes wrong. */
  fault: Fault | null = null;
  isEnded = false;
  private readonly data: string;
  private program: Program | null = null;

  constructor(data: string) {
    this.data = data;
  }

  /** As a program that remembers nothing. */
  async start(): Promise<void> {
    vi.resetModules();
    const { PrivateFolder } = await import("../../device/private-folder.ts");
    const { fileMethods } = await import("../../device/files.ts");
    const { keyValueMethods } = await import("../../device/key-value.ts");
    const { findMethod } = await import("../../device/parameters.ts");
    const { toRequestError } = await import("../../device/request-error.ts");
    const folder = new PrivateFolder(join(this.data, "documents"));
    const methods = {
      ...fileMethods(folder),
      ...keyValueMethods(join(this.data, "records")),
      upload: fileMethods(folder)["file.write"],
      "lease.take": () => ({ documents: folder.path }),
      "device.ping": () => {},
    };
    this.program = { methods, findMethod, toRequestError };
    this.fault = null;
    this.isEnded = false;
  }

  answer(method: string, body: string): Answer | null {
    const { program } = this;
    if (program === null || this.isEnded) return null;
    working = this;
    try {
      const [name = "", parameters] = method.split("?");
      const request = parameters === undefined ? JSON.parse(body) : uploadOf(parameters, body);
      const result = program.findMethod(program.methods, name)(request);
      const isBytes = result instanceof Uint8Array;
      const bytes = Buffer.from(isBytes ? result : JSON.stringify({ result: result ?? null }));
      return { status: 200, bytes: isBytes ? Buffer.concat([Buffer.from("."), bytes]) : bytes };
    } catch (error) {
      if (this.isEnded) return null;
      const { code, message, found } = program.toRequestError(error);
      return { status: 400, bytes: Buffer.from(JSON.stringify({ code, message, found })) };
    } finally {
      working = null;
    }
  }
}

/** It comes as a stream to a real host, and is written in the same steps. */
function uploadOf(parameters: string, text: string): object {
  const terms = new URLSearchParams(parameters);
  return {
    path: terms.get("path"),
    text,
    bytes: Buffer.byteLength(text),
    inside: terms.get("inside") ?? undefined,
    base: terms.getAll("base"),
    page: terms.get("page"),
    number: Number(terms.get("number")),
  };
}
