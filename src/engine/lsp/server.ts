/**
 * The language server: takes decoded messages, hands each request to the module that answers it and
 * sends back what that gives. Nothing that a client sends makes it throw.
 */
import { VERSI } from "../info.ts";
import { formatTeksBertahap } from "../pemformat/indeks.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { tanpaBom } from "../util/jalur-aman.ts";
import { aksiKode } from "./aksi.ts";
import { lengkapiBertahap, type OpsiLengkapi } from "./completion.ts";
import { apakahKomponen } from "./diagnostik.ts";
import type { Dokumen } from "./dokumen.ts";
import { Giliran } from "./giliran.ts";
import { adalahBerkasRute } from "./komponen/berkas-kwg.ts";
import * as komponen from "./komponen/navigasi.ts";
import { MODIFIER_TOKEN, TIPE_TOKEN } from "./leksikon.ts";
import { lipatanDari } from "./lipatan.ts";
import { type ModelDokumen, modelBertahap } from "./model.ts";
import { GalatNavigasi } from "./navigasi/galat.ts";
import * as naskah from "./navigasi.ts";
import { type OpsiPenyimpan, PenyimpanDokumen, type Terbitan } from "./penyimpan-dokumen.ts";
import {
  apakahCatatan,
  type Catatan,
  catatanDari,
  type IdPesan,
  KODE_GALAT,
  type PesanKeluar,
  posisiDari,
  uriDokumen,
} from "./pesan.ts";
import type { DaftarLengkapi, PosisiLsp, SuntinganTeks } from "./protokol.ts";
import { simbolDokumen } from "./simbol-dokumen.ts";
import { kodekan, tokenSemantikBertahap } from "./token-semantik.ts";
import { bingkai, PenguraiPesan } from "./transport.ts";

export { diagnostikBerkas } from "./diagnostik.ts";

export interface OpsiServer extends OpsiPenyimpan {
  /** The server shares its thread with an editor: it works in short steps, and answers later. */
  bergiliran?: boolean;
  /** Takes one framed outgoing message. */
  tulis: (byte: Uint8Array) => void;
  /** Takes the exit code. */
  padaKeluar: (kode: number) => void;
  penyediaLengkapi?: (dokumen: Dokumen, posisi: PosisiLsp, opsi: OpsiLengkapi) => DaftarLengkapi;
  penyediaTokenSemantik?: (teks: string, model: ModelDokumen) => { data: number[] };
}

/** How a request on one document is answered. */
interface PenanganDokumen {
  /** The answer where there is nothing to say. */
  cadangan: null | [];
  /** Failures are logged and answered with `cadangan`, instead of being reported. */
  tangkap: boolean;
  naskah: (dokumen: Dokumen, posisi: PosisiLsp, params: Catatan) => unknown;
  /** For component files; without it they get `cadangan`. */
  komponen?: (dokumen: Dokumen, posisi: PosisiLsp, params: Catatan) => unknown;
  /** The request is about the whole document. */
  tanpaPosisi?: true;
}

type Penangan = (params: unknown) => Bertahap<unknown>;

const TANPA_ITEM: DaftarLengkapi = { isIncomplete: false, items: [] };
const AWAL: PosisiLsp = { line: 0, character: 0 };
const TEKS_BERUBAH = "Berkas berubah selagi permintaan dijawab. Coba lagi.";

export class ServerLsp {
  readonly penyimpan: PenyimpanDokumen;
  private readonly giliran: Giliran | null;
  status: "sebelum-init" | "siap" | "shutdown" = "sebelum-init";
  dukungSnippet = false;
  dukungPemantauBerkas = false;
  private pemantauTerdaftar = false;
  private nomorKeluar = 0;
  /** Requests that the client has not answered yet → what they are about. */
  private readonly permintaanKeluar = new Map<unknown, string>();
  private readonly opsi: OpsiServer;
  private readonly log: (baris: string) => void;
  private readonly pengurai: PenguraiPesan;

