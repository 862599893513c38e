// @test stateless
import { symlinkSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Klien } from "./klien.ts";
import { ProyekUji } from "./proyek-uji.ts";

/**
 * Drives the language server through a test client, message by message, and checks its answers,
 * published diagnostics, log lines and exit codes. A request gives back its result at once, or an
 * error as a string of code and message. A notification has no answer, so its effect is read from
 * what the client has collected or from the server's store of documents. Timers are faked, so a
 * delayed check of a document runs only when a test moves the clock.
 */
const URI = "file:///proyek/halaman.indo";
const DOKUMEN = { textDocument: { uri: URI } };

// `void` keeps the hooks from returning anything, since Vitest gives a meaning to a function
// returned from beforeEach.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe("daur hidup", () => {
  test("sebelum initialize permintaan ditolak dan pemberitahuan diabaikan", () => {
    const klien = new Klien();
    expect(klien.minta("textDocument/hover", DOKUMEN)).toBe("-32002 Server belum diinisialisasi");
    // A notification can't be answered with an error, so the only sign that it was ignored is that
    // nothing gets published.
    klien.buka(URI, "x");
    expect(klien.terbitan()).toEqual([]);
    klien.mulai();
    expect(klien.minta("initialize")).toBe(
      "-32600 Kesalahan internal: initialize dipanggil lebih dari sekali",
    );
  });

  test("sesudah shutdown hanya exit yang dilayani", () => {
    const klien = new Klien().mulai();
    klien.buka(URI, "x");
    expect(klien.minta("shutdown")).toBeNull();
    expect(klien.minta("shutdown")).toBe("-32600 Server sedang shutdown");
    klien.beri("exit");
    // Code 0 depends on the shutdown that came before; the next test sends exit alone and gets 1.
    expect(klien.kodeKeluar).toEqual([0]);
  });

  test("exit tanpa shutdown adalah kegagalan", () => {
    const klien = new Klien();
    klien.beri("exit");
    expect(klien.kodeKeluar).toEqual([1]);
  });
});

describe("pesan yang tidak biasa", () => {
  test("metode asing dijawab, yang bukan pesan diabaikan", () => {
    const klien = new Klien().mulai();
    expect(klien.minta("textDocument/x")).toBe("-32601 Metode tidak didukung: textDocument/x");
    // Plain objects inherit a property of this name, so a careless lookup in a table of methods
    // would find something to call.
    expect(klien.minta("constructor")).toBe("-32601 Metode tidak didukung: constructor");
    const sebelum = klien.diterima.length;
    // Among these are a batch in an array and a response to a request that was never sent. None
    // may cause a reply, which the unchanged count of received messages shows.
    for (const pesan of [null, 5, "x", [], [{ id: 1, method: "shutdown" }], { id: 1, result: 1 }]) {
      klien.server.tangani(pesan);
    }
    klien.server.tangani({ id: null, method: "shutdown" });
    klien.beri("$/cancelRequest", { id: 1 });
    klien.beri("$/setTrace", { value: "off" });
    expect(klien.diterima).toHaveLength(sebelum);
    // This one has an id but no method. Someone may be waiting for that id, so it is answered with
    // an error.
    klien.server.tangani({ id: 7 });
    expect(klien.diterima.at(-1)).toMatchObject({ id: 7, error: { code: -32600 } });
  });

  // Each method with its empty answer, which is null for some and an empty list or object for
  // others.
  const BERDOKUMEN: [string, unknown][] = [
    ["completion", { isIncomplete: false, items: [] }],
    ["hover", null],
    ["definition", null],
    ["references", []],
    ["documentHighlight", []],
    ["prepareRename", null],
    ["rename", null],
    ["documentSymbol", []],
    ["foldingRange", []],
    ["formatting", []],
    ["codeAction", []],
    ["semanticTokens/full", { data: [] }],
  ];
  test.each(BERDOKUMEN)("%s tanpa dokumen atau dengan parameter rusak", (metode, kosong) => {
    const klien = new Klien().mulai();
    const position = { line: 0, character: 0 };
    const jawab = (params: unknown) => klien.minta(`textDocument/${metode}`, params);
    // In order: a document that isn't open, no parameters at all, and a textDocument of the wrong
    // type.
    expect([jawab({ ...DOKUMEN, position }), jawab(null), jawab({ textDocument: 5 })]).toEqual([
      kosong,
      kosong,
      kosong,
    ]);
    // An open route file with a half-typed call must lead to the same empty answers.
    klien.buka("file:///proyek/rute.kwg", "rute.halaman(", 1, "kwg");
    const rute = { textDocument: { uri: "file:///proyek/rute.kwg" }, position, newName: "x" };
    expect(jawab(rute)).toEqual(kosong);
  });

  test("penyedia yang gagal memberi jawaban kosong dan satu baris log", () => {
    const gagal = () => {
      throw new Error("meledak");
    };
    const klien = new Klien({ penyediaLengkapi: gagal, penyediaTokenSemantik: gagal }).mulai();
    klien.buka(URI, "x");
    const position = { line: 0, character: 0 };
    klien.minta("textDocument/completion", { ...DOKUMEN, position });
    klien.minta("textDocument/semanticTokens/full", DOKUMEN);
    // The first pattern is tied only to the start of its line, so more may follow the message
    // there. The second line must match exactly.
    expect(klien.log).toEqual([
      expect.stringMatching(`^completion gagal untuk ${URI}: Error: meledak`),
      `semantic tokens gagal untuk ${URI}: meledak`,
    ]);
  });
});

