/** What `kwg build` has written, in a folder far from its project, as a server of the internet runs it. */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { penggerakSqlite } from "../../../src/engine/basisdata/sqlite.ts";
import { type Balasan, Situs } from "../server/situs.ts";
import { bangun, beriPustakaBasisData, jalankanServer, KWG, portDari } from "./dist.ts";

/** A busy device starts slowly. */
const MULAI = { timeout: 20_000 };

const proyek = new Situs({
  "rute.kwg": `rute.halaman("/", "halaman/beranda.indo");
rute.halaman("/galat", "halaman/galat.indo");
rute.kirim("/galat", "halaman/galat.indo");
rute.halaman("/macet", "halaman/macet.indo");
rute.halaman("/tunggu", "halaman/tunggu.indo");
rute.halaman("/jangkau", "halaman/jangkau.indo");
rute.halaman("/titip", "halaman/titip.indo");
rute.halaman("/pesan", "halaman/pesan.indo");
rute.halaman("/sesi", "halaman/sesi.indo");
rute.kirim("/sesi", "halaman/sesi.indo");`,
  "halaman/beranda.indo": `pakai Kartu dari "komponen/kartu.kwg";
pakai { rupiah } dari "bawaan:angka";
pakai { salam } dari "pustaka/salam.indo";
klien {
  dokumen.title = "klien";
}
kembalikan html { <html><body>{{ Kartu(judul: salam() + rupiah(5000) + lingkungan.ambil("KOTA")) }}</body></html> };`,
  "halaman/galat.indo": '\nkonsol.catat("dicetak");\ntetap a = kosong;\na.b();',
  // Holds its thread for ever, and takes no processor time from anybody.
  "halaman/macet.indo":
    'konsol.catat("mulai");\njs_asli {\n  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0);\n}',
  "halaman/jangkau.indo": `asinkron fungsi coba_semua() {
  js_asli {
    const kode = "return typeof process + typeof globalThis.process";
    const buat = (contoh) => Object.getPrototypeOf(contoh).constructor(kode);
    const cara = [
      () => import("node:fs"),
      () => import("data:text/javascript,export default typeof process"),
      () => buat(() => {})(),
      () => buat(async () => {})(),
      () => buat(function* () {})().next().value,
      () => buat(async function* () {})().next(),
      () => new (class {}.constructor)(kode)(),
      () => URL.constructor(kode)(),
      () => [typeof process, typeof require, typeof globalThis, typeof this, typeof eval].find((t) => t !== "undefined") || Promise.reject(),
      () => fetch("http://127.0.0.1:1/"),
    ];
    const lolos = [];
    for (const satu of cara) await (async () => satu())().then((n) => lolos.push(satu + " " + n), () => {});
    return lolos;
  }
}
kembalikan coba_semua();`,
  "halaman/tunggu.indo": `ubah jumlah = 0;
kembalikan baru Janji(selesai => {
  tetap id = setInterval(() => { jumlah += 1; jika (jumlah > 2) { clearInterval(id); selesai(jumlah); } }, 1);
});`,
  // Goes on without waiting for what it has begun, and which fails.
  "halaman/titip.indo": `tetap { jeda, ditangkap } = permintaan.query;
tetap tidur = ms => baru Janji(selesai => setTimeout(selesai, ms));
asinkron fungsi simpan() {
  jika (jeda) { tunggu tidur(5); }
  lempar baru Galat("tidak tersimpan");
}
asinkron fungsi isi() {
  tetap janji = simpan();
  jika (ditangkap) { tunggu tidur(20); coba { tunggu janji; } tangkap (g) { } }
  kembalikan "Terima kasih";
}
kembalikan isi();`,
  "halaman/pesan.indo": `konsol.catat("mulai");
kembalikan baru Janji(selesai => { setTimeout(() => selesai("dipesan"), 300); });`,
  "halaman/sesi.indo": `jika (permintaan.metode sama_dengan "POST") { respons.simpanSesi({ a: 1 }); }
kembalikan respons.json([permintaan.sesi, respons.tokenCsrf().panjang > 40]);`,
  "komponen/kartu.kwg": "komponen Kartu(judul):\n<h2>{{ judul }}</h2>",
  "pustaka/salam.indo": 'ekspor fungsi salam() { kembalikan "Halo "; }',
  "gaya.css": "p { }",
  "gambar/a.png": "\u0000png",
  ".env": "KOTA=Solo",
  ".env.local": "KUNCI=rahasia",
  "data/utama.sqlite": "basis data",
  ".git/config": "",
});
/** Where the built site is moved to. */
const tujuan = new Situs({});
let server: ChildProcess;
let log = "";
/** Visitors of a page that never ends, more than there are rooms at the start. */
const tahan = () => Array.from({ length: 3 }, () => tujuan.minta("/macet"));
/** They wait while other tests go on. */
let tertahan: Promise<Balasan>[] | undefined;