  private readonly perDokumen: Record<string, PenanganDokumen> = {
    "textDocument/hover": {
      cadangan: null,
      tangkap: true,
      naskah: (dokumen, posisi) => naskah.hover(dokumen, posisi, this.penyimpan.opsiProyek()),
      komponen: komponen.hover,
    },
    "textDocument/definition": {
      cadangan: null,
      tangkap: true,
      naskah: (dokumen, posisi) => naskah.definisi(dokumen, posisi, this.penyimpan.opsiProyek()),
      komponen: komponen.definisi,
    },
    "textDocument/references": {
      cadangan: [],
      tangkap: true,
      naskah: (dokumen, posisi, params) => naskah.rujukan(dokumen, posisi, opsiRujukan(params)),
      komponen: (dokumen, posisi, params) => komponen.rujukan(dokumen, posisi, opsiRujukan(params)),
    },
    "textDocument/documentHighlight": {
      cadangan: [],
      tangkap: true,
      naskah: naskah.highlight,
      komponen: komponen.highlight,
    },
    "textDocument/prepareRename": {
      cadangan: null,
      tangkap: false,
      naskah: naskah.siapkanRename,
      komponen: komponen.siapkanRename,
    },
    "textDocument/rename": {
      cadangan: null,
      tangkap: false,
      naskah: (dokumen, posisi, { newName }) =>
        naskah.ubahNama(dokumen, posisi, newName, this.penyimpan.opsiProyek()),
      komponen: komponen.siapkanRename,
    },
    "textDocument/documentSymbol": {
      cadangan: [],
      tangkap: true,
      tanpaPosisi: true,
      naskah: simbolDokumen,
      komponen: komponen.simbolDokumen,
    },
    "textDocument/foldingRange": {
      cadangan: [],
      tangkap: true,
      tanpaPosisi: true,
      naskah: lipatanDari,
    },
    "textDocument/codeAction": {
      cadangan: [],
      tangkap: true,
      tanpaPosisi: true,
      naskah: (dokumen, _posisi, { range, context }) => aksiKode(dokumen, range, context),
    },
  };

  private readonly permintaan = new Map<string, Penangan>([
    ["initialize", (params) => seketika(() => this.initialize(params))],
    ["shutdown", () => seketika(() => this.shutdown())],
    ["textDocument/completion", (params) => this.lengkapiKode(params)],
    ["textDocument/formatting", (params) => this.formatDokumen(params)],
    ["textDocument/semanticTokens/full", (params) => this.tokenSemantik(params)],
    ...Object.entries(this.perDokumen).map(([metode, penangan]): [string, Penangan] => [
      metode,
      (params) => this.denganDokumen(params, penangan),
    ]),
  ]);

  /** Other notifications are ignored. */
  private readonly notifikasi = new Map<string, (params: unknown) => void>([
    ["initialized", () => this.daftarkanPemantauBerkas()],
    ["workspace/didChangeWatchedFiles", (params) => this.penyimpan.berkasBerubah(params)],
    ["textDocument/didOpen", (params) => this.penyimpan.bukaDokumen(params)],
    ["textDocument/didChange", (params) => this.penyimpan.ubahDokumen(params)],
    ["textDocument/didClose", (params) => this.penyimpan.tutupDokumen(params)],
  ]);

  constructor(opsi: OpsiServer) {
    this.opsi = opsi;
    this.log = opsi.log ?? (() => {});
    this.giliran = opsi.bergiliran ? new Giliran((galat) => this.catatGalat(galat)) : null;
    this.penyimpan = new PenyimpanDokumen(
      opsi,
      (terbitan) => this.terbitkan(terbitan),
      this.giliran,
    );
    this.pengurai = new PenguraiPesan(
      (pesan) => this.tangani(pesan),
      (kode, pesan) => {
        this.log(`transport: ${pesan}`);
        this.balasGalat(null, kode, pesan);
      },
    );
  }

  /** Takes bytes from the transport, and answers all messages that they complete. */
  masuk(byte: Uint8Array): void {
    this.pengurai.masuk(byte);
  }

  /** A host that passes records instead of bytes replaces this method. */
  kirim(pesan: PesanKeluar): void {
    this.opsi.tulis(bingkai(pesan));
  }

