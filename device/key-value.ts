/** Small records of the app, one file per key. A record is on disk before its request is answered. */
import {
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import {
  type DeviceMethods,
  type PageChange,
  TEXTS_RECORD,
} from "../src/platform/device-protocol.ts";
import { WHATEVER } from "../src/platform/file-base.ts";
import { utf8ByteLength } from "../src/platform/utf8.ts";
import { appendFlushed, flush, writeAtomic } from "./atomic-write.ts";
import { deleteTemporaries } from "./delete-tree.ts";
import { type Methods, numberOf, textOf, type Unchecked } from "./parameters.ts";
import { RequestError, systemCode } from "./request-error.ts";

/** Kept free for `TEXTS_RECORD`, whose old version stays until the new one is whole. */
const RESERVE_BYTES = 1024 * 1024;
/** With less room on the phone there is none for a reserve: his files need it. */
const LEAST_FREE_BYTES = 8 * RESERVE_BYTES;
const KEY = /^[A-Za-z0-9][A-Za-z0-9._-]{0,199}$/;

type KeyValueMethods = Pick<DeviceMethods, Extract<keyof DeviceMethods, `kv.${string}`>>;

/** For another program of the host; null without a record. */
export function readRecord(folder: string, key: string): string | null {
  return read(join(folder, `${key}.txt`));
}

export function keyValueMethods(folder: string): Methods<KeyValueMethods> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  deleteTemporaries(folder);
  const reserve = join(folder, "cadangan");
  const takeReserve = () => {
    try {
      writeFileSync(reserve, Buffer.alloc(RESERVE_BYTES));
    } catch {
      // On a full phone the file is as long as there was room.
    }
  };
  const keepReserve = () => {
    const taken = statSync(reserve, { throwIfNoEntry: false })?.size ?? 0;
    const { bavail, bsize } = statfsSync(folder);
    if (taken < RESERVE_BYTES && bavail * bsize >= LEAST_FREE_BYTES) takeReserve();
  };
  keepReserve();
  const fileOf = (key: string): string => {
    if (!KEY.test(key)) throw new RequestError("BAD_REQUEST", `Nama catatan tidak sah: ${key}`);
    return join(folder, `${key}.txt`);
  };
  /** The last one of each whole file. */
  const changes = new Map<string, PageChange>();
  const changeOf = (p: Unchecked<Parameters<KeyValueMethods["kv.remove"]>[0]>): PageChange => ({
    page: textOf(p, "page"),
    number: numberOf(p, "number"),
  });
  /** A later change of the page has overtaken this one on its way. */
  const isLate = (file: string, { page, number }: PageChange): boolean => {
    const last = changes.get(file);
    return last?.page === page && last.number > number;
  };
  /** Passes over a change that is late, unless the later one failed. */
  const changeFile = (
    p: Unchecked<Parameters<KeyValueMethods["kv.remove"]>[0]>,
    work: (file: string) => void,
  ): void => {
    const file = fileOf(textOf(p, "key"));
    const change = changeOf(p);
    if (isLate(file, change)) return;
    work(file);
    changes.set(file, change);
    flush(folder);
  };
  return {
    "kv.get": (p) => read(fileOf(textOf(p, "key"))),
    "kv.set": (p) => {
      const value = textOf(p, "value");
      changeFile(p, (file) => {
        const write = () => writeAtomic(file, value, utf8ByteLength(value), [WHATEVER]);
        try {
          write();
        } catch (error) {
          const isFull = systemCode(error) === "ENOSPC";
          if (p.key !== TEXTS_RECORD || !isFull || !existsSync(reserve)) throw error;
          rmSync(reserve);
          try {
            write();
          } finally {
            // Before others fill the room: the next version needs it again.
            takeReserve();
          }
        }
      });
    },
    "kv.append": (p) => {
      const file = fileOf(textOf(p, "key"));
      const value = textOf(p, "value");
      // One addition may overtake another: each says itself where it belongs.
      if (!isLate(file, changeOf(p))) appendFlushed(file, value);
    },
    "kv.setAside": (p) => {
      const target = fileOf(textOf(p, "as"));
      changeFile(p, (file) => renameSync(file, target));
    },
    "kv.remove": (p) => {
      changeFile(p, (file) => rmSync(file, { force: true }));
      if (p.key === TEXTS_RECORD) keepReserve();
    },
  };
}

function read(file: string): string | null {
  try {
    return readFileSync(file, "utf8");
  } catch (error) {
    // Without the folder nothing is known about the record.
    if (systemCode(error) === "ENOENT" && existsSync(dirname(file))) return null;
    throw error;
  }
}
