// Calls, and the signs at the end of a statement.

import { OBJEK_BAWAAN } from "../../../bahasa/bawaan.ts";
import { SEBUTAN_CETAK } from "../../../bahasa/sebutan.ts";
import { ganti, hapusSampai, isiAntara, sisipSesudah } from "../../sunting.ts";
import { membukaObjek } from "../../tata-letak.ts";
import {
  apakahTitikAkses,
  apakahTokenKata,
  deskripsiTokenManusia,
  type Token,
} from "../../token.ts";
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
  penutupKurung,
  sebaris,
} from "./dasar.ts";
import { KATA_TEMPAT } from "./kata.ts";

/** `konsol catat("halo")`, `konsol,catat("halo")` */
export const titikHilang: Pencari = (tokens, i) => {
  const pemilik = tokens[i - 1];
  const anggota = tokens[i].tipe === "KOMA" ? tokens[i + 1] : tokens[i];
  if (pemilik?.tipe !== "IDENTIFIER" || anggota?.tipe !== "IDENTIFIER") return null;
  if (!OBJEK_BAWAAN.get(pemilik.nilai.toLowerCase())?.has(anggota.nilai)) return null;
  const hasil = `${pemilik.nilai.toLowerCase()}.${anggota.nilai}`;
  const pesan = `Di antara kedua kata ini ada titik: ${hasil}`;
  return { letak: pemilik, pesan, perbaikan: [ganti(pemilik, hasil, anggota)] };
};

/** `konsol.catat "halo"`, `cetak "halo"` */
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
  if (tokens[i].tipe === "LBRACE") {
    const kurawal = penutupKurung(tokens, i);
    if (kurawal === -1) return null;
    const dalam = kutipan(tokens, i + 1, kurawal - 1);
    const pesan = `Isinya diapit tanda kurung, bukan kurung kurawal: ${dipanggil}(${dalam})`;
    const perbaikan = [ganti(tokens[awal], `${dipanggil}(${dalam})`, tokens[kurawal])];
    return { letak: tokens[i], pesan, perbaikan };
  }
  const akhir = akhirPernyataan(tokens, i);
  const isi = kutipan(tokens, i, akhir);
  const penutup = tokens[akhir + 1]?.tipe === "TITIK_KOMA" ? ")" : ");";
  return {
    letak: tokens[awal],
    pesan: `Isinya diapit tanda kurung: ${dipanggil}(${isi})`,
    perbaikan: [
      hapusSampai(tokens[awal], tokens[i], `${dipanggil}(`),
      sisipSesudah(tokens[akhir], penutup),
    ],
  };
};

/** `konsol.catat(matematika.akar 9)` */
export const argumenTanpaKurung: Pencari = (tokens, i) => {
  const [titik, nama, nilai] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (!titik || !apakahTitikAkses(titik.tipe) || nama.tipe !== "IDENTIFIER") return null;
  if (nilai.tipe !== "ANGKA" && nilai.tipe !== "STRING") return null;
  if (adalahAnggota(tokens, nama.nilai)) return null;
  const hasil = `${nama.nilai}(${kutipan(tokens, i, i)})`;
  const pesan = `Isinya diapit tanda kurung: ${hasil}`;
  return { letak: nilai, pesan, perbaikan: [ganti(nama, hasil, nilai)] };
};

function rantaiNama(tokens: readonly Token[], awal: number, akhir: number): boolean {
  for (let k = awal; k <= akhir; k++) {
    const nama = (k - awal) % 2 === 0;
    if (nama ? !apakahTokenKata(tokens[k]) : !apakahTitikAkses(tokens[k].tipe)) return false;
  }
  return (akhir - awal) % 2 === 0;
}

/** `-- catatan`, `<!-- catatan -->` */
export const komentarLain: Pencari<Kekeliruan> = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const akhir = akhirPernyataan(tokens, awal);
  const tanda = ["<!--", "--", "**", "*"].find((satu) => diawali(tokens, awal, satu));
  const isi = tokens[awal + (tanda?.length ?? 0)];
  if (!tanda || !isi || !sebaris(tokens[awal], isi)) return null;
  const dasar = { letak: tokens[awal], pesan: "Komentar diawali dengan //" };
  const perbaikan = [hapusSampai(tokens[awal], isi, "// ")];
  if (tanda === "<!--") {
    // On later lines it goes on.
    if (!diawali(tokens, akhir - 2, "-->")) return dasar;
    const { akhirBaris: baris, akhirKolom: kolom } = tokens[akhir - 3];
    perbaikan.push(ganti({ ...tokens[akhir], baris, kolom }, ""));
  }
  return { ...dasar, perbaikan };
};

