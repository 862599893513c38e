/** A shop and its customers, while it is written and when it is published: each gets what he did, and only his own. */
import type { ChildProcess } from "node:child_process";
import { renameSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { bangun, beriPustakaBasisData, jalankanSitus, KWG, kwg, portDari } from "../situs/dist.ts";
import { Peramban } from "./peramban.ts";
import { Situs } from "./situs.ts";

const UNTUK_SEMUA = [
  "/robots.txt",
  "/sitemap.xml",
  "/ads.txt",
  "/.well-known/security.txt",
  "/.well-known/acme-challenge/x",
];
const UNTUK_PEMILIK = [
  "/pelanggan.txt",
  "/utang.xml",
  "/foto/robots.txt",
  "/server/kunci.js",
  "/halaman/catatan.html",
  "/alat/node_modules/x.js",
  "/.well-known/.env",
  "/.well-known/a.indo",
];
const BERKAS = {
  "rute.kwg": `rute.halaman("/", "depan.indo");
rute.kirim("/beli", "beli.indo");
rute.halaman("/lihat/:barang", "lihat.indo");
rute.halaman("/keranjang", "keranjang.indo");
rute.halaman("/pesan", "pesan.indo");
rute.kirim("/pesan", "pesan.indo");
rute.halaman("/pesanan", "pesanan.indo");
rute.kirim("/masuk", "masuk.indo");
rute.halaman("/masuk", "masuk.indo");
rute.halaman("/lambat", "lambat.indo");
rute.halaman("/tanpa-json", "tanpa-json.indo");
rute.halaman("/peta", "peta.indo");
rute.halaman("/foto/:nama", "lihat.indo");
rute.halaman("/foto/tertulis.css", "keranjang.indo");
rute.kirim("/foto/:nama", "masuk.indo");`,
  "depan.indo": `kembalikan html {
  <form method="post" action="/beli"><button name="barang" value="kopi">Kopi</button></form>
};`,
  "beli.indo": `asinkron fungsi beli() {
  tetap { barang } = tunggu permintaan.form();
  tetap isi = permintaan.sesi bila_kosong {};
  tunggu baru Janji(selesai => setTimeout(selesai, 30));
  respons.simpanSesi({ ...isi, keranjang: [...(isi.keranjang bila_kosong []), barang] });
  kembalikan respons.alihkan("/keranjang");
}
kembalikan beli();`,
  "lihat.indo": `tetap isi = permintaan.sesi bila_kosong {};
respons.simpanSesi({ ...isi, dilihat: [...(isi.dilihat bila_kosong []), permintaan.params.barang] });
kembalikan html { <p>Barang</p> };`,
  "lambat.indo": "kembalikan baru Janji(selesai => setTimeout(selesai, 500));",
  "keranjang.indo": "kembalikan respons.json(permintaan.sesi bila_kosong {});",
  "masuk.indo": 'respons.simpanSesi("pemilik"); kembalikan respons.alihkan("/keranjang");',
  "pesan.indo": `tetap data = basisData.buka("utama");
asinkron fungsi pesan() {
  jika (permintaan.metode sama_dengan "GET") { kembalikan respons.teks(respons.tokenCsrf()); }
  tetap ditolak = respons.wajibCsrf();
  jika (ditolak) { kembalikan ditolak; }
  tetap isian = tunggu permintaan.form();
  tunggu data.jalankan("INSERT INTO pesanan VALUES (?)", [isian.barang]);
  jika (!isian.sesudahnya) { kembalikan html { <h1>Terima kasih</h1> }; }
  kembalikan respons.alihkan(isian.sesudahnya);
}
kembalikan pesan();`,
  "pesanan.indo": `asinkron fungsi isi() {
  tetap [{ jumlah }] = tunggu basisData.buka("utama").tanya("SELECT count(*) AS jumlah FROM pesanan");
  kembalikan respons.json(jumlah);
}
kembalikan isi();`,
  "tanpa-json.indo": `tetap peta = baru Peta([["kopi", 2]]);
tetap cara = [
  () => respons.simpanSesi({ peta }),
  () => respons.kuki("a", peta),
  () => respons.json([baru Himpunan([1])]),
  () => json.ke_teks(peta),
  () => json.ke_teks({ peta }, (_, isi) => isi instans_dari Peta ? [...isi] : isi),
  () => json.ke_teks([objek.dari_entri(peta), larik.dari(baru Himpunan([1]))]),
];
kembalikan cara.petakan(satu => {
  coba { kembalikan satu(); } tangkap (galat) { kembalikan galat.message; }
});`,
  "peta.indo": "kembalikan baru Peta();",
  "terima-kasih.html": "<h1>Terima kasih</h1>",
  "migrasi/1.sql": "CREATE TABLE pesanan (barang);",
  "foto/kopi.css": "foto",
  "foto/tertulis.css": "foto",
  ...Object.fromEntries(
    [...UNTUK_SEMUA, ...UNTUK_PEMILIK].map((jalur) => [jalur.slice(1), "isi berkas"]),
  ),
};

const CARA: [string, string[], string][] = [
  ["kwg run", [KWG, "run"], "."],
  ["node server.js", ["server.js"], "dist"],
];

describe.each(CARA)("%s", (_nama, perintah, folder) => {
  const situs = new Situs(BERKAS);
  let proses: ChildProcess | undefined;
  /** The second time as after an update, with the same address. */
  const mulai = async () => {
    proses?.kill("SIGKILL");
    proses = jalankanSitus(join(situs.akar, folder), perintah, situs.port);
    situs.port = await portDari(proses);
  };
  beforeAll(async () => {
    expect(bangun(situs.akar).status).toBe(0);
    beriPustakaBasisData(join(situs.akar, "dist"));
    kwg(situs.akar, "db", "migrasi");
    await mulai();
  });
  afterAll(() => {
    proses?.kill("SIGKILL");
    situs.akhiri();
  });

  const isi = async (peramban: Peramban) =>
    JSON.parse((await peramban.buka(situs, "/keranjang")).teks);
  const jumlahPesanan = async () => Number((await situs.minta("/pesanan")).teks);

  test("yang dibeli, di mana pun, sebelum halamannya kembali ada semua di keranjang", async () => {
    let simpul = 0;
    const peramban = new Peramban(() => ({ "x-forwarded-for": `192.0.2.1, 10.0.0.${simpul++}` }));
    await peramban.buka(situs, "/");
    const barang = ["kopi", "teh", "gula"];
    const semua = barang.flatMap((satu) => [
      peramban.buka(situs, "/beli", `barang=${satu}`),
      peramban.buka(situs, `/lihat/${satu}`),
    ]);
    await Promise.all(semua);
    const { keranjang, dilihat } = await isi(peramban);
    expect([keranjang, dilihat].map((satu) => new Set(satu))).toEqual([
      new Set(barang),
      new Set(barang),
    ]);
    expect(await isi(new Peramban())).toEqual({});
  });

  test("pesanan yang diketuk dua kali dicatat sekali, dari halaman berikutnya sekali lagi", async () => {
    const peramban = new Peramban();
    const jumlah = await jumlahPesanan();
    for (let i = 1; i <= 2; i++) {
      const { teks: token } = await peramban.buka(situs, "/pesan");
      const badan = `_csrf=${token}&barang=kopi&sesudahnya=/`;
      await Promise.all([1, 2].map(() => peramban.buka(situs, "/pesan", badan)));
      await peramban.buka(situs, "/pesan", badan);
      expect(await jumlahPesanan()).toBe(jumlah + i);
    }
  });

  test("yang diketuk dua kali sampai sekali, juga dari formulir tanpa token", async () => {
    const peramban = new Peramban();
    for (const keranjang of [["kopi"], ["kopi", "kopi"]]) {
      await peramban.buka(situs, "/");
      await Promise.all([1, 2].map(() => peramban.buka(situs, "/beli", "barang=kopi")));
      expect(await isi(peramban)).toEqual({ keranjang });
    }
  });

  test("tombol yang sama di halaman berikutnya memesan sekali lagi, juga segera", async () => {
    let referer = "/";
    const peramban = new Peramban(() => ({ referer: `https://toko.id${referer}` }));
    await peramban.buka(situs, "/");
    for (referer of ["/", "/keranjang"]) {
      await peramban.buka(situs, "/beli", "barang=kopi");
      await peramban.buka(situs, "/keranjang");
    }
    expect(await isi(peramban)).toEqual({ keranjang: ["kopi", "kopi"] });
  });

  test.each(["", "/keranjang", "/terima-kasih.html", "/tidak-ada"])(
    "siapa yang melihat jawabannya (%s), lalu kembali dan mengirim formulir yang sama, memesan sekali lagi",
    async (sesudahnya) => {
      const peramban = new Peramban();
      const jumlah = await jumlahPesanan();
      for (let i = 1; i <= 2; i++) {
        const { teks: token } = await peramban.buka(situs, "/pesan");
        const badan = `_csrf=${token}&barang=kopi&sesudahnya=${sesudahnya}`;
        await peramban.buka(situs, "/pesan", badan);
        if (sesudahnya !== "") {
          // The next page takes its time, and he taps again.
          await peramban.buka(situs, "/pesan", badan);
          await peramban.buka(situs, sesudahnya);
        }
        expect(await jumlahPesanan()).toBe(jumlah + i);
      }
    },
  );

  test("halaman lambat di tab lain tidak menelan pesanan berikutnya", async () => {
    const peramban = new Peramban();
    await peramban.buka(situs, "/");
    await peramban.buka(situs, "/beli", "barang=kopi");
    const lambat = peramban.buka(situs, "/lambat");
    await new Promise((lanjut) => setTimeout(lanjut, 50));
    await peramban.buka(situs, "/keranjang");
    for (const selesai of [null, lambat]) {
      await selesai;
      await peramban.buka(situs, "/");
      await peramban.buka(situs, "/beli", "barang=kopi");
      await peramban.buka(situs, "/keranjang");
    }
    expect(await isi(peramban)).toEqual({ keranjang: ["kopi", "kopi", "kopi"] });
  });

  test("formulir yang terbuka berlaku juga sesudah situsnya dimulai lagi di port lain", async () => {
    const peramban = new Peramban(() => ({ "x-forwarded-host": "toko.id" }));
    const { teks: token } = await peramban.buka(situs, "/pesan");
    await peramban.buka(situs, "/beli", "barang=kopi");
    situs.port = 0;
    await mulai();
    const badan = `_csrf=${token}&barang=teh&sesudahnya=/`;
    expect((await peramban.buka(situs, "/pesan", badan)).status).toBe(303);
  });

  test("siapa yang membuka dua halaman pertamanya sekaligus, atau menolak kuki, dapat memesan", async () => {
    const peramban = new Peramban();
    const halaman = await Promise.all([1, 2].map(() => peramban.buka(situs, "/pesan")));
    const jumlah = await jumlahPesanan();
    for (const { teks: token } of halaman) {
      await peramban.buka(situs, "/pesan", `_csrf=${token}&barang=kopi&sesudahnya=/`);
    }
    const badan = `_csrf=${halaman[0].teks}&barang=teh&sesudahnya=/`;
    await new Peramban().buka(situs, "/pesan", badan);
    expect(await jumlahPesanan()).toBe(jumlah + 3);
    const asing = () => ({ "sec-fetch-site": "none" });
    expect((await new Peramban(asing).buka(situs, "/pesan", badan)).status).toBe(403);
  });

  test.each([
    ["/masuk", "sandi=kopi"],
    ["/masuk?kode_akses=kopi", undefined],
  ])("siapa yang menitipkan kuki tidak masuk bersama pemiliknya: %s", async (jalur, isian) => {
    const [pemilik, penitip] = [new Peramban(), new Peramban()];
    await penitip.buka(situs, "/beli", "barang=titipan");
    await pemilik.buka(situs, jalur, isian, penitip.cookie);
    expect([await isi(penitip), await isi(pemilik)]).toEqual([
      { keranjang: ["titipan"] },
      "pemilik",
    ]);
  });

  test("catatan pemilik tetap miliknya, yang diminta mesin pencari dibagikan", async () => {
    const isi = async (jalur: string) => (await situs.minta(jalur)).teks === "isi berkas";
    for (const jalur of UNTUK_SEMUA) expect([jalur, await isi(jalur)]).toEqual([jalur, true]);
    for (const jalur of UNTUK_PEMILIK) expect([jalur, await isi(jalur)]).toEqual([jalur, false]);
  });

  test.each([
    ["GET", "/foto/kopi.css", "foto"],
    ["GET", "/foto/teh.css", "<p>Barang</p>"],
    ["GET", "/foto/tertulis.css", "{}"],
    ["POST", "/foto/kopi.css", ""],
  ])("%s %s: berkas mendahului alamat dengan parameter", async (metode, jalur, teks) => {
    const balasan = await situs.minta(jalur, { metode });
    expect(balasan.teks.replace(/<script.*/, "").trim()).toBe(teks);
  });

  test("peta dan himpunan tidak hilang diam-diam", async () => {
    expect(JSON.parse((await situs.minta("/tanpa-json")).teks)).toEqual([
      expect.stringContaining("objek.dari_entri(peta)"),
      expect.stringContaining("json.ke_teks(objek)"),
      expect.stringContaining("larik.dari(himpunan)"),
      expect.stringContaining("objek.dari_entri(peta)"),
      '{"peta":[["kopi",2]]}',
      '[{"kopi":2},[1]]',
    ]);
    expect((await situs.minta("/peta")).status).toBe(500);
  });

  test("folder yang diganti namanya selama situsnya berjalan disebut sebagai sebab", async () => {
    const lain = `${situs.akar}-lain`;
    const keluaran: string[] = [];
    for (const aliran of [proses?.stdout, proses?.stderr]) {
      aliran?.on("data", (potongan) => keluaran.push(String(potongan)));
    }
    renameSync(situs.akar, lain);
    onTestFinished(() => renameSync(lain, situs.akar));
    for (const jalur of ["/pesanan", "/foto/kopi.css"]) {
      expect((await situs.minta(jalur)).status).toBe(500);
    }
    await expect
      .poll(() => keluaran.join(""))
      .toContain(`tidak ada lagi di ${join(situs.akar, folder)}. Bila dipindahkan`);
  });

  test("situs lain di perangkat yang sama tidak mengeluarkan pengunjungnya", async () => {
    const lain = new Situs({
      "rute.kwg": 'rute.kirim("/masuk", "masuk.indo");',
      "masuk.indo": BERKAS["masuk.indo"],
    });
    onTestFinished(() => lain.akhiri());
    await lain.mulai();
    const peramban = new Peramban();
    await peramban.buka(situs, "/beli", "barang=kopi");
    await peramban.buka(lain, "/masuk", "");
    expect(await isi(peramban)).toEqual({ keranjang: ["kopi"] });
  });
});
