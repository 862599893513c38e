// The heads of conditions, loops and functions, and what stands between them and their bodies.

import { SEBUTAN_DARI, SEBUTAN_PERNYATAAN } from "../../../bahasa/sebutan.ts";
import type { Suntingan } from "../../../kesalahan.ts";
import { ganti, hapusSampai, isiAntara, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import {
  akhirBarisToken,
  akhirIsi,
  indentasi,
  mengawaliBaris,
  mungkinAwalPernyataan,
} from "../../tata-letak.ts";
import { apakahTokenKata, type Token } from "../../token.ts";
import {
  akhirPernyataan,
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
import { isiKepala, pernyataanLain } from "./kata.ts";

const BERSYARAT: readonly unknown[] = ["jika", "atau_jika", "selama"];
const BERKEPALA: readonly unknown[] = [...BERSYARAT, "untuk", "pilih"];
const SETIAP: readonly unknown[] = ["setiap", "tiap", "semua"];
/** What other languages, and Indonesian, have in front of a body. */
const PENGANTAR: readonly unknown[] = [
  "maka",
  "then",
  "do",
  "lakukan",
  "mulai",
  "begin",
  ":",
  ";",
  "=>",
];

function kurawalSebaris(tokens: readonly Token[], i: number): number {
  const hitungan = tokens[i - 1].nilai === "untuk";
  let k = i;
  while (
    sebaris(tokens[i], tokens[k]) &&
    !["LBRACE", "EOF"].includes(tokens[k].tipe) &&
    (hitungan || tokens[k].tipe !== "TITIK_KOMA")
  ) {
    k++;
  }
  return sebaris(tokens[i], tokens[k]) && tokens[k].tipe === "LBRACE" ? k : -1;
}

/** `jika a > 5 { }`, `untuk x dari daftar { }`, `untuk setiap (x dari daftar) { }` */
export const kepalaTanpaKurung: Pencari<Kekeliruan> = (tokens, i, kurang) => {
  const kata = tokens[i - 1];
  if (!BERKEPALA.includes(kata?.nilai)) return null;
  // `pilih` is a name unless its bracket and body follow.
  if (kurang !== "LPAREN" && kata.nilai !== "pilih") return null;
  const token = tokens[i];
  const setiap = kata.nilai === "untuk" && SETIAP.includes(token.nilai);
  const awal = setiap ? i + 1 : i;
  if (setiap && tokens[awal].tipe === "LPAREN") {
    const pesan = `Sesudah "untuk" langsung tanda kurung, tanpa "${token.nilai}"`;
    return { letak: token, pesan, perbaikan: [hapusSampai(token, tokens[awal])] };
  }
  const badan = kurawalSebaris(tokens, i);
  if (badan <= i) return syaratTanpaKurung(tokens, i, awal);
  // `dengarkan(pilih "#beli"), "click", () => {`
  if (kata.nilai === "pilih" && tokens[badan - 1].nilai === "=>") return null;
  // `jika [a > 5] { }` has brackets, of another kind.
  if (token.tipe === "LBRACKET" && penutupKurung(tokens, i) === badan - 1) return null;
  const menghitung = tokens.slice(awal, badan).some(({ tipe }) => tipe === "TITIK_KOMA");
  const pembuka = kurungPembuka(kata, tokens[awal], menghitung ? "ubah " : "tetap ");
  // `untuk ubah i = 1; i < 5; i++ {`: without a ")" behind them its last two signs are read as others.
  if (["+", "-"].includes(String(tokens[badan - 1].nilai))) {
    const langkah = [tokens[badan - 2], tokens[badan - 1]] as const;
    const ganda = langkah[0].nilai === langkah[1].nilai && menempel(...langkah);
    return {
      letak: token,
      pesan: 'Ketiga bagian "untuk" harus diapit tanda kurung, mis. untuk (ubah i = 0; i < 5; i++)',
      perbaikan: ganda
        ? [
            sisipSebelum(token, pembuka),
            ganti(langkah[0], `${langkah[0].nilai}${langkah[1].nilai})`, langkah[1]),
          ]
        : undefined,
    };
  }
  // A counter has its "=" where it belongs.
  const isi = menghitung
    ? { teks: kutipan(tokens, awal, badan - 1), perbaikan: [] }
    : isiKepala(tokens, awal, badan - 1, kata.nilai === "untuk" ? SEBUTAN_DARI : undefined);
  return {
    letak: token,
    pesan: `Sesudah "${kata.nilai}" harus ada tanda kurung: ${kata.nilai} ${pembuka}${isi.teks})`,
    perbaikan: [
      hapusSampai(token, tokens[awal], pembuka),
      ...isi.perbaikan,
      sisipSesudah(tokens[badan - 1], ")"),
      ...syaratBerikut(tokens, badan),
    ],
  };
};

/** `elif a > 5:`, `kalau a > 5 {`: as long as its brackets are missing as well, the right word alone changes nothing. */
export const kepalaLain: Pencari = (tokens, i) => {
  const [kata, lain] = [tokens[i - 1], pernyataanLain(tokens, i)];
  if (kata?.tipe !== "IDENTIFIER" || lain?.letak !== kata || !lain.perbaikan) return null;
  const [{ teks }] = lain.perbaikan;
  const benar = [...tokens];
  benar[i - 1] = { ...kata, tipe: "KATA_KUNCI", nilai: teks };
  const kepala = kepalaTanpaKurung(benar, i, "LPAREN");
  if (!kepala) return null;
  const pesan = `${lain.pesan}. ${kepala.pesan}`;
  if (!kepala.perbaikan) return { letak: kata, pesan };
  const [{ akhirBaris, akhirKolom, teks: pembuka }, ...sisa] = kepala.perbaikan;
  const awal = { ...ganti(kata, `${teks} ${pembuka}`), akhirBaris, akhirKolom };
  return { letak: kata, pesan, perbaikan: [awal, ...sisa] };
};

/** `} atau_jika a > 3 {`: who leaves the brackets out once does so in the whole chain. */
function syaratBerikut(tokens: readonly Token[], badan: number): Suntingan[] {
  const kata = penutupKurung(tokens, badan) + 1;
  const terpisah = tokens[kata].nilai === "melainkan" && tokens[kata + 1].nilai === "jika";
  if (kata === 0 || !(terpisah || tokens[kata].nilai === "atau_jika")) return [];
  const awal = terpisah ? kata + 2 : kata + 1;
  const berikut = kurawalSebaris(tokens, awal);
  if (berikut <= awal) return [];
  const lagi = syaratBerikut(tokens, berikut);
  const berkurung = tokens[awal].tipe === "LPAREN";
  if (terpisah) lagi.push(hapusSampai(tokens[kata], tokens[awal], "atau_jika "));
  if (berkurung) return lagi;
  const { perbaikan } = isiKepala(tokens, awal, berikut - 1);
  lagi.push(sisipSebelum(tokens[awal], "("), ...perbaikan, sisipSesudah(tokens[berikut - 1], ")"));
  return lagi;
}

/** `jika a > 5 maka f();`, `selama a < 5: f();`, `untuk setiap x dari daftar: f();` */
function syaratTanpaKurung(tokens: readonly Token[], i: number, awal: number): Kekeliruan | null {
  const kata = tokens[i - 1];
  const akhir = akhirPernyataan(tokens, i);
  let pengantar = i + 1;
  while (pengantar <= akhir && !PENGANTAR.includes(tokens[pengantar].nilai)) pengantar++;
  if (pengantar > akhir) return null;
  const sebutan = kata.nilai === "untuk" ? SEBUTAN_DARI : undefined;
  const { teks, perbaikan } = isiKepala(tokens, awal, pengantar - 1, sebutan);
  const pembuka = kurungPembuka(kata, tokens[awal], "tetap ");
  const syarat = `${kata.nilai} ${pembuka}${teks})`;
  const badan = badanDiapit(tokens, pengantar, ") {");
  return {
    letak: tokens[i],
    pesan: `Syaratnya harus diapit tanda kurung, isinya kurung kurawal: ${syarat} { … }`,
    perbaikan: badan && [hapusSampai(tokens[i], tokens[awal], pembuka), ...perbaikan, ...badan],
  };
}

/** Of `untuk x dari daftar` it declares the name as well. */
function kurungPembuka(kata: Token, awal: Token, deklarasi: string): string {
  const bernama = kata.nilai !== "untuk" || ["tetap", "ubah"].includes(String(awal.nilai));
  return bernama ? "(" : `(${deklarasi}`;
}

/** Puts what follows ":" or "maka" in brackets: the indented lines below it, or else a single statement. */
function badanDiapit(
  tokens: readonly Token[],
  pengantar: number,
  buka: string,
): Suntingan[] | undefined {
  const [sebelum, berikut] = [tokens[pengantar - 1], tokens[pengantar + 1]];
  const tunggal = badanTunggal(tokens, pengantar + 1);
  if (!mengawaliBaris(tokens, pengantar + 1)) {
    return tunggal && [isiAntara(sebelum, berikut, `${buka} `), tunggal];
  }
  const { akhirBaris, akhirKolom } = tokens[pengantar];
  const pembuka = { ...sisipSesudah(sebelum, buka), akhirBaris, akhirKolom };
  const banyak = (kurung: string) => tokens.filter(({ tipe }) => tipe === kurung).length;
  const penutup = `\n${" ".repeat(indentasi(tokens, pengantar) - 1)}}`;
  const akhir = akhirIsi(tokens, pengantar);
  // One too many is the end of this body, unless the lines show another one.
  const mungkin =
    akhir === pengantar || [akhir, akhir + 1].some((k) => tokens[k].tipe === "RBRACE");
  if (mungkin && banyak("RBRACE") > banyak("LBRACE")) return [pembuka];
  if (akhir > pengantar) return [pembuka, sisipSesudah(tokens[akhir], penutup)];
  if (!tunggal) return undefined;
  // Without indentation a statement right below the first one may belong to the body as well.
  const bawah = akhirBarisToken(tokens, pengantar + 1) + 1;
  const rapat = tokens[bawah].baris === tunggal.baris + 1;
  if (rapat && mungkinAwalPernyataan(tokens, bawah)) return undefined;
  return [pembuka, { ...tunggal, teks: penutup }];
}

/**
 * The end of a body that begins at a token and is this one statement: what follows on the line, or below it as
 * far indented, may belong to it as well.
 */
function badanTunggal(tokens: readonly Token[], awal: number): Suntingan | undefined {
  const titikKoma = akhirPernyataan(tokens, awal) + 1;
  const berikut = tokens[titikKoma + 1];
  const penutup = sisipSesudah(tokens[titikKoma] ?? tokens[awal], " }");
  if (tokens[titikKoma]?.tipe !== "TITIK_KOMA") return undefined;
  if (berikut.tipe === "EOF") return penutup;
  const sisa = berikut.kolom - indentasi(tokens, awal);
  // A "}" as far indented may be the end of this body as well as that of the block around it.
  const bersama = sisa > 0 || (sisa === 0 && berikut.tipe === "RBRACE");
  return sebaris(tokens[titikKoma], berikut) || bersama ? undefined : penutup;
}

/** `jika (a > 5)` above a single statement that is all of its body */
export function badanDiBawah(tokens: readonly Token[], kepala: number): Kekeliruan | null {
  const awal = kepala + 1;
  const kolom = indentasi(tokens, kepala);
  if (tokens[awal].tipe === "EOF" || tokens[awal].kolom <= kolom) return null;
  const akhir = akhirBarisToken(tokens, awal);
  const bawah = tokens[akhir + 1];
  if (tokens[akhir].tipe !== "TITIK_KOMA" || akhirPernyataan(tokens, awal) + 1 !== akhir)
    return null;
  const sisa = bawah.kolom - kolom;
  if (bawah.tipe !== "EOF" && (sisa > 0 || (sisa === 0 && bawah.tipe === "RBRACE"))) return null;
  const perbaikan = [
    sisipSesudah(tokens[kepala], " {"),
    sisipSesudah(tokens[akhir], `\n${" ".repeat(kolom - 1)}}`),
  ];
  return { letak: tokens[kepala], pesan: "", perbaikan };
}

/** `fungsi dobel(x) = x * 2;` */
export const badanFungsiSingkat: Pencari = (tokens, i, kurang) => {
  const akhir = akhirPernyataan(tokens, i);
  const titikKoma = tokens[akhir + 1];
  if (kurang !== "LBRACE" || !["=", "=>"].includes(String(tokens[i].nilai))) return null;
  if (titikKoma?.tipe !== "TITIK_KOMA") return null;
  return {
    letak: tokens[i],
    pesan: `Isi fungsi harus diapit kurung kurawal: { kembalikan ${kutipan(tokens, i + 1, akhir)}; }`,
    perbaikan: [ganti(tokens[i], "{ kembalikan"), sisipSesudah(titikKoma, " }")],
  };
};

/** `dobel(x) { … }` */
export const tanpaKataFungsi: Pencari = (tokens, i, kurang) => {
  const awal = awalPernyataan(tokens, i);
  const nama = tokens[awal];
  if (kurang !== "TITIK_KOMA" || tokens[i].tipe !== "LBRACE" || nama.tipe !== "IDENTIFIER")
    return null;
  if (tokens[awal + 1].tipe !== "LPAREN" || penutupKurung(tokens, awal + 1) !== i - 1) return null;
  const lain = SEBUTAN_PERNYATAAN.get(nama.nilai.toLowerCase());
  if (lain) return { letak: nama, pesan: `"${nama.nilai}" tidak dikenal di sini: tulis "${lain}"` };
  // A method below one that lacks its "}".
  const blok = kurungTerdalam(tokens, awal);
  if (blok !== -1 && indentasi(tokens, awal) <= indentasi(tokens, blok)) return null;
  if (nama.nilai === "klien") {
    return { letak: nama, pesan: 'Sesudah "klien" langsung ada isinya: klien { … }' };
  }
  const menyatu = nama.nilai.startsWith("fungsi");
  const contoh = menyatu ? nama.nilai.slice("fungsi".length) : nama.nilai;
  const pesan = `Di depan nama fungsi harus ada kata "fungsi": fungsi ${contoh}${kutipan(tokens, awal + 1, i - 1)}`;
  return { letak: nama, pesan, perbaikan: menyatu ? undefined : [sisipSebelum(nama, "fungsi ")] };
};

/** `melainkan jika a > 5 {` */
function melainkanJika(tokens: readonly Token[], i: number): Kekeliruan | null {
  const badan = kurawalSebaris(tokens, i);
  if (badan <= i + 1) return null;
  const letak = tokens[i - 1];
  const pesan = `"melainkan jika" tidak dikenal di sini: tulis atau_jika (${kutipan(tokens, i + 1, badan - 1)})`;
  const pembuka = hapusSampai(letak, tokens[i + 1], "atau_jika (");
  return { letak, pesan, perbaikan: [pembuka, sisipSesudah(tokens[badan - 1], ")")] };
}

/** `jika (a) maka { }`, `jika (a); { }`, `melainkan (b) { }`, `jika (a) f();` */
export const badanKeliru: Pencari = (tokens, i, kurang) => {
  const [sebelum, token, berikut] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (kurang !== "LBRACE" || !sebaris(sebelum, token)) return null;
  if (sebelum.nilai === "melainkan" && token.tipe === "LPAREN") {
    const pesan = `"melainkan" tidak punya syarat. Untuk syarat berikutnya tulis "atau_jika"`;
    return { letak: sebelum, pesan, perbaikan: [ganti(sebelum, "atau_jika")] };
  }
  if (sebelum.nilai === "melainkan" && token.nilai === "jika") return melainkanJika(tokens, i);
  if (sebelum.nilai === "tangkap" && token.tipe === "IDENTIFIER") {
    const pesan = `Nama galatnya harus diapit tanda kurung: tangkap (${token.nilai})`;
    return { letak: token, pesan, perbaikan: [sisipSebelum(token, "("), sisipSesudah(token, ")")] };
  }
  if (PENGANTAR.includes(token.nilai) || (token.nilai === "=" && berikut.tipe === "LBRACE")) {
    if (berikut?.tipe === "LBRACE") {
      const pesan = `Sebelum "{" tidak boleh ada apa-apa lagi: tulis tanpa "${token.nilai}"`;
      return { letak: token, pesan, perbaikan: [isiAntara(sebelum, berikut, " ")] };
    }
    const pesan = `Isinya harus diapit "{" dan "}": tulis "{" sebagai ganti "${token.nilai}", dan "}" sesudah isinya`;
    const perbaikan = token.tipe === "TITIK_KOMA" ? undefined : badanDiapit(tokens, i, " {");
    return { letak: token, pesan, perbaikan };
  }
  if (token.tipe === "LBRACKET" || token.tipe === "LPAREN") {
    const penutup = penutupKurung(tokens, i);
    const pesan = 'Isinya harus diapit kurung kurawal: "{" dan "}"';
    const perbaikan = penutup === -1 ? undefined : [ganti(token, "{"), ganti(tokens[penutup], "}")];
    return { letak: token, pesan, perbaikan };
  }
  const akhir = akhirPernyataan(tokens, i);
  if (sebelum.tipe !== "RPAREN" || tokens[akhir + 1]?.tipe !== "TITIK_KOMA") return null;
  if (!apakahTokenKata(token)) return null;
  // With the end of its block, only the beginning is missing.
  const penutup = tokens[akhir + 2];
  const diBlok = kurungTerdalam(tokens, i) !== -1 && !sebaris(tokens[akhir + 1], penutup);
  if (penutup.tipe === "RBRACE" && !diBlok) return null;
  const badan = badanTunggal(tokens, i);
  return {
    letak: token,
    pesan: `Isinya harus diapit kurung kurawal: { ${kutipan(tokens, i, akhir)}; }`,
    perbaikan: badan && [sisipSebelum(token, "{ "), badan],
  };
};

/** `untuk (ubah i = 0; i < 5) { }` */
export const tanpaLangkah: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[i].tipe !== "RPAREN" || tokens[pembuka - 1]?.nilai !== "untuk") return null;
  const nama = tokens[pembuka + 2];
  if (nama?.tipe !== "IDENTIFIER" || tokens[pembuka + 3].nilai !== "=") return null;
  const n = nama.nilai;
  const pesan = `Langkah "untuk" belum ada. Sebelum tanda kurungnya tulis ; ${n}++ untuk menghitung naik, atau ; ${n}-- untuk menghitung turun`;
  return { letak: tokens[i], pesan };
};

