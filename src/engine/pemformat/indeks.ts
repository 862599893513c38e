/**
 * Rewrites a source into its one canonical layout: indentation, the white space between two tokens
 * of a line, and blank lines. The result is only handed out once it is proven to mean the same.
 */

import { hitungIndentasi, type Indentasi, LEBAR_INDENTASI } from "./indentasi.ts";
import { hitungJarak, type JarakBaris } from "./jarak.ts";
import {
  type Baris,
  bagiBaris,
  type HasilPindai,
  KesalahanPemformat,
  type KodePemformat,
  type Potongan,
  pindai,
  uraikan,
} from "./pemindai.ts";
import { beriPeran, salinPeran } from "./peran.ts";
import { verifikasi } from "./verifikasi.ts";

export { LEBAR_INDENTASI } from "./indentasi.ts";
export { KesalahanPemformat } from "./pemindai.ts";

export interface OpsiFormat {
  /** False leaves out the proof that formatting the result again would change nothing. */
  periksaIdempoten?: boolean;
}

export interface HasilFormat {
  teks: string;
  /** `teks` differs from the input. */
  berubah: boolean;
}

/** Throws `KesalahanPemformat` when the source is not valid or the result cannot be proven equal. */
export function formatTeks(teks: string, opsi: OpsiFormat = {}): HasilFormat {
  if (typeof teks !== "string") {
    throw new KesalahanPemformat("Sumber harus berupa teks", "INTERNAL");
  }
  const asal = pindai(teks);
  beriPeran(asal.potongan, uraikan(asal.tokens));
  const hasil = tata(asal);
  // The same text needs no proof: it means the same, and formatting it again gives it again.
  if (hasil === teks) return { teks, berubah: false };

  const ulang = buktikan(asal, hasil);
  if (opsi.periksaIdempoten !== false) {
    salinPeran(asal.potongan, ulang.potongan);
    if (tata(ulang) !== hasil) throw galatInvarian("V4", "hasil tidak idempoten");
  }
  return { teks: hasil, berubah: true };
}

/** Scans the result and throws unless it means the same as the source. */
function buktikan(asal: HasilPindai, hasil: string): HasilPindai {
  let ulang: HasilPindai;
  try {
    ulang = pindai(hasil);
  } catch (galat) {
    const pesan = galat instanceof Error ? galat.message : String(galat);
    throw galatInvarian("V0", `hasil pemformatan tidak dapat dipindai lagi: ${pesan}`);
  }
  const pelanggaran = verifikasi(asal, ulang);
  if (pelanggaran) throw galatInvarian(pelanggaran.kode, pelanggaran.pesan);
  return ulang;
}

function galatInvarian(kode: KodePemformat, pesan: string): KesalahanPemformat {
  return new KesalahanPemformat(
    `Pemformatan dibatalkan, invarian ${kode} dilanggar: ${pesan}`,
    kode,
  );
}

/** The formatted text of a scanned source. */
function tata({ potongan, barisMentah }: HasilPindai): string {
  const baris = bagiBaris(potongan);
  try {
    const indentasi = hitungIndentasi(baris, barisMentah);
    return susunTeks(baris, indentasi, hitungJarak(baris, indentasi));
  } catch (galat) {
    const pesan = galat instanceof Error ? galat.message : String(galat);
    throw new KesalahanPemformat(`Galat internal pemformat: ${pesan}`, "INTERNAL", galat);
  }
}

/**
 * Of blank lines one is left between two others, and none at the top and at the end. Line ends stay as
 * they are; a last line that had none gets the one that most lines have.
 */
function susunTeks(
  baris: readonly Baris[],
  indentasi: readonly Indentasi[],
  jarak: readonly JarakBaris[],
): string {
  const akhirBawaan = akhirBarisDominan(baris);
  const keluaran: string[] = [];
  /** The line end of a blank line that is only written when another line follows. */
  let barisKosong = "";
  for (let i = 0; i < baris.length; i++) {
    const { potongan, akhir } = baris[i];
    const satu = indentasi[i];
    if (satu.jenis === "kosong") {
      if (keluaran.length > 0) barisKosong ||= akhir;
      continue;
    }
    keluaran.push(barisKosong);
    barisKosong = "";
    if (satu.jenis === "mentah") for (const { teks } of potongan) keluaran.push(teks);
    else susunBaris(potongan, satu.tingkat * LEBAR_INDENTASI, jarak[i], keluaran);
    keluaran.push(akhir || akhirBawaan);
  }
  return keluaran.join("");
}

/** Appends the parts of one line, which begins with `menjorok` spaces. */
function susunBaris(
  potongan: readonly Potongan[],
  menjorok: number,
  jarak: JarakBaris,
  keluaran: string[],
): void {
  const awal = potongan[0].jenis === "spasi" ? 1 : 0;
  const akhir = potongan.length - (potongan[potongan.length - 1].jenis === "spasi" ? 1 : 0);
  keluaran.push(" ".repeat(menjorok));
  for (let i = awal; i < akhir; i++) {
    const satu = potongan[i];
    switch (satu.jenis) {
      case "spasi":
        // Around a comment nothing was decided, and the white space stays.
        if (jarak[i + 1] === undefined) keluaran.push(satu.teks);
        break;
      case "token":
        if (jarak[i] === " ") keluaran.push(" ");
        keluaran.push(satu.teks);
        break;
      case "komentar-baris":
        keluaran.push(satu.teks.replace(/[ \t]+$/, ""));
        break;
      case "komentar-blok":
        keluaran.push(sejajarkanBintang(satu.teks, menjorok + 1));
        break;
      default:
        keluaran.push(satu.teks);
    }
  }
}

/** Puts the "*" in front of each line of a comment below that of its "/*"; other comments stay. */
function sejajarkanBintang(komentar: string, menjorok: number): string {
  if (!komentar.includes("\n")) return komentar;
  const [pertama, ...lanjutan] = komentar.split("\n");
  const rapi = lanjutan.map((baris) => baris.trimStart());
  if (!rapi.every((baris) => baris.startsWith("*"))) return komentar;
  const awalan = `\n${" ".repeat(menjorok)}`;
  return [pertama, ...rapi].join(awalan);
}

function akhirBarisDominan(baris: readonly Baris[]): string {
  let crlf = 0;
  let lf = 0;
  for (const { akhir } of baris) {
    if (akhir === "\r\n") crlf++;
    else if (akhir === "\n") lf++;
  }
  return crlf > lf ? "\r\n" : "\n";
}
