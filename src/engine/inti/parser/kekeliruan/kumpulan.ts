// Lists, objects and what takes a value out of them.

import { ganti, sisipSesudah } from "../../sunting.ts";
import { membukaObjek, mengawaliBaris } from "../../tata-letak.ts";
import { apakahTokenKata, type Token } from "../../token.ts";
import {
  dideklarasikan,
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

/** The bracket of the list or object literal that a token stands directly in, or -1. */
function kumpulanDi(tokens: readonly Token[], i: number): number {
  const pembuka = kurungTerdalam(tokens, i);
  if (pembuka === -1) return -1;
  const sebelum = tokens[pembuka - 1];
  // A "[" behind the end of a value is an index, as in `siswa[0]`, and holds no list. Behind
  // `dari` it still opens one.
  const diindeks = mengakhiriNilai(sebelum) && sebelum?.nilai !== "dari";
  const larik = tokens[pembuka].tipe === "LBRACKET" && !diindeks;
  return larik || membukaObjek(tokens, pembuka) ? pembuka : -1;
}

/** `["a" "b"]`, `{ a: 1 b: 2 }`, also with each part on a line of its own */
export function kurangKoma(tokens: readonly Token[], i: number): Kekeliruan | null {
  const [sebelum, token] = [tokens[i - 1], tokens[i]];
  // "}" is accepted too, so that two objects side by side, as in `[{ a: 1 } { a: 2 }]`, also count
  // as parts without a comma.
  const berakhir = mengakhiriNilai(sebelum) || sebelum?.tipe === "RBRACE";
  if (!berakhir || !(mengawaliNilai(token) || apakahTokenKata(token))) return null;
  const pembuka = kumpulanDi(tokens, i);
  // Both ends of the literal must be there. Without its closing bracket, nothing shows that the
  // next token still belongs to it.
  if (pembuka === -1 || penutupKurung(tokens, pembuka) === -1) return null;
  const objek = tokens[pembuka].tipe === "LBRACE";
  // In an object, the next part begins with a key.
  if (objek && tokens[i + 1]?.tipe !== "TITIK_DUA") return null;
  // This goes first because `{ nama siswa: "Ani" }` also passes the checks above, and a comma
  // would split the one key in two.
  const kunci = objek ? kunciBerspasi(tokens, i) : null;
  if (kunci) return kunci;
  // The place is the end of the previous token, not the start of the next, because "baris ini" in
  // the message must mean the line that gets the comma.
  const letak = { baris: sebelum.akhirBaris, kolom: sebelum.akhirKolom };
  const pesan = sebaris(sebelum, token)
    ? `Kurang koma di antara ${kutipan(tokens, i - 1, i - 1)} dan ${kutipan(tokens, i, i)}`
    : 'Kurang koma: tambahkan "," di akhir baris ini';
  return { letak, pesan, perbaikan: [sisipSesudah(sebelum, ",")] };
}

/** `{ nama siswa: "Ani" }`; by itself a name only stands there if it is a variable. */
function kunciBerspasi(tokens: readonly Token[], i: number): Kekeliruan | null {
  const [pemisah, satu, dua] = tokens.slice(Math.max(0, i - 2), i + 1);
  // Only a word directly behind "{" or "," can begin a key. In `{ a: satu b: 2 }` the token before
  // `satu` is ":", so the caller goes on to report a missing comma.
  if (!["LBRACE", "KOMA"].includes(pemisah.tipe) || satu.tipe !== "IDENTIFIER") return null;
  if (!apakahTokenKata(dua) || !sebaris(satu, dua) || dideklarasikan(tokens, satu.nilai))
    return null;
  const nama = `${satu.nilai}_${dua.nilai}`;
  const pesan = `Nama tidak boleh memuat spasi: tulis ${nama}`;
  return { letak: satu, pesan, perbaikan: [ganti(satu, nama, dua)] };
}

/** `[1, 2]` below `[3, 4]` without a comma: the lower list is taken for an index. */
export const komaSebelumKurung: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const sebelum = tokens[pembuka - 1];
  if (tokens[pembuka]?.tipe !== "LBRACKET" || !mengawaliBaris(tokens, pembuka)) return null;
  // Asking about the bracket itself looks one level further out: the supposed index must stand in
  // a list or object, or no comma could belong between the two lines.
  if (!mengakhiriNilai(sebelum) || kumpulanDi(tokens, pembuka) === -1) return null;
  const letak = { baris: sebelum.akhirBaris, kolom: sebelum.akhirKolom };
  const pesan = 'Kurang koma: tambahkan "," di akhir baris ini';
  return { letak, pesan, perbaikan: [sisipSesudah(sebelum, ",")] };
};

/** `[1; 2]`, `{ a: 1; b: 2 }` */
export const titikKomaDiKumpulan: Pencari = (tokens, i) => {
  const pembuka = kumpulanDi(tokens, i);
  if (tokens[i].tipe !== "TITIK_KOMA" || pembuka === -1) return null;
  const penutup = penutupKurung(tokens, pembuka);
  if (penutup === -1) return null;
  // A single repair covers the semicolons found from here to the closing bracket, so `[1; 2; 3]`
  // need not be corrected one sign at a time.
  const tanda = pemisahDi(tokens, i, penutup, "TITIK_KOMA");
  const pesan = 'Di dalam kurung ini nilai dipisahkan dengan koma: tulis ","';
  return { letak: tokens[i], pesan, perbaikan: tanda.map((satu) => ganti(satu, ",")) };
};