beforeAll(async () => {
  for (const [nama, asal] of Object.entries({
    "tautan.css": join(proyek.akar, ".env.local"),
    "gambar/tautan-atas": "..",
    "gambar/tautan-luar": "/",
    "gambar/tautan.css": "tautan.css",
  })) {
    symlinkSync(asal, join(proyek.akar, nama));
  }
  expect(bangun(proyek.akar)).toMatchObject({ status: 0, stdout: "✓ dist/ dibangun: 10 rute.\n" });
  tujuan.tulis("statis/gambar/dihapus.png", "");
  cpSync(join(proyek.akar, "dist"), tujuan.akar, { recursive: true });
  server = jalankanServer(tujuan.akar, {});
  server.stderr?.on("data", (potongan) => (log += potongan));
  tujuan.port = await portDari(server);
});
afterAll(() => {
  server.kill("SIGKILL");
  proyek.akhiri();
  tujuan.akhiri();
});

const isi = async (jalur: string) => JSON.parse((await tujuan.minta(jalur)).teks);

test("yang dibutuhkan ikut, rahasia dan basis data tidak", () => {
  const semua = readdirSync(tujuan.akar, { recursive: true, encoding: "utf8" });
  expect(semua).toContain(join("statis", "gambar", "a.png"));
  expect(semua.filter((nama) => /env\.local|tautan|sqlite|git|\.indo$|\.kwg$/.test(nama))).toEqual(
    [],
  );
});

test("foto yang sudah dihapus dari proyek tidak dibagikan lagi", async () => {
  expect((await tujuan.minta("/gambar/a.png")).status).toBe(200);
  expect((await tujuan.minta("/gambar/dihapus.png")).status).toBe(404);
});

test("halaman dengan komponen, pustaka, variabel, skrip klien, dan berkas", async () => {
  const { status, teks, header } = await tujuan.minta("/", { header: { host: "toko.id" } });
  expect([status, header["content-type"]]).toEqual([200, "text/html; charset=utf-8"]);
  expect(teks).toContain("<h2>Halo Rp5.000Solo</h2><script defer src=");
  const skrip = await tujuan.minta(/\/__kwg\/klien\/\w+\.js/.exec(teks)?.[0] ?? "");
  expect(skrip.teks).toContain('title = "klien"');
  expect(skrip.header["cache-control"]).toContain("immutable");
  expect((await tujuan.minta("/gaya.css")).teks).toBe("p { }");
  for (const jalur of ["/.env", "/server.js", "/manifest.json", "/statis/gaya.css", "/../.env"]) {
    expect((await tujuan.minta(jalur)).status).toBe(404);
  }
});

