// Brackets that are missing, or of the wrong kind.

import { punyaAnggota, selaluMetode } from "../../../bahasa/anggota-nilai.ts";
import { OBJEK_BAWAAN } from "../../../bahasa/bawaan.ts";
import { ALIAS_ANGGOTA } from "../../../bahasa/metode.ts";
import { ganti, isiAntara, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import { awalBaris, indentasi, mengawaliBaris } from "../../tata-letak.ts";
import { apakahTokenKata, type TipeToken, type Token } from "../../token.ts";
import {
  adalahAnggota,
  adalahFungsi,
  awalPernyataan,
  awalRantai,
  dideklarasikan,
  type Kekeliruan,
  kurungTerdalam,
  kutipan,
  menempel,
  mengakhiriNilai,
  mengawaliNilai,
  type Pencari,
  penutupKurung,
  pernahDipanggil,
  sebaris,
  tertulis,
} from "./dasar.ts";

/** How many places on a line are tried for a missing bracket. */
const TEMPAT_TERBANYAK = 12;
/** In tokens: how far a line is searched for a bracket that closes nothing. */
const BARIS_TERPANJANG = 100;

const PEMBUKA: ReadonlyMap<TipeToken, string> = new Map<TipeToken, string>([
  ["RPAREN", "("],
  ["RBRACKET", "["],
  ["RBRACE", "{"],
]);
const PENUTUP: ReadonlyMap<TipeToken, string> = new Map<TipeToken, string>([
  ["LPAREN", ")"],
  ["LBRACKET", "]"],
  ["LBRACE", "}"],
]);
/** How the signs are written that may be all that is missing. */
const TANDA: ReadonlyMap<TipeToken | undefined, string> = new Map<TipeToken, string>([
  ["TITIK_KOMA", ";"],
  ["TITIK_DUA", ":"],
  ["KOMA", ","],
  ["LPAREN", "("],
  ["RPAREN", ")"],
  ["RBRACKET", "]"],
  ["LBRACE", " {"],
  ["RBRACE", " }"],
]);
const PEMANGGIL_KELAS: ReadonlySet<string> = new Set(["konstruktor", "induk"]);
/** Their last value is a time. */
const PENUNDA: ReadonlySet<unknown> = new Set(["tunda", "ulangi"]);
const BERKEPALA: ReadonlySet<unknown> = new Set(["jika", "atau_jika", "selama", "untuk", "pilih"]);

/** `konsol.catat "halo");`, `jika a > 5) { }`, `siswa 0]`: what a bracket closes was never opened. */
export const pembukaHilang: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const penutup = penutupTanpaPembuka(tokens, awal);
  // Where nothing is open and nothing stands in front of it, the bracket is left over.
  if (penutup === -1 || (penutup === awal && kurungTerdalam(tokens, awal) === -1)) return null;
  const pembuka = PEMBUKA.get(tokens[penutup].tipe) ?? "";
  const menyatu: Kekeliruan[] = [];
  const pemilik: Kekeliruan[] = [];
  const kelompok: Kekeliruan[] = [];
  const luar = pembuka === "[" ? kurungTerdalam(tokens, penutup) + 1 : awal;
  for (let k = Math.max(awal, luar); k <= penutup; k++) {
    const pisah = pembuka === "{" ? null : pisahkan(tokens, { k, penutup }, pembuka);
    if (pisah) menyatu.push(pisah);
    const keliru = bukaSebelum(tokens, { awal, k, penutup }, pembuka);
    if (keliru) (k > awal && melekatPada(tokens, k - 1, pembuka) ? pemilik : kelompok).push(keliru);
  }
  if (hitunganTerputus(tokens, awal, penutup)) {
    const pesan = `Tanda "${tokens[penutup].nilai}" ini tidak punya pembuka: periksa tanda kurung di baris ini`;
    return { letak: tokens[penutup], pesan };
  }
  const berlanjut = ["OPERATOR", "TITIK"].includes(tokens[penutup + 1].tipe);
  const daftar =
    pembuka === "[" &&
    tokens[penutup + 1].tipe !== "TITIK" &&
    beberapaNilai(tokens, Math.max(awal, luar), penutup);
  // `huruf_besar)`: nothing stands between the name and its bracket.
  const langsung =
    penutup > awal && mungkinDipanggil(tokens, penutup - 1) ? pemilik.splice(-1) : [];
  return [
    ...menyatu,
    ...langsung,
    ...panggilanKosong(tokens, awal, penutup),
    // Several values side by side lack the beginning of their list sooner than they have an end too many.
    ...(daftar ? kelompok : []),
    ...(berlanjut || pembuka === "{" ? [] : [penutupLebih(tokens, penutup)]),
    ...pemilik,
    // Round brackets that only hold a part together are needed where something follows them.
    ...(pembuka === "{" || (pembuka === "(" && berlanjut) ? kelompok : []),
    ...(penutup > awal && (berlanjut || pembuka === "{") ? [penutupLebih(tokens, penutup)] : []),
  ].slice(0, TEMPAT_TERBANYAK);
};

