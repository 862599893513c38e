/** Library imports of scripts, and what the libraries export. */
import { readFileSync } from "node:fs";
import type { Pernyataan } from "../inti/simpul.ts";
import {
  type ImporPustaka,
  namaDideklarasikan,
  periksaJalurPustaka,
  petaNamaImpor,
} from "../komponen/pustaka.ts";
import {
  adalahBawaan,
  berkasBawaan,
  galatBawaanTidakAda,
  namaBawaan,
} from "../komponen/pustaka-bawaan.ts";
import { type BerkasProyek, bacaBerkasProyek } from "./berkas-proyek.ts";
import type { Dokumen } from "./dokumen.ts";
import { ModelDokumen } from "./model.ts";
import { akarProyek, type OpsiProyek } from "./proyek.ts";

/**
 * What a lookup can end in, told apart by `keadaan`. The states "ada" and "hilang" of a project
 * file are replaced by shapes of their own that can carry `bawaan`; the other states pass through
 * as they are.
 */
export type HasilPustaka =
  | Exclude<BerkasProyek, { keadaan: "ada" | "hilang" }>
  | PustakaTermuat
  | { keadaan: "hilang"; relatif: string; bawaan?: true };

/**
 * `kanonik` identifies the file: a rename uses it as the key under which the library's text, model
 * and edits are kept.
 */
export interface PustakaTermuat {
  keadaan: "ada";
  teks: string;
  kanonik: string;
  /** Belongs to the standard library. */
  bawaan?: true;
}

/**
 * One name as importers see it. For a re-export `nama` is therefore the local alias, and the
 * position is that of the alias in the re-exporting text, not that of the declaration in the
 * source library.
 */
export interface EntriEkspor {
  nama: string;
  jenis: "fungsi" | "fungsi asinkron" | "kelas" | "tetap" | "ekspor ulang";
  /** Where the declared name stands, from 1. */
  baris: number;
  kolom: number;
  /** One line that shows how the name is declared. */
  tandaTangan: string;
}

/**
 * A finding for the editor. Line and column both count from 1.
 */
export interface TemuanPustaka {
  baris: number;
  kolom: number;
  pesan: string;
}

interface AnalisisPustaka {
  ekspor: EntriEkspor[];
  /** The text has no fault that could hide an export. */
  andal: boolean;
}

/**
 * In UTF-16 units, with the three dots counted in.
 */
const MAKS_TANDA_TANGAN = 160;
/**
 * Handed to `cariNama` as a place that no line of the text comes after.
 */
const AKHIR_BERKAS = { baris: Number.POSITIVE_INFINITY, kolom: 0 };
/** In libraries. An edited library takes a new place. */
const MAKS_ANALISIS = 32;

/**
 * By text, so that an entry is never out of date: a script is checked after every key, the libraries
 * that it imports change rarely.
 */
const ANALISIS = new Map<string, AnalisisPustaka>();

/**
 * Checks the path, then the standard library, then the project. Errors thrown on the way become
 * "tak-tentu", for which `diagnostikPustaka` reports nothing, so a failed lookup never reaches the
 * user as a claim that the library is missing.
 */
export function selesaikanPustaka(
  dokumen: Dokumen,
  path: string,
  opsi: OpsiProyek = {},
): HasilPustaka {
  if (typeof path !== "string" || periksaJalurPustaka(path) !== null) {
    return { keadaan: "tak-tentu" };
  }
  try {
    // Decided before the project root is looked for, so a standard library also resolves in a
    // document that belongs to no project.
    if (adalahBawaan(path)) return muatBawaan(path, opsi);
    const akar = akarProyek(dokumen.uri, opsi.rootUri);
    // Without a root nobody can say whether the library exists, which is why this is not "hilang".
    if (akar === null) return { keadaan: "tak-tentu" };
    return bacaBerkasProyek(akar, path, { jalur: `Pustaka "${path}"`, berkas: "Pustaka" }, opsi);
  } catch {
    return { keadaan: "tak-tentu" };
  }
}