test("pengunjung melihat bahwa halamannya gagal, log melihat sebabnya", async () => {
  expect(await tujuan.minta("/galat")).toMatchObject({
    status: 500,
    teks: expect.stringMatching(/<h1>Halaman ini gagal<\/h1>\n<a href="\/">Ke halaman depan<\/a>/),
  });
  // The link would take from him what he has typed.
  const formulir = await tujuan.minta("/galat", { metode: "POST" });
  expect(formulir.teks).toContain("Ketuk tombol kembali di browser");
  await expect
    .poll(() => log)
    .toMatch(/GET \/galat\n✖ .*\nFile : halaman\/galat\.indo\nPosisi: baris 4\n/);
});

test("halaman gagal dengan yang tidak ditunggunya, dan hanya halaman itu", async () => {
  await proyek.mulai();
  for (const situs of [tujuan, proyek]) {
    const jalur = ["/titip", "/titip?jeda=1", "/titip?jeda=1&ditangkap=1", "/tunggu"];
    const semua = await Promise.all(jalur.map((satu) => situs.minta(satu)));
    expect(semua.map(({ status }) => status)).toEqual([500, 500, 200, 200]);
  }
});

describe("ruang yang dipakai bersama", () => {
  test("melayani banyak halaman yang menunggu sekaligus", async () => {
    const semua = Array.from({ length: 20 }, () => isi("/tunggu"));
    expect(await Promise.all(semua)).toEqual(Array(20).fill(3));
  });

  test("halaman yang menahan ruangnya tidak menahan pengunjung lain", async () => {
    const selesai = vi.fn();
    tertahan = tahan();
    for (const satu of tertahan) void satu.then(selesai);
    const lain = ["/", "/tunggu"].flatMap((jalur) => Array(20).fill(jalur));
    const bersamaan = await Promise.all(lain.map((jalur) => tujuan.minta(jalur)));
    for (const { status } of bersamaan) expect(status).toBe(200);
    expect(selesai).not.toHaveBeenCalled();
  });
});

test("program tidak mencapai berkas, proses, atau jaringan, juga dengan js_asli", async () => {
  expect(await isi("/jangkau")).toEqual([]);
  expect(JSON.parse((await proyek.minta("/jangkau")).teks)).toEqual([]);
});

test("di belakang proxy yang menyebut alamatnya sendiri: log menyebut sebabnya satu kali", async () => {
  const kirim = (header: Record<string, string>) =>
    tujuan.minta("/sesi", { metode: "POST", header: { host: "127.0.0.1:3000", ...header } });
  const sebab = /Formulir dari toko\.id ditolak.* proxy_set_header Host \$http_host;/g;
  expect((await kirim({ origin: "https://jahat.id", "sec-fetch-site": "cross-site" })).status).toBe(
    403,
  );
  for (let i = 0; i < 3; i++) {
    expect((await kirim({ origin: "http://toko.id" })).status).toBe(403);
  }
  await expect.poll(() => log).toMatch(sebab);
  expect([log.match(sebab)?.length, log.includes("jahat.id")]).toEqual([1, false]);
});

test.each<[string, Record<string, string>, boolean]>([
  ["HTTPS, yang disebut proxy", { "x-forwarded-proto": "https" }, true],
  ["HTTPS, yang tidak disebut proxy", { "sec-fetch-site": "same-origin" }, true],
  ["HTTP, dan proxy menyebut localhost", { host: "localhost:3000" }, false],
])("kuki sesi sampai lewat %s", async (_nama, header, aman) => {
  const kuki = (await tujuan.minta("/sesi", { metode: "POST", header })).header["set-cookie"];
  expect([kuki?.length, kuki?.[0].endsWith("; Secure")]).toEqual([1, aman]);
});

test("di belakang proxy: alamat pengunjung menentukan asal dan kuki", async () => {
  const header = {
    host: "127.0.0.1:9",
    "x-forwarded-host": "toko.id",
    "x-forwarded-proto": "https",
  };
  const kirim = (origin: string) =>
    tujuan.minta("/sesi", { metode: "POST", header: { ...header, origin } });
  expect((await kirim("https://jahat.id")).status).toBe(403);
  const { status, header: balasan } = await kirim("https://toko.id");
  expect([status, String(balasan["set-cookie"])]).toEqual([
    200,
    expect.stringContaining("; Secure"),
  ]);
  const cookie = String(balasan["set-cookie"]).split(";")[0];
  expect((await tujuan.minta("/sesi", { header: { ...header, cookie } })).teks).toBe(
    '[{"a":1},true]',
  );
});

