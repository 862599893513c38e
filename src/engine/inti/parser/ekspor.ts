/*
 * Handles `ekspor`, an ordinary identifier that gets its meaning from the token behind it.
 * `awalEkspor` decides without consuming anything; `parseEkspor` steps over the word unchecked, so
 * it relies on that answer, then refuses what cannot be exported and leaves the rest to
 * `parseStatement`.
 */
import type { Pernyataan } from "../simpul.ts";
import { awalPembangkit } from "./fungsi.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { awalKelasDeklarasi } from "./kelas.ts";
import { galatDi } from "./kesalahan.ts";

/** `ekspor` in front of a word; `ekspor dalam daftar` uses a variable of that name. */
export function awalEkspor(parser: KeadaanParser): boolean {
  if (!parser.cekNama("ekspor")) return false;
  const berikut = parser.tokenBerikutnya();
  return (
    berikut?.tipe === "KATA_KUNCI" || (berikut?.tipe === "IDENTIFIER" && berikut.nilai !== "dalam")
  );
}

/** Reads the declaration after `ekspor` and marks it. There is no node for the export itself. */
export function parseEkspor(parser: KeadaanParser, tingkatAtas: boolean): Pernyataan {
  const kata = parser.maju();
  if (!tingkatAtas) {
    throw galatDi(
      kata,
      "'ekspor' hanya boleh di tingkat atas berkas pustaka (bukan di dalam blok atau fungsi)",
    );
  }
  if (parser.cekKataKunci("ubah")) {
    throw galatDi(
      kata,
      "'ekspor' tidak mendukung 'ubah': nilai yang dapat berubah tidak dapat dibagikan (tidak ada ikatan hidup). Ekspor 'tetap', 'fungsi', atau 'kelas'",
    );
  }
  if (!awalDapatDiekspor(parser)) {
    throw parser.galatDitemukan("Setelah 'ekspor' harus ada 'tetap', 'fungsi', atau 'kelas'");
  }
  const pernyataan = parser.parseStatement();
  switch (pernyataan.tipe) {
    case "Deklarasi":
    case "DeklarasiPola":
    case "DeklarasiFungsi":
    case "DeklarasiKelas":
    // `awalDapatDiekspor` accepts a bare `fungsi` whatever follows it, so a function without a
    // name can arrive here as an expression.
    case "EkspresiStatement":
      pernyataan.ekspor = true;
      pernyataan.posisiEkspor = { baris: kata.baris, kolom: kata.kolom };
  }
  return pernyataan;
}

function awalDapatDiekspor(parser: KeadaanParser): boolean {
  if (parser.cekKataKunci("tetap") || parser.cekKataKunci("fungsi")) return true;
  if (awalKelasDeklarasi(parser)) return true;
  // In `asinkron pembangkit fungsi f` the index moves on to `pembangkit`, and `indeks + 2` is `f`.
  // That entry exists, because `fungsi` before it cannot be the closing `EOF`.
  const indeks = parser.posisi + (parser.cekKataKunci("asinkron") ? 1 : 0);
  if (awalPembangkit(parser, indeks)) return parser.tokens[indeks + 2].tipe !== "LPAREN";
  return apakahKata(parser.tokens[indeks], "KATA_KUNCI", "fungsi");
}
