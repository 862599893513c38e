/** `kwg run` over real connections: what visitors get, and what nobody gets. */
import { once } from "node:events";
import { mkdirSync, symlinkSync, utimesSync } from "node:fs";
import { get, type IncomingMessage } from "node:http";
import { connect } from "node:net";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { Peramban } from "./peramban.ts";
import { type Permintaan, Situs } from "./situs.ts";

const situs = new Situs({
  "rute.kwg": `rute.halaman("/", "halaman/beranda.indo");
rute.halaman("/kopi/:id", "halaman/kopi.indo");
rute.halaman("/data", "halaman/data.indo");
rute.halaman("/galat", "halaman/galat.indo");
rute.halaman("/keranjang", "halaman/keranjang.indo");
rute.kirim("/keranjang", "halaman/keranjang.indo");
rute.kirim("/cermin/:cara", "halaman/cermin.indo");
rute.kirim("/kirim", "halaman/kirim.indo");
rute.halaman("/teks", "gaya.css");
rute.halaman("/mutlak", "/halaman/beranda.indo");`,
  "halaman/kirim.indo": 'kembalikan respons.alihkan("/");',
  "halaman/beranda.indo": `klien {
}
kembalikan html { <html><body><p>{{ permintaan.query.q }}</p></BODY></html> };`,
  "halaman/kopi.indo": "kembalikan html { <p>{{ permintaan.params.id }}</p> };",
  "halaman/data.indo": `respons.kuki("a", 1);
kembalikan { header: permintaan.ambilHeader("X-Uji"), kuki: permintaan.kuki.b, tag: permintaan.queryDaftar.tag };`,
  "halaman/galat.indo": "\ntetap a = kosong;\na.b();",
  "halaman/cermin.indo": `asinkron fungsi baca() {
  tetap isi = tunggu permintaan[permintaan.params.cara]();
  kembalikan respons.json(permintaan.params.cara sama_dengan "bita" ? Array.from(isi) : isi);
}
kembalikan baca();`,
  "halaman/keranjang.indo": `fungsi isi() {
  jika (permintaan.metode sama_dengan "GET") {
    kembalikan respons.teks(respons.tokenCsrf() + " " + JSON.stringify(permintaan.sesi));
  }
  tetap ditolak = respons.wajibCsrf();
  jika (ditolak) { kembalikan ditolak; }
  jika (permintaan.query.keluar) { respons.hapusSesi(); } melainkan {
    respons.simpanSesi({ jumlah: (permintaan.sesi?.jumlah bila_kosong 0) + 1 });
  }
  kembalikan respons.alihkan("/keranjang");
}
kembalikan isi();`,
  "gaya.css": "p { }",
  ".env.local": "RAHASIA=1",
  ".git/gaya.css": "",
  "data/peta.svg": "",
  "node_modules/x/x.js": "",
  "dist/x.js": "",
  "kredensial.json": "{}",
});

beforeAll(async () => {
  symlinkSync(join(situs.akar, ".env.local"), join(situs.akar, "tautan.css"));
  await situs.mulai();
});
afterAll(() => situs.akhiri());

