// Words and signs that people know from elsewhere.

import { apakahAksesBawaan } from "../../../bahasa/bawaan.ts";
import { ALIAS_ANGGOTA } from "../../../bahasa/metode.ts";
import {
  SEBUTAN_AWALAN,
  SEBUTAN_DARI,
  SEBUTAN_ISI,
  SEBUTAN_OPERATOR,
  SEBUTAN_PERNYATAAN,
} from "../../../bahasa/sebutan.ts";
import type { Suntingan } from "../../../kesalahan.ts";
import { cariSaran } from "../../../util/jarak-edit.ts";
import { kataBahasa } from "../../kata.ts";
import { ganti, hapusSampai, isiAntara } from "../../sunting.ts";
import { apakahTitikAkses, apakahTokenKata, type TipeToken, type Token } from "../../token.ts";
import {
  awalPernyataan,
  dideklarasikan,
  type Kekeliruan,
  kurungTerdalam,
  kutipan,
  menempel,
  mengakhiriNilai,
  mengawaliNilai,
  type Pencari,
  penutupKurung,
  sebaris,
} from "../dasar.ts";

interface Dikenali {
  /** Index of its last token. */
  akhir: number;
  tulisan: string;
  kawung: string;
}

/** The most tokens of what a table knows. */
const SEBUTAN_TERPANJANG = 7;

/** What can follow a condition that is complete. */
const SESUDAH_SYARAT: readonly string[] = [")", "dan", "atau", ";", "?"];

/** Words that stand for more than one sign, with what to choose from. */
const OPERATOR_RAGU: ReadonlyMap<string, string> = new Map([
  ["kurang", 'tulis "<" untuk membandingkan, dan "-" untuk mengurangi'],
  ["in", 'isi daftar dicari dengan daftar.termasuk(x), dan kunci objek dengan "kunci" dalam objek'],
  ["div", 'tulis "/", dan matematika.bulatkan_bawah(a / b) untuk hasil bulat'],
  ["per", 'tulis "/"'],
]);

const PENJELASAN: ReadonlyMap<string, string> = new Map([
  [
    "sama_dengan",
    'Sama atau tidaknya dua nilai ditanyakan dengan kata "sama_dengan", mis. a sama_dengan b',
  ],
  [
    "beda_dengan",
    'Beda atau tidaknya dua nilai ditanyakan dengan kata "beda_dengan", mis. a beda_dengan b',
  ],
  [">=", 'Lebih dari atau sama dengan harus ditulis ">="'],
  ["<=", 'Kurang dari atau sama dengan harus ditulis "<="'],
]);

/** No such value is more or less than another one. */
const TAK_BERURUTAN: readonly TipeToken[] = ["STRING", "BOOLEAN", "LITERAL_KOSONG"];

/** Names for the tokenizer, which begin or divide a statement where they stand right. */
export const KATA_TEMPAT: ReadonlySet<string> = new Set(
  "pakai dari dalam ekspor kelas turunan konstruktor statis pilih kasus bawaan lakukan html".split(
    " ",
  ),
);

const NAMA: readonly TipeToken[] = ["IDENTIFIER"];
const SYARAT: readonly TipeToken[] = ["LPAREN", "IDENTIFIER"];
const BADAN: readonly TipeToken[] = ["LBRACE"];
/** What follows a word that begins a statement; any value where none is listed. */
const SESUDAH: ReadonlyMap<string, readonly TipeToken[]> = new Map([
  ["jika", SYARAT],
  ["atau_jika", SYARAT],
  ["selama", SYARAT],
  ["untuk", SYARAT],
  ["pilih", SYARAT],
  ["melainkan", BADAN],
  ["coba", BADAN],
  ["akhirnya", BADAN],
  ["tangkap", ["LBRACE", "LPAREN"]],
  ["fungsi", NAMA],
  ["asinkron fungsi", NAMA],
  ["kelas", NAMA],
  ["ubah", NAMA],
  ["tetap", NAMA],
  ["berhenti", ["TITIK_KOMA"]],
  ["lanjut", ["TITIK_KOMA"]],
  ["bawaan", ["TITIK_DUA"]],
  ["ekspor", ["KATA_KUNCI", "IDENTIFIER"]],
]);
/** Words for which a misspelled one is looked for: they begin a statement. */
const AWAL_PERNYATAAN: readonly string[] = [...SESUDAH.keys(), "kembalikan", "lempar", "kasus"];

