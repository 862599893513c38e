// The heads of conditions, loops and functions, and what stands between them and their bodies.

import { SEBUTAN_DARI } from "../../../bahasa/sebutan.ts";
import { ganti, hapusSampai, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import type { Token } from "../../token.ts";
import {
  akhirPernyataan,
  awalPernyataan,
  type Kekeliruan,
  kurungTerdalam,
  kutipan,
  menempel,
  mengakhiriNilai,
  mengawaliNilai,
  type Pencari,
  pemisahDi,
  penutupKurung,
  sebaris,
} from "./dasar.ts";

const BERSYARAT: readonly unknown[] = ["jika", "atau_jika", "selama"];
const BERKEPALA: readonly unknown[] = [...BERSYARAT, "untuk", "pilih"];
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
  let k = i;
  while (
    sebaris(tokens[i], tokens[k]) &&
    !["LBRACE", "TITIK_KOMA", "EOF"].includes(tokens[k].tipe)
  ) {
    k++;
  }
  return sebaris(tokens[i], tokens[k]) && tokens[k].tipe === "LBRACE" ? k : -1;
}

/** `jika a > 5 { }`, `untuk x dari daftar { }`, `untuk setiap (x dari daftar) { }` */
export const kepalaTanpaKurung: Pencari = (tokens, i, kurang) => {
  const kata = tokens[i - 1];
  if (!BERKEPALA.includes(kata?.nilai)) return null;
  // `pilih` is a name unless its bracket and body follow.
  if (kurang !== "LPAREN" && kata.nilai !== "pilih") return null;
  const token = tokens[i];
  const berikut = tokens[i + 1];
  if (token.tipe === "IDENTIFIER" && berikut?.tipe === "LPAREN" && kata.nilai === "untuk") {
    const pesan = `Sesudah "untuk" langsung tanda kurung, tanpa "${token.nilai}"`;
    return { letak: token, pesan, perbaikan: [hapusSampai(token, berikut)] };
  }
  const badan = kurawalSebaris(tokens, i);
  if (badan <= i) return syaratTanpaKurung(tokens, i);
  if (kata.nilai === "untuk" && ["setiap", "tiap", "semua"].includes(String(token.nilai))) {
    const kepala = `(tetap ${kutipan(tokens, i + 1, badan - 1)})`;
    const pesan = `Setiap isi daftar diambil dengan: untuk ${kepala}`;
    return { letak: token, pesan, perbaikan: [ganti(token, kepala, tokens[badan - 1])] };
  }
  const deklarasi =
    kata.nilai === "untuk" && !["tetap", "ubah"].includes(String(token.nilai)) ? "tetap " : "";
  const isi = `(${deklarasi}${kutipan(tokens, i, badan - 1)})`;
  return {
    letak: token,
    pesan: `Sesudah "${kata.nilai}" ada tanda kurung: ${kata.nilai} ${isi}`,
    perbaikan: [sisipSebelum(token, `(${deklarasi}`), sisipSesudah(tokens[badan - 1], ")")],
  };
};

/** `jika a > 5 maka f();`, `selama a < 5: f();` */
function syaratTanpaKurung(tokens: readonly Token[], i: number): Kekeliruan | null {
  const akhir = akhirPernyataan(tokens, i);
  let pengantar = i + 1;
  while (pengantar <= akhir && !PENGANTAR.includes(tokens[pengantar].nilai)) pengantar++;
  if (pengantar > akhir) return null;
  const kata = tokens[i - 1];
  const syarat = `${kata.nilai} (${kutipan(tokens, i, pengantar - 1)})`;
  const titikKoma = tokens[akhir + 1];
  const utuh = pengantar < akhir && titikKoma?.tipe === "TITIK_KOMA";
  return {
    letak: tokens[i],
    pesan: `Syaratnya diapit tanda kurung, isinya kurung kurawal: ${syarat} { … }`,
    perbaikan: utuh
      ? [
          sisipSebelum(tokens[i], "("),
          { ...ganti(tokens[pengantar], ") {"), ...akhirDari(tokens[pengantar - 1]) },
          sisipSesudah(titikKoma, " }"),
        ]
      : undefined,
  };
}

/** So that no blank is left in front of the bracket. */
function akhirDari({ akhirBaris: baris, akhirKolom: kolom }: Token) {
  return { baris, kolom };
}

/** `fungsi dobel(x) = x * 2;` */
export const badanFungsiSingkat: Pencari = (tokens, i, kurang) => {
  const akhir = akhirPernyataan(tokens, i);
  const titikKoma = tokens[akhir + 1];
  if (kurang !== "LBRACE" || !["=", "=>"].includes(String(tokens[i].nilai))) return null;
  if (titikKoma?.tipe !== "TITIK_KOMA") return null;
  return {
    letak: tokens[i],
    pesan: `Isi fungsi diapit kurung kurawal: { kembalikan ${kutipan(tokens, i + 1, akhir)}; }`,
    perbaikan: [ganti(tokens[i], "{ kembalikan"), sisipSesudah(titikKoma, " }")],
  };
};

