// What is meant by an unknown name that no spelling mistake explains: a word of another language, one of
// Kawung's that stands in the wrong place or has the capital that a phone gives the first word, or a text
// without its quotes.

import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { GLOBAL_KLIEN_RUNTIME } from "../../bahasa/global-klien.ts";
import { padananKawung } from "../../bahasa/kata-cadangan-js.ts";
import { ALIAS_ANGGOTA } from "../../bahasa/metode.ts";
import {
  FUNGSI_PUSTAKA,
  SEBUTAN_AWALAN,
  SEBUTAN_CETAK,
  SEBUTAN_FUNGSI,
  SEBUTAN_NILAI,
  SEBUTAN_PEMILIK,
  SEBUTAN_PERINTAH,
  SEBUTAN_PERNYATAAN,
  SEBUTAN_TANYA,
} from "../../bahasa/sebutan.ts";
import { kataBahasa } from "../../inti/kata.ts";
import type { Posisi } from "../../inti/simpul.ts";
import { gantiSepanjang, sisipSebelum } from "../../inti/sunting.ts";
import type { Suntingan } from "../../kesalahan.ts";

export interface Maksud {
  /** What to write instead, where that is a name. */
  saran: string | null;
  /** Nothing else can be meant by the name. */
  pasti?: boolean;
  /** Ends the message. */
  petunjuk: string;
  perbaikan?: readonly Suntingan[];
}

/** What the name is used for; "dihitung" is where only a variable makes sense. */
export type PeranNama = "dipanggil" | "diisi" | "pemilik" | "dihitung" | "nilai";