describe("halaman dan berkas", () => {
  const HTML = "text/html; charset=utf-8";
  test.each<[string, Permintaan, number, string, string | undefined]>([
    ["/?q=%3Cb%3E", {}, 200, "<p>&lt;b&gt;</p>", HTML],
    ["/kopi/gayo%20", {}, 200, "<p>gayo </p>", HTML],
    [
      "/data?tag=1&tag=2",
      { header: { "x-uji": "é", cookie: "b=%20; b=2" } },
      200,
      '"kuki":" "',
      "application/json; charset=utf-8",
    ],
    ["/gaya.css", {}, 200, "p { }", "text/css; charset=utf-8"],
    ["/galat", {}, 500, "✖ Kesalahan eksekusi\nFile : halaman/galat.indo\nPosisi: baris 3", HTML],
    ["/", { metode: "HEAD" }, 200, "", HTML],
    ["/", { metode: "OPTIONS" }, 204, "", undefined],
    ["/", { metode: "POST" }, 405, '<a href="/">Ke halaman depan</a>', HTML],
    ["/gaya.css", { metode: "PUT" }, 405, "<p>405</p>", HTML],
    ["/teks", {}, 500, "harus berkas .indo", HTML],
    ["/mutlak", {}, 500, "harus ditulis dari folder rute.kwg", HTML],
    ["/%zz", {}, 404, "<h1>Halaman tidak ditemukan</h1>", HTML],
    ["/kontak", {}, 404, 'rute.halaman("/kontak", "halaman/kontak.indo");', HTML],
    ["/kopi/%zz", {}, 400, "<p>400</p>", HTML],
  ])("%s %j: %i", async (jalur, permintaan, status, isi, jenis) => {
    const balasan = await situs.minta(jalur, permintaan);
    expect(balasan).toMatchObject({ status, teks: expect.stringContaining(isi) });
    expect(balasan.header["content-type"]).toBe(jenis);
    expect(balasan.header).toMatchObject({
      "content-security-policy": expect.stringMatching(/^default-src 'self'; .*form-action 'self'/),
      "x-content-type-options": "nosniff",
    });
  });

  test("skrip klien dimuat dari alamat yang disebut halamannya", async () => {
    // This letter gets longer when it is made small.
    const { teks } = await situs.minta("/?q=%C4%B0");
    expect(teks).toMatch(/<p>İ<\/p><script.*<\/script><\/BODY>/);
    const [alamat] = /\/__kwg\/klien\/\w+\.js/.exec(teks) ?? [];
    expect(await situs.minta(alamat ?? "")).toMatchObject({
      status: 200,
      teks: expect.stringContaining("function dengarkan("),
    });
  });

  test.each([
    ["bytes=0-1", 206, "p "],
    ["bytes=2-", 206, "{ }"],
    ["bytes=-1", 206, "}"],
    ["bytes=4-99", 206, "}"],
    ["bytes=9-", 200, "p { }"],
    ["bytes=0-0,2-2", 200, "p { }"],
  ])("bagian berkas %s: %i %s", async (range, status, teks) => {
    const balasan = await situs.minta("/gaya.css", { header: { range } });
    expect([balasan.status, balasan.teks]).toEqual([status, teks]);
  });

  describe("berkas yang sudah dimiliki peramban", () => {
    let tanda = "";
    beforeAll(async () => {
      tanda = String((await situs.minta("/gaya.css")).header.etag);
      // As a copy or a build makes it anew.
      situs.tulis("gaya.css", "p { }");
      utimesSync(join(situs.akar, "gaya.css"), 1, 1);
    });

    test.each<[Record<string, string>, number, string]>([
      [{ "if-none-match": "TANDA" }, 304, ""],
      [{ "if-none-match": '"lain", W/TANDA' }, 304, ""],
      [{ "if-none-match": "*" }, 304, ""],
      [{ "if-none-match": '"lain"' }, 200, "p { }"],
      [{ range: "bytes=0-0", "if-range": "TANDA" }, 206, "p"],
      [{ range: "bytes=0-0", "if-range": "W/TANDA" }, 200, "p { }"],
      [{ range: "bytes=0-0", "if-range": '"lain"' }, 200, "p { }"],
    ])("%j: %i %s", async (tertulis, status, teks) => {
      const header = Object.fromEntries(
        Object.entries(tertulis).map(([nama, nilai]) => [nama, nilai.replace("TANDA", tanda)]),
      );
      const balasan = await situs.minta("/gaya.css", { header });
      expect([balasan.status, balasan.teks]).toEqual([status, teks]);
    });

    test("dikirim lagi bila isinya lain, walaupun ukuran dan waktunya sama", async () => {
      situs.tulis("gaya.css", "b { }");
      utimesSync(join(situs.akar, "gaya.css"), 1, 1);
      const balasan = await situs.minta("/gaya.css", { header: { "if-none-match": tanda } });
      situs.tulis("gaya.css", "p { }");
      expect([balasan.status, balasan.teks]).toEqual([200, "b { }"]);
    });
  });
});