/** `untuk (…; ++i)`, `untuk (…; i + 1)` */
export const langkahLain: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[pembuka - 1]?.nilai !== "untuk") return null;
  const [sebelum, tanda, berikut] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (!["+", "-", "++", "--"].includes(String(tanda.nilai))) return null;
  const satu = String(tanda.nilai).charAt(0);
  if (sebelum.tipe === "TITIK_KOMA") {
    const nama = berikut?.tipe === "IDENTIFIER" ? berikut : tokens[i + 2];
    if (nama?.tipe !== "IDENTIFIER") return null;
    const pesan = `Tanda itu harus ditulis sesudah namanya: ${nama.nilai}${satu}${satu}`;
    const perbaikan = [hapusSampai(tanda, nama), sisipSesudah(nama, satu + satu)];
    return { letak: tanda, pesan, perbaikan };
  }
  if (berikut?.tipe !== "ANGKA") return null;
  const pesan = `Langkahnya harus mengubah ${sebelum.nilai}: ${sebelum.nilai} ${satu}= ${berikut.nilai}`;
  return { letak: tanda, pesan, perbaikan: [ganti(tanda, `${satu}=`)] };
};

/** `daftar.petakan((x, i => x * i)` */
export const parameterTerbuka: Pencari = (tokens, i) => {
  const [sebelum, pembuka] = [tokens[i - 3], tokens[i - 2]];
  if (tokens[i].tipe !== "KOMA" || pembuka?.tipe !== "LPAREN" || mengakhiriNilai(sebelum))
    return null;
  let akhir = i - 1;
  while (tokens[akhir].tipe === "IDENTIFIER" && tokens[akhir + 1].tipe === "KOMA") akhir += 2;
  if (tokens[akhir].tipe !== "IDENTIFIER" || tokens[akhir + 1].nilai !== "=>") return null;
  const pesan = `Parameter harus diapit tanda kurung: ${kutipan(tokens, i - 2, akhir)}) => …`;
  return { letak: tokens[akhir + 1], pesan, perbaikan: [sisipSesudah(tokens[akhir], ")")] };
};

