// @test longest
/** The built tool as a user calls it: from any folder, on real files. */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import {
  chmodSync,
  existsSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";

const KWG = fileURLToPath(new URL("../../../dist/engine/bin/kwg.js", import.meta.url));
let cwd: string;
beforeEach(() => {
  cwd = mkdtempSync(join(tmpdir(), "kawung-kwg-"));
});
afterEach(() => rmSync(cwd, { recursive: true, force: true }));

/** Set for a device without SQLite. */
let opsiNode = "";

function kwg(...argumen: string[]) {
  const env = { ...process.env, NODE_OPTIONS: opsiNode };
  const hasil = spawnSync(KWG, argumen, { cwd, encoding: "utf8", env });
  return { kode: hasil.status, keluar: hasil.stdout, galat: hasil.stderr };
}

function tulis(rel: string, isi: string) {
  mkdirSync(dirname(join(cwd, rel)), { recursive: true });
  writeFileSync(join(cwd, rel), isi);
}

const baca = (rel: string) => readFileSync(join(cwd, rel), "utf8");

test("proyek baru: halaman, komponen, pustaka, rute, build", () => {
  expect(kwg("buat-proyek", "toko").keluar).toContain("dibuat: toko/rute.kwg\n");
  cwd = join(cwd, "toko");
  expect(kwg("run", "halaman/beranda.indo").keluar).toContain("<h1>Halo dari Kawung</h1>");
  expect(baca(".gitignore")).toContain(".env.local\n");
  expect(kwg("buat-halaman", "kopi").kode).toBe(0);
  expect(baca("halaman/kopi.indo")).toContain('href="../gaya.css"');
  expect(kwg("buat-komponen", "Kartu").keluar).toContain('pakai Kartu dari "komponen/kartu.kwg";');
  expect(kwg("salin-pustaka", "angka").kode).toBe(0);
  tulis(
    "halaman/kopi.indo",
    'pakai Kartu dari "komponen/kartu.kwg";\npakai { rupiah } dari "pustaka/angka.indo";\nklien {\n  pakai { unik } dari "bawaan:larik";\n  konsol.catat(unik([1, 1]));\n}\nkembalikan html { {{ Kartu(judul: rupiah(5000)) }} };\n',
  );
  expect(kwg("run", "halaman/kopi.indo").keluar).toContain("<h2>Rp5.000</h2>");
  expect(kwg("build")).toEqual({ kode: 0, keluar: "✓ dist/ dibangun: 2 rute.\n", galat: "" });
  expect(JSON.parse(baca("dist/manifest.json"))).toEqual({
    versi: "0.1.0",
    basisData: false,
    statis: ["gaya.css"],
    rute: [
      { metode: "GET", path: "/", target: "halaman/beranda.indo", klien: null },
      {
        metode: "GET",
        path: "/kopi",
        target: "halaman/kopi.indo",
        klien: expect.stringMatching(/^__kwg\/klien\/\w+\.js$/),
      },
    ],
  });
  expect(kwg("lisensi", "catatan").kode).toBe(0);
  expect(kwg("build").keluar).toContain(
    "Bila situs ini sedang berjalan di perangkat ini, jalankan ulang",
  );
  expect(baca("dist/CATATAN-LISENSI.txt")).toContain("belum punya berkas lisensi");
});

test("build yang gagal menyebut berkasnya dan membiarkan dist/ yang lama", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", "kembalikan 1;\n");
  expect(kwg("build").kode).toBe(0);
  const lama = baca("dist/program/a.json");
  tulis("k.kwg", "komponen K(a):\n<p>{{ b }}</p>\n");
  tulis("a.indo", 'pakai K dari "k.kwg";\nkembalikan K(a: 1);\n');
  expect(kwg("build").galat).toMatch(/✖ Kesalahan komponen\nFile : k\.kwg\nPosisi: baris 2\n/);
  tulis("a.indo", 'pakai { x } dari "b.indo";\nkembalikan x;\n');
  tulis("b.indo", "ekspor tetap x = ;\n");
  expect(kwg("build")).toEqual({
    kode: 1,
    keluar: "",
    galat:
      '✖ Kesalahan parser\nFile : b.indo\nPosisi: baris 1, kolom 18\nPesan: Ekspresi tidak valid, ditemukan tanda ";". Sesudah "=" masih harus ada nilai\n',
  });
  expect(baca("dist/program/a.json")).toBe(lama);
  rmSync(join(cwd, "dist/.kwg-build"));
  expect(kwg("build").galat).toContain("dist/ berisi berkas yang tidak dibuat oleh kwg build");
});

