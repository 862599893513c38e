// Pairs of brackets that are missing or of another kind, and what else takes more than one sign to mend.

import { OBJEK_BAWAAN } from "../../../bahasa/bawaan.ts";
import { SEBUTAN_CETAK } from "../../../bahasa/sebutan.ts";
import { ganti, hapusSampai, isiAntara, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import {
  akhirIsi,
  awalBaris,
  indentasi,
  kurungTerbuka,
  membukaObjek,
  mengawaliBaris,
} from "../../tata-letak.ts";
import { apakahTitikAkses, apakahTokenKata, type Token } from "../../token.ts";
import {
  adalahAnggota,
  adalahFungsi,
  akhirPernyataan,
  apakahPenutupKurung,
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
import { pesanBelumDitutup } from "../pesan-tanda.ts";

/** `konsol.catat "halo"`, `konsol.catat{"halo"}`, `cetak "halo"` */
export const panggilanTanpaKurung: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  if (i === awal || !mengawaliNilai(tokens[i]) || !rantaiNama(tokens, awal, i - 1)) return null;
  const nama = kutipan(tokens, awal, i - 1);
  const mencetak = SEBUTAN_CETAK.has(nama.toLowerCase()) && !dideklarasikan(tokens, nama);
  const dipanggil = mencetak ? "konsol.catat" : nama;
  const [pemilik, ...anggota] = dipanggil.split(".");
  const metode = anggota.at(-1);
  const dikenal =
    metode === undefined
      ? adalahFungsi(tokens, nama)
      : OBJEK_BAWAAN.has(pemilik) || !adalahAnggota(tokens, metode);
  if (!dikenal) return null;
  const kurawal = tokens[i].tipe === "LBRACE" ? penutupKurung(tokens, i) : -1;
  const akhir = kurawal === -1 ? akhirPernyataan(tokens, i) : kurawal;
  const isi = kurawal === -1 ? kutipan(tokens, i, akhir) : kutipan(tokens, i + 1, akhir - 1);
  const pembuka = mencetak
    ? hapusSampai(tokens[awal], tokens[i], "konsol.catat(")
    : isiAntara(tokens[i - 1], tokens[i], "(");
  const perbaikan =
    kurawal === -1
      ? [pembuka, sisipSesudah(tokens[akhir], ")")]
      : [ganti(tokens[i], "("), ganti(tokens[akhir], ")")];
  return {
    letak: tokens[awal],
    pesan: `Isinya harus diapit tanda kurung: ${dipanggil}(${isi})`,
    perbaikan,
  };
};

/** `tetap rata = a + b + c) / 3;`: of a sum that is multiplied or divided, the first sign is missing. */
export const jumlahTanpaPembuka: Pencari = (tokens, i) => {
  const [penutup, kali, angka] = tokens.slice(i, i + 3);
  if (penutup.tipe !== "RPAREN" || !["/", "*"].includes(String(kali?.nilai))) return null;
  const mulai = awalPernyataan(tokens, i);
  let awal = i;
  let suku = 1;
  while (awal > mulai && !["=", "kembalikan"].includes(String(tokens[awal - 1].nilai))) {
    awal--;
    const { tipe, nilai } = tokens[awal];
    if (tipe === "OPERATOR" && nilai === "+") suku++;
    else if (!["IDENTIFIER", "ANGKA", "TITIK"].includes(tipe)) return null;
  }
  // Of `a + b + c) * 2` only its author knows where it began.
  if (awal === mulai || suku < 2 || (suku > 2 && Number(angka.nilai) !== suku)) return null;
  const pesan = `Kurang "(": (${kutipan(tokens, awal, i + 2)}`;
  return { letak: penutup, pesan, perbaikan: [sisipSebelum(tokens[awal], "(")] };
};

/** `konsol.catat(matematika.akar 9)` */
export const argumenTanpaKurung: Pencari = (tokens, i) => {
  const [objek, titik, nama, nilai] = tokens.slice(Math.max(0, i - 3), i + 1);
  if (!nilai || !apakahTitikAkses(titik.tipe) || !["ANGKA", "STRING"].includes(nilai.tipe))
    return null;
  if (!OBJEK_BAWAAN.get(String(objek.nilai))?.has(String(nama.nilai))) return null;
  const pesan = `Isinya harus diapit tanda kurung: ${objek.nilai}.${nama.nilai}(${kutipan(tokens, i, i)})`;
  // `akar 9 + 16`: only its author knows what belongs to it.
  const utuh = !["OPERATOR", "OPERATOR_KATA"].includes(tokens[i + 1].tipe);
  const perbaikan = utuh ? [isiAntara(nama, nilai, "("), sisipSesudah(nilai, ")")] : undefined;
  return { letak: nilai, pesan, perbaikan };
};

function rantaiNama(tokens: readonly Token[], awal: number, akhir: number): boolean {
  for (let k = awal; k <= akhir; k++) {
    const nama = (k - awal) % 2 === 0;
    if (nama ? !apakahTokenKata(tokens[k]) : !apakahTitikAkses(tokens[k].tipe)) return false;
  }
  return (akhir - awal) % 2 === 0;
}

/** `{1, 2}`, `(1, 2)` */
export const kurungDaftar: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const kurung = tokens[pembuka];
  if (!["KOMA", "RBRACE"].includes(tokens[i].tipe) || !kurung) return null;
  const tanpaPemilik =
    !mengakhiriNilai(tokens[pembuka - 1]) && tokens[pembuka - 1]?.tipe !== "KATA_KUNCI";
  const bukanKunci = ["ANGKA", "STRING"].includes(tokens[pembuka + 1].tipe);
  const bulat = kurung.tipe === "LPAREN";
  const penutup = penutupKurung(tokens, pembuka);
  if (!(bulat ? tanpaPemilik : bukanKunci && membukaObjek(tokens, pembuka))) return null;
  if (penutup === -1 || i === pembuka + 1) return null;
  if (kutipan(tokens, pembuka, penutup).includes(":")) return null;
  const pesan = `Daftar harus diapit kurung siku: [${kutipan(tokens, pembuka + 1, penutup - 1)}]`;
  // In front of round brackets the name of a function may be missing.
  const perbaikan = bulat ? undefined : [ganti(kurung, "["), ganti(tokens[penutup], "]")];
  return { letak: kurung, pesan, perbaikan };
};