/** `untuk (i = 0; i < 5; i++)`, `untuk (x in daftar)` */
export const penghitungTanpaUbah: Pencari = (tokens, i) => {
  const nama = tokens[i];
  if (tokens[i - 2]?.nilai !== "untuk" || tokens[i - 1].tipe !== "LPAREN") return null;
  const [kata, isi] = [tokens[i + 1], tokens[i + 2]];
  // `(ubahi = 0` only lacks a blank.
  if (nama.tipe !== "IDENTIFIER" || /^(?:tetap|ubah)./.test(nama.nilai)) return null;
  if (SEBUTAN_DARI.has(String(kata?.nilai)) && kata.nilai !== "=") {
    const pesan = `Setiap isi daftar diambil dengan: untuk (tetap ${nama.nilai} dari ${isi?.nilai})`;
    const perbaikan = [sisipSebelum(nama, "tetap "), isiAntara(nama, isi, " dari ")];
    return { letak: nama, pesan, perbaikan };
  }
  if (kata?.nilai !== "=") return null;
  const contoh = `ubah ${kutipan(tokens, i, akhirPernyataan(tokens, i))}`;
  const pesan = `Penghitung "untuk" dideklarasikan di tempat: untuk (${contoh}; …)`;
  // Another one of this name may be read behind the loop.
  const lain = dideklarasikan(tokens, nama.nilai);
  return { letak: nama, pesan, perbaikan: lain ? undefined : [sisipSebelum(nama, "ubah ")] };
};