test("build menyebut semua halaman yang salah, dan yang salah bersama sekali saja", () => {
  tulis(
    "rute.kwg",
    ["a", "b", "c", "d"].map((n) => `rute.halaman("/${n}", "${n}.indo");`).join("\n"),
  );
  tulis("a.indo", "tetap ;\n");
  tulis("b.indo", "kembalikan 1;\n");
  for (const nama of ["c", "d"]) tulis(`${nama}.indo`, 'pakai { x } dari "p.indo";\n');
  tulis("p.indo", "ekspor tetap x = ;\n");
  const { kode, galat } = kwg("build");
  expect([kode, galat.match(/File : .*/g)]).toEqual([1, ["File : a.indo", "File : p.indo"]]);
  expect(existsSync(join(cwd, "dist"))).toBe(false);
});

test.each([
  [".env", "TELEPON 0812"],
  [".env.local", "SANDI kopi"],
  ["jaringan.izin", "https://api.contoh.id"],
])("build menolak %s yang tidak dapat dibaca situsnya", (rel, isi) => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", "kembalikan 1;\n");
  tulis(rel, `# Warung\n${isi}\n`);
  const galat = expect.stringContaining(`File : ${rel}\nPosisi: baris 2\n`);
  expect(kwg("build")).toEqual({ kode: 1, keluar: "", galat });
  expect(existsSync(join(cwd, "dist"))).toBe(false);
});

test("build menyebut Node.js yang dibutuhkan migrasi, juga bila belum ada halaman yang memakai datanya", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", "kembalikan 1;\n");
  tulis("migrasi/1.sql", "CREATE TABLE tamu (nama TEXT);\n");
  expect(kwg("build").keluar).toContain("membutuhkan Node.js 22.16");
});

test("rute.kwg yang dikosongkan tidak menggantikan situs dengan apa pun", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", "kembalikan 1;\n");
  kwg("build");
  tulis("rute.kwg", "");
  expect(kwg("build")).toMatchObject({ kode: 1, galat: expect.stringContaining("Belum ada rute") });
  expect(existsSync(join(cwd, "dist/program/a.json"))).toBe(true);
});

test("build setelah yang terputus tidak memakai sisanya", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", "kembalikan 1;\n");
  tulis("gaya.css", "");
  tulis("dist.baru/statis/gaya.css", "");
  tulis("dist.baru/statis/aset/lama.css", "");
  expect(kwg("build")).toEqual({ kode: 0, keluar: "✓ dist/ dibangun: 1 rute.\n", galat: "" });
  expect(readdirSync(join(cwd, "dist/statis"))).toEqual(["gaya.css"]);
});

test("nama dari pustaka proyek yang belum dipakai disebut dengan pustakanya", () => {
  tulis("rute.kwg", "");
  tulis("pustaka/uang.indo", "ekspor fungsi ongkir(kg) {\n  kembalikan kg * 5000;\n}\n");
  tulis("a.indo", "konsol.catat(ongkir(2));\n");
  expect(kwg("run", "a.indo").galat).toContain(
    'Ada di pustaka proyek ini: tulis pakai { ongkir } dari "pustaka/uang.indo"; di awal berkas',
  );
});