  balas(id: IdPesan | null, hasil: unknown): void {
    this.kirim({ jsonrpc: "2.0", id, result: hasil ?? null });
  }

  balasGalat(id: IdPesan | null, code: number, message: string): void {
    this.kirim({ jsonrpc: "2.0", id, error: { code, message } });
  }

  tangani(pesan: unknown): void {
    try {
      this.salurkan(pesan);
    } catch (galat) {
      this.catatGalat(galat);
    }
  }

  private catatGalat(galat: unknown): void {
    this.log(`galat tak terduga di tangani(): ${jejak(galat)}`);
  }

  initialize(params: unknown): unknown {
    if (this.status !== "sebelum-init") {
      throw galatPermintaan("initialize dipanggil lebih dari sekali");
    }
    const { rootUri, workspaceFolders, capabilities } = catatanDari(params);
    const folder: unknown[] = Array.isArray(workspaceFolders) ? workspaceFolders : [];
    const uriFolder = [rootUri, ...folder.map((satu) => catatanDari(satu).uri)];
    const { textDocument, workspace } = catatanDari(capabilities);
    const { completionItem } = catatanDari(catatanDari(textDocument).completion);
    const { dynamicRegistration } = catatanDari(catatanDari(workspace).didChangeWatchedFiles);
    this.status = "siap";
    this.penyimpan.folderKlien = uriFolder.filter((uri) => typeof uri === "string");
    this.dukungSnippet = catatanDari(completionItem).snippetSupport === true;
    this.dukungPemantauBerkas = dynamicRegistration === true;
    return {
      capabilities: this.kemampuan(),
      serverInfo: { name: "kawung-lsp", version: VERSI },
    };
  }

  kemampuan() {
    return {
      positionEncoding: "utf-16",
      textDocumentSync: { openClose: true, change: 2 },
      completionProvider: { triggerCharacters: [".", '"', "/"], resolveProvider: false },
      hoverProvider: true,
      definitionProvider: true,
      referencesProvider: true,
      documentHighlightProvider: true,
      documentSymbolProvider: true,
      foldingRangeProvider: true,
      documentFormattingProvider: true,
      renameProvider: { prepareProvider: true },
      codeActionProvider: { codeActionKinds: ["quickfix"], resolveProvider: false },
      semanticTokensProvider: {
        legend: { tokenTypes: [...TIPE_TOKEN], tokenModifiers: [...MODIFIER_TOKEN] },
        full: true,
        range: false,
      },
    };
  }

  private *lengkapiKode(params: unknown): Bertahap<DaftarLengkapi> {
    const dokumen = this.dokumenDari(params);
    const posisi = posisiDari(params);
    if (!dokumen || !posisi || apakahKomponen(dokumen)) return TANPA_ITEM;
    const penyedia = this.opsi.penyediaLengkapi;
    const opsi = { snippet: this.dukungSnippet, ...this.penyimpan.opsiBerkas() };
    try {
      if (penyedia) return penyedia(dokumen, posisi, opsi);
      return yield* lengkapiBertahap(dokumen, posisi, opsi);
    } catch (galat) {
      this.log(`completion gagal untuk ${dokumen.uri}: ${jejak(galat)}`);
      return TANPA_ITEM;
    }
  }

  private *formatDokumen(params: unknown): Bertahap<SuntinganTeks[]> {
    const dokumen = this.dokumenDari(params);
    if (!dokumen || (apakahKomponen(dokumen) && !adalahBerkasRute(dokumen.uri))) return [];
    try {
      const tanpa = tanpaBom(dokumen.teks);
      const { teks, berubah } = yield* formatTeksBertahap(tanpa);
      const start = dokumen.posisiDari(dokumen.teks.length - tanpa.length);
      const end = dokumen.posisiDari(dokumen.teks.length);
      return berubah ? [{ range: { start, end }, newText: teks }] : [];
    } catch (galat) {
      const { kode } = rincian(galat);
      if (kode === "TIDAK-VALID" || kode === "V0") return [];
      this.log(`pemformatan gagal untuk ${dokumen.uri}: ${jejak(galat)}`);
      throw new GalatNavigasi(`Pemformatan dibatalkan, dokumen tidak diubah: ${pesanGalat(galat)}`);
    }
  }

