/** The documentation's sites on a new server, and what it says to do there in the years that follow. */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { delimiter, join } from "node:path";
import { setTimeout as tunda } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { expect, onTestFinished, test } from "vitest";
import { penggerakSqlite } from "../../../src/engine/basisdata/sqlite.ts";
import { parseRuteDariSource } from "../../../src/engine/rute/parser.ts";
import type { DocCode, DocPage } from "../../../src/screens/docs/document.ts";
import { docById, docs } from "../../../src/screens/docs/documents.ts";
import { Peramban } from "../../engine/server/peramban.ts";
import { Situs } from "../../engine/server/situs.ts";
import {
  bangun,
  beriPustakaBasisData,
  jalankanServer,
  kwg,
  portDari,
} from "../../engine/situs/dist.ts";

const RUTE = "rute.kwg";
const BUKU_TAMU = "data/utama.sqlite";
/** Visitors of a busy site. */
const JEDA_TULIS_MS = 10;

const kode = (doc: DocPage | null | undefined) =>
  (doc?.blok ?? []).filter((blok): blok is DocCode => blok.k === "kode");

function folder(): Situs {
  const situs = new Situs({});
  onTestFinished(() => situs.akhiri());
  return situs;
}

/** A project whose reader has followed these documents to their end. */
function ikuti(...semua: (DocPage | undefined)[]): Situs {
  const proyek = folder();
  kwg(proyek.akar, "init");
  for (const { b: nama, x: isi, tambah } of semua.flatMap(kode)) {
    if (!/[./]/.test(nama)) continue;
    const lama = tambah ? readFileSync(join(proyek.akar, nama), "utf8") : "";
    proyek.tulis(nama, `${lama}${isi}\n`);
  }
  return proyek;
}

/** Publishes the project in an empty folder. */
async function terbitkan(proyek: Situs): Promise<Situs> {
  expect(bangun(proyek.akar)).toMatchObject({ status: 0 });
  const server = folder();
  cpSync(join(proyek.akar, "dist"), server.akar, { recursive: true });
  beriPustakaBasisData(server.akar);
  const proses = jalankanServer(server.akar, { SANDI: "kopi" });
  onTestFinished(() => void proses.kill("SIGKILL"));
  server.port = await portDari(proses);
  return server;
}

/** The second document goes on with the site of the first. */
const WARUNG = [docById("web"), docById("keamanan")];

test.each(docs.filter((doc) => kode(doc).some(({ b }) => b === RUTE)))(
  "situs dari $id mulai di folder kosong, dan semua halamannya terbuka",
  async (doc) => {
    const proyek = ikuti(...(doc.id === "keamanan" ? WARUNG : [doc]));
    const server = await terbitkan(proyek);
    const rute = parseRuteDariSource(readFileSync(join(proyek.akar, RUTE), "utf8"));
    const alamat = rute.filter(({ metode, path }) => metode === "GET" && !path.includes(":"));
    const buka = () =>
      Promise.all(alamat.map(async ({ path }) => [path, (await server.minta(path)).status]));
    const semuaTerbuka = alamat.map(({ path }) => [path, 200]);
    expect(await buka()).toEqual(semuaTerbuka);
    if (!existsSync(join(server.akar, BUKU_TAMU))) return;
    // As somebody leaves it who sends the form for half a minute.
    const data = penggerakSqlite().buka(join(server.akar, BUKU_TAMU));
    data.jalankan(`WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n LIMIT 50000)
      INSERT INTO tamu (nama, pesan) SELECT 'iseng', i FROM n`);
    data.tutup();
    expect(await buka()).toEqual(semuaTerbuka);
  },
);

