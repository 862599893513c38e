/**
 * What a program's room and the host that has opened it tell each other. Plain data only: neither side
 * ever holds a value of the other, so a program can change nothing but its own room.
 */
import type { KomponenTerbaca } from "../komponen/perender.ts";
import type { PemakaianSesi } from "../runtime/permintaan-lingkungan.ts";
import type { JenisKueri, NilaiSql } from "./basis-data.ts";
import type { PermintaanJaringan } from "./jaringan-program.ts";
import type { JenisKonsol } from "./konsol.ts";
import type { RekamanPermintaan } from "./konteks-http.ts";
import type { IsiLingkungan } from "./lingkungan.ts";

/** All that a program needs to run: a room can read no file. */
export interface ProgramTertaut {
  /** The name under which its code stands in stacks. */
  nama: string;
  kode: string;
  /** Source → the line in it for each line of its code. */
  peta: ReadonlyMap<string, readonly number[]>;
  /** Scripts that register the libraries, each after those that it needs. */
  pustaka: readonly { rel: string; skrip: string }[];
  komponen: readonly KomponenTerbaca[];
  lingkungan: IsiLingkungan;
  permintaan?: RekamanPermintaan;
  /** Whether the host would send a request of the program into the network. */
  berjaringan?: boolean;
  /** Milliseconds; 0 or less switches a limit off. */
  batasWaktuMs: number;
  batasTotalMs: number;
  /** Counts the printed lines that the host has taken. Browsers have no memory that both could share. */
  terbaca?: Int32Array;
}

export interface ResponsHalaman extends PemakaianSesi {
  /** Absent when the program only set cookies or used the session. */
  status?: number;
  badan?: string;
  jenis?: string;
  lokasi?: string;
  kuki: string[];
}

export interface HasilRuang {
  /** What the program returned, or the body of its response. Of an object what JSON keeps of it. */
  nilai?: unknown;
  /** The same as a console shows it, where that is not the value itself. */
  tampilan?: string;
  respons?: ResponsHalaman;
}

/** What a program threw, as far as it could be read. */
export interface GalatProgram {
  /** The error's name. */
  jenis: string;
  pesan: string;
  stack?: string;
  /** Who ended the program, when it did not fail by itself. */
  penghenti?: "pengguna" | "waktu" | "memori";
  /** What to answer when the request is at fault, not the program. */
  statusHttp?: 400 | 415;
  /** An error of a component names its own file. */
  komponen?: { teks: string; berkas?: string; baris?: number };
}

export type BarisKonsol = readonly [jenis: JenisKonsol, teks: string];

export interface PesanKueri {
  /** Its answer carries the same number. */
  kueri: number;
  dari?: number;
  koneksi: string;
  jenis: JenisKueri;
  sql: string;
  parameter: readonly NilaiSql[];
}

export interface PesanJaringan {
  /** Its answer carries the same number. */
  ambil: number;
  dari?: number;
  permintaan: PermintaanJaringan;
}

export interface PesanHidup {
  /** So many milliseconds may pass until the room is heard of again. */
  hidup: number;
  /** A stack that tells where the program is. */
  di?: string;
}

export type PesanRuang =
  | { konsol: readonly BarisKonsol[] }
  | PesanHidup
  | PesanKueri
  | PesanJaringan
  | { selesai: HasilRuang }
  | { gagal: GalatProgram };

/** To a question with this number. One with neither result nor error will never be answered. */
export type PesanJawaban = { jawaban: number } & ({ hasil: unknown } | { galat: string } | object);
export type PesanHost = { jalankan: ProgramTertaut } | PesanJawaban;

const RUSAK: PesanRuang = {
  gagal: { jenis: "Error", pesan: "Program merusak ruang tempat ia berjalan" },
};

/** A program can get hold of its room's voice, so every message is checked before it counts. */
export function bacaPesan(data: unknown): PesanRuang {
  const { konsol, hidup, di, kueri, koneksi, jenis, sql, parameter } = rekaman(data);
  const { ambil, permintaan, selesai, gagal } = rekaman(data);
  if (Array.isArray(konsol) && konsol.every(adalahBaris)) return { konsol };
  if (typeof hidup === "number") return { hidup, di: teks(di) };
  if (typeof kueri === "number" && (jenis === "tanya" || jenis === "jalankan")) {
    // The database's own door checks the rest.
    return { kueri, koneksi, jenis, sql, parameter } as PesanKueri;
  }
  // What may be fetched is checked where the network begins.
  if (typeof ambil === "number") return { ambil, permintaan } as PesanJaringan;
  if (selesai) return { selesai: bacaHasil(rekaman(selesai)) };
  if (gagal) return { gagal: bacaGagal(rekaman(gagal)) };
  return RUSAK;
}

function bacaHasil({ nilai, tampilan, respons }: Rekaman): HasilRuang {
  const hasil: HasilRuang = { nilai, tampilan: teks(tampilan) };
  if (!respons) return hasil;
  const { status, badan, jenis, lokasi, kuki, sesi, csrf, dibaca } = rekaman(respons);
  hasil.respons = {
    status: typeof status === "number" ? status : undefined,
    badan: teks(badan),
    jenis: teks(jenis),
    lokasi: teks(lokasi),
    kuki: Array.isArray(kuki) ? kuki.map(String) : [],
  };
  if (typeof sesi === "string" || sesi === null) hasil.respons.sesi = sesi;
  if (csrf === true) hasil.respons.csrf = csrf;
  if (dibaca === true) hasil.respons.dibaca = dibaca;
  return hasil;
}

function bacaGagal(gagal: Rekaman): GalatProgram {
  const { jenis, pesan, stack, penghenti, statusHttp, komponen } = gagal;
  const hasil: GalatProgram = { jenis: String(jenis), pesan: String(pesan), stack: teks(stack) };
  if (penghenti === "waktu" || penghenti === "memori") hasil.penghenti = penghenti;
  if (statusHttp === 400 || statusHttp === 415) hasil.statusHttp = statusHttp;
  if (komponen) {
    const { teks: isi, berkas, baris } = rekaman(komponen);
    const nomor = typeof baris === "number" ? baris : undefined;
    hasil.komponen = { teks: String(isi), berkas: teks(berkas), baris: nomor };
  }
  return hasil;
}

type Rekaman = Readonly<Record<string, unknown>>;

function rekaman(nilai: unknown): Rekaman {
  return typeof nilai === "object" && nilai !== null ? { ...nilai } : {};
}

function teks(nilai: unknown): string | undefined {
  return typeof nilai === "string" ? nilai : undefined;
}

function adalahBaris(nilai: unknown): nilai is BarisKonsol {
  return Array.isArray(nilai) && nilai.length === 2 && nilai.every((n) => typeof n === "string");
}
