/** Pages of a built site answer as they did while they were written, though their visitors share the language. */
import type { ChildProcess } from "node:child_process";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { Situs } from "../server/situs.ts";
import { bangun, beriPustakaBasisData, jalankanServer, portDari } from "./dist.ts";

/** Each gives other members to objects of its own, so that none of them helps another. */
const BIASA: Readonly<Record<string, string>> = {
  "anggota sebuah larik":
    'tetap d = [3, 1]; d.filter = "aktif"; d["find"] = 2; kembalikan [d.filter, d.find, d.panjang];',
  "anggota bernama Kawung": 'tetap d = [3, 1]; d.petakan = "x"; kembalikan [d.petakan, d.map];',
  "nama dari sebuah daftar":
    'tetap d = []; untuk (tetap k dari ["some", "a"]) { d[k] = 1; } kembalikan objek.kunci(d);',
  "digabung dari objek lain":
    "tetap isi = { every: 1, total: 3 }; tetap d = []; objek.gabung(d, isi); kembalikan [d.every, d.total];",
  "digabung dari data":
    'kelas Stok turunan Peta { konstruktor(isi) { induk(); objek.gabung(ini, isi); } }\ntetap s = baru Stok(json.dari_teks(\'{"forEach":1,"get":2,"x":3}\'));\nobjek.gabung(s, kosong, "ab");\ncoba { objek.gabung(s, { size: 4 }); } tangkap (g) { kembalikan [objek.entri(s), s.get, g.pesan]; }',
  "diisi dengan pola":
    "tetap d = []; [d.at, d.flat] = [5, 6]; ({ a: d.fill } = { a: 7 }); kembalikan [d.at, d.flat, d.fill];",
  "kelas turunan Larik":
    'kelas Antrean turunan Larik { konstruktor() { induk(); ini.keys = ["a"]; } statis from() { kembalikan "sendiri"; } }\ntetap a = baru Antrean(); a.tambah(5); kembalikan [a.keys, a.panjang, Antrean.from()];',
  "kelas turunan Peta":
    'kelas Stok turunan Peta { konstruktor() { induk(); ini.has = () => "ya"; ini.clear = 1; } }\ntetap s = baru Stok(); s.set("a", 1); kembalikan [s.has("b"), s.clear, s.ukuran];',
  "kelas turunan Galat":
    'kelas Habis turunan Galat { konstruktor(p) { induk(p); ini.name = "Habis"; ini.pesan = "!"; } }\ncoba { lempar baru Habis("a"); } tangkap (g) { kembalikan [String(g), g.pesan, g instans_dari Galat]; }',
  "fungsi dengan toString":
    'fungsi f() { } f.toString = () => "f!"; f.call = 2; kembalikan [String(f), f.call];',
  "prototype sendiri":
    'fungsi Uang(n) { ini.n = n; }\nUang.prototype = Object.create(Tanggal.prototype);\nUang.prototype.toJSON = fungsi () { kembalikan "Rp" + ini.n; };\nkembalikan json.ke_teks([baru Uang(5)]);',
  "kunci dari pengunjung":
    'tetap k = {}; untuk (tetap n dari ["toString", "a", "constructor"]) { k[n] = 1; } kembalikan objek.kunci(k);',
  "objek yang dibekukan sendiri":
    "tetap a = objek.bekukan({ x: 1 }); coba { a.x = 2; } tangkap (g) { kembalikan g.pesan; }",
  "milik semua teks dan larik":
    'jika (!String.prototype.kapital) { String.prototype.kapital = fungsi () { kembalikan ini.huruf_besar(); }; }\nLarik.prototype.akhir = fungsi () { kembalikan ini[ini.panjang - 1]; };\nkembalikan ["budi".kapital(), [1, 2].akhir()];',
  alamat:
    'tetap u = baru URL("/b?c=1", "https://toko.id"); u.searchParams.set("d", "2 3"); u.hash = "x";\ntetap p = baru URLSearchParams({ a: 1 }); p.forEach((n, k) => u.searchParams.append(k, n));\nkembalikan [u, [...u.searchParams], objek.dari_entri(p), u instans_dari URL, URL.canParse("x")];',
  "kesalahan dari Node.js":
    'fungsi sebut(f) { coba { f(); } tangkap (g) { kembalikan [g.name, g.message, g.code, g.pesan, json.ke_teks(g), g instans_dari Galat]; } }\nkembalikan [() => baru URL("x"), () => atob("*"), () => structuredClone(() => 1), () => baru TextDecoder("x")].petakan(sebut);',
  "salinan dan pengodean":
    'tetap a = [1]; a.tambah(a); tetap b = structuredClone(a);\nkembalikan [b[1] sama_dengan b, baru TextDecoder().decode(baru TextEncoder().encode("é")), btoa(atob("YQ=="))];',
};

