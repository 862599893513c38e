/**
 * Looks for a pattern in texts. Some patterns take for ever on some lines, and nobody can tell which:
 * so they run in a worker, which a stop or a lack of progress ends.
 */
import type { PermintaanPola } from "./cocok-baris.ts";
import { PerintahDihentikan } from "./konteks.ts";

/** A text of 2 MB takes a slow phone a fraction of this. */
const BATAS_DIAM_MS = 4000;

export class PolaTerlaluLambat extends Error {
  override readonly name = "PolaTerlaluLambat";
}

export class PencariPola {
  private readonly pola: RegExp;
  private readonly signal: AbortSignal;
  private readonly pekerja = new Worker(new URL("./pekerja-pola.ts", import.meta.url), {
    type: "module",
  });

  constructor(pola: RegExp, signal: AbortSignal) {
    this.pola = pola;
    this.signal = signal;
  }

  /** The matching lines, counted from 0, at most `batas`. One text at a time. */
  cari(teks: string, batas: number): Promise<number[]> {
    const permintaan: PermintaanPola = { pola: this.pola, teks, batas };
    return new Promise<number[]>((penuhi, tolak) => {
      const lepas = new AbortController();
      const gagal = (galat: Error): void => {
        lepas.abort();
        this.tutup();
        tolak(galat);
      };
      const tenggat = setTimeout(() => gagal(new PolaTerlaluLambat()), BATAS_DIAM_MS);
      lepas.signal.addEventListener("abort", () => clearTimeout(tenggat));
      const selama = { signal: lepas.signal };
      this.signal.addEventListener("abort", () => gagal(new PerintahDihentikan()), selama);
      this.pekerja.addEventListener("error", () => gagal(new Error("pencarian gagal")), selama);
      this.pekerja.addEventListener(
        "message",
        ({ data }: MessageEvent<number[]>) => {
          lepas.abort();
          penuhi(data);
        },
        selama,
      );
      this.pekerja.postMessage(permintaan);
    });
  }

  tutup(): void {
    this.pekerja.terminate();
  }
}