/** `[ nama: "Sari" ]` */
export const kurungObjek: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const kurung = tokens[pembuka];
  if (tokens[i].tipe !== "TITIK_DUA" || kurung?.tipe !== "LBRACKET" || pembuka !== i - 2)
    return null;
  const penutup = penutupKurung(tokens, pembuka);
  if (penutup === -1 || mengakhiriNilai(tokens[pembuka - 1])) return null;
  return {
    letak: kurung,
    pesan: `Nama dan nilainya harus diapit kurung kurawal: {${kutipan(tokens, pembuka + 1, penutup - 1)}}`,
    perbaikan: [ganti(kurung, "{"), ganti(tokens[penutup], "}")],
  };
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
  const isi = penutup > pembuka + 1 ? kutipan(tokens, pembuka + 1, penutup - 1) : "";
  return {
    letak: tokens[pembuka],
    pesan: `Di sini harus ada kurung bulat: ${pemilik.nilai}(${isi})`,
    // `rata [1, 2]` may give the function a list.
    perbaikan:
      diKepala || menempel(pemilik, tokens[pembuka])
        ? [ganti(tokens[pembuka], "("), ganti(tokens[penutup], ")")]
        : undefined,
  };
};

/** `tetap warna = "merah", "biru";` */
export const daftarTanpaKurung: Pencari = (tokens, i, kurang) => {
  const awal = awalPernyataan(tokens, i);
  const [kata, nama, sama] = tokens.slice(awal, awal + 3);
  if (kurang !== "TITIK_KOMA" || tokens[i].tipe !== "KOMA" || sama?.nilai !== "=") return null;
  if (!["tetap", "ubah"].includes(String(kata.nilai)) || !mengawaliNilai(tokens[i + 1]))
    return null;
  // A "," at the end of the line was to be a ";", and one in `angka,urai_bulat` a ".".
  const anggota = OBJEK_BAWAAN.get(String(tokens[i - 1].nilai))?.has(String(tokens[i + 1].nilai));
  if (anggota || !sebaris(tokens[i], tokens[i + 1])) return null;
  const akhir = akhirPernyataan(tokens, i);
  const isi = tokens.slice(awal + 3, akhir + 1);
  const teksSaja = isi.every(({ tipe }, k) => tipe === (k % 2 === 0 ? "STRING" : "KOMA"));
  return {
    letak: tokens[i],
    pesan: `Daftar harus diapit kurung siku: ${nama.nilai} = [${kutipan(tokens, awal + 3, akhir)}]`,
    perbaikan: teksSaja
      ? [sisipSebelum(tokens[awal + 3], "["), sisipSesudah(tokens[akhir], "]")]
      : undefined,
  };
};

/** `daftar.0` */
export const titikAngka: Pencari = (tokens, i) => {
  const [pemilik, titik, angka] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (titik?.tipe !== "TITIK" || angka.tipe !== "ANGKA" || pemilik.tipe !== "IDENTIFIER")
    return null;
  if (!menempel(titik, angka)) return null;
  const pesan = `Isi daftar diambil dengan kurung siku: ${pemilik.nilai}[${angka.nilai}]`;
  return { letak: titik, pesan, perbaikan: [ganti(titik, "["), sisipSesudah(angka, "]")] };
};

