import { expect, test } from "vitest";
import {
  bacaDirektoriZip,
  ekstrak,
  isiCocok,
  masalahEkstraksi,
} from "../../src/host/zip-directory.ts";
import { type AkhirTulis, type EntriTulis, tulisZip } from "../bantuan/zip.ts";

function baca(entri: readonly EntriTulis[], akhir?: AkhirTulis) {
  const arsip = tulisZip(entri, akhir);
  const hasil = bacaDirektoriZip(arsip);
  if (!hasil.ok) throw new Error(hasil.pesan);
  return { arsip, entri: hasil.entri };
}
const byte = (...isi: number[]) => Uint8Array.from(isi);
const dua = [{ nama: "a" }, { nama: "b" }];

test("isi keluar utuh, tersimpan atau termampatkan, di belakang komentar terpanjang", () => {
  const besar = "kopi susu ".repeat(40_000);
  const tulis = [
    { nama: "a/é.txt", isi: besar },
    { nama: "b", isi: "b", metode: 0 },
    { nama: "c/" },
  ];
  const { arsip, entri } = baca(tulis, { komentar: 65_535 });
  expect(entri.map(({ nama }) => nama)).toEqual(["a/é.txt", "b", "c/"]);
  const isi = entri.map((satu) => ekstrak(arsip, satu) ?? byte());
  expect(isi.map((satu) => new TextDecoder().decode(satu))).toEqual([besar, "b", ""]);
  expect(entri.every((satu, i) => isiCocok(satu, isi[i]))).toBe(true);
  expect(baca([]).entri).toEqual([]);
});

test.each<[string, Uint8Array]>([
  ["arsip terlalu kecil untuk menjadi ZIP", new Uint8Array(21)],
  ["direktori ZIP tidak ditemukan (arsip rusak atau terpotong)", byte(...tulisZip(dua), 0)],
  ["ZIP multi-disk tidak didukung", tulisZip(dua, { disk: 1 })],
  [
    "format ZIP64 tidak didukung; buat ulang arsip sebagai ZIP biasa",
    tulisZip([], { jumlah: 65_535 }),
  ],
  [
    "struktur ZIP tidak didukung (data tambahan/ZIP64 di sekitar direktori)",
    tulisZip(dua, { sela: 1 }),
  ],
  ["direktori ZIP rusak", tulisZip(dua, { jumlah: 3 })],
  ["direktori ZIP rusak (jumlah entri tidak cocok)", tulisZip(dua, { jumlah: 1 })],
  [
    "direktori ZIP rusak (ZIP64 tanpa field ekstra)",
    tulisZip([{ nama: "a", ukuranAsli: 0xffffffff }]),
  ],
  [
    "direktori ZIP rusak",
    tulisZip([{ nama: "a", ukuranAsli: 0xffffffff, tambahan: byte(1, 0, 4, 0, 0, 0, 0, 0) }]),
  ],
])("%s", (pesan, arsip) => {
  expect(bacaDirektoriZip(arsip)).toEqual({ ok: false, pesan });
});

test("nama, jenis, dan ukuran terbaca seperti tertulis", () => {
  const zip64 = byte(9, 9, 0, 0, 1, 0, 8, 0, ...Array(8).fill(255));
  const { entri } = baca([
    { nama: byte(0xc3, 0xa9), bendera: 0 },
    { nama: byte(0xc0, 0xaf) },
    { nama: byte(0xed, 0xa0, 0x80) },
    { nama: "tautan", unix: 0xa1ff },
    { nama: "berkas", unix: 0x81a4 },
    { nama: "folder/", unix: 0x41ed },
    { nama: "besar", ukuranAsli: 0xffffffff, tambahan: zip64 },
  ]);
  expect(entri.map(({ nama, namaUtf8 }) => [nama, namaUtf8]).slice(0, 3)).toEqual([
    ["é", true],
    ["\u00c0\u00af", false],
    ["\u00ed\u00a0\u0080", false],
  ]);
  const luarBiasa = entri.filter(({ bukanBerkasBiasa }) => bukanBerkasBiasa);
  expect(luarBiasa.map(({ nama }) => nama)).toEqual(["tautan"]);
  expect(entri[6]).toMatchObject({ zip64: true, ukuranAsli: 2 ** 53 - 1 });
  expect(masalahEkstraksi(entri[6])).toContain("ZIP64");
  expect(masalahEkstraksi(entri[1])).toContain("bukan UTF-8");
  expect(masalahEkstraksi(entri[4])).toBeNull();
  const [sandi, asing] = baca([
    { nama: "a", bendera: 1, metode: 99 },
    { nama: "a", metode: 12 },
  ]).entri;
  expect(masalahEkstraksi(sandi)).toContain("terenkripsi");
  expect(masalahEkstraksi(asing)).toBe("metode kompresi ZIP tidak didukung (metode 12): a");
});

test("isi yang lebih panjang, lebih pendek, atau lain dari direktori tidak keluar sebagai isinya", () => {
  const bom = new Uint8Array(50_000_000);
  const { arsip, entri } = baca([
    { nama: "bom", isi: bom, ukuranAsli: 1000, crc: 0 },
    { nama: "janji", isi: "x", ukuranAsli: 900_000 },
    { nama: "pendek", isi: "abc", ukuranAsli: 4 },
    { nama: "lain", isi: "abc", crc: 1 },
    { nama: "luar", isi: "abc", ukuranKompresi: 1e8 },
  ]);
  const utuh = entri.map((satu) => {
    const isi = ekstrak(arsip, satu);
    return isi !== null && isiCocok(satu, isi);
  });
  expect(utuh).toEqual([false, false, false, false, false]);
});