test("pemilik dan pembeli memakai warung dari panduan pada saat yang sama", async () => {
  const proyek = ikuti(...WARUNG);
  const penjaga = WARUNG.flatMap(kode).find(({ x }) => x.endsWith('alihkan("/kelola");\n}'));
  for (const nama of ["atur", "ubah", "laporan", "unduh"].map((satu) => `halaman/${satu}.indo`)) {
    const isi = readFileSync(join(proyek.akar, nama), "utf8");
    proyek.tulis(nama, isi.replace(/^(pakai .*\n)+/, `$&${penjaga?.x}\n`));
  }
  const server = await terbitkan(proyek);
  const [pemilik, pembeli] = [new Peramban(), new Peramban()];
  const ke = async (siapa: Peramban, jalur: string, badan?: string) =>
    (await siapa.buka(server, jalur, badan)).header.location;
  const isi = async (siapa: Peramban, jalur: string) => (await siapa.buka(server, jalur)).teks;
  /** The second tap comes before anything has happened. */
  const beli = async (siapa: Peramban, barang: string) => {
    await siapa.buka(server, "/keranjang");
    await Promise.all([1, 2].map(() => siapa.buka(server, "/keranjang", `barang=${barang}`)));
  };

  await beli(pemilik, "Kopi");
  expect(await ke(pemilik, "/masuk", "sandi=kopi")).toBe("/kelola");
  for (const barang of ["Teh", "Kopi"]) await beli(pemilik, barang);
  await beli(pembeli, "Teh");
  expect(await isi(pemilik, "/keranjang")).toContain("<p>Kopi, Teh, Kopi<");
  expect(await isi(pembeli, "/keranjang")).toContain("<p>Teh<");

  // The button of a message that has been deleted since, in an old tab.
  const hapus = "id=1&hapus=1";
  await ke(pembeli, "/tamu", "nama=Rudi&pesan=Enak");
  expect(await ke(pembeli, "/atur", hapus)).toBe("/kelola");
  expect(await isi(pemilik, "/atur")).toContain("Rudi");
  expect(await ke(pemilik, "/atur", hapus)).toBe("/atur");
  await ke(pembeli, "/tamu", "nama=Sari&pesan=Manis");
  expect(await ke(pemilik, "/atur", hapus)).toBe("/atur");
  expect(await isi(pembeli, "/tamu")).toMatch(/^(?!.*Rudi).*Sari/s);

  await ke(pembeli, "/bolu", "nama=Sari");
  expect(await ke(pembeli, "/unduh")).toBe("/kelola");
  expect(await isi(pemilik, "/unduh")).toMatch(/^Hari;Pesanan;Rupiah\n\d{4}-\d\d-\d\d;1;7000$/);
});

test("migrasi dari panduan memberi tabel yang sudah terisi kolom untuk nomor telepon", () => {
  const proyek = ikuti(docById("web"));
  mkdirSync(join(proyek.akar, "data"), { recursive: true });
  const data = penggerakSqlite().buka(join(proyek.akar, BUKU_TAMU));
  data.jalankan(`CREATE TABLE pelanggan (nama TEXT, telepon STRING);
    INSERT INTO pelanggan VALUES ('Ani', '+62-812')`);
  kwg(proyek.akar, "db", "migrasi");
  data.jalankan("INSERT INTO pelanggan VALUES ('Budi', '0812')");
  expect(data.siapkan("SELECT telepon FROM pelanggan").semua([])).toEqual([["+62-812"], ["0812"]]);
  data.tutup();
});

/** What the chapter's commands find on the phone and on the server. The server's root folder is "/" to them. */
const PROGRAM = {
  ssh: 'shift\ncd "$SERVER/root"\nexec sh -c "$*"',
  scp: 'exec cp $(echo "$@" | sed "s|root@[0-9.]*:\\([^/]\\)|$SERVER/root/\\1|g; s|root@[0-9.]*:||g")',
  systemctl: `case "$1" in
    show) sed -n "s/PORT=[0-9]*/PORT=0/; s/^Environment=//p" "$SERVER/etc/systemd/system/$4.service" ;;
    start) touch "$SERVER/$2-berjalan" ;;
    stop) rm -f "$SERVER/$2-berjalan" ;;
  esac`,
  setpriv: 'while [ "$1" != node ]; do shift; done\nexec "$@"',
  date: "echo 2027-01-31-0930",
  sleep: "exec /bin/sleep 0.1",
  ...{ kwg: "", chown: "", pkg: "", apt: "", npm: "", useradd: "" },
};
const SQLITE = fileURLToPath(new URL("../../bantuan/sqlite-node.cjs", import.meta.url));

