/** Why a command that works on files gave up, as its user hears it. */
import { TANPA_PROYEK } from "../rute/akar-proyek.ts";
import { KesalahanScaffold } from "../scaffold/berkas.ts";
import { KesalahanBerkas } from "../util/berkas-teks.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { KesalahanJalur } from "../util/jalur-aman.ts";
import { pesanSistem } from "../util/pesan-sistem.ts";
import { laporanGalat } from "./galat-kompilator.ts";
import type { KodeKeluar, KonteksPerintah } from "./jawaban.ts";

export type Kerja = KodeKeluar | Bertahap<KodeKeluar>;

export function* denganLaporan(
  kerja: () => Kerja,
  { galat: keluaran }: KonteksPerintah,
): Bertahap<KodeKeluar> {
  try {
    const hasil = kerja();
    return typeof hasil === "number" ? hasil : yield* hasil;
  } catch (galat) {
    // Refusals of files and folders are messages. Texts that cannot be read lie in the route file.
    const ditolak =
      galat instanceof KesalahanScaffold ||
      galat instanceof KesalahanJalur ||
      (galat instanceof Error && "code" in galat && !(galat instanceof KesalahanBerkas));
    keluaran.blok(
      ditolak ? [pesanSistem(galat) ?? galat.message] : laporanGalat(galat, "rute.kwg"),
    );
    return 1;
  }
}

export function tanpaProyek({ galat }: KonteksPerintah): KodeKeluar {
  galat.teks([TANPA_PROYEK]);
  return 1;
}