describe("situs dengan basis data", () => {
  const situs = new Situs({
    "rute.kwg": `rute.halaman("/", "a.indo");
rute.kirim("/", "a.indo");
rute.halaman("/tulis", "tulis.indo");
rute.halaman("/tahan", "tahan.indo");
rute.halaman("/gagal", "gagal.indo");
rute.halaman("/simpan", "simpan.indo");
rute.halaman("/harga", "harga.indo");`,
    "harga.indo":
      'kembalikan basisData.buka("utama").jalankan("INSERT INTO harga VALUES (?)", [permintaan.query.harga]);',
    "simpan.indo": `pakai { simpan } dari "pustaka/data.indo";
asinkron fungsi isi() { kembalikan tunggu simpan(angka.urai_desimal(permintaan.query.berat)); }
kembalikan isi();`,
    "pustaka/data.indo": `ekspor asinkron fungsi simpan(berat) {
  tetap data = basisData.buka("utama");
  tunggu data.tanya("SELECT 1");
  tunggu data.jalankan("INSERT INTO tidak_ada VALUES (?)", [berat]);
}`,
    "gagal.indo": `tetap data = basisData.buka("utama");
untuk (ubah i = 0; i < 20; i++) { data.jalankan("INSERT INTO tamu VALUES ('gagal')"); }
lempar baru Galat("habis");`,
    "tulis.indo": `asinkron fungsi isi() {
  tetap data = basisData.buka("utama");
  tunggu baru Janji(selesai => setTimeout(selesai, 100));
  tunggu data.jalankan("INSERT INTO tamu VALUES (?)", [permintaan.query.nomor]);
  kembalikan tunggu data.tanya("SELECT count(*) AS jumlah FROM tamu WHERE nomor = ?", [permintaan.query.nomor]);
}
kembalikan isi();`,
    "tahan.indo":
      "js_asli {\n  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300);\n}",
    "a.indo": `asinkron fungsi isi() {
  tetap data = basisData.buka("utama");
  jika (permintaan.metode sama_dengan "POST") { data.jalankan("INSERT INTO tamu VALUES (9007199254740993)"); }
  kembalikan tunggu data.tanya("SELECT nomor, 0.1 AS pecahan FROM tamu");
}
kembalikan isi();`,
    "migrasi/1.sql": "CREATE TABLE tamu (nomor); CREATE TABLE harga (harga INTEGER);",
  });
  const dist = join(situs.akar, "dist");
  let keluaran = "";
  beforeAll(() => {
    keluaran = bangun(situs.akar).stdout;
  });
  afterAll(() => situs.akhiri());

  test("menyebut yang dibutuhkannya, dan tidak mulai tanpa itu", () => {
    expect(keluaran).toContain("Node.js 22.16 atau lebih baru, karena situsnya memakai basis data");
    expect(JSON.parse(readFileSync(join(dist, "package.json"), "utf8")).engines).toEqual({
      node: ">=22.16",
    });
    const lama = "data:text/javascript,delete process.getBuiltinModule";
    expect(
      spawnSync(process.execPath, ["--import", lama, "server.js"], { cwd: dist, encoding: "utf8" }),
    ).toMatchObject({
      status: 1,
      stderr: `Situs ini membutuhkan Node.js 22.16 atau lebih baru; di sini ada versi ${process.versions.node}.\n`,
    });
    const tanpaPustaka = new URL("../../bantuan/tanpa-pustaka.mjs", import.meta.url);
    const hasil = spawnSync(process.execPath, [`--import=${tanpaPustaka}`, "server.js"], {
      cwd: dist,
      encoding: "utf8",
    });
    expect(hasil).toMatchObject({
      status: 1,
      stdout: "",
      stderr: expect.stringMatching(/^Basis data membutuhkan Node\.js [^\n]*\n$/),
    });
  });

  test("melayani dengan pustaka yang ada di perangkatnya", async () => {
    beriPustakaBasisData(dist);
    const proses = jalankanServer(dist);
    onTestFinished(() => void proses.kill());
    situs.port = await portDari(proses);
    const baris = { nomor: "9007199254740993", pecahan: 0.1 };
    const buka = async (metode?: string) => JSON.parse((await situs.minta("/", { metode })).teks);
    // A query that is known to be quick runs in another place, and still finds what was written before it.
    expect([await buka(), await buka()]).toEqual([[], []]);
    expect([await buka("POST"), await buka()]).toEqual([[baris], [baris]]);
    expect(await buka("POST")).toEqual([baris, baris]);
    // Pages that wait in a held room go on elsewhere, and what they write is written once.
    const semua = Array.from({ length: 12 }, (_, nomor) => situs.minta(`/tulis?nomor=a${nomor}`));
    const tertahan = Array.from({ length: 4 }, () => situs.minta("/tahan"));
    for (const { teks } of await Promise.all(semua))
      expect(JSON.parse(teks)).toEqual([{ jumlah: 1 }]);
    await Promise.all(tertahan);
    expect(await buka()).toHaveLength(14);
    // Of a page that has failed nothing is written later.
    const lain = penggerakSqlite().buka(join(dist, "data", "utama.sqlite"));
    lain.jalankan("BEGIN IMMEDIATE");
    expect(await situs.minta("/gagal")).toMatchObject({ status: 500 });
    lain.jalankan("COMMIT");
    lain.tutup();
    expect((await situs.minta("/tulis?nomor=b")).status).toBe(200);
    expect(await buka()).toHaveLength(15);
    let log = "";
    proses.stderr?.on("data", (potongan) => (log += potongan));
    expect(await situs.minta("/simpan?berat=3.250")).toMatchObject({
      status: 400,
      teks: expect.stringContaining("Tulis 3,25 atau 3250"),
    });
    // How to write it is for the visitor, and what the program could do for the site's author.
    const harga = await situs.minta("/harga?harga=75rb");
    expect([harga.status, harga.teks]).toEqual([
      400,
      expect.stringContaining("Tulis angkanya saja"),
    ]);
    expect(harga.teks).not.toContain("Kolom");
    expect((await situs.minta("/simpan?berat=3.25")).status).toBe(500);
    await expect
      .poll(() => log)
      .toMatch(/GET \/simpan\n✖ .*\nFile : pustaka\/data\.indo\nPosisi: baris 4\n/);
    expect(log).toContain("Tulis 3,25 atau 3250");
    expect(log).toMatch(/"75rb" bukan angka.*\n.*Kolom "harga" akan menghitungnya sebagai 75\./);
  });
});

