/** The app's client of the language server. Both live on one thread and pass records, not bytes. */
import type { PesanKeluar } from "../engine/lsp/pesan.ts";
import type {
  AksiKode,
  DaftarLengkapi,
  Diagnostik,
  Hover,
  Lipatan,
  Lokasi,
  NamaTersiap,
  PosisiLsp,
  RentangLsp,
  SimbolDokumen,
  Sorotan,
  SuntinganRuangKerja,
  SuntinganTeks,
} from "../engine/lsp/protokol.ts";
import type { OpsiServer, ServerLsp } from "../engine/lsp/server.ts";
import { modul } from "./engine-modules.ts";
import { WORKSPACE_ROOT } from "./program-host.ts";
import { pathToFileURL } from "./shims/url.ts";
import { type ChangedFile, getActiveVfs } from "./vfs.ts";

export interface OpsiSesi {
  /** Absolute path of the project root. */
  akar?: string;
  /** Called with a document's whole list whenever it was checked; must not throw. */
  onDiagnostik?: (uri: string, diagnostik: Diagnostik[]) => void;
  ketat?: boolean;
}

export type KemampuanServer = ReturnType<ServerLsp["kemampuan"]>;

/** An error reply of the server; `message` may be shown to the user. */
export class KesalahanLsp extends Error {
  override readonly name = "KesalahanLsp";
  readonly kode: number;
  constructor(pesan: string, kode: number) {
    super(pesan);
    this.kode = kode;
  }
}

interface Penunggu {
  penuhi: (hasil: unknown) => void;
  tolak: (galat: KesalahanLsp) => void;
}

interface TempatDokumen {
  textDocument: { uri: string };
  position: PosisiLsp;
}

const JEDA_DIAGNOSTIK_MS = 500;
/** The protocol's numbers for what has happened to a file. */
const JENIS_PERUBAHAN = { created: 1, changed: 2, deleted: 3 } as const;
/** The server's code for an answer that a change of the text has made worthless. */
const TEKS_BERUBAH = -32801;

/**
 * Paths are absolute; lines and characters count from 0, characters in UTF-16 units. The byte-order mark that a file
 * may begin with is no character of its text: the server leaves it out of the files that it reads itself.
 */
export class SesiLsp {
  readonly akarUri: string;
  /** Settles with the initialize result. Documents may be opened before. */
  readonly siap: Promise<{ capabilities: KemampuanServer }>;
  /** Absent until `siap` has settled. */
  kemampuan?: KemampuanServer;
  private readonly server: ServerLsp;
  private readonly onDiagnostik: NonNullable<OpsiSesi["onDiagnostik"]>;
  private id = 0;
  private readonly menunggu = new Map<unknown, Penunggu>();
  /** The last version sent of each open document. */
  private readonly versi = new Map<string, number>();
  private readonly lepas: () => void;

  constructor({ akar = WORKSPACE_ROOT, onDiagnostik = () => {}, ketat = false }: OpsiSesi = {}) {
    this.onDiagnostik = onDiagnostik;
    this.server = buatServer({
      tulis() {},
      padaKeluar() {},
      jedaDiagnostikMs: JEDA_DIAGNOSTIK_MS,
      ketat,
      bergiliran: true,
    });
    this.server.kirim = (pesan) => this._terima(pesan);
    this.akarUri = this.uri(akar);
    this.siap = this.mulai();
    this.lepas = getActiveVfs().subscribe((berkas) => this.beriTahuBerkas(berkas));
  }

  uri(jalur: string): string {
    return pathToFileURL(jalur).href;
  }

  buka(jalur: string, text: string): string {
    const uri = this.uri(jalur);
    this.versi.set(uri, 1);
    this.beri("textDocument/didOpen", {
      textDocument: { uri, languageId: "kawung", version: 1, text: tanpaBom(text) },
    });
    return uri;
  }

  /** Takes the whole new text. */
  ubah(jalur: string, text: string): void {
    const uri = this.uri(jalur);
    const version = (this.versi.get(uri) ?? 1) + 1;
    this.versi.set(uri, version);
    this.beri("textDocument/didChange", {
      textDocument: { uri, version },
      contentChanges: [{ text: tanpaBom(text) }],
    });
  }

  tutup(jalur: string): void {
    const uri = this.uri(jalur);
    this.versi.delete(uri);
    this.beri("textDocument/didClose", { textDocument: { uri } });
  }

  /** Null when the user has typed on meanwhile; so are the colours. */
  lengkapi(jalur: string, line: number, character: number): Promise<DaftarLengkapi | null> {
    return this.mintaUntukTeksKini("textDocument/completion", this.posisi(jalur, line, character));
  }

  hover(jalur: string, line: number, character: number): Promise<Hover | null> {
    return this.minta("textDocument/hover", this.posisi(jalur, line, character));
  }

  definisi(jalur: string, line: number, character: number): Promise<Lokasi | null> {
    return this.minta("textDocument/definition", this.posisi(jalur, line, character));
  }

