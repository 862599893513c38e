// Two values side by side, with the sign between them missing, or one that other languages have there.

import { OBJEK_BAWAAN } from "../../../bahasa/bawaan.ts";
import { ALIAS_ANGGOTA, SIFAT_ELEMEN } from "../../../bahasa/metode.ts";
import { SEBUTAN_ANGGOTA } from "../../../bahasa/sebutan.ts";
import { ganti, isiAntara, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import { apakahTitikAkses, apakahTokenKata, type Token } from "../../token.ts";
import {
  adalahAnggota,
  adalahFungsi,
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
  pemisahDi,
  penutupKurung,
  sebaris,
} from "./dasar.ts";

/** Also those of JavaScript, and what else people call them. */
const METODE: ReadonlySet<string> = new Set([
  ...ALIAS_ANGGOTA.keys(),
  ...ALIAS_ANGGOTA.values(),
  ...SEBUTAN_ANGGOTA.keys(),
]);
const PEMILIK_HOST: ReadonlySet<string> = new Set([
  "permintaan",
  "respons",
  "lingkungan",
  "basisData",
]);
/** In tokens, from the first comma to the "=>". */
const PARAMETER_TERJAUH = 8;

/** `belanja tambah("Kopi")`, `siswa panjang`, `barang nama`, `pilih("#a")teks` */
export const titikAnggotaHilang: Pencari = (tokens, i) => {
  const [pemilik, anggota] = [tokens[i - 1], tokens[i]];
  if (["RPAREN", "RBRACKET", "STRING"].includes(pemilik?.tipe) && menempel(pemilik, anggota)) {
    if (anggota.tipe !== "IDENTIFIER") return null;
    const pesan = `Sebelum ${anggota.nilai} kurang titik: ….${anggota.nilai}`;
    return { letak: anggota, pesan, perbaikan: [sisipSesudah(pemilik, ".")] };
  }
  if (pemilik?.nilai === "ini" && anggota.tipe === "KOMA") {
    const pesan = "Sesudah ini ada titik, bukan koma: ini.…";
    return { letak: anggota, pesan, perbaikan: [ganti(anggota, ".")] };
  }
  if (pemilik?.tipe !== "IDENTIFIER" || anggota.tipe !== "IDENTIFIER") return null;
  if (!sebaris(pemilik, anggota) || apakahTitikAkses(tokens[i - 2]?.tipe)) return null;
  const { nilai: nama } = anggota;
  if (pemilik.nilai !== "ini" && !PEMILIK_HOST.has(pemilik.nilai)) {
    if (!dideklarasikan(tokens, pemilik.nilai)) return null;
    if (!ALIAS_ANGGOTA.has(nama) && !adalahAnggota(tokens, nama)) return null;
  }
  const hasil = `${pemilik.nilai}.${nama}`;
  const dipanggil = menempel(anggota, tokens[i + 1]) && tokens[i + 1].tipe === "LPAREN";
  if (dipanggil && adalahFungsi(tokens, nama)) return null;
  if (!dipanggil && pemilik.nilai !== "ini" && dideklarasikan(tokens, nama)) {
    if (kurungTerdalam(tokens, i) < awalPernyataan(tokens, i)) return null;
    const pesan = `Di antara kedua nama ini kurang tanda: titik bila ${hasil}, koma bila dua nilai`;
    return { letak: anggota, pesan };
  }
  const pesan = `Di antara kedua nama ini ada titik: ${hasil}`;
  return { letak: pemilik, pesan, perbaikan: [isiAntara(pemilik, anggota, ".")] };
};

/** `total 5;`, `ini.nama nama;` */
export const samaDenganHilang: Pencari = (tokens, i, kurang) => {
  const awal = awalPernyataan(tokens, i);
  const akhir = akhirPernyataan(tokens, i);
  if (kurang !== "TITIK_KOMA" || i === awal || !mengawaliNilai(tokens[i])) return null;
  if (["LPAREN", "LBRACKET", "LBRACE"].includes(tokens[i].tipe)) return null;
  if (!tujuanDiisi(tokens, awal, i - 1)) return null;
  const hasil = `${kutipan(tokens, awal, i - 1)} = ${kutipan(tokens, i, akhir)}`;
  const pesan = `Kurang "=" di antara nama dan nilainya: ${hasil};`;
  return { letak: tokens[i], pesan, perbaikan: [sisipSesudah(tokens[i - 1], " =")] };
};

/** Whether these tokens name something that a value can be given to, and no function or method. */
function tujuanDiisi(tokens: readonly Token[], awal: number, akhir: number): boolean {
  const { tipe, nilai: kepala } = tokens[awal];
  if (tipe !== "IDENTIFIER" || OBJEK_BAWAAN.get(kepala)?.size) return false;
  if (akhir === awal) return dideklarasikan(tokens, kepala) && !adalahFungsi(tokens, kepala);
  if (tokens[akhir].tipe === "RBRACKET") return true;
  const nama = String(tokens[akhir].nilai);
  const sifat = SIFAT_ELEMEN.has(nama) || adalahAnggota(tokens, nama);
  const metode = METODE.has(nama) && !sifat;
  return apakahTitikAkses(tokens[akhir - 1].tipe) && apakahTokenKata(tokens[akhir]) && !metode;
}

/** `tambah(1 2)`, `f(a.b c)`, `f(a: 1 b: 2)` */
export const komaArgumen: Pencari = (tokens, i, kurang) => {
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  const pembuka = kurungTerdalam(tokens, i);
  if (kurang !== "RPAREN" || tokens[pembuka]?.tipe !== "LPAREN" || !sebaris(kiri, kanan))
    return null;
  if (tokens[pembuka - 1]?.tipe !== "IDENTIFIER") return null;
  if (kanan.tipe === "TITIK_KOMA" && mengawaliNilai(tokens[i + 1])) {
    const pesan = "Nilai di dalam tanda kurung dipisahkan dengan koma";
    return { letak: kanan, pesan, perbaikan: [ganti(kanan, ",")] };
  }
  if (menempel(kiri, kanan)) return null;
  if (adalahFungsi(tokens, String(kiri.nilai)) && mengawaliNilai(kanan)) {
    const pesan = `Isinya diapit tanda kurung: ${kiri.nilai}(${kutipan(tokens, i, i)})`;
    const tunggal = tokens[i + 1].tipe === "RPAREN";
    const perbaikan = tunggal ? [isiAntara(kiri, kanan, "("), sisipSesudah(kanan, ")")] : undefined;
    return { letak: kiri, pesan, perbaikan };
  }
  // In the body of a short function any sign may be missing.
  if (tokens.slice(pembuka, i).some(({ nilai }) => nilai === "=>")) return null;
  const bernama = kanan.tipe === "IDENTIFIER" && tokens[i + 1]?.tipe === "TITIK_DUA";
  const kata =
    kiri.tipe === "IDENTIFIER" &&
    !apakahTitikAkses(tokens[i - 2].tipe) &&
    !dideklarasikan(tokens, kiri.nilai);
  // Next to a text a "+" may be missing as well.
  if (!bernama && (apakahTeks(kiri) || kata || !mengakhiriNilai(kiri))) return null;
  // Beside a calculation, the missing sign may be one more of it.
  if ([tokens[i - 2], tokens[i + 1]].some((token) => token?.tipe === "OPERATOR")) return null;
  const nilai =
    kanan.tipe === "ANGKA" ||
    (kanan.tipe === "IDENTIFIER" && (bernama || dideklarasikan(tokens, kanan.nilai)));
  if (!nilai) return null;
  const pesan = `Kurang koma di antara ${kutipan(tokens, i - 1, i - 1)} dan ${kutipan(tokens, i, i)}`;
  return { letak: kanan, pesan, perbaikan: [sisipSesudah(kiri, ",")] };
};

/** `Kartu(judul = "Kopi")`; in `petakan(x = x * 2)` the name is a parameter. */
export const samaDenganArgumen: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const [sebelum, nama, tanda] = tokens.slice(Math.max(0, i - 2), i + 1);
  if (tanda?.nilai !== "=" || nama.tipe !== "IDENTIFIER") return null;
  if (tokens[pembuka]?.tipe !== "LPAREN" || tokens[pembuka - 1]?.tipe !== "IDENTIFIER") return null;
  if (sebelum.tipe !== "LPAREN" && sebelum.tipe !== "KOMA") return null;
  const penutup = penutupKurung(tokens, pembuka);
  const isi = tokens.slice(i + 1, penutup);
  if (penutup === -1 || isi.some(({ nilai }) => nilai === nama.nilai)) return null;
  if (apakahTitikAkses(tokens[pembuka - 2]?.tipe)) return null;
  const contoh = `${nama.nilai}: ${kutipan(tokens, i + 1, i + 1)}`;
  if (adalahFungsi(tokens, String(tokens[pembuka - 1].nilai))) {
    const pesan = `Nilai untuk fungsi ini ditulis tanpa namanya: ${kutipan(tokens, i + 1, i + 1)}`;
    return { letak: nama, pesan };
  }
  const pesan = `Nama dan nilainya dipisahkan dengan ":": ${contoh}`;
  const semua = pemisahDi(tokens, pembuka + 1, penutup, "OPERATOR").filter((t) => t.nilai === "=");
  const perbaikan = semua.map((satu) => {
    const k = tokens.indexOf(satu, pembuka);
    return isiAntara(tokens[k - 1], tokens[k + 1], ": ");
  });
  return { letak: tanda, pesan, perbaikan };
};