/** `klien() {`, `client {` */
export const blokKlien: Pencari = (tokens, i, kurang) => {
  const kata = tokens[awalPernyataan(tokens, i)];
  if (kurang !== "TITIK_KOMA" || tokens[i].tipe !== "LBRACE") return null;
  if (kata.nilai !== "klien" && kata.nilai !== "client") return null;
  const pesan = 'Blok klien dibuka oleh baris yang hanya berisi "klien {"';
  return { letak: kata, pesan };
};

/** `dobel(x) { … }` */
export const tanpaKataFungsi: Pencari = (tokens, i, kurang) => {
  const awal = awalPernyataan(tokens, i);
  const nama = tokens[awal];
  if (kurang !== "TITIK_KOMA" || tokens[i].tipe !== "LBRACE" || nama.tipe !== "IDENTIFIER")
    return null;
  if (tokens[awal + 1].tipe !== "LPAREN" || penutupKurung(tokens, awal + 1) !== i - 1) return null;
  const pesan = `Di depan nama fungsi ada kata "fungsi": fungsi ${kutipan(tokens, awal, i - 1)}`;
  return { letak: nama, pesan, perbaikan: [sisipSebelum(nama, "fungsi ")] };
};

/** `jika (a) maka { }`, `jika (a); { }`, `melainkan (b) { }`, `jika (a) f();` */
export const badanKeliru: Pencari = (tokens, i, kurang) => {
  const [sebelum, token, berikut] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (kurang !== "LBRACE" || !sebaris(sebelum, token)) return null;
  if (sebelum.nilai === "melainkan" && token.tipe === "LPAREN") {
    const pesan = `"melainkan" tidak punya syarat. Untuk syarat berikutnya tulis "atau_jika"`;
    return { letak: sebelum, pesan, perbaikan: [ganti(sebelum, "atau_jika")] };
  }
  if (sebelum.nilai === "tangkap" && token.tipe === "IDENTIFIER") {
    const pesan = `Nama galatnya diapit tanda kurung: tangkap (${token.nilai})`;
    return { letak: token, pesan, perbaikan: [ganti(token, `(${token.nilai})`)] };
  }
  if (PENGANTAR.includes(token.nilai)) {
    if (berikut?.tipe === "LBRACE") {
      const pesan = `Sebelum "{" tidak ada apa-apa lagi: tulis tanpa "${token.nilai}"`;
      const spasi = menempel(sebelum, token) ? " " : "";
      return { letak: token, pesan, perbaikan: [hapusSampai(token, berikut, spasi)] };
    }
    const pesan = `Isinya diapit "{" dan "}": tulis "{" sebagai ganti "${token.nilai}", dan "}" sesudah isinya`;
    const titikKoma = tokens[akhirPernyataan(tokens, i) + 1];
    const utuh = titikKoma?.tipe === "TITIK_KOMA" && token.tipe !== "TITIK_KOMA";
    const kurawal = menempel(sebelum, token) ? " {" : "{";
    const perbaikan = utuh ? [ganti(token, kurawal), sisipSesudah(titikKoma, " }")] : undefined;
    return { letak: token, pesan, perbaikan };
  }
  if (token.tipe === "LBRACKET" || token.tipe === "LPAREN") {
    const penutup = penutupKurung(tokens, i);
    const pesan = 'Isinya diapit kurung kurawal: "{" dan "}"';
    const perbaikan = penutup === -1 ? undefined : [ganti(token, "{"), ganti(tokens[penutup], "}")];
    return { letak: token, pesan, perbaikan };
  }
  const akhir = akhirPernyataan(tokens, i);
  if (sebelum.tipe !== "RPAREN" || tokens[akhir + 1]?.tipe !== "TITIK_KOMA") return null;
  return {
    letak: token,
    pesan: `Isinya diapit kurung kurawal: { ${kutipan(tokens, i, akhir)}; }`,
    perbaikan: [sisipSebelum(token, "{ "), sisipSesudah(tokens[akhir + 1], " }")],
  };
};

/** `untuk (ubah i = 0, i < 5, i++)` */
export const komaDiUntuk: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[i].tipe !== "KOMA" || tokens[pembuka - 1]?.nilai !== "untuk") return null;
  const penutup = penutupKurung(tokens, pembuka);
  if (penutup === -1 || tokens[pembuka + 3]?.nilai !== "=") return null;
  const koma = pemisahDi(tokens, i, penutup, "KOMA");
  const pesan = 'Ketiga bagian "untuk" dipisahkan ";", mis. untuk (ubah i = 0; i < 5; i++)';
  return { letak: tokens[i], pesan, perbaikan: koma.map((satu) => ganti(satu, ";")) };
};