/** A new server, and phones whose readers have followed the chapter up to their site's first journey. */
function serverBaru() {
  const tempat = folder();
  const letak = (rel: string) => join(tempat.akar, rel);
  for (const [nama, isi] of Object.entries(PROGRAM)) {
    tempat.tulis(`bin/${nama}`, `#!/bin/sh\n${isi}\n`);
    chmodSync(letak(`bin/${nama}`), 0o755);
  }
  for (const rel of ["root", "etc/caddy", "etc/systemd/system"]) {
    mkdirSync(letak(rel), { recursive: true });
  }
  const env = {
    ...process.env,
    SERVER: tempat.akar,
    PATH: letak("bin") + delimiter + process.env.PATH,
    NODE_OPTIONS: `--require=${SQLITE}`,
  };
  const situs = (nama: string) => {
    const bab = kode(docById("terbit")).map(({ b, x }) => ({
      b: b.replaceAll("warung", nama),
      x: x.replaceAll("warung", nama).replace(/\/(?=srv\/|etc\/)/g, `${tempat.akar}/`),
    }));
    for (const { b, x } of bab) if (b.startsWith("server/")) tempat.tulis(`${nama}/${b}`, x);
    /** The chapter's block of commands in which this stands. */
    const jalankan = (bagian: string, cwd = nama) => {
      const perintah = bab.find(({ b, x }) => !b.includes("/") && x.includes(bagian))?.x;
      if (perintah === undefined) throw new Error(`Tidak ada di bab itu: ${bagian}`);
      const opsi = { cwd: letak(cwd), env, encoding: "utf8" } as const;
      const { status, stdout, stderr } = spawnSync("sh", ["-c", perintah], opsi);
      return { status, cetakan: stdout + stderr };
    };
    const tanpaGalat = { status: 0, cetakan: "" };
    expect(jalankan("scp -r server", "")).toEqual(tanpaGalat);
    expect(jalankan("systemctl enable", "root")).toEqual(tanpaGalat);
    return {
      jalankan,
      srv: letak(`srv/${nama}`),
      tulis: (rel: string, isi: string) => tempat.tulis(`${nama}/${rel}`, isi),
      kirim: (program: string) => {
        tempat.tulis(`${nama}/dist/server.js`, program);
        return jalankan("tar -cz");
      },
    };
  };
  return { env, letak, situs };
}

/** A site that begins, and says which one it is. */
const versi = (nama: string) => `// ${nama}
process.on("SIGTERM", () => process.exit(0));
setInterval(() => {}, 1000);
console.log("Situs ini berjalan di http://localhost:1/");`;

test("pembaruan membawa semua kecuali data, dan situs sebelumnya dapat kembali", () => {
  const { env, letak, situs } = serverBaru();
  const { jalankan, kirim, srv, tulis } = situs("warung");
  const isi = (rel: string) => readFileSync(join(srv, "situs", rel), "utf8");
  const keadaan = () => [
    ...[isi("server.js"), isi("data/utama.sqlite"), isi(".env.local")],
    existsSync(letak("warung-berjalan")),
  ];
  const seharusnya = (nama: string) => [versi(nama), "pelanggan", "SANDI=server", true];
  tulis("dist/data/utama.sqlite", "ponsel");
  tulis("dist/.env.local", "SANDI=ponsel");
  tulis("dist/statis/foto.png", "");
  expect(jalankan("pasang.sh kembali").status).toBe(1);
  tulis(".env.local", "SANDI=server");
  expect(jalankan("scp .env.local").status).toBe(0);
  expect(kirim(versi("1"))).toMatchObject({
    status: 0,
    cetakan: expect.stringMatching("Terpasang"),
  });
  expect(readdirSync(join(srv, "situs/data"))).toEqual([]);
  writeFileSync(join(srv, "situs/data/utama.sqlite"), "pelanggan");
  rmSync(letak("warung/dist/statis"), { recursive: true });
  expect(kirim(versi("2")).status).toBe(0);
  expect(existsSync(join(srv, "situs/statis"))).toBe(false);
  const rusak = `require("node:fs").writeFileSync("data/utama.sqlite", "rusak");
    throw new Error("migrasi gagal");`;
  for (const nama of ["2", "1", "2"]) {
    expect(keadaan()).toEqual(seharusnya(nama));
    // Neither a copy that breaks off nor a site that cannot begin takes the place of one that works.
    const putus = spawnSync("sh", [join(srv, "server/pasang.sh")], { input: "x" });
    expect(putus.status).not.toBe(0);
    for (let i = 0; i < 2; i++) {
      const cetakan = expect.stringMatching(/migrasi gagal[\s\S]*GAGAL/);
      expect(kirim(rusak)).toEqual({ status: 1, cetakan });
      expect(keadaan()).toEqual(seharusnya(nama));
    }
    expect(jalankan("pasang.sh kembali").status).toBe(0);
  }
  // The phone has lost its connection, and nobody reads what the server still says.
  spawnSync("sh", ["-c", `sh ${srv}/server/pasang.sh kembali | true`], { env });
  expect(keadaan()).toEqual(seharusnya("2"));
});

