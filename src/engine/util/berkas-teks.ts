/** Texts on the disk: what is no text is refused, and a new text takes a file's place at once or not at all. */
import {
  accessSync,
  chmodSync,
  chownSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { basename, dirname, join } from "node:path";
import { KesalahanKawung, kodeSistem } from "../kesalahan.ts";
import { ditinggalkanProses, nomorProses } from "./kunci.ts";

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

/** Asks `accessSync` whether a file may be written. */
const MENULIS = 2;
/** A text on its way to its place, and the process that writes it. */
const POLA_SEMENTARA = /^\..+\.kwg-(\d+)-[0-9a-z]+\.tmp$/;
/** The folders in which this process has looked for such texts. */
const dibersihkan = new Set<string>();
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
 * protected stays as it is, although its folder would allow to replace it. `berkas` is no link; its rights stay,
 * and its owner where the system allows that.
 */
export function timpaBerkas(berkas: string, teks: string, sebelumnya: () => void = () => {}): void {
  const { mode, uid, gid } = statSync(berkas);
  // The second question alone would not stop an administrator.
  if ((mode & 0o222) === 0) throw new Error("hanya dapat dibaca; tidak diubah");
  accessSync(berkas, MENULIS);
  const izin = mode & 0o7777;
  const nama = `.${basename(berkas)}.kwg-${nomorProses()}-${Date.now().toString(36)}.tmp`;
  const folder = dirname(berkas);
  buangSisa(folder);
  const sementara = join(folder, nama);
  try {
    writeFileSync(sementara, teks, { encoding: "utf8", flag: "wx", mode: izin, flush: true });
    beriPemilik(sementara, uid, gid);
    // The mode above is cut by the user's mask.
    chmodSync(sementara, izin);
    sebelumnya();
    renameSync(sementara, berkas);
  } catch (galat) {
    if (kodeSistem(galat) !== "EEXIST") rmSync(sementara, { force: true });
    throw galat;
  }
}

/** Once in each folder: there may be thousands of texts. */
function buangSisa(folder: string): void {
  if (dibersihkan.has(folder)) return;
  dibersihkan.add(folder);
  for (const nama of readdirSync(folder)) {
    const nomor = POLA_SEMENTARA.exec(nama)?.[1];
    if (nomor && ditinggalkanProses(Number(nomor))) rmSync(join(folder, nama), { force: true });
  }
}

/** Only an administrator may give a file to another user, but many may give it to another group. */
function beriPemilik(berkas: string, uid: number, gid: number): void {
  for (const [pemilik, kelompok] of [
    [-1, gid],
    [uid, -1],
  ]) {
    try {
      chownSync(berkas, pemilik, kelompok);
    } catch {
      // Then it belongs to whoever writes it.
    }
  }
}