test("build menyebut apa yang akan salah saat halaman dibuka", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");\nrute.kirim("/", "a.indo");');
  tulis("a.indo", "kembalikan rupia(5);\n");
  const { kode, keluar, galat } = kwg("build");
  expect([kode, keluar]).toEqual([0, "✓ dist/ dibangun: 2 rute.\n"]);
  expect(galat.match(/⚠ Peringatan: .*\nFile : .*\nPosisi: .*/g)).toEqual([
    "⚠ Peringatan: identifier-tak-dikenal\nFile : a.indo\nPosisi: baris 1, kolom 12",
  ]);
});

test("sisipan yang tidak berarti di komponen disebut sekali oleh run, build, dan mode ketat", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");\nrute.halaman("/b", "b.indo");');
  tulis("k.kwg", "komponen K(harga):\n<p>{{ harga * 2 }}</p>");
  for (const halaman of ["a.indo", "b.indo"]) {
    tulis(halaman, 'pakai K dari "k.kwg";\nkembalikan K(harga: 5);\n');
  }
  const peringatan = /⚠ Peringatan: sisipan-asing\nFile : k\.kwg\nPosisi: baris 2, kolom 4\n/g;
  expect(kwg("build").galat.match(peringatan)).toHaveLength(1);
  expect(kwg("run", "a.indo")).toMatchObject({ kode: 0, galat: expect.stringMatching(peringatan) });
  expect(kwg("run", "--ketat", "a.indo").galat).toMatch(
    /^✖ Kesalahan analisis\nFile : k\.kwg\nPosisi: baris 2, kolom 4\n/,
  );
});

test("build menolak halaman yang melewati jawabannya sendiri, juga di pustaka; run memperingatkan", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", 'respons.teks("Masuk dulu", 403);\nkembalikan "rahasia";\n');
  const pesan = "Tulis: kembalikan respons.teks(…);";
  expect(kwg("build")).toMatchObject({ kode: 1, galat: expect.stringContaining(pesan) });
  expect(kwg("run", "a.indo")).toMatchObject({ kode: 0, galat: expect.stringContaining(pesan) });
  tulis("jaga.indo", 'ekspor fungsi jaga() { respons.teks("Masuk dulu", 403); }\n');
  tulis("a.indo", 'pakai { jaga } dari "jaga.indo";\nkembalikan jaga();\n');
  expect(kwg("build").galat).toMatch(/^✖ Kesalahan analisis\nFile : jaga\.indo\n/);
});

test.each(["America/New_York", "America/Sao_Paulo", "UTC", "Asia/Jakarta", "Pacific/Kiritimati"])(
  "tanggal adalah hari yang sama di %s, juga ketika jamnya diganti",
  (zona) => {
    tulis(
      "a.indo",
      `pakai { tambah_hari, selisih_hari } dari "bawaan:tanggal";
untuk (tetap hari dari ["1945-08-17", "2018-11-04", "2024-03-10", "2024-11-03"]) {
  tetap besok = tambah_hari(hari, 1);
  konsol.catat(baru Tanggal(hari).tanggal(), besok.tanggal(), besok.ke_iso().potong(0, 10), selisih_hari(hari, besok));
}
`,
    );
    const { stdout } = spawnSync(KWG, ["run", "a.indo"], {
      cwd,
      encoding: "utf8",
      env: { ...process.env, TZ: zona },
    });
    expect(stdout.trim().split("\n")).toEqual([
      "17 18 1945-08-18 1",
      "4 5 2018-11-05 1",
      "10 11 2024-03-11 1",
      "3 4 2024-11-04 1",
    ]);
  },
);

test("build menolak komponen yang menutupi permintaan", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", 'pakai permintaan dari "a.kwg";\n');
  expect(kwg("build").galat).toContain('Komponen "permintaan" menimpa nama bawaan server');
});

test("build menolak halaman yang hasilnya akan jatuh di luar dist/", () => {
  tulis("rute.kwg", `rute.halaman("/", "x/../../${basename(cwd)}/a.indo");`);
  tulis("a.indo", "kembalikan 1;\n");
  expect(kwg("build").galat).toContain("tanpa keluar darinya");
  expect(existsSync(join(cwd, basename(cwd)))).toBe(false);
});