/** `fungsi hai { }`, `fungsi hai a, b { }` */
export const fungsiTanpaKurung: Pencari = (tokens, i, kurang) => {
  const [fungsi, nama] = [tokens[i - 2], tokens[i - 1]];
  if (kurang !== "LPAREN" || fungsi?.nilai !== "fungsi") return null;
  const badan = kurawalSebaris(tokens, i);
  if (badan > i && tokens[i].tipe === "IDENTIFIER" && tokens[i + 1].tipe !== "LPAREN") {
    const isi = kutipan(tokens, i, badan - 1);
    return {
      letak: tokens[i],
      pesan: `Parameter harus diapit tanda kurung: fungsi ${nama.nilai}(${isi})`,
      perbaikan: [isiAntara(nama, tokens[i], "("), sisipSesudah(tokens[badan - 1], ")")],
    };
  }
  if (tokens[i].tipe !== "LBRACE") return null;
  const pesan = `Nama fungsi harus diikuti tanda kurung: fungsi ${nama.nilai}()`;
  return { letak: nama, pesan, perbaikan: [sisipSesudah(nama, "()")] };
};

/** `pilih (a) { 1: … }`, `kasus 1, 2:` */
export const kasusLain: Pencari = (tokens, i, kurang) => {
  const [token, berikut] = [tokens[i], tokens[i + 1]];
  if (
    kurang === "TITIK_DUA" &&
    token.tipe === "KOMA" &&
    tokens[awalPernyataan(tokens, i)].nilai === "kasus"
  ) {
    const pesan = `Setiap nilai harus punya "kasus" sendiri: kasus ${tokens[i - 1].nilai}: kasus ${berikut.nilai}:`;
    return { letak: token, pesan, perbaikan: [ganti(token, ": kasus")] };
  }
  const pembuka = kurungTerdalam(tokens, i);
  const kepala = tokens[pembuka - 1]?.tipe === "RPAREN" ? kurungTerdalam(tokens, pembuka - 1) : -1;
  if (tokens[kepala - 1]?.nilai !== "pilih" || berikut?.tipe !== "TITIK_DUA") return null;
  if (token.tipe !== "ANGKA" && token.tipe !== "STRING") return null;
  const pesan = `Di depan setiap nilai harus ada kata "kasus": kasus ${kutipan(tokens, i, i)}:`;
  return { letak: token, pesan, perbaikan: [sisipSebelum(token, "kasus ")] };
};

