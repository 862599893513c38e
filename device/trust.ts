/** Whether the terminal's `kwg` may run code of the folder that it is called in. */
import { realpathSync } from "node:fs";
import { join, sep } from "node:path";
import { menjalankanKodeProyek } from "../src/engine/cli/bantuan.ts";
import { TRUST_RECORD } from "../src/platform/device-protocol.ts";
import { readRecord } from "./key-value.ts";

export const UNTRUSTED =
  "✖ Workspace ini hasil impor dan belum dipercaya, jadi kode workspace tidak dijalankan. Periksa isinya, lalu ketuk Percayai pada banner editor atau di Setelan.";

/** `data` is the host's data folder. Outside of the app's own folder the user answers for himself. */
export function isRefused(action: string | undefined, folder: string, data: string): boolean {
  if (!menjalankanKodeProyek(action)) return false;
  const trusted = readRecord(join(data, "records"), TRUST_RECORD);
  // A record that says neither was damaged.
  if (trusted === null || trusted === "true") return false;
  const documents = realpathSync(join(data, "documents"));
  return `${realpathSync(folder)}${sep}`.startsWith(`${documents}${sep}`);
}
