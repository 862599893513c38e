// @test stateless
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingHttpHeaders, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { PermintaanJaringan } from "../../../src/engine/eksekusi/jaringan-program.ts";
import { adalahPrivat } from "../../../src/engine/jaringan/alamat.ts";
import { ambil, type Hubungi } from "../../../src/engine/jaringan/ambil.ts";
import { bacaIzinJaringan, periksaHost } from "../../../src/engine/konfigurasi/izin.ts";

const minta = (url: string, lain: Partial<PermintaanJaringan> = {}): PermintaanJaringan => ({
  url,
  metode: "GET",
  header: [],
  alihan: "follow",
  ...lain,
});

describe("izin", () => {
  const proyek = mkdtempSync(join(tmpdir(), "kawung-izin-"));
  const tulis = (isi: string) => writeFileSync(join(proyek, "jaringan.izin"), isi);
  tulis("# mitra\napi.contoh.id\n*.toko.id # semua cabang\nlain.id:8443\nBÜCHER.id\n");
  afterAll(() => rmSync(proyek, { recursive: true, force: true }));

  test.each<[string, string | null]>([
    ["https://api.contoh.id/a", null],
    ["http://API.CONTOH.id", null],
    ["https://pusat.cabang.toko.id", null],
    ["https://lain.id:8443", null],
    ["https://bücher.id", null],
    ["https://contoh.id", "Tulis baris ini di jaringan.izin: contoh.id"],
    ["https://toko.id", "jaringan.izin: toko.id"],
    ["https://jahattoko.id", "jaringan.izin: jahattoko.id"],
    ["https://api.contoh.id.jahat.id", "jaringan.izin: api.contoh.id.jahat.id"],
    ["https://api.contoh.id:8080", "jaringan.izin: api.contoh.id:8080"],
    ["https://lain.id", "jaringan.izin: lain.id"],
  ])("%s: %s", (url, penolakan) => {
    const periksa = () => periksaHost(bacaIzinJaringan(proyek, {}), new URL(url));
    if (penolakan === null) periksa();
    else expect(periksa).toThrow(penolakan);
  });

  test("variabel proses mengubahnya, dan baris yang salah disebut", () => {
    const env = { KWG_IZIN_JARINGAN: "a.id, b.id", KWG_FETCH_MAKS_BADAN: "9" };
    const izin = bacaIzinJaringan(proyek, env);
    expect([izin.host.map(({ nama }) => nama), izin.maksBadan]).toEqual([["a.id", "b.id"], 9]);
    tulis("a.id\nhttps://b.id/");
    expect(() => bacaIzinJaringan(proyek, {})).toThrow('"https://b.id/" bukan nama host');
    const salah = { ...env, KWG_FETCH_MAKS_BADAN: "0" };
    expect(() => bacaIzinJaringan(proyek, salah)).toThrow("KWG_FETCH_MAKS_BADAN harus");
  });
});

test.each([
  ["127.0.0.1", true],
  ["10.1.2.3", true],
  ["172.31.0.1", true],
  ["192.168.1.1", true],
  ["169.254.169.254", true],
  ["100.64.0.1", true],
  ["0.0.0.0", true],
  ["8.8.8.8", false],
  ["172.32.0.1", false],
  ["::1", true],
  ["::", true],
  ["fe80::1%eth0", true],
  ["fd00::1", true],
  ["::ffff:127.0.0.1", true],
  ["::ffff:8.8.8.8", false],
  ["64:ff9b::127.0.0.1", true],
  ["64:ff9b::8.8.8.8", false],
  ["2002:7f00:1::", true],
  ["2606:4700::1111", false],
])("%s privat: %s", (alamat, privat) => {
  expect(adalahPrivat(alamat)).toBe(privat);
});