/** `{{ jika (a) { } }}`, `tetap b = jika (a) …` */
export const pernyataanDiEkspresi: Pencari = (tokens, i, kurang) => {
  const kata = tokens[i].nilai;
  if (kurang !== undefined || mengakhiriNilai(tokens[i - 1])) return null;
  const saran =
    kata === "jika"
      ? "Memilih antara dua nilai harus ditulis a ? b : c"
      : kata === "untuk"
        ? "Setiap isi daftar diolah dengan petakan, mis. daftar.petakan(x => html { <li>{{ x }}</li> })"
        : null;
  if (saran === null) return null;
  return { letak: tokens[i], pesan: `"${kata}" tidak dapat berdiri di sini. ${saran}` };
};

/** `kasus 1 { }` */
export const kasusBerkurawal: Pencari = (tokens, i, kurang) => {
  if (kurang !== "TITIK_DUA" || tokens[i].tipe !== "LBRACE") return null;
  const awal = awalPernyataan(tokens, i);
  if (tokens[awal].nilai !== "kasus" || !mengawaliNilai(tokens[awal + 1])) return null;
  const contoh = `${kutipan(tokens, awal, i - 1)}:`;
  const pesan = `Isi "kasus" harus ditulis sesudah ":", tanpa kurung kurawal: ${contoh}`;
  return { letak: tokens[i], pesan };
};

