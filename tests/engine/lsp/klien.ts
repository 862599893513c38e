// A client that talks to a server object in records, and remembers what came from it.

import type { PesanKeluar } from "../../../src/engine/lsp/pesan.ts";
import type { Diagnostik } from "../../../src/engine/lsp/protokol.ts";
import { type OpsiServer, ServerLsp } from "../../../src/engine/lsp/server.ts";

export type Terbitan = { uri: string; version?: number; diagnostics: Diagnostik[] };

export class Klien {
  readonly server: ServerLsp;
  readonly log: string[] = [];
  /**
   * Exit codes are recorded instead of acted on, so a test can read them and go on running.
   */
  readonly kodeKeluar: number[] = [];
  /** Everything that the server sent. */
  readonly diterima: PesanKeluar[] = [];
  private id = 0;

  constructor(opsi: Partial<OpsiServer> = {}) {
    // The given options are spread last and replace these defaults, so a test that passes its own
    // log or exit handler leaves the matching list here empty.
    this.server = new ServerLsp({
      tulis() {},
      padaKeluar: (kode) => this.kodeKeluar.push(kode),
      log: (baris) => this.log.push(baris),
      ...opsi,
    });
    // Replacing the send function gathers messages as objects before they are written out, which
    // is why the write option above can do nothing.
    this.server.kirim = (pesan) => this.diterima.push(pesan);
  }

  /** The result of a request; an error comes back as "code message". */
  minta(method: string, params: unknown = {}): unknown {
    const id = ++this.id;
    this.server.tangani({ jsonrpc: "2.0", id, method, params });
    // The reply is looked up as soon as the server returns, so a request must be answered
    // synchronously. None or more than one is an error of the test itself.
    const balasan = this.diterima.filter((pesan) => "id" in pesan && pesan.id === id);
    if (balasan.length !== 1) throw new Error(`${balasan.length} balasan untuk ${method}`);
    const [pesan] = balasan;
    if ("error" in pesan) return `${pesan.error.code} ${pesan.error.message}`;
    return "result" in pesan ? pesan.result : undefined;
  }

  /**
   * Without an id the message is a notification, to which no reply is due.
   */
  beri(method: string, params: unknown = {}): void {
    this.server.tangani({ jsonrpc: "2.0", method, params });
  }

  /**
   * Keeps the order the protocol demands, request first and notification second, and returns the
   * client for chaining.
   */
  mulai(capabilities: unknown = {}, rootUri: string | null = null): this {
    this.minta("initialize", { rootUri, capabilities });
    this.beri("initialized");
    return this;
  }

  buka(uri: string, text: string, version = 1, languageId = "kawung"): void {
    this.beri("textDocument/didOpen", { textDocument: { uri, languageId, version, text } });
  }

  ubah(uri: string, text: string, version: number): void {
    // A change without a range replaces the whole text.
    this.beri("textDocument/didChange", {
      textDocument: { uri, version },
      contentChanges: [{ text }],
    });
  }

  tutup(uri: string): void {
    this.beri("textDocument/didClose", { textDocument: { uri } });
  }

  /**
   * Keeps the order of sending, with repeated publications for the same document.
   */
  terbitan(): Terbitan[] {
    return this.diterima.flatMap((pesan) =>
      "method" in pesan && pesan.method === "textDocument/publishDiagnostics"
        ? [pesan.params as Terbitan]
        : [],
    );
  }
}
