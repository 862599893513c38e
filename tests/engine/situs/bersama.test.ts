/**
 * The visitors of a built site share the rooms in which its pages run, the language's own objects
 * included. None of them may notice, and neither may who has written the pages.
 */
import type { ChildProcess } from "node:child_process";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { Situs } from "../server/situs.ts";
import { bangun, beriPustakaBasisData, jalankanServer, portDari } from "./dist.ts";

/**
 * Leaves a mark at every object that a page can get hold of, by whatever it reads or calls, and tells
 * which of them have one from before.
 */
const TANDAI = `pakai Kartu dari "kartu.kwg";
asinkron fungsi tandai_semua() {
  js_asli {
    const TANDA = Symbol.for("tanda");
    const LEWATI = /^(wait|waitAsync|set(Timeout|Interval|Immediate)|fetch|__kwg_.*)$/;
    const daftarArgumen = () =>
      [[], ["a"], [{}], [() => "a", 1], [[["a", 1]]], [/a/g, "b"], ["%", "http://a"]];
    const jalur = new Map();
    const kelasDicoba = new Set();
    const akanDicoba = [];
    // What the members of an object give is looked at, too, and so once more for the first of each class.
    const lihat = (nilai, letak, sisa) => {
      if (Object(nilai) !== nilai || jalur.has(nilai)) return;
      jalur.set(nilai, letak);
      const kelas = Object.getPrototypeOf(nilai);
      const pertama = typeof nilai === "object" && !kelasDicoba.has(kelas);
      if (sisa === 2 || (sisa === 1 && pertama)) akanDicoba.push([nilai, letak, sisa - 1]);
      kelasDicoba.add(kelas);
      lihat(kelas, letak + ".__proto__", 0);
      for (const nama of Reflect.ownKeys(nilai).slice(0, 200)) {
        const { value, get, set } = Reflect.getOwnPropertyDescriptor(nilai, nama);
        for (const isi of [value, get, set]) lihat(isi, letak + "." + String(nama), 0);
      }
    };
    const coba = (kerja, letak, sisa) => {
      const terima = (isi) => lihat(isi, letak, sisa);
      try {
        const hasil = kerja();
        terima(hasil);
        if (hasil instanceof Promise) hasil.then(terima, terima);
      } catch (galat) {
        terima(galat);
      }
    };
    const cobaAnggota = (objek, letak, sisa) => {
      for (const argumen of typeof objek === "function" ? daftarArgumen() : []) {
        coba(() => objek(...argumen), letak + "()", sisa);
        coba(() => new objek(...argumen), "new " + letak, sisa);
      }
      for (let asal = objek; asal; asal = Object.getPrototypeOf(asal)) {
        for (const nama of Reflect.ownKeys(asal)) {
          if (LEWATI.test(String(nama))) continue;
          const bagian = letak + "." + String(nama);
          coba(() => objek[nama], bagian, sisa);
          for (const argumen of daftarArgumen()) {
            coba(() => objek[nama](...argumen), bagian + "()", sisa);
          }
        }
      }
    };
    const awal = {
      Math, JSON, Object, Array, String, Number, Boolean, BigInt, Date, RegExp, Error, Map, Set, Promise,
      Symbol, Intl, WeakMap, WeakSet, WeakRef, FinalizationRegistry, Proxy, Reflect, Atomics, WebAssembly,
      ArrayBuffer, SharedArrayBuffer, DataView, Uint8Array, Float64Array, AggregateError, TypeError,
      URIError, parseInt, isNaN, encodeURI, decodeURIComponent, escape, structuredClone, TextEncoder,
      TextDecoder, URL, URLSearchParams, atob, btoa, queueMicrotask, clearTimeout, permintaan, respons,
      basisData, lingkungan, __kwg, Kartu, fetch,
      fungsi: [() => {}, async () => {}, function* () {}, async function* () {}, class {}],
      hasil: [
        (function* () {})(), (async function* () {})(), new Intl.Segmenter().segment("a"),
        new TextDecoder("utf-16le"), "a".matchAll(/a/g), [].values(), new Map([[1, 2]]).keys(),
      ],
      jawaban: await fetch("http://localhost:" + permintaan.query.port),
    };
    for (const [nama, nilai] of Object.entries(awal)) lihat(nilai, nama, 2);
    // Until the promises, too, have brought nothing new.
    for (let sepi = 0; sepi < 3; sepi++) {
      for (const isi of akanDicoba.splice(0)) {
        sepi = 0;
        cobaAnggota(...isi);
      }
      await new Promise((lanjut) => setTimeout(lanjut, 1));
    }
    const bertanda = [];
    for (const [objek, letak] of jalur) {
      const isi = objek instanceof Map ? objek : new Map();
      if (Object.hasOwn(objek, TANDA) || isi.has(TANDA)) bertanda.push(letak);
      Reflect.defineProperty(objek, TANDA, { value: true });
      isi.set(TANDA, true);
    }
    return { bertanda, banyak: jalur.size > 2000 };
  }
}
kembalikan tandai_semua();`;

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
    'kelas Antrean turunan Larik { konstruktor() { induk(); ini.keys = ["a"]; } }\ntetap a = baru Antrean(); a.tambah(5); Antrean.from = () => "sendiri"; kembalikan [a.keys, a.panjang, Antrean.from()];',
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
  alamat:
    'tetap u = baru URL("/b?c=1", "https://toko.id"); u.searchParams.set("d", "2 3"); u.hash = "x";\ntetap p = baru URLSearchParams({ a: 1 }); p.forEach((n, k) => u.searchParams.append(k, n));\nkembalikan [u, [...u.searchParams], objek.dari_entri(p), u instans_dari URL, URL.canParse("x")];',
  "kesalahan dari Node.js":
    'fungsi sebut(f) { coba { f(); } tangkap (g) { kembalikan [g.name, g.message, g.code, g.pesan, json.ke_teks(g), g instans_dari Galat]; } }\nkembalikan [() => baru URL("x"), () => atob("*"), () => structuredClone(() => 1), () => baru TextDecoder("x")].petakan(sebut);',
  "salinan dan pengodean":
    'tetap a = [1]; a.tambah(a); tetap b = structuredClone(a);\nkembalikan [b[1] sama_dengan b, baru TextDecoder().decode(baru TextEncoder().encode("é")), btoa(atob("YQ=="))];',
};