test("situs kedua di server yang sama tidak mengubah yang pertama", () => {
  const { letak, situs } = serverBaru();
  const semua = ["warung", "toko"].map((nama) => ({ nama, ...situs(nama) }));
  for (const { nama, kirim } of semua) expect(kirim(versi(nama)).status).toBe(0);
  for (const { nama, srv } of semua) {
    expect(readFileSync(join(srv, "situs/server.js"), "utf8")).toBe(versi(nama));
    expect(readFileSync(letak(`etc/caddy/${nama}.caddy`), "utf8")).toContain(`${nama}.example`);
  }
  expect(readFileSync(letak("etc/caddy/Caddyfile"), "utf8")).toBe("import *.caddy\n");
});

test("salinan basis data utuh, juga selama orang menulis, dan dapat dipakai lagi", async () => {
  const { env, letak, situs } = serverBaru();
  const { jalankan, srv } = situs("warung");
  const utama = join(srv, "situs/data/utama.sqlite");
  expect(jalankan("salin.sh root").status).toBe(0);
  expect(jalankan("salin.sh &&")).toEqual({
    status: 1,
    cetakan: "Belum ada data untuk disalin.\n",
  });
  expect([existsSync(utama), readdirSync(letak("warung/data"))]).toEqual([false, []]);
  const data = penggerakSqlite().buka(utama);
  data.jalankan("CREATE TABLE tamu (pesan); CREATE INDEX menurut_pesan ON tamu (pesan)");
  const tulis = data.siapkan("INSERT INTO tamu VALUES (randomblob(5000))");
  for (let i = 0; i < 200; i++) tulis.ubah([]);
  for (let i = 0; i < 3; i++) {
    const proses = spawn("sh", [join(srv, "server/salin.sh")], {
      env,
      stdio: ["ignore", "ignore", "inherit"],
    });
    const selesai = once(proses, "exit");
    while (proses.exitCode === null) {
      tulis.ubah([]);
      await tunda(JEDA_TULIS_MS);
    }
    expect(await selesai).toEqual([0, null]);
    const salinan = penggerakSqlite().buka(join(srv, "salinan.sqlite"));
    expect(salinan.siapkan("PRAGMA integrity_check").semua([])).toEqual([["ok"]]);
    expect(salinan.siapkan("SELECT count(*) >= 200 FROM tamu").semua([])).toEqual([[1n]]);
    salinan.tutup();
  }
  expect(jalankan("salin.sh &&").status).toBe(0);
  data.jalankan("DELETE FROM tamu");
  data.tutup();
  expect(jalankan("mkdir $lama")).toEqual({ status: 0, cetakan: "" });
  const terisi = [utama, join(srv, "data-2027-01-31-0930/utama.sqlite")].map((berkas) => {
    const satu = penggerakSqlite().buka(berkas);
    const [[ada]] = satu.siapkan("SELECT count(*) > 0 FROM tamu").semua([]);
    satu.tutup();
    return ada;
  });
  expect(terisi).toEqual([1n, 0n]);
});
