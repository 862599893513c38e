/** The console's commands, each row a line as typed and what it prints. */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { bootVfs, WORKSPACE_ROOT } from "../../../src/host/program-host.ts";
import { Shell } from "../../../src/host/shell.ts";
import type { Vfs } from "../../../src/host/vfs.ts";
import { matchingLines } from "../../../src/search/matching-lines.ts";
import { pasangPerangkat } from "../../bantuan/perangkat.ts";

// Patterns run in a thread that only browsers have.
vi.mock("../../../src/search/search-thread.ts", () => ({
  SearchThread: class {
    run = async (_work: string, ...parameters: Parameters<typeof matchingLines>) =>
      matchingLines(...parameters);
    close() {}
  },
}));

let vfs: Vfs;
let shell: Shell;
let layar: string[];

beforeEach(() => {
  vfs = bootVfs({ contoh: false });
  layar = [];
  shell = new Shell({ onKeluaran: ({ kind, text }) => layar.push(`${kind}: ${text}`) });
});

function isi(berkas: Record<string, string>): void {
  for (const [rel, teks] of Object.entries(berkas)) vfs.writeText(`${WORKSPACE_ROOT}/${rel}`, teks);
}

async function ketik(baris: string, signal?: AbortSignal): Promise<(number | string)[]> {
  layar = [];
  const kode = await shell.jalankan(baris, { signal });
  return [kode, ...layar.slice(1)];
}

const baris = (n: number, isi = "x") => `${Array.from({ length: n }, () => isi).join("\n")}\n`;

type Kasus = [baris: string, ...harapan: (number | string)[]];

