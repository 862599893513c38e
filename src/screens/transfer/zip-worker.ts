/** Packs in a worker of its own: the app goes on while a large project is compressed. */
import { reasonOf } from "../../platform/failure.ts";
import { buatZipWorkspace, type PackedFile } from "./zip-archive.ts";

export interface ZipRequest {
  name: string;
  files: readonly PackedFile[];
  dirs: readonly string[];
}

export type ZipAnswer = { archive: Blob } | { error: string };

addEventListener("message", ({ data }: MessageEvent<ZipRequest>) => {
  postMessage(pack(data));
});

function pack({ name, files, dirs }: ZipRequest): ZipAnswer {
  try {
    return { archive: buatZipWorkspace(name, files, dirs) };
  } catch (error) {
    return { error: reasonOf(error) };
  }
}
