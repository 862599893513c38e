// @test stateless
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
  ["matematika.maks(...5);", "Nilai ini tidak dapat diulang"],
  [
    "untuk (tetap a dari f()) { } fungsi f() { kembalikan 5; }",
    "f bukan fungsi, atau hasilnya tidak dapat diulang",
  ],
  [
    "tetap n = [5]; untuk (tetap a dari n.potong(0).buang_akhir()) { }",
    "Nilai ini tidak dapat diulang",
  ],
  ["tetap n = { }; tetap [a] = n;", "n tidak dapat diulang"],
  ["untuk (tetap a dari kosong) { }", "kosong tidak dapat diulang"],
  [
    "untuk (tetap a dari { b: 1 }) { }",
    "Objek tidak dapat diulang dengan 'dari': pakai 'dalam' untuk kuncinya, atau objek.nilai(...)",
  ],
  ['tetap n = "a"; n.hurufBesar();', 'n.hurufBesar bukan fungsi. Maksud Anda "huruf_besar"?'],
  ['tetap n = "a"; n.toUppercase();', 'n.toUppercase bukan fungsi. Maksud Anda "huruf_besar"?'],
  ["objek.bekukan({ a: 1 }).a = 2;", '"a" tidak dapat diubah: objek atau lariknya dibekukan'],
  ["objek.bekukan([1]).tambah(2);", '"1" tidak dapat diubah: objek atau lariknya dibekukan'],
  ["baru Tanggal('x').ke_iso();", "Tanggal ini tidak sah: periksa teks atau angka asalnya"],
  ["[1, 2].urutkan(5);", /^urutkan\(\.\.\.\) menerima fungsi/],
  ["Peta();", "Peta adalah kelas: buat objeknya dengan 'baru'"],
  ["Janji();", "Janji adalah kelas: buat objeknya dengan 'baru'"],
  ["objek.kunci(kosong);", /^Di sini harus ada sebuah objek/],
  ["[].kurangi((a, b) => a + b);", /^Larik ini kosong: beri kurangi/],
  ["tetap o = { }; o.o = o; json.ke_teks(o);", /^Objek ini memuat dirinya sendiri/],
  ["1n + 1;", /^Angka besar/],
  ["baru Peta([1]);", "Di sini harus ada pasangan [kunci, nilai], bukan 1"],
  ["kelas A { } kelas B turunan A { konstruktor() { } } baru B();", /'induk\(\.\.\.\)'/],
  ["kelas A { } A();", "A adalah kelas: buat objeknya dengan 'baru'"],
  ["f(); fungsi f() { x; } tetap x = 1;", '"x" dipakai sebelum baris deklarasinya dijalankan'],
])("%s", async (sumber, arti) => {
  const pesan = await jalankan(sumber).then(
    () => "",
    (galat) => String(galat.message),
  );
  if (typeof arti === "string") expect(terjemahkanPesan(pesan)).toBe(arti);
  else expect(terjemahkanPesan(pesan)).toMatch(arti);
});