describe("berkas dan folder", () => {
  test.each<Kasus>([
    ["pwd", 0, "out: /workspace"],
    ["pwd x", 2, "err: Penggunaan: pwd"],
    ["cd a.txt", 1, "err: cd: a.txt: bukan folder"],
    ["cd /__kwg__/klien", 1, "err: cd: folder internal engine tidak dapat dibuka"],
    ["cd d; pwd; cd; pwd", 0, "out: /workspace/d", "out: /workspace"],
    ["ls", 0, "out: a.txt  d/  kosong/"],
    ["ls -la d", 0, "out: -       0  .env", "out: -       3  b.txt", "out: d       0  e/"],
    ["ls -x", 2, "err: ls: opsi tidak dikenal -x"],
    [
      "ls hilang kosong",
      1,
      `err: ls: hilang: ${"tidak ada berkas atau folder itu"}`,
      "out: kosong:",
      "out: (kosong)",
    ],
    ["ls -- -x", 1, "err: ls: -x: tidak ada berkas atau folder itu"],
    ["ls -l kosong", 0],
    [
      "mkdir kosong x/y",
      1,
      "err: mkdir: kosong: sudah ada",
      "err: mkdir: x/y: tidak ada berkas atau folder itu",
    ],
    ["mkdir -p x/y && ls x", 0, "out: y/"],
    ["touch a.txt t/u/v.txt; cat a.txt t/u/v.txt", 0, "out: satu", "out: "],
    ["rm ~ / .", 1, ...Array(3).fill("err: rm: menolak menghapus akar workspace")],
    [
      "cd d/e; rm -r ..",
      1,
      "err: rm: ..: folder kerja sedang di sini; cd keluar dulu sebelum menghapusnya",
    ],
    ["rm d", 1, "err: rm: d: adalah folder (pakai -r)"],
    ["rm -r d/e/..; ls d", 0, expect.stringContaining("err: rm: d/e/..: "), "out: b.txt  e/"],
    ["rm -rf d --dry-run; ls d", 0, "err: Penggunaan: rm [-r] [-f] <jalur>...", "out: b.txt  e/"],
    [
      "rm -f *.txt; cp d/* kosong; ls",
      0,
      "err: rm: *.txt: tanda * dan ? tidak memilih berkas di Konsol; sebut namanya",
      "err: cp: d/*: tanda * dan ? tidak memilih berkas di Konsol; sebut namanya",
      "out: a.txt  d/  kosong/",
    ],
    [
      "rm hilang; rm -f hilang; rm -rf d a.txt; ls",
      0,
      "err: rm: hilang: tidak ada berkas atau folder itu",
      "out: kosong/",
    ],
    ["mv a.txt .", 1, "err: mv: a.txt dan . adalah berkas/folder yang sama"],
    ["mv d d/e", 1, "err: mv: tidak dapat memindah d ke dalam dirinya sendiri (d/e)"],
    ["mv hilang x", 1, "err: mv: hilang: tidak ada berkas atau folder itu"],
    ["mv a.txt hilang/b.txt", 1, "err: mv: hilang/b.txt: tidak ada berkas atau folder itu"],
    ["mv a.txt arsip/", 1, "err: mv: arsip/: tidak ada berkas atau folder itu"],
    ["mv ~ /arsip", 1, "err: mv: menolak memindah akar workspace"],
    ["cd d/e; mv ~/d ~/kosong; pwd", 0, "out: /workspace/kosong/d/e"],
    ["cp a.txt kosong && cat kosong/a.txt", 0, "out: satu"],
    ["cp d x", 1, "err: cp: d: adalah folder (pakai -r)"],
    ["cp -r d d/e", 1, "err: cp: tidak dapat menyalin d ke dalam dirinya sendiri (d/e)"],
    ["cp -r d x && ls -a x", 0, "out: .env  b.txt  e/"],
    ["cp a.txt a.txt/b", 1, "err: cp: a.txt/b: bukan folder"],
  ])("%s", async (perintah, ...harapan) => {
    isi({ "a.txt": "satu\n", "d/.env": "", "d/b.txt": "dua" });
    vfs.fs.mkdirSync(`${WORKSPACE_ROOT}/d/e`);
    vfs.fs.mkdirSync(`${WORKSPACE_ROOT}/kosong`);
    expect(await ketik(perintah)).toEqual(harapan);
  });

  test("di luar proyek tidak ada yang ditulis: di sana semuanya hilang bersama aplikasi", async () => {
    isi({ "a.txt": "satu" });
    const perintah = ["cp a.txt /b", "mv a.txt /b", "touch /b", "mkdir /b", "echo x > /b"];
    for (const satu of perintah) {
      expect(await ketik(satu), satu).toEqual([
        1,
        expect.stringContaining("/b: di luar folder proyek"),
      ]);
    }
    expect([vfs.exists("/b"), vfs.readText(`${WORKSPACE_ROOT}/a.txt`)]).toEqual([false, "satu"]);
  });

  test("pohon menyebut folder berat tanpa menelusurinya, kecuali disebut sendiri", async () => {
    isi({ ".env": "", ".git/config": "", "a/b.txt": "", "node_modules/x/y.js": "", "z.txt": "" });
    expect(await ketik("tree")).toEqual([
      0,
      "out: .",
      "out: ├── .git/ (isi tidak ditelusuri)",
      "out: ├── a/",
      "out: │   └── b.txt",
      "out: ├── node_modules/ (isi tidak ditelusuri)",
      "out: └── z.txt",
      "out: 3 folder, 2 berkas",
    ]);
    expect((await ketik("tree node_modules")).slice(2)).toEqual([
      "out: └── x/",
      "out:     └── y.js",
      "out: 1 folder, 1 berkas",
    ]);
  });

  test("panel menunjukkan 500 entri, berkas semuanya", async () => {
    isi(Object.fromEntries(Array.from({ length: 501 }, (_, i) => [`d/${i}`, ""])));
    expect((await ketik("ls d")).at(-1)).toBe(
      "out: … (1 entri lagi tidak ditampilkan; persempit folder atau alihkan ke berkas)",
    );
    expect((await ketik("tree d")).slice(-2)).toEqual([
      "out: … (pohon dipotong pada 500 entri; persempit jalur, mis. tree halaman)",
      "out: 0 folder, 500 berkas ditampilkan",
    ]);
    await ketik("ls d > a; tree d > b");
    expect(vfs.readText(`${WORKSPACE_ROOT}/a`).trim().split("  ")).toHaveLength(501);
    expect(vfs.readText(`${WORKSPACE_ROOT}/b`)).toMatch(/\n0 folder, 501 berkas\n$/);
  });
});

