// What is said where the lines show the mistake: one that ends too early, or a bracket that nothing closes.

import { BATAS_GALAT_TOLERAN } from "../parser/blok.ts";
import type { KeadaanParser } from "../parser/keadaan.ts";
import { galatDi, type KesalahanParser } from "../parser/kesalahan.ts";
import type { Posisi } from "../simpul.ts";
import { ganti, sisipSebelum, sisipSesudah } from "../sunting.ts";
import { PEMISAH_KONFLIK, PESAN_KONFLIK } from "../tanda-konflik.ts";
import {
  akhirBarisToken,
  akhirIsi,
  barisTerputus,
  berlanjutKeBawah,
  indentasi,
  kurungTerbuka,
  mengawaliBaris,
  mungkinAwalPernyataan,
} from "../tata-letak.ts";
import { deskripsiTokenManusia, type Token, type TokenTeks } from "../token.ts";
import { apakahPenutupKurung, kurungTerdalam, mengakhiriNilai, sebaris } from "./dasar.ts";
import { badanDiBawah } from "./pencari/kepala.ts";
import { komentarLain } from "./pencari/tanda.ts";
import { cobaPerbaikan } from "./percobaan.ts";
import { namaTanda, pesanBelumDitutup, TANDA_TOKEN } from "./pesan-tanda.ts";
import { satuTanda } from "./satu-tanda.ts";

const PESAN_CATATAN =
  '. Dari "//" sampai akhir baris hanya catatan: pembagian harus ditulis dengan satu "/"';
const PENUTUP: ReadonlyMap<Token["nilai"], string> = new Map([
  ["(", ")"],
  ["[", "]"],
  ["{", "}"],
]);

/**
 * The error when a line above the cursor ends too early, or a bracket is open where the text ends; else null. It stands
 * where something is missing, and not at the next line, which may be sound. `pesan` says what must stand at the cursor,
 * and `kurang` is its kind, if only one would do.
 */
export function galatBarisTerputus(
  parser: KeadaanParser,
  pesan: string,
  kurang?: TokenTeks["tipe"],
): KesalahanParser | null {
  const { tokens, posisi: i } = parser;
  if (apakahPemisahKonflik(tokens, i)) return galatDi(tokens[i], PESAN_KONFLIK);
  const salahPenutup = penutupLain(tokens, i);
  if (salahPenutup) return salahPenutup;
  const terputus = barisTerputus(tokens, i, kurang, parser.bagian.awal);
  if (tokens[i].tipe === "EOF" && (kurang !== "TITIK_KOMA" || terputus?.menggantung)) {
    const pembuka = kurungTerbuka(tokens, i);
    if (pembuka !== -1 && berlanjutKeBawah(tokens, pembuka)) {
      return galatBelumDitutup(parser, pembuka);
    }
  }
  if (!terputus) return null;
  const akhir = tokens[terputus.akhir];
  const letak = { baris: akhir.akhirBaris, kolom: akhir.akhirKolom };
  if (terputus.menggantung) {
    const pembuka = pembukaHilang(parser, terputus.akhir);
    if (pembuka) return pembuka;
    const kalimat = titikPenutup(tokens, terputus.akhir);
    const titik = kalimat ? ". Pernyataan harus diakhiri titik koma, bukan titik" : "";
    const belum = `Baris ini belum selesai: sesudah ${deskripsiTokenManusia(akhir)} masih harus ada lanjutannya${titik}`;
    return diAkhirBaris(galatDi(letak, belum, kalimat ? [ganti(akhir, ";")] : undefined));
  }
  // Client blocks are taken out of the text before it is read, so only the whole text can prove this.
  if (akhir.nilai === "klien" && mengawaliBaris(tokens, terputus.akhir)) {
    const pesan = 'Kurang "{" di akhir baris ini: klien {';
    return diAkhirBaris(galatDi(letak, pesan, [sisipSesudah(akhir, " {")]));
  }
  const komentar = komentarLain(tokens, terputus.akhir);
  if (komentar?.perbaikan && cobaPerbaikan(parser, komentar.perbaikan) === "utuh") {
    return galatDi(komentar.letak, komentar.pesan, komentar.perbaikan);
  }
  const badan = kurang === "LBRACE" ? badanDiBawah(tokens, terputus.akhir) : null;
  const tanda = badan ? null : satuTanda(parser, pesan, kurang, terputus.akhir);
  if (tanda?.lebih) return galatDi(tanda.letak, tanda.pesan, tanda.perbaikan);
  if (tanda?.pembuka) return diAkhirBaris(galatDi(letak, tanda.pesan, tanda.perbaikan));
  const sebab = akhirPesan(parser, akhir, kurang === "TITIK_KOMA" ? null : "akhir baris", kurang);
  const isi = kurang === "LBRACE" && !badan ? pilihanBadan(tokens, terputus.akhir) : "";
  // The grammar has missed another sign than the one that helps.
  const diharapkan = TANDA_TOKEN.get(kurang) ?? "";
  const lain = diharapkan && tanda?.tanda?.startsWith(diharapkan) ? undefined : tanda?.tanda;
  const teks = lain
    ? `Kurang ${namaTanda(lain)}: tambahkan "${lain}" di akhir baris ini`
    : `${pesan}${sebab}${isi}`;
  // Where the next statement has a mistake of its own, no sign makes them readable; the ";" is missing all the same.
  // `halo semua` may be a text, or a word too many; `total = total + x` ends in its value.
  const titikKoma =
    kurang === "TITIK_KOMA" &&
    tanda === null &&
    (akhir.tipe !== "IDENTIFIER" || tokens[terputus.akhir - 1]?.tipe === "OPERATOR") &&
    mengawaliBaris(tokens, terputus.akhir + 1);
  const perbaikan = titikKoma ? [sisipSesudah(akhir, ";")] : (badan ?? tanda)?.perbaikan;
  return diAkhirBaris(galatDi(letak, teks, perbaikan));
}

