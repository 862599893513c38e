/**
 * What a program's console does beyond printing: groups, counters, stopwatches, assertions and
 * tables. One instance belongs to one run.
 */
import type { PemformatNilai } from "./pemformat-nilai.ts";
import { susunTabel } from "./tabel-konsol.ts";

export type JenisKonsol = "log" | "info" | "warn" | "error";
export type KeluaranKonsol = (jenis: JenisKonsol, teks: string) => void;
export type MetodeKonsol = (...argumen: unknown[]) => void;

export interface KonsolLanjutan {
  /** Indents by the open groups and prints. */
  kirim: KeluaranKonsol;
  metode: Readonly<Record<NamaMetode, MetodeKonsol>>;
}

type NamaMetode =
  | "table"
  | "group"
  | "groupCollapsed"
  | "groupEnd"
  | "count"
  | "countReset"
  | "time"
  | "timeLog"
  | "timeEnd"
  | "assert";

const BATAS_LABEL = 1000;
const PANJANG_LABEL = 100;
/** Deeper groups are not indented further. */
const TINGKAT_INDENTASI = 20;

/** `jam` gives whole milliseconds. */
export function buatKonsolLanjutan(
  format: PemformatNilai,
  keluaran: KeluaranKonsol,
  jam: () => number,
): KonsolLanjutan {
  let kedalaman = 0;
  const hitungan = new Map<string, number>();
  const mulai = new Map<string, number>();

  function kirim(jenis: JenisKonsol, teks: string): void {
    const indentasi = "  ".repeat(Math.min(kedalaman, TINGKAT_INDENTASI));
    keluaran(jenis, indentasi === "" ? teks : indentasi + teks.replaceAll("\n", `\n${indentasi}`));
  }

  function label(nilai: unknown): string {
    const teks = nilai === undefined ? "default" : format([nilai]);
    return teks.length > PANJANG_LABEL ? `${teks.slice(0, PANJANG_LABEL)}…` : teks;
  }

  function kelompok(...data: unknown[]): void {
    if (data.length > 0) kirim("log", format(data));
    kedalaman++;
  }

  /** Prints the elapsed time of a running label; tells whether there was one. */
  function lapor(nama: string, metode: string, data: readonly unknown[]): boolean {
    const awal = mulai.get(nama);
    if (awal === undefined) {
      kirim("warn", `Warning: No such label '${nama}' for console.${metode}()`);
      return false;
    }
    const sisipan = data.length > 0 ? ` ${format(data)}` : "";
    kirim("log", `${nama}: ${formatDurasi(jam() - awal)}${sisipan}`);
    return true;
  }

  const metode: KonsolLanjutan["metode"] = {
    table(data, kolom) {
      kirim("log", susunTabel(data, kolom, format) ?? format([data]));
    },
    group: kelompok,
    groupCollapsed: kelompok,
    groupEnd() {
      if (kedalaman > 0) kedalaman--;
    },
    count(nilai) {
      const nama = label(nilai);
      const jumlah = (hitungan.get(nama) ?? 0) + 1;
      if (jumlah === 1 && hitungan.size >= BATAS_LABEL) {
        kirim("warn", `Warning: terlalu banyak label count (batas ${BATAS_LABEL})`);
        return;
      }
      hitungan.set(nama, jumlah);
      kirim("log", `${nama}: ${jumlah}`);
    },
    countReset(nilai) {
      const nama = label(nilai);
      if (!hitungan.delete(nama)) kirim("warn", `Warning: Count for '${nama}' does not exist`);
    },
    time(nilai) {
      const nama = label(nilai);
      if (mulai.has(nama)) {
        kirim("warn", `Warning: Label '${nama}' already exists for console.time()`);
      } else if (mulai.size >= BATAS_LABEL) {
        kirim("warn", `Warning: terlalu banyak label time (batas ${BATAS_LABEL})`);
      } else {
        mulai.set(nama, jam());
      }
    },
    timeLog(nilai, ...data) {
      lapor(label(nilai), "timeLog", data);
    },
    timeEnd(nilai) {
      const nama = label(nilai);
      if (lapor(nama, "timeEnd", [])) mulai.delete(nama);
    },
    assert(syarat, ...data) {
      if (syarat) return;
      const [pertama, ...sisa] = data;
      const pesan =
        typeof pertama === "string"
          ? [`Assertion failed: ${pertama}`, ...sisa]
          : ["Assertion failed", ...data];
      kirim("warn", format(pesan));
    },
  };
  return { kirim, metode };
}

function formatDurasi(ms: number): string {
  if (ms < 1000) return `${Number(ms.toFixed(3))}ms`;
  if (ms < 60_000) return `${(ms / 1000).toFixed(3)}s`;
  const jam = Math.floor(ms / 3_600_000);
  const menit = Math.floor((ms % 3_600_000) / 60_000);
  const detik = ((ms % 60_000) / 1000).toFixed(3).padStart(6, "0");
  return jam > 0
    ? `${jam}:${String(menit).padStart(2, "0")}:${detik} (h:mm:ss.mmm)`
    : `${menit}:${detik} (m:ss.mmm)`;
}
