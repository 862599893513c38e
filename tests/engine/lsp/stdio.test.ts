// @test stateless
// The command-line server as an editor meets it: a process, reached through a client's own library.

import { type ChildProcess, spawn } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { afterEach, beforeEach, expect, test } from "vitest";
import {
  CancellationTokenSource,
  createProtocolConnection,
  type ProtocolConnection,
  type PublishDiagnosticsParams,
  StreamMessageReader,
  StreamMessageWriter,
} from "vscode-languageserver-protocol/node";

/**
 * Runs the built server from dist as a child process for each test, so the build has to exist
 * beforehand. The setup fills the module variables with a new temporary folder, process,
 * connection and empty list of publications, and the helpers read them when called. Requests and
 * notifications go out through the connection, while diagnostics come back unasked and gather in
 * `terbitan`, where `diagnostik` polls for them. Each test sends `initialize` through `mulai`
 * before anything else.
 */
const KWG = join(import.meta.dirname, "../../../dist/engine/bin/kwg.js");
let akar: string;
let proses: ChildProcess;
let koneksi: ProtocolConnection;
let terbitan: PublishDiagnosticsParams[];

beforeEach(() => {
  akar = mkdtempSync(join(tmpdir(), "kawung-lsp-"));
  const anak = spawn(process.execPath, [KWG, "lsp", "--stdio"], { stdio: "pipe" });
  proses = anak;
  koneksi = createProtocolConnection(
    new StreamMessageReader(anak.stdout),
    new StreamMessageWriter(anak.stdin),
  );
  terbitan = [];
  koneksi.onNotification("textDocument/publishDiagnostics", (params: PublishDiagnosticsParams) => {
    terbitan.push(params);
  });
  // The capabilities sent by `mulai` allow dynamic registration, so the server may send this
  // request; without a handler the library would answer it with an error.
  koneksi.onRequest("client/registerCapability", () => null);
  // The library refuses to send anything until it is listening, so this has to happen before the
  // first request.
  koneksi.listen();
});

afterEach(() => {
  koneksi.dispose();
  proses.kill();
  rmSync(akar, { recursive: true, force: true });
});

const uri = (nama: string) => pathToFileURL(join(akar, nama)).href;
const mulai = () =>
  koneksi.sendRequest("initialize", {
    processId: null,
    rootUri: pathToFileURL(akar).href,
    capabilities: { workspace: { didChangeWatchedFiles: { dynamicRegistration: true } } },
  });
const buka = (nama: string, text: string) =>
  koneksi.sendNotification("textDocument/didOpen", {
    textDocument: { uri: uri(nama), languageId: "kawung", version: 1, text },
  });
/**
 * The exit event fires once, so call this before the step that ends the process and await the
 * promise afterwards.
 */
const keluar = () => new Promise<number | null>((selesai) => proses.on("exit", selesai));

/** The messages of the newest list of a document, as soon as it has `jumlah` of them. */
async function diagnostik(nama: string, jumlah: number): Promise<string[]> {
  // Until a first list arrives the value is undefined, which fails the length check and is polled
  // again. A list that already has `jumlah` entries passes at once, so successive calls for a
  // document must expect different counts to prove that a new list came.
  return expect
    .poll(() => terbitan.findLast((t) => t.uri === uri(nama))?.diagnostics)
    .toHaveLength(jumlah)
    .then(() => terbitan.findLast((t) => t.uri === uri(nama))?.diagnostics ?? [])
    .then((daftar) => daftar.map(({ message }) => String(message)));
}