describe("diagnostik", () => {
  const RUSAK = "tetap x = ;";

  test("segera saat dibuka, sekali sesudah beberapa ketikan, kosong saat ditutup", () => {
    const klien = new Klien().mulai();
    klien.buka(URI, RUSAK, 4);
    klien.ubah(URI, "tetap x = 1", 5);
    vi.advanceTimersByTime(100);
    klien.ubah(URI, "tetap x = 1;", 6);
    // The edit at 100 ms starts the wait of 120 ms anew. After 119 ms more, only the check from
    // opening has been published, and the next millisecond brings version 6. Version 5 is never
    // reported.
    vi.advanceTimersByTime(119);
    expect(klien.terbitan()).toMatchObject([
      { uri: URI, version: 4, diagnostics: [{ code: "KesalahanParser" }] },
    ]);
    vi.advanceTimersByTime(1);
    expect(klien.terbitan().slice(1)).toEqual([{ uri: URI, version: 6, diagnostics: [] }]);
    klien.ubah(URI, RUSAK, 7);
    // Closing cancels the check that the broken text was waiting for. What arrives instead is an
    // empty list without a version, which clears the editor's display.
    klien.tutup(URI);
    vi.runAllTimers();
    expect(klien.terbitan().slice(2)).toEqual([{ uri: URI, diagnostics: [] }]);
  });

  test("suntingan satu pemberitahuan berlaku berurutan pada teks yang sudah berubah", () => {
    const klien = new Klien().mulai();
    klien.buka(URI, "satu\ndua");
    const di = (line: number, character: number) => ({ line, character });
    klien.beri("textDocument/didChange", {
      textDocument: { uri: URI, version: 2 },
      contentChanges: [
        { range: { start: di(0, 4), end: di(1, 0) }, text: " " },
        { range: { start: di(0, 5), end: di(0, 8) }, text: "tiga" },
        { text: 5 },
      ],
    });
    expect(klien.server.penyimpan.dokumen.get(URI)).toMatchObject({ teks: "satu tiga", versi: 2 });
  });

  test("perubahan komponen dan pustaka memeriksa ulang naskah lain yang terbuka", () => {
    const klien = new Klien().mulai();
    const [lain, komponen] = ["file:///proyek/lain.indo", "file:///proyek/kartu.kwg"];
    klien.buka(URI, "");
    klien.buka(lain, "");
    klien.buka(komponen, "komponen Kartu():\n", 1, "kwg");
    // Lets the checks caused by opening finish, so that they aren't counted below.
    vi.runAllTimers();
    const diperiksaUlang = (kerja: () => void): string[] => {
      const sebelum = klien.terbitan().length;
      kerja();
      vi.runAllTimers();
      return klien
        .terbitan()
        .slice(sebelum)
        .map(({ uri }) => uri.slice(15));
    };
    // The protocol's types are 1 for created, 2 for changed and 3 for deleted.
    const terjadi = (type: 1 | 2 | 3, ...uri: string[]) =>
      klien.beri("workspace/didChangeWatchedFiles", {
        changes: uri.map((u) => ({ uri: u, type })),
      });
    const berubah = (...uri: string[]) => terjadi(2, ...uri);
    expect(diperiksaUlang(() => klien.ubah(URI, "tetap a = 1;", 2))).toEqual(["halaman.indo"]);
    // A script that exports something can affect others, so the other open script is checked too.
    expect(diperiksaUlang(() => klien.ubah(URI, "ekspor tetap a = 1;", 3))).toEqual([
      "halaman.indo",
      "lain.indo",
    ]);
    // The new text exports nothing, yet the other script must be checked once more, because the
    // export it may have used has just gone.
    expect(diperiksaUlang(() => klien.ubah(URI, "tetap a = 1;", 4))).toHaveLength(2);
    expect(diperiksaUlang(() => klien.ubah(komponen, "", 2))).toEqual([
      "kartu.kwg",
      "halaman.indo",
      "lain.indo",
    ]);
    // For open documents the editor's text counts and not the disk's, and a stylesheet has no
    // bearing on these checks.
    expect(diperiksaUlang(() => berubah(komponen, URI, "file:///proyek/gaya.css"))).toEqual([]);
    expect(diperiksaUlang(() => berubah("file:///proyek/tertutup.indo"))).toHaveLength(2);
    klien.buka("file:///proyek/rute.kwg", "", 1, "kwg");
    vi.runAllTimers();
    // Routes lead to files, also to one that is open, whatever these say.
    expect(diperiksaUlang(() => berubah(URI))).toEqual([]);
    expect(diperiksaUlang(() => terjadi(1, URI))).toEqual(["rute.kwg"]);
    expect(diperiksaUlang(() => terjadi(3, URI))).toEqual(["rute.kwg"]);
  });
});

