// @test stateless
import { afterEach, expect, test } from "vitest";
import { ubahNama } from "../../../../src/engine/lsp/navigasi.ts";
import { terapkan } from "../../../../src/engine/lsp/rename/bukti.ts";
import { ProyekUji } from "../proyek-uji.ts";

/**
 * Renames a name that libraries share across the files of a temporary project, and compares the
 * changed texts or the refusal with what is expected. A test gives its files as texts, one of them
 * with the mark ¦ at the cursor. The helper writes them to the disk, renames at the mark and
 * applies the edits to those same texts. It leaves the project in a shared variable for the hook
 * to remove after each test, so it is to be called once per test.
 */
type Berkas = Record<string, string>;

let proyek: ProyekUji;
afterEach(() => proyek.hapus());

/**
 * Renames what the cursor marks in one of the files. Gives the changed files, or the refusal. Files
 * of `terbuka` are open with another text than on the disk.
 */
function ganti(berkas: Berkas, baru: string, terbuka: Berkas = {}): Berkas | string {
  // Open texts replace those on the disk, so this is the state the edits must fit.
  const semua = { ...berkas, ...terbuka };
  const [nama, teks] = Object.entries(semua).find(([, isi]) => isi.includes("¦")) ?? ["", ""];
  // Only the files of `berkas` reach the disk. One that is just in `terbuka` exists for the server
  // as an open document alone.
  proyek = new ProyekUji(
    Object.fromEntries(Object.entries(berkas).map(([n, isi]) => [n, isi.replace("¦", "")])),
  );
  const { dokumen, posisi } = proyek.buka(nama, teks);
  try {
    const { changes } = ubahNama(dokumen, posisi, baru, proyek.opsi(terbuka));
    return Object.fromEntries(
      Object.entries(changes).map(([uri, suntingan]) => {
        // Names instead of uris keep the random temporary folder out of the expected values.
        const di = proyek.nama(uri);
        // If the edits can't be applied, this word takes the place of the text, and the comparison
        // fails on it.
        return [di, terapkan(semua[di].replace("¦", ""), suntingan) ?? "bertumpuk"];
      }),
    );
  } catch (galat) {
    // The string begins with the error's name, by which the refusal tests tell a deliberate
    // GalatNavigasi from a crash.
    return String(galat);
  }
}

const PUSTAKA = "ekspor fungsi hitung(a) { kembalikan a; }\nhitung(1);";

test("pustaka, pengimpor, alias, dan re-ekspor", () => {
  // The rename starts in c.indo, goes through the re-export in b.indo to the declaration, and from
  // there to d.indo. The shorthand `{ hitung }` becomes `{ hitung: jumlahkan }`, because the
  // property's name is part of what the program passes on. e.indo imports from another library and
  // names this one only in a comment, so it must not change.
  const hasil = ganti(
    {
      "pustaka/a.indo": PUSTAKA,
      "pustaka/b.indo": 'ekspor { hitung } dari "./pustaka/a.indo";',
      "halaman/c.indo":
        'pakai {\n  hitung,\n} dari "pustaka/b.indo";\ntetap o = { hit¦ung };\nfetch(o);',
      "halaman/d.indo": 'pakai { hitung sebagai h } dari "./pustaka/a.indo";\nfetch(h);',
      "halaman/e.indo": 'pakai { hitung } dari "lain.indo"; // bukan pustaka/a.indo\nhitung();',
      "lain.indo": "ekspor fungsi hitung() { }",
    },
    "jumlahkan",
  );
  expect(hasil).toEqual({
    "pustaka/a.indo": "ekspor fungsi jumlahkan(a) { kembalikan a; }\njumlahkan(1);",
    "pustaka/b.indo": 'ekspor { jumlahkan } dari "./pustaka/a.indo";',
    "halaman/c.indo":
      'pakai {\n  jumlahkan,\n} dari "pustaka/b.indo";\ntetap o = { hitung: jumlahkan };\nfetch(o);',
    "halaman/d.indo": 'pakai { jumlahkan sebagai h } dari "./pustaka/a.indo";\nfetch(h);',
  });
});

const EKSPOR = { "a.indo": "ekspor tetap x¦ = 1;" };
const IMPOR = 'pakai { x } dari "./a.indo";\nfetch(x);';

test("alias sebuah re-ekspor adalah nama ekspor pustaka itu", () => {
  const hasil = ganti(
    {
      "a.indo": "ekspor tetap x = 1;",
      "b.indo": 'ekspor { x sebagai z¦ } dari "a.indo";',
      "c.indo": 'pakai { z } dari "b.indo";\nfetch(z);',
    },
    "y",
  );
  // a.indo is absent because z begins to exist only in b.indo; the x behind it keeps its name.
  expect(hasil).toEqual({
    "b.indo": 'ekspor { x sebagai y } dari "a.indo";',
    "c.indo": 'pakai { y } dari "b.indo";\nfetch(y);',
  });
});

test("yang terbuka menang atas disk, juga bila belum ada di disk", () => {
  // b.indo is empty on the disk, so an edit in it can only come from the open text.
  const lama = { ...EKSPOR, "b.indo": "" };
  expect(ganti(lama, "y", { "b.indo": IMPOR, "c.indo": IMPOR })).toEqual({
    "a.indo": "ekspor tetap y = 1;",
    "b.indo": 'pakai { y } dari "./a.indo";\nfetch(y);',
    "c.indo": 'pakai { y } dari "./a.indo";\nfetch(y);',
  });
});

test.each<[keterangan: string, berkas: Berkas, penolakan: string]>([
  [
    "nama sudah diekspor",
    { "a.indo": "ekspor tetap x¦ = 1;\nekspor tetap y = 2;" },
    'Pustaka "a.indo" sudah mengekspor "y"',
  ],
  ["nama sudah dipakai pengimpor", { ...EKSPOR, "b.indo": `${IMPOR}\ntetap y = 1;` }, "b.indo: "],
  ["galat sintaks", { ...EKSPOR, "b.indo": `${IMPOR}\nfetch(;` }, "b.indo memuat galat sintaks"],
  [
    "impor lain rusak",
    { ...EKSPOR, "b.indo": `${IMPOR}\npakai { y } dari "b.txt";` },
    "b.indo menyebut pustaka ini tetapi tidak dapat dianalisis",
  ],
  ["blok klien", { ...EKSPOR, "b.indo": `klien {\n${IMPOR}\n}` }, "b.indo (baris 2) memakai"],
  [
    "js_asli",
    { ...EKSPOR, "b.indo": `${IMPOR}\njs_asli {\n  f(x);\n}` },
    '"x" juga muncul di dalam blok js_asli di b.indo',
  ],
  [
    "pustaka standar",
    { "a.indo": 'pakai { kap¦ital } dari "bawaan:teks";\nkapital("");' },
    "Salin pustakanya ke proyek",
  ],
  [
    "re-ekspor pustaka standar",
    { "a.indo": 'ekspor { kap¦ital } dari "bawaan:teks";' },
    "Salin pustakanya ke proyek",
  ],
  ["folder terlalu dalam", { ...EKSPOR, [`${"d/".repeat(13)}b.indo`]: "" }, "lebih dalam dari 12"],
  ["pustaka hilang", { "a.indo": 'pakai { x¦ } dari "b.indo";\nfetch(x);' }, "tidak ditemukan"],
])("menolak: %s", (_keterangan, berkas, penolakan) => {
  const hasil = ganti(berkas, "y");
  expect(hasil).toContain("GalatNavigasi");
  expect(hasil).toContain(penolakan);
});
