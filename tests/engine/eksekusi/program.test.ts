// @test longest
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { runInNewContext } from "node:vm";
import { afterEach, beforeEach, expect, test } from "vitest";
import { jalankanProgram } from "../../../src/engine/eksekusi/program.ts";
import { jalankanKasus, KASUS_PROGRAM } from "../../bantuan/kasus-program.ts";

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "kawung-program-"));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

function tulis(berkas: Record<string, string>) {
  for (const [rel, teks] of Object.entries(berkas)) {
    mkdirSync(dirname(join(root, rel)), { recursive: true });
    writeFileSync(join(root, rel), teks);
  }
}

test.each(KASUS_PROGRAM)("$nama", async (kasus) => {
  tulis(kasus.berkas);
  expect(await jalankanKasus(jalankanProgram, root, kasus)).toEqual(kasus.harapan);
});

test("kueri basis data yang tidak dikembalikan tetap ditunggu", async () => {
  tulis({
    "a.indo":
      'asinkron fungsi baca() {\n  konsol.catat(tunggu basisData.buka("utama").tanya("select 1"));\n  untuk (ubah i = 0; i < 3; i++) { }\n  konsol.catat("selesai");\n}\nbaca();',
  });
  const keluaran: string[] = [];
  await jalankanProgram(join(root, "a.indo"), {
    basisDataQuery: () => new Promise((jawab) => setTimeout(jawab, 20, ["baris"])),
    onKonsol: (_jenis, teks) => keluaran.push(teks),
  });
  expect(keluaran).toEqual(["[ 'baris' ]", "selesai"]);
});

test("perulangan blok klien berdetak bagi yang memintanya, dan menyebut tempatnya", async () => {
  tulis({
    "p.indo": "ekspor fungsi f() {\n  selama (benar) { }\n}\n",
    "a.indo": 'klien {\n  pakai { f } dari "p.indo";\n  selama (benar) { f(); }\n}\n',
  });
  const detak = async (detakKlien?: boolean) => {
    const { klien } = await jalankanProgram(join(root, "a.indo"), { detakKlien });
    return klien?.js.match(/__kwg_tik\(.*?\)/g);
  };
  expect(await detak()).toBeNull();
  expect(await detak(true)).toEqual([
    '__kwg_tik(1, "p.indo")',
    '__kwg_tik(2, "p.indo")',
    "__kwg_tik(3)",
  ]);
});

test("blok klien dan pustakanya boleh punya nama yang dipakai halaman sendiri", async () => {
  tulis({
    "p.indo": "ekspor tetap Object = 5;",
    "a.indo":
      'klien {\n  pakai { Object } dari "p.indo";\n  tetap Map = [];\n  tetap Symbol = 1;\n  konsol.catat(Object, Map, Symbol);\n}\n',
  });
  const { klien } = await jalankanProgram(join(root, "a.indo"));
  const tercetak: unknown[] = [];
  const console = { log: (...nilai: unknown[]) => tercetak.push(...nilai) };
  const queueMicrotask = (tugas: () => void) => tugas();
  runInNewContext(klien?.js ?? "", { console, queueMicrotask, window: {} });
  expect(tercetak).toEqual([5, [], 1]);
});

test("yang dicetak sesudah program berakhir tidak sampai ke konsol", async () => {
  tulis({ "a.indo": 'basisData.buka("a").tanya("x").then(konsol.catat);' });
  const keluaran: string[] = [];
  let jawab: (nilai: unknown) => void = () => {};
  const jalan = jalankanProgram(join(root, "a.indo"), {
    batasTotalMs: 50,
    basisDataQuery: () => new Promise((lanjut) => (jawab = lanjut)),
    onKonsol: (_jenis, teks) => keluaran.push(teks),
  });
  await expect(jalan).rejects.toThrow("Melewati batas waktu total 50 ms");
  jawab("terlambat");
  await new Promise((lanjut) => setTimeout(lanjut, 5));
  expect(keluaran).toEqual([]);
});

test.each([
  ["menunggu timer", "tunda(() => {}, 5000);"],
  ["menunggu janji", "kembalikan baru Janji(() => {});"],
  [
    "berputar tanpa henti",
    "asinkron fungsi f() { selama (benar) { tunggu baru Janji(r => tunda(r, 0)); } }\nf();",
  ],
])("tombol berhenti menghentikan program yang %s", async (_nama, teks) => {
  tulis({ "a.indo": teks });
  const penghenti = new AbortController();
  const jalan = jalankanProgram(join(root, "a.indo"), { signal: penghenti.signal });
  setTimeout(() => penghenti.abort(), 20);
  await expect(jalan).rejects.toMatchObject({
    message: "Dihentikan oleh pengguna",
    dihentikan: true,
    batasWaktu: false,
  });
});

test("yang diubah sebuah program pada bahasanya berakhir bersamanya", async () => {
  tulis({
    "ubah.indo": `Object.defineProperty(Error.prototype, "pesan", { value: 1, configurable: false });
Date.now = () => 0;
js_asli {
  Object.prototype.sisa = 1;
  Array.prototype.at = null;
}
kembalikan [].sisa;`,
    "lain.indo": "kembalikan [Date.now() > 0, [].sisa, [1].at(0)];",
  });
  expect(await jalankanProgram(join(root, "ubah.indo"))).toMatchObject({ nilai: 1 });
  expect(await jalankanProgram(join(root, "lain.indo"))).toMatchObject({
    nilai: [true, null, 1],
  });
  expect([Reflect.get({}, "sisa"), [1].at(0)]).toEqual([undefined, 1]);
});