/** `jika (a > 3) dan (b > 3) {` */
export const syaratTerpisah: Pencari = (tokens, i, kurang) => {
  if (kurang !== "LBRACE" || tokens[i].tipe !== "OPERATOR_KATA") return null;
  if (tokens[i - 1]?.tipe !== "RPAREN") return null;
  const awal = kurungTerdalam(tokens, i - 1);
  const akhir = kurawalSebaris(tokens, i) - 1;
  if (awal === -1 || akhir < i) return null;
  return {
    letak: tokens[i],
    pesan: `Seluruh syarat harus diapit satu pasang kurung: ${tokens[awal - 1].nilai} (${kutipan(tokens, awal, akhir)})`,
    perbaikan: [sisipSebelum(tokens[awal], "("), sisipSesudah(tokens[akhir], ")")],
  };
};

/** `untuk (…; i++ {`: without the ")" behind them these are two signs that add. */
export const langkahTerbuka: Pencari = (tokens, i) => {
  const [satu, dua, kurawal] = tokens.slice(i, i + 3);
  if (tokens[kurungTerdalam(tokens, i) - 1]?.nilai !== "untuk") return null;
  if (!["+", "-"].includes(String(satu.nilai)) || dua?.nilai !== satu.nilai) return null;
  if (kurawal?.tipe !== "LBRACE") return null;
  const perbaikan = [ganti(satu, `${satu.nilai}${satu.nilai})`, dua)];
  return { letak: kurawal, pesan: 'Kurang ")" sebelum "{"', perbaikan };
};