/** Whether these signs stand here close together, each a token of its own. */
function diawali(tokens: readonly Token[], awal: number, tanda: string): boolean {
  return Array.from(tanda).every((satu, k) => tokens[awal + k]?.nilai === satu);
}

/** `Halo dunia` */
export const kalimat: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const akhir = akhirPernyataan(tokens, awal);
  const { tipe, nilai } = tokens[awal];
  if (akhir <= awal || tipe !== "IDENTIFIER" || KATA_TEMPAT.has(nilai)) return null;
  if (OBJEK_BAWAAN.has(nilai)) return null;
  const kata = tokens.slice(awal, akhir + 1);
  if (kata.some((satu) => dideklarasikan(tokens, String(satu.nilai)))) return null;
  const kurung = kurungTerdalam(tokens, awal);
  if (tokens[kurung]?.tipe === "LPAREN" || membukaObjek(tokens, kurung)) return null;
  for (let k = awal; k <= akhir; k++) {
    if (
      tokens[k].tipe !== "IDENTIFIER" &&
      !(k > awal && [",", "!", "."].includes(String(tokens[k].nilai)))
    ) {
      return null;
    }
  }
  const teks = kutipan(tokens, awal, akhir);
  const berakhir = tokens[akhir + 1]?.tipe === "TITIK_KOMA" ? "" : ";";
  return {
    letak: tokens[awal],
    pesan: `Ini bukan perintah Kawung. Untuk menampilkannya tulis konsol.catat("${teks}");`,
    perbaikan: [ganti(tokens[awal], `konsol.catat("${teks}")${berakhir}`, tokens[akhir])],
  };
};

/** `f(a, b,)`: only lists and objects may end in a comma. In `f(a, )` there is room for a value. */
export function komaBerlebih(tokens: readonly Token[], i: number): Kekeliruan | null {
  const [koma, penutup] = [tokens[i - 1], tokens[i]];
  if (koma?.tipe !== "KOMA" || penutup.tipe !== "RPAREN") return null;
  if (sebaris(koma, penutup) && !menempel(koma, penutup)) return null;
  const pesan = 'Tanda "," ini berlebih: sesudahnya tidak ada nilai lagi';
  return { letak: koma, pesan, perbaikan: [hapusSampai(koma, tokens[i])] };
}

/** `};` behind a block */
export const titikKomaSesudahBlok: Pencari = (tokens, i, kurang) => {
  const letak = tokens[i];
  if (kurang !== undefined || letak.tipe !== "TITIK_KOMA") return null;
  if (tokens[i - 1]?.tipe !== "RBRACE") return null;
  const pesan = 'Sesudah "}" ini tidak perlu ";"';
  return { letak, pesan, tambahan: true, perbaikan: [ganti(letak, "")] };
};

/** `tetap warna = "merah", "biru";`, `ubah a = 1, b = 2;` */
export const daftarTanpaKurung: Pencari = (tokens, i, kurang) => {
  const awal = awalPernyataan(tokens, i);
  const [kata, nama, sama] = tokens.slice(awal, awal + 3);
  if (kurang !== "TITIK_KOMA" || tokens[i].tipe !== "KOMA" || sama?.nilai !== "=") return null;
  if (!["tetap", "ubah"].includes(String(kata.nilai)) || !mengawaliNilai(tokens[i + 1]))
    return null;
  if (tokens[i + 2]?.nilai === "=") {
    const pesan = `Setiap nama dideklarasikan sendiri: ${kata.nilai} ${tokens[i + 1].nilai} = …;`;
    return {
      letak: tokens[i],
      pesan,
      tambahan: true,
      perbaikan: [ganti(tokens[i], `; ${kata.nilai}`)],
    };
  }
  const akhir = akhirPernyataan(tokens, i);
  return {
    letak: tokens[i],
    pesan: `Daftar diapit kurung siku: ${nama.nilai} = [${kutipan(tokens, awal + 3, akhir)}]`,
    perbaikan: [hapusSampai(sama, tokens[awal + 3], "= ["), sisipSesudah(tokens[akhir], "]")],
  };
};

