/**
 * The server's work where it shares its thread with an editor: in short steps, one work after the other.
 * Requests come before checks, in the order in which they were made.
 */
import { type Bertahap, Jeda } from "../util/bertahap.ts";

/** The editor's user types on meanwhile. */
const GILIRAN_MS = 8;

/** Hands on its result itself. */
type Kerja = Bertahap<void>;

export class Giliran {
  private readonly permintaan: Kerja[] = [];
  /** Uri → the check of that document. */
  private readonly pemeriksaan = new Map<string, Kerja>();
  private berjalan = false;
  private readonly laporkan: (galat: unknown) => void;

  /** Whatever a work throws ends that work only. */
  constructor(laporkan: (galat: unknown) => void) {
    this.laporkan = laporkan;
  }

  /** Begins at once when there is nothing else to do. */
  minta(kerja: Kerja): void {
    this.permintaan.push(kerja);
    this.mulai();
  }

  /** Takes the place of an earlier check of the document. */
  periksa(uri: string, kerja: Kerja): void {
    this.pemeriksaan.set(uri, kerja);
    this.mulai();
  }

  /** Ends a check that is due or half done. */
  batalkan(uri: string): void {
    this.pemeriksaan.delete(uri);
  }

  private mulai(): void {
    if (this.berjalan) return;
    this.berjalan = true;
    void this.jalankan();
  }

  private async jalankan(): Promise<void> {
    // The editor may be asking in the middle of a key's work: that goes on after the first step, however short it was.
    const jeda = new Jeda(GILIRAN_MS, Number.NEGATIVE_INFINITY);
    for (;;) {
      this.langkah();
      if (this.permintaan.length + this.pemeriksaan.size === 0) break;
      if (jeda.perlu) await jeda.ambil();
    }
    this.berjalan = false;
  }

  private langkah(): void {
    const [diminta] = this.permintaan;
    if (diminta) {
      if (this.selesai(diminta)) this.permintaan.shift();
      return;
    }
    for (const [uri, kerja] of this.pemeriksaan) {
      // What it has found may have led to a new check of the document.
      if (this.selesai(kerja) && this.pemeriksaan.get(uri) === kerja) this.pemeriksaan.delete(uri);
      return;
    }
  }

  /** Does one step; true after the last one. */
  private selesai(kerja: Kerja): boolean {
    try {
      return kerja.next().done === true;
    } catch (galat) {
      this.laporkan(galat);
      return true;
    }
  }
}