/** `};` on a line of its own, below the items of a `[`, and `{ puji(); )`. */
function penutupLain(tokens: readonly Token[], i: number): KesalahanParser | null {
  if (!apakahPenutupKurung(tokens[i])) return null;
  const dalam = kurungTerdalam(tokens, i);
  const pembuka = tokens[dalam];
  const seharusnya = PENUTUP.get(pembuka?.nilai);
  if (!seharusnya || seharusnya === tokens[i].nilai) return null;
  const diBawah =
    mengawaliBaris(tokens, dalam + 1) &&
    mengawaliBaris(tokens, i) &&
    indentasi(tokens, dalam) === tokens[i].kolom;
  const sesudahPernyataan = sebaris(pembuka, tokens[i]) && tokens[i - 1].tipe === "TITIK_KOMA";
  if (!diBawah && !sesudahPernyataan) return null;
  // It closes the bracket around, and the inner one lacks its own. In `));` the second one does.
  const luar = tokens[kurungTerdalam(tokens, dalam)];
  const ganda = tokens[i + 1]?.nilai === tokens[i].nilai;
  if (PENUTUP.get(luar?.nilai) === tokens[i].nilai && !ganda) return null;
  const pesan = `Tanda "${pembuka.nilai}" di baris ${pembuka.baris} harus ditutup dengan "${seharusnya}", bukan "${tokens[i].nilai}"`;
  return galatDi(tokens[i], pesan, [ganti(tokens[i], seharusnya)]);
}

function diAkhirBaris(galat: KesalahanParser): KesalahanParser {
  galat.diAkhirBaris = true;
  return galat;
}

/** `jika (a > 2)` above several indented lines: all of them, or only the first one, may be its body. */
function pilihanBadan(tokens: readonly Token[], kepala: number): string {
  const semua = akhirIsi(tokens, kepala);
  if (semua === kepala) return "";
  const satu = akhirBarisToken(tokens, kepala + 1);
  if (semua === satu || tokens[satu].tipe !== "TITIK_KOMA") return "";
  return `. Tulis "{" di sini, dan "}" di bawah baris ${tokens[satu].baris} atau di bawah baris ${tokens[semua].akhirBaris}: sampai di mana isinya?`;
}