test("server yang portnya sudah dipakai tidak mengubah basis data situs yang berjalan", async () => {
  const situs = new Situs({
    "rute.kwg": 'rute.halaman("/", "a.indo");',
    "a.indo": 'kembalikan basisData.buka("utama").tanya("SELECT nama FROM tamu");',
    "migrasi/1.sql": "CREATE TABLE tamu (nama);",
  });
  onTestFinished(() => situs.akhiri());
  expect(bangun(situs.akar).status).toBe(0);
  const dist = join(situs.akar, "dist");
  beriPustakaBasisData(dist);
  const proses = jalankanServer(dist);
  onTestFinished(() => void proses.kill());
  situs.port = await portDari(proses);
  situs.tulis("dist/migrasi/2.sql", "ALTER TABLE tamu RENAME TO pelanggan;");
  const env = { ...process.env, PORT: String(situs.port), HOST: "127.0.0.1" };
  expect(
    spawnSync(process.execPath, ["server.js"], { cwd: dist, env, encoding: "utf8" }),
  ).toMatchObject({ status: 1, stderr: expect.stringContaining("sedang dipakai") });
  expect(await situs.minta("/")).toMatchObject({ status: 200, teks: "[]" });
});

test("halaman yang menahan ruangnya berakhir dengannya", async () => {
  for (const { status } of await Promise.all(tertahan ?? tahan())) expect(status).toBe(500);
  expect((await tujuan.minta("/")).status).toBe(200);
  await expect.poll(() => log).toContain("tidak berhenti menghitung");
});

