/*
 * Puts two language services behind one small interface and times the same keystroke in both: the
 * project's own server on a generated program, and TypeScript's service on the JavaScript compiled
 * from it. Each side holds its own text and toggles one letter at the same spot, so the program
 * never grows however many rounds run. A key is followed by exactly one question, either
 * completions or diagnostics, which makes the service work on the new text. A fresh server on a
 * shorter program then serves the memory measurement.
 */
import ts from "typescript5";
import { generate } from "../src/engine/inti/generator.ts";
import { parse } from "../src/engine/inti/parser.ts";
import { bangunTabelSimbol } from "../src/engine/inti/simbol.ts";
import { tokenisasi } from "../src/engine/inti/tokenizer.ts";
import type { PesanKeluar } from "../src/engine/lsp/pesan.ts";
import { ServerLsp } from "../src/engine/lsp/server.ts";
import { programPanjang } from "../tests/bantuan/program-panjang.ts";
import { type Baris, ukurBergantian } from "./baris.ts";

const JUMLAH_BARIS = 2000;
const SUNTINGAN = 10_000;
/** Whatever a single edit leaves behind would show in a short program as well. */
const BARIS_SUNTINGAN = 200;
/** Edits before the first look at the memory. */
const PEMANASAN_MEMORI = 500;
const MB = 1024 * 1024;

/** One letter more or less at one place of a text, and what is then asked there. */
interface Pengetik {
  ketik(): void;
  lengkapi(): number;
  diagnosa(): number;
}

/**
 * What the editor waits for after a key, against the service behind JavaScript's editors on the same
 * program. Both get the edit as a range and answer one request on the new text.
 */
export async function ukurServerBahasa(): Promise<Baris[]> {
  const teks = programPanjang(JUMLAH_BARIS);
  const kawung = pengetikKawung(teks);
  const js = pengetikJs(kompilasi(teks));
  // An empty answer would be quick and make the ratio meaningless, so both sides must offer
  // something before the clock runs.
  if (kawung.lengkapi() === 0 || js.lengkapi() === 0) throw new Error("Tidak ada yang ditawarkan.");

  const [lengkapi, lengkapiJs, diagnosa, diagnosaJs] = ukurBergantian([
    () => setelahKetukan(kawung, "lengkapi"),
    () => setelahKetukan(js, "lengkapi"),
    () => setelahKetukan(kawung, "diagnosa"),
    () => setelahKetukan(js, "diagnosa"),
  ]);
  return [
    {
      nama: `Satu huruf diketik dalam ${JUMLAH_BARIS} baris, sampai saran lengkap (${lengkapi.toFixed(1)} ms)`,
      nilai: lengkapi / lengkapiJs,
      batas: 0.5,
      satuan: "× waktu layanan bahasa TypeScript",
    },
    {
      nama: `Satu huruf diketik di sana, sampai diagnostik (${diagnosa.toFixed(1)} ms)`,
      nilai: diagnosa / diagnosaJs,
      batas: 0.5,
      satuan: "× waktu layanan bahasa TypeScript",
    },
    {
      nama: `Memori sesudah ${SUNTINGAN} suntingan`,
      nilai: pertumbuhanMemori(pengetikKawung(programPanjang(BARIS_SUNTINGAN))),
      batas: 2,
      satuan: "MB lebih banyak daripada sebelumnya",
    },
  ];
}

/**
 * The question belongs to the measured work: on the JavaScript side a key only changes variables,
 * and the service sees the new text when it is asked.
 */
function setelahKetukan(pengetik: Pengetik, tanya: "lengkapi" | "diagnosa"): void {
  pengetik.ketik();
  pengetik[tanya]();
}

/**
 * Returns the growth of the heap in MB between two readings, after 500 edits and after 10,000
 * more. Every tenth edit asks for diagnostics, the others for completions. Both counts are even,
 * so the text is back in its first state at each reading. Without --expose-gc the readings include
 * garbage not yet collected.
 */
function pertumbuhanMemori(pengetik: Pengetik): number {
  const sunting = (jumlah: number): number => {
    for (let i = 0; i < jumlah; i++)
      setelahKetukan(pengetik, i % 10 === 0 ? "diagnosa" : "lengkapi");
    globalThis.gc?.();
    return process.memoryUsage().heapUsed;
  };
  const awal = sunting(PEMANASAN_MEMORI);
  return (sunting(SUNTINGAN) - awal) / MB;
}

