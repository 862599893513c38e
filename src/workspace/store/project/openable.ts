/** Whether a file's content is something that an editor can show and write back unchanged. */
import { reasonOf } from "../../../platform/failure.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../../../platform/file-limits.ts";
import { hasHugeLine } from "../../model/large-file.ts";
import { absPath, currentProject } from "./project.ts";

/** Null for strict UTF-8 text within the limits, else the reason for the user. */
export function reasonNotText(path: string): string | null {
  const project = currentProject();
  const status = project?.memory.status(absPath(path));
  if (!project || !status?.isFile()) return "berkas tidak ada";
  const reason = reasonOfSize(status.size);
  if (reason !== null) return reason;
  try {
    const text = project.memory.readText(absPath(path));
    if (hasHugeLine(text)) return "ada baris yang terlalu panjang";
    return isSurelyText(text) || project.disk.readFileState(path).kind === "text"
      ? null
      : "biner/bukan UTF-8";
  } catch (error) {
    return `tidak dapat dibaca: ${reasonOf(error)}`;
  }
}

/** In bytes. */
export function reasonOfSize(size: number): string | null {
  if (size <= MAX_WORKSPACE_FILE_BYTES) return null;
  return `berkas besar ${Math.round(size / 1048576)} MB`;
}

/**
 * A file that is no text comes with one unit per byte. Where that can be ruled out, the disk need not
 * be asked.
 */
function isSurelyText(text: string): boolean {
  if (text.includes("\0")) return false;
  return /[\u0100-\uffff]/.test(text) || !/[\x80-\xff]/.test(text);
}