test.each([
  "/.env.local",
  "/%2eenv.local",
  "/.git/gaya.css",
  "/data/peta.svg",
  "/DATA/peta.svg",
  "/node_modules/x/x.js",
  "/dist/x.js",
  "/kredensial.json",
  "/rute.kwg",
  "/halaman/beranda.indo",
  "/../gaya.css",
  "/halaman/../.git/gaya.css",
  "/halaman/%2e%2e/gaya.css",
  "/halaman/..%2fgaya.css",
  "/halaman\\..\\gaya.css",
  "/halaman%5c..%5cgaya.css",
  "//gaya.css",
  "/gaya.css%00.png",
  "/tautan.css",
  "/halaman",
])("%s tidak dibagikan", async (jalur) => {
  expect((await situs.minta(jalur)).status).toBe(404);
});

const PORT_LAIN = "1";
test.each<[Record<string, string>, number, string?]>([
  [{ host: "127.0.0.1:PORT" }, 200],
  [{ host: "[::1]:PORT" }, 200],
  [{ host: "192.168.1.5:PORT" }, 200],
  [{ host: "jahat.id:PORT" }, 403],
  [{ host: "localhost.jahat.id:PORT" }, 403],
  [{ host: "127.0.0.1.jahat.id:PORT" }, 403],
  [{ host: `localhost:${PORT_LAIN}` }, 403],
  [{ host: "localhost" }, 403],
  [{ origin: "http://jahat.id" }, 200],
  [{ origin: "http://localhost:PORT" }, 303, "POST"],
  [{ origin: "http://jahat.id" }, 403, "POST"],
  [{ origin: "null" }, 403, "POST"],
  [{ origin: `http://localhost:${PORT_LAIN}` }, 403, "POST"],
  [{ "sec-fetch-site": "cross-site" }, 403, "POST"],
  [{ "sec-fetch-site": "same-site" }, 403, "POST"],
])("permintaan dengan %j dijawab %i", async (header, status, metode = "GET") => {
  const nyata = Object.entries(header).map(([k, v]) => [k, v.replace("PORT", String(situs.port))]);
  const jalur = metode === "GET" ? "/gaya.css" : "/kirim";
  const balasan = await situs.minta(jalur, { metode, header: Object.fromEntries(nyata) });
  expect(balasan.status).toBe(status);
});

test.each<[string, string, number, string, string | Buffer]>([
  ["teks", "text/plain", 200, '"é"', "é"],
  ["teks", "text/plain; charset=latin1", 415, "diterima: latin1", "e"],
  ["teks", "text/plain", 400, "bukan teks UTF-8", Buffer.from([0xff])],
  ["json", "application/json", 400, "bukan JSON yang sah", Buffer.from("{")],
  ["bita", "image/png", 200, "[0,255]", Buffer.from([0, 0xff])],
  ["json", "application/json", 200, '{"a":1}', '{"a":1}'],
  ["json", "application/json", 400, "JSON", ""],
  ["json", "text/plain", 415, "Tipe konten harus application/json", "{}"],
  ["form", "application/x-www-form-urlencoded", 200, '{"a":"1 2"}', "a=1+2&a=3"],
  ["formDaftar", "application/x-www-form-urlencoded", 200, '{"a":["1","3"]}', "a=1&a=3"],
  ["form", "multipart/form-data", 415, "Tipe konten harus", ""],
  ["teks", "text/plain", 200, "aaa", "a".repeat(262_144)],
  ["teks", "text/plain", 413, "256 KB", "a".repeat(262_145)],
])("%s() dari %s: %i %s", async (cara, tipe, status, isi, badan) => {
  const header = { "content-type": tipe };
  const balasan = await situs.minta(`/cermin/${cara}`, { metode: "POST", header, badan });
  expect(balasan).toMatchObject({ status, teks: expect.stringContaining(isi) });
});

