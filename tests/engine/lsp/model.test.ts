// @test stateless
import { describe, expect, test } from "vitest";
import { tokenisasiPulih } from "../../../src/engine/kompilasi/urai.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { dalamRentang, kedalaman, ModelDokumen, modelDari } from "../../../src/engine/lsp/model.ts";
import { siapkanSumber } from "../../../src/engine/lsp/sumber.ts";
import { programAcak } from "../../bantuan/program-acak.ts";

/** A model, and the place (from 1) of the "|" in its text. */
function model(bertanda: string) {
  const sebelum = bertanda.split("|")[0].split("\n");
  return {
    model: new ModelDokumen(bertanda.replace("|", "")),
    posisi: { baris: sebelum.length, kolom: (sebelum.at(-1) ?? "").length + 1 },
  };
}

function terlihat(bertanda: string): string {
  const { model: m, posisi } = model(bertanda);
  // Sorted, because the order in which scopes add their names is not what these tests are about.
  return [...m.terlihatDi(posisi).terlihat.keys()].sort().join(" ");
}

describe("persiapan sumber", () => {
  test("jumlah baris tetap, dan yang diambil tercatat", () => {
    // Eleven lines with each kind of construct that is taken out before parsing, followed by one
    // ordinary statement.
    const teks = [
      'pakai Kartu dari "./kartu.kwg";',
      "pakai {",
      "  a,",
      '} dari "p.indo";',
      "js_asli {",
      "  let x;",
      "}",
      "klien {",
      "  catat();",
      "}",
      "tetap b = a;",
    ].join("\n");
    const siap = siapkanSumber(teks);
    // The lines taken out must leave their line breaks behind; otherwise positions in the prepared
    // source would no longer match the document.
    expect(siap?.bersih.split("\n")).toHaveLength(11);
    expect(siap).toMatchObject({
      impor: ["Kartu"],
      daftarPustaka: [{ path: "p.indo", baris: 2, barisAkhir: 4 }],
      blokJs: [{ baris: 5, akhir: 6, badan: "  let x;" }],
      blokKlien: [{ baris: 7, akhir: 9 }],
    });
  });

  test.each([
    ["komponen dua kali", 'pakai A dari "a.kwg";\npakai A dari "b.kwg";'],
    ["js_asli tidak ditutup", "js_asli {\n"],
    ["klien tidak ditutup", "klien {\n"],
  ])("%s tidak dapat disiapkan, dan modelnya kosong", (_, teks) => {
    // Construction must succeed even when preparation gives null, since an editor holds such text
    // all the time while someone types.
    const kosong = new ModelDokumen(teks);
    expect([kosong.siap, kosong.tabel, kosong.kemunculan, kosong.dipakaiDiJsAsli("x")]).toEqual([
      null,
      null,
      [],
      false,
    ]);
    // The answer keeps its full shape with neutral values, so a caller can read the fields without
    // first testing for an empty model.
    expect(kosong.terlihatDi({ baris: 1, kolom: 1 })).toEqual({
      terlihat: new Map(),
      dalamAsinkron: false,
      tingkatMaks: 0,
      dalamPilih: false,
    });
  });

  test("impor pustaka yang belum selesai tidak menghalangi yang lain", () => {
    const { siap } = new ModelDokumen('pakai { a } dari ";\ntetap b = 1;');
    // The optional chaining cannot hide a failure: a null preparation would give undefined twice,
    // not an empty list and null.
    expect([siap?.daftarPustaka, siap?.praProses]).toEqual([[], null]);
  });
});