/** `untuk (ubah i = 0; i < 5) { }` */
export const tanpaLangkah: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[i].tipe !== "RPAREN" || tokens[pembuka - 1]?.nilai !== "untuk") return null;
  const nama = tokens[pembuka + 2];
  if (nama?.tipe !== "IDENTIFIER" || tokens[pembuka + 3].nilai !== "=") return null;
  const pesan = `Langkah "untuk" belum ada: tulis ; ${nama.nilai}++ sebelum tanda kurungnya`;
  return { letak: tokens[i], pesan, perbaikan: [sisipSebelum(tokens[i], `; ${nama.nilai}++`)] };
};

/** `untuk (…; ++i)`, `untuk (…; i+)`, `untuk (…; i + 1)` */
export const langkahLain: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[pembuka - 1]?.nilai !== "untuk") return null;
  const [nama, tanda, berikut] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (!["+", "-", "++", "--"].includes(String(tanda.nilai))) return null;
  const satu = String(tanda.nilai).charAt(0);
  if (nama.tipe === "TITIK_KOMA") {
    const diDepan = berikut?.tipe === "IDENTIFIER" ? berikut : tokens[i + 2];
    if (diDepan?.tipe !== "IDENTIFIER") return null;
    const hasil = `${diDepan.nilai}${satu}${satu}`;
    const pesan = `Tanda itu ditulis sesudah namanya: ${hasil}`;
    return { letak: tanda, pesan, perbaikan: [ganti(tanda, hasil, diDepan)] };
  }
  if (berikut?.nilai === tanda.nilai) {
    const pesan = `Kurang ")" sesudah ${nama.nilai}${satu}${satu}`;
    return { letak: berikut, pesan, perbaikan: [ganti(tanda, `${satu}${satu})`, berikut)] };
  }
  const lengkap = berikut?.tipe === "RPAREN" ? `${satu}${satu}` : `${satu}=`;
  const contoh = `${nama.nilai}${berikut?.tipe === "RPAREN" ? "" : " "}${lengkap}`;
  const pesan = `Langkahnya harus mengubah ${nama.nilai}: ${contoh}${berikut?.tipe === "ANGKA" ? ` ${berikut.nilai}` : ""}`;
  return { letak: tanda, pesan, perbaikan: [ganti(tanda, lengkap)] };
};

/** `untuk (daftar) { }` */
export const untukDaftar: Pencari = (tokens, i) => {
  const [untuk, pembuka, daftar, penutup] = tokens.slice(Math.max(0, i - 2), i + 2);
  if (untuk?.nilai !== "untuk" || pembuka?.tipe !== "LPAREN") return null;
  if (daftar?.tipe !== "IDENTIFIER" || penutup?.tipe !== "RPAREN") return null;
  const hasil = `tetap satu dari ${daftar.nilai}`;
  const pesan = `Setiap isi daftar mendapat nama: untuk (${hasil})`;
  return { letak: daftar, pesan, perbaikan: [ganti(daftar, hasil)] };
};

/** `jika (a > 1, a < 5)` */
export const komaSyarat: Pencari = (tokens, i) => {
  const kepala = tokens[kurungTerdalam(tokens, i) - 1];
  if (tokens[i].tipe !== "KOMA" || !BERSYARAT.includes(kepala?.nilai)) return null;
  const pesan = 'Dua syarat dihubungkan dengan "dan" atau "atau", bukan dengan koma';
  return { letak: tokens[i], pesan };
};

/** `untuk (i = 0; i < 5; i++)` */
export const penghitungTanpaUbah: Pencari = (tokens, i) => {
  const nama = tokens[i];
  if (tokens[i - 2]?.nilai !== "untuk" || tokens[i - 1].tipe !== "LPAREN") return null;
  const [kata, isi] = [tokens[i + 1], tokens[i + 2]];
  if (nama.tipe === "IDENTIFIER" && SEBUTAN_DARI.has(String(kata?.nilai)) && kata.nilai !== "=") {
    const pesan = `Setiap isi daftar diambil dengan: untuk (tetap ${nama.nilai} dari ${isi?.nilai})`;
    return { letak: nama, pesan, perbaikan: [ganti(nama, `tetap ${nama.nilai} dari`, kata)] };
  }
  if (nama.tipe !== "IDENTIFIER" || tokens[i + 1]?.nilai !== "=") return null;
  const contoh = `ubah ${kutipan(tokens, i, akhirPernyataan(tokens, i))}`;
  const pesan = `Penghitung "untuk" dideklarasikan di tempat: untuk (${contoh}; …)`;
  return { letak: nama, pesan, perbaikan: [sisipSebelum(nama, "ubah ")] };
};