  rujukan(jalur: string, line: number, character: number): Promise<Lokasi[]> {
    return this.minta("textDocument/references", {
      ...this.posisi(jalur, line, character),
      context: { includeDeclaration: true },
    });
  }

  simbol(jalur: string): Promise<SimbolDokumen[]> {
    return this.minta("textDocument/documentSymbol", this.dokumen(jalur));
  }

  lipatan(jalur: string): Promise<Lipatan[]> {
    return this.minta("textDocument/foldingRange", this.dokumen(jalur));
  }

  format(jalur: string): Promise<SuntinganTeks[]> {
    return this.minta("textDocument/formatting", {
      ...this.dokumen(jalur),
      options: { tabSize: 2, insertSpaces: true },
    });
  }

  aksi(jalur: string, range: RentangLsp, diagnostics: Diagnostik[]): Promise<AksiKode[]> {
    return this.minta("textDocument/codeAction", {
      ...this.dokumen(jalur),
      range,
      context: { diagnostics, only: ["quickfix"] },
    });
  }

  ubahNama(
    jalur: string,
    line: number,
    character: number,
    newName: string,
  ): Promise<SuntinganRuangKerja | null> {
    return this.minta("textDocument/rename", {
      ...this.posisi(jalur, line, character),
      newName,
    });
  }

  siapkanRename(jalur: string, line: number, character: number): Promise<NamaTersiap | null> {
    return this.minta("textDocument/prepareRename", this.posisi(jalur, line, character));
  }

  sorotan(jalur: string, line: number, character: number): Promise<Sorotan[]> {
    return this.minta("textDocument/documentHighlight", this.posisi(jalur, line, character));
  }

  tokenSemantik(jalur: string): Promise<{ data: number[] } | null> {
    return this.mintaUntukTeksKini("textDocument/semanticTokens/full", this.dokumen(jalur));
  }

  /** Cancels the checks that are still due. */
  berhenti(): void {
    this.lepas();
    this.server.bersihkan();
  }

  posisi(jalur: string, line: number, character: number): TempatDokumen {
    return { ...this.dokumen(jalur), position: { line, character } };
  }

  private async mintaUntukTeksKini<T>(method: string, params: unknown): Promise<T | null> {
    try {
      return await this.minta<T>(method, params);
    } catch (galat) {
      if (galat instanceof KesalahanLsp && galat.kode === TEKS_BERUBAH) return null;
      throw galat;
    }
  }

  /** Answers come in the order of the questions. */
  minta<T>(method: string, params: unknown): Promise<T> {
    return new Promise<unknown>((penuhi, tolak) => {
      const id = ++this.id;
      this.menunggu.set(id, { penuhi, tolak });
      this.server.tangani({ jsonrpc: "2.0", id, method, params });
    }) as Promise<T>;
  }

  beri(method: string, params: unknown): void {
    this.server.tangani({ jsonrpc: "2.0", method, params });
  }

  /** What is typed is saved once a second, and must not have everything checked again: the server knows it already. */
  private beriTahuBerkas(berkas: readonly ChangedFile[]): void {
    const changes = berkas
      .filter(({ path }) => /\.(?:kwg|indo)$/i.test(path))
      .filter(({ path, kind }) => kind !== "changed" || !this.versi.has(this.uri(path)))
      .map(({ path, kind }) => ({ uri: this.uri(path), type: JENIS_PERUBAHAN[kind] }));
    if (changes.length > 0) this.beri("workspace/didChangeWatchedFiles", { changes });
  }

  private dokumen(jalur: string): Pick<TempatDokumen, "textDocument"> {
    return { textDocument: { uri: this.uri(jalur) } };
  }

  private async mulai(): Promise<{ capabilities: KemampuanServer }> {
    const hasil = await this.minta<{ capabilities: KemampuanServer }>("initialize", {
      rootUri: this.akarUri,
      capabilities: { textDocument: { completion: { completionItem: { snippetSupport: true } } } },
    });
    this.kemampuan = hasil.capabilities;
    this.beri("initialized", {});
    return hasil;
  }

  private _terima(pesan: PesanKeluar): void {
    if ("method" in pesan) {
      if (pesan.method === "textDocument/publishDiagnostics") {
        const { uri, diagnostics } = pesan.params as { uri: string; diagnostics?: Diagnostik[] };
        this.onDiagnostik(uri, diagnostics ?? []);
      } else if (pesan.id !== undefined) {
        this.server.tangani({ jsonrpc: "2.0", id: pesan.id, result: null });
      }
      return;
    }
    const penunggu = this.menunggu.get(pesan.id);
    if (!penunggu) return;
    this.menunggu.delete(pesan.id);
    if ("error" in pesan) penunggu.tolak(new KesalahanLsp(pesan.error.message, pesan.error.code));
    else penunggu.penuhi(pesan.result);
  }
}

function tanpaBom(teks: string): string {
  return teks.replace(/^\ufeff/, "");
}

/** The server of the engine that is active now; one installed later serves the next session. */
function buatServer(opsi: OpsiServer): ServerLsp {
  const { ServerLsp: Server } = modul("lsp/server");
  return new Server(opsi);
}