/** Words in front of the value that they do something with. */
const SEBELUM_NILAI: readonly string[] = ["tunggu", "baru", "hapus", "jenis_dari"];

/** The longest run of tokens on one line that a table knows, from an index on. */
export function kenali(
  tokens: readonly Token[],
  awal: number,
  tabel: ReadonlyMap<string, string>,
): Dikenali | null {
  let hasil: Dikenali | null = null;
  let tulisan = "";
  for (let k = awal; k < awal + SEBUTAN_TERPANJANG; k++) {
    const token = tokens[k];
    if (!token || typeof token.nilai !== "string" || token.tipe === "STRING") break;
    if (k > awal && !sebaris(tokens[k - 1], token)) break;
    const rapat = menempel(tokens[k - 1], token) && !apakahTokenKata(token);
    tulisan += k === awal || rapat ? token.nilai : ` ${token.nilai}`;
    const kawung = tabel.get(tulisan.toLowerCase().replaceAll("_", " "));
    if (kawung) hasil = { akhir: k, tulisan, kawung };
  }
  return hasil;
}

/** `a lebih dari b`, `a lebih_dari b`, `a == b` */
export const operatorLain: Pencari = (tokens, i) => {
  let awal = i;
  while (tandaRapat(tokens[awal - 1], tokens[awal])) awal--;
  if (!mengakhiriNilai(tokens[awal - 1]) || !sebaris(tokens[awal - 1], tokens[awal])) return null;
  const ragu = kenali(tokens, awal, OPERATOR_RAGU);
  const sebutan = kenali(tokens, awal, SEBUTAN_OPERATOR);
  if (ragu && ragu.akhir >= (sebutan?.akhir ?? 0)) {
    return {
      letak: tokens[awal],
      pesan: `"${ragu.tulisan}" tidak dikenal di sini: ${ragu.kawung}`,
    };
  }
  const berikut = sebutan && tokens[sebutan.akhir + 1];
  if (!berikut || !mengawaliNilai(berikut) || berikut.tipe === "LBRACE") return null;
  if (ALIAS_ANGGOTA.has(sebutan.tulisan) && berikut.tipe === "LPAREN") {
    // `daftar tambah(3);` lacks the "." of a method, and `kata bagi(" ")` elsewhere may lack it just as well.
    if (awalPernyataan(tokens, awal) === awal - 1) return null;
    const pesan = `"${sebutan.tulisan}" tidak dikenal di sini: tulis "${sebutan.kawung}" untuk menghitung, atau "." di depan nama metodenya`;
    return { letak: tokens[awal], pesan };
  }
  if (sebutan.kawung !== "sama_dengan" || !tujuanSampai(tokens, awal)) {
    return tulisLain(tokens, awal, sebutan);
  }
  const pesan = `Untuk memberi nilai tulis satu "=" saja, bukan "${sebutan.tulisan}"`;
  return { ...tulisLain(tokens, awal, { ...sebutan, kawung: "=" }), pesan };
};

/** The head of a loop or condition with the words that Kawung has, as it is read and as changes: `x == 5`, `x di y` */
export function isiKepala(
  tokens: readonly Token[],
  awal: number,
  akhir: number,
  daftar = SEBUTAN_OPERATOR,
): { teks: string; perbaikan: readonly Suntingan[] } {
  const perbaikan: Suntingan[] = [];
  let teks = "";
  let mulai = awal;
  for (let k = awal + 1; k < akhir; k++) {
    if (!mengakhiriNilai(tokens[k - 1])) continue;
    const sama = daftar === SEBUTAN_OPERATOR && tokens[k].nilai === "=";
    const sebutan =
      kenali(tokens, k, daftar) ?? (sama && { akhir: k, tulisan: "=", kawung: "sama_dengan" });
    if (!sebutan || sebutan.akhir >= akhir || !mengawaliNilai(tokens[sebutan.akhir + 1])) continue;
    perbaikan.push(...(tulisLain(tokens, k, sebutan).perbaikan ?? []));
    teks += `${kutipan(tokens, mulai, k - 1)} ${sebutan.kawung} `;
    k = sebutan.akhir;
    mulai = k + 1;
  }
  return { teks: teks + kutipan(tokens, mulai, akhir), perbaikan };
}