/** `Kartu(judul "Kopi", isi: 5)`: one of several named arguments lacks its colon. */
export const titikDuaArgumen: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const [sebelum, nama] = tokens.slice(Math.max(0, i - 2), i);
  if (tokens[pembuka]?.tipe !== "LPAREN" || nama?.tipe !== "IDENTIFIER") return null;
  if (sebelum.tipe !== "LPAREN" && sebelum.tipe !== "KOMA") return null;
  const penutup = penutupKurung(tokens, pembuka);
  if (penutup === -1 || pemisahDi(tokens, pembuka + 1, penutup, "TITIK_DUA").length === 0) {
    return null;
  }
  const pesan = `Nama dan nilainya dipisahkan dengan ":": ${nama.nilai}: ${kutipan(tokens, i, i)}`;
  return { letak: tokens[i], pesan, perbaikan: [sisipSesudah(nama, ":")] };
};

/** `normalisasi("NFD")` below `teks`: the chain goes on without its dot. */
export function titikRantaiHilang(tokens: readonly Token[], i: number): Kekeliruan | null {
  const { tipe, nilai } = tokens[i];
  if (tipe !== "IDENTIFIER" || tokens[i + 1].tipe !== "LPAREN" || !ALIAS_ANGGOTA.has(nilai)) {
    return null;
  }
  if (dideklarasikan(tokens, nilai)) return null;
  const pesan = `Kurang titik di awal baris ini: .${nilai}(…)`;
  return { letak: tokens[i], pesan, perbaikan: [sisipSebelum(tokens[i], ".")] };
}

