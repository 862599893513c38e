/**
 * The way of printed lines to the host. The first lines travel one by one, so that all that was
 * printed can be read when the program then gets stuck; a flood of them travels in groups, and no
 * faster than the host takes them.
 */
import type { KeluaranKonsol } from "./konsol.ts";
import type { BarisKonsol } from "./pesan.ts";

export interface SaluranKonsol {
  tulis: KeluaranKonsol;
  /** Nothing that was printed stays behind. */
  kosongkan(): void;
}

const JENDELA_MS = 100;
/** So many lines of a window travel alone … */
const BARIS_TUNGGAL = 200;
/** … and then so many together. */
const BARIS_SEKELOMPOK = 100;
/** So many lines may be on their way to a host that tells how many it has taken. */
const BARIS_DI_JALAN = 5000;
/**
 * Another host is sent so many at once, and then as many in a window as a phone shows in that time:
 * what it cannot show would fill its memory.
 */
const BARIS_SEKALIGUS = 100_000;
const BARIS_SEJENDELA = 2000;
/** In UTF-16 units: a long text counts as several lines. */
const PANJANG_SEBARIS = 500;

const sekarang = Date.now;
const { setTimeout } = globalThis;

/** `terbaca` is the host's count of the lines that it has taken, where the two can share one. */
export function buatSaluranKonsol(
  kirim: (baris: readonly BarisKonsol[]) => void,
  terbaca?: Int32Array,
): SaluranKonsol {
  let antrean: BarisKonsol[] = [];
  let terkirim = 0;
  let jendela = 0;
  let sejendela = 0;
  /** What a host that doesn't count may still be busy with. */
  let beban = 0;

  function kosongkan(): void {
    if (antrean.length === 0) return;
    const baris = antrean;
    antrean = [];
    terkirim += baris.length;
    kirim(baris);
  }

  function bukaJendela(): void {
    const kini = Math.floor(sekarang() / JENDELA_MS);
    if (kini === jendela) return;
    beban = Math.max(0, beban - (kini - jendela) * BARIS_SEJENDELA);
    jendela = kini;
    sejendela = 0;
  }

  function tungguPembaca(): void {
    while (!terbaca && beban > BARIS_SEKALIGUS) bukaJendela();
    while (terbaca && terkirim - Atomics.load(terbaca, 0) > BARIS_DI_JALAN) {
      Atomics.wait(terbaca, 0, Atomics.load(terbaca, 0), JENDELA_MS);
    }
  }

  return {
    kosongkan,
    tulis(jenis, teks) {
      bukaJendela();
      sejendela++;
      beban += 1 + teks.length / PANJANG_SEBARIS;
      antrean.push([jenis, teks]);
      if (sejendela > BARIS_TUNGGAL && antrean.length < BARIS_SEKELOMPOK) {
        if (antrean.length === 1) setTimeout(kosongkan, 0);
        return;
      }
      kosongkan();
      tungguPembaca();
    },
  };
}