describe("batas", () => {
  test("dokumen terlalu besar ditolak, dan yang tumbuh melewati batas ditutup", () => {
    const klien = new Klien().mulai();
    // One character more than 8 × 1024 × 1024 = 8,388,608.
    klien.buka(URI, "x".repeat(8_388_609));
    expect(klien.log).toEqual([
      `dokumen ditolak (terlalu besar atau terlalu banyak terbuka): ${URI}`,
    ]);
    klien.buka(URI, "");
    klien.ubah(URI, "x".repeat(8_388_609), 2);
    expect(klien.server.penyimpan.dokumen.size).toBe(0);
    // The empty list removes diagnostics that the editor might still show for the document that
    // was dropped.
    expect(klien.terbitan().at(-1)).toEqual({ uri: URI, diagnostics: [] });
  });

  test("dokumen ke-2001 ditolak, yang sudah terbuka boleh dibuka lagi", () => {
    const klien = new Klien().mulai();
    const uri = (i: number) => `file:///proyek/${i}.txt`;
    // The loop includes 2000, so it opens 2001 documents and the last is refused.
    for (let i = 0; i <= 2000; i++) klien.buka(uri(i), "");
    // The store is full here, but reopening replaces a text and adds no document. The single log
    // line below belongs to the refused one.
    klien.buka(uri(3), "baru");
    expect([
      klien.server.penyimpan.dokumen.size,
      klien.server.penyimpan.dokumen.get(uri(3))?.teks,
    ]).toEqual([2000, "baru"]);
    expect(klien.log).toHaveLength(1);
  });
});

test("teks yang terbuka ditemukan juga lewat tautan, selama terbuka", () => {
  const proyek = new ProyekUji({ "pustaka/a.indo": "" });
  symlinkSync(join(proyek.akar, "pustaka"), join(proyek.akar, "tautan"));
  const uri = proyek.uri("tautan/a.indo");
  const klien = new Klien().mulai();
  // Asks by the real path, while the document is opened under the path through the link.
  const teks = () => klien.server.penyimpan.teksBerkasTerbuka(join(proyek.akar, "pustaka/a.indo"));
  const hasil = [teks()];
  klien.buka(uri, "satu");
  hasil.push(teks());
  klien.ubah(uri, "dua", 2);
  hasil.push(teks());
  klien.tutup(uri);
  expect([...hasil, teks()]).toEqual([null, "satu", "dua", null]);
  proyek.hapus();
});

test("pemantau berkas didaftarkan sekali, bila klien menawarkannya", () => {
  const klien = new Klien().mulai({
    workspace: { didChangeWatchedFiles: { dynamicRegistration: true } },
  });
  klien.beri("initialized");
  const daftar = klien.diterima.filter(
    (p) => "method" in p && p.method === "client/registerCapability",
  );
  expect(daftar).toMatchObject([{ id: "kawung-1" }]);
  klien.server.tangani({ id: "kawung-1", error: { code: 1, message: "tidak" } });
  // The first answer settles the request, so the same id is unknown the second time and adds no
  // log line.
  klien.server.tangani({ id: "kawung-1", error: { code: 1, message: "tidak" } });
  expect(klien.log).toEqual(["klien menolak registrasi pemantau berkas .kwg: tidak"]);
});

test("pemformatan memberi satu suntingan, tidak ada bila tertata, dan membiarkan yang rusak", () => {
  const klien = new Klien().mulai();
  const format = (uri: string, teks: string) => {
    klien.buka(uri, teks);
    return klien.minta("textDocument/formatting", { textDocument: { uri } });
  };
  expect(format(URI, "tetap a=1;\n\n\ntetap b = 2;")).toEqual([
    {
      range: { start: { line: 0, character: 0 }, end: { line: 3, character: 12 } },
      newText: "tetap a = 1;\n\ntetap b = 2;\n",
    },
  ]);
  expect(format(URI, "tetap a = 1;\n")).toEqual([]);
  // The edit starts at character 1, so the byte order mark before it stays in the document.
  expect(format(URI, "\uFEFFf( );\n")).toMatchObject([
    { range: { start: { character: 1 } }, newText: "f();\n" },
  ]);
  expect(format(URI, "tetap a =")).toEqual([]);
  expect(format("file:///proyek/rute.kwg", 'rute.halaman("/","a.indo");\n')).toHaveLength(1);
  // A component gets no edit even though its spacing is uneven, while the route file above, with
  // the same extension, is formatted.
  expect(format("file:///proyek/kartu.kwg", "komponen Kartu( ):\n")).toEqual([]);
});