  private *tokenSemantik(params: unknown): Bertahap<{ data: number[] }> {
    const dokumen = this.dokumenDari(params);
    if (!dokumen || adalahBerkasRute(dokumen.uri)) return { data: [] };
    const untukKomponen = apakahKomponen(dokumen);
    try {
      if (untukKomponen) return { data: kodekan(komponen.token(dokumen)) };
      const model = yield* modelBertahap(dokumen);
      const penyedia = this.opsi.penyediaTokenSemantik;
      return penyedia ? penyedia(dokumen.teks, model) : yield* tokenSemantikBertahap(model);
    } catch (galat) {
      const jenis = untukKomponen ? "semantic tokens komponen" : "semantic tokens";
      this.log(`${jenis} gagal untuk ${dokumen.uri}: ${pesanGalat(galat)}`);
      return { data: [] };
    }
  }

  /** Asks the client to tell of changed components and libraries, when it offers to. */
  daftarkanPemantauBerkas(): void {
    if (!this.dukungPemantauBerkas || this.pemantauTerdaftar) return;
    this.pemantauTerdaftar = true;
    const id = `kawung-${++this.nomorKeluar}`;
    this.permintaanKeluar.set(id, "registrasi pemantau berkas .kwg");
    const registrasi = {
      id: "kawung-pantau-kwg",
      method: "workspace/didChangeWatchedFiles",
      registerOptions: { watchers: [{ globPattern: "**/*.{kwg,indo}" }] },
    };
    this.kirim({
      jsonrpc: "2.0",
      id,
      method: "client/registerCapability",
      params: { registrations: [registrasi] },
    });
  }

  /** Cancels what is still to be published. */
  bersihkan(): void {
    this.penyimpan.bersihkan();
  }

  private terbitkan(params: Terbitan): void {
    this.kirim({ jsonrpc: "2.0", method: "textDocument/publishDiagnostics", params });
  }

  private shutdown(): null {
    this.status = "shutdown";
    return null;
  }

  private salurkan(pesan: unknown): void {
    if (!apakahCatatan(pesan)) return;
    const { id, method, params } = pesan;
    if (typeof method === "string") {
      if (method === "exit") this.opsi.padaKeluar(this.status === "shutdown" ? 0 : 1);
      else if (apakahId(id)) this.tanganiPermintaan(id, method, params);
      else if (this.menerima(method)) this.notifikasi.get(method)?.(params);
    } else if (this.permintaanKeluar.has(id)) {
      this.terimaBalasan(pesan);
    } else if (apakahId(id) && !("method" in pesan || "result" in pesan || "error" in pesan)) {
      this.balasGalat(id, KODE_GALAT.permintaanTidakValid, "Permintaan tidak valid");
    }
  }

  /** Every request gets exactly one answer. */
  private tanganiPermintaan(id: IdPesan, metode: string, params: unknown): void {
    if (!this.menerima(metode)) {
      if (this.status === "shutdown") {
        this.balasGalat(id, KODE_GALAT.permintaanTidakValid, "Server sedang shutdown");
      } else {
        this.balasGalat(id, KODE_GALAT.belumInit, "Server belum diinisialisasi");
      }
      return;
    }
    const penangan = this.permintaan.get(metode);
    if (!penangan) {
      this.balasGalat(id, KODE_GALAT.metodeTidakAda, `Metode tidak didukung: ${metode}`);
      return;
    }
    const kerja = this.jawab(id, penangan(params), this.dokumenDari(params));
    if (this.giliran) this.giliran.minta(kerja);
    else sekaligus(kerja);
  }