/** `length(daftar)`: the value that a method's name is followed by here. */
const POLA_ARGUMEN = /^\w+\(\s*([A-Za-z_][\w.]*|"[^"]*")\s*(\)|,\s*)/;
const POLA_NAMA = /^[A-Za-z_]\w*$/;
/** What stands before a name: its owner, and the sign in place of the dot. */
const POLA_PEMILIK = /(^|\W)\s*(\w+)([-_,:])$/;
/** In UTF-16 units: a text may be one long line. */
const PEMILIK_TERPANJANG = 100;
/** A name or a value follows them, after a blank. */
const KATA_DEPAN: ReadonlySet<string> = new Set(["tetap", "ubah", "kembalikan", "lempar", "baru"]);
const POLA_CETAK =
  /^(?:System\.out\.print(?:ln|f)?|Console\.Write(?:Line)?|fmt\.Print(?:ln|f)?|document\.write(?:ln)?)\b/;
const PEMILIK: ReadonlySet<string> = new Set(["ini", "induk"]);
/** `e` is an event or an error as well. */
const KONSTANTA: ReadonlyMap<string, readonly PeranNama[]> = new Map<string, PeranNama[]>([
  ["pi", ["nilai", "dihitung"]],
  ["e", ["dihitung"]],
]);
/** `bintang += "*"`, `bintang = bintang + "*"` */
const POLA_DISAMBUNG = /^\w+\s*(=\s*\w+\s*)?\+=?\s*["'`]/;
/** In UTF-16 units: a longer line would fill the message. */
const CONTOH_TERPANJANG = 60;

/**
 * Functions that stand by themselves elsewhere, by their Indonesian and their JavaScript name; null where
 * several objects have one.
 */
const FUNGSI_BAWAAN: ReadonlyMap<string, string | null> = fungsiBawaan();

export function maksudNama(nama: string, peran: PeranNama): Maksud | null {
  const kecil = nama.toLowerCase();
  if (SEBUTAN_CETAK.has(kecil)) {
    return {
      saran: "konsol.catat",
      pasti: true,
      petunjuk: "Untuk menampilkan sesuatu di konsol tulis konsol.catat(...).",
    };
  }
  if (peran === "dipanggil" && SEBUTAN_TANYA.has(kecil)) {
    return {
      saran: null,
      petunjuk:
        "Program Kawung tidak bertanya saat berjalan: isi nilainya di programnya, atau baca dari formulir sebuah halaman.",
    };
  }
  const perintah = peran === "dipanggil" ? SEBUTAN_PERINTAH.get(kecil) : undefined;
  if (perintah) return { saran: null, petunjuk: perintah };
  const pernyataan = SEBUTAN_PERNYATAAN.get(kecil) ?? "";
  if (peran === "nilai" && ["berhenti", "lanjut"].includes(pernyataan)) {
    return { saran: pernyataan, pasti: true, petunjuk: `Maksud Anda "${pernyataan}"?` };
  }
  const nilai = peran === "nilai" ? SEBUTAN_NILAI.get(kecil) : undefined;
  if (nilai) return { saran: nilai, petunjuk: `Maksud Anda "${nilai}"?` };
  const pemilik = PEMILIK.has(kecil) ? kecil : SEBUTAN_PEMILIK.get(nama);
  if (pemilik) return { saran: pemilik, pasti: true, petunjuk: `Maksud Anda "${pemilik}"?` };
  const kata = kataBahasa(kecil)?.teks ?? padananKawung(kecil) ?? SEBUTAN_AWALAN.get(kecil);
  if (kata) return { saran: kata, pasti: true, petunjuk: `Maksud Anda "${kata}"?` };
  const bawaan = FUNGSI_BAWAAN.get(kecil);
  // A function that is not called is hardly meant, a number such as pi is where one can stand.
  if (peran !== "dipanggil" && !KONSTANTA.get(kecil)?.includes(peran)) return null;
  return bawaan ? { saran: bawaan, pasti: true, petunjuk: `Tulis ${bawaan}.` } : null;
}

/** `dengarkan(…)` in server code */
export function maksudKlien(nama: string): Maksud | null {
  if (!GLOBAL_KLIEN_RUNTIME.includes(nama)) return null;
  const petunjuk =
    "Ini hanya ada di blok klien { … }, yang berjalan di browser: pindahkan baris ini ke sana.";
  return { saran: null, petunjuk };
}

/** `konsolcatat`, `siswapanjang`, `tetapharga`: two words without the sign between them. */
export function maksudMenyatu(
  nama: string,
  letak: Posisi,
  { dikenal, anggota }: Record<"dikenal" | "anggota", (nama: string) => boolean>,
): Maksud | null {
  for (let i = 1; i < nama.length; i++) {
    const [depan, belakang] = [nama.slice(0, i), nama.slice(i).replace(/^_/, "")];
    const bawaan = OBJEK_BAWAAN.get(depan);
    const bertitik = bawaan ? bawaan.has(belakang) : dikenal(depan) && anggota(belakang);
    const kata = KATA_DEPAN.has(depan) && POLA_NAMA.test(belakang);
    // `nn` is `n` with a letter too many.
    if ((!bertitik && !kata) || nama === depan + depan.at(-1)) continue;
    const hasil = `${depan}${bertitik ? "." : " "}${belakang}`;
    const petunjuk = `Maksud Anda "${hasil}"?`;
    return { saran: null, petunjuk, perbaikan: [gantiSepanjang(letak, nama.length, hasil)] };
  }
  return null;
}

/** `konsol-catat("Halo")`, `konsol.catat(barang:nama)`; `isi` is the whole line. */
export function maksudAnggota(
  nama: string,
  letak: Posisi,
  isi: string,
  { dikenal, anggota }: Record<"dikenal" | "anggota", (nama: string) => boolean>,
): Maksud | null {
  const akhir = letak.kolom - 1;
  const sebelum = isi.slice(Math.max(0, akhir - PEMILIK_TERPANJANG), akhir);
  const [, depan = "", objek = "", pemisah = ""] = POLA_PEMILIK.exec(sebelum) ?? [];
  const bawaan = OBJEK_BAWAAN.get(objek)?.has(nama);
  // Elsewhere a ":" follows a key, and a "," stands before the next value.
  const bertitik =
    pemisah === ":"
      ? depan === "("
      : pemisah === "," &&
        (objek === "ini" || ALIAS_ANGGOTA.has(nama) || /=>\s*\w+,$/.test(sebelum));
  const milik = bertitik && (objek === "ini" || dikenal(objek)) && anggota(nama);
  if (!bawaan && !milik) return null;
  const tanda = { ...letak, kolom: letak.kolom - 1 };
  const petunjuk = `Maksud Anda "${objek}.${nama}"?`;
  return { saran: null, petunjuk, perbaikan: [gantiSepanjang(tanda, 1, ".")] };
}

/** `System.out.println("Halo")`; `sisa` is the text from the name on. */
export function maksudCetak(letak: Posisi, sisa: string): Maksud | null {
  const tulisan = POLA_CETAK.exec(sisa)?.[0];
  if (!tulisan) return null;
  const perbaikan = [gantiSepanjang(letak, tulisan.length, "konsol.catat")];
  return { saran: null, petunjuk: "Untuk menampilkan sesuatu tulis konsol.catat(...).", perbaikan };
}

/** `panjang(daftar)`; `sisa` is the text from the name on. */
export function maksudMetode(nama: string, letak: Posisi, sisa: string): Maksud | null {
  const metode = ALIAS_ANGGOTA.has(nama) ? nama : SEBUTAN_FUNGSI.get(nama.toLowerCase());
  if (!metode) return null;
  const argumen = POLA_ARGUMEN.exec(sisa);
  if (!argumen) return { saran: null, petunjuk: `Ditulis sesudah nilainya: nilai.${metode}.` };
  const [, nilai, sesudah] = argumen;
  const kurung = sesudah !== ")" ? "(" : metode === "panjang" ? "" : "()";
  const hasil = `${nilai}.${metode}${kurung}`;
  return {
    saran: null,
    petunjuk: `Ditulis sesudah nilainya: ${hasil}${kurung === "(" ? "…)" : ""}`,
    perbaikan: [gantiSepanjang(letak, argumen[0].length, hasil)],
  };
}

/** `acak(1, 10)`, `round(rata, 2)`: those of `matematika` would take no notice of the limits and the decimals. */
export function maksudHitung(sisa: string): Maksud | null {
  if (/^(?:acak|random)\s*\(\s*[^\s)]/i.test(sisa)) return maksudPustaka("acak_bulat");
  const desimal = /^(?:round|bulatkan)\s*\((?:[^()]|\([^()]*\))*,\s*([1-9])\s*\)/i.exec(sisa)?.[1];
  if (!desimal) return null;
  const kali = 10 ** Number(desimal);
  return { saran: null, petunjuk: `Tulis matematika.bulatkan(nilai * ${kali}) / ${kali}.` };
}

/** `require("a.indo")`: as other languages take something from a library. */
export function maksudImpor(sisa: string): Maksud | null {
  const jalur = /^(?:pakai|impor|include|require)\s*\(\s*["']([^"']+)["']/.exec(sisa)?.[1];
  if (jalur === undefined) return null;
  const petunjuk = `Pustaka diambil dengan menyebut namanya: pakai { nama } dari "${jalur}";`;
  return { saran: null, petunjuk };
}

/** `rupiah(5000)`: the standard library has it. */
export function maksudPustaka(nama: string): Maksud | null {
  const fungsi = FUNGSI_PUSTAKA.get(nama.toLowerCase());
  if (!fungsi) return null;
  const impor = `pakai { ${fungsi.nama} } dari "bawaan:${fungsi.pustaka}";`;
  return {
    saran: null,
    petunjuk: `Ada di pustaka standar: tulis ${impor} di awal berkas, lalu ${fungsi.nama}(…)`,
  };
}

export function maksudPustakaProyek(nama: string, pustaka: string): Maksud {
  const petunjuk = `Ada di pustaka proyek ini: tulis pakai { ${nama} } dari "${pustaka}"; di awal berkas`;
  return { saran: null, petunjuk };
}

/**
 * When nothing else explains the name; `sisa` is the text from it on. It is written once where it is `sendiri`, also
 * in small letters with `hurufLain`, and asks an object for what it has where it is a `kunci`.
 */
export function maksudTerakhir(
  nama: string,
  peran: PeranNama,
  letak: Posisi,
  {
    sisa,
    sendiri,
    hurufLain,
    kunci,
  }: { sisa: string; sendiri: boolean; hurufLain: boolean; kunci: boolean },
): Maksud | null {
  if (peran === "diisi") {
    const contoh = `ubah ${sisa.split(";")[0]};`;
    return {
      saran: null,
      petunjuk: `Nama baru dideklarasikan dengan "ubah": ${contoh.length > CONTOH_TERPANJANG ? `ubah ${nama} = …;` : contoh}`,
      // A name that nothing reads is most likely a slip.
      perbaikan: sendiri ? undefined : [sisipSebelum(letak, "ubah ")],
    };
  }
  if (new RegExp(`^${nama}\\s*>[^;]*\\b${nama}\\b`).test(sisa)) {
    const tanda = { ...letak, kolom: letak.kolom + sisa.indexOf(">") };
    const petunjuk = `Fungsi singkat ditulis dengan "=>": ${nama} => …`;
    return { saran: null, petunjuk, perbaikan: [gantiSepanjang(tanda, 1, "=>")] };
  }
  if (peran === "dihitung") {
    const awal = POLA_DISAMBUNG.test(sisa) ? '""' : "0";
    return { saran: null, petunjuk: `Beri dulu nilainya, mis. ubah ${nama} = ${awal};` };
  }
  if (peran !== "nilai") return null;
  const harga = /^rp\.?(\d+)$/i.exec(nama)?.[1];
  const hasil = harga ?? `"${nama}"`;
  return {
    saran: null,
    petunjuk: harga
      ? `Angka ditulis tanpa "Rp": ${harga}`
      : `Bila ini teks, apit dengan tanda kutip: ${hasil}. Bila bukan, beri dulu nilainya dengan "ubah".`,
    // Sentences begin with a capital, and names of dishes and people; those of variables hardly do.
    perbaikan:
      kunci || (/^[A-Z][a-z]/.test(nama) && !harga && !hurufLain)
        ? [gantiSepanjang(letak, nama.length, hasil)]
        : undefined,
  };
}

function fungsiBawaan(): Map<string, string | null> {
  const hasil = new Map<string, string | null>();
  for (const [objek, anggota] of OBJEK_BAWAAN) {
    for (const [nama, js] of anggota) {
      const asli = js.split(".").at(-1)?.toLowerCase() ?? nama;
      for (const satu of new Set([nama, asli])) {
        hasil.set(satu, hasil.has(satu) ? null : `${objek}.${nama}`);
      }
    }
  }
  return hasil;
}
