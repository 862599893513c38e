/** The console with the engine's own tool behind it, on the in-memory files. */
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { applyTextEdits } from "../../src/editor/language/text-edits.ts";
import { berkasIkut } from "../../src/engine/build/berkas-ikut.ts";
import { sekaligus } from "../../src/engine/util/bertahap.ts";
import { renderPage } from "../../src/host/engine-facade.ts";
import { loadEngine, pasangEngine } from "../../src/host/engine-registry.ts";
import { muatSrcHttp, templat } from "../../src/host/engine-texts.ts";
import { SesiLsp } from "../../src/host/lsp-session.ts";
import { bootVfs, WORKSPACE_ROOT } from "../../src/host/program-host.ts";
import { pecahRantai } from "../../src/host/shell/baris.ts";
import { type OpsiShell, Shell } from "../../src/host/shell.ts";
import type { Vfs } from "../../src/host/vfs.ts";
import { pasangPerangkat } from "../bantuan/perangkat.ts";

// What the bundler does for the app.
vi.mock("node:fs", () => import("../../src/host/shims/fs.ts"));
vi.mock("node:path", () => import("../../src/host/shims/path.ts"));
const folder = (rel: string) => fileURLToPath(new URL(`../../${rel}`, import.meta.url));

let vfs: Vfs;
let shell: Shell;
let layar: string[];
const onBuka = vi.fn();

beforeEach(async () => {
  vfs = bootVfs({ contoh: false });
  vfs.mount(folder("src/engine-texts/template-proyek"), templat);
  vfs.mount(folder("dist/engine/src"), await muatSrcHttp());
  shell = buatShell();
});
afterEach(() => pasangEngine(null));

function buatShell(opsi: OpsiShell = {}): Shell {
  layar = [];
  return new Shell({
    onBuka,
    onKeluaran: ({ kind, text }) => layar.push(`${kind}: ${text}`),
    ...opsi,
  });
}

async function ketik(baris: string, signal?: AbortSignal): Promise<(number | string)[]> {
  layar = [];
  const kode = await shell.jalankan(baris, { signal });
  return [kode, ...layar.slice(1)];
}

/** Types each word's beginning and presses Tab, as the console's input applies what comes back. */
function denganTab(...kata: string[]): string {
  let baris = "";
  for (const awal of kata) {
    const { dari, sampai, pilihan } = shell.lengkapi(baris + awal);
    const ketikan = baris + awal;
    if (pilihan.length !== 1) baris = `${ketikan}${awal.endsWith("/") ? "" : " "}`;
    else {
      const jeda = pilihan[0].endsWith("/") ? "" : " ";
      baris = ketikan.slice(0, dari) + pilihan[0] + jeda + ketikan.slice(sampai);
    }
  }
  return baris.trimEnd();
}