test("seluruh percakapan sebuah editor", async () => {
  await expect(mulai()).resolves.toMatchObject({ capabilities: { positionEncoding: "utf-16" } });
  await koneksi.sendNotification("initialized", {});
  await buka("a.indo", 'tetap s = "😀"; tetap x = ;\n');
  await diagnostik("a.indo", 1);
  // The emoji takes two UTF-16 units, which puts the second semicolon at 26; counting code points
  // would give 25.
  expect(terbitan[0].diagnostics[0].range.start).toEqual({ line: 0, character: 26 });

  // An empty range inserts without replacing, so the text becomes `tetap x = 1;` and the error
  // disappears.
  await koneksi.sendNotification("textDocument/didChange", {
    textDocument: { uri: uri("a.indo"), version: 2 },
    contentChanges: [
      {
        range: { start: { line: 0, character: 26 }, end: { line: 0, character: 26 } },
        text: "1",
      },
    ],
  });
  await diagnostik("a.indo", 0);

  const dokumen = { textDocument: { uri: uri("a.indo") } };
  const simbol = await koneksi.sendRequest("textDocument/documentSymbol", dokumen);
  expect(simbol).toMatchObject([{ name: "s" }, { name: "x" }]);
  await expect(koneksi.sendRequest("textDocument/tidakAda", dokumen)).rejects.toMatchObject({
    code: -32601,
  });
  const pembatalan = new CancellationTokenSource();
  const dibatalkan = koneksi.sendRequest("textDocument/foldingRange", dokumen, pembatalan.token);
  pembatalan.cancel();
  // A request that was taken back is answered as well.
  expect(await dibatalkan).toEqual([]);

  await expect(koneksi.sendRequest("shutdown")).resolves.toBeNull();
  await expect(koneksi.sendRequest("textDocument/hover", dokumen)).rejects.toMatchObject({
    code: -32600,
  });
  // Listening starts before `exit` is sent. The code is 0 here because `shutdown` came first;
  // input that ends without it gives 1 in a later test.
  const kode = keluar();
  await koneksi.sendNotification("exit");
  expect(await kode).toBe(0);
});

test("pustaka yang berubah di disk dan yang ditutup tidak lagi dijawab dari teks lama", async () => {
  const jalur = join(akar, "pustaka.indo");
  const pustaka = (nama: string) => `ekspor tetap ${nama} = 1;\n`;
  const berubah = () =>
    koneksi.sendNotification("workspace/didChangeWatchedFiles", {
      changes: [{ uri: uri("pustaka.indo"), type: 2 }],
    });
  // The library has to be on disk before the importing document opens: it exports `dulu`, so the
  // import of `kini` yields exactly one message.
  writeFileSync(jalur, pustaka("dulu"));
  await mulai();
  await buka("a.indo", 'pakai { kini } dari "pustaka.indo";\nkonsol.catat(kini);\n');
  expect(await diagnostik("a.indo", 1)).toEqual([expect.stringContaining('"kini"')]);
  writeFileSync(jalur, pustaka("kini"));
  // Only the library is reported as changed (type 2), yet the list of the open `a.indo` has to be
  // renewed.
  await berubah();
  await diagnostik("a.indo", 0);

  // The opened text now counts instead of the file, which still exports `kini`, so the error
  // returns. Closing it brings the disk content back into force.
  await buka("pustaka.indo", pustaka("lain"));
  await diagnostik("a.indo", 1);
  await koneksi.sendNotification("textDocument/didClose", {
    textDocument: { uri: uri("pustaka.indo") },
  });
  await diagnostik("a.indo", 0);
});

test("masukan yang berakhir sebelum shutdown adalah kegagalan", async () => {
  await mulai();
  const kode = keluar();
  proses.stdin?.end();
  expect(await kode).toBe(1);
});

test("klien boleh menutup log", async () => {
  await mulai();
  proses.stderr?.destroy();
  // Written straight to the pipe, past the connection, because the library would only send
  // well-formed messages.
  proses.stdin?.write("bukan header\r\n\r\n");
  await expect(koneksi.sendRequest("shutdown")).resolves.toBeNull();
  await expect(koneksi.sendRequest("shutdown")).rejects.toMatchObject({ code: -32600 });
});

test("jawaban panjang sampai utuh sebelum server berakhir", async () => {
  await mulai();
  // Each line has two tokens, `f` and `a`, of five numbers each: 10,000 × 2 × 5 = 100,000.
  await buka("a.indo", "f(a);\n".repeat(10_000));
  // Not awaited yet, so that `exit` is sent while the long answer may still be on its way.
  const token = koneksi.sendRequest("textDocument/semanticTokens/full", {
    textDocument: { uri: uri("a.indo") },
  });
  await koneksi.sendNotification("exit");
  expect(await token).toMatchObject({ data: { length: 100_000 } });
});
