/**
 * The way of printed lines to the host. Each travels alone, so that all that was printed can be read when the program
 * then gets stuck. But a loop without an end prints a million lines before anybody can press Stop: such a flood travels
 * in groups, and no faster than the host takes them.
 */
import type { KeluaranKonsol } from "./konsol.ts";
import type { BarisKonsol } from "./pesan.ts";

export interface SaluranKonsol {
  tulis: KeluaranKonsol;
  /** Nothing that was printed stays behind. */
  kosongkan(): void;
}

/** More lines than this at a time are a flood. */
const BARIS_TUNGGAL = 200;
const BARIS_SEKELOMPOK = 100;
/** So many lines may be on their way to a host that tells how many it has taken. */
const BARIS_DI_JALAN = 5000;
/** How long to wait for that host before another look. */
const JEDA_LIHAT_MS = 100;
/** Another may have so many before it, and is taken to show them as fast as a phone does. */
const BARIS_SEKALIGUS = 100_000;
const BARIS_PER_MS = 20;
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
  /** Lines that the host may not have shown yet, as of `saatBeban`. */
  let beban = 0;
  let saatBeban = sekarang();

  function ringankan(): void {
    const kini = sekarang();
    beban = Math.max(0, beban - (kini - saatBeban) * BARIS_PER_MS);
    saatBeban = kini;
  }

  function kosongkan(): void {
    if (antrean.length === 0) return;
    const baris = antrean;
    antrean = [];
    terkirim += baris.length;
    kirim(baris);
  }

  function tungguPembaca(): void {
    while (!terbaca && beban > BARIS_SEKALIGUS) ringankan();
    while (terbaca && terkirim - Atomics.load(terbaca, 0) > BARIS_DI_JALAN) {
      Atomics.wait(terbaca, 0, Atomics.load(terbaca, 0), JEDA_LIHAT_MS);
    }
  }

  return {
    kosongkan,
    tulis(jenis, teks) {
      ringankan();
      beban += 1 + teks.length / PANJANG_SEBARIS;
      antrean.push([jenis, teks]);
      if (beban <= BARIS_TUNGGAL || antrean.length === BARIS_SEKELOMPOK) {
        kosongkan();
        tungguPembaca();
      } else if (antrean.length === 1) setTimeout(kosongkan, 0);
    },
  };
}