describe("sesi", () => {
  function peramban() {
    const satu = new Peramban();
    return async (jalur: string, badan?: string) => {
      const { status, header, teks } = await satu.buka(situs, jalur, badan);
      const [token, sesi] = teks.split(" ");
      const kuki = header["set-cookie"]?.find((kuki) => /^kwg_sesi_\d+=/.test(kuki));
      return { status, kuki, cookie: satu.cookie, token, sesi };
    };
  }

  test("data milik satu pengunjung", async () => {
    const [buka, bukaLain] = [peramban(), peramban()];
    const awal = await buka("/keranjang");
    expect(awal.kuki).toMatch(
      /^kwg_sesi_\d+=[\da-f-]{36}; Path=\/; Max-Age=\d{8}; SameSite=Lax; HttpOnly; Secure$/,
    );
    expect(awal.sesi).toBe("undefined");
    const kirim = `_csrf=${awal.token}`;
    expect((await buka("/keranjang", kirim)).status).toBe(303);
    const kini = await buka("/keranjang");
    expect(kini.sesi).toBe('{"jumlah":1}');
    // Two products, and one that is tapped twice, before the first is answered.
    const ketukan = ["kopi", "teh", "teh"].map((barang) => `_csrf=${kini.token}&barang=${barang}`);
    await Promise.all(ketukan.map((badan) => buka("/keranjang", badan)));
    expect((await buka("/keranjang")).sesi).toBe('{"jumlah":3}');
    // A form that was open before still counts.
    expect((await buka("/keranjang", `_csrf=${awal.token}`)).status).toBe(303);
    expect((await bukaLain("/keranjang")).sesi).toBe("undefined");
    await buka("/keranjang?keluar=1", `_csrf=${kini.token}`);
    expect((await buka("/keranjang")).sesi).toBe("undefined");
    expect((await buka("/keranjang", `_csrf=${kini.token}`)).status).toBe(303);
  });

  test("halaman yang membacanya tidak tersimpan di peramban", async () => {
    const simpan = async (jalur: string) => (await situs.minta(jalur)).header["cache-control"];
    expect([await simpan("/keranjang"), await simpan("/")]).toEqual(["no-store", undefined]);
  });

  test("formulir tanpa token pengunjungnya ditolak", async () => {
    const [buka, bukaLain] = [peramban(), peramban()];
    const { token: asing } = await bukaLain("/keranjang");
    const { token } = await buka("/keranjang");
    expect((await buka("/keranjang", "a=1")).status).toBe(403);
    expect((await buka("/keranjang", `_csrf=${token}`)).status).toBe(303);
    expect((await buka("/keranjang", `_csrf=${asing}`)).status).toBe(403);
  });
});

test("rute.kwg yang rusak menjadi jawabannya, sampai diperbaiki", async () => {
  const proyek = new Situs({ "rute.kwg": 'rute.halaman("/", "a.indo"', "a.indo": "kembalikan 1;" });
  await proyek.mulai();
  try {
    expect(await proyek.minta("/")).toMatchObject({
      status: 500,
      teks: expect.stringContaining("✖ Kesalahan parser\nFile : rute.kwg\nPosisi: baris 1"),
    });
    proyek.tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
    expect((await proyek.minta("/?sandi=rahasia")).teks).toBe("1");
    expect(proyek.cetakan.join("\n")).toMatch(/GET \/ 500 · \d+ ms.*GET \/ 200 · \d+ ms$/s);
  } finally {
    proyek.akhiri();
  }
});

test("berkas yang disimpan dikabarkan ke halaman yang terbuka, juga di folder baru", async () => {
  const keadaan = /data-keadaan="(\d+)"/.exec((await situs.minta("/")).teks)?.[1];
  const alamat = {
    port: situs.port,
    path: "/__kwg/perubahan",
    headers: { host: `localhost:${situs.port}` },
  };
  const aliran = await new Promise<IncomingMessage>((lanjut) => get(alamat, lanjut));
  const kabar = aliran[Symbol.asyncIterator]();
  const berikut = async () => String((await kabar.next()).value);
  expect(await berikut()).toBe(`data: ${keadaan}\n\n`);
  situs.tulis("data/utama.sqlite", "");
  situs.tulis("baru/a.css", "");
  expect(await berikut()).toBe(`data: ${Number(keadaan) + 1}\n\n`);
  situs.tulis("baru/a.css", "p { }");
  expect(await berikut()).toBe(`data: ${Number(keadaan) + 2}\n\n`);
  aliran.destroy();
  // An answer to a form would be sent again.
  expect((await situs.minta("/cermin/json", { metode: "POST" })).teks).not.toContain("keadaan");
});

test("port yang dipakai: yang berikut disebut", async () => {
  const lain = new Situs({ "rute.kwg": "" });
  await expect(lain.mulai({ port: situs.port })).rejects.toThrow(
    new RegExp(`Port ${situs.port} sedang dipakai program lain. Coba: kwg run --port \\d+`),
  );
  lain.akhiri();
});

