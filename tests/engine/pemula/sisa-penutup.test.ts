// @test stateless
// The editor writes the end of what is opened. Whoever types it again has it twice, behind any kind of block.

import { expect, test } from "vitest";
import { aksiKode, terapkan } from "../../../src/engine/lsp/aksi.ts";
import { diagnostikDokumen } from "../../../src/engine/lsp/diagnostik.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";

const SELURUHNYA = { start: { line: 0, character: 0 }, end: { line: 99, character: 0 } };

const dokumen = (teks: string) => new Dokumen("file:///proyek/halaman.indo", "kawung", 1, teks);
const polos = (teks: string) => teks.replace(/\s+/g, "");

const BLOK = {
  fungsi: "fungsi f() {\n  konsol.catat(1);\n}",
  kelas: "kelas A {\n  b() {\n  }\n}",
  panggilan: "tunda(() => {\n  konsol.catat(1);\n}, 5);",
  html: "kembalikan html {\n  <p>a</p>\n};",
  klien: 'klien {\n  dengarkan(dokumen, "click", () => {\n    konsol.catat(1);\n  });\n}',
  js_asli: "js_asli {\n  console.log(1);\n}",
  komentar: "/* a\n */",
};
const SISA = ["}", ")", "})", "});", "};", "}}"];
const BAWAH = ["", "\nkonsol.catat(2);"];

test.each(Object.entries(BLOK))("what is left over behind %s can be deleted at once", (_, blok) => {
  const tanpaObat = SISA.flatMap((sisa) =>
    ["", "\n"].flatMap((antara) =>
      BAWAH.flatMap((bawah) => {
        const semula = dokumen(blok + antara + sisa + bawah);
        const hasil = aksiKode(semula, SELURUHNYA, {}).map(({ edit }) =>
          polos(terapkan(semula, edit.changes[semula.uri])),
        );
        return hasil.includes(polos(blok + bawah)) ? [] : [semula.teks];
      }),
    ),
  );
  expect(tanpaObat).toEqual([]);
});

test.each([
  ["<style>\n    p { color: red; }\n    }\n  </style>\n  <p>a</p>", 4],
  ["<h1>a</h1>\n  }\n  <p>b</p><p>c</p>", 3],
])("a brace too many ends an html block before its time: %j", (isi, baris) => {
  const semula = dokumen(`kembalikan html {\n  ${isi}\n};`);
  const [pertama] = diagnostikDokumen(semula);
  const [aksi] = aksiKode(semula, SELURUHNYA, {});
  expect(pertama.range.start.line).toBe(baris - 1);
  expect(polos(terapkan(semula, aksi.edit.changes[semula.uri]))).toBe(
    polos(semula.teks.replace("\n    }\n", "").replace("\n  }\n", "")),
  );
});

test("a line without its semicolon above a leftover bracket: each has its own cure", () => {
  const semula = dokumen("konsol.catat(1)\n})");
  const hasil = aksiKode(semula, SELURUHNYA, {}).map(({ edit }) =>
    terapkan(semula, edit.changes[semula.uri]),
  );
  expect(hasil).toEqual(["konsol.catat(1);\n})", "konsol.catat(1)\n"]);
});
