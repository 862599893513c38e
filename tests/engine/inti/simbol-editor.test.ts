// @test stateless
import { expect, test } from "vitest";
import { parseToleran } from "../../../src/engine/inti/parser.ts";
import {
  bangunTabelSimbol,
  type KomponenTerimpor,
  type TabelSimbol,
} from "../../../src/engine/inti/simbol.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";

const tabel = (sumber: string, komponen?: KomponenTerimpor[]) =>
  bangunTabelSimbol(parseToleran(tokenisasi(sumber)).program, { editor: true, komponen });

/** Every occurrence as "name@column role kind-of-declaration@its-line", shorthands with a "*". */
function kemunculan({ kemunculan = [] }: TabelSimbol): string[] {
  return kemunculan.map(({ nama, kolom, peran, info, singkat }) =>
    [
      `${nama}@${kolom}${singkat ? "*" : ""}`,
      peran,
      info ? `${info.jenis}@${info.baris}` : "-",
    ].join(" "),
  );
}

test.each([
  ["y = x; tetap x = 1;", ["y@1 tulis -", "x@5 rujukan tetap@1", "x@14 deklarasi tetap@1"]],
  ["f({a, b: a});", ["f@1 rujukan -", "a@4* rujukan -", "a@10 rujukan -"]],
  ["tetap {a, b: c} = o;", ["o@19 rujukan -", "a@8* deklarasi tetap@1", "c@14 deklarasi tetap@1"]],
  ["({a, b: c.d} = o);", ["o@16 rujukan -", "a@3* tulis -", "c@9 rujukan -"]],
  [
    "untuk (ubah i = 0; 1; i += 1) { }",
    ["i@13 deklarasi penghitung-untuk@1", "i@23 tulis penghitung-untuk@1"],
  ],
  [
    "untuk (ubah i = 0; 1; i = i + 1) { }",
    [
      "i@13 deklarasi penghitung-untuk@1",
      "i@27 rujukan penghitung-untuk@1",
      "i@23 tulis penghitung-untuk@1",
    ],
  ],
  [
    "luar: selama (1) { selama (1) { berhenti luar; } }",
    ["luar@1 deklarasi label@1", "luar@42 rujukan label@1"],
  ],
  [
    "((a = x) => { tetap x = a; });\ntetap x = 1;",
    [
      "a@3 deklarasi parameter@1",
      "x@7 rujukan tetap@2",
      "a@25 rujukan parameter@1",
      "x@21 deklarasi tetap@1",
      "x@7 deklarasi tetap@2",
    ],
  ],
  ["tetap json = json.a;", ["json@14 rujukan -", "json@7 deklarasi tetap@1"]],
  ["json.ke_teks(); ubah json = 1;", ["json@1 rujukan -", "json@22 deklarasi ubah@1"]],
  ["ubah a = 1;\nubah a = 2;", ["a@6 deklarasi ubah@1", "a@6 rujukan ubah@1"]],
])("occurrences in %j", (sumber, hasil) => {
  expect(kemunculan(tabel(sumber))).toEqual(hasil);
});

test("refusals are collected, and the earlier declaration lives on", () => {
  const hasil = tabel("ubah a = 1;\nubah a = 2;\ntetap b = 1;\nb = 2;\ntetap __kwg = 3;\nlanjut;");
  expect(hasil.galat?.map((g) => [g.baris, g.kolom])).toEqual([
    [2, 1],
    [4, 1],
    [5, 1],
    [6, 1],
  ]);
  expect(hasil.scopeGlobal.deklarasi.get("a")).toMatchObject({
    baris: 1,
    mulaiBerlaku: { baris: 2, kolom: 12 },
  });
});

test("names of broken statements are known", () => {
  const hasil = tabel("tetap x = ;\nubah [a, b] = ;\ntetap z = (\n");
  const { deklarasi } = hasil.scopeGlobal;
  expect([...deklarasi.keys()]).toEqual(["x", "a", "b", "z"]);
  expect(deklarasi.get("a")).toMatchObject({
    jenis: "ubah",
    rusak: true,
    mulaiBerlaku: { baris: 3 },
  });
  expect(deklarasi.get("z")).toMatchObject({ mulaiBerlaku: null, tidakPernahBerlaku: true });
});

test("broken functions can be called from above", () => {
  const hasil = tabel("f();\nfungsi f( { }\n");
  expect(hasil.resolusi.values().next().value).toMatchObject({
    asal: "user",
    info: { rusak: true },
  });
});

test("components come before the file's own names", () => {
  const kartu = { nama: "Kartu", path: "kartu.kwg", baris: 1, kolom: 7 };
  const hasil = tabel("\n\ntetap Kartu = 1;", [kartu]);
  expect(hasil.galat).toMatchObject([{ baris: 3, kolom: 1 }]);
  expect(hasil.scopeGlobal.deklarasi.get("Kartu")).toMatchObject({
    jenis: "komponen",
    path: "kartu.kwg",
    namaKolom: 7,
  });
});

test("scopes cover their source", () => {
  const hasil = tabel(
    "asinkron fungsi f(a) {\n  pilih (a) { }\n}\nuntuk (tetap x dari y) { }\nselama (1) {",
  );
  const letak = hasil.semuaScope.map(({ jenis, rentang: r, asinkron }) =>
    [jenis, asinkron, r && `${r.awal.baris}:${r.awal.kolom}`, r?.akhir?.baris].join(" "),
  );
  expect(letak).toEqual([
    "global   ",
    "fungsi true 1:1 3",
    "pilih false 2:13 2",
    "untuk false 4:1 4",
    "blok false 4:24 4",
    "selama false 5:12 ",
  ]);
});

test("chains longer than the stack is deep are walked", () => {
  const n = 50_000;
  for (const sumber of [
    `a${" + a".repeat(n)};`,
    `a${" ** a".repeat(1000)};`,
    `a${".b(a)".repeat(n)};`,
  ]) {
    const { resolusi } = tabel(sumber);
    expect(resolusi.size).toBe(sumber.split("a").length - 1);
  }
});