/** Whether a comma divides what stands in front of a bracket, behind the last ":" or "=". */
function beberapaNilai(tokens: readonly Token[], awal: number, penutup: number): boolean {
  let tertutup = 0;
  for (let k = penutup - 1; k >= awal; k--) {
    const { tipe, nilai } = tokens[k];
    if (PEMBUKA.has(tipe)) tertutup++;
    else if (PENUTUP.has(tipe)) tertutup--;
    else if (tertutup === 0 && tipe === "KOMA") return true;
    else if (tertutup === 0 && (tipe === "TITIK_DUA" || nilai === "=")) return false;
  }
  return false;
}

/** `konsol.catat(2 + 3) * 4)`: either bracket may be the wrong one, and one may be missing. */
function hitunganTerputus(tokens: readonly Token[], awal: number, penutup: number): boolean {
  let pembuka = awal;
  while (pembuka < penutup && ["IDENTIFIER", "TITIK"].includes(tokens[pembuka].tipe)) pembuka++;
  if (pembuka === awal || tokens[pembuka].tipe !== "LPAREN") return false;
  const akhir = penutupKurung(tokens, pembuka);
  return akhir !== -1 && akhir < penutup && tokens[akhir + 1].tipe === "OPERATOR";
}

/** `konsol.catat(nama.huruf_besar));`: the name before the brackets is called. */
function panggilanKosong(
  tokens: readonly Token[],
  awal: number,
  penutup: number,
): readonly Kekeliruan[] {
  let k = penutup;
  while (k > awal && tokens[k].tipe === "RPAREN") k--;
  const { tipe, nilai } = tokens[k];
  if (tipe !== "IDENTIFIER" || penutup - k < 2) return [];
  const anggota = tokens[k - 1]?.tipe === "TITIK";
  const mencetak = tokens[kurungTerdalam(tokens, k) - 1]?.nilai === "catat";
  const dipanggil = anggota
    ? !adalahAnggota(tokens, nilai) && (selaluMetode(nilai) || pernahDipanggil(tokens, nilai))
    : mencetak && (adalahFungsi(tokens, nilai) || pernahDipanggil(tokens, nilai));
  if (!dipanggil) return [];
  const pesan = `Kurang "(": ${nilai}()`;
  return [{ letak: tokens[k], pesan, perbaikan: [sisipSesudah(tokens[k], "(")] }];
}

function penutupLebih(tokens: readonly Token[], penutup: number): Kekeliruan {
  const letak = tokens[penutup];
  const pesan = `Tanda "${letak.nilai}" ini berlebih: tidak ada pembukanya`;
  // `"Sisa: " + uang - harga))` is no number without the brackets that it lacks.
  const isi = tokens.slice(awalPernyataan(tokens, penutup), penutup);
  const selisihTeks =
    isi.some(({ tipe }) => tipe === "STRING") && isi.some(({ nilai }) => nilai === "-");
  return selisihTeks ? { letak, pesan } : { letak, pesan, perbaikan: [ganti(letak, "")] };
}

