// The heads of conditions, loops and functions, and what stands between them and their bodies.

import { ganti, hapusSampai, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import type { Token } from "../../token.ts";
import {
  akhirPernyataan,
  awalPernyataan,
  kurungTerdalam,
  kutipan,
  menempel,
  mengakhiriNilai,
  mengawaliNilai,
  type Pencari,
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
  if (kurang !== "LPAREN" || !BERKEPALA.includes(kata?.nilai)) return null;
  const token = tokens[i];
  const berikut = tokens[i + 1];
  if (token.tipe === "IDENTIFIER" && berikut?.tipe === "LPAREN" && kata.nilai === "untuk") {
    const pesan = `Sesudah "untuk" langsung tanda kurung, tanpa "${token.nilai}"`;
    return { letak: token, pesan, perbaikan: [hapusSampai(token, berikut)] };
  }
  const badan = kurawalSebaris(tokens, i);
  if (badan <= i) return null;
  const deklarasi =
    kata.nilai === "untuk" && !["tetap", "ubah"].includes(String(token.nilai)) ? "tetap " : "";
  const isi = `(${deklarasi}${kutipan(tokens, i, badan - 1)})`;
  return {
    letak: token,
    pesan: `Sesudah "${kata.nilai}" ada tanda kurung: ${kata.nilai} ${isi}`,
    perbaikan: [sisipSebelum(token, `(${deklarasi}`), sisipSesudah(tokens[badan - 1], ")")],
  };
};

/** `jika (a) maka { }`, `jika (a); { }`, `melainkan (b) { }`, `jika (a) f();` */
export const badanKeliru: Pencari = (tokens, i, kurang) => {
  const [sebelum, token, berikut] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (kurang !== "LBRACE" || !sebaris(sebelum, token)) return null;
  if (sebelum.nilai === "melainkan" && token.tipe === "LPAREN") {
    const pesan = `"melainkan" tidak punya syarat. Untuk syarat berikutnya tulis "atau_jika"`;
    return { letak: sebelum, pesan, perbaikan: [ganti(sebelum, "atau_jika")] };
  }
  if (PENGANTAR.includes(token.nilai)) {
    if (berikut?.tipe === "LBRACE") {
      const pesan = `Sebelum "{" tidak ada apa-apa lagi: tulis tanpa "${token.nilai}"`;
      const spasi = menempel(sebelum, token) ? " " : "";
      return { letak: token, pesan, perbaikan: [hapusSampai(token, berikut, spasi)] };
    }
    const pesan = `Isinya diapit "{" dan "}": tulis "{" sebagai ganti "${token.nilai}", dan "}" sesudah isinya`;
    return { letak: token, pesan };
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
  if (penutup === -1) return null;
  const koma = tokens.filter(
    ({ tipe }, k) =>
      tipe === "KOMA" && k >= i && k < penutup && kurungTerdalam(tokens, k) === pembuka,
  );
  const pesan = 'Ketiga bagian "untuk" dipisahkan ";", mis. untuk (ubah i = 0; i < 5; i++)';
  return { letak: tokens[i], pesan, perbaikan: koma.map((satu) => ganti(satu, ";")) };
};

/** `untuk (i = 0; i < 5; i++)` */
export const penghitungTanpaUbah: Pencari = (tokens, i) => {
  const nama = tokens[i];
  if (tokens[i - 2]?.nilai !== "untuk" || tokens[i - 1].tipe !== "LPAREN") return null;
  if (nama.tipe !== "IDENTIFIER" || tokens[i + 1]?.nilai !== "=") return null;
  const contoh = `ubah ${kutipan(tokens, i, akhirPernyataan(tokens, i))}`;
  const pesan = `Penghitung "untuk" dideklarasikan di tempat: untuk (${contoh}; …)`;
  return { letak: nama, pesan, perbaikan: [sisipSebelum(nama, "ubah ")] };
};

/** `fungsi hai { }` */
export const fungsiTanpaKurung: Pencari = (tokens, i, kurang) => {
  const [fungsi, nama] = [tokens[i - 2], tokens[i - 1]];
  if (kurang !== "LPAREN" || fungsi?.nilai !== "fungsi" || tokens[i].tipe !== "LBRACE") return null;
  const pesan = `Nama fungsi selalu diikuti tanda kurung: fungsi ${nama.nilai}()`;
  return { letak: nama, pesan, perbaikan: [sisipSesudah(nama, "()")] };
};

/** `ulangi 5 kali { }`, `ulangi (5) { }` */
export const ulangSekian: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  if (!/^(?:ulangi?|repeat|loop)$/i.test(String(tokens[awal].nilai))) return null;
  const badan = kurawalSebaris(tokens, awal);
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
