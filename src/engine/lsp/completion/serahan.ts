/** Places where a function is handed over, to be called later: there its name stands without parentheses. */
import type { Posisi } from "../../inti/simpul.ts";
import { apakahTitikAkses, type Token } from "../../inti/token.ts";
import { jumlahSampai } from "../model/posisi.ts";
import type { ModelDokumen } from "../model.ts";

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
/** In tokens: how far back the beginning of a call is looked for. */
const JANGKAUAN = 500;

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
  let tertutup = 0;
  for (const batas = Math.max(1, i - JANGKAUAN); i >= batas; i--) {
    const { tipe } = tokens[i];
    if (tipe === "RPAREN" || tipe === "RBRACKET" || tipe === "RBRACE") tertutup++;
    else if (tipe === "KOMA" && tertutup === 0) argumen++;
    else if (tipe === "LPAREN" || tipe === "LBRACKET" || tipe === "LBRACE") {
      if (tertutup === 0) return tipe === "LPAREN" && penerima(tokens, i - 1) === argumen;
      tertutup--;
    }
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
