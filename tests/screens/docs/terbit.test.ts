/** The documentation's sites on a new server, and what it says to do there in the years that follow. */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { chmodSync, cpSync, existsSync, mkdirSync, readdirSync, readFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { setTimeout as tunda } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { expect, onTestFinished, test } from "vitest";
import { penggerakSqlite } from "../../../src/engine/basisdata/sqlite.ts";
import { parseRuteDariSource } from "../../../src/engine/rute/parser.ts";
import type { DocCode, DocPage } from "../../../src/screens/docs/document.ts";
import { docById, docs } from "../../../src/screens/docs/documents.ts";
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

/** A project whose reader has followed the document to its end. */
function ikuti(doc: DocPage): Situs {
  const proyek = folder();
  kwg(proyek.akar, "init");
  for (const { b: nama, x: isi, tambah } of kode(doc)) {
    if (!/[./]/.test(nama)) continue;
    const lama = tambah ? readFileSync(join(proyek.akar, nama), "utf8") : "";
    proyek.tulis(nama, `${lama}${isi}\n`);
  }
  return proyek;
}

test.each(docs.filter((doc) => kode(doc).some(({ b }) => b === RUTE)))(
  "situs dari $id mulai di folder kosong, dan semua halamannya terbuka",
  async (doc) => {
    const proyek = ikuti(doc);
    expect(bangun(proyek.akar)).toMatchObject({ status: 0 });
    const server = folder();
    cpSync(join(proyek.akar, "dist"), server.akar, { recursive: true });
    beriPustakaBasisData(server.akar);
    const proses = jalankanServer(server.akar);
    onTestFinished(() => void proses.kill("SIGKILL"));
    server.port = await portDari(proses);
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

/** A phone and a server in one folder: the chapter's commands find there what they name. */
function perangkat() {
  const tempat = folder();
  const srv = join(tempat.akar, "srv");
  const bab = kode(docById("terbit"));
  for (const { b: nama, x: isi } of bab) {
    if (nama.startsWith("server/")) tempat.tulis(nama, isi.replaceAll("/srv/warung", srv));
  }
  const program = {
    ssh: `shift\ncd '${tempat.akar}'\nexec "$@"`,
    ...{ kwg: "", systemctl: "", chown: "" },
  };
  for (const [nama, isi] of Object.entries(program)) {
    tempat.tulis(`bin/${nama}`, `#!/bin/sh\n${isi}\n`);
    chmodSync(join(tempat.akar, "bin", nama), 0o755);
  }
  const env = { ...process.env, PATH: join(tempat.akar, "bin") + delimiter + process.env.PATH };
  /** The chapter's block of commands in which this stands. */
  const jalankan = (bagian: string) => {
    const perintah = bab.find(({ b, x }) => !b.includes("/") && x.includes(bagian))?.x ?? "exit 9";
    return spawnSync("sh", ["-c", perintah], { cwd: tempat.akar, env, encoding: "utf8" });
  };
  mkdirSync(join(srv, "situs/data"), { recursive: true });
  tempat.tulis("srv/situs/.env.local", "SANDI=server");
  return { tempat, srv, env, jalankan };
}

test("pembaruan membawa semua kecuali data, dan situs sebelumnya dapat kembali", () => {
  const { tempat, srv, jalankan } = perangkat();
  const isi = (rel: string) => readFileSync(join(srv, "situs", rel), "utf8");
  const kirim = (versi: string) => {
    tempat.tulis("warung/dist/server.js", versi);
    tempat.tulis("warung/dist/data/utama.sqlite", "ponsel");
    tempat.tulis("warung/dist/.env.local", "SANDI=ponsel");
    return jalankan("tar -cz").status;
  };
  tempat.tulis("warung/dist/statis/foto.png", "");
  expect(jalankan("pasang.sh kembali").status).toBe(1);
  expect(kirim("1")).toBe(0);
  expect(readdirSync(join(srv, "situs/data"))).toEqual([]);
  tempat.tulis("srv/situs/data/utama.sqlite", "pelanggan");
  spawnSync("rm", ["-r", join(tempat.akar, "warung/dist/statis")]);
  expect(kirim("2")).toBe(0);
  expect(existsSync(join(srv, "situs/statis"))).toBe(false);
  for (const versi of ["2", "1", "2"]) {
    expect([isi("server.js"), isi("data/utama.sqlite"), isi(".env.local")]).toEqual([
      versi,
      "pelanggan",
      "SANDI=server",
    ]);
    // A copy that breaks off leaves both sites as they are.
    const putus = spawnSync("sh", [join(tempat.akar, "server/pasang.sh")], { input: "x" });
    expect(putus.status).not.toBe(0);
    expect(jalankan("pasang.sh kembali").status).toBe(0);
  }
});

test("salinan basis data utuh, juga selama orang menulis", async () => {
  const { srv, env } = perangkat();
  const sqlite = fileURLToPath(new URL("../../bantuan/sqlite-node.cjs", import.meta.url));
  const data = penggerakSqlite().buka(join(srv, "situs/data/utama.sqlite"));
  data.jalankan("CREATE TABLE tamu (pesan); CREATE INDEX menurut_pesan ON tamu (pesan)");
  const tulis = data.siapkan("INSERT INTO tamu VALUES (randomblob(5000))");
  for (let i = 0; i < 200; i++) tulis.ubah([]);
  for (let i = 0; i < 3; i++) {
    const proses = spawn("sh", [join(srv, "../server/salin.sh")], {
      env: { ...env, NODE_OPTIONS: `--require=${sqlite}` },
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
  data.tutup();
});
