// @test stateless
import { describe, expect, test } from "vitest";
import { importFault } from "../../../src/workspace/model/archive-entries.ts";
import { readProjectArchive } from "../../../src/workspace/model/project-archive.ts";
import { validProjectName } from "../../../src/workspace/model/project-name.ts";
import { type EntriTulis, tulisZip } from "../../bantuan/zip.ts";

const entry = (nama: string, isi: string | Uint8Array = "x"): EntriTulis => ({
  nama,
  isi: nama.endsWith("/") ? "" : isi,
});
const read = (entries: EntriTulis[], name = "toko.zip") =>
  readProjectArchive(tulisZip(entries), name);
const refusal = (...entries: EntriTulis[]) => {
  const result = read(entries);
  return result.ok ? null : result.message;
};

test("a project zipped with its folder gives the folder's texts, and names what is left out", () => {
  const result = read([
    entry("toko/"),
    entry("toko/README", "\ufeffhai"),
    entry("toko/halaman/beranda.indo", "é"),
    entry("toko/kosong/"),
    entry("toko/gambar/logo.png"),
    entry("toko/CATATAN"),
    entry("toko/dist/"),
    entry("toko/dist/index.txt"),
    entry("toko/dist/gambar/logo.png"),
    entry("toko/data/toko.db"),
    entry("toko/data/excel.csv", Uint8Array.of(0xff)),
    entry("toko/.DS_Store"),
    entry("toko/gambar/Thumbs.db"),
    entry("toko/Icon\r"),
    entry("__MACOSX/toko/._README"),
    { ...entry("toko/tautan.txt"), unix: 0xa1ff },
  ]);
  expect(result).toEqual({
    ok: true,
    archive: {
      name: "toko",
      files: { README: "hai", "halaman/beranda.indo": "é" },
      dirs: ["kosong"],
      skipped: [
        { path: "gambar/logo.png", reason: "bukan teks" },
        { path: "CATATAN", reason: "jenis berkas tidak didukung" },
        { path: "dist", reason: "namanya biasa dipakai build, paket, atau git" },
        { path: "data/toko.db", reason: "basis data" },
        { path: "tautan.txt", reason: "tautan tidak diikuti" },
        { path: "data/excel.csv", reason: "bukan teks UTF-8" },
      ],
    },
  });
  const flat = read([entry("a.txt"), entry("b/c.txt"), entry("b/")]);
  expect(flat).toMatchObject({ archive: { files: { "a.txt": "x", "b/c.txt": "x" }, dirs: ["b"] } });
  for (const beside of ["gambar/logo.png", "migrasi/"]) {
    const bare = read([entry("halaman/beranda.indo"), entry(beside)]);
    expect(bare).toMatchObject({ archive: { files: { "halaman/beranda.indo": "x" } } });
  }
});

const CANNOT = "ZIP proyek tidak dapat dibaca: ";
const RENAME = "Ganti namanya dulu, lalu buat lagi ZIP-nya.";
test.each<[string, EntriTulis[]]>([
  [`${CANNOT}Jalur berbahaya atau tidak valid dalam ZIP: /etc/x`, [entry("/etc/x")]],
  [`${CANNOT}Jalur berbahaya atau tidak valid dalam ZIP: a/../b`, [entry("a/../b")]],
  [`${CANNOT}Nama tidak valid dalam ZIP: a/con.txt. ${RENAME}`, [entry("a/con.txt")]],
  [`${CANNOT}Nama tidak valid dalam ZIP: a/b.. ${RENAME}`, [entry("a/b.")]],
  [`${CANNOT}Nama tidak valid dalam ZIP: a/__KWG__x. ${RENAME}`, [entry("a/__KWG__x")]],
  [`${CANNOT}Nama tidak valid dalam ZIP: a\\b. ${RENAME}`, [entry("a\\b")]],
  [
    `${CANNOT}Jalur terlalu dalam (batas 128 tingkat) dalam ZIP: ${"a/".repeat(40)}…`,
    [entry(`${"a/".repeat(128)}b.txt`)],
  ],
  [
    `${CANNOT}Nama dalam ZIP terlalu panjang (batas 255 byte): ${"é".repeat(80)}…`,
    [entry(`a/${"é".repeat(128)}`)],
  ],
  [
    `${CANNOT}Entri ZIP duplikat atau berbeda huruf besar/kecil: A.TXT`,
    [entry("a.txt"), entry("A.TXT")],
  ],
  [
    `${CANNOT}Folder ZIP hanya berbeda huruf besar/kecil: Src dan src. Samakan ejaannya agar proyek tetap bisa diekspor/diimpor utuh.`,
    [entry("Src/a.indo"), entry("src/b.indo")],
  ],
  [
    `${CANNOT}catatan.md adalah berkas, bukan folder, jadi catatan.md/x.md tidak bisa berada di dalamnya.`,
    [entry("catatan.md"), entry("catatan.md/x.md")],
  ],
  [
    `${CANNOT}catatan.md dipakai sebagai folder oleh berkas lain dalam ZIP, jadi tidak bisa juga menjadi berkas.`,
    [entry("catatan.md/x.md"), entry("catatan.md")],
  ],
  [`${CANNOT}Berkas ZIP melebihi batas 1 MB: a.txt`, [entry("a.txt", "x".repeat(1_000_001))]],
  [
    `${CANNOT}entri ZIP terenkripsi tidak didukung: a.txt. Buat ZIP tanpa kata sandi`,
    [{ ...entry("a.txt"), bendera: 0x801 }],
  ],
  [
    `${CANNOT}nama berkas dalam ZIP bukan UTF-8 yang valid: caf\x82.txt. Buat ulang ZIP dengan nama UTF-8`,
    [{ nama: Uint8Array.from("caf\x82.txt", (c) => c.charCodeAt(0)), isi: "x" }],
  ],
  [
    `${CANNOT}Ukuran hasil ekstraksi ZIP melampaui batas keamanan 24 MB.`,
    [{ ...entry("a.png"), ukuranAsli: 25_165_825 }],
  ],
  [
    "Ukuran total berkas proyek melampaui batas 4 MB.",
    [1, 2, 3, 4, 5].map((n) => entry(`${n}.txt`, "x".repeat(1_000_000))),
  ],
  [
    "ZIP proyek rusak: isi a.txt tidak cocok dengan CRC/ukuran di direktori ZIP. Buat atau unduh ulang arsipnya.",
    [{ ...entry("a.txt", "x".repeat(5000)), ukuranAsli: 100 }],
  ],
  [
    "ZIP tidak berisi berkas teks proyek yang didukung. 2 entri dilewati (a.png: bukan teks; a.txt: bukan teks UTF-8).",
    [entry("a.png"), entry("b/"), entry("a.txt", "\0")],
  ],
  ["ZIP tidak berisi berkas teks proyek yang didukung.", [entry(".DS_Store")]],
])("%s", (message, entries) => {
  expect(refusal(...entries)).toBe(message);
});