/** `tetap { nama harga } = kopi;` */
export const komaPola: Pencari = (tokens, i) => {
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  const pembuka = kurungTerdalam(tokens, i);
  const sebelum = tokens[pembuka - 1];
  const parameter = sebelum?.tipe === "LPAREN" && tokens[pembuka - 3]?.nilai === "fungsi";
  if (!parameter && !["tetap", "ubah"].includes(String(sebelum?.nilai))) return null;
  if (kiri.tipe !== "IDENTIFIER" || kanan.tipe !== "IDENTIFIER") return null;
  const pesan = `Kurang koma di antara ${kiri.nilai} dan ${kanan.nilai}`;
  return { letak: kanan, pesan, perbaikan: [sisipSesudah(kiri, ",")] };
};

/** `a > 5 "ya" : "tidak"` */
export const tandaTanyaHilang: Pencari = (tokens, i) => {
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  if (!sebaris(kiri, kanan) || !mengakhiriNilai(kiri) || !mengawaliNilai(kanan)) return null;
  // A choice does nothing by itself.
  if (awalPernyataan(tokens, i) === i - 1) return null;
  const akhir = akhirPernyataan(tokens, i) + 1;
  if (pemisahDi(tokens, i, akhir, "TITIK_DUA").length !== 1) return null;
  if (pemisahDi(tokens, i, akhir, "TANYA").length > 0) return null;
  const pesan = `Kurang "?" sebelum pilihan pertamanya: … ? ${kutipan(tokens, i, i)} : …`;
  return { letak: kanan, pesan, perbaikan: [sisipSesudah(kiri, " ?")] };
};

/** `tetap x = i++;` */
export const naikDiNilai: Pencari = (tokens, i) => {
  const [nama, tanda] = [tokens[i - 1], tokens[i]];
  if (!["++", "--"].includes(String(tanda.nilai)) || nama?.tipe !== "IDENTIFIER") return null;
  if (awalPernyataan(tokens, i) === i - 1) return null;
  const tulisan = `${nama.nilai} ${String(tanda.nilai).charAt(0)}= 1;`;
  const pesan = `"${nama.nilai}${tanda.nilai}" tidak memberi nilai. Tulis ${tulisan} sebagai pernyataan sendiri`;
  return { letak: nama, pesan };
};

