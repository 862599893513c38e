/** Writes a source anew with the white space that was decided on. */

import type { Bertahap } from "../util/bertahap.ts";
import { type DaftarSela, SELA_TETAP } from "./jarak.ts";
import {
  akhirDari,
  awalDari,
  BARIS_PER_LANGKAH,
  type Baris,
  type HasilPindai,
  tanpaBlankTepi,
} from "./pemindai.ts";

/** Texts of spaces by their length. */
const SPASI: string[] = [];

/**
 * `sela` has an entry for each piece. Of blank lines one is left between two others, and none at the top
 * and at the end. Line ends stay as they are; a last line that had none gets the one that most lines have.
 */
export function* susunTeks(sumber: HasilPindai, sela: DaftarSela): Bertahap<string> {
  const penulis = new Penulis(sumber.teks);
  /** The line end of a blank line, which is only written when another line follows. */
  let barisKosong = "";
  for (let i = 0; i < sumber.baris.length; i++) {
    if (i % BARIS_PER_LANGKAH === 0) yield;
    const baris = sumber.baris[i];
    const { awal, akhir, akhirBaris } = baris;
    if (baris.dari === baris.sampai && !baris.mentah) {
      if (!penulis.kosong) barisKosong ||= akhirBaris;
      continue;
    }
    penulis.tambah(barisKosong);
    barisKosong = "";
    if (baris.mentah) penulis.salin(awal, akhir);
    else susunBaris(penulis, sumber, baris, sela);
    if (akhirBaris) penulis.salin(akhir, akhir + akhirBaris.length);
    else penulis.tambah(akhirBarisDominan(sumber.baris));
  }
  return penulis.hasil();
}

function susunBaris(penulis: Penulis, sumber: HasilPindai, baris: Baris, sela: DaftarSela): void {
  const { teks, potongan } = sumber;
  const menjorok = spasi(sela[baris.dari]);
  let posisi = baris.awal;
  for (let i = baris.dari; i < baris.sampai; i++) {
    const satu = potongan.ambil(i);
    const awal = awalDari(sumber, satu);
    const akhir = akhirDari(sumber, satu);
    const putusan = sela[i];
    if (putusan === SELA_TETAP) penulis.salin(posisi, awal);
    else penulis.ganti(posisi, awal, spasi(putusan));
    if (satu.tipe === "komentar-baris") {
      penulis.salin(...tanpaBlankTepi(teks, awal, akhir));
    } else if (satu.tipe === "komentar-blok") {
      penulis.ganti(awal, akhir, sejajarkanBintang(teks.slice(awal, akhir), `${menjorok} `));
    } else {
      penulis.salin(awal, akhir);
    }
    posisi = akhir;
  }
}

function spasi(jumlah: number): string {
  SPASI[jumlah] ??= " ".repeat(jumlah);
  return SPASI[jumlah];
}

/** Puts the "*" in front of each line of a comment below that of its first; other comments stay. */
function sejajarkanBintang(komentar: string, menjorok: string): string {
  if (!komentar.includes("\n")) return komentar;
  const [pertama, ...lanjutan] = komentar.split("\n");
  const rapi = lanjutan.map((baris) => baris.trimStart());
  if (!rapi.every((baris) => baris.startsWith("*"))) return komentar;
  return [pertama, ...rapi].join(`\n${menjorok}`);
}

function akhirBarisDominan(baris: readonly Baris[]): string {
  const jumlah = (akhir: string) => baris.filter(({ akhirBaris }) => akhirBaris === akhir).length;
  return jumlah("\r\n") > jumlah("\n") ? "\r\n" : "\n";
}

/**
 * Builds a text from stretches of the source and new text. Stretches that follow each other are copied
 * as one: in most lines little changes, and a string for every token would cost more than all else.
 */
class Penulis {
  private readonly sumber: string;
  private readonly keluaran: string[] = [];
  /** The stretch that is yet to be copied. */
  private awal = 0;
  private akhir = 0;

  constructor(sumber: string) {
    this.sumber = sumber;
  }

  get kosong(): boolean {
    return this.keluaran.length === 0 && this.awal === this.akhir;
  }

  salin(awal: number, akhir: number): void {
    if (awal !== this.akhir) {
      this.kuras();
      this.awal = awal;
    }
    this.akhir = akhir;
  }

  /** Writes `teks` for a stretch of the source, which is copied if it reads the same. */
  ganti(awal: number, akhir: number, teks: string): void {
    const panjang = akhir - awal;
    const sama = teks.length === panjang && (panjang === 0 || this.sumber.startsWith(teks, awal));
    if (sama) this.salin(awal, akhir);
    else this.tambah(teks);
  }

  tambah(teks: string): void {
    if (teks === "") return;
    this.kuras();
    this.keluaran.push(teks);
  }

  hasil(): string {
    this.kuras();
    return this.keluaran.join("");
  }

  private kuras(): void {
    if (this.awal < this.akhir) this.keluaran.push(this.sumber.slice(this.awal, this.akhir));
    this.awal = this.akhir;
  }
}
