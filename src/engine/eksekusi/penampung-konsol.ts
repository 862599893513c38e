/**
 * Takes the lines that a program prints. In the app, where each change of the console draws it anew,
 * it shows together what comes within a short time.
 */
import type { KeluaranKonsol } from "./konsol.ts";
import type { BarisKonsol } from "./pesan.ts";

const JEDA_TAMPIL_MS = 50;
/** More lines than a console holds replace all of it, which takes a phone long and nobody can read. */
const BANJIR = 800;
const JEDA_BANJIR_MS = 500;

export class PenampungKonsol {
  /** The program waits when it prints faster than this count grows; see keluaran-konsol.ts. */
  readonly terbaca =
    typeof SharedArrayBuffer === "function" ? new Int32Array(new SharedArrayBuffer(4)) : undefined;
  private readonly tampilkan: KeluaranKonsol;
  private baris: BarisKonsol[] = [];
  private jedaBerikut = JEDA_TAMPIL_MS;
  private jeda: ReturnType<typeof setTimeout> | undefined;

  constructor(tampilkan: KeluaranKonsol = () => {}) {
    this.tampilkan = tampilkan;
  }

  terima(baris: readonly BarisKonsol[]): void {
    for (const satu of baris) this.baris.push(satu);
    if (this.terbaca) this.kosongkan();
    else this.jeda ??= setTimeout(() => this.kosongkan(), this.jedaBerikut);
  }

  kosongkan(): void {
    clearTimeout(this.jeda);
    this.jeda = undefined;
    const { baris, terbaca } = this;
    this.baris = [];
    this.jedaBerikut = baris.length > BANJIR ? JEDA_BANJIR_MS : JEDA_TAMPIL_MS;
    for (const [jenis, teks] of baris) this.tampilkan(jenis, teks);
    if (!terbaca) return;
    Atomics.add(terbaca, 0, baris.length);
    Atomics.notify(terbaca, 0);
  }
}
