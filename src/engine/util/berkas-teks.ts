/** Texts on the disk: what is no text is refused, and a new text takes a file's place at once or not at all. */
import { chmodSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { KesalahanKawung, kodeSistem } from "../kesalahan.ts";

export class KesalahanBerkas extends KesalahanKawung {
  override readonly name = "KesalahanBerkas";
  readonly code: "BUKAN_BERKAS" | "TERLALU_BESAR" | "BUKAN_UTF8";
  constructor(pesan: string, code: KesalahanBerkas["code"]) {
    super(pesan);
    this.code = code;
  }
}

/**
 * Replaces a text by what `sunting` makes of it, and again as long as others change the file meanwhile. The app has this,
 * where its user may be typing in the same file.
 */
export type SuntingTeks = (
  berkas: string,
  sunting: (teks: string | null) => Promise<string>,
) => Promise<void>;

const DEKODER = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true });

export function dekodeTeks(byte: Uint8Array): string {
  try {
    return DEKODER.decode(byte);
  } catch {
    throw new KesalahanBerkas("bukan UTF-8 yang valid", "BUKAN_UTF8");
  }
}

/**
 * Puts a finished file in the place of the old one, which nobody ever sees half written. A file that is
 * protected stays as it is, although its folder would allow to replace it. `berkas` is no link; its rights stay.
 */
export function timpaBerkas(berkas: string, teks: string, sebelumnya: () => void = () => {}): void {
  const { mode } = statSync(berkas);
  if ((mode & 0o222) === 0) throw new Error("hanya dapat dibaca; tidak diubah");
  const izin = mode & 0o7777;
  const proses = globalThis.process?.pid ?? 0;
  const nama = `.${basename(berkas)}.kwg-${proses}-${Date.now().toString(36)}.tmp`;
  const sementara = join(dirname(berkas), nama);
  try {
    writeFileSync(sementara, teks, { encoding: "utf8", flag: "wx", mode: izin, flush: true });
    // The mode above is cut by the user's mask.
    chmodSync(sementara, izin);
    sebelumnya();
    renameSync(sementara, berkas);
  } catch (galat) {
    if (kodeSistem(galat) !== "EEXIST") rmSync(sementara, { force: true });
    throw galat;
  }
}
