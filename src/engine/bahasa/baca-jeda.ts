/** What timers are started with. Hosts take anything, and then run it never, or at once. */
import { bacaAngka } from "./baca-angka.ts";

/** Hosts run a timer with a longer delay at once. */
export const JEDA_TERPANJANG_MS = 2_147_483_647;

export type Panggilan = (...argumen: unknown[]) => unknown;

/** `contoh` is the call as it would be right. */
export function bacaFungsi(nilai: unknown, contoh: string): Panggilan {
  if (typeof nilai === "function") return nilai as Panggilan;
  throw new Error(`Yang pertama di sini harus fungsi: ${contoh}`);
}

/** In milliseconds. */
export function bacaJeda(lama: unknown): number {
  const jeda = bacaAngka(lama);
  if (jeda > JEDA_TERPANJANG_MS) {
    throw new Error(
      `Waktu tunggu paling lama ${JEDA_TERPANJANG_MS} milidetik, yaitu 24 hari, bukan ${jeda}`,
    );
  }
  return jeda;
}

export const CONTOH_TUNDA = "tunda(() => { … }, 2000)";
export const CONTOH_ULANGI = "ulangi(() => { … }, 1000)";