/**
 * For callers that need the text and do not care why it is not there: each state other than "ada"
 * becomes null.
 */
export function muatPustaka(
  dokumen: Dokumen,
  path: string,
  opsi: OpsiProyek = {},
): PustakaTermuat | null {
  const hasil = selesaikanPustaka(dokumen, path, opsi);
  return hasil.keadaan === "ada" ? hasil : null;
}

/**
 * Hands out the cached array itself, hence readonly. The list may be incomplete when the text has
 * faults, and this function does not tell; `namaTakDiekspor` looks at `andal` for that.
 */
export function daftarEkspor(teks: string): readonly EntriEkspor[] {
  return analisisPustaka(teks).ekspor;
}

/** `baris` are the lines of the text without carriage returns at their ends. */
export function diagnostikPustaka(
  dokumen: Dokumen,
  daftar: readonly ImporPustaka[],
  baris: readonly string[],
  opsi: OpsiProyek,
): TemuanPustaka[] {
  return daftar.flatMap((impor) => {
    // Where a finding goes when no single name can be blamed: the first double quote on the
    // import's last line. In `} dari "a"` the quote has index 7, giving column 8. Without a quote,
    // -1 is raised to 0 and the column is 1.
    const jangkar = {
      baris: impor.barisAkhir,
      kolom: Math.max(0, (baris[impor.barisAkhir - 1] ?? "").indexOf('"')) + 1,
    };
    const hasil = selesaikanPustaka(dokumen, impor.path, opsi);
    switch (hasil.keadaan) {
      case "hilang":
        return [{ ...jangkar, pesan: pesanHilang(impor.path, hasil.bawaan === true) }];
      case "luar":
        return [{ ...jangkar, pesan: hasil.pesan }];
      case "ada":
        return namaTakDiekspor(impor, hasil.teks, baris, jangkar);
      // "tak-tentu" ends here: what could not be determined is not reported.
      default:
        return [];
    }
  });
}

function muatBawaan(path: string, { teksTerbuka }: OpsiProyek): HasilPustaka {
  const kanonik = berkasBawaan(namaBawaan(path) ?? "");
  if (kanonik === null) return { keadaan: "hilang", relatif: path, bawaan: true };
  // `??` lets an open text win over the disk even when it is empty. A failing read throws, and
  // `selesaikanPustaka` turns that into "tak-tentu".
  const teks = teksTerbuka?.(kanonik) ?? readFileSync(kanonik, "utf8");
  return { keadaan: "ada", teks, kanonik, bawaan: true };
}

function pesanHilang(path: string, bawaan: boolean): string {
  return bawaan
    ? galatBawaanTidakAda(path).message
    : `Pustaka "${path}" tidak ditemukan di akar proyek`;
}

/** A library that is itself broken accuses nobody. */
function namaTakDiekspor(
  impor: ImporPustaka,
  teks: string,
  baris: readonly string[],
  jangkar: { baris: number; kolom: number },
): TemuanPustaka[] {
  const { ekspor, andal } = analisisPustaka(teks);
  // A fault may hide an export, so a name that seems to be missing proves nothing here.
  if (!andal) return [];
  const tersedia = ekspor.map(({ nama }) => nama);
  const letak = petaNamaImpor(baris, impor);
  return impor.nama
    .filter((nama) => !tersedia.includes(nama.ekspor))
    .map(({ ekspor: nama, lokal }) => {
      // Both names are compared because one export can be imported twice under different aliases,
      // and each needs its own position. Without a match the finding falls back to the quote of
      // the path.
      const di = letak.find((satu) => satu.ekspor === nama && satu.lokal === lokal);
      return {
        ...(di ? { baris: di.baris, kolom: di.kolomEkspor + 1 } : jangkar),
        pesan: `Pustaka "${impor.path}" tidak mengekspor "${nama}" (ekspor yang tersedia: ${tersedia.join(", ") || "tidak ada"})`,
      };
    });
}

/**
 * The cache drops its oldest entry by insertion; a hit does not move an entry to the back.
 */