/** `kembalikan: a;` */
export const titikDuaSesudahKata: Pencari = (tokens, i) => {
  const [kata, tanda, nilai] = tokens.slice(Math.max(0, i - 1), i + 2);
  if (kata?.tipe !== "KATA_KUNCI" || tanda?.tipe !== "TITIK_DUA" || !nilai) return null;
  const pesan = `Sesudah "${kata.nilai}" tidak ada ":"`;
  return { letak: tanda, pesan, perbaikan: [isiAntara(kata, nilai, " ")] };
};

/** `i+;` */
export const tambahTunggal: Pencari = (tokens, i) => {
  const [nama, tanda, akhir] = tokens.slice(Math.max(0, i - 2), i + 1);
  if (akhir?.tipe !== "TITIK_KOMA" || !["+", "-"].includes(String(tanda.nilai))) return null;
  if (awalPernyataan(tokens, i) !== i - 2 || nama.tipe !== "IDENTIFIER") return null;
  const hasil = `${nama.nilai}${tanda.nilai}${tanda.nilai}`;
  const pesan = `Tanda ini ditulis dua kali: ${hasil};`;
  return { letak: tanda, pesan, perbaikan: [ganti(nama, hasil, tanda)] };
};

/** `sapa();;` */
export const titikKomaGanda: Pencari = (tokens, i, kurang) => {
  const token = tokens[i];
  if (kurang || token.tipe !== "TITIK_KOMA" || tokens[i - 1]?.tipe !== "TITIK_KOMA") return null;
  const pesan = 'Tanda ";" ini berlebih: satu sudah cukup';
  return { letak: token, pesan, perbaikan: [ganti(token, "")] };
};

/** `tetap alamat = https://contoh.id;`: all from the "//" on is a comment. */
export const alamatWeb: Pencari = (tokens, i) => {
  const [kata, tanda] = [tokens[i - 1], tokens[i]];
  if (!/^https?$/.test(String(kata?.nilai)) || tanda.tipe !== "TITIK_DUA") return null;
  const pesan = `Alamat web ditulis sebagai teks: "${kata.nilai}://…"`;
  return { letak: kata, pesan };
};

/** `f(a):`, `f(a),`, `f(a).` */
export const akhirKeliru: Pencari = (tokens, i, kurang) => {
  const token = tokens[i];
  const titik = tokens[i - 1];
  if (token.tipe === "EOF" && titik?.tipe === "TITIK" && mengakhiriNilai(tokens[i - 2])) {
    const pesan = 'Pernyataan diakhiri titik koma, bukan titik: tulis ";"';
    return { letak: titik, pesan, perbaikan: [ganti(titik, ";")] };
  }
  if (kurang !== "TITIK_KOMA" || !["TITIK_DUA", "KOMA"].includes(token.tipe)) return null;
  const berikut = tokens[i + 1];
  if (berikut.tipe !== "EOF" && sebaris(token, berikut)) return null;
  const pesan = `Pernyataan diakhiri ";", bukan "${token.nilai}"`;
  return { letak: token, pesan, perbaikan: [ganti(token, ";")] };
};

/** `"Ia berkata "ya" kepada saya"` */
export const kutipDalamTeks: Pencari = (tokens, i) => {
  const awal = tokens[i - 1];
  let akhir = i;
  while (apakahTokenKata(tokens[akhir]) && sebaris(awal, tokens[akhir])) akhir++;
  const penutup = tokens[akhir];
  if (akhir === i || awal?.tipe !== "STRING" || penutup?.tipe !== "STRING") return null;
  if (!menempel(awal, tokens[i]) || !menempel(tokens[akhir - 1], penutup)) return null;
  const teks = `${awal.nilai}"${kutipan(tokens, i, akhir - 1)}"${penutup.nilai}`;
  if (teks.includes("'") || teks.includes("\\")) return null;
  return {
    letak: awal,
    pesan: `Teks yang memuat tanda " diapit kutip tunggal: '${teks}'`,
    perbaikan: [ganti(awal, `'${teks}'`, penutup)],
  };
};