/** `a == 5;`, `pilih("#a").teks == "x";`: a statement that names what a value can be given to. */
function tujuanSampai(tokens: readonly Token[], i: number): boolean {
  const awal = awalPernyataan(tokens, i);
  // `[a, b] == [b, a];`
  if (tokens[awal].tipe === "LBRACKET") return penutupKurung(tokens, awal) === i - 1;
  if (tokens[awal].tipe !== "IDENTIFIER" || tokens[i - 1].tipe === "RPAREN") return false;
  if (apakahAksesBawaan(String(tokens[awal].nilai), String(tokens[i - 1].nilai))) return false;
  for (let k = awal; k < i; k++) {
    if (["LPAREN", "LBRACKET"].includes(tokens[k].tipe)) k = penutupKurung(tokens, k);
    else if (tokens[k].tipe !== "IDENTIFIER" && tokens[k].tipe !== "TITIK") return false;
    if (k === -1) return false;
  }
  const pembuka = kurungTerdalam(tokens, awal);
  return i > awal && (pembuka === -1 || tokens[pembuka].tipe === "LBRACE");
}

function tandaRapat(satu: Token | undefined, dua: Token | undefined): boolean {
  return satu?.tipe === "OPERATOR" && dua?.tipe === "OPERATOR" && menempel(satu, dua);
}

/** `not a`; in `not a > 7` the "!" would only belong to `a`. */
export const awalanLain: Pencari = (tokens, i) => {
  for (const awal of [i - 1, i]) {
    const sebutan = tokens[awal] && kenali(tokens, awal, SEBUTAN_AWALAN);
    const berikut = tokens[awal + 1];
    if (!sebutan || mengakhiriNilai(tokens[awal - 1]) || !mengawaliNilai(berikut)) continue;
    const dasar = { letak: tokens[awal], pesan: `"${sebutan.tulisan}" tidak dikenal di sini` };
    const akhir = akhirNilai(tokens, awal + 1);
    if (!SESUDAH_SYARAT.includes(String(tokens[akhir + 1]?.nilai))) {
      return { ...dasar, pesan: `${dasar.pesan}: tulis "!" dan kurung, mis. !(a > 7)` };
    }
    return {
      ...dasar,
      pesan: `${dasar.pesan}: tulis "!", mis. !${berikut.nilai}`,
      perbaikan: [hapusSampai(tokens[awal], berikut, "!")],
    };
  }
  return null;
};

/** The index of the last token of `a.b(c)[d]`. */
function akhirNilai(tokens: readonly Token[], awal: number): number {
  let akhir = tokens[awal].tipe === "LPAREN" ? penutupKurung(tokens, awal) : awal;
  while (akhir > 0) {
    const { tipe } = tokens[akhir + 1];
    if (tipe === "LPAREN" || tipe === "LBRACKET") akhir = penutupKurung(tokens, akhir + 1);
    else if (apakahTitikAkses(tipe)) akhir += 2;
    else break;
  }
  return akhir;
}

/** `ubah harga adalah 5`, `ubah harga: 5` */
export const isiLain: Pencari = (tokens, galat) => {
  // The first sign of "==" was taken for the whole.
  const i = tandaRapat(tokens[galat - 1], tokens[galat]) ? galat - 1 : galat;
  const [kata, nama] = [tokens[i - 2], tokens[i - 1]];
  if (kata?.nilai !== "tetap" && kata?.nilai !== "ubah") return null;
  if (nama.tipe !== "IDENTIFIER") return null;
  const dari = tokens[i - 4]?.nilai === "untuk" && kenali(tokens, i, SEBUTAN_DARI);
  if (dari && tokens[dari.akhir + 1]?.tipe !== "ANGKA") return tulisLain(tokens, i, dari);
  const sebutan = kenali(tokens, i, SEBUTAN_ISI);
  return sebutan && mengawaliNilai(tokens[sebutan.akhir + 1])
    ? tulisLain(tokens, i, sebutan)
    : null;
};

function tulisLain(
  tokens: readonly Token[],
  awal: number,
  { akhir, tulisan, kawung }: Dikenali,
): Kekeliruan {
  const penjelasan = PENJELASAN.get(kawung);
  const pesan = penjelasan
    ? `"${tulisan}" tidak dikenal. ${penjelasan}`
    : `"${tulisan}" tidak dikenal di sini: tulis "${kawung}"`;
  const depan = menempel(tokens[awal - 1], tokens[awal]) ? " " : "";
  const belakang = menempel(tokens[akhir], tokens[akhir + 1]) ? " " : "";
  const perbaikan = [ganti(tokens[awal], `${depan}${kawung}${belakang}`, tokens[akhir])];
  return { letak: tokens[awal], pesan, perbaikan };
}

