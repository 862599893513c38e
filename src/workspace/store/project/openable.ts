/** Whether a file's content is something that an editor can show and write back unchanged. */
import { reasonOf } from "../../../platform/failure.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../../../platform/file-limits.ts";
import { hasHugeLine } from "../../model/large-file.ts";
import { absPath, currentProject } from "./project.ts";

const NO_TEXT = "biner/bukan UTF-8";

/** Null for strict UTF-8 text within the limits, else the reason for the user. */
export function reasonNotText(path: string): string | null {
  const project = currentProject();
  const status = project?.memory.status(absPath(path));
  if (!project || !status?.isFile()) return "berkas tidak ada";
  const reason = reasonOfSize(status.size);
  if (reason !== null) return reason;
  try {
    if (project.memory.isText(absPath(path)) === false) return NO_TEXT;
    if (hasHugeLine(project.memory.readText(absPath(path)))) {
      return "ada baris yang terlalu panjang";
    }
    const isText =
      project.memory.isText(absPath(path)) ?? project.disk.readFileState(path).kind === "text";
    return isText ? null : NO_TEXT;
  } catch (error) {
    return `tidak dapat dibaca: ${reasonOf(error)}`;
  }
}

/** In bytes. */
export function reasonOfSize(size: number): string | null {
  if (size <= MAX_WORKSPACE_FILE_BYTES) return null;
  return `berkas besar ${Math.round(size / 1048576)} MB`;
}
