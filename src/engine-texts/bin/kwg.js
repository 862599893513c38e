#!/usr/bin/env node
// The command-line tool of Kawung. Inside the app this text is run with a process, a console and a
// module loader of the app's own, so it stays plain CommonJS and asks for little. Each command loads
// only the modules that it needs: loading all of them takes longer than most commands.
"use strict";

const path = require("path");
const { mintaBantuan } = require("../src/cli/bantuan");
const { bacaOpsi } = require("../src/cli/opsi");
const { buatTampilan } = require("../src/cli/tampilan");

const tampilan = buatTampilan(process);
// The display has read "--warna". In the first place it stays: by that word the app asks whether the command may run.
const argumen = process.argv.slice(2).filter((kata, i) => i === 0 || kata !== "--warna");
const perintah = argumen[0];
const sisa = argumen.slice(1);
/** The IDE's folder of all projects, for those who call the tool there. */
const ruangKerja = process.env.KWG_RUANG_KERJA;

// A reader may have seen enough before all is written: `kwg format . | head`. Or the terminal was closed.
for (const aliran of [process.stdout, process.stderr]) {
  if (aliran.on) aliran.on("error", abaikanPembacaPergi);
}

// Also a folder that is gone, or output to a full disk.
process.on("uncaughtException", (galat) => {
  const { pesanSistem } = require("../src/util/pesan-sistem");
  tampilan.galat.teks([pesanSistem(galat) || `Galat internal: ${(galat && galat.message) || galat}`]);
  process.exit(1);
});

if (process.platform !== "ide" && !process.getBuiltinModule) tolakVersi();
else if (mintaBantuan(perintah, sisa)) umum();
else if (perintah === "run") run();
else if (perintah === "preview") preview();
else if (perintah === "db") db();
else if (perintah === "format") format();
else if (perintah === "lsp") lsp();
else umum();

function abaikanPembacaPergi(galat) {
  if (galat.code !== "EPIPE" && galat.code !== "EIO") throw galat;
}

function tolakVersi() {
  const { NODE_TERENDAH } = require("../src/info");
  const { node } = process.versions;
  tampilan.galat.teks([`kwg membutuhkan Node.js ${NODE_TERENDAH} atau lebih baru; di sini ada versi ${node}.`]);
  process.exitCode = 1;
}

function umum() {
  const konteks = { ...tampilan, cwd: process.cwd(), ruangKerja };
  const kode = require("../src/cli/jawaban").jawabLangsung(argumen, konteks);
  if (kode !== null) process.exitCode = kode;
  else if (perintah === "build") kerjakan(require("../src/cli/build").jalankanBuild(konteks));
  else kerjakan(require("../src/cli/perintah").jalankanPerintah(argumen, konteks));
}

/** Where others wait for the same thread, the app takes the steps itself, a few at a time. */
function kerjakan(langkah) {
  if (process.platform === "ide") module.exports = langkah;
  else process.exitCode = require("../src/util/bertahap").sekaligus(langkah);
}