/** `jika (kota = "Solo")`. `selama (i = 5)` was hardly to go on at 5 alone. */
export const penugasanDiKondisi: Pencari = (tokens, i) => {
  const token = tokens[i];
  if (token.tipe !== "OPERATOR" || token.nilai !== "=") return null;
  if (tandaRapat(token, tokens[i + 1]) || tandaRapat(tokens[i - 1], token)) return null;
  let tertutup = 0;
  for (let k = i - 1; k > 0 && tokens[k].tipe !== "TITIK_KOMA"; k--) {
    if (tokens[k].tipe === "RPAREN") tertutup++;
    if (tokens[k].tipe !== "LPAREN" || tertutup-- > 0) continue;
    const { tipe, nilai } = tokens[k - 1];
    if (tipe !== "KATA_KUNCI" || !["jika", "atau_jika", "selama"].includes(nilai)) return null;
    const pesan = `"=" memberi nilai dan tidak membandingkan: tulis "sama_dengan", mis. ${nilai} (a sama_dengan b)`;
    const pasti = nilai !== "selama" || TAK_BERURUTAN.includes(tokens[i + 1].tipe);
    if (!pasti) return { letak: token, pesan };
    const dikenali = { akhir: i, tulisan: "=", kawung: "sama_dengan" };
    return { ...tulisLain(tokens, i, dikenali), pesan };
  }
  return null;
};

/** `if (a)`, `selain itu { }`, `string nama = …` */
export const pernyataanLain: Pencari<Kekeliruan> = (tokens, i) => {
  for (const awal of new Set([awalPernyataan(tokens, i), i])) {
    const sebutan = kenali(tokens, awal, SEBUTAN_PERNYATAAN);
    if (!sebutan || !cocokSesudah(tokens, sebutan)) continue;
    const { akhir, tulisan, kawung } = sebutan;
    return {
      letak: tokens[awal],
      pesan: `"${tulisan}" tidak dikenal di sini: tulis "${kawung}"`,
      perbaikan: [ganti(tokens[awal], kawung, tokens[akhir])],
    };
  }
  return null;
};

function cocokSesudah(tokens: readonly Token[], { akhir, kawung }: Omit<Dikenali, "tulisan">) {
  const berikut = tokens[akhir + 1];
  if (!sebaris(tokens[akhir], berikut)) return false;
  return SESUDAH.get(kawung)?.includes(berikut.tipe) ?? mengawaliNilai(berikut);
}

/** `sama dengan`, `atau jika`: two words where Kawung has one. */
export const kataTerpisah: Pencari = (tokens, i) => {
  for (const awal of [i - 1, i]) {
    const satu = tokens[awal];
    const dua = tokens[awal + 1];
    if (!satu || !dua || satu.baris !== dua.baris) continue;
    const gabungan = `${satu.nilai}_${dua.nilai}`;
    if (!kataBahasa(gabungan)) continue;
    const pesan = `"${satu.nilai} ${dua.nilai}" harus ditulis sebagai satu kata: ${gabungan}`;
    return { letak: satu, pesan, perbaikan: [isiAntara(satu, dua, "_")] };
  }
  return null;
};

/** `tetap tetap harga = 5;`, `konsol.catat catat(a);`: phones suggest the word that was just written. */
export const kataGanda: Pencari = (tokens, i) => {
  for (const k of [i, i - 1]) {
    const [satu, dua] = [tokens[k - 1], tokens[k]];
    if (!satu || !sebaris(satu, dua)) continue;
    if (satu.nilai === "html" && dua.tipe === "HTML_BLOK") {
      const pesan = '"html" tertulis dua kali';
      return { letak: satu, pesan, perbaikan: [hapusSampai(satu, dua)] };
    }
    if (!apakahTokenKata(dua) || satu.nilai !== dua.nilai) continue;
    const pesan = `"${dua.nilai}" tertulis dua kali`;
    const { akhirBaris: baris, akhirKolom: kolom } = satu;
    return { letak: dua, pesan, perbaikan: [ganti({ ...dua, baris, kolom }, "")] };
  }
  return null;
};