const nama = Object.keys(BIASA);
const rute = ["tandai", "diam", ...nama.keys()].map((n) => `rute.halaman("/${n}", "${n}.indo");`);
const proyek = new Situs({
  "rute.kwg": rute.join("\n"),
  "kartu.kwg": "komponen Kartu(judul):\n<h2>{{ judul }}</h2>",
  "tandai.indo": TANDAI,
  // Whoever sends the name of a built-in member reaches what all have.
  "diam.indo": `tetap k = {}; tetap nama = permintaan.query.nama;
k[nama] bila_kosong= {};
coba { k[nama].siapa bila_kosong= permintaan.query.telepon; } tangkap (g) { kembalikan g.pesan; }
kembalikan k[nama].siapa;`,
  ...Object.fromEntries(nama.map((satu, n) => [`${n}.indo`, BIASA[satu]])),
});
const terbit = new Situs({});
let server: ChildProcess;
/** Another site, whose answer leads to what Node.js has for the network. */
const mitra = createServer((_permintaan, jawaban) => {
  jawaban.setHeader("content-type", "application/x-www-form-urlencoded").end("a=1");
});

beforeAll(async () => {
  await new Promise<void>((lanjut) => mitra.listen(0, "127.0.0.1", lanjut));
  expect(bangun(proyek.akar)).toMatchObject({ status: 0 });
  const dist = join(proyek.akar, "dist");
  beriPustakaBasisData(dist);
  server = jalankanServer(dist, {
    KWG_IZIN_JARINGAN: `localhost:${portMitra()}`,
    KWG_IZIN_JARINGAN_PRIVAT: "1",
  });
  terbit.port = await portDari(server);
  await proyek.mulai();
});
afterAll(() => {
  server.kill("SIGKILL");
  mitra.close();
  proyek.akhiri();
  terbit.akhiri();
});

const portMitra = () => (mitra.address() as AddressInfo).port;

describe("yang dicapai sebuah halaman", () => {
  test("tidak menyimpan tanda bagi pengunjung berikutnya", async () => {
    for (let pengunjung = 0; pengunjung < 3; pengunjung++) {
      const { teks } = await terbit.minta(`/tandai?port=${portMitra()}`);
      expect(JSON.parse(teks)).toEqual({ bertanda: [], banyak: true });
    }
  });

  test("tidak menyimpan nomor telepon di fungsi bawaan", async () => {
    const minta = async (isi: string) => (await terbit.minta(`/diam?${isi}`)).teks;
    expect(await minta("nama=budi&telepon=0811")).toBe("0811");
    const pesan = 'Bawaan Kawung tidak dapat diubah di situs yang terbit: "siapa"';
    expect(await minta("nama=toString&telepon=0812")).toBe(pesan);
    expect(await minta("nama=toString")).toBe(pesan);
  });
});

test.each(nama.map((satu, n) => [satu, n]))("menjawab sama sesudah terbit: %s", async (_, n) => {
  const { status, teks } = await proyek.minta(`/${n}`);
  const tanpaMuatUlang = teks.replace(/<script src="\/__kwg\/muat-ulang.*$/s, "");
  expect([status, await terbit.minta(`/${n}`)]).toEqual([
    200,
    expect.objectContaining({ status: 200, teks: tanpaMuatUlang }),
  ]);
});

test("program yang mengubah bahasa tidak dapat dibangun", () => {
  const situs = new Situs({
    "rute.kwg": 'rute.halaman("/", "a.indo");',
    "a.indo": 'pakai { kapital } dari "teks.indo";\nkembalikan kapital("a");',
    "teks.indo":
      "String.prototype.kapital = fungsi () { kembalikan ini.huruf_besar(); };\nmatematika.acak = 1;\nekspor fungsi kapital(teks) { kembalikan teks.kapital(); }",
  });
  const { status, stderr } = bangun(situs.akar);
  situs.akhiri();
  expect([status, stderr]).toEqual([
    1,
    expect.stringMatching(
      /^✖ .*\nFile : teks\.indo\nPosisi: baris 1.*\nPesan: "String\.prototype\.kapital" .* tulis fungsi sendiri[^+]*\n\n✖ .*\nFile : teks\.indo\nPosisi: baris 2/,
    ),
  ]);
});
