// @test stateless
// An error in a client block is told by the line of the page's own file, which the script's map knows.

import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { runInNewContext } from "node:vm";
import { parse } from "acorn";
import { expect, test } from "vitest";
import { kompilasiTeks } from "../../../src/engine/kompilasi/kompilator.ts";
import { rakitSkrip } from "../../../src/engine/server/klien-sajian.ts";

test("every statement of a client block keeps its line", () => {
  const halaman = `klien {
  ubah n = 0;
  fungsi tambah() {
    n += 1;
    tanda_empat(n);
  }
  tambah();
}
tetap judul = "a";
klien {
  tanda_sebelas();
}
kembalikan html { <p>{{ judul }}</p> };
`;
  const { js, peta } = rakitSkrip(kompilasiTeks(halaman).klien);
  const baris = js.split("\n");
  expect(peta).toHaveLength(baris.length);
  const letak = (isi: string) => peta[baris.findIndex((satu) => satu.includes(isi))];
  expect(["tanda_empat(", "tambah();", "tanda_sebelas("].map(letak)).toEqual([5, 7, 11]);
  expect(letak("function dengarkan(")).toBe(0);
});

test("a library's lines are its own, and those of the standard library nobody's", () => {
  const root = mkdtempSync(join(tmpdir(), "kawung-klien-"));
  writeFileSync(join(root, "p.indo"), "\nekspor fungsi f() {\n  tanda_tiga();\n}\n");
  const halaman = `klien {
  pakai { f } dari "p.indo";
  pakai { kapital } dari "bawaan:teks";
  tanda_empat(f, kapital);
}
`;
  const proyek = { root, berkas: "a.indo" };
  const { js, peta } = rakitSkrip(kompilasiTeks(halaman, { proyek }).klien);
  rmSync(root, { recursive: true });
  const baris = js.split("\n");
  expect(peta).toHaveLength(baris.length);
  const letak = (isi: string) => peta[baris.findIndex((satu) => satu.includes(isi))];
  expect(["tanda_tiga(", "function kapital(", "tanda_empat("].map(letak)).toEqual([
    { berkas: "p.indo", baris: 3 },
    0,
    4,
  ]);
});

test("a page's script runs in browsers of 2020", () => {
  const halaman = `klien {
  ubah a = { b: kosong };
  a.b bila_kosong= "a.a";
  konsol.catat(a.b.ganti_semua(".", "-"));
}
`;
  const { js } = rakitSkrip(kompilasiTeks(halaman).klien);
  parse(js, { ecmaVersion: 2020 });
  const tercetak: string[] = [];
  const sekitar = {
    console: { log: (teks: string) => tercetak.push(teks) },
    queueMicrotask: (tugas: () => void) => tugas(),
  };
  const kurang = ["String.prototype.replaceAll", "Array.prototype.at", "Object.hasOwn"];
  runInNewContext(`${kurang.map((nama) => `delete ${nama};`).join("")}${js}`, sekitar);
  expect(tercetak).toEqual(["a-a"]);
});

test("client code reads and writes values as the server does, and leaves the page's built-ins as they are", () => {
  const halaman = `klien {
  tetap isi = [angka.urai_bulat("15.000"), matematika.maks("9", "10")];
  untuk (tetap f dari [() => baru Tanggal("2024-02-30"), () => json.ke_teks([baru Peta()]), () => (5).ke_teks_lokal("id", { mata_uang: 1 })]) {
    coba { f(); } tangkap (galat) { isi.tambah(galat.message); }
  }
  isi.tambah(penyimpanan_lokal.simpan_json("a", baru Peta()));
  konsol.catat(isi.gabung("; "));
}
`;
  const tercetak: string[] = [];
  const console = { log: (teks: string) => tercetak.push(teks) };
  const queueMicrotask = (tugas: () => void) => tugas();
  const milikBrowser = `[Map, Set, JSON, ...[String, Number, Date].map((k) => k.prototype)].flatMap((milik) =>
    Object.entries(Object.getOwnPropertyDescriptors(milik)).map(([nama, { value }]) => nama + value))`;
  const { js } = rakitSkrip(kompilasiTeks(halaman).klien);
  const naskah = `const dulu = ${milikBrowser}; ${js}; String(dulu) === String(${milikBrowser})`;
  const localStorage = { setItem() {} };
  expect(runInNewContext(naskah, { console, queueMicrotask, localStorage })).toBe(true);
  expect(tercetak).toEqual([
    expect.stringMatching(
      /^15000; 10; Tanggal 2024-02-30 tidak ada.*; Peta tidak.*; .*"mata_uang".*; false$/,
    ),
  ]);
});