/** `f(a) f(b);` */
export const pernyataanSebaris: Pencari = (tokens, i, kurang) => {
  const [sebelum, token, berikut] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (kurang !== "TITIK_KOMA" || !sebaris(sebelum, token)) return null;
  const pernyataan =
    token.tipe === "RBRACE" ||
    (token.tipe === "KATA_KUNCI" && sebelum.tipe === "RPAREN") ||
    (token.tipe === "IDENTIFIER" && ["TITIK", "LPAREN"].includes(berikut?.tipe));
  if (sebelum.tipe === "IDENTIFIER" && token.tipe !== "RBRACE") return null;
  if (!pernyataan || !(mengakhiriNilai(sebelum) || sebelum.tipe === "RBRACE")) return null;
  const pesan = 'Setiap pernyataan diakhiri ";"';
  return { letak: sebelum, pesan, perbaikan: [sisipSesudah(sebelum, ";")], tambahan: true };
};

/** `"Total: " total`: two values side by side, one of them a text. */
export const tandaHilang: Pencari = (tokens, i, kurang) => {
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  if (!sebaris(kiri, kanan)) return null;
  const klausa = ["kasus", "bawaan"].includes(String(tokens[awalPernyataan(tokens, i)].nilai));
  if (kurang === "TITIK_DUA" && !klausa && mengakhiriNilai(kiri) && mengawaliNilai(kanan)) {
    const pesan = `Di antara kedua nilai ada ":": ${kutipan(tokens, i - 1, i - 1)} : ${kutipan(tokens, i, i)}`;
    return { letak: kanan, pesan, perbaikan: [sisipSesudah(kiri, " :")] };
  }
  // `1 n = 2;` lacks the end of a statement.
  const variabel = kiri.tipe === "IDENTIFIER" && dideklarasikan(tokens, kiri.nilai);
  const nilaiUtuh = ["TITIK_KOMA", "RPAREN", "IDENTIFIER"].includes(tokens[i + 1]?.tipe);
  const angka = kiri.tipe === "ANGKA" && kanan.tipe === "IDENTIFIER" && nilaiUtuh;
  if (
    angka ||
    (mengakhiriNilai(kiri) && kanan.tipe === "ANGKA" && (variabel || kiri.tipe !== "IDENTIFIER"))
  ) {
    const pesan = `Di antara "${kutipan(tokens, i - 1, i - 1)}" dan "${kanan.nilai}" kurang tanda, mis. "*" atau "+"`;
    return { letak: kanan, pesan };
  }
  const teks = (token: Token) => token.tipe === "STRING" || token.tipe === "TEMPLATE";
  if (!(teks(kiri) && mengawaliNilai(kanan)) && !(teks(kanan) && mengakhiriNilai(kiri)))
    return null;
  const pembuka = kurungTerdalam(tokens, i);
  const argumen = kurang === "RPAREN" && tokens[pembuka - 1]?.tipe === "IDENTIFIER";
  const disambung = tokens[i - 2]?.nilai === "+" || tokens[i + 1].nilai === "+";
  if (argumen && !disambung && !berspasi(kiri, kanan)) {
    // Joined, the two would stick together.
    const pesan = `Kurang koma di antara ${kutipan(tokens, i - 1, i - 1)} dan ${kutipan(tokens, i, i)}`;
    return { letak: kanan, pesan, perbaikan: [sisipSesudah(kiri, ",")] };
  }
  const kurangTanda = `Di antara ${deskripsiTokenManusia(kiri)} dan ${deskripsiTokenManusia(kanan)} kurang tanda`;
  if (tokens[pembuka - 1]?.tipe === "KATA_KUNCI") {
    return { letak: kanan, pesan: `${kurangTanda}, mis. "sama_dengan"` };
  }
  const pesan = `${kurangTanda}, mis. "+" atau ","`;
  return { letak: kanan, pesan, perbaikan: [sisipSesudah(kiri, " +")] };
};

/** Whether one of two neighbours is a text with a blank towards the other one. */
function berspasi(kiri: Token, kanan: Token): boolean {
  const diAkhir = kiri.tipe === "STRING" && kiri.nilai.endsWith(" ");
  return diAkhir || (kanan.tipe === "STRING" && kanan.nilai.startsWith(" "));
}