/** Whether a bracket here would belong to the word at an index, which is called, or holds a list. */
function melekatPada(tokens: readonly Token[], k: number, pembuka: string): boolean {
  const { tipe, nilai } = tokens[k];
  if (pembuka === "{") return false;
  if (tipe !== "IDENTIFIER" || pembuka === "[")
    return tipe === "IDENTIFIER" || BERKEPALA.has(nilai);
  const variabel = dideklarasikan(tokens, nilai) && !adalahFungsi(tokens, nilai);
  return tokens[k - 1]?.tipe === "TITIK" ? !adalahAnggota(tokens, nilai) : !variabel;
}

/** Whether the word at an index is called. The tokens of `{{ nama) }}` don't tell what `nama` is. */
function mungkinDipanggil(tokens: readonly Token[], k: number): boolean {
  const nama = String(tokens[k].nilai);
  const dikenal = adalahFungsi(tokens, nama) || pernahDipanggil(tokens, nama);
  return melekatPada(tokens, k, "(") && (tokens[k - 1]?.tipe === "TITIK" || dikenal);
}

/** The first bracket from an index on, on the same line, that closes nothing. */
function penutupTanpaPembuka(tokens: readonly Token[], awal: number): number {
  const terbuka: TipeToken[] = [];
  const luar = tokens[kurungTerdalam(tokens, awal)]?.tipe;
  const batas = Math.min(tokens.length - 1, awal + BARIS_TERPANJANG);
  for (let k = awal; k < batas && (k === awal || sebaris(tokens[k - 1], tokens[k])); k++) {
    const { tipe } = tokens[k];
    if (PENUTUP.has(tipe)) terbuka.push(tipe);
    if (!PEMBUKA.has(tipe)) continue;
    if (PENUTUP.get(terbuka.at(-1) ?? tipe) === tokens[k].nilai) {
      terbuka.pop();
      continue;
    }
    // It belongs to what stands around the statement, unless that goes on.
    const milikLuar = luar && PENUTUP.get(luar) === tokens[k].nilai;
    return milikLuar && !["KOMA", "RPAREN"].includes(tokens[k + 1].tipe) ? -1 : k;
  }
  return -1;
}

/** `catatnama)`, `siswa0]`: without the bracket, two words have become one. */
function pisahkan(
  tokens: readonly Token[],
  { k, penutup }: Record<"k" | "penutup", number>,
  pembuka: string,
): Kekeliruan | null {
  const { tipe, nilai } = tokens[k];
  const baru = tokens[k - 1]?.nilai === "fungsi";
  if (tipe !== "IDENTIFIER") return null;
  if (baru ? tertulis(tokens, nilai, 2) : dideklarasikan(tokens, nilai)) return null;
  for (let panjang = nilai.length - 1; panjang > 0; panjang--) {
    const [depan, belakang] = [nilai.slice(0, panjang), nilai.slice(panjang)];
    const terpisah = baru
      ? apakahParameter(tokens, depan, belakang)
      : /^\d+$/.test(belakang)
        ? !/\d$/.test(depan)
        : tertulis(tokens, belakang) && dikenal(tokens, k, depan);
    if (!terpisah) continue;
    const hasil = `${depan}${pembuka}${belakang}`;
    const pesan = `Kurang "${pembuka}": ${hasil}${kutipan(tokens, k + 1, penutup)}`;
    return { letak: tokens[k], pesan, perbaikan: [ganti(tokens[k], hasil)] };
  }
  return null;
}

/** `fungsi masakmakanan)`: either the function is called somewhere, or its body uses the parameter. */
function apakahParameter(tokens: readonly Token[], depan: string, belakang: string): boolean {
  if (tertulis(tokens, depan)) return true;
  const dipakai = tertulis(tokens, belakang) && !dideklarasikan(tokens, belakang);
  return dipakai && belakang.length > 1 && !depan.endsWith("_");
}

/** Whether the text or the language has this name, where it stands. */
function dikenal(tokens: readonly Token[], k: number, nama: string): boolean {
  if (tokens[k - 1]?.tipe !== "TITIK") {
    return tertulis(tokens, nama) || OBJEK_BAWAAN.has(nama) || PEMANGGIL_KELAS.has(nama);
  }
  const pemilik = OBJEK_BAWAAN.get(String(tokens[k - 2]?.nilai));
  const dikenali = ALIAS_ANGGOTA.has(nama) || adalahAnggota(tokens, nama);
  return pemilik?.has(nama) ?? (dikenali || pernahDipanggil(tokens, nama));
}

