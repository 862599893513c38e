/**
 * The one line in which a program's console shows a value: texts and markup as they are at top level,
 * everything else in a compact form with a depth limit, an item limit and cycle detection.
 * Values come from user code, so every read of them may throw.
 */

import { markupDari } from "../bahasa/runtime-html.ts";

export interface PemformatNilai {
  /** The arguments of one console call, joined by a blank. */
  (argumen: readonly unknown[]): string;
  /** One value as if it stood at `kedalaman` inside another, with its own item limit. */
  sel(nilai: unknown, kedalaman: number, batas: number): string;
}

const KEDALAMAN_BAWAAN = 2;
const BATAS_ITEM = 100;
const GAGAL = "[tidak dapat diformat]";
const POLA_NAMA = /^[A-Za-z_$][A-Za-z0-9_$]*$/;

export function buatPemformat(kedalamanMaks = KEDALAMAN_BAWAAN): PemformatNilai {
  const tampilkan = (nilai: unknown, kedalaman: number, batas: number, puncak: boolean): string => {
    try {
      return formatNilai(nilai, kedalaman, { kedalamanMaks, batas, jalur: [] }, puncak);
    } catch {
      return GAGAL;
    }
  };
  return Object.assign(
    (argumen: readonly unknown[]) =>
      argumen.map((nilai) => tampilkan(nilai, 0, BATAS_ITEM, true)).join(" "),
    {
      sel: (nilai: unknown, kedalaman: number, batas: number) =>
        tampilkan(nilai, kedalaman, batas, false),
    },
  );
}

export function inspeksi(nilai: unknown, kedalaman = KEDALAMAN_BAWAAN): string {
  return buatPemformat(kedalaman)([nilai]);
}

interface Keadaan {
  kedalamanMaks: number;
  batas: number;
  /** The containers around the value that is being formatted. */
  jalur: object[];
}

function formatNilai(nilai: unknown, kedalaman: number, keadaan: Keadaan, puncak = false): string {
  switch (typeof nilai) {
    case "string":
      return puncak ? nilai : kutip(nilai);
    case "number":
      return Object.is(nilai, -0) ? "-0" : String(nilai);
    case "bigint":
      return `${nilai}n`;
    case "function":
      return formatFungsi(nilai);
    case "object":
      return nilai === null ? "null" : formatObjek(nilai, kedalaman, keadaan, puncak);
    default:
      return String(nilai);
  }
}

function formatObjek(nilai: object, kedalaman: number, keadaan: Keadaan, puncak: boolean): string {
  const markup = markupDari(nilai);
  if (markup !== null) return puncak ? markup : kutip(markup);
  if (keadaan.jalur.includes(nilai)) return "[Circular]";
  if (nilai instanceof Error) return formatGalat(nilai);
  if (nilai instanceof Date) return coba(() => nilai.toISOString(), "Invalid Date");
  if (nilai instanceof RegExp) return coba(() => String(nilai), "/?/");

  const kelas = namaKelas(nilai);
  if (kedalaman > keadaan.kedalamanMaks) {
    return Array.isArray(nilai) ? "[Array]" : `[${kelas || "Object"}]`;
  }
  keadaan.jalur.push(nilai);
  try {
    return formatWadah(nilai, kelas, kedalaman + 1, keadaan);
  } finally {
    keadaan.jalur.pop();
  }
}

function formatWadah(nilai: object, kelas: string | null, anak: number, keadaan: Keadaan): string {
  const { batas } = keadaan;
  const item: string[] = [];
  let jumlah: number;
  let awalan: string;
  if (Array.isArray(nilai)) {
    jumlah = nilai.length;
    awalan = kelas === "Array" ? "" : `${kelas ?? ""}(${jumlah}) `;
    for (let i = 0; i < Math.min(jumlah, batas); i++) {
      item.push(formatNilai(nilai[i], anak, keadaan));
    }
  } else if (nilai instanceof Map) {
    jumlah = nilai.size;
    awalan = `Map(${jumlah}) `;
    for (const [k, v] of ambil(nilai, batas)) {
      item.push(`${formatNilai(k, anak, keadaan)} => ${formatNilai(v, anak, keadaan)}`);
    }
  } else if (nilai instanceof Set) {
    jumlah = nilai.size;
    awalan = `Set(${jumlah}) `;
    for (const anggota of ambil(nilai, batas)) item.push(formatNilai(anggota, anak, keadaan));
  } else {
    const kunci = Object.keys(nilai);
    jumlah = kunci.length;
    awalan = kelas === null ? "[Object: null prototype] " : awalanKelas(kelas);
    for (const nama of kunci.slice(0, batas)) {
      const tertulis = POLA_NAMA.test(nama) ? nama : kutip(nama);
      item.push(`${tertulis}: ${formatAnggota(nilai, nama, anak, keadaan)}`);
    }
  }
  const sisa = jumlah - batas;
  if (sisa > 0) item.push(`... ${sisa} more item${sisa === 1 ? "" : "s"}`);
  const [buka, tutup] = Array.isArray(nilai) ? "[]" : "{}";
  return item.length === 0 ? awalan + buka + tutup : `${awalan}${buka} ${item.join(", ")} ${tutup}`;
}

function formatAnggota(nilai: object, nama: string, anak: number, keadaan: Keadaan): string {
  let isi: unknown;
  try {
    isi = Reflect.get(nilai, nama);
  } catch {
    return "[Getter error]";
  }
  return formatNilai(isi, anak, keadaan);
}

function formatFungsi(fungsi: object): string {
  const nama = coba(() => String(Reflect.get(fungsi, "name")), "");
  const kelas = Function.prototype.toString.call(fungsi).startsWith("class");
  if (kelas) return `[class ${nama || "(anonymous)"}]`;
  return nama === "" ? "[Function (anonymous)]" : `[Function: ${nama}]`;
}

function formatGalat(galat: Error): string {
  const nama = coba(() => String(galat.name), "Error");
  const pesan = coba(() => String(galat.message), "");
  return pesan === "" ? nama : `${nama}: ${pesan}`;
}

/** Null for an object that inherits nothing, "" when its class has no readable name. */
function namaKelas(nilai: object): string | null {
  const prototipe: object | null = Object.getPrototypeOf(nilai);
  if (prototipe === null) return null;
  return coba(() => {
    const pembuat: unknown = Reflect.get(prototipe, "constructor");
    const nama: unknown = typeof pembuat === "function" ? pembuat.name : "";
    return typeof nama === "string" ? nama : "";
  }, "");
}

function awalanKelas(kelas: string): string {
  return kelas === "" || kelas === "Object" ? "" : `${kelas} `;
}

/** In the first of ' " ` that the text does not hold. */
function kutip(teks: string): string {
  const tanda = ["'", '"', "`"].find((t) => !teks.includes(t)) ?? "'";
  const isi = teks.replaceAll("\\", "\\\\").replaceAll("\n", "\\n").replaceAll(tanda, `\\${tanda}`);
  return tanda + isi + tanda;
}

function* ambil<T>(sumber: Iterable<T>, batas: number): Generator<T> {
  let i = 0;
  for (const nilai of sumber) {
    if (i++ >= batas) return;
    yield nilai;
  }
}

function coba(baca: () => string, gagal: string): string {
  try {
    return baca();
  } catch {
    return gagal;
  }
}