/** `{ nama = "Sari" }`, `{ nama "Sari" }` */
export const kunciTanpaTitikDua: Pencari = (tokens, i, kurang) => {
  const [sebelum, kunci, token] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (
    !kunci ||
    !(apakahTokenKata(kunci) || kunci.tipe === "STRING") ||
    !["LBRACE", "KOMA"].includes(sebelum?.tipe)
  )
    return null;
  const pembuka = kumpulanDi(tokens, i);
  // When "}" is what the grammar lacks, the object may simply have ended here, so no ":" is
  // proposed.
  if (tokens[pembuka]?.tipe !== "LBRACE" || kurang === "RBRACE") return null;
  const sama = token.nilai === "=";
  // Without "=", a name behind the key is ambiguous: `{ nama siswa: 1 }` may be a key with a space
  // or lack a comma. `kurangKoma` deals with those.
  if (!sama && (token.tipe === "IDENTIFIER" || !mengawaliNilai(token))) return null;
  const nilai = tokens[sama ? i + 1 : i];
  const tulisan = kutipan(tokens, i - 1, i - 1);
  const contoh = `${tulisan}: ${kutipan([nilai], 0, 0)}`;
  const pesan = `Nama dan nilainya dipisahkan dengan ":", mis. ${contoh}`;
  // With "=", key and sign are replaced together, so `nama = "Sari"` becomes `nama: "Sari"`
  // without a space before the colon. Otherwise ":" is only inserted behind the key.
  const perbaikan = sama ? ganti(kunci, `${tulisan}:`, token) : sisipSesudah(kunci, ":");
  return { letak: token, pesan, perbaikan: [perbaikan] };
};

/** `{1, 2}`, `(1, 2)` */
export const kurungDaftar: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const kurung = tokens[pembuka];
  if (!["KOMA", "RBRACE"].includes(tokens[i].tipe) || !kurung) return null;
  // Round brackets behind a value or a keyword belong to it, as in `f(1, 2)`, and are no list.
  const tanpaPemilik =
    !mengakhiriNilai(tokens[pembuka - 1]) && tokens[pembuka - 1]?.tipe !== "KATA_KUNCI";
  // Curly brackets must begin with a number or a string, since `{a, b}` may be an object made of
  // variables.
  const bukanKunci = ["ANGKA", "STRING"].includes(tokens[pembuka + 1].tipe);
  const daftar =
    kurung.tipe === "LPAREN" ? tanpaPemilik : bukanKunci && membukaObjek(tokens, pembuka);
  const penutup = penutupKurung(tokens, pembuka);
  if (!daftar || penutup === -1 || i === pembuka + 1) return null;
  // A ":" in the content suggests keys, as in `{ "a": 1, "b": 2 }`, where square brackets would be
  // wrong.
  if (kutipan(tokens, pembuka, penutup).includes(":")) return null;
  const isi = kutipan(tokens, pembuka + 1, penutup - 1);
  return {
    letak: kurung,
    pesan: `Daftar diapit kurung siku: [${isi}]`,
    perbaikan: [ganti(kurung, "["), ganti(tokens[penutup], "]")],
  };
};

/** `[ nama: "Sari" ]`, `( nama: "Sari" )` */
export const kurungObjek: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const kurung = tokens[pembuka];
  // Bracket, name and ":" must follow each other directly, so only the first key of the content
  // leads here.
  if (tokens[i].tipe !== "TITIK_DUA" || !kurung || pembuka !== i - 2) return null;
  if (kurung.tipe === "LBRACE") return null;
  const penutup = penutupKurung(tokens, pembuka);
  // Behind a value the bracket is an index or a call, and turning it into "{" would cut it off
  // from its owner.
  if (penutup === -1 || mengakhiriNilai(tokens[pembuka - 1])) return null;
  return {
    letak: kurung,
    pesan: `Nama dan nilainya diapit kurung kurawal: {${kutipan(tokens, pembuka + 1, penutup - 1)}}`,
    perbaikan: [ganti(kurung, "{"), ganti(tokens[penutup], "}")],
  };
};

/** `fungsi f(a b)`, `fungsi f(a; b)` */
export const komaParameter: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  // The word two tokens before the bracket must be `fungsi`, with the function's name between
  // them. This keeps calls such as `f(a b)` out.
  if (tokens[pembuka - 2]?.nilai !== "fungsi" || kiri?.tipe !== "IDENTIFIER") return null;
  const pesan = "Parameter dipisahkan dengan koma";
  if (kanan.tipe === "TITIK_KOMA") return { letak: kanan, pesan, perbaikan: [ganti(kanan, ",")] };
  if (kanan.tipe !== "IDENTIFIER") return null;
  const contoh = `${kiri.nilai}, ${kanan.nilai}`;
  // The finding points at the second name, but the comma goes behind the first: `a b` becomes `a,
  // b`.
  return { letak: kanan, pesan: `${pesan}: ${contoh}`, perbaikan: [sisipSesudah(kiri, ",")] };
};

/** `daftar.0` */
export const titikAngka: Pencari = (tokens, i) => {
  const [pemilik, titik, angka] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (titik?.tipe !== "TITIK" || angka.tipe !== "ANGKA" || pemilik.tipe !== "IDENTIFIER")
    return null;
  if (!menempel(titik, angka)) return null;
  const pesan = `Isi daftar diambil dengan kurung siku: ${kutipan(tokens, i - 2, i - 2)}[${angka.nilai}]`;
  // Dot and number are replaced as one range, which turns `daftar.0` into `daftar[0]`.
  return { letak: titik, pesan, perbaikan: [ganti(titik, `[${angka.nilai}]`, angka)] };
};
