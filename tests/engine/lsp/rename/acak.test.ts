// @test stateless longest
// A rename keeps what a program does, or is refused with a reason.

import { minifySync } from "vite";
import { expect, test } from "vitest";
import { Dokumen } from "../../../../src/engine/lsp/dokumen.ts";
import { modelDari } from "../../../../src/engine/lsp/model.ts";
import { GalatNavigasi } from "../../../../src/engine/lsp/navigasi/galat.ts";
import { ubahNama } from "../../../../src/engine/lsp/navigasi.ts";
import { terapkan } from "../../../../src/engine/lsp/rename/bukti.ts";
import { pengacak } from "../../../bantuan/acak.ts";
import { kompilasi } from "../../../bantuan/kompilasi.ts";
import { programAcak, programPanjang } from "../../../bantuan/program-acak.ts";
import { URI } from "../kursor.ts";

/** Names that mean something somewhere. */
const NAMA_SULIT =
  "kelas ini induk hapus html klien dalam dari pilih kasus bawaan statis ambil atur hasilkan lakukan pakai ekspor sebagai pembangkit turunan js_asli konsol matematika Math JSON Object Map Tanggal arguments undefined permintaan console globalThis Promise".split(
    " ",
  );
/** In no program. Such a name is never refused. */
const NAMA_BEBAS = "belumAda";
const PROGRAM = Number(process.env.KWG_UJI_RENAME ?? 12);
const RENAME = 25;

test.each(Array.from({ length: PROGRAM }, (_, i) => i + 1))("benih %i", (benih) => {
  const teks = benih % 10 === 0 ? programPanjang(200) : programAcak(benih, { pernyataan: 20 });
  const asal = bentukJs(kompilasi(teks));
  const dokumen = new Dokumen(URI, "kawung", 1, teks);
  const model = modelDari(dokumen);
  const tempat = [
    ...model.kemunculan.filter(({ info }) => info),
    ...model.semuaToken.filter(({ tipe }) => tipe === "PRIVAT"),
  ];
  const acak = pengacak(benih);
  const satu = <T>(daftar: readonly T[]): T => daftar[Math.floor(acak() * daftar.length)];
  for (let i = 0; i < RENAME; i++) {
    const { baris, kolom } = satu(tempat);
    const baru = satu([NAMA_BEBAS, satu(NAMA_SULIT), satu(model.kemunculan).nama]);
    const keterangan = `${baris}:${kolom} menjadi ${baru}`;
    try {
      const { changes } = ubahNama(dokumen, { line: baris - 1, character: kolom - 1 }, baru);
      const hasil = terapkan(teks, changes[URI] ?? []) ?? "";
      if (baru === NAMA_BEBAS) expect(hasil, keterangan).toContain(baru);
      expect(bentukJs(kompilasi(hasil)), keterangan).toBe(asal);
    } catch (galat) {
      if (baru === NAMA_BEBAS || !(galat instanceof GalatNavigasi)) {
        throw new Error(keterangan, { cause: galat });
      }
    }
  }
});

/** Texts that differ only in how they spell their own names become the same text. */
function bentukJs(js: string): string {
  const { code, errors } = minifySync("program.js", `(function () {"use strict";\n${js}\n})`, {
    compress: false,
    mangle: { toplevel: false },
    codegen: { removeWhitespace: false },
  });
  if (errors.length > 0) throw new Error(errors[0].message);
  // The compiler writes the one where the program has taken the other for a name of its own.
  return code.replaceAll("void 0", "undefined");
}