function analisisPustaka(teks: string): AnalisisPustaka {
  const lama = ANALISIS.get(teks);
  if (lama) return lama;
  const baru = analisiskan(teks);
  // A Map yields its keys in insertion order. With 32 entries one is deleted, the next pass sees
  // 31 and stops, and the new entry brings the size back to 32.
  for (const tertua of ANALISIS.keys()) {
    if (ANALISIS.size < MAKS_ANALISIS) break;
    ANALISIS.delete(tertua);
  }
  ANALISIS.set(teks, baru);
  return baru;
}

function analisiskan(teks: string): AnalisisPustaka {
  try {
    const model = new ModelDokumen(teks);
    // The two fields are independent: a text with syntax faults can still yield exports for
    // display while `andal` is false.
    return {
      ekspor: model.tabel ? [...eksporDeklarasi(model), ...eksporUlang(model)] : [],
      andal: model.siap !== null && !model.terpotong && model.galatSintaks.length === 0,
    };
  } catch {
    return { ekspor: [], andal: false };
  }
}

function eksporDeklarasi(model: ModelDokumen): EntriEkspor[] {
  // Looks at top-level statements alone. One statement may declare several names, and each gets an
  // entry of its own.
  return model.program.badan.flatMap((pernyataan) =>
    namaTerekspor(pernyataan).flatMap((nama): EntriEkspor[] => {
      const info = model.cariNama(nama, AKHIR_BERKAS);
      // Positions count from 1, so a missing or zero one means that there is no place to point to,
      // and the name is left out.
      if (!info?.namaBaris || !info.namaKolom) return [];
      // The signature shows the line of the statement, while the entry's position is that of the
      // name; the two can differ when a declaration spans several lines.
      const baris = "baris" in pernyataan ? pernyataan.baris : info.namaBaris;
      return [
        {
          nama,
          jenis: jenisEkspor(pernyataan),
          baris: info.namaBaris,
          kolom: info.namaKolom,
          tandaTangan: ringkas((model.barisAsli[baris - 1] ?? "").trim()),
        },
      ];
    }),
  );
}

/** The names that a statement marked `ekspor` declares. */
export function namaTerekspor(pernyataan: Pernyataan): string[] {
  return "ekspor" in pernyataan && pernyataan.ekspor ? namaDideklarasikan(pernyataan) : [];
}

/**
 * Whatever is neither a class nor a function counts as "tetap".
 */
function jenisEkspor(pernyataan: Pernyataan): EntriEkspor["jenis"] {
  if (pernyataan.tipe === "DeklarasiKelas") return "kelas";
  if (pernyataan.tipe !== "DeklarasiFungsi") return "tetap";
  return pernyataan.asinkron ? "fungsi asinkron" : "fungsi";
}

/**
 * Uses the prepared source instead of the program's statements; when that is null, the list is
 * empty.
 */
function eksporUlang({ siap, barisAsli }: ModelDokumen): EntriEkspor[] {
  return (siap?.daftarPustaka ?? [])
    .filter((impor) => impor.reekspor)
    .flatMap((impor) => {
      const letak = petaNamaImpor(barisAsli, impor);
      return impor.nama.flatMap(({ ekspor, lokal }): EntriEkspor[] => {
        const di = letak.find((satu) => satu.lokal === lokal);
        // For an export `a` passed on as `b` this gives `a sebagai b`; without an alias the name
        // is written once.
        const nama = ekspor === lokal ? lokal : `${ekspor} sebagai ${lokal}`;
        if (!di) return [];
        return [
          {
            nama: lokal,
            jenis: "ekspor ulang",
            baris: di.baris,
            kolom: di.kolomLokal + 1,
            tandaTangan: ringkas(`ekspor { ${nama} } dari "${impor.path}";`),
          },
        ];
      });
    });
}

/**
 * A text of 160 units stays whole; one of 161 is cut to 157 and gets three dots, which makes 160
 * again.
 */
function ringkas(teks: string): string {
  return teks.length > MAKS_TANDA_TANGAN ? `${teks.slice(0, MAKS_TANDA_TANGAN - 3)}...` : teks;
}
