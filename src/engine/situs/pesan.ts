/** What a site's server and the room in which its pages run tell each other. */
import type { IsiLingkungan } from "../eksekusi/lingkungan.ts";
import type {
  BarisKonsol,
  GalatProgram,
  PesanJaringan,
  PesanJawaban,
  PesanKueri,
} from "../eksekusi/pesan.ts";
import type { IsiProgram, PetaSumber } from "../eksekusi/tautan.ts";
import type { JawabanHalaman } from "../server/jawaban.ts";

export interface IsiSitus {
  /** Absent for a site without databases. */
  basisData?: {
    /** The folder in which they are. */
    milik: string;
    /** The program that runs: a library for them may lie beside it. */
    program: string;
  };
  halaman: readonly IsiProgram[];
  peta: PetaSumber;
  /** What loads the client script of a page, for those that have one. */
  tagSkrip: ReadonlyMap<string, string>;
  lingkungan: IsiLingkungan;
}

export interface IsiRuang extends IsiSitus {
  /** Tells which requests have begun. */
  giliran: Int32Array;
}

export interface PermintaanDikirim {
  /** The answer carries the same number. */
  nomor: number;
  /** The page's file. */
  target: string;
  /**
   * JSON: it travels faster than an object, and pages get copies of their own anyway. Empty for a page
   * that does not look at it.
   */
  permintaan: string;
  /** Its answer does not wait for those of others. */
  segera: boolean;
}

export type Akhir = { selesai: JawabanHalaman } | { gagal: GalatProgram };

export interface HalamanDijawab {
  nomor: number;
  /** Without the body. */
  akhir: Akhir;
  /** So many bytes has the body. */
  panjang: number;
}

/** The room can take requests again: all up to this number were taken back, or have begun. */
export interface PesanBuka {
  buka: number;
}

export type PesanServer = { layani: readonly PermintaanDikirim[] } | PesanJawaban | PesanBuka;

export type PesanRuangSitus =
  /** With the bodies one behind the other: texts would fill the memory of who receives them. */
  | { dijawab: readonly HalamanDijawab[]; badan: ArrayBuffer }
  /** The page with this number does something that must not happen twice. */
  | { jejak: number }
  /** A promise for which no page has waited. */
  | { gagal: GalatProgram }
  | { konsol: readonly BarisKonsol[] }
  | { hidup: true }
  | { terbuka: true }
  | PesanKueri
  | PesanJaringan;