  /**
   * An answer to a text that has changed since it was asked for (`teks`) would speak of places that are
   * elsewhere now.
   */
  private *jawab(
    id: IdPesan,
    kerja: Bertahap<unknown>,
    dokumen: Dokumen | null,
    teks = dokumen?.teks,
  ): Bertahap<void> {
    let hasil: unknown;
    try {
      for (;;) {
        if (dokumen?.teks !== teks) {
          this.balasGalat(id, KODE_GALAT.teksBerubah, TEKS_BERUBAH);
          return;
        }
        const { done, value } = kerja.next();
        hasil = value;
        if (done) break;
        yield;
      }
    } catch (galat) {
      const { kodeLsp, pesanPengguna } = rincian(galat);
      const pesan = pesanGalat(galat);
      this.balasGalat(
        id,
        typeof kodeLsp === "number" ? kodeLsp : KODE_GALAT.internal,
        pesanPengguna ? pesan : `Kesalahan internal: ${pesan || "tidak diketahui"}`,
      );
      return;
    }
    this.balas(id, hasil);
  }

  private menerima(metode: string): boolean {
    return this.status === "siap" || (this.status === "sebelum-init" && metode === "initialize");
  }

  private terimaBalasan({ id, error }: Catatan): void {
    const tentang = this.permintaanKeluar.get(id);
    this.permintaanKeluar.delete(id);
    if (!error) return;
    const { message } = catatanDari(error);
    this.log(`klien menolak ${tentang}: ${message ?? JSON.stringify(error)}`);
  }

  private *denganDokumen(params: unknown, penangan: PenanganDokumen): Bertahap<unknown> {
    const { cadangan, tangkap, tanpaPosisi } = penangan;
    const dokumen = this.dokumenDari(params);
    const posisi = tanpaPosisi ? AWAL : posisiDari(params);
    if (!dokumen || !posisi) return cadangan;
    const rute = adalahBerkasRute(dokumen.uri);
    const jawab = apakahKomponen(dokumen) ? !rute && penangan.komponen : penangan.naskah;
    if (!jawab) return cadangan;
    try {
      if (jawab === penangan.naskah) yield* modelBertahap(dokumen);
      return jawab(dokumen, posisi, catatanDari(params));
    } catch (galat) {
      if (!tangkap || rincian(galat).pesanPengguna) throw galat;
      this.log(`navigasi gagal untuk ${dokumen.uri}: ${jejak(galat)}`);
      return cadangan;
    }
  }

  private dokumenDari(params: unknown): Dokumen | null {
    const uri = uriDokumen(params);
    return (uri !== null && this.penyimpan.dokumen.get(uri)) || null;
  }
}

// biome-ignore lint/correctness/useYield: it is done in one step, before the next message comes
function* seketika(kerja: () => unknown): Bertahap<unknown> {
  return kerja();
}

function galatPermintaan(pesan: string): Error {
  return Object.assign(new Error(pesan), { kodeLsp: KODE_GALAT.permintaanTidakValid });
}

function opsiRujukan({ context }: Catatan): { termasukDeklarasi: boolean } {
  return { termasukDeklarasi: catatanDari(context).includeDeclaration !== false };
}

function apakahId(id: unknown): id is IdPesan {
  return typeof id === "number" || typeof id === "string";
}

function rincian(galat: unknown): Catatan {
  return apakahCatatan(galat) ? galat : {};
}

function pesanGalat(galat: unknown): string {
  return galat instanceof Error ? galat.message : "";
}

function jejak(galat: unknown): string {
  return galat instanceof Error ? (galat.stack ?? galat.message) : String(galat);
}

/** Serves one client over the standard streams until it leaves. */
export function jalankanDiStdio({ ketat }: { ketat?: boolean } = {}): ServerLsp {
  const { stdin, stdout, stderr } = process;
  const server = new ServerLsp({
    tulis: (byte) => stdout.write(byte),
    log: (baris) => stderr.write(`[kawung-lsp] ${baris}\n`),
    padaKeluar: keluar,
    ketat: ketat === true,
  });

  function keluar(kode: number): void {
    server.bersihkan();
    process.exitCode = kode;
    stdin.pause();
    // Behind the last answer, which a client may still be reading.
    stdout.write("", () => process.exit(kode));
  }

  stdin.on("data", (byte: Uint8Array) => server.masuk(byte));
  stdin.on("end", () => keluar(server.status === "shutdown" ? 0 : 1));
  stdout.on("error", () => process.exit(1));
  // A client may close the log; that is no reason to leave.
  stderr.on("error", () => {});
  return server;
}