describe.each<[string, string[], () => string, NodeJS.Signals]>([
  ["node server.js", ["server.js"], () => tujuan.akar, "SIGTERM"],
  ["kwg preview", [KWG, "preview", "--port=0"], () => proyek.akar, "SIGINT"],
  ["kwg run", [KWG, "run", "--port=0"], () => proyek.akar, "SIGHUP"],
])("%s yang disuruh berakhir", (_nama, perintah, folder, sinyal) => {
  async function mulaiDanBuka(jalur: string) {
    const env = { ...process.env, PORT: "0", HOST: "127.0.0.1" };
    const proses = spawn(process.execPath, perintah, { cwd: folder(), env });
    onTestFinished(() => void proses.kill("SIGKILL"));
    const berakhir = once(proses, "exit");
    const situs = new Situs({});
    onTestFinished(() => situs.akhiri());
    let keluar = "";
    proses.stdout.on("data", (potongan) => (keluar += potongan));
    await expect.poll(() => keluar, MULAI).toMatch(/localhost:\d+\/\n/);
    situs.port = Number(/localhost:(\d+)/.exec(keluar)?.[1]);
    const jawaban = situs.minta(jalur).catch(() => null);
    await expect.poll(() => keluar, MULAI).toContain("mulai");
    // The terminal tells it, and so does the shell.
    for (let i = 0; i < 2; i++) proses.kill(sinyal);
    return { proses, berakhir, situs, jawaban };
  }

  test("menyelesaikan yang berjalan", async () => {
    const { berakhir, jawaban } = await mulaiDanBuka("/pesan");
    expect(await jawaban).toMatchObject({ status: 200, teks: expect.stringContaining("dipesan") });
    expect(await berakhir).toEqual(sinyal === "SIGHUP" ? [null, sinyal] : [0, null]);
  });

  test("tidak menerima siapa pun lagi, dan berakhir seketika bila disuruh sekali lagi", async () => {
    const { proses, berakhir, situs } = await mulaiDanBuka("/macet");
    const buka = () =>
      situs.minta("/gaya.css").then(
        ({ status }) => status,
        () => "ditolak",
      );
    await expect.poll(buka, MULAI).toBe("ditolak");
    await new Promise((lanjut) => setTimeout(lanjut, 150));
    proses.kill("SIGTERM");
    expect(await berakhir).toEqual([null, "SIGTERM"]);
  });
});

test("membangun lagi tidak menyentuh data situs yang berjalan di dist/", () => {
  const dist = (rel: string) => join(proyek.akar, "dist", rel);
  mkdirSync(dist("data"), { recursive: true });
  writeFileSync(dist("data/utama.sqlite"), "tamu");
  writeFileSync(dist(".env.local"), "KUNCI=1");
  const rute = readFileSync(join(proyek.akar, "rute.kwg"), "utf8");
  onTestFinished(() => proyek.tulis("rute.kwg", rute));
  proyek.tulis("rute.kwg", 'rute.halaman("/", "halaman/beranda.indo");');
  expect(bangun(proyek.akar).stdout).toContain("Jangan menyalin dist/data ke server");
  expect(readFileSync(dist("data/utama.sqlite"), "utf8")).toBe("tamu");
  expect([existsSync(dist(".env.local")), existsSync(dist("program/halaman/ubah.json"))]).toEqual([
    true,
    false,
  ]);
});
