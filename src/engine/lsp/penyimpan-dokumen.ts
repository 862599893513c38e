/**
 * The open documents of a server, and when their diagnostics are published. The text of an open
 * document is the client's: what the disk holds of it counts only after it was closed.
 */
import { realpathSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { MAKS_TEKS } from "../util/jalur-aman.ts";
import { diagnostikBertahap } from "./diagnostik.ts";
import { Dokumen, type PerubahanTeks } from "./dokumen.ts";
import type { Giliran } from "./giliran.ts";
import { adalahBerkasRute } from "./komponen/berkas-kwg.ts";
import { apakahBulat, apakahCatatan, catatanDari, uriDokumen } from "./pesan.ts";
import type { Diagnostik, RentangLsp } from "./protokol.ts";
import type { OpsiProyek } from "./proyek.ts";

export interface OpsiPenyimpan {
  /** Takes one line of diagnostic text. */
  log?: (baris: string) => void;
  jedaDiagnostikMs?: number;
  /** Warnings count as errors. */
  ketat?: boolean;
}

/** `version` is absent when a closed document's list is cleared. */
export interface Terbitan {
  uri: string;
  version?: number;
  diagnostics: Diagnostik[];
}

type Pewaktu = ReturnType<typeof setTimeout>;

const MAKS_DOKUMEN = 2000;
const MAKS_PERUBAHAN_BERKAS = 5000;
const JEDA_DIAGNOSTIK_MS = 120;
/** The protocol's word for a file that was there before and still is. */
const BERKAS_DIUBAH = 2;

export class PenyimpanDokumen {
  /** By uri, in the order of opening. */
  readonly dokumen = new Map<string, Dokumen>();
  /** Uris of the folders that the client has open. */
  folderKlien: readonly string[] = [];
  private readonly terbitkan: (terbitan: Terbitan) => void;
  private readonly log: (baris: string) => void;
  private readonly jeda: number;
  private readonly ketat: boolean;
  private readonly giliran: Giliran | null;
  /** Uri → the pending publication. */
  private readonly pewaktu = new Map<string, Pewaktu>();
  /** Path → the open document there. Made when first asked for after a message of the client. */
  private diJalur: ReadonlyMap<string, Dokumen> | null = null;

  constructor(
    { log, jedaDiagnostikMs, ketat }: OpsiPenyimpan,
    terbitkan: (terbitan: Terbitan) => void,
    giliran: Giliran | null = null,
  ) {
    this.giliran = giliran;
    this.terbitkan = terbitkan;
    this.log = log ?? (() => {});
    this.jeda = jedaDiagnostikMs ?? JEDA_DIAGNOSTIK_MS;
    this.ketat = ketat === true;
  }

  bukaDokumen(params: unknown): void {
    const { uri, languageId, version, text } = catatanDari(catatanDari(params).textDocument);
    if (typeof uri !== "string" || typeof text !== "string") return;
    const penuh = this.dokumen.size >= MAKS_DOKUMEN && !this.dokumen.has(uri);
    if (text.length > MAKS_TEKS || penuh) {
      this.log(`dokumen ditolak (terlalu besar atau terlalu banyak terbuka): ${uri}`);
      return;
    }
    this.diJalur = null;
    const idBahasa = typeof languageId === "string" ? languageId : "";
    this.dokumen.set(uri, new Dokumen(uri, idBahasa, apakahBulat(version) ? version : 0, text));
    this.jadwalkanDiagnostik(uri, true);
    this.jadwalkanPemakaiKomponen(uri);
  }

  ubahDokumen(params: unknown): void {
    const uri = uriDokumen(params);
    const dokumen = uri === null ? undefined : this.dokumen.get(uri);
    const { contentChanges, textDocument } = catatanDari(params);
    if (uri === null || !dokumen || !Array.isArray(contentChanges)) return;
    this.diJalur = null;
    const mengeksporTadi = mengekspor(dokumen);
    for (const perubahan of contentChanges) {
      const sah = bacaPerubahan(perubahan);
      if (sah) dokumen.terapkan(sah);
      if (dokumen.teks.length > MAKS_TEKS) {
        this.tutupDokumen(params);
        return;
      }
    }
    const { version } = catatanDari(textDocument);
    if (apakahBulat(version)) dokumen.versi = version;
    this.jadwalkanDiagnostik(uri);
    this.jadwalkanPemakaiKomponen(uri, mengeksporTadi);
  }

  tutupDokumen(params: unknown): void {
    const uri = uriDokumen(params);
    if (uri === null || !this.dokumen.has(uri)) return;
    this.diJalur = null;
    this.batalkan(uri);
    this.dokumen.delete(uri);
    this.terbitkan({ uri, diagnostics: [] });
    this.jadwalkanPemakaiKomponen(uri);
  }

  /** Several changes within the debounce are checked once. */
  jadwalkanDiagnostik(uri: string, segera = false): void {
    this.batalkan(uri);
    // Whoever opens a document on a shared thread shows it first.
    const jeda = segera ? 0 : this.jeda;
    if (jeda === 0 && !this.giliran) {
      this.terbitkanDiagnostik(uri);
      return;
    }
    const pewaktu = setTimeout(() => {
      this.pewaktu.delete(uri);
      this.terbitkanDiagnostik(uri);
    }, jeda);
    // A browser's timer is a number; Node's would keep the process alive.
    if (typeof pewaktu === "object") pewaktu.unref();
    this.pewaktu.set(uri, pewaktu);
  }

  terbitkanDiagnostik(uri: string): void {
    const dokumen = this.dokumen.get(uri);
    if (!dokumen) return;
    if (this.giliran) this.giliran.periksa(uri, this.periksa(dokumen));
    else sekaligus(this.periksa(dokumen));
  }

  private *periksa(dokumen: Dokumen): Bertahap<void> {
    const { uri } = dokumen;
    const opsi = { ketat: this.ketat, ...this.opsiBerkas() };
    const diagnostics = yield* diagnostikBertahap(dokumen, opsi);
    this.terbitkan({ uri, version: dokumen.versi, diagnostics });
  }

  /**
   * Scripts may use any component or library, so a change of one has all others checked again. One
   * that exported before the change (`mengeksporTadi`) is a library that its users now miss.
   */
  jadwalkanPemakaiKomponen(uri: string, mengeksporTadi = false): void {
    const pustaka = /\.indo$/i.test(uri);
    if (!pustaka && !/\.kwg$/i.test(uri)) return;
    const dokumen = this.dokumen.get(uri);
    if (pustaka && dokumen && !mengeksporTadi && !mengekspor(dokumen)) return;
    for (const lain of this.dokumen.keys()) {
      if (lain !== uri && !/\.kwg$/i.test(lain)) this.jadwalkanDiagnostik(lain);
    }
  }

  /**
   * Files that came, changed or went on the disk. What an open one says is the client's, but routes lead only
   * to what is on the disk.
   */
  berkasBerubah(params: unknown): void {
    this.diJalur = null;
    const { changes } = catatanDari(params);
    if (!Array.isArray(changes)) return;
    const berubah = changes
      .slice(0, MAKS_PERUBAHAN_BERKAS)
      .map(catatanDari)
      .filter(({ uri }) => typeof uri === "string" && /\.(?:kwg|indo)$/i.test(uri));
    // The first one is enough: all open scripts are checked again for it.
    const tertutup = berubah.find(({ uri }) => !this.dokumen.has(String(uri)));
    if (tertutup) this.jadwalkanPemakaiKomponen(String(tertutup.uri));
    if (berubah.every(({ type }) => type === BERKAS_DIUBAH)) return;
    for (const uri of this.dokumen.keys()) {
      if (adalahBerkasRute(uri)) this.jadwalkanDiagnostik(uri);
    }
  }

  /** The editor's text of a file, whatever path or link leads to it; null when it is not open. */
  teksBerkasTerbuka(jalur: string): string | null {
    this.diJalur ??= indeksJalur(this.dokumen.values());
    return this.diJalur.get(jalur)?.teks ?? null;
  }

  opsiProyek(): OpsiProyek {
    const naskah = [...this.dokumen.values()].filter(({ uri }) => /\.indo$/i.test(uri));
    return {
      ...this.opsiBerkas(),
      semuaTerbuka: naskah.map(({ uri, teks }) => ({ uri, teks })),
    };
  }

  /** Cancels the pending publications. */
  bersihkan(): void {
    for (const uri of [...this.pewaktu.keys(), ...this.dokumen.keys()]) this.batalkan(uri);
  }

  opsiBerkas(): Pick<OpsiProyek, "rootUri" | "teksTerbuka"> {
    return {
      rootUri: this.folderKlien,
      teksTerbuka: (jalur) => this.teksBerkasTerbuka(jalur),
    };
  }

  private batalkan(uri: string): void {
    clearTimeout(this.pewaktu.get(uri));
    this.pewaktu.delete(uri);
    this.giliran?.batalkan(uri);
  }
}

function mengekspor({ teks }: Dokumen): boolean {
  return teks.includes("ekspor");
}

function bacaPerubahan(nilai: unknown): PerubahanTeks | null {
  if (!apakahCatatan(nilai) || typeof nilai.text !== "string") return null;
  return { text: nilai.text, range: bacaRentang(nilai.range) };
}

/** Whatever is missing of a range counts as 0. */
function bacaRentang(nilai: unknown): RentangLsp | null {
  if (nilai === undefined || nilai === null) return null;
  const { start, end } = catatanDari(nilai);
  const posisi = (satu: unknown) => {
    const { line, character } = catatanDari(satu);
    return { line: Number(line), character: Number(character) };
  };
  return { start: posisi(start), end: posisi(end) };
}

/** By their own paths and by those that links lead to; the document opened first wins. */
function indeksJalur(dokumen: Iterable<Dokumen>): Map<string, Dokumen> {
  const hasil = new Map<string, Dokumen>();
  for (const satu of dokumen) {
    if (!/\.(?:kwg|indo)$/i.test(satu.uri)) continue;
    for (const jalur of jalurMilik(satu.uri)) {
      if (!hasil.has(jalur)) hasil.set(jalur, satu);
    }
  }
  return hasil;
}

function jalurMilik(uri: string): string[] {
  const hasil: string[] = [];
  try {
    hasil.push(fileURLToPath(uri));
    hasil.push(realpathSync.native(hasil[0]));
  } catch {
    // No file at all, or not yet on the disk.
  }
  return hasil;
}
