/** Places where a function is handed over, to be called later: there its name stands without parentheses. */
import type { Posisi } from "../../inti/simpul.ts";
import { apakahTitikAkses, type Token } from "../../inti/token.ts";
import { jumlahSampai } from "../model/posisi.ts";
import type { ModelDokumen } from "../model.ts";
import { apakahPembuka, apakahPenutup, pembukaDari } from "./kurung.ts";

/** Which argument of a function is one to be called; from 0. */
const FUNGSI: ReadonlyMap<unknown, number> = new Map([
  ...urutan(0, "tunda ulangi segera antre_mikrotugas minta_frame setTimeout setInterval"),
  ...urutan(2, "dengarkan"),
  ...urutan(3, "delegasi"),
]);
/** The same of methods. A program may well have a function `kurangi` of its own, which takes numbers. */
const METODE: ReadonlyMap<unknown, number> = new Map([
  ...urutan(0, "petakan saring untuk_setiap temukan temukan_indeks ada_yang_cocok semua_cocok"),
  ...urutan(0, "urutkan kurangi akhirnya then catch"),
  ...urutan(0, "map filter forEach find findIndex some every sort reduce"),
  ...urutan(1, "addEventListener removeEventListener"),
]);

/** `posisi` is where the name begins. */
export function apakahSerahan(model: ModelDokumen, posisi: Posisi): boolean {
  const tokens = model.semuaToken;
  const sebelum = { baris: posisi.baris, kolom: posisi.kolom - 1 };
  let i = jumlahSampai(tokens, sebelum, (token) => token) - 1;
  // Of `angka.urai_bulat` the first name counts.
  while (i > 0 && apakahTitikAkses(tokens[i].tipe)) i -= 2;
  // `tombol.onclick = beli;`
  if (tokens[i]?.nilai === "=") return /^on[a-z]+$/.test(String(tokens[i - 1]?.nilai));
  if (tokens[i]?.tipe !== "LPAREN" && tokens[i]?.tipe !== "KOMA") return false;
  let argumen = 0;
  for (; i > 0; i--) {
    const { tipe } = tokens[i];
    if (apakahPenutup(tipe)) i = pembukaDari(tokens, i);
    else if (apakahPembuka(tipe)) {
      return tipe === "LPAREN" && penerima(tokens, i - 1) === argumen;
    } else if (tipe === "KOMA") argumen++;
  }
  return false;
}

/** Which argument is to be called of what has its name at an index. */
function penerima(tokens: readonly Token[], i: number): number | undefined {
  const { nilai } = tokens[i];
  const metode = i > 0 && apakahTitikAkses(tokens[i - 1].tipe);
  return FUNGSI.get(nilai) ?? (metode ? METODE.get(nilai) : undefined);
}

function urutan(nomor: number, nama: string): [string, number][] {
  return nama.split(" ").map((satu) => [satu, nomor]);
}
