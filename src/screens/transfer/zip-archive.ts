/** Packs a project into one archive that every system's programs can read. */
import { crc32 } from "../../host/zip-directory.ts";
import { toPlainName } from "../../workspace/model/project-name.ts";

export interface PackedFile {
  /** Relative to the project. */
  path: string;
  data: Uint8Array<ArrayBuffer>;
}

/** What the directory at the end of the archive says of an entry. */
interface Entry {
  name: Uint8Array<ArrayBuffer>;
  mode: number;
  /** The part of its description that stands in front of its content, too. */
  description: Uint8Array<ArrayBuffer>;
  /** Where it begins. */
  offset: number;
}

const LOCAL = 0x04034b50;
const DIRECTORY = 0x02014b50;
const END = 0x06054b50;
/** Version 2.0 of the format, which knows folders and deflate. */
const VERSION = 20;
/** The attributes hold a Unix mode. */
const UNIX = 3;
const UTF8_NAMES = 0x800;
const STORED = 0;
const DEFLATED = 8;
const FILE_MODE = 0o100644;
const FOLDER_MODE = 0o40755;
const UNNAMED = "workspace";

/** The archive's name without its ending, and the name of the one folder in it. */
export function namaZipWorkspace(name: string): string {
  return toPlainName(name) || UNNAMED;
}

/** Throws when a path would lead elsewhere where the archive is unpacked. */
export async function buatZipWorkspace(
  name: string,
  files: readonly PackedFile[],
  dirs: readonly string[],
): Promise<Blob> {
  const top = namaZipWorkspace(name);
  for (const path of [...dirs, ...files.map((file) => file.path)]) checkPath(path);
  const writer = new ArchiveWriter(new Date());
  for (const path of dirs) await writer.add(`${top}/${path}/`, FOLDER_MODE, new Uint8Array());
  for (const { path, data } of files) await writer.add(`${top}/${path}`, FILE_MODE, data);
  return writer.finish();
}

class ArchiveWriter {
  private readonly parts: Uint8Array<ArrayBuffer>[] = [];
  private length = 0;
  private readonly entries: Entry[] = [];
  private readonly time: number;

  constructor(now: Date) {
    this.time = timeOf(now);
  }

  async add(entryName: string, mode: number, content: Uint8Array<ArrayBuffer>): Promise<void> {
    const packed = content.length === 0 ? content : await deflate(content);
    const name = new TextEncoder().encode(entryName);
    const description = numbers(
      [VERSION, 2],
      [UTF8_NAMES, 2],
      [content.length === 0 ? STORED : DEFLATED, 2],
      [this.time, 4],
      [crc32(content), 4],
      [packed.length, 4],
      [content.length, 4],
      [name.length, 2],
      [0, 2],
    );
    this.entries.push({ name, mode, description, offset: this.length });
    this.write(numbers([LOCAL, 4]), description, name, packed);
  }

  finish(): Blob {
    const start = this.length;
    for (const { name, mode, description, offset } of this.entries) {
      const madeBy = numbers([DIRECTORY, 4], [VERSION | (UNIX << 8), 2]);
      const place = numbers([0, 4], [0, 2], [(mode << 16) >>> 0, 4], [offset, 4]);
      this.write(madeBy, description, place, name);
    }
    const count = this.entries.length;
    const size = this.length - start;
    this.write(numbers([END, 4], [0, 4], [count, 2], [count, 2], [size, 4], [start, 4], [0, 2]));
    return new Blob(this.parts, { type: "application/zip" });
  }

  private write(...parts: Uint8Array<ArrayBuffer>[]): void {
    this.parts.push(...parts);
    for (const part of parts) this.length += part.length;
  }
}

/** What "deflate" puts around the packed bytes. Only younger browsers leave it out by themselves. */
const HEAD_BYTES = 2;
const CHECKSUM_BYTES = 4;

/** By the browser itself, which is faster than any script. */
async function deflate(content: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const { readable, writable } = new CompressionStream("deflate");
  const packed = new Response(readable).arrayBuffer();
  const writer = writable.getWriter();
  await Promise.all([writer.write(content), writer.close()]);
  return new Uint8Array(await packed).subarray(HEAD_BYTES, -CHECKSUM_BYTES);
}

/** Each value in so many bytes, the lowest first. */
function numbers(...values: readonly (readonly [value: number, bytes: 2 | 4])[]) {
  const result = new DataView(new ArrayBuffer(values.reduce((sum, [, bytes]) => sum + bytes, 0)));
  let at = 0;
  for (const [value, bytes] of values) {
    if (bytes === 2) result.setUint16(at, value, true);
    else result.setUint32(at, value, true);
    at += bytes;
  }
  return new Uint8Array(result.buffer);
}

/** Local time in steps of two seconds, the date above it, as the format wants it. */
function timeOf(now: Date): number {
  const time = (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1);
  const date = ((now.getFullYear() - 1980) << 9) | ((now.getMonth() + 1) << 5) | now.getDate();
  return ((date << 16) | time) >>> 0;
}

function checkPath(path: string): void {
  const segments = path.split("/");
  if (
    /[\\\0]/.test(path) ||
    segments.some((name) => name === "" || name === "." || name === "..")
  ) {
    throw new Error(`Jalur tidak aman untuk ZIP: ${path}`);
  }
}