function pengetikKawung(teks: string): Pengetik {
  const uri = "file:///ukur/program.indo";
  const { baris, sisip } = tempatKetik(teks, "terjual_1 += ");
  let balasan: unknown = null;
  let id = 0;
  const server = new ServerLsp({ tulis() {}, padaKeluar() {}, jedaDiagnostikMs: 1_000_000 });
  // Keeps just the latest message: the result of a reply, or the params of a notification. The
  // methods below read it straight after their call, so the server must have answered before that
  // call returns.
  server.kirim = (pesan: PesanKeluar) => {
    balasan = "result" in pesan ? pesan.result : "params" in pesan ? pesan.params : null;
  };
  const minta = (method: string, params: unknown) =>
    server.tangani({ jsonrpc: "2.0", id: ++id, method, params });
  const textDocument = { uri, version: 1, languageId: "kawung", text: teks };
  minta("initialize", { capabilities: {} });
  server.tangani({ jsonrpc: "2.0", method: "textDocument/didOpen", params: { textDocument } });
  let tertulis = 0;
  return {
    ketik() {
      // The range describes the text before this edit, so its end is computed before the state
      // flips. With sisip 13, the first key replaces 13 to 13 with "r", and the second replaces 13
      // to 14 with nothing.
      const start = { line: baris, character: sisip };
      const hapus = tertulis === 1;
      const end = { line: baris, character: sisip + tertulis };
      tertulis = hapus ? 0 : 1;
      const contentChanges = [{ range: { start, end }, text: hapus ? "" : "r" }];
      const params = { textDocument: { uri, version: ++textDocument.version }, contentChanges };
      server.tangani({ jsonrpc: "2.0", method: "textDocument/didChange", params });
    },
    lengkapi() {
      const position = { line: baris, character: sisip + tertulis };
      minta("textDocument/completion", { textDocument: { uri }, position });
      return (balasan as { items: unknown[] }).items.length;
    },
    diagnosa() {
      // Diagnostics arrive as a notification without a result, so their list is taken from its
      // params.
      server.penyimpan.jadwalkanDiagnostik(uri, true);
      return (balasan as { diagnostics: unknown[] }).diagnostics.length;
    },
  };
}

function pengetikJs(teks: string): Pengetik {
  const berkas = "/ukur/program.js";
  const { offset } = tempatKetik(teks, "terjual_1 += ");
  let isi = teks;
  let versi = 0;
  let tertulis = 0;
  let perubahan: ts.TextChangeRange | undefined;
  const layanan = ts.createLanguageService({
    getCompilationSettings: () => ({ allowJs: true, target: ts.ScriptTarget.ES2022, types: [] }),
    getScriptFileNames: () => [berkas],
    // The service compares versions to see what changed; with a constant "0", the library files
    // count as unchanged after each key.
    getScriptVersion: (nama) => (nama === berkas ? String(versi) : "0"),
    getScriptSnapshot(nama) {
      const sumber = nama === berkas ? isi : ts.sys.readFile(nama);
      if (sumber === undefined) return undefined;
      // Text and range are held per snapshot, so a later key cannot alter one already handed out.
      // The range covers only the last edit, which is why a question must follow each key. Before
      // the first key it is undefined, and the service has no earlier text to build on.
      const rentang = nama === berkas ? perubahan : undefined;
      return {
        getText: (awal, akhir) => sumber.slice(awal, akhir),
        getLength: () => sumber.length,
        getChangeRange: () => rentang,
      };
    },
    getCurrentDirectory: () => "/ukur",
    getDefaultLibFileName: ts.getDefaultLibFilePath,
    fileExists: ts.sys.fileExists,
    readFile: ts.sys.readFile,
  });
  return {
    ketik() {
      // The span measures the old text and newLength the new: first length 0 becomes 1, then 1
      // becomes 0. The text is rebuilt from the original each time.
      const span = { start: offset, length: tertulis };
      tertulis = 1 - tertulis;
      perubahan = { span, newLength: tertulis };
      isi = teks.slice(0, offset) + "r".repeat(tertulis) + teks.slice(offset);
      versi++;
    },
    lengkapi: () =>
      layanan.getCompletionsAtPosition(berkas, offset + tertulis, undefined)?.entries.length ?? 0,
    diagnosa: () =>
      layanan.getSyntacticDiagnostics(berkas).length +
      layanan.getSemanticDiagnostics(berkas).length,
  };
}

/** Just behind the first place of a text, where a value begins. */
function tempatKetik(teks: string, sesudah: string) {
  // A missing text gives -1 plus its length, which is below that length and throws. For
  // "a\nterjual_1 += 5" the offset is 2 + 13 = 15 and the line starts at 2, so baris is 1 and
  // sisip is 13, both counted from zero as the protocol wants.
  const offset = teks.indexOf(sesudah) + sesudah.length;
  if (offset < sesudah.length) throw new Error(`"${sesudah}" tidak ada di program.`);
  const awal = teks.lastIndexOf("\n", offset) + 1;
  return { offset, baris: teks.slice(0, awal).split("\n").length - 1, sisip: offset - awal };
}

function kompilasi(teks: string): string {
  const program = parse(tokenisasi(teks));
  return generate(program, bangunTabelSimbol(program));
}
