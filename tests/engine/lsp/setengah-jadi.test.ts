// @test stateless
// Code is half-typed most of the time, so every request must have an answer at every stage of it.

import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { periksaSumberToleran } from "../../../src/engine/kompilasi/periksa.ts";
import type { Lipatan, RentangLsp, SimbolDokumen } from "../../../src/engine/lsp/protokol.ts";
import { pengacak } from "../../bantuan/acak.ts";
import { programAcak, programPanjang } from "../../bantuan/program-acak.ts";
import { Klien } from "./klien.ts";

/**
 * Cuts programs off at many positions and puts a fixed set of requests to the server at each cut.
 * One client serves all cuts of a program, each sent as an edit of the same document. The answers
 * are checked for their form, and the published diagnostics are compared with what the compiler
 * finds in the same text. An empty log at the end shows that no provider failed behind an empty
 * answer.
 */
const TEKS = join(import.meta.dirname, "../../../src/engine-texts");
const URI = "file:///proyek/halaman.indo";
/** KWG_UJI_LENGKAP cuts at every position, which takes minutes; else a sample has to do. */
const LENGKAP = Boolean(process.env.KWG_UJI_LENGKAP);
/**
 * Infinity is never less than a program's length, which makes `tempat` return all offsets.
 */
const POTONGAN = LENGKAP ? Number.POSITIVE_INFINITY : 25;
const WAKTU = { timeout: LENGKAP ? 1_800_000 : 20_000 };

const PERMINTAAN = [
  "completion",
  "hover",
  "definition",
  "references",
  "documentHighlight",
  "prepareRename",
  "rename",
  "documentSymbol",
  "foldingRange",
  "codeAction",
  "semanticTokens/full",
];

const berkas = (folder: string) =>
  readdirSync(join(TEKS, folder), { recursive: true, encoding: "utf8" })
    .filter((nama) => /\.(?:indo|kwg)$/.test(nama))
    .map((nama): [string, string] => [nama, readFileSync(join(TEKS, folder, nama), "utf8")]);

/**
 * The seeds are fixed, so a failure can be repeated.
 */
const PROGRAM: [string, string][] = [
  ...berkas("contoh"),
  ...berkas("pustaka-bawaan"),
  ["panjang.indo", programPanjang(120)],
  ...[3, 5, 6, 7, 8, 9].map((benih): [string, string] => [
    `acak-${benih}.indo`,
    programAcak(benih, { pernyataan: 4 }),
  ]),
];

test.each(PROGRAM)("%s, dipotong di mana saja", WAKTU, (nama, program) => {
  // The long delay keeps checks from running by themselves after an edit. `periksaDiagnostik` asks
  // for them instead, so the latest publication belongs to the current text.
  const klien = new Klien({ jedaDiagnostikMs: 1_000_000 }).mulai();
  const uri = nama.endsWith(".kwg") ? URI.replace(/halaman.indo$/, nama) : URI;
  klien.buka(uri, program);
  for (const [n, i] of tempat(program, POTONGAN).entries()) {
    // What editors do: the rest of the line is not typed yet, or the rest of the file.
    const akhirBaris = program.indexOf("\n", i);
    // Even rounds drop the rest of the line, odd ones the rest of the file. With "ab\ncd" cut at
    // 1, that gives "a\ncd" or "a". On a last line without a line break both come to the same.
    const teks = program.slice(0, i) + (n % 2 || akhirBaris < 0 ? "" : program.slice(akhirBaris));
    klien.ubah(uri, teks, n + 2);
    tanyakanSemua(klien, uri, i);
    expect(periksaDiagnostik(klien, uri, teks)).toBe("");
  }
  klien.server.bersihkan();
  expect(klien.log).toEqual([]);
});

function tanyakanSemua(klien: Klien, uri: string, offset: number): void {
  const dokumen = klien.server.penyimpan.dokumen.get(uri);
  if (!dokumen) throw new Error(uri);
  const position = dokumen.posisiDari(offset);
  // One object serves all the methods, each of which needs only some of its fields.
  const params = {
    textDocument: { uri },
    position,
    newName: "namaBaru",
    range: { start: position, end: position },
    context: { diagnostics: [] },
  };
  for (const metode of PERMINTAAN) {
    const hasil = klien.minta(`textDocument/${metode}`, params);
    const di = `${metode} di ${position.line}:${position.character}`;
    // Only a rename may refuse, and it then says why.
    if (typeof hasil === "string") expect(hasil, di).toMatch(/^-32803 /);
    if (metode === "documentSymbol") periksaSimbol(hasil as SimbolDokumen[]);
    if (metode === "foldingRange") {
      for (const { startLine, endLine } of hasil as Lipatan[]) {
        // A fold must span at least two lines and end on a line that exists in the cut text.
        expect(startLine < endLine && endLine < dokumen.awalBaris.length, di).toBe(true);
      }
    }
  }
}

/** Editors refuse a whole outline in which one name lies outside its construct. */
function periksaSimbol(simbol: readonly SimbolDokumen[]): void {
  for (const { name, range, selectionRange, children } of simbol) {
    expect(memuat(range, selectionRange), name).toBe(true);
    periksaSimbol(children);
  }
}

function memuat(luar: RentangLsp, dalam: RentangLsp): boolean {
  // Turns a position into one number that sorts by line first, so 2:5 becomes 2000005. This holds
  // while a line has fewer than a million characters.
  const urut = ({ line, character }: RentangLsp["start"]) => line * 1e6 + character;
  return urut(luar.start) <= urut(dalam.start) && urut(dalam.end) <= urut(luar.end);
}

/** What the editor shows is what the compiler says of the same text. */
function periksaDiagnostik(klien: Klien, uri: string, teks: string): string {
  // With `true` the result is there at once, as the next line needs.
  klien.server.penyimpan.jadwalkanDiagnostik(uri, true);
  const { diagnostics } = klien.terbitan().at(-1) ?? { diagnostics: [] };
  const internal = diagnostics.find(({ code }) => code === "KesalahanInternal");
  if (internal) return internal.message;
  if (uri.endsWith(".kwg")) return "";
  const { galat, peringatan } = periksaSumberToleran(teks);
  // Both lists are sorted, so order doesn't matter, but a kind that occurs twice must occur twice
  // on the other side.
  const seharusnya = [...peringatan.map((p) => p.jenis), ...galat.map((g) => g.name)].sort();
  const ada = diagnostics
    .map(({ code }) => code)
    .filter((kode) => !["KesalahanPustaka", "KesalahanPemanggilKomponen"].includes(kode))
    .sort();
  // These two kinds are left out on both sides, as the compiler's check is given only the text and
  // no project around it.
  const tanpaImpor = seharusnya.filter(
    (k) => k !== "KesalahanPustaka" && k !== "KesalahanPemanggilKomponen",
  );
  return JSON.stringify(ada) === JSON.stringify(tanpaImpor) ? "" : `${ada} ≠ ${tanpaImpor}`;
}

function tempat(program: string, jumlah: number): number[] {
  // The extra 1 adds the cut at the very end, where the program is whole.
  if (jumlah >= program.length) return Array.from({ length: program.length + 1 }, (_, i) => i);
  // Seeded with the program's length, so the same program is cut at the same places in each run.
  // An offset may come up twice.
  const acak = pengacak(program.length);
  return Array.from({ length: jumlah }, () => Math.floor(acak() * program.length));
}