describe("run", () => {
  test("keluaran program, lalu nilainya; peringatan di galat standar", () => {
    tulis("a.indo", 'konsol.catat("%s");\nkonsol.galat("aduh");\nkembalikan { a: 1 };\nawakutu;\n');
    const hasil = kwg("run", "a.indo");
    expect(hasil).toMatchObject({ kode: 0, keluar: "%s\n{ a: 1 }\n" });
    expect(hasil.galat).toMatch(/⚠ Peringatan: awakutu-tertinggal\n.*a\.indo\n.*baris 4.*aduh\n$/s);
  });

  test("perulangan tanpa akhir berhenti pada batas waktu yang diminta", () => {
    tulis("a.indo", "selama (benar) { }");
    const { kode, keluar, galat } = kwg("run", "a.indo", "--batas-waktu=100");
    expect([kode, keluar]).toEqual([1, ""]);
    expect(galat).toContain("Pesan: Melewati batas waktu eksekusi 100 ms");
  });

  test.each([
    [
      "a.indo",
      "\nx.y;",
      /✖ Kesalahan eksekusi\nFile : a\.indo\nPosisi: baris 2\n.*\nArti : "x" belum/,
    ],
    [
      "a.indo",
      '\npakai { a } dari "bawaan:agka";',
      /✖ Kesalahan pustaka\nFile : a\.indo\nPosisi: baris 2\nPesan: Pustaka bawaan "bawaan:agka"/,
    ],
    ["a.indo", 'lempar baru Galat("a\\nb");', /Pesan: a\nb\n/],
    [
      "a.indo",
      'tetap g = baru Galat();\ng.name = "KesalahanKlien";\ng.message = 3;\nlempar g;',
      /^✖ Kesalahan eksekusi\n.*Pesan: KesalahanKlien: 3\n$/s,
    ],
    ["a.indo", 'Janji.tolak(baru Galat("a"));\nlempar baru Galat("b");', /Pesan: b\n$/],
    ["tidak-ada.indo", "", /File : tidak-ada\.indo\nPesan: Berkas ini tidak ada/],
  ])("%s: %j berakhir dengan kode 1", (berkas, isi, laporan) => {
    tulis("a.indo", isi);
    const hasil = kwg("run", berkas);
    expect([hasil.kode, hasil.keluar]).toEqual([1, ""]);
    expect(hasil.galat).toMatch(laporan);
  });

  test("mode ketat menyebut semua temuan", () => {
    tulis("a.indo", "awakutu;\nlempar 1;\n");
    const { kode, galat } = kwg("run", "--ketat", "a.indo");
    expect(kode).toBe(1);
    expect(galat).toMatch(/^✖ Kesalahan analisis\n.*baris 1.*\n⚠ Peringatan: lempar-literal\n/s);
  });

  test.each([
    ["berputar tanpa batas", "tunda(() => { selama (benar) { } }, 0);"],
    ["menunggu tanpa batas", "kembalikan baru Janji(() => {});"],
  ])("Ctrl-C menghentikan seketika program yang %s", async (_nama, isi) => {
    tulis("a.indo", `konsol.catat("mulai");\n${isi}\n`);
    const tanpaBatas = ["--batas-waktu=0", "--batas-total=0"];
    const proses = spawn(process.execPath, [KWG, "run", "a.indo", ...tanpaBatas], { cwd });
    const berakhir = akhir(proses);
    await new Promise((lanjut) => proses.stdout.once("data", lanjut));
    await new Promise((lanjut) => setTimeout(lanjut, 200));
    proses.kill("SIGINT");
    expect(await berakhir).toBe("SIGINT");
  });

  test.each([
    ["yang sedang tidak melayani siapa pun seketika", "/lain", 0],
    ["yang halamannya berputar tanpa batas pada kali kedua", "/", "SIGINT"],
  ])("Ctrl-C menghentikan situs %s", async (_nama, jalur, hasil) => {
    tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
    tulis("a.indo", 'konsol.catat("mulai");\nselama (benar) { }\n');
    const proses = spawn(process.execPath, [KWG, "run", "--port=0", "--batas-waktu=0"], { cwd });
    const berakhir = akhir(proses);
    proses.stderr.on("data", (potongan) => {
      if (String(potongan).includes("Ctrl-C sekali lagi")) proses.kill("SIGINT");
    });
    let keluar = "";
    let dihentikan = false;
    for await (const potongan of proses.stdout) {
      const alamat = /http:\S+(?=\/\n)/.exec((keluar += potongan))?.[0];
      // What else it prints must not end it a second time.
      if (/mulai|404/.test(keluar)) dihentikan = dihentikan || proses.kill("SIGINT");
      else if (alamat) fetch(alamat + jalur).catch(() => {});
    }
    expect(await berakhir).toBe(hasil);
  });
});