function run() {
  const { opsi, berkas, salah } = bacaOpsi("run", sisa);
  if (salah) return tolak([salah, "Cara memakainya: kwg run --bantuan"]);
  if (berkas.length > 1) return tolak(["Sebutkan satu berkas saja: kwg run <berkas.indo>"]);
  if (berkas.some((nama) => nama.endsWith(".kwg"))) {
    return tolak(["Komponen dan rute tidak dijalankan sendiri: jalankan halaman yang memakainya."]);
  }
  if (process.platform !== "ide") {
    opsi.basisDataQuery = async (...kueri) =>
      require("../src/basisdata/sumber").sumberBasisData().kueri(...kueri);
  }
  if (berkas.length === 0) return layani(opsi);
  if (opsi.port !== undefined || opsi.host !== undefined) {
    return tolak(["--port dan --host hanya untuk situs: kwg run tanpa nama berkas."]);
  }
  const { jalankanFileTargetAsinkron } = require("../src/eksekusi/jalankan");
  const { akarTanpaRute } = require("../src/rute/akar-proyek");
  const laporan = () => require("../src/cli/galat-kompilator");
  const jalur = path.resolve(process.cwd(), berkas[0]);
  opsi.onPeringatan = (temuan) =>
    tampilan.galat.blok(laporan().laporanPeringatan(temuan, path.relative(process.cwd(), jalur)));
  const akar = akarTanpaRute(path.dirname(jalur), ruangKerja);
  if (process.platform !== "ide") {
    opsi.jaringan = async (permintaan) => {
      const { buatAmbil } = require("../src/jaringan/ambil");
      return buatAmbil(akar, process.env)(permintaan);
    };
  }
  // Whoever waits for the end of the tool finds it here.
  module.exports = jalankanFileTargetAsinkron(jalur, {}, akar, opsi).then(
    (nilai) => {
      if (nilai !== undefined) console.log(nilai);
    },
    (galat) => {
      process.exitCode = 1;
      tampilan.galat.blok(laporan().laporanGalat(galat, berkas[0]));
    },
  );
}

/** The site of the project, until it is stopped. */
function layani(opsi) {
  const { ServerKawung } = require("../src/server/server");
  // What the app has in its place throws here, and the app shows what it says.
  const server = new ServerKawung({ ...opsi, cwd: process.cwd(), env: process.env, tampilan });
  server.mulai().then(akhiriBilaDisuruh, gagal);
}

function akhiriBilaDisuruh(server) {
  require("../src/server/penutupan").akhiriBilaDisuruh(server, tampilan.galat);
}

function gagal(galat) {
  if (galat.name !== "KesalahanServer") throw galat;
  tampilan.galat.teks([galat.message]);
  process.exitCode = 1;
}

function db() {
  if (sisa.length === 0) return umum();
  const { perintahDb } = require("../src/basisdata/migrasi");
  const { penggerak } = require("../src/basisdata/sumber").sumberBasisData();
  process.exitCode = perintahDb(sisa, { ...tampilan, cwd: process.cwd(), penggerak });
}

function format() {
  const { formatBertahap } = require("../src/pemformat/cli");
  const tanpaStdin = () => {
    throw new Error("Masukan standar tidak tersedia di konsol aplikasi.");
  };
  const opsi = {
    bacaStdin: "stdin" in process ? undefined : tanpaStdin,
    keluar: (baris) => tampilan.keluar.blok([baris]),
    galat: (baris) => {
      const label = baris.slice(0, baris.indexOf(":"));
      tampilan.galat.pesan(label, baris.slice(label.length + 2));
    },
    tulisMentah: (teks) => process.stdout.write(teks),
  };
  kerjakan(formatBertahap(sisa, opsi));
}

function lsp() {
  const asing = sisa.find((opsi) => opsi !== "--stdio" && opsi !== "--ketat");
  if (asing !== undefined) {
    return tolak([
      `Opsi tidak dikenal untuk kwg lsp: ${asing}`,
      "Penggunaan: kwg lsp [--stdio] [--ketat]",
    ]);
  }
  require("../src/lsp/server").jalankanDiStdio({ ketat: sisa.includes("--ketat") });
}

function preview() {
  const { opsi, berkas, salah } = bacaOpsi("preview", sisa);
  if (salah || berkas.length > 0) {
    return tolak([salah || "kwg preview tidak membutuhkan berkas.", "Cara memakainya: kwg preview --bantuan"]);
  }
  const { ServerProduksi } = require("../src/server/produksi");
  // What the app has in its place throws here, and the app shows what it says.
  const jalan = ServerProduksi.muat({ ...opsi, cwd: process.cwd(), env: process.env, tampilan });
  jalan.then(akhiriBilaDisuruh, gagal);
}

function tolak(baris) {
  tampilan.galat.blok(baris);
  process.exitCode = 2;
}
