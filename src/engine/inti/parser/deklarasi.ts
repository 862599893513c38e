/*
 * Reads a variable declaration into one of two nodes: `DeklarasiPola` when a pattern follows the
 * keyword, `Deklarasi` when a plain name does. Both ways then take the same course: the "="
 * through `harapkanSamaDengan`, the value, and the ";" whose position closes the node. The first
 * token that does not fit throws, so a half-read declaration is not returned.
 */
import { galatKekeliruan } from "../kekeliruan/kekeliruan.ts";
import type { Deklarasi, DeklarasiPola } from "../simpul.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { apakahAwalPola, parsePola } from "./pola.ts";

/** Reads `tetap` or `ubah` through the ";". Every declaration has one target and a value. */
export function parseDeklarasi(
  parser: KeadaanParser,
  pesan = "Diharapkan 'tetap' atau 'ubah'",
): Deklarasi | DeklarasiPola {
  if (!parser.cekKataKunci("tetap") && !parser.cekKataKunci("ubah")) {
    throw parser.galatDitemukan(pesan);
  }
  const kata = parser.maju();
  const { baris, kolom } = kata;
  const kind = kata.nilai === "tetap" ? "const" : "let";
  if (apakahAwalPola(parser.tokenSekarang())) {
    const pola = parsePola(parser, false);
    harapkanSamaDengan(
      parser,
      "Diharapkan '=' dan nilai setelah pola (destrukturisasi wajib punya nilai)",
      "Diharapkan '=' setelah pola",
    );
    const nilai = parser.parseEkspresi();
    const akhir = parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah deklarasi");
    return {
      tipe: "DeklarasiPola",
      kind,
      pola,
      nilai,
      baris,
      kolom,
      akhirBaris: akhir.baris,
      akhirKolom: akhir.kolom,
    };
  }
  const nama = parser.harapkanNama("Diharapkan nama variabel");
  const pesanSama = "Diharapkan '=' setelah nama variabel";
  harapkanSamaDengan(parser, pesanSama, pesanSama);
  const nilai = parser.parseEkspresi();
  const akhir = parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah deklarasi");
  return {
    tipe: "Deklarasi",
    kind,
    nama: nama.nilai,
    nilai,
    baris,
    kolom,
    namaBaris: nama.baris,
    namaKolom: nama.kolom,
    akhirBaris: akhir.baris,
    akhirKolom: akhir.kolom,
  };
}

function harapkanSamaDengan(parser: KeadaanParser, pesanTanpa: string, pesanLain: string): void {
  const { tipe, nilai } = parser.tokenSekarang();
  // `harapkan` compares only the kind of token, and "=" shares the kind OPERATOR with other signs.
  // Without this test `tetap x => 1;` would take "=>" for the "=" and go on to read 1 as the
  // value.
  if (tipe === "OPERATOR" && nilai !== "=") {
    throw galatKekeliruan(parser, `${pesanLain}, ditemukan '${nilai}'`);
  }
  parser.harapkan("OPERATOR", pesanTanpa);
}
