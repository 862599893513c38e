import { expect, test } from "vitest";
import { terjemahkanPesan } from "../../../src/engine/bahasa/terjemah-galat.ts";
import { jalankan } from "../../bantuan/kompilasi.ts";

const TANPA_METODE = "Yang dipanggil di sini bukan fungsi: nilainya tidak punya metode itu";

test.each([
  ["tetap n = 5; n.petakan(1);", TANPA_METODE],
  ["tetap n = { a() { kembalikan 5; } }; n.a().gabung();", TANPA_METODE],
  ["tetap n = { }; n?.b(1);", TANPA_METODE],
  ["tetap n = { }; n.b(1);", "n.b bukan fungsi"],
  ["tetap n = { }; n.b.panjang;", '"panjang" diminta dari nilai yang kosong atau tak terdefinisi'],
  ["fungsi f({ a }) { } f();", '"a" diminta dari nilai yang kosong atau tak terdefinisi'],
  ["matematika.maks(...5);", "Nama ini tidak dapat diulang"],
  [
    "untuk (tetap a dari f()) { } fungsi f() { kembalikan 5; }",
    "f bukan fungsi, atau hasilnya tidak dapat diulang",
  ],
  [
    "tetap n = [5]; untuk (tetap a dari n.potong(0).buang_akhir()) { }",
    "Nama ini tidak dapat diulang",
  ],
  ["tetap n = { }; tetap [a] = n;", "n tidak dapat diulang"],
  ["kelas A { } A();", "A adalah kelas: buat objeknya dengan 'baru'"],
  ["f(); fungsi f() { x; } tetap x = 1;", '"x" dipakai sebelum baris deklarasinya dijalankan'],
])("%s", async (sumber, arti) => {
  const pesan = await jalankan(sumber).then(
    () => "",
    (galat) => String(galat.message),
  );
  expect(terjemahkanPesan(pesan)).toBe(arti);
});
