// Signs that other languages have where Kawung has another one.

import { ganti, hapusSampai, isiAntara, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import { apakahTitikAkses, apakahTokenKata, type TipeToken, type Token } from "../../token.ts";
import {
  akhirPernyataan,
  apakahTeks,
  awalPernyataan,
  dideklarasikan,
  type Kekeliruan,
  kurungTerdalam,
  kutipan,
  menempel,
  type Pencari,
  pemisahDi,
  penutupKurung,
  sebaris,
} from "../dasar.ts";

/** In tokens: what is given a value, such as `stok[nama].jumlah`. */
const TARGET_TERPANJANG = 12;
const BAGIAN_TARGET: ReadonlySet<TipeToken | undefined> = new Set<TipeToken>([
  "IDENTIFIER",
  "TITIK",
  "LBRACKET",
  "RBRACKET",
  "ANGKA",
  "STRING",
]);

/** `-- catatan`, `<!-- catatan -->` */
export const komentarLain: Pencari<Kekeliruan> = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const akhir = akhirPernyataan(tokens, awal);
  const tanda = ["<!--", "--", "**", "*"].find((satu) => diawali(tokens, awal, satu));
  const isi = tokens[awal + (tanda?.length ?? 0)];
  if (!tanda || !isi || !sebaris(tokens[awal], isi)) return null;
  const dasar = { letak: tokens[awal], pesan: "Komentar harus diawali dengan //" };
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

/** `a + = 1` */
export const operatorTerpisah: Pencari = (tokens, i) => {
  const [satu, dua] = [tokens[i - 1], tokens[i]];
  if (dua.nilai !== "=" || satu?.tipe !== "OPERATOR" || !/^[-+*/%]$/.test(satu.nilai)) return null;
  const pesan = `Kedua tanda ini harus ditulis rapat: ${satu.nilai}=`;
  return { letak: satu, pesan, perbaikan: [ganti(satu, `${satu.nilai}=`, dua)] };
};

/** `daftar.untuk_setiap(p => total += p.kg)` */
export const penugasanDiPanah: Pencari = (tokens, i) => {
  const tanda = String(tokens[i].nilai);
  if (!/^(?:[-+*/%]?=|\+\+|--)$/.test(tanda)) return null;
  let panah = i - 1;
  while (panah > i - TARGET_TERPANJANG && BAGIAN_TARGET.has(tokens[panah]?.tipe)) panah--;
  if (panah === i - 1 || tokens[panah]?.nilai !== "=>") return null;
  const pembuka = kurungTerdalam(tokens, panah);
  const penutup = pembuka === -1 ? -1 : penutupKurung(tokens, pembuka);
  const setiap = ["untuk_setiap", "forEach"].includes(String(tokens[pembuka - 1]?.nilai));
  if (tanda === "=" && !setiap) {
    const pesan = '"=" memberi nilai dan tidak membandingkan: tulis "sama_dengan"';
    return { letak: tokens[i], pesan };
  }
  const isi = penutup === -1 ? "…" : kutipan(tokens, panah + 1, penutup - 1);
  const pesan = `Yang mengubah nilai harus diapit kurung kurawal: => { ${isi}; }`;
  // The result of any other function is used, and a block gives none.
  const pasti = setiap && penutup !== -1 && pemisahDi(tokens, i, penutup, "KOMA").length === 0;
  const perbaikan = [
    sisipSebelum(tokens[panah + 1], "{ "),
    sisipSesudah(tokens[penutup - 1] ?? tokens[i], "; }"),
  ];
  return { letak: tokens[i], pesan, perbaikan: pasti ? perbaikan : undefined };
};

/** `barang->nama`, `barang::nama`, `x -> x * 2`, `lambda x: x * 2` */
export const panahLain: Pencari = (tokens, i) => {
  const [lambda, nama, titikDua] = tokens.slice(Math.max(0, i - 1), i + 2);
  if (lambda?.nilai === "lambda" && titikDua?.tipe === "TITIK_DUA") {
    const pesan = `Fungsi singkat harus ditulis dengan "=>": ${nama.nilai} => …`;
    const perbaikan = [
      hapusSampai(lambda, nama),
      isiAntara(nama, titikDua, " "),
      ganti(titikDua, "=>"),
    ];
    return { letak: lambda, pesan, perbaikan };
  }
  const awal =
    menempel(tokens[i - 1], tokens[i]) && tokens[i - 1].tipe !== "IDENTIFIER" ? i - 1 : i;
  const [kiri, tanda, kanan, anggota] = tokens.slice(Math.max(0, awal - 1), awal + 3);
  const tulisan = `${tanda?.nilai}${kanan?.nilai}`;
  if (!["->", "::"].includes(tulisan) || !menempel(tanda, kanan)) return null;
  if (menempel(kiri, tanda) && menempel(kanan, anggota) && apakahTokenKata(anggota)) {
    const pesan = `Anggota harus ditulis sesudah titik, bukan "${tulisan}": ${kutipan([kiri], 0, 0)}.${anggota.nilai}`;
    return { letak: tanda, pesan, perbaikan: [ganti(tanda, ".", kanan)] };
  }
  // `kasus 0::` has one too many.
  if (tulisan === "::") return null;
  const pesan = 'Fungsi singkat harus ditulis dengan "=>", bukan "->"';
  return { letak: tanda, pesan, perbaikan: [ganti(tanda, "=>", kanan)] };
};

/** `"Halo "nama"!"`: the values of variables between texts */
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
  if (batas.length < 2 || !apakahTeks(tokens[awal])) return null;
  const bagian = [awal, ...batas.map((k) => k + 1)];
  const hasil = bagian.map((k) => kutipan(tokens, k, akhirPotongan(tokens, k))).join(" + ");
  const pesan = `Teks dan nilai harus disambung dengan "+": ${hasil}`;
  // Behind a calculation the text would no longer be joined, but counted.
  const utuh = ["RPAREN", "TITIK_KOMA"].includes(tokens[akhir + 1].tipe);
  const perbaikan = batas.map((k) => isiAntara(tokens[k], tokens[k + 1], " + "));
  return { letak: tokens[i], pesan, perbaikan: utuh ? perbaikan : undefined };
};

/** The index of the last token of a text, or of what begins with a variable, at an index; else -1. */
function akhirPotongan(tokens: readonly Token[], awal: number): number {
  const token = tokens[awal];
  if (!token) return -1;
  if (apakahTeks(token)) return awal;
  if (token.tipe !== "IDENTIFIER" || !dideklarasikan(tokens, token.nilai)) return -1;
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

/** `f"Halo {nama}"` */
export const teksBerawalan: Pencari = (tokens, i) => {
  const [awalan, teks] = [tokens[i - 1], tokens[i]];
  if (awalan?.nilai !== "f" || teks.tipe !== "STRING" || !menempel(awalan, teks)) return null;
  const hasil = `\`${teks.nilai.replaceAll("{", "${")}\``;
  return { letak: awalan, pesan: `Teks yang memuat nilai harus diapit tanda \`: ${hasil}` };
};