describe("alihan", () => {
  const izin = {
    host: ["a.id", "b.id", "dalam.id"].map((nama) => ({ nama, subdomain: false, port: null })),
    privat: false,
    batasWaktuMs: 60_000,
    maksBadan: 100,
  };
  const cari = async (nama: string) => [
    { address: nama === "dalam.id" ? "127.0.0.1" : "8.8.8.8", family: 4 },
  ];
  /** Answers with the redirections that the path names, one after the other. */
  const alihkan =
    (tujuan: Record<string, string>, dilihat: PermintaanJaringan[] = []): Hubungi =>
    async (url, permintaan) => {
      dilihat.push(permintaan);
      const ke = tujuan[url.href];
      const header: [string, string][] = ke ? [["Location", ke]] : [];
      return { status: ke ? 302 : 200, teksStatus: "", header, badan: new Uint8Array() };
    };

  test.each<[string, string]>([
    ["http://127.0.0.1:3000/", "127.0.0.1:3000 belum diizinkan"],
    ["http://dalam.id/", "menunjuk ke perangkat ini"],
    ["https://lain.id/", "lain.id belum diizinkan"],
    ["file:///etc/passwd", "Hanya alamat http dan https"],
    ["http://a.id/", "mengalihkan lebih dari 5 kali"],
  ])("dari host yang diizinkan ke %s ditolak", async (ke, pesan) => {
    const hubungi = alihkan({ "http://a.id/": ke });
    await expect(ambil(minta("http://a.id/"), izin, hubungi, cari)).rejects.toThrow(pesan);
  });

  test("host lain tidak menerima kunci dan isi formulir", async () => {
    const dilihat: PermintaanJaringan[] = [];
    const hubungi = alihkan({ "http://a.id/": "/dua", "http://a.id/dua": "http://b.id/" }, dilihat);
    const header: [string, string][] = [
      ["authorization", "x"],
      ["x-kunci", "y"],
      ["accept", "a/b"],
      ["content-type", "c/d"],
    ];
    const awal = minta("http://a.id/", { metode: "POST", header, badan: new Uint8Array(1) });
    const { url, dialihkan } = await ambil(awal, izin, hubungi, cari);
    expect([url, dialihkan]).toEqual(["http://b.id/", true]);
    expect(
      dilihat.map((p) => [p.metode, p.badan?.length, p.header.map(([nama]) => nama).join()]),
    ).toEqual([
      ["POST", 1, "authorization,x-kunci,accept,content-type"],
      ["GET", undefined, "authorization,x-kunci,accept"],
      ["GET", undefined, "accept"],
    ]);
  });
});

describe("jawaban dari server sungguhan", () => {
  let server: Server;
  let diterima: IncomingHttpHeaders;
  beforeAll(async () => {
    server = createServer((permintaan, jawaban) => {
      diterima = permintaan.headers;
      if (permintaan.url === "/diam") return;
      jawaban.setHeader("content-encoding", "gzip");
      if (permintaan.url === "/kosong") return void jawaban.writeHead(204).end();
      jawaban.end(gzipSync(permintaan.url === "/bom" ? Buffer.alloc(1e6) : '{"a":1}'));
    });
    await new Promise<void>((lanjut) => server.listen(0, "127.0.0.1", lanjut));
  });
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });
  const izin = (privat: boolean, batasWaktuMs: number) => {
    const { port } = server.address() as AddressInfo;
    const host = [{ nama: "localhost", subdomain: false, port: String(port) }];
    return { port, izin: { host, privat, batasWaktuMs, maksBadan: 1000 } };
  };

  test.each<[string, boolean, string]>([
    ["/", true, '200 {"a":1}'],
    ["/kosong", true, "204 "],
    ["/bom", true, "melewati 1000 byte"],
    ["/diam", true, "tidak menjawab dalam 50 ms"],
    ["/", false, "menunjuk ke perangkat ini"],
  ])("%s, alamat privat boleh %s: %s", async (jalur, privat, hasil) => {
    const { port, izin: sah } = izin(privat, jalur === "/diam" ? 50 : 60_000);
    const jawaban = await ambil(minta(`http://localhost:${port}${jalur}`), sah).then(
      ({ status, badan }) => `${status} ${Buffer.from(badan)}`,
      (galat: Error) => galat.message,
    );
    expect(jawaban).toContain(hasil);
    if (privat) expect(diterima["user-agent"]).toMatch(/^Kawung\//);
  });
});