test("situs yang tidak dapat mulai mengakhiri alatnya", async () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", "kembalikan 1;");
  kwg("build");
  const lain = createServer().listen(0, "127.0.0.1");
  await once(lain, "listening");
  const { port } = lain.address() as AddressInfo;
  for (const perintah of ["run", "preview"]) {
    expect(kwg(perintah, `--port=${port}`)).toMatchObject({
      kode: 1,
      galat: expect.stringContaining(`Port ${port} sedang dipakai program lain.`),
    });
    expect(kwg(perintah, "--host=192.0.2.1")).toMatchObject({
      kode: 1,
      galat: "Alamat 192.0.2.1 bukan milik perangkat ini.\n",
    });
  }
  lain.close();
});

/** The signal that has ended it. */
function akhir(proses: ChildProcess): Promise<unknown> {
  return new Promise((lanjut) => proses.once("exit", (kode, sinyal) => lanjut(sinyal ?? kode)));
}

test.each<[string[], number, string]>([
  [[], 0, "Penggunaan: kwg <perintah>"],
  [["versi"], 0, "Kawung 0.1.0"],
  [["bantuan", "run"], 0, "Penggunaan: kwg run [berkas.indo]"],
  [["format", "--bantuan"], 0, "Penggunaan: kwg format"],
  [["format", "--warna", "x.indo"], 1, "\x1b[31mgalat\x1b[0m: x.indo"],
  [["--help"], 0, "Penggunaan: kwg <perintah>"],
  [["help", "db"], 0, "Penggunaan: kwg db"],
  [["--version"], 0, "Kawung 0.1.0"],
  [["run", "--help"], 0, "--port N"],
  [["versi", "apa"], 2, "Penggunaan: kwg versi"],
  [["build", "toko"], 2, "Penggunaan: kwg build"],
  [["apa"], 2, "Perintah tidak dikenal: apa\nLihat daftar perintah: kwg bantuan"],
  [["buatproyek"], 2, "Maksud Anda: kwg buat-proyek"],
  [["run", "rute.kwg"], 2, "Komponen dan rute tidak dijalankan sendiri"],
  [["build", "--cepat"], 2, "Opsi tidak dikenal untuk kwg build: --cepat"],
  [["run", "--siklus", "a"], 2, "Opsi tidak dikenal untuk kwg run: --siklus"],
  [["lsp", "--apa"], 2, "Opsi tidak dikenal untuk kwg lsp: --apa"],
  [["run"], 1, "rute.kwg tidak ada"],
  [["run", "--port", "x"], 2, "--port membutuhkan angka"],
  [["run", "a.indo", "--port=1"], 2, "--port dan --host hanya untuk situs"],
  [["preview"], 1, "rute.kwg tidak ada"],
  [["preview", "a"], 2, "tidak membutuhkan berkas"],
  [["db", "status"], 1, "rute.kwg tidak ada"],
  [["db"], 0, "migrasi       menerapkan yang belum"],
  [["build"], 1, "rute.kwg tidak ada"],
  [["buat-proyek"], 2, "Penggunaan: kwg buat-proyek <nama>"],
  [["buat-halaman", "Daftar", "Harga"], 2, "kwg buat-halaman daftar-harga"],
  [["buat-komponen", "kartu", "menu"], 2, "kwg buat-komponen KartuMenu"],
  [["buat-proyek", "../x"], 2, "Nama proyek"],
  [["buat-proyek", "dist"], 2, "dicadangkan"],
  [["buat-komponen", "jika"], 2, 'tidak dapat bernama "jika"'],
  [["buat-berkas", "gaya.css"], 2, 'Nama "gaya.css" tidak sah'],
  [["buat-berkas", "../x"], 1, "keluar dari root proyek"],
  [["salin-pustaka", "x"], 1, "tersedia: angka, larik, tanggal, teks"],
])("kwg %j: kode %i, %s", (argumen, kode, teks) => {
  const hasil = kwg(...argumen);
  expect(hasil.kode).toBe(kode);
  expect(kode === 0 ? hasil.keluar : hasil.galat).toContain(teks);
});