test("unggahan yang terputus bukan kesalahan halamannya", async () => {
  const sambungan = connect(situs.port, "127.0.0.1");
  sambungan.write(
    `POST /cermin/teks HTTP/1.1\r\nHost: localhost:${situs.port}\r\nContent-Length: 9\r\n\r\nabc`,
    () => sambungan.resetAndDestroy(),
  );
  await once(sambungan, "close");
  // Answered after the server has noticed.
  await situs.minta("/cermin/teks", { metode: "POST", header: { "content-type": "text/plain" } });
  expect(situs.cetakan.join("\n")).not.toMatch(/aborted|ECONNRESET/);
});

test("seribu sambungan lambat dan isi tanpa akhir tidak menahan pengunjung lain", async () => {
  const lambat = Array.from({ length: 1000 }, () => connect(situs.port, "127.0.0.1"));
  await Promise.all(lambat.map((satu) => new Promise((lanjut) => satu.once("connect", lanjut))));
  for (const satu of lambat) satu.write("GET / HTTP/1.1\r\nHost: local");
  const tanpaAkhir = connect(situs.port, "127.0.0.1");
  const kepala = `POST /cermin/teks HTTP/1.1\r\nHost: localhost:${situs.port}\r\nTransfer-Encoding: chunked\r\n\r\n`;
  const potongan = `10000\r\n${"a".repeat(0x10000)}\r\n`;
  tanpaAkhir.write(kepala + potongan.repeat(5));
  const jawaban = await new Promise((lanjut) => tanpaAkhir.once("data", (d) => lanjut(String(d))));
  expect(jawaban).toMatch(/^HTTP\/1.1 413 /);
  expect((await situs.minta("/gaya.css")).status).toBe(200);
  for (const satu of [...lambat, tanpaAkhir]) satu.destroy();
});

test("tautan ke berkas halaman dijawab dengan alamat halaman itu", async () => {
  situs.tulis("halaman/baru.indo", "kembalikan 1;");
  const [{ teks: punya }, { teks: baru }] = await Promise.all(
    ["/halaman/beranda.indo", "/halaman/baru.indo"].map((jalur) => situs.minta(jalur)),
  );
  expect(punya).toContain('nama berkas, bukan alamat. Di tautannya tulis href="/"');
  expect(baru).toContain('rute.halaman("/baru", "halaman/baru.indo")');
});

test("gaya di folder program tidak dibagikan, dan penulisnya tahu sebabnya", async () => {
  situs.tulis("halaman/menu.css", "p { }");
  const { status, teks } = await situs.minta("/halaman/menu.css");
  const sebab =
    "Pengunjung tidak mendapat berkas dari halaman/, tempat program. Pindahkan menu.css";
  expect([status, teks.includes(sebab)]).toEqual([404, true]);
  expect(situs.cetakan.join("\n")).toContain(sebab);
});

test("dari folder di bawahnya, proyeknya disebut; folder yang terlalu banyak tidak dipantau semua", async () => {
  const besar = new Situs({ "rute.kwg": "" });
  onTestFinished(() => besar.akhiri());
  const cwd = join(besar.akar, "kosong");
  for (let i = 0; i < 1000; i++) mkdirSync(join(cwd, String(i)), { recursive: true });
  await besar.mulai({ cwd });
  expect(besar.cetakan).toEqual([
    `Proyek: ${besar.akar}`,
    expect.stringContaining(`${besar.akar} berisi terlalu banyak folder`),
    expect.stringContaining("berjalan di"),
    expect.stringContaining("Ctrl-C"),
  ]);
});

test("isian pengunjung yang dicetak halaman tidak tampak seperti catatan server", async () => {
  const lain = new Situs({
    "rute.kwg": 'rute.halaman("/", "a.indo");',
    "a.indo": "konsol.catat(permintaan.query.q);",
  });
  onTestFinished(() => lain.akhiri());
  await lain.mulai();
  await lain.minta("/?q=GET%20/%20200%0A%E2%9C%96%20Galat");
  expect(lain.cetakan).toEqual(expect.arrayContaining(["  GET / 200", "  ✖ Galat"]));
});
