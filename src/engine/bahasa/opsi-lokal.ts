/** What `ke_teks_lokal` and its kin are called with. JavaScript passes over options whose names it doesn't know. */
import { bacaOpsi, type NamaOpsi } from "./baca-opsi.ts";

/** Of dates, of numbers, and of both. */
const OPSI: NamaOpsi = new Map(
  `calendar timeZone hour12 hourCycle dateStyle timeStyle weekday era year month day dayPeriod hour minute second
  fractionalSecondDigits timeZoneName formatMatcher
  style currency currencyDisplay currencySign unit unitDisplay notation compactDisplay signDisplay useGrouping
  minimumIntegerDigits minimumFractionDigits maximumFractionDigits minimumSignificantDigits maximumSignificantDigits
  roundingMode roundingPriority roundingIncrement trailingZeroDisplay
  localeMatcher numberingSystem`
    .split(/\s+/)
    .map((nama) => [nama, nama]),
);
const CONTOH_OPSI =
  'ke_teks_lokal("id-ID", { style: "currency", currency: "IDR" }), atau { day: "numeric", month: "long" } untuk tanggal';

export function argumenLokal(bahasa: unknown, opsi: unknown): unknown[] {
  return [bahasa, bacaOpsi(opsi, OPSI, CONTOH_OPSI)];
}