/** `fungsi hai { }` */
export const fungsiTanpaKurung: Pencari = (tokens, i, kurang) => {
  const [fungsi, nama] = [tokens[i - 2], tokens[i - 1]];
  if (kurang !== "LPAREN" || fungsi?.nilai !== "fungsi") return null;
  const badan = kurawalSebaris(tokens, i);
  if (badan > i && tokens[i].tipe === "IDENTIFIER" && tokens[i + 1].tipe !== "LPAREN") {
    const isi = kutipan(tokens, i, badan - 1);
    return {
      letak: tokens[i],
      pesan: `Parameter diapit tanda kurung: fungsi ${nama.nilai}(${isi})`,
      perbaikan: [
        { ...sisipSebelum(tokens[i], "("), ...akhirDari(nama) },
        sisipSesudah(tokens[badan - 1], ")"),
      ],
    };
  }
  if (tokens[i].tipe !== "LBRACE") return null;
  const pesan = `Nama fungsi selalu diikuti tanda kurung: fungsi ${nama.nilai}()`;
  return { letak: nama, pesan, perbaikan: [sisipSesudah(nama, "()")] };
};

/** `ulangi 5 kali { }`, `ulangi (5) { }` */
export const ulangSekian: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  if (!/^(?:ulangi?|repeat|loop)$/i.test(String(tokens[awal].nilai))) return null;
  const badan = kurawalSebaris(tokens, awal);
  if (badan === awal + 1) {
    const pesan =
      'Untuk mengulang terus tulis: selama (benar) { … }, dan berhenti dengan "berhenti;"';
    return { letak: tokens[awal], pesan, perbaikan: [ganti(tokens[awal], "selama (benar)")] };
  }
  const kali = tokens[awal + 1].tipe === "LPAREN" ? tokens[awal + 2] : tokens[awal + 1];
  if (badan === -1 || (kali.tipe !== "ANGKA" && kali.tipe !== "IDENTIFIER")) return null;
  const kepala = `untuk (ubah i = 0; i < ${kali.nilai}; i++)`;
  const pesan = `Untuk mengulang ${kali.nilai} kali tulis: ${kepala} { … }`;
  return {
    letak: tokens[awal],
    pesan,
    perbaikan: [ganti(tokens[awal], kepala, tokens[badan - 1])],
  };
};

/** `pilih (a) { 1: … }`, `kasus 1, 2:` */
export const kasusLain: Pencari = (tokens, i, kurang) => {
  const [token, berikut] = [tokens[i], tokens[i + 1]];
  if (kurang === "TITIK_DUA" && token.tipe === "TITIK_KOMA") {
    const pesan = 'Di sini ada ":", bukan ";"';
    return { letak: token, pesan, perbaikan: [ganti(token, ":")] };
  }
  if (
    kurang === "TITIK_DUA" &&
    token.tipe === "KOMA" &&
    tokens[awalPernyataan(tokens, i)].nilai === "kasus"
  ) {
    const pesan = `Setiap nilai mendapat "kasus" sendiri: kasus ${tokens[i - 1].nilai}: kasus ${berikut.nilai}:`;
    return { letak: token, pesan, perbaikan: [ganti(token, ": kasus")] };
  }
  const pembuka = kurungTerdalam(tokens, i);
  const kepala = tokens[pembuka - 1]?.tipe === "RPAREN" ? kurungTerdalam(tokens, pembuka - 1) : -1;
  if (tokens[kepala - 1]?.nilai !== "pilih" || berikut?.tipe !== "TITIK_DUA") return null;
  if (token.tipe !== "ANGKA" && token.tipe !== "STRING") return null;
  const pesan = `Di depan setiap nilai ada kata "kasus": kasus ${kutipan(tokens, i, i)}:`;
  return { letak: token, pesan, perbaikan: [sisipSebelum(token, "kasus ")] };
};

/** `{{ jika (a) { } }}`, `tetap b = jika (a) …` */
export const pernyataanDiEkspresi: Pencari = (tokens, i, kurang) => {
  const kata = tokens[i].nilai;
  if (kurang !== undefined || mengakhiriNilai(tokens[i - 1])) return null;
  const saran =
    kata === "jika"
      ? "Memilih antara dua nilai ditulis a ? b : c"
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
  const pesan = `Isi "kasus" ditulis sesudah ":", tanpa kurung kurawal: ${contoh}`;
  return { letak: tokens[i], pesan };
};