describe("basis data", () => {
  afterEach(() => {
    opsiNode = "";
  });
  const program = `asinkron fungsi isi() {
  tetap db = basisData.buka("utama");
  tunggu db.jalankan("INSERT INTO tamu VALUES (?, ?)", ["Ani", 9007199254740993n]);
  kembalikan tunggu db.tanya("SELECT nama, nomor FROM tamu");
}
kembalikan isi();`;

  test("Tanggal ditolak, dan yang disarankan tetap jam di sini, seperti datetime('now', 'localtime')", () => {
    vi.stubEnv("TZ", "Asia/Jakarta");
    onTestFinished(() => void vi.unstubAllEnvs());
    const simpan = (nilai: string) => {
      tulis(
        "a.indo",
        `tetap tanggal = baru Tanggal("2027-01-02T06:00");
kembalikan basisData.buka("utama").tanya("SELECT ? AS waktu, length(datetime('now', 'localtime')) AS panjang", [${nilai}]);`,
      );
      return kwg("run", "a.indo");
    };
    const [saran = ""] = /tanggal\.\S+\)/.exec(simpan("tanggal").galat) ?? [];
    expect(simpan(saran).keluar).toBe("[ { waktu: '2027-01-02 06:00:00', panjang: 19 } ]\n");
  });

  test("migrasi, lalu program yang menulis dan membaca", () => {
    tulis("rute.kwg", "");
    tulis("a.indo", program);
    expect(kwg("db", "buat", "tamu").kode).toBe(0);
    const [berkas] = readdirSync(join(cwd, "migrasi"));
    tulis(
      `migrasi/${berkas}`,
      "CREATE TABLE tamu (nama, nomor);\nCREATE TRIGGER t AFTER INSERT ON tamu BEGIN SELECT 1; END;",
    );
    expect(kwg("db", "migrasi").keluar).toBe(`✓ ${berkas}\n1 migrasi diterapkan.\n`);
    const hasil = kwg("run", "a.indo");
    expect(hasil).toEqual({
      kode: 0,
      keluar: "[ { nama: 'Ani', nomor: '9007199254740993' } ]\n",
      galat: "",
    });
    tulis("a.indo", program.replace("SELECT nama", "SELECT 1; SELECT nama"));
    expect(kwg("run", "a.indo").galat).toContain("SQL harus berupa satu pernyataan");
  });

  test("perangkat tanpa SQLite disebut dalam satu kalimat", () => {
    tulis("rute.kwg", "");
    tulis("a.indo", program);
    opsiNode = `--import=${new URL("../../bantuan/tanpa-pustaka.mjs", import.meta.url)}`;
    const kalimat = "Basis data membutuhkan Node.js 22.16 atau lebih baru";
    expect(kwg("run", "a.indo").galat).toContain(`Posisi: baris 3\nPesan: ${kalimat}`);
    tulis("migrasi/1.sql", "");
    expect(kwg("db", "migrasi").galat).toContain(`✖ ${kalimat}`);
  });
});