function bukaSebelum(
  tokens: readonly Token[],
  { awal, k, penutup }: Record<"awal" | "k" | "penutup", number>,
  pembuka: string,
): Kekeliruan | null {
  const [sebelum, token] = [tokens[k - 1], tokens[k]];
  if (k === penutup && pembuka !== "(") return null;
  if (token.nilai === "fungsi" && sebelum?.nilai === "ekspor") return null;
  if (k !== penutup && !mengawaliNilai(token) && !apakahTokenKata(token)) return null;
  const melekat = k > awal && melekatPada(tokens, k - 1, pembuka) && !BERKEPALA.has(sebelum.nilai);
  const kepala = Math.max(awal, awalRantai(tokens, k));
  const depan = k > kepala ? `${kutipan(tokens, kepala, k - 1)}${melekat ? "" : " "}` : "";
  const spasi = pembuka === "{" ? " " : "";
  const contoh = `${depan}${pembuka}${spasi}${kutipan(tokens, k, penutup)}`;
  return {
    letak: token,
    pesan: `Kurang "${pembuka}": ${contoh}`,
    perbaikan: [
      melekat ? isiAntara(sebelum, token, pembuka) : sisipSebelum(token, `${pembuka}${spasi}`),
    ],
  };
}

/** `sapa(;`, `pilih("#a".teks;`: the statement ends before its brackets do. */
export const penutupHilang: Pencari = (tokens, i, kurang) => {
  const token = tokens[i];
  const pembuka = kurungTerdalam(tokens, i);
  if (!["TITIK_KOMA", "RPAREN"].includes(token.tipe) || !sebaris(tokens[pembuka], token))
    return null;
  const penutup = PENUTUP.get(tokens[pembuka].tipe);
  if (!penutup || penutup === "}" || penutup === token.nilai) return null;
  const hasil: Kekeliruan[] = [];
  for (let k = pembuka + 1; k < i - 1; k++) {
    const jenis =
      tokens[k].tipe === "ANGKA" ? "angka" : tokens[k].tipe === "STRING" ? "teks" : null;
    if (!jenis || tokens[k + 1].tipe !== "TITIK") continue;
    if (punyaAnggota(jenis, String(tokens[k + 2].nilai))) continue;
    const pesan = `Kurang "${penutup}" sesudah ${kutipan(tokens, k, k)}`;
    hasil.push({ letak: tokens[k], pesan, perbaikan: [sisipSesudah(tokens[k], penutup)] });
  }
  // Elsewhere the grammar itself says that it is missing.
  if (kurang !== undefined) return hasil;
  const pesan = `Kurang "${penutup}" sebelum "${token.nilai}"`;
  return [...hasil, { letak: token, pesan, perbaikan: [sisipSebelum(token, penutup)] }];
};

/** `dengarkan(pilih("#a", "click", …);`, `tunda(() => sapa("Ani", 500);`: the inner call takes in too much. */
export const penutupPanggilanDalam: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[pembuka]?.tipe !== "LPAREN" || tokens[i].tipe !== "TITIK_KOMA") return null;
  const [pilih, , pemilih, koma] = tokens.slice(pembuka + 1, pembuka + 5);
  const [nilai, pemisah, jeda] = tokens.slice(i - 4, i - 1);
  const penunda = PENUNDA.has(tokens[pembuka - 1]?.nilai);
  const terakhir =
    pilih.nilai === "pilih" && pemilih?.tipe === "STRING" && koma?.tipe === "KOMA"
      ? pemilih
      : penunda && pemisah?.tipe === "KOMA" && jeda.tipe === "ANGKA"
        ? nilai
        : null;
  if (terakhir === null) return null;
  const pesan = `Kurang ")" sesudah ${kutipan([terakhir], 0, 0)}`;
  return { letak: terakhir, pesan, perbaikan: [sisipSesudah(terakhir, ")")] };
};