describe("token dari sumber yang rusak", () => {
  // Compares the repaired source by line. A replaced character or operator is padded to its old
  // width, "&&" becoming "+" and a space, so the columns after it stay valid. An unclosed string,
  // or more stray characters than the limit, cuts the source before the bad line instead.
  const baris = (teks: string) => tokenisasiPulih(teks).sumber.split("\n");
  test.each<[string, string, string[]]>([
    ["karakter asing dikosongkan", "a;\nb § c;", ["a;", "b   c;"]],
    ["operator yang salah diganti", "a;\nb && c;\nd;", ["a;", "b +  c;", "d;"]],
    ["string yang tidak ditutup memotong", 'a;\nb = "c;\nd;', ["a;"]],
    ["sesudah 25 karakter dipotong", `a;\n${"§".repeat(30)}\nb;`, ["a;"]],
    ["rusak di baris pertama", '"a', [""]],
  ])("%s", (_, teks, hasil) => expect(baris(teks)).toEqual(hasil));

  test("teks dengan banyak baris rusak habis tanpa token, dan tetap punya model", () => {
    // Every line opens a string that is never closed, so cutting at the damage leaves no statement
    // to keep.
    const teks = 'x = "a\n'.repeat(9);
    expect(tokenisasiPulih(teks).token.length).toBeLessThan(2);
    expect(new ModelDokumen(teks).terpotong).toBe(true);
  });
});

describe("nama yang terlihat", () => {
  // Functions are visible throughout their block, a constant only after its declaration. Its own
  // initial value is too early, unless the use sits in a function there, which runs later. A
  // position right before an opening brace is still outside the block, one right before the
  // closing brace is inside.
  test.each([
    ["fungsi sebelum deklarasinya", "|\nfungsi f() { }", "f"],
    ["tetap sesudah posisinya", "|\ntetap a = 1;", ""],
    ["di nilai awalnya sendiri", "tetap a = | 1;", ""],
    ["di fungsi dalam nilai awalnya sendiri", "tetap a = () => { | };", "a"],
    ["parameter dan luar", "ubah a = 1;\nfungsi f(b) { | }\nubah c = 1;", "a b f"],
    ["awal blok masih di luar", "jika (benar) |{ fungsi f() { } }", ""],
    ["akhir blok masih di dalam", "jika (benar) { fungsi f() { } |}", "f"],
    ["yang terdalam menang", "ubah a = 1;\nfungsi f(a) { | }", "a f"],
  ])("%s", (_, teks, nama) => expect(terlihat(teks)).toBe(nama));

  test("lingkup tahu fungsi asinkron dan badan pilih", () => {
    const di = (teks: string) => {
      const { model: m, posisi } = model(teks);
      const { dalamAsinkron, dalamPilih, tingkatMaks } = m.terlihatDi(posisi);
      return [dalamAsinkron, dalamPilih, tingkatMaks];
    };
    // An inner ordinary function ends the asynchronous context of the outer one, while the level
    // goes on rising from 1 to 2.
    expect(di("asinkron fungsi f() { | }")).toEqual([true, false, 1]);
    expect(di("asinkron fungsi f() { fungsi g() { | } }")).toEqual([false, false, 2]);
    expect(di("pilih (1) { kasus 1: | }")).toEqual([false, true, 1]);
  });

  // Checks the model's scope lookup against a plain search through all scopes, which is slow but
  // easy to trust as a yardstick.
  test("lingkup terdalam sama dengan yang dicari satu per satu, juga di program terpotong", () => {
    for (let benih = 1; benih <= 12; benih++) {
      const program = programAcak(benih);
      // Seed 1 keeps a twelfth of its program and seed 12 the whole, so most rounds end in the
      // middle of a construct. The seed also names the program in a failure.
      const m = new ModelDokumen(program.slice(0, (program.length * benih) / 12));
      for (const token of m.tokens) {
        let terdalam = m.tabel?.scopeGlobal;
        for (const scope of m.tabel?.semuaScope ?? []) {
          // Scopes without a range cannot be matched to a position; the global scope needs none,
          // being the starting value.
          if (!terdalam || !scope.rentang || !dalamRentang(scope.rentang, token)) continue;
          if (kedalaman(scope) > kedalaman(terdalam)) terdalam = scope;
        }
        // Identity is reduced to a boolean, so a failure shows the seed and position instead of
        // two large scope objects.
        expect(m.scopeDi(token) === terdalam, `benih ${benih}, ${token.baris}:${token.kolom}`).toBe(
          true,
        );
      }
    }
  });

  test("kunci literal objek, masing-masing sekali", () => {
    // The mark stands after both declarations, since the lookup follows visibility. Plain, quoted
    // and method keys all count, the repeated "a" once, and a value that is not an object literal
    // gives null.
    const { model: m, posisi } = model(
      'tetap o = { a: 1, "b": 2, a: 3, c() { } };\ntetap s = 1;\n|',
    );
    const kunci = (nama: string) => {
      const info = m.cariNama(nama, posisi);
      return info && m.kunciObjek(info);
    };
    expect([kunci("o"), kunci("s")]).toEqual([["a", "b", "c"], null]);
  });
});