test("the number of entries and the size of the archive have their limits", () => {
  const many = (count: number, name: (i: number) => string) =>
    Array.from({ length: count }, (_, i) => entry(name(i)));
  const folders = many(1500, (i) => `f${i}/`);
  expect(read([...folders, ...many(500, (i) => `${i}.txt`)]).ok).toBe(true);
  expect(refusal(...many(501, (i) => `${i}.txt`))).toContain("lebih dari 500 berkas proyek");
  expect(refusal(...folders, ...folders)).toContain("lebih dari 2.000 entri");
  for (const [size, message] of [
    [0, "Arsip ZIP kosong."],
    [15_728_641, "Arsip melebihi batas 15 MB."],
    [
      100,
      "ZIP proyek tidak dapat dibaca: direktori ZIP tidak ditemukan (arsip rusak atau terpotong).",
    ],
  ] as const) {
    expect(readProjectArchive(new Uint8Array(size), "a.zip")).toEqual({ ok: false, message });
  }
});

test.each([
  [2000, "a.png", 1, null],
  [2001, "a.png", 1, "Arsip berisi lebih dari 2.000 entri."],
  [501, "a.txt", 1, "Arsip berisi lebih dari 500 berkas proyek."],
  [2, "a.png", 13_000_000, "Ukuran hasil ekstraksi ZIP melampaui batas keamanan 24 MB."],
])("the export knows whether %i files like %s come back", (count, name, size, fault) => {
  const files = Array.from({ length: count }, (_, i) => ({ path: `${i}${name}`, size }));
  expect(importFault(files)).toBe(fault);
});

test("accents that another computer has written apart are stored as a keyboard types them", () => {
  const result = read([
    entry("kafe\u0301/"),
    entry("kafe\u0301/menu\u0308.indo"),
    entry("kafé/a.indo"),
  ]);
  expect(result).toMatchObject({ archive: { files: { "men\u00fc.indo": "x", "a.indo": "x" } } });
});

describe("names", () => {
  test.each([
    ["Proyek Saya (1).zip", "Proyek-Saya-1"],
    ["Kafe\u0301 Ibu.zip", "Kafe-Ibu"],
    ["..toko-.ZIP", "toko"],
    [`${"a".repeat(47)}-b.zip`, "a".repeat(47)],
    ["con.zip", "proyek-impor"],
    ["__init.zip", "proyek-impor"],
    ["dist.zip", "proyek-impor"],
  ])("%s becomes %s", (file, name) => {
    expect(read([entry("a.txt")], file)).toMatchObject({ archive: { name } });
  });

  test("a project needs a name that every system takes and the editor shows", () => {
    const names = ["web-1", "2024", "a.b_c", "a".repeat(48)];
    const refused = [
      "",
      "a".repeat(49),
      ".a",
      "-a",
      "a.",
      "a b",
      "é",
      "CON",
      "lpt1",
      "node_modules",
    ];
    expect(names.filter(validProjectName)).toEqual(names);
    expect(refused.filter(validProjectName)).toEqual([]);
  });
});