test("yang gagal di disk penuh tidak meninggalkan apa pun", () => {
  tulis("rute.kwg", "");
  const isi = () => readdirSync(cwd, { recursive: true, encoding: "utf8" });
  const semula = isi();
  opsiNode = `--require=${fileURLToPath(new URL("../../bantuan/disk-penuh.cjs", import.meta.url))}`;
  for (const argumen of [
    ["buat-proyek", "toko"],
    ["buat-halaman", "admin/kopi"],
    ["buat-komponen", "Kartu"],
    ["db", "buat", "tamu"],
    ["build"],
  ]) {
    if (argumen[0] === "build") {
      tulis("rute.kwg", 'rute.halaman("/", "rute.indo");');
      tulis("rute.indo", "kembalikan 1;");
      semula.push("rute.indo");
    }
    expect(kwg(...argumen).galat).toMatch(/^(✖ )?Penyimpanan penuh\.\n$/);
    expect([argumen, isi().sort()]).toEqual([argumen, semula.sort()]);
  }
  opsiNode = "";
});

test("buat-halaman membiarkan rute.kwg seperti adanya: tautan, izin, akhir baris, dan BOM", () => {
  tulis("asli.kwg", '\uFEFFrute.halaman("/", "a.indo");\r\n');
  chmodSync(join(cwd, "asli.kwg"), 0o640);
  symlinkSync("asli.kwg", join(cwd, "rute.kwg"));
  expect(kwg("buat-halaman", "b").kode).toBe(0);
  expect(lstatSync(join(cwd, "rute.kwg")).isSymbolicLink()).toBe(true);
  expect(statSync(join(cwd, "asli.kwg"))).toMatchObject({ mode: 0o100640 });
  expect(baca("asli.kwg")).toBe(
    '\uFEFFrute.halaman("/", "a.indo");\r\nrute.halaman("/b", "halaman/b.indo");\r\n',
  );
});

test("pipa bernama tidak menahan build", () => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", "kembalikan 1;");
  spawnSync("mkfifo", ["pipa.png", ".env"], { cwd });
  expect(kwg("build")).toEqual({ kode: 0, keluar: "✓ dist/ dibangun: 1 rute.\n", galat: "" });
});

test.each([
  ["a.indo", 'kembalikan "\xe9";', ["run a.indo", "build"]],
  ["p.indo", 'ekspor tetap p = "\xe9";', ["run a.indo", "build"]],
  ["k.kwg", "komponen K():\n\xe9", ["run a.indo", "build"]],
  [".env", "NAMA=Ren\xe9", ["run a.indo", "build"]],
  ["migrasi/1.sql", "SELECT '\xe9';", ["build"]],
  ["rute.kwg", "// \xe9", ["buat-halaman b", "build"]],
])("%s yang bukan teks UTF-8 ditolak dengan namanya", (rel, isi, perintah) => {
  tulis("rute.kwg", 'rute.halaman("/", "a.indo");');
  tulis("a.indo", 'pakai K dari "k.kwg";\npakai { p } dari "p.indo";\nkembalikan K() + p;');
  tulis("p.indo", "ekspor tetap p = 1;");
  tulis("k.kwg", "komponen K():\n<p></p>");
  tulis(rel, "");
  writeFileSync(join(cwd, rel), isi, "latin1");
  for (const satu of perintah) {
    const { kode, galat } = kwg(...satu.split(" "));
    expect([satu, kode, galat]).toEqual([satu, 1, expect.stringContaining(`File : ${rel}\n`)]);
    expect(galat).toContain("UTF-8");
  }
});

test.each([
  ["folder yang sudah dihapus", 'mkdir x && cd x && rmdir ../x && "$@" build', "sudah dihapus"],
  ["keluaran ke disk penuh", '"$@" versi > /dev/full', "Penyimpanan penuh"],
])("%s disebut dalam satu kalimat", (_nama, naskah, kalimat) => {
  const hasil = spawnSync("bash", ["-c", naskah, "bash", process.execPath, KWG], {
    cwd,
    encoding: "utf8",
  });
  expect(hasil).toMatchObject({ status: 1, stderr: expect.stringContaining(kalimat) });
  expect(hasil.stderr.trim().split("\n")).toHaveLength(1);
});