/** `Jika (a)`: phones begin a line with a capital. */
export const hurufBesar: Pencari = (tokens, i) => {
  for (const k of [awalPernyataan(tokens, i), i - 1, i]) {
    const token = tokens[k];
    if (token?.tipe !== "IDENTIFIER" || token.baris !== tokens[i].baris) continue;
    const kecil = token.nilai.toLowerCase();
    if (token.nilai === kecil || !(kataBahasa(kecil) || KATA_TEMPAT.has(kecil))) continue;
    const pesan = `"${token.nilai}" harus ditulis dengan huruf kecil: ${kecil}`;
    const kepala = kurungTerdalam(tokens, kurungTerdalam(tokens, k) - 1);
    const pilih = kecil === "pilih" ? k : kepala - 1;
    const klausa = klausaHurufBesar(tokens, pilih).filter(({ baris }) => baris !== token.baris);
    return { letak: token, pesan, perbaikan: [ganti(token, kecil), ...klausa] };
  }
  return null;
};

/** Every `Kasus` and `Bawaan` of a `pilih`, which can only be read with all of them. */
function klausaHurufBesar(tokens: readonly Token[], pilih: number): Suntingan[] {
  if (String(tokens[pilih]?.nilai).toLowerCase() !== "pilih") return [];
  const badan = penutupKurung(tokens, pilih + 1) + 1;
  const isi = badan === 0 ? [] : tokens.slice(badan, penutupKurung(tokens, badan) + 1);
  return isi.flatMap((token) =>
    token.nilai === "Kasus" || token.nilai === "Bawaan"
      ? [ganti(token, token.nilai.toLowerCase())]
      : [],
  );
}

/** `fungi hai() { }`, `ubh harga = 5;` */
export const kataSalahEja: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const token = tokens[awal];
  if (token.tipe !== "IDENTIFIER" || kataBahasa(token.nilai) || KATA_TEMPAT.has(token.nilai)) {
    return null;
  }
  const kawung = cariSaran(token.nilai, AWAL_PERNYATAAN);
  if (kawung === null || !cocokSesudah(tokens, { akhir: awal, kawung })) return null;
  const pesan = `"${token.nilai}" tidak dikenal di sini. Maksud Anda "${kawung}"?`;
  return { letak: token, pesan, perbaikan: [ganti(token, kawung)] };
};

/** `tetap isian = tungu permintaan.form();`, `bru Tabungan()` */
export const kataNilaiSalahEja: Pencari = (tokens, i) => {
  const [kata, nilai] = [tokens[i - 1], tokens[i]];
  if (kata?.tipe !== "IDENTIFIER" || nilai.tipe !== "IDENTIFIER" || !sebaris(kata, nilai)) {
    return null;
  }
  if (dideklarasikan(tokens, kata.nilai) || apakahTitikAkses(tokens[i - 2]?.tipe)) return null;
  const kawung = cariSaran(kata.nilai, SEBELUM_NILAI);
  if (kawung === null) return null;
  const pesan = `"${kata.nilai}" tidak dikenal di sini. Maksud Anda "${kawung}"?`;
  const denganObat = { letak: kata, pesan, perbaikan: [ganti(kata, kawung)] };
  // Outside of an asynchronous function, `tunggu` has to be moved as well.
  return kawung === "tunggu" ? [denganObat, { letak: kata, pesan }] : denganObat;
};

/** `x := 5;`, `x: 5;`, `lainnya: …` in a `pilih`, `catatan: …`; the index is that behind the ":". */
export const bukanLabel: Pencari<Kekeliruan> = (tokens, i) => {
  const [nama, titikDua, token] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (token.nilai === "=" && menempel(titikDua, token)) {
    const pesan = 'Untuk memberi nilai tulis "=", bukan ":="';
    return { letak: titikDua, pesan, perbaikan: [ganti(titikDua, "=", token)] };
  }
  if (dideklarasikan(tokens, String(nama.nilai)) && mengawaliNilai(token)) {
    const pesan = 'Untuk memberi nilai tulis "=", bukan ":"';
    return { letak: titikDua, pesan, perbaikan: [isiAntara(nama, token, " = ")] };
  }
  const kata = String(nama.nilai).toLowerCase();
  const kawung = SEBUTAN_PERNYATAAN.get(kata) ?? kata;
  if (kawung !== "melainkan" && kawung !== "bawaan") return null;
  const pesan = `"${nama.nilai}" tidak dikenal di sini: tulis "bawaan"`;
  return { letak: nama, pesan, perbaikan: [ganti(nama, "bawaan")] };
};