/** `menu.petakanm => …`: the bracket that was there has left one word of two. */
export const kurungPanah: Pencari = (tokens, i) => {
  const kata = tokens[i - 1];
  if (tokens[i].nilai !== "=>" || kata?.tipe !== "IDENTIFIER") return null;
  for (let panjang = kata.nilai.length - 1; panjang > 1; panjang--) {
    const [depan, belakang] = [kata.nilai.slice(0, panjang), kata.nilai.slice(panjang)];
    if (!dikenal(tokens, i - 1, depan)) continue;
    const hasil = `${depan}(${belakang}`;
    const pesan = `Kurang "(": ${hasil} => …`;
    return { letak: kata, pesan, perbaikan: [ganti(kata, hasil)] };
  }
  return null;
};

/** `[1, 2)`, `});` without its "}" */
export const kurungTertukar: Pencari = (tokens, i, kurang) => {
  const [token, pembuka] = [tokens[i], tokens[kurungTerdalam(tokens, i)]];
  const penutup = PENUTUP.get(pembuka?.tipe);
  if (!penutup || !PEMBUKA.has(token.tipe) || penutup === token.nilai) return null;
  const pembukaLain = pembukaTertukar(tokens, kurungTerdalam(tokens, i), token);
  if (pembukaLain) return pembukaLain;
  const tertukar = {
    letak: token,
    pesan: `Tanda "${pembuka.nilai}" ditutup dengan "${penutup}", bukan "${token.nilai}"`,
    perbaikan: [ganti(token, penutup)],
  };
  // On one line, the grammar says better that one is missing.
  if (TANDA.get(kurang) === penutup && sebaris(pembuka, token)) return tertukar;
  const pesan = `Tanda "${pembuka.nilai}" di baris ${pembuka.baris} belum ditutup: kurang "${penutup}" sebelum "${token.nilai}"`;
  return [{ letak: token, pesan, perbaikan: [sisipSebelum(token, penutup)] }, tertukar];
};

/** `sapa["Ani")`, `harga(0]`: what stands before the brackets tells which one is right. */
function pembukaTertukar(
  tokens: readonly Token[],
  pembuka: number,
  penutup: Token,
): Kekeliruan | null {
  const pemilik = tokens[pembuka - 1];
  const tanda = PEMBUKA.get(penutup.tipe);
  if (pemilik?.tipe !== "IDENTIFIER" || !menempel(pemilik, tokens[pembuka])) return null;
  const { nilai: nama } = pemilik;
  const anggota = tokens[pembuka - 2]?.tipe === "TITIK";
  const dipanggil = anggota
    ? dikenal(tokens, pembuka - 1, nama) && !adalahAnggota(tokens, nama)
    : adalahFungsi(tokens, nama) || pernahDipanggil(tokens, nama);
  const daftar = !anggota && adalahKumpulan(tokens, nama);
  if (!(tanda === "(" && dipanggil) && !(tanda === "[" && daftar)) return null;
  const pesan = `Sesudah ${nama} ada "${tanda}", bukan "${tokens[pembuka].nilai}"`;
  return { letak: tokens[pembuka], pesan, perbaikan: [ganti(tokens[pembuka], tanda)] };
}

/** Whether a name is given a list or an object somewhere. */
function adalahKumpulan(tokens: readonly Token[], nama: string): boolean {
  return tokens.some(
    ({ nilai }, k) =>
      nilai === nama &&
      tokens[k + 1].nilai === "=" &&
      ["LBRACKET", "LBRACE"].includes(tokens[k + 2].tipe),
  );
}

/** `fungsi f() {{` */
export function kurawalGanda(tokens: readonly Token[], i: number): Kekeliruan | null {
  const letak = tokens[i];
  if (letak.tipe !== "LBRACE" || tokens[i - 1]?.tipe !== "LBRACE") return null;
  if (!menempel(tokens[i - 1], letak)) return null;
  const pesan = 'Tanda "{" tertulis dua kali';
  return { letak, pesan, perbaikan: [ganti(letak, "")] };
}