/**
 * `tarik(jumlah) {` below a method that lacks its "}", `});` below a `jika` that does: the lines show where a block
 * should have ended.
 */
export const blokTerbuka: Pencari = (tokens, i) => {
  const dalam = kurungTerbuka(tokens, i);
  if (dalam !== -1 && membukaBadan(tokens, dalam)) {
    return belumDitutup(tokens, dalam, akhirIsi(tokens, dalam) + 1);
  }
  const awal = awalBaris(tokens, i);
  const pembuka = kurungTerdalam(tokens, awal);
  if (!membukaBadan(tokens, pembuka) || apakahPenutupKurung(tokens[awal])) return null;
  const luar = indentasi(tokens, pembuka);
  if (tokens[pembuka + 1].kolom <= luar || tokens[awal].kolom > luar) return null;
  return belumDitutup(tokens, pembuka, awal);
};

/** Whether a "{" ends its line. */
function membukaBadan(tokens: readonly Token[], i: number): boolean {
  return tokens[i]?.tipe === "LBRACE" && mengawaliBaris(tokens, i + 1);
}

function belumDitutup(tokens: readonly Token[], pembuka: number, berikut: number): Kekeliruan {
  const letak = tokens[berikut];
  const pesan = `Tanda "{" di baris ${tokens[pembuka].baris} belum ditutup: tambahkan "}" sebelum baris ini`;
  const indentasiBerikut = " ".repeat(letak.kolom - 1);
  return { letak, pesan, perbaikan: [sisipSebelum(letak, `}\n${indentasiBerikut}`)] };
}

/** `konsol.catat(menu);` right below the last item of a list, whose "]" is missing */
export const daftarTerbuka: Pencari = (tokens, i) => {
  const awal = awalBaris(tokens, i);
  const dalam = kurungTerdalam(tokens, awal);
  const pembuka = tokens[dalam];
  if (pembuka?.tipe !== "LBRACKET" && !membukaObjek(tokens, dalam)) return null;
  const luar = indentasi(tokens, dalam);
  const menjorok = tokens[dalam + 1].kolom > luar && tokens[awal].kolom <= luar;
  const terakhir = tokens[awal - 1];
  if (!menjorok || terakhir.tipe !== "KOMA" || apakahPenutupKurung(tokens[awal])) return null;
  const penutup = `\n${" ".repeat(luar - 1)}${pembuka.tipe === "LBRACKET" ? "]" : "}"};`;
  return {
    letak: { baris: terakhir.akhirBaris, kolom: terakhir.akhirKolom },
    pesan: pesanBelumDitutup(pembuka),
    perbaikan: [sisipSesudah(terakhir, penutup)],
  };
};

/** `fungsi f() {{`, `kasus 1: {`, `{ nama: "Teh" }` below its list: a "{" where a statement begins */
export function kurawalLepas(tokens: readonly Token[], i: number): Kekeliruan | null {
  const [sebelum, letak] = [tokens[i - 1], tokens[i]];
  if (sebelum?.tipe === "LBRACE" && menempel(sebelum, letak)) {
    return { letak, pesan: 'Tanda "{" tertulis dua kali', perbaikan: [ganti(letak, "")] };
  }
  const akhirDaftar = tokens[sebelum?.tipe === "TITIK_KOMA" ? i - 2 : i - 1];
  if (akhirDaftar?.tipe === "RBRACKET" && tokens[i + 2]?.tipe === "TITIK_DUA") {
    const pesan = `Ini berada di luar daftarnya: pindahkan ke atas "]" di baris ${akhirDaftar.baris}`;
    return { letak, pesan };
  }
  const kata = tokens[awalPernyataan(tokens, i)].nilai;
  if (sebelum?.tipe !== "TITIK_DUA" || (kata !== "kasus" && kata !== "bawaan")) return null;
  // Whoever writes one of them so writes them all so.
  const pilih = kurungTerdalam(tokens, i);
  const perbaikan = tokens.flatMap((token, k) => {
    const pembuka = token.tipe === "LBRACE" && tokens[k - 1].tipe === "TITIK_DUA";
    const penutup = penutupKurung(tokens, k);
    if (!pembuka || penutup === -1 || kurungTerdalam(tokens, k) !== pilih) return [];
    return [ganti(token, ""), ganti(tokens[penutup], "")];
  });
  const pesan = `Isi "${kata}" harus ditulis langsung sesudah ":", tanpa kurung kurawal`;
  return { letak, pesan, perbaikan };
}