const nama = Object.keys(BIASA);
const rute = ["titip", "ganti", ...nama.keys()].map((n) => `rute.halaman("/${n}", "${n}.indo");`);
const proyek = new Situs({
  "rute.kwg": rute.join("\n"),
  "titip.indo": `tetap { wadah, satu, dua, isi } = permintaan.query;
tetap k = wadah sama_dengan "larik" ? [] : {};
k[satu] bila_kosong= {};
jika (dua) { k[satu][dua] bila_kosong= {}; }
tetap tempat = dua ? k[satu][dua] : k[satu];
tempat.siapa bila_kosong= isi;
kembalikan [tempat.siapa, {}.siapa];`,
  "ganti.indo": `tetap { nomor, kolom, rincian } = permintaan.query;
tetap daftar = [{ harga: {} }];
tetap tempat = rincian ? (rincian sama_dengan "push" ? daftar : daftar[0])[nomor][kolom] : daftar[nomor];
tempat[rincian atau kolom] = 5000;
kembalikan Larik.from("ab" + {});`,
  ...Object.fromEntries(nama.map((satu, n) => [`${n}.indo`, BIASA[satu]])),
});
const terbit = new Situs({});
let server: ChildProcess;
beforeAll(async () => {
  expect(bangun(proyek.akar)).toMatchObject({ status: 0 });
  const dist = join(proyek.akar, "dist");
  beriPustakaBasisData(dist);
  server = jalankanServer(dist, {});
  terbit.port = await portDari(server);
  await proyek.mulai();
});
afterAll(() => {
  server.kill("SIGKILL");
  proyek.akhiri();
  terbit.akhiri();
});

test.each(nama.map((satu, n) => [satu, n]))("menjawab sama sesudah terbit: %s", async (_, n) => {
  const { status, teks } = await proyek.minta(`/${n}`);
  const tanpaMuatUlang = teks.replace(/<script src="\/__kwg\/muat-ulang.*$/s, "");
  // What one visit leaves behind must not reach the next one.
  await terbit.minta(`/${n}`);
  expect([status, await terbit.minta(`/${n}`)]).toEqual([
    200,
    expect.objectContaining({ status: 200, teks: tanpaMuatUlang }),
  ]);
});

test.each([
  "satu=toString",
  "satu=constructor",
  "satu=constructor&dua=prototype",
  "satu=__proto__",
  "satu=map&wadah=larik",
])("yang dititipkan di %s tidak sampai ke pengunjung berikutnya", async (tempat) => {
  await terbit.minta(`/titip?${tempat}&isi=0811`);
  expect((await terbit.minta(`/titip?${tempat}&isi=0812`)).teks).not.toContain("0811");
  expect((await terbit.minta("/titip?satu=kopi&isi=0813")).teks).toBe('["0813",null]');
});

test("fungsi bahasa tidak dapat diganti untuk pengunjung berikutnya", async () => {
  await terbit.minta("/ganti?nomor=constructor&kolom=from");
  await terbit.minta("/ganti?nomor=constructor&kolom=prototype&rincian=toString");
  await terbit.minta("/ganti?nomor=constructor&kolom=prototype&rincian=push");
  const { teks } = await terbit.minta("/ganti?nomor=0&kolom=harga");
  expect(JSON.parse(teks).join("")).toBe("ab[object Object]");
});