test("sesi pertama seorang pengguna baru, dengan Tab di setiap langkah", async () => {
  const sesi: [string[], string, RegExp][] = [
    [["ba"], "bantuan", /^out: Konsol workspace virtual/],
    [["ls"], "ls", /^out: \(kosong\)$/],
    [["kw", "buat-p", "toko"], "kwg buat-proyek toko", /out: dibuat: toko\/halaman\/beranda\.indo/],
    [["ca", "to", "ru"], "cat toko/rute.kwg", /rute\.halaman\("\/"/],
    [["cd", "to"], "cd toko/", /^$/],
    [["kw", "buat-k", "Kartu"], "kwg buat-komponen Kartu", /out: dibuat: komponen\/kartu\.kwg/],
    [["kw", "ru", "ha", "be"], "kwg run halaman/beranda.indo", /<h1>Halo dari Kawung<\/h1>/],
    [["per", "ha", "be"], "periksa halaman/beranda.indo", /^out: ✓ Tidak ada galat/],
    [
      ["buk", "ha", "be"],
      "buka halaman/beranda.indo",
      /^out: membuka toko\/halaman\/beranda\.indo di editor$/,
    ],
    [["kw", "bui"], "kwg build", /^out: ✓ dist\/ dibangun: 1 rute\.$/],
  ];
  for (const [kata, baris, keluaran] of sesi) {
    expect(denganTab(...kata)).toBe(baris);
    const [kode, ...lines] = await ketik(baris);
    expect([baris, kode]).toEqual([baris, 0]);
    expect(lines.join("\n")).toMatch(keluaran);
  }
  expect(onBuka).toHaveBeenCalledWith(`${WORKSPACE_ROOT}/toko/halaman/beranda.indo`);
  expect(vfs.exists(`${WORKSPACE_ROOT}/toko/dist/manifest.json`)).toBe(true);
});

test("proyek di subfolder: editor, pratinjau, run, build, lingkungan, dan basis data sepakat", async () => {
  const proyek = `${WORKSPACE_ROOT}/toko`;
  const halaman = `${proyek}/halaman/a.indo`;
  const isi = {
    "rute.kwg": 'rute.halaman("/", "halaman/a.indo");',
    "komponen/k.kwg": "komponen K():\n<b>K</b>\n",
    "pustaka/p.indo": 'ekspor tetap p = "P";',
    ".env": "NAMA=N",
    "halaman/a.indo": `pakai K dari "komponen/k.kwg";
pakai { p } dari "pustaka/p.indo";
asinkron fungsi isi() {
  kembalikan K() + p + lingkungan.wajib("NAMA") + tunggu basisData.buka("utama").tanya("select 1");
}
kembalikan isi();`,
  };
  for (const [rel, teks] of Object.entries(isi)) vfs.writeText(`${proyek}/${rel}`, teks);
  const basisDataQuery = vi.fn((root: string) => root);
  const kwgDbRunner = vi.fn(async () => 0);
  const keluaran = `<b>K</b>\nPN${proyek}`;

  expect((await renderPage(halaman, undefined, basisDataQuery)).nilai).toBe(keluaran);
  const diagnostik = vi.fn();
  new SesiLsp({ onDiagnostik: diagnostik }).buka(halaman, isi["halaman/a.indo"]);
  await vi.waitFor(() => expect(diagnostik.mock.calls).toEqual([[expect.any(String), []]]), 30_000);
  shell = buatShell({ basisDataQuery, kwgDbRunner });
  expect(await ketik("kwg run toko/halaman/a.indo")).toEqual([
    0,
    "out: <b>K</b>",
    `out: PN${proyek}`,
  ]);
  expect(await ketik("cd toko/halaman; kwg build; kwg db status")).toEqual([
    0,
    `out: Proyek: ${proyek}`,
    "out: ✓ dist/ dibangun: 1 rute.",
    expect.stringContaining("membutuhkan Node.js 22.16 atau lebih baru"),
  ]);
  expect(vfs.exists(`${proyek}/dist/manifest.json`)).toBe(true);
  expect(kwgDbRunner.mock.calls[0]).toEqual([
    ["db", "status"],
    proyek,
    expect.anything(),
    expect.anything(),
    expect.any(AbortSignal),
  ]);
});

test("editor, periksa, dan build menyebut halaman yang sama bila komponennya mendapat parameter baru", async () => {
  const halaman = `${WORKSPACE_ROOT}/a.indo`;
  const teks = 'pakai K dari "k.kwg";\nkembalikan K(a: 1);\n';
  vfs.writeText(`${WORKSPACE_ROOT}/rute.kwg`, 'rute.halaman("/", "a.indo");');
  vfs.writeText(`${WORKSPACE_ROOT}/k.kwg`, "komponen K(a):\n<b>{{ a }}</b>\n");
  vfs.writeText(halaman, teks);
  expect((await ketik("periksa a.indo && kwg build"))[0]).toBe(0);
  vfs.writeText(`${WORKSPACE_ROOT}/k.kwg`, "komponen K(a, baru):\n<b>{{ a }}</b>\n");
  const pesan =
    'Gagal merender komponen "K": Komponen "K" butuh argumen "baru" yang tidak diberikan';
  const onDiagnostik = vi.fn();
  new SesiLsp({ onDiagnostik }).buka(halaman, teks);
  await vi.waitFor(() => expect(onDiagnostik).toHaveBeenCalled(), 30_000);
  expect(onDiagnostik.mock.calls[0][1]).toMatchObject([{ message: pesan }]);
  expect(await ketik("periksa a.indo")).toEqual([1, `err: a.indo:2:12  galat  ${pesan}`]);
  expect(await ketik("kwg build")).toEqual([
    1,
    "err: ✖ Kesalahan komponen",
    "err: File : a.indo",
    "err: Posisi: baris 2, kolom 12",
    `err: Pesan: ${pesan}`,
  ]);
});

test("masalah di editor mengikuti berkas yang datang dan pergi, siapa pun yang mengubahnya", async () => {
  const isi = {
    "rute.kwg": 'rute.halaman("/", "halaman/a.indo");\n',
    "p.indo": 'pakai Kartu dari "komponen/kartu.kwg";\nkembalikan Kartu(judul: "a");\n',
  };
  await loadEngine();
  const masalah = new Map<string, number>();
  const sesi = new SesiLsp({
    onDiagnostik: (uri, { length }) => masalah.set(uri.slice(uri.lastIndexOf("/") + 1), length),
  });
  for (const [nama, teks] of Object.entries(isi)) {
    vfs.writeText(`${WORKSPACE_ROOT}/${nama}`, teks);
    sesi.buka(`${WORKSPACE_ROOT}/${nama}`, teks);
  }
  const menjadi = (rute: number, halaman: number) =>
    vi.waitFor(
      () => expect(Object.fromEntries(masalah)).toEqual({ "rute.kwg": rute, "p.indo": halaman }),
      { timeout: 30_000 },
    );
  await menjadi(1, 1);
  await ketik("kwg buat-komponen Kartu");
  await menjadi(1, 0);
  await ketik("mkdir halaman && echo '' > halaman/a.indo");
  await menjadi(0, 0);
  await ketik("mv halaman lama");
  await menjadi(1, 0);
  // As a new look at the device finds it.
  const daftar = ["halaman/a.indo", ...Object.keys(isi)].map((path) => ({
    path,
    size: 1,
    mtime: 5,
  }));
  vfs.replaceTreeLazy(WORKSPACE_ROOT, daftar, ["halaman"]);
  await menjadi(0, 1);
  sesi.berhenti();
});

test("halaman yang terbuka diperiksa lagi bila pustaka yang tertutup kehilangan ekspornya", async () => {
  await loadEngine();
  const [halaman, pustaka] = ["a", "p"].map((nama) => `${WORKSPACE_ROOT}/${nama}.indo`);
  vfs.writeText(`${WORKSPACE_ROOT}/rute.kwg`, "");
  vfs.writeText(pustaka, "ekspor tetap x = 1;\n");
  const jumlah = vi.fn();
  const sesi = new SesiLsp({ onDiagnostik: (_uri, { length }) => jumlah(length) });
  sesi.buka(halaman, 'pakai { x } dari "p.indo";\nkembalikan x;\n');
  await vi.waitFor(() => expect(jumlah).toHaveBeenLastCalledWith(0), 30_000);
  vfs.writeText(pustaka, "tetap x = 1;\n");
  await vi.waitFor(() => expect(jumlah).toHaveBeenLastCalledWith(1), 30_000);
  sesi.berhenti();
});

test("ganti nama dan lompatan tepat juga di berkas yang diawali tanda BOM, terbuka atau tidak", async () => {
  const [a, p, c] = ["a", "p", "c"].map((nama) => `${WORKSPACE_ROOT}/${nama}.indo`);
  const isi = new Map([
    [a, '\uFEFFpakai { rata } dari "p.indo";\nrata();\n'],
    [p, "\uFEFFekspor fungsi rata() { }\n"],
    [c, '\uFEFFpakai { rata } dari "p.indo";\nrata();\n'],
  ]);
  vfs.writeText(`${WORKSPACE_ROOT}/rute.kwg`, "");
  for (const [jalur, teks] of isi) vfs.writeText(jalur, teks);
  await loadEngine();
  const sesi = new SesiLsp();
  sesi.buka(a, isi.get(a) ?? "");
  const letak = "pakai { ".length;
  const hasil = await sesi.ubahNama(a, 0, letak, "rerata");
  for (const [jalur, teks] of isi) {
    const baru = applyTextEdits(teks, hasil?.changes[sesi.uri(jalur)] ?? []);
    expect(baru).toBe(teks.replaceAll("rata", "rerata"));
  }
  const definisi = await sesi.definisi(a, 0, letak);
  expect(definisi?.range.start.character).toBe("ekspor fungsi ".length);
});

describe("Tab", () => {
  test.each([
    ["c", ["cd", "cat", "cp", "clear"]],
    ["h", ["help", "head", "history"]],
    ["kwg b", ["build", "buat-proyek", "buat-berkas", "buat-halaman", "buat-komponen", "bantuan"]],
    ["kwg db m", ["migrasi"]],
    ["kwg lisensi ", ["periksa", "catatan", "pilih"]],
    ["ls -", ["-a", "-l"]],
    ["ls;ca", ["cat"]],
    ["echo ';' && ca", ["cat"]],
    ["> x ca", ["cat"]],
    ["cd ", ['"a b"/', "d/"]],
    ["cd .", [".git/"]],
    ["cat d/", ["d/x.txt"]],
    ["cat ~/d/", ["~/d/x.txt"]],
    ['cd "~/a', ['"~/a b"/']],
    ["echo a >d/", ["d/x.txt"]],
    ["cat hilang/", []],
    ["rm -- -", ["./-n"]],
    ["pwd -", ["./-n"]],
  ])("%s", (baris, pilihan) => {
    for (const nama of ["a b/c", "d/x.txt", ".git/x", "-n"])
      vfs.writeText(`${WORKSPACE_ROOT}/${nama}`, "");
    expect(shell.lengkapi(baris).pilihan).toEqual(pilihan);
  });

  test("kursor di tengah kata mengganti seluruh kata", () => {
    expect(shell.lengkapi("ls; heXX -a", 6)).toEqual({
      dari: 4,
      sampai: 8,
      pilihan: ["help", "head"],
    });
    expect(shell.lengkapi('cat "x y', 5)).toEqual({ dari: 4, sampai: 6, pilihan: [] });
    expect(shell.lengkapi("", 99)).toMatchObject({ dari: 0, sampai: 0 });
  });

  const NAMA = [
    "a;pwd",
    "it's.txt",
    "-n",
    "a b.txt",
    'x "y"',
    "c&&d",
    "e\\f",
    "> g",
    "~",
    "é|h",
    "$i `j`",
    "#k [l]*",
    "{m,n}",
    "folder berspasi/",
  ];
  test.each(NAMA)("yang disisipkan dibaca kembali sebagai berkas yang sama: %s", (nama) => {
    const folder = nama.endsWith("/");
    const jalur = `${WORKSPACE_ROOT}/${nama}`;
    vfs.writeText(folder ? `${jalur}isi` : jalur, "");
    for (const awal of [
      "",
      '"',
      "'",
      ...(/^[a-zé]/.test(nama) ? [nama[0], `"${nama[0]}`, `'${nama[0]}`] : []),
    ]) {
      const baris = `cat ${awal}`;
      const { dari, sampai, pilihan } = shell.lengkapi(baris);
      expect(pilihan, baris).toHaveLength(1);
      const lengkap = baris.slice(0, dari) + pilihan[0] + baris.slice(sampai);
      const [, terbaca] = pecahRantai(lengkap)[0].kata;
      expect(shell.abs(terbaca.nilai), lengkap).toBe(jalur.replace(/\/$/, ""));
      if (folder) expect(shell.lengkapi(lengkap).pilihan).toEqual([expect.stringContaining("isi")]);
    }
  });
});

describe("perintah IDE", () => {
  test("kwg format merapikan yang ada di perangkat, juga yang baru diubah program lain", async () => {
    const { backend, berkas } = pasangPerangkat(vfs, {
      "a.indo": "a (1) ;\n",
      "b.indo": "b (1) ;\n",
    });
    const ada = ["a.indo", "b.indo"].map((path) => ({ path, size: 8, mtime: 7 }));
    vfs.replaceTreeLazy(WORKSPACE_ROOT, ada, []);
    const texts: typeof backend.texts = async (jalur) => {
      const hasil = await backend.texts(jalur);
      if (jalur[0] === "b.indo") berkas.set("b.indo", "terminal (2) ;\n");
      return hasil;
    };
    vfs.setBackend({ ...backend, texts });
    expect(await ketik("kwg format .")).toEqual([
      0,
      "out: diformat: a.indo",
      "out: diformat: b.indo",
      "out: 2 berkas diformat, 0 sudah rapi, 0 gagal",
    ]);
    expect(Object.fromEntries(berkas)).toEqual({
      "a.indo": "a(1);\n",
      "b.indo": "terminal(2);\n",
    });
  });

  test("situs yang dibangun juga punya yang tidak ada di daftar: kembaran nama dan isi tautan", async () => {
    const nama = ["logo.png", "Logo.png", "tautan/foto.png"];
    pasangPerangkat(vfs, Object.fromEntries(nama.map((satu) => [satu, ""])));
    const unlisted = ["Logo.png", "tautan"];
    vfs.replaceTreeLazy(WORKSPACE_ROOT, [{ path: nama[0], size: 1, mtime: 5 }], [], { unlisted });
    expect([...sekaligus(berkasIkut(WORKSPACE_ROOT)).keys()].sort()).toEqual(nama.sort());
  });

  test("kwg buat-halaman menambah rute di bawah yang baru ditulis program lain", async () => {
    const { berkas } = pasangPerangkat(vfs, { "rute.kwg": "" });
    vfs.replaceTreeLazy(WORKSPACE_ROOT, [{ path: "rute.kwg", size: 0, mtime: 7 }], []);
    vfs.readText(`${WORKSPACE_ROOT}/rute.kwg`);
    berkas.set("rute.kwg", 'rute.halaman("/", "halaman/a.indo");\n');
    expect((await ketik("kwg buat-halaman b"))[0]).toBe(0);
    expect(berkas.get("rute.kwg")).toBe(
      'rute.halaman("/", "halaman/a.indo");\nrute.halaman("/b", "halaman/b.indo");\n',
    );
  });

  test("periksa menyebut semua temuan; ke berkas hanya peringatan", async () => {
    vfs.writeText(`${WORKSPACE_ROOT}/a.indo`, "awakutu;\ntetap x = ;\n");
    const [kode, ...temuan] = await ketik("periksa a.indo > b");
    expect([kode, temuan]).toEqual([
      1,
      [expect.stringMatching(/^err: a\.indo:2:11 {2}galat {2}Ekspresi/)],
    ]);
    expect(vfs.readText(`${WORKSPACE_ROOT}/b`)).toMatch(/^a\.indo:1:1 {2}peringatan {2}/);
    vfs.writeText(`${WORKSPACE_ROOT}/c.indo`, "awakutu;\n".repeat(250));
    const [kodePeringatan, ...banyak] = await ketik("periksa c.indo");
    expect([kodePeringatan, banyak.length, banyak.at(-1)]).toEqual([
      0,
      201,
      "out: … (50 temuan lagi tidak ditampilkan; panel Masalah menyaringnya)",
    ]);
  });

  test.each([
    ["periksa a.txt", 2, "err: Penggunaan: periksa <berkas.indo>"],
    ["periksa x.indo", 1, "err: ✖ File tidak ditemukan: /workspace/x.indo"],
    ["buka /workspace", 1, "err: buka: /workspace: bukan berkas"],
    ["clear x", 2, "err: Penggunaan: clear"],
    ["history -c -c", 2, "err: Penggunaan: history [-c]"],
    [
      "git status",
      127,
      "err: ✖ git tidak tersedia: konsol ini bukan shell OS (tanpa proses, jaringan, atau paket). Ketik help.",
    ],
    ["Git status", 127, "err: Git: perintah tidak ditemukan. Ketik help."],
  ])("%s", async (...kasus) => {
    const [baris, ...harapan] = kasus;
    expect(await ketik(baris)).toEqual(harapan);
  });

  test("riwayat dan layar dihapus", async () => {
    await ketik("pwd");
    expect(await ketik("history")).toEqual([0, "out:    1  pwd", "out:    2  history"]);
    expect(await ketik("history -c; history")).toEqual([0, "out: Riwayat perintah dihapus."]);
    expect(await ketik("clear")).toEqual([0, "clear: "]);
  });
});

describe("kwg", () => {
  test("keluaran dan kode alat sampai di konsol dan di berkas", async () => {
    expect(await ketik("kwg versi > v; cat v")).toEqual([0, "out: Kawung 0.1.0"]);
    expect((await ketik("kwg apa"))[0]).toBe(2);
    expect(await ketik("kwg preview")).toEqual([
      1,
      expect.stringMatching(/^err: ✖ kwg preview tidak tersedia di Konsol IDE/),
    ]);
    expect(await ketik("kwg run")).toEqual([
      1,
      expect.stringMatching(/^err: ✖ Server pengembangan tidak tersedia/),
    ]);
    expect(await ketik("kwg lsp")).toEqual([
      0,
      expect.stringMatching(/^out: Server bahasa Kawung/),
    ]);
  });

  test("program: keluaran, peringatan, nilai, pengalihan halaman, galat", async () => {
    vfs.writeText(
      `${WORKSPACE_ROOT}/a.indo`,
      'konsol.catat("a");\nkonsol.galat("b");\nawakutu;\nkembalikan { a: 1 };',
    );
    const [kode, ...hasil] = await ketik("kwg run a.indo");
    expect([kode, ...hasil.slice(-3)]).toEqual([0, "out: a", "err: b", "out: { a: 1 }"]);
    expect(hasil).toContain("err: ⚠ Peringatan: awakutu-tertinggal");
    vfs.writeText(`${WORKSPACE_ROOT}/b.indo`, 'kembalikan respons.alihkan("/x");');
    expect(await ketik("kwg run b.indo")).toContainEqual(
      expect.stringMatching(/^out: ↪ Respons 303 mengalihkan ke \/x \(/),
    );
    vfs.writeText(`${WORKSPACE_ROOT}/c.indo`, "tetap a = kosong; a.b;");
    expect((await ketik("kwg run ~/c.indo")).slice(0, 2)).toEqual([1, "err: ✖ Kesalahan eksekusi"]);
    for (const [opsi, pesan] of [
      ["--batas-waktu=0", "--batas-waktu=0 (tanpa batas) tidak diizinkan"],
      ["--batas-total=600001", "maksimum di IDE adalah 600000 ms"],
    ]) {
      expect((await ketik(`kwg run a.indo ${opsi}`)).join("\n")).toContain(pesan);
    }
  });

  test("Hentikan mengakhiri program yang menunggu, dan sisanya tidak menulis lagi", async () => {
    vfs.writeText(`${WORKSPACE_ROOT}/a.indo`, "ulangi(() => konsol.catat(1), 1);");
    const henti = new AbortController();
    const berjalan = ketik("kwg run a.indo; pwd", henti.signal);
    await vi.waitFor(() => expect(layar).toContain("out: 1"), 30_000);
    henti.abort();
    const [kode, ...baris] = await berjalan;
    expect([kode, ...baris.filter((satu) => satu !== "out: 1")]).toEqual([
      130,
      "err: ",
      "err: ■ Dihentikan.",
      "err: ",
    ]);
  });

  test("Hentikan di tengah build menyisakan situs yang lama atau yang baru, dan tidak lebih", async () => {
    const situs = () => vfs.snapshotTree(`${WORKSPACE_ROOT}/dist`);
    const dihentikan = ["err: ", "err: ■ Dihentikan."];
    const bangun = async (isi: string, hentiPada = 0) => {
      vfs.writeText(`${WORKSPACE_ROOT}/halaman/beranda.indo`, `kembalikan "${isi}";`);
      const henti = new AbortController();
      let perubahan = 0;
      const lepas = vfs.subscribe(() => ++perubahan === hentiPada && henti.abort());
      const [kode, ...baris] = await ketik("kwg build", henti.signal);
      lepas();
      if (kode === 130) expect(baris.slice(0, 2)).toEqual(dihentikan);
      return { kode, diminta: henti.signal.aborted };
    };
    await ketik("kwg init");
    await bangun("baru");
    const baru = situs();
    await bangun("lama");
    const lama = situs();
    const berkas = vfs.listFiles(WORKSPACE_ROOT);
    const akhir = new Set<unknown>();
    for (let pada = 1; ; pada++) {
      const { kode, diminta } = await bangun("baru", pada);
      expect(situs()).toEqual(kode === 130 ? lama : baru);
      expect(vfs.listFiles(WORKSPACE_ROOT)).toEqual(berkas);
      if (!diminta) break;
      akhir.add(kode);
      if (kode === 0) await bangun("lama");
    }
    expect([...akhir]).toEqual([130, 0]);
  });

  test("basis data: kueri program dan kwg db lewat perangkat", async () => {
    const kwgDbRunner = vi.fn(async (_argumen, _folder, out: (teks: string) => void) => {
      out("migrasi");
      return 3;
    });
    const basisDataQuery = vi.fn(() => "[]");
    shell = buatShell({ kwgDbRunner, basisDataQuery });
    expect(await ketik("kwg db status")).toEqual([3, "out: migrasi"]);
    expect(kwgDbRunner.mock.calls[0].slice(0, 2)).toEqual([["db", "status"], WORKSPACE_ROOT]);
    for (const minta of ["--bantuan", "--help", "bantuan"]) {
      expect(await ketik(`kwg db ${minta}`)).toContain(
        "out: Penggunaan: kwg db buat <nama>|status|migrasi",
      );
    }
    expect(kwgDbRunner).toHaveBeenCalledTimes(1);
    const penghenti = new AbortController();
    kwgDbRunner.mockImplementationOnce(async () => {
      penghenti.abort();
      return 143;
    });
    expect(await shell.jalankan("kwg db migrasi", penghenti)).toBe(130);
    kwgDbRunner.mockRejectedValueOnce(new Error("sqlite hilang"));
    expect(await ketik("kwg db status")).toEqual([1, "err: ✖ sqlite hilang"]);
    vfs.writeText(
      `${WORKSPACE_ROOT}/a.indo`,
      'asinkron fungsi f() { kembalikan tunggu basisData.buka("utama").tanya("select 1"); }\nkembalikan f();',
    );
    expect((await ketik("kwg run a.indo"))[0]).toBe(0);
    expect(basisDataQuery).toHaveBeenCalledOnce();
    shell = buatShell();
    expect(await ketik("kwg db status")).toEqual([
      1,
      expect.stringMatching(/^err: ✖ kwg db tidak tersedia di konsol IDE/),
    ]);
  });

  test("alat dari paket: modul yang tidak ada, galat, dan selesai tanpa exit", async () => {
    const alat = (naskah: string) =>
      pasangEngine(
        new Map<string, () => Record<string, unknown>>([
          ["info", () => ({ VERSI: "9" })],
          ["eksekusi/pemformat-nilai", () => ({ inspeksi: String })],
        ]),
        naskah,
      );
    alat('#!/usr/bin/env node\nrequire("node:http")');
    expect(await ketik("kwg x")).toEqual([
      1,
      "err: ✖ Galat internal: Modul Node 'http' tidak tersedia di IDE",
    ]);
    alat(
      'console.log(require("../src/info").VERSI, 1); process.exitCode = 2; setTimeout(() => console.log("lambat"), 30);',
    );
    expect(await ketik("kwg x")).toEqual([2, "out: 9 1", "out: lambat"]);
    alat('setTimeout(() => console.log("terlambat"), 1); process.exit(4);');
    expect(await ketik("kwg x")).toEqual([4]);
    await new Promise((lanjut) => setTimeout(lanjut, 20));
    expect(layar).toHaveLength(1);
  });
});