test("pembaca keluaran boleh berhenti lebih dulu", () => {
  const kwg = `"${process.execPath}" "${KWG}"`;
  const hasil = spawnSync("bash", ["-c", `(sleep 1; ${kwg} --bantuan; echo $? >&2) | true`], {
    encoding: "utf8",
  });
  expect(hasil.stderr).toBe("0\n");
});

test("halaman yang sudah dimulai penggunanya tetap ada bila buat-halaman ditolak", () => {
  tulis("rute.kwg", 'rute.halaman("/a", "b.indo");');
  tulis("halaman/a.indo", "kembalikan html {");
  expect(kwg("buat-halaman", "a").kode).toBe(1);
  expect(baca("halaman/a.indo")).toBe("kembalikan html {");
});

test("nama yang hanya beda huruf besar/kecil ditolak, di folder mana pun", () => {
  tulis("rute.kwg", "");
  for (const berkas of ["Toko/a", "Halaman/a", "alat/Hitung.indo", "komponen/Kartu.kwg"]) {
    tulis(berkas, "");
  }
  for (const argumen of [
    ["buat-proyek", "toko"],
    ["buat-halaman", "kopi"],
    ["buat-berkas", "alat/hitung"],
    ["buat-komponen", "Kartu"],
  ]) {
    const { kode, galat } = kwg(...argumen);
    expect([argumen, kode]).toEqual([argumen, 1]);
    expect(galat).toContain("hanya beda huruf besar/kecil");
  }
  expect(readdirSync(cwd).sort()).toEqual(["Halaman", "Toko", "alat", "komponen", "rute.kwg"]);
});

test("tanpa rute.kwg, akarnya ruang kerja IDE, di luar IDE folder programnya", () => {
  const ruang = join(cwd, "ruang");
  tulis("ruang/.env", "NAMA=ruang");
  tulis("ruang/kas/.env", "NAMA=kas");
  tulis("ruang/kas/a.indo", 'kembalikan lingkungan.wajib("NAMA");');
  // Above the workspace it is none of its projects'.
  tulis("rute.kwg", "");
  process.env.KWG_RUANG_KERJA = ruang;
  try {
    expect(kwg("run", "ruang/kas/a.indo").keluar).toBe("ruang\n");
    cwd = join(ruang, "kas");
    expect(kwg("salin-pustaka", "angka").kode).toBe(0);
    expect(readdirSync(join(ruang, "pustaka"))).toEqual(["angka.indo"]);
  } finally {
    delete process.env.KWG_RUANG_KERJA;
    cwd = dirname(ruang);
  }
  rmSync(join(cwd, "rute.kwg"));
  expect(kwg("run", "ruang/kas/a.indo").keluar).toBe("kas\n");
});

test("buat-halaman menyebut baris rute yang salah di berkas pengguna", () => {
  tulis("rute.kwg", 'rute.halaman("/a", "a.indo"');
  expect(kwg("buat-halaman", "b").galat).toContain("baris 1, kolom 28");
});

test("berkas yang sudah ada tidak ditimpa", () => {
  tulis("rute.kwg", 'rute.halaman("/a", "a.indo");');
  tulis("halaman/b.indo", "isi");
  expect(kwg("init").kode).toBe(1);
  expect(kwg("buat-proyek", "halaman").galat).toContain("halaman sudah ada");
  mkdirSync(join(cwd, "kosong"));
  expect(kwg("buat-proyek", "kosong").kode).toBe(0);
  expect(kwg("buat-halaman", "b").galat).toContain("sudah ada");
  expect(kwg("buat-berkas", "halaman/b").galat).toContain("sudah ada");
  expect(kwg("buat-halaman", "a").galat).toContain('Rute GET "/a" sama dengan rute "/a"');
  expect([baca("rute.kwg"), baca("halaman/b.indo")]).toEqual([
    'rute.halaman("/a", "a.indo");',
    "isi",
  ]);
  expect(existsSync(join(cwd, "halaman/a.indo")) || existsSync(join(cwd, "rute.kwg.kunci"))).toBe(
    false,
  );
});
