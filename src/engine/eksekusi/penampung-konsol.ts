/**
 * Takes the lines that a program prints. In the app, where each change of the console draws it anew,
 * it shows together what comes within a short time.
 */
import type { KeluaranKonsol } from "./konsol.ts";
import type { BarisKonsol } from "./pesan.ts";

const JEDA_TAMPIL_MS = 10;

export class PenampungKonsol {
  /** The program waits when it prints faster than this count grows; see keluaran-konsol.ts. */
  readonly terbaca =
    typeof SharedArrayBuffer === "function" ? new Int32Array(new SharedArrayBuffer(4)) : undefined;
  private readonly tampilkan: KeluaranKonsol;
  private baris: BarisKonsol[] = [];
  private jeda: ReturnType<typeof setTimeout> | undefined;

  constructor(tampilkan: KeluaranKonsol = () => {}) {
    this.tampilkan = tampilkan;
  }

  terima(baris: readonly BarisKonsol[]): void {
    for (const satu of baris) this.baris.push(satu);
    if (this.terbaca) this.kosongkan();
    else this.jeda ??= setTimeout(() => this.kosongkan(), JEDA_TAMPIL_MS);
  }

  kosongkan(): void {
    clearTimeout(this.jeda);
    this.jeda = undefined;
    const { baris, terbaca } = this;
    this.baris = [];
    for (const [jenis, teks] of baris) this.tampilkan(jenis, teks);
    if (!terbaca) return;
    Atomics.add(terbaca, 0, baris.length);
    Atomics.notify(terbaca, 0);
  }
}