/** `jika {uang > 3) { }` */
export const kurungKepala: Pencari = (tokens, i) => {
  const [kepala, pembuka] = [tokens[i - 1], tokens[i]];
  if (!["LBRACE", "LBRACKET"].includes(pembuka.tipe) || !BERKEPALA.has(kepala?.nilai)) return null;
  const penutup = penutupTanpaPembuka(tokens, i);
  if (tokens[penutup]?.tipe !== "RPAREN") return null;
  const isi = kutipan(tokens, i + 1, penutup);
  const pesan = `Di sini ada kurung bulat: ${kepala.nilai} (${isi}`;
  return { letak: pembuka, pesan, perbaikan: [ganti(pembuka, "(")] };
};

/** `sapa[];`, `hitung[2, 3];`, `jika [a > 5] { }`, `fungsi f[a] { }` */
export const kurungBulat: Pencari = (tokens, i, kurang) => {
  const diKepala = kurang === "LPAREN" && ["LBRACKET", "LBRACE"].includes(tokens[i].tipe);
  const pembuka = diKepala ? i : kurungTerdalam(tokens, i);
  const pemilik = tokens[pembuka - 1];
  if (!diKepala) {
    const fungsi = adalahFungsi(tokens, String(pemilik?.nilai));
    if (tokens[pembuka]?.tipe !== "LBRACKET" || !fungsi) return null;
  }
  const penutup = penutupKurung(tokens, pembuka);
  if (penutup === -1 || (diKepala && !mengakhiriNilai(tokens[penutup - 1]))) return null;
  const spasi = BERKEPALA.has(pemilik.nilai) ? " " : "";
  const isi = penutup > pembuka + 1 ? kutipan(tokens, pembuka + 1, penutup - 1) : "";
  return {
    letak: tokens[pembuka],
    pesan: `Di sini ada kurung bulat: ${pemilik.nilai}${spasi}(${isi})`,
    perbaikan: [ganti(tokens[pembuka], "("), ganti(tokens[penutup], ")")],
  };
};

/** `fungsi hai( {`: the body is taken for a parameter. */
export const parameterTerbuka: Pencari = (tokens, i) => {
  let kurawal = kurungTerdalam(tokens, i);
  while (kurawal > 0 && tokens[kurawal - 1].tipe !== "LPAREN")
    kurawal = kurungTerdalam(tokens, kurawal);
  if (kurawal < 3) return null;
  const [fungsi, nama, kurung] = tokens.slice(kurawal - 3, kurawal);
  if (fungsi?.nilai !== "fungsi" || sebaris(tokens[kurawal], tokens[kurawal + 1])) return null;
  const pesan = `Kurang ")" sebelum "{": fungsi ${nama.nilai}()`;
  return { letak: tokens[kurawal], pesan, perbaikan: [sisipSesudah(kurung, ")")] };
};

/** `tunda(() =>` above the statements of its body */
export const badanPanahTerbuka: Pencari = (tokens, i) => {
  if (tokens[i].tipe !== "TITIK_KOMA") return null;
  const pembuka = kurungTerdalam(tokens, i);
  if (tokens[pembuka]?.tipe !== "LPAREN") return null;
  let panah = i - 1;
  const diAkhirBaris = (k: number) => tokens[k].nilai === "=>" && mengawaliBaris(tokens, k + 1);
  while (panah > pembuka && !diAkhirBaris(panah)) panah--;
  if (panah === pembuka) return null;
  const pesan = 'Isi fungsi ini diapit kurung kurawal: tambahkan "{" di akhir baris ini';
  return { letak: tokens[panah], pesan, perbaikan: [sisipSesudah(tokens[panah], " {")] };
};

/** `pilih"#menu")` */
export const kurungPanggilan: Pencari = (tokens, i) => {
  const [nama, teks] = [tokens[i - 1], tokens[i]];
  if (nama?.tipe !== "IDENTIFIER" || teks.tipe !== "STRING" || !menempel(nama, teks)) return null;
  const dipanggil = kutipan(tokens, awalRantai(tokens, i), i - 1);
  const pesan = `Kurang "(": ${dipanggil}(${kutipan(tokens, i, i)})`;
  return { letak: teks, pesan, perbaikan: [sisipSebelum(teks, "(")] };
};