/** `dengarkan(tombol, "click" () => { })`: the text is taken for a function. */
export const komaSebelumPanah: Pencari = (tokens, i) => {
  if (tokens[i].nilai !== "=>" || tokens[i - 1]?.tipe !== "RPAREN") return null;
  const teks = tokens[kurungTerdalam(tokens, i - 1) - 1];
  if (teks?.tipe !== "STRING") return null;
  const pesan = `Kurang koma sesudah ${JSON.stringify(teks.nilai)}`;
  return { letak: teks, pesan, perbaikan: [sisipSesudah(teks, ",")] };
};

/** `async () => { }` */
export const panahAsinkron: Pencari = (tokens, i) => {
  if (tokens[i].nilai !== "=>") return null;
  let k = i - 1;
  while (k > Math.max(0, i - PARAMETER_TERJAUH) && tokens[k].nilai !== "async") k--;
  if (tokens[k]?.nilai !== "async") return null;
  const pesan = '"async" tidak dikenal di sini: tulis "asinkron"';
  return { letak: tokens[k], pesan, perbaikan: [ganti(tokens[k], "asinkron")] };
};

/** `(a, b) = a - b`, `s = s * 2` as an argument, `(a) { … }` */
export const panahHilang: Pencari = (tokens, i) => {
  const pesan = 'Di antara parameter dan isi fungsi singkat ada tanda "=>"';
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[pembuka - 1]?.tipe === "KATA_KUNCI") return null;
  if (tokens[i].nilai === "=" && tokens[i - 1]?.tipe === "RPAREN") {
    return { letak: tokens[i], pesan, perbaikan: [ganti(tokens[i], "=>")] };
  }
  if (tokens[pembuka]?.tipe !== "LPAREN") return null;
  const panah = tokens.slice(i, i + PARAMETER_TERJAUH).find(({ nilai }) => nilai === "=>");
  if (tokens[i].tipe === "KOMA" && panah && sebaris(tokens[i], panah)) {
    const kurung = 'Kurang ")" sesudah parameter fungsi singkat';
    return { letak: panah, pesan: kurung, perbaikan: [sisipSebelum(panah, ") ")] };
  }
  const penutup = penutupKurung(tokens, pembuka);
  const tunggal =
    tokens[i].tipe !== "KOMA" && tokens[i - 1]?.tipe === "IDENTIFIER" && pembuka === i - 2;
  const k = tunggal ? i : penutup + 1;
  if (k === 0 || (!tunggal && tokens[penutup].tipe !== "RPAREN")) return null;
  const tanda = tokens[k];
  if (tunggal && tanda.nilai === "=" && dideklarasikan(tokens, String(tokens[i - 1].nilai))) {
    const pesan =
      'Di sini "=" tidak dapat memberi nilai. Dua nilai dibandingkan dengan "sama_dengan"';
    return { letak: tanda, pesan };
  }
  if (["=", ">"].includes(String(tanda.nilai))) {
    return { letak: tanda, pesan, perbaikan: [ganti(tanda, "=>")] };
  }
  if (tanda.tipe !== "LBRACE") return null;
  return { letak: tanda, pesan, perbaikan: [sisipSebelum(tanda, "=> ")] };
};

/** `barang->nama`, `barang::nama`, `x -> x * 2`, `lambda x: x * 2` */
export const panahLain: Pencari = (tokens, i) => {
  if (tokens[i - 1]?.nilai === "lambda" && tokens[i + 1]?.tipe === "TITIK_DUA") {
    const hasil = `${tokens[i].nilai} =>`;
    const pesan = `Fungsi singkat ditulis dengan "=>": ${hasil} …`;
    return { letak: tokens[i - 1], pesan, perbaikan: [ganti(tokens[i - 1], hasil, tokens[i + 1])] };
  }
  const awal =
    menempel(tokens[i - 1], tokens[i]) && tokens[i - 1].tipe !== "IDENTIFIER" ? i - 1 : i;
  const [kiri, tanda, kanan, anggota] = tokens.slice(Math.max(0, awal - 1), awal + 3);
  const tulisan = `${tanda?.nilai}${kanan?.nilai}`;
  if (!["->", "::"].includes(tulisan) || !menempel(tanda, kanan)) return null;
  if (menempel(kiri, tanda) && menempel(kanan, anggota) && apakahTokenKata(anggota)) {
    const hasil = `${kutipan([kiri], 0, 0)}.${anggota.nilai}`;
    const pesan = `Anggota ditulis sesudah titik, bukan "${tulisan}": ${hasil}`;
    return { letak: tanda, pesan, perbaikan: [ganti(tanda, ".", kanan)] };
  }
  const pesan = `Fungsi singkat ditulis dengan "=>", bukan "${tulisan}"`;
  return { letak: tanda, pesan, perbaikan: [ganti(tanda, "=>", kanan)] };
};