describe("kemunculan", () => {
  const dari = (bertanda: string) => {
    const { model: m, posisi } = model(bertanda);
    // A cursor directly behind the last letter still hits the name: in "ubah ab" the name fills
    // columns 6 and 7 and column 8 is accepted, but 9 is not.
    const info = m.entriDi(posisi.baris, posisi.kolom)?.info;
    if (!info) return null;
    const { entri, lengkap } = m.kemunculanDari(info);
    // Puts line, column and role in one string, in the order of the model, next to the flag that
    // says whether the list is complete.
    return [entri.map((e) => `${e.baris}:${e.kolom} ${e.peran}`).join(", "), lengkap];
  };
  // The import row has a CRLF in it, which must not shift the later reference at 4:14. In the
  // damaged statement the second "a" follows a dot, so it is a member and not counted.
  test.each<[string, string, [string, boolean] | null]>([
    [
      "tepat di belakang nama",
      "ubah ab| = 1;\nab = ab;",
      ["1:6 deklarasi, 2:1 tulis, 2:6 rujukan", true],
    ],
    ["satu kolom lebih jauh", "ubah ab |= 1;", null],
    [
      "nama impor ada di tempat tertulisnya",
      'pakai {\n  x sebagai |y,\n} dari "p.indo";\r\nkonsol.catat(y);',
      ["2:13 deklarasi, 4:14 rujukan", true],
    ],
    [
      "pernyataan rusak dicari lewat token, bukan anggota",
      "tetap a| = 1;\na.a + + ;\na;",
      ["1:7 deklarasi, 2:1 rujukan, 3:1 rujukan", true],
    ],
  ])("%s", (_, teks, hasil) => expect(dari(teks)).toEqual(hasil));

  test.each(["tetap a = 1\nb = 2;", "tetap a = x.\nb++;"])(
    "baris sesudah titik koma yang terlupa tetap terbaca: %j",
    (teks) => {
      // Only the presence of "b" is asked for, because the damaged line before it may add names of
      // its own.
      expect(new ModelDokumen(teks).kemunculan.map(({ nama }) => nama)).toContain("b");
    },
  );

  test("komponen terimpor berada di kolom namanya", () => {
    // In the first line two spaces, the keyword and two more spaces take nine characters, so the
    // name starts at column 10 counted from 1.
    const teks = '  pakai  Kartu dari "k.kwg";\n/* x\n*/ pakai Lain dari "l.kwg";';
    expect(new ModelDokumen(teks).komponen.map(({ kolom }) => kolom)).toEqual([10, 1]);
  });

  test.each([
    ["x", true],
    ["y", false],
    ["ab", false],
  ])("%s di js_asli: %s", (nama, dipakai) => {
    // "y" appears only behind a dot and "ab" only as part of "abc"; neither is a use of a variable
    // with that name.
    expect(new ModelDokumen("js_asli {\n  x(o.y, abc);\n}").dipakaiDiJsAsli(nama)).toBe(dipakai);
  });
});

// Identity matters here: asking twice must return the same object, while an edit of the same
// document must give a new one, or answers would describe the old text.
test("satu model per teks", () => {
  const dokumen = new Dokumen("file:///a.indo", "kawung", 1, "tetap a = 1;");
  const pertama = modelDari(dokumen);
  expect(modelDari(dokumen)).toBe(pertama);
  dokumen.terapkan({ text: "tetap b = 1;" });
  expect(modelDari(dokumen)).not.toBe(pertama);
});

test("pohon yang lebih dalam daripada tumpukan memberi model, bukan kegagalan", () => {
  // Two hundred thousand additions nest just as deep in the tree, which a recursive walk could not
  // follow. The source is valid, so no error region may be reported either.
  const dalam = `tetap a = ${"1 + ".repeat(200_000)}1;`;
  expect(new ModelDokumen(dalam).wilayahGalat).toEqual([]);
});
