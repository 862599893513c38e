// What is said where a token stands that cannot stand there.

import type { Posisi } from "../simpul.ts";
import { sisipSesudah } from "../sunting.ts";
import {
  akhirIsi,
  barisTerputus,
  berlanjutKeBawah,
  indentasi,
  kurungTerbuka,
  mungkinAwalPernyataan,
} from "../tata-letak.ts";
import { deskripsiTokenManusia, type TipeToken, type Token, type TokenTeks } from "../token.ts";
import { kurangKoma } from "./kekeliruan/kumpulan.ts";
import { komaBerlebih } from "./kekeliruan/panggilan.ts";
import { galatKekeliruan } from "./kekeliruan.ts";
import { galatDi, type KesalahanParser } from "./kesalahan.ts";

const PENUTUP: ReadonlyMap<Token["nilai"], string> = new Map([
  ["(", ")"],
  ["[", "]"],
  ["{", "}"],
]);

/** What can only stand at the end of the line where it is missing. */
const AKHIR_BARIS: ReadonlyMap<TipeToken, string> = new Map<TipeToken, string>([
  ["TITIK_KOMA", ";"],
  ["RPAREN", ")"],
  ["RBRACKET", "]"],
]);

/** What no pair of brackets or square brackets can hold. */
const TAK_DI_DALAM: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "TITIK_KOMA",
  "LBRACE",
  "RBRACE",
  "RPAREN",
]);

/** `pesan` says what must stand at the index; `kurang` is its kind, if only one would do. */
export function galatTokenAsing(
  tokens: readonly Token[],
  i: number,
  pesan: string,
  kurang?: TokenTeks["tipe"],
): KesalahanParser {
  const koma = komaBerlebih(tokens, i);
  const terputus = koma ? null : galatBarisTerputus(tokens, i, pesan, kurang);
  if (terputus) return terputus;
  if (koma) return galatDi(koma.letak, koma.pesan, koma.perbaikan);
  const ditemukan = `${pesan}, ditemukan ${deskripsiTokenManusia(tokens[i])}`;
  const galat = galatKekeliruan(tokens, i, ditemukan, kurang);
  const penutup = kurang && AKHIR_BARIS.get(kurang);
  const diLuar = TAK_DI_DALAM.has(tokens[i].tipe) && kurang !== "TITIK_KOMA";
  if (i === 0 || !penutup || galat.perbaikan) return galat;
  if (tokens[i].tipe !== "EOF" && !diLuar) return galat;
  return galatDi(galat, galat.teks, [sisipSesudah(tokens[i - 1], penutup)]);
}

/**
 * As above, when a line ends too early, or a bracket is open where the text ends; else null. The error
 * stands where something is missing, and not at the next line, which may be sound.
 */
export function galatBarisTerputus(
  tokens: readonly Token[],
  i: number,
  pesan: string,
  kurang?: TokenTeks["tipe"],
): KesalahanParser | null {
  const terputus = barisTerputus(tokens, i, kurang);
  if (tokens[i].tipe === "EOF" && (kurang !== "TITIK_KOMA" || terputus?.menggantung)) {
    const pembuka = kurungTerbuka(tokens, i);
    if (pembuka !== -1 && berlanjutKeBawah(tokens, pembuka)) {
      return galatDi(letakPenutup(tokens, pembuka, i), pesanBelumDitutup(tokens[pembuka]));
    }
  }
  if (!terputus) return null;
  const akhir = tokens[terputus.akhir];
  const koma = terputus.menggantung ? null : kurangKoma(tokens, terputus.akhir + 1);
  const teks = koma
    ? koma.pesan
    : terputus.menggantung
      ? `Baris ini belum selesai: sesudah ${deskripsiTokenManusia(akhir)} masih harus ada lanjutannya${titikPenutup(tokens, terputus.akhir) ? ". Pernyataan diakhiri titik koma, bukan titik" : ""}`
      : kurang === "TITIK_KOMA"
        ? `${pesan}: tambahkan di akhir baris ini`
        : `${pesan}, ditemukan akhir baris`;
  const penutup = kurang && !terputus.menggantung ? AKHIR_BARIS.get(kurang) : undefined;
  const galat = galatDi(
    { baris: akhir.akhirBaris, kolom: akhir.akhirKolom },
    teks,
    koma?.perbaikan ?? (penutup ? [sisipSesudah(akhir, penutup)] : undefined),
  );
  galat.diAkhirBaris = true;
  return galat;
}

/** `f();` that ends like a sentence. */
function titikPenutup(tokens: readonly Token[], i: number): boolean {
  return tokens[i].tipe === "TITIK" && tokens[i - 1]?.tipe === "RPAREN";
}

/** Behind the indented lines of the bracket; where the text ends when what follows may belong to it. */
function letakPenutup(tokens: readonly Token[], pembuka: number, eof: number): Posisi {
  const terakhir = tokens[eof - 1];
  if (tokens[pembuka].tipe === "LPAREN" && tokens[pembuka].baris === terakhir.akhirBaris) {
    return { baris: terakhir.akhirBaris, kolom: terakhir.akhirKolom };
  }
  const akhir = akhirIsi(tokens, pembuka);
  const luar = tokens[akhir + 1].kolom < indentasi(tokens, pembuka);
  if (akhir + 1 === eof || !(luar || mungkinAwalPernyataan(tokens, akhir + 1))) return tokens[eof];
  const { akhirBaris: baris, akhirKolom: kolom } = tokens[akhir];
  return { baris, kolom };
}

function pesanBelumDitutup({ nilai, baris }: Token): string {
  return `Tanda "${nilai}" di baris ${baris} belum ditutup: tambahkan "${PENUTUP.get(nilai)}" sesudah isinya`;
}