/** `tarik(jumlah) {` below a method that lacks its "}": the lines show where a block should have ended. */
export const blokTerbuka: Pencari = (tokens, i) => {
  const awal = awalBaris(tokens, i);
  const pembuka = kurungTerdalam(tokens, awal);
  if (tokens[pembuka]?.tipe !== "LBRACE" || PEMBUKA.has(tokens[awal].tipe)) return null;
  const luar = indentasi(tokens, pembuka);
  const menjorok = mengawaliBaris(tokens, pembuka + 1) && tokens[pembuka + 1].kolom > luar;
  if (!menjorok || tokens[awal].kolom > luar) return null;
  const pesan = `Tanda "{" di baris ${tokens[pembuka].baris} belum ditutup: tambahkan "}" sebelum baris ini`;
  return { letak: tokens[awal], pesan, perbaikan: [sisipSebelum(tokens[awal], "}\n")] };
};

/** Nothing but the sign that the grammar misses, alone or with what still closes the statement. */
export function tandaKurang(
  tokens: readonly Token[],
  i: number,
  kurang?: TipeToken,
): readonly Kekeliruan[] {
  const tanda = TANDA.get(kurang);
  if (!tanda || i === 0) return [];
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  // `= tungu f();` is no statement that ends behind its first word.
  const kataAsing = kiri.tipe === "IDENTIFIER" && !dideklarasikan(tokens, kiri.nilai);
  if (tanda === ";" && kataAsing && kanan.tipe === "IDENTIFIER" && sebaris(kiri, kanan)) return [];
  const awal = awalPernyataan(tokens, i - 1);
  // Nothing is done behind a `kembalikan`: in `kembalikan harga pajak(harga);` another sign is missing.
  const lanjutan = sebaris(kiri, kanan) && kanan.tipe !== "RBRACE";
  if (tanda === ";" && lanjutan && tokens[awal].nilai === "kembalikan") return [];
  let semua = "";
  for (let k = kurungTerdalam(tokens, i); k >= awal; k = kurungTerdalam(tokens, k)) {
    semua += PENUTUP.get(tokens[k].tipe);
  }
  const penutup = tanda === ")" || tanda === "]";
  const tulisan = penutup ? [tanda, `${tanda};`, semua, `${semua};`] : [tanda];
  if (tanda === "(") tulisan.push("()");
  return [...new Set(tulisan)].map((teks) => ({
    letak: tokens[i],
    pesan: "",
    tambahan: true,
    perbaikan: [sisipSesudah(tokens[i - 1], teks)],
  }));
}

/** `konsol.catat("satu"(;`, `belanja[[0]`: with its end, the bracket would hold what nobody means. */
export const pembukaLebih: Pencari = (tokens, i) => {
  const pembuka = tokens[kurungTerdalam(tokens, i)];
  if (!pembuka || pembuka.tipe === "LBRACE" || !sebaris(pembuka, tokens[i])) return null;
  // Here its end may only not be written yet.
  if (tokens[i].tipe === "EOF") return null;
  const pesan = `Tanda "${pembuka.nilai}" ini berlebih`;
  return { letak: pembuka, pesan, perbaikan: [ganti(pembuka, "")] };
};

/** `jika (a > 5)` above a single statement that is all of its body */
export function badanTanpaKurung(tokens: readonly Token[], kepala: number): readonly Kekeliruan[] {
  let akhir = kepala + 1;
  if (tokens[akhir].tipe === "EOF") return [];
  while (tokens[akhir + 1].tipe !== "EOF" && !mengawaliBaris(tokens, akhir + 1)) akhir++;
  const spasi = " ".repeat(indentasi(tokens, kepala) - 1);
  const perbaikan = [
    sisipSesudah(tokens[kepala], " {"),
    sisipSesudah(tokens[akhir], `\n${spasi}}`),
  ];
  return [{ letak: tokens[kepala], pesan: "", perbaikan }];
}
