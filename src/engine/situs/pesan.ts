/** What a site's server and the room in which its pages run tell each other. */
import type { IsiLingkungan } from "../eksekusi/lingkungan.ts";
import type {
  BarisKonsol,
  GalatProgram,
  HasilRuang,
  PesanJaringan,
  PesanJawaban,
  PesanKueri,
} from "../eksekusi/pesan.ts";
import type { IsiProgram } from "../eksekusi/tautan.ts";

export interface IsiSitus {
  /** Absent for a site without databases. */
  basisData?: {
    /** The folder in which they are. */
    milik: string;
    /** The program that runs: a library for them may lie beside it. */
    program: string;
  };
  halaman: readonly IsiProgram[];
  lingkungan: IsiLingkungan;
}

export interface IsiRuang extends IsiSitus {
  /** Tells which requests have begun. */
  giliran: Int32Array;
}

export interface PesanLayani {
  /** The answer carries the same number. */
  layani: number;
  /** The page's file. */
  target: string;
  /** JSON: it travels faster than an object, and pages get copies of their own anyway. */
  permintaan: string;
  params: string;
}

/** The room can take requests again: all up to this number were taken back, or have begun. */
export interface PesanBuka {
  buka: number;
}

export type PesanServer = PesanLayani | PesanJawaban | PesanBuka;

export type PesanRuangSitus =
  | { dilayani: number; hasil: HasilRuang }
  /** Without a number: a promise that nobody has waited for. */
  | { dilayani?: number; gagal: GalatProgram }
  | { konsol: readonly BarisKonsol[] }
  | { hidup: true }
  | { terbuka: true }
  | PesanKueri
  | PesanJaringan;