describe("teks", () => {
  test.each<Kasus>([
    ["echo", 0, "out: "],
    ["cat", 2, "err: Penggunaan: cat <berkas>..."],
    [
      "cat a hilang kosong",
      1,
      "out: 1",
      "out: 2",
      "err: cat: hilang: tidak ada berkas atau folder itu",
      "out: ",
    ],
    ["head a", 0, "out: 1", "out: 2", "out: "],
    ["head -n1 a", 0, "out: 1"],
    ["head a -n 1", 0, "out: 1"],
    ["head -n 0 a", 0],
    ...["head -n -1 a", "head -n 1.5 a", "head -n", "head"].map<Kasus>((satu) => [
      satu,
      2,
      "err: Penggunaan: head [-n N] <berkas>",
    ]),
    ["grep 1 a", 0, "out: a:1"],
    ["grep -ni B -r .", 0, "out: d/c.txt:2:ab"],
    ["grep -r ab d/", 0, "out: d/c.txt:ab"],
    ["grep 9 a", 1],
    ["grep 1 hilang a", 2, "err: grep: hilang: tidak ada berkas atau folder itu", "out: a:1"],
    ["grep 1 d", 2, "err: grep: d: adalah folder (pakai -r)"],
    ["grep 1", 2, "err: grep: sebutkan berkas atau pakai -r"],
    ["grep -x 1", 2, "err: Penggunaan: grep [-n] [-i] [-r] <pola> [jalur...]"],
  ])("%s", async (perintah, ...harapan) => {
    isi({ a: "1\n2\n", kosong: "", "d/c.txt": "x\nab\n", ".sembunyi": "ab" });
    expect(await ketik(perintah)).toEqual(harapan);
  });

  test("batas panel, yang tidak berlaku untuk berkas", async () => {
    isi({ a: baris(3000) });
    const [, ...cat] = await ketik("cat a");
    expect([cat.length, cat.at(-1)]).toEqual([
      501,
      "out: … (2500 baris lagi tidak ditampilkan; pakai head -n N a atau alihkan ke berkas)",
    ]);
    const [, ...head] = await ketik("head -n 2000 a");
    expect([head.length, head.at(-1)]).toEqual([
      1001,
      "out: … (head dibatasi 1000 baris di panel; alihkan ke berkas untuk hasil penuh)",
    ]);
    const [, ...grep] = await ketik("grep x a");
    expect([grep.length, grep.at(-1)]).toEqual([
      201,
      "out: … (hasil dibatasi 200 baris pertama di panel; persempit pola/jalur atau alihkan ke berkas)",
    ]);
    await ketik("cat a > b; head -n 2000 a > c; grep x a > d");
    const jumlah = ["b", "c", "d"].map(
      (n) => vfs.readText(`${WORKSPACE_ROOT}/${n}`).split("\n").length - 1,
    );
    expect(jumlah).toEqual([3000, 2000, 3000]);
  });

  test("folder berat dan berkas biner dihitung, tidak dicari", async () => {
    isi({ "dist/a": "x", ".git/b": "x", biner: "x\0", c: "x" });
    expect(await ketik("grep -r x")).toEqual([
      0,
      "out: c:x",
      "out: grep: 2 folder berat (node_modules dll.) tidak ditelusuri; sebut eksplisit bila perlu, mis. grep -r pola dist",
      "out: grep: 1 berkas biner/terlalu besar dilewati",
    ]);
    expect(await ketik("grep -r x dist")).toEqual([0, "out: dist/a:x"]);
    expect(await ketik("grep '[' c")).toEqual([
      2,
      expect.stringContaining("err: grep: pola tidak valid: "),
    ]);
  });

  test("menyalin folder menyalin juga yang tidak terdaftar, atau tidak menyalin apa pun", async () => {
    const isiToko = {
      "a.txt": "a",
      ".git/HEAD": "ref",
      ".git/objects/ab/1": "1",
      "dist/x.js": "x",
    };
    const diToko = Object.entries(isiToko).map(([rel, teks]) => [`toko/${rel}`, teks]);
    const { berkas } = pasangPerangkat(vfs, Object.fromEntries(diToko));
    const folder = ["toko", "toko/.git", "toko/dist"];
    vfs.replaceTreeLazy(WORKSPACE_ROOT, [{ path: "toko/a.txt", size: 1, mtime: 5 }], folder);
    expect(await ketik("ls toko/.git; cp -r toko cadangan && rm -r toko")).toEqual([
      0,
      "out: HEAD  objects/",
    ]);
    expect(Object.fromEntries(berkas)).toEqual(
      Object.fromEntries(Object.entries(isiToko).map(([rel, teks]) => [`cadangan/${rel}`, teks])),
    );
    berkas.set("cadangan/dist/tautan", "");
    expect(await ketik("cp -r cadangan lain && rm -r cadangan")).toEqual([
      1,
      expect.stringContaining("cp: cadangan/dist/tautan: tautan"),
    ]);
    expect([...berkas.keys()].filter((jalur) => !jalur.startsWith("cadangan/"))).toEqual([]);
  });

  test("yang dihentikan di tengah folder menyebut sejauh mana ia sampai", async () => {
    const semua = Array.from({ length: 500 }, (_, i) => `d/${i}`);
    const { backend } = pasangPerangkat(vfs, Object.fromEntries(semua.map((p) => [p, ""])));
    const entri = semua.map((path) => ({ path, size: 0, mtime: 5 }));
    vfs.replaceTreeLazy(WORKSPACE_ROOT, entri, ["d"]);
    const henti = new AbortController();
    vfs.setBackend({
      ...backend,
      save(jalur, ...isi) {
        if (jalur === "e/20") henti.abort();
        return backend.save(jalur, ...isi);
      },
    });
    expect(await ketik("cp -r d e", henti.signal)).toEqual([
      130,
      expect.stringMatching(/^err: cp: dihentikan: \d+ dari 500 berkas sudah tersalin$/),
    ]);
  });

  test("yang bukan teks UTF-8 tidak dicetak, disalin, atau ditambahi", async () => {
    const { berkas, catatan } = pasangPerangkat(vfs, { "d/foto": "\x89PNG" });
    vfs.replaceTreeLazy(WORKSPACE_ROOT, [{ path: "d/foto", size: 4, mtime: 0 }], ["d"]);
    expect(await ketik("cat d/foto")).toEqual([
      1,
      expect.stringContaining("cat: d/foto: berkas biner"),
    ]);
    expect(await ketik("head d/foto")).toEqual([
      1,
      expect.stringContaining("head: d/foto: berkas biner"),
    ]);
    expect(await ketik("cp -r d e && rm -r d")).toEqual([
      1,
      expect.stringContaining("cp: d/foto: berkas biner"),
    ]);
    expect(await ketik("echo x >> d/foto")).toEqual([
      1,
      expect.stringContaining("✖ tidak dapat menulis d/foto: bukan berkas teks"),
    ]);
    expect([berkas.size, catatan.some((satu) => /^(write|mkdir|remove)/.test(satu))]).toEqual([
      1,
      false,
    ]);
  });

  test("keluaran yang dialihkan berhenti pada 2 MB", async () => {
    isi({ a: baris(100_000, "0123456789") });
    expect(await ketik("cat a a a > b")).toEqual([
      1,
      "err: ✖ b: keluaran dipotong pada 2 MB, batas sebuah berkas",
    ]);
    const hasil = vfs.readText(`${WORKSPACE_ROOT}/b`);
    expect([hasil.length, hasil.endsWith("9\n")]).toEqual([Math.floor(2 ** 21 / 11) * 11, true]);
  });
});
