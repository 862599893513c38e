// For a folder that is about to get its name: the system stores names within seconds, and what is in the files half a
// minute later. When a phone's battery dies in between, a build of empty files would count as whole.
import { closeSync, fsyncSync, openSync, readdirSync } from "node:fs";
import { join } from "node:path";

export function simpanFolder(folder) {
  for (const entri of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entri.isFile()) continue;
    const berkas = openSync(join(entri.parentPath, entri.name), "r+");
    fsyncSync(berkas);
    closeSync(berkas);
  }
}