/** `"x" . "y"` */
export const sambungTitik: Pencari = (tokens, i) => {
  const [kiri, titik, kanan] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (titik?.tipe !== "TITIK" || !mengakhiriNilai(kiri)) return null;
  if (!apakahTeks(kanan) && !(apakahTeks(kiri) && kanan.tipe === "ANGKA")) return null;
  const pembuka = tokens[kurungTerdalam(tokens, i)]?.tipe;
  // `f("a". "b")` is written as with a comma.
  const sepertiKoma = menempel(kiri, titik) && !menempel(titik, kanan);
  if (pembuka === "LBRACKET" || (pembuka === "LPAREN" && sepertiKoma)) {
    const pesan = "Di dalam kurung ini nilai dipisahkan dengan koma, bukan titik";
    return { letak: titik, pesan, perbaikan: [ganti(titik, ",")] };
  }
  const hasil = `${kutipan(tokens, i - 2, i - 2)} + ${kutipan(tokens, i, i)}`;
  const pesan = `Teks disambung dengan "+", bukan dengan titik: ${hasil}`;
  return { letak: titik, pesan, perbaikan: [ganti(titik, "+")] };
};

/** `"Halo "nama"!"`: the value of a variable within a text; further from each other it takes two texts. */
export const nilaiDiTeks: Pencari = (tokens, i) => {
  const awal = i - 1;
  const batas: number[] = [];
  let akhir = akhirPotongan(tokens, awal);
  while (akhir !== -1 && sebaris(tokens[akhir], tokens[akhir + 1])) {
    const berikut = akhirPotongan(tokens, akhir + 1);
    if (berikut === -1 || apakahTeks(tokens[akhir]) === apakahTeks(tokens[akhir + 1])) break;
    batas.push(akhir);
    akhir = berikut;
  }
  const rapat = batas.some((k) => menempel(tokens[k], tokens[k + 1]));
  if (batas.length === 0 || !(rapat || (batas.length > 1 && apakahTeks(tokens[awal])))) return null;
  const bagian = [awal, ...batas.map((k) => k + 1)];
  const hasil = bagian.map((k) => kutipan(tokens, k, akhirPotongan(tokens, k))).join(" + ");
  const pesan = `Teks dan nilai disambung dengan "+": ${hasil}`;
  const perbaikan = batas.map((k) => isiAntara(tokens[k], tokens[k + 1], " + "));
  return { letak: tokens[i], pesan, perbaikan };
};

/** The index of the last token of a text, or of what begins with a variable, at an index; else -1. */
function akhirPotongan(tokens: readonly Token[], awal: number): number {
  const token = tokens[awal];
  if (!token) return -1;
  if (apakahTeks(token)) return awal;
  if (token.tipe !== "IDENTIFIER" || apakahTitikAkses(tokens[awal - 1]?.tipe)) return -1;
  const dipanggil = tokens[awal + 1].tipe === "LPAREN";
  if (!dideklarasikan(tokens, token.nilai)) return -1;
  if (!dipanggil && adalahFungsi(tokens, token.nilai)) return -1;
  let akhir = awal;
  for (;;) {
    const { tipe } = tokens[akhir + 1];
    const kurung = tipe === "LPAREN" || tipe === "LBRACKET";
    if (kurung) akhir = penutupKurung(tokens, akhir + 1);
    else if (apakahTitikAkses(tipe) && apakahTokenKata(tokens[akhir + 2])) akhir += 2;
    else return akhir;
    if (akhir === -1) return -1;
  }
}

function apakahTeks({ tipe }: Token): boolean {
  return tipe === "STRING" || tipe === "TEMPLATE";
}

/** `f"Halo {nama}"` */
export const teksBerawalan: Pencari = (tokens, i) => {
  const [awalan, teks] = [tokens[i - 1], tokens[i]];
  if (awalan?.nilai !== "f" || teks.tipe !== "STRING" || !menempel(awalan, teks)) return null;
  if (/[`\\$]/.test(teks.nilai)) return null;
  const hasil = `\`${teks.nilai.replaceAll("{", "${")}\``;
  const pesan = `Teks yang memuat nilai diapit tanda \`: ${hasil}`;
  return { letak: awalan, pesan, perbaikan: [ganti(awalan, hasil, teks)] };
};