/** What is left of a conflict whose other two marks were deleted. */
function apakahPemisahKonflik(tokens: readonly Token[], i: number): boolean {
  if (tokens[i].kolom !== 1) return false;
  let baris = "";
  for (let k = i; sebaris(tokens[i], tokens[k]) && baris.length < PEMISAH_KONFLIK.length; k++) {
    baris += tokens[k].nilai;
  }
  return baris === PEMISAH_KONFLIK;
}

/** `f().`: phones make a full stop of two blanks. */
function titikPenutup(tokens: readonly Token[], i: number): boolean {
  const nilai = ["RPAREN", "RBRACKET", "STRING", "ANGKA"].includes(tokens[i - 1]?.tipe);
  return tokens[i].tipe === "TITIK" && nilai;
}

/** `tetap harga =` above the lines of an object, `melainkan` above those of a block. */
function pembukaHilang(parser: KeadaanParser, i: number): KesalahanParser | null {
  const [akhir, item] = parser.tokens.slice(i, i + 2);
  const letak = { baris: akhir.akhirBaris, kolom: akhir.akhirKolom };
  const obat = (tanda: string) => [sisipSesudah(akhir, ` ${tanda}`)];
  // The first item of a list has its own beginning.
  if (akhir.tipe === "LBRACKET") {
    const perbaikan = [sisipSebelum(item, "{ ")];
    const utuh = cobaPerbaikan(parser, perbaikan) === "utuh";
    return utuh ? galatDi(item, 'Kurang "{" di awal baris ini', perbaikan) : null;
  }
  const [tanda, lain] = ["{", "["].filter((satu) => cobaPerbaikan(parser, obat(satu)) === "utuh");
  if (!tanda || lain) return null;
  return diAkhirBaris(galatDi(letak, `Kurang "${tanda}" di akhir baris ini`, obat(tanda)));
}

/** A bracket that is open where the text ends. If its lines are indented, they show where it was to end. */
function galatBelumDitutup(parser: KeadaanParser, pembuka: number): KesalahanParser {
  const { tokens, posisi, teks, galat } = parser;
  const isi = akhirIsi(tokens, pembuka);
  const kolom = indentasi(tokens, pembuka);
  const menjorok = tokens[isi].baris > tokens[pembuka].baris && tokens[pembuka].tipe === "LBRACE";
  const penutup = `\n${" ".repeat(kolom - 1)}}`;
  // A page that lacks its own end has taken the one of the block.
  const diHalaman = tokens
    .slice(pembuka, isi + 1)
    .some(({ tipe, akhirKolom }) => tipe === "HTML_BLOK" && akhirKolom - 1 === kolom);
  // Behind another mistake, or where only the beginning of the text can be read, that one may be the reason.
  const pasti = menjorok && !diHalaman && teks !== undefined && galat.length === 0;
  return galatDi(
    letakPenutup(tokens, pembuka, posisi),
    pesanBelumDitutup(tokens[pembuka]),
    pasti ? [sisipSesudah(tokens[isi], penutup)] : undefined,
  );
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

/** How a message goes on that says what must stand behind a token. */
export function akhirPesan(
  parser: KeadaanParser,
  sebelum: Token | undefined,
  ditemukan: string | null,
  kurang?: TokenTeks["tipe"],
): string {
  const temuan = ditemukan ? `, ditemukan ${ditemukan}` : "";
  const cara = kurang === "TITIK_KOMA" ? ": tambahkan di akhir baris ini" : "";
  return temuan + cara + catatanDiBelakang(parser, sebelum);
}

/** `7 // 2;`: what was to divide has made a comment of the rest of the line. */
function catatanDiBelakang(parser: KeadaanParser, token: Token | undefined): string {
  const { teks, galat } = parser;
  if (teks === undefined || !token || !mengakhiriNilai(token)) return "";
  // Looking for its line reads the text from the start, and of more errors than are shown nobody reads why.
  if (galat.length >= BATAS_GALAT_TOLERAN) return "";
  const { akhirBaris, akhirKolom } = token;
  const sisa = teks.split("\n", akhirBaris)[akhirBaris - 1]?.slice(akhirKolom - 1) ?? "";
  return /^\s*\/\/.*;\s*$/.test(sisa) ? PESAN_CATATAN : "";
}
