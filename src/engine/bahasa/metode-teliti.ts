/**
 * Methods of texts, numbers and dates that JavaScript lets fail in silence: `"a".ulang("3 kali")` gives an empty
 * text, and an option that is misspelled does nothing. To be called once where programs run.
 */
import { bacaAngka } from "./baca-angka.ts";
import { bacaOpsi, type NamaOpsi } from "./baca-opsi.ts";

type Metode = (this: unknown, ...argumen: unknown[]) => unknown;

const OPSI_TANGGAL = daftarOpsi(
  `localeMatcher formatMatcher calendar numberingSystem timeZone hour12 hourCycle dateStyle timeStyle weekday era
  year month day dayPeriod hour minute second fractionalSecondDigits timeZoneName`,
);
const OPSI_ANGKA = daftarOpsi(
  `localeMatcher numberingSystem style currency currencyDisplay currencySign unit unitDisplay notation
  compactDisplay signDisplay useGrouping minimumIntegerDigits minimumFractionDigits maximumFractionDigits
  minimumSignificantDigits maximumSignificantDigits roundingMode roundingPriority roundingIncrement
  trailingZeroDisplay`,
);
const CONTOH_TANGGAL = 'ke_teks_lokal("id-ID", { day: "numeric", month: "long", year: "numeric" })';
const CONTOH_ANGKA = 'ke_teks_lokal("id-ID", { style: "currency", currency: "IDR" })';

export function telitiMetode(): void {
  const angka = ([jumlah, ...lain]: unknown[]) => [
    typeof jumlah === "string" ? bacaAngka(jumlah) : jumlah,
    ...lain,
  ];
  for (const nama of ["repeat", "padStart", "padEnd"]) ganti(String.prototype, nama, angka);
  for (const nama of ["toFixed", "toPrecision"]) ganti(Number.prototype, nama, angka);
  ganti(Number.prototype, "toLocaleString", ([bahasa, opsi]) => [
    bahasa,
    opsi && bacaOpsi(opsi, OPSI_ANGKA, CONTOH_ANGKA),
  ]);
  for (const nama of ["toLocaleString", "toLocaleDateString", "toLocaleTimeString"]) {
    ganti(Date.prototype, nama, ([bahasa, opsi]) => [
      bahasa,
      opsi && bacaOpsi(opsi, OPSI_TANGGAL, CONTOH_TANGGAL),
    ]);
  }
}

function ganti(milik: object, nama: string, baca: (argumen: unknown[]) => unknown[]): void {
  const asli: Metode = Reflect.get(milik, nama);
  const value = {
    [nama](this: unknown, ...argumen: unknown[]): unknown {
      return Reflect.apply(asli, this, argumen.length > 0 ? baca(argumen) : argumen);
    },
  }[nama];
  Object.defineProperty(milik, nama, { value, writable: true, configurable: true });
}

function daftarOpsi(nama: string): NamaOpsi {
  return new Map(nama.split(/\s+/).map((satu) => [satu, satu]));
}
