/** The box-drawn table of `konsol.tabel`. */
import type { PemformatNilai } from "./pemformat-nilai.ts";

interface Kolom {
  judul: string;
  /** One text per row; rows that have nothing in this column are missing. */
  sel: string[];
}

interface Tabel {
  kolom: Kolom[];
  baris: number;
  catatan: string[];
}

const MAKS_BARIS = 100;
const MAKS_KOLOM = 20;
const MAKS_SEL = 200;
/** Items shown of a container inside a cell. */
const ITEM_SEL = 3;
const JUDUL_NILAI = "Values";

/** Code points that take two columns, and those that take none. */
const LEBAR: readonly (readonly [number, number])[] = [
  [0x1100, 0x115f],
  [0x2e80, 0xa4cf],
  [0xac00, 0xd7a3],
  [0xf900, 0xfaff],
  [0xfe30, 0xfe6f],
  [0xff00, 0xff60],
  [0xffe0, 0xffe6],
  [0x1f300, 0x1f64f],
  [0x1f900, 0x1f9ff],
  [0x20000, 0x3fffd],
];
const TANPA_LEBAR: readonly (readonly [number, number])[] = [
  [0, 0x1f],
  [0x300, 0x36f],
  [0x200b, 0x200f],
  [0xfe00, 0xfe0f],
];

/** Null when the data has no rows to show as a table, or reading it fails. */
export function susunTabel(data: unknown, kolom: unknown, format: PemformatNilai): string | null {
  if (typeof data !== "object" || data === null) return null;
  const sel = (nilai: unknown): string => {
    const dalam = typeof nilai === "object" && nilai !== null && !Array.isArray(nilai);
    const besar = dalam && Object.keys(nilai).length > 2;
    return potong(format.sel(nilai, besar ? 3 : 2, ITEM_SEL));
  };
  try {
    return gambar(bacaTabel(data, kolom, sel));
  } catch {
    return null;
  }
}

function bacaTabel(data: object, kolom: unknown, sel: (nilai: unknown) => string): Tabel {
  if (data instanceof Map || data instanceof Set) {
    const isi = [...data.entries()].slice(0, MAKS_BARIS);
    const nomor = { judul: "(iteration index)", sel: isi.map((_, i) => String(i)) };
    const nilai = { judul: JUDUL_NILAI, sel: isi.map(([, v]) => sel(v)) };
    const kunci = { judul: "Key", sel: isi.map(([k]) => sel(k)) };
    return {
      kolom: data instanceof Map ? [nomor, kunci, nilai] : [nomor, nilai],
      baris: isi.length,
      catatan: catatanBaris(data.size),
    };
  }
  return bacaObjek(data, kolom, sel);
}

function bacaObjek(data: object, kolom: unknown, sel: (nilai: unknown) => string): Tabel {
  const dipilih = kolom === undefined ? null : Array.from(Object(kolom), String);
  const semuaKunci = Object.keys(data);
  const kunci = semuaKunci.slice(0, MAKS_BARIS);
  // A plain record, because its key order is the order of the columns: indices first.
  const menurutNama: Record<string, string[]> = Object.create(null);
  const nilaiPolos: string[] = [];

  for (const [i, nama] of kunci.entries()) {
    const baris: unknown = Reflect.get(data, nama);
    const wadah = (typeof baris === "object" && baris !== null) || typeof baris === "function";
    if (!wadah && !dipilih) {
      nilaiPolos[i] = sel(baris);
      continue;
    }
    for (const judul of dipilih ?? Object.keys(Object(baris))) {
      menurutNama[judul] ??= [];
      if (wadah && Object.hasOwn(baris, judul)) {
        menurutNama[judul][i] = sel(Reflect.get(baris, judul));
      }
    }
  }
  const semuaKolom = Object.entries(menurutNama).map(([judul, isi]) => ({
    judul: potong(judul),
    sel: isi,
  }));
  const catatan = catatanBaris(semuaKunci.length);
  if (semuaKolom.length > MAKS_KOLOM) {
    catatan.push(`(… ${semuaKolom.length - MAKS_KOLOM} kolom tidak ditampilkan)`);
  }
  const nilai = nilaiPolos.length > 0 ? [{ judul: JUDUL_NILAI, sel: nilaiPolos }] : [];
  return {
    kolom: [{ judul: "(index)", sel: kunci }, ...semuaKolom.slice(0, MAKS_KOLOM), ...nilai],
    baris: kunci.length,
    catatan,
  };
}

function catatanBaris(jumlah: number): string[] {
  const sisa = jumlah - MAKS_BARIS;
  return sisa > 0 ? [`(… ${sisa} baris tidak ditampilkan)`] : [];
}

function gambar({ kolom, baris, catatan }: Tabel): string {
  const lebar = kolom.map(({ judul, sel }) =>
    sel.reduce((maks, teks) => Math.max(maks, lebarTeks(teks)), lebarTeks(judul)),
  );
  const garis = (kiri: string, tengah: string, kanan: string) =>
    kiri + lebar.map((n) => "─".repeat(n + 2)).join(tengah) + kanan;
  const isi = (teks: readonly string[]) =>
    `│ ${teks.map((t, i) => t + " ".repeat(lebar[i] - lebarTeks(t))).join(" │ ")} │`;
  return [
    garis("┌", "┬", "┐"),
    isi(kolom.map(({ judul }) => judul)),
    garis("├", "┼", "┤"),
    ...Array.from({ length: baris }, (_, i) => isi(kolom.map(({ sel }) => sel[i] ?? ""))),
    garis("└", "┴", "┘"),
    ...(catatan.length > 0 ? [catatan.join(" ")] : []),
  ].join("\n");
}

function lebarTeks(teks: string): number {
  let lebar = 0;
  for (const karakter of teks) {
    const kode = karakter.codePointAt(0) ?? 0;
    if (di(TANPA_LEBAR, kode)) continue;
    lebar += di(LEBAR, kode) ? 2 : 1;
  }
  return lebar;
}

function di(rentang: readonly (readonly [number, number])[], kode: number): boolean {
  return rentang.some(([awal, akhir]) => awal <= kode && kode <= akhir);
}

function potong(teks: string): string {
  return teks.length > MAKS_SEL ? `${teks.slice(0, MAKS_SEL - 1)}…` : teks;
}
