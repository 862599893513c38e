/**
 * Opens a room for one program: a thread of its own, which can be ended whatever the program does.
 * What comes out of it is data that a program may have forged, so it is read with care.
 */
import { Worker } from "node:worker_threads";
import { kodeSistem, pesanGalat } from "../kesalahan.ts";
import { buatBasisData, type KueriBasisData } from "./basis-data.ts";
import { bacaGalat } from "./galat-program.ts";
import type { AmbilJaringan } from "./jaringan-program.ts";
import type { KeluaranKonsol } from "./konsol.ts";
import { KueriBerjalan } from "./kueri-berjalan.ts";
import { NASKAH_RUANG } from "./naskah-ruang.ts";
import { PenampungKonsol } from "./penampung-konsol.ts";
import { Penjaga } from "./penjaga.ts";
import {
  bacaPesan,
  type GalatProgram,
  type HasilRuang,
  type PesanHost,
  type PesanJawaban,
  type PesanKueri,
  type ProgramTertaut,
} from "./pesan.ts";

export interface OpsiRuang {
  root: string;
  signal?: AbortSignal;
  onKonsol?: KeluaranKonsol;
  basisDataQuery?: KueriBasisData;
  jaringan?: AmbilJaringan;
}

export type AkhirProgram = { selesai: HasilRuang } | { gagal: GalatProgram };

const DIHENTIKAN: AkhirProgram = {
  gagal: { jenis: "Dihentikan", pesan: "Dihentikan oleh pengguna", penghenti: "pengguna" },
};

/** Waits for its program. */
let berikut: Worker | undefined;

/**
 * Opens the room of the next program already, which takes far longer than most programs run. For those
 * who know that one will come.
 */
export function sediakanRuang(): void {
  if (berikut) return;
  const pekerja = new Worker(NASKAH_RUANG, { eval: true });
  pekerja.unref();
  pekerja.on("error", () => {
    if (berikut === pekerja) berikut = undefined;
  });
  berikut = pekerja;
}

function bukaRuang(): Worker {
  const pekerja = berikut;
  berikut = undefined;
  pekerja?.ref();
  return pekerja ?? new Worker(NASKAH_RUANG, { eval: true });
}

/** Never rejects. */
export async function jalankanDiRuang(
  program: ProgramTertaut,
  { root, signal, onKonsol, basisDataQuery, jaringan }: OpsiRuang,
): Promise<AkhirProgram> {
  if (signal?.aborted) return DIHENTIKAN;
  const pekerja = bukaRuang();
  const kirim = (pesan: PesanHost) => pekerja.postMessage(pesan);
  const berjalan = new KueriBerjalan();
  const basisData = buatBasisData(basisDataQuery, root, berjalan.signal);
  const jawab = async (nomor: number, kerja: () => Promise<unknown>) =>
    kirim(await susunJawaban(nomor, kerja));
  const konsol = new PenampungKonsol(onKonsol);
  let lepas = () => {};
  let akhir: AkhirProgram;
  try {
    akhir = await new Promise((akhiri) => {
      const hentikan = () => akhiri(DIHENTIKAN);
      signal?.addEventListener("abort", hentikan);
      const penjaga = new Penjaga(program, (pesan) =>
        akhiri({ gagal: { jenis: "BatasWaktu", pesan, penghenti: "waktu" } }),
      );
      lepas = () => {
        signal?.removeEventListener("abort", hentikan);
        penjaga.lepas();
      };
      let stack: string | undefined;
      pekerja.on("error", (galat: unknown) => akhiri({ gagal: bacaKematian(galat, stack) }));
      pekerja.on("message", (data: unknown) => {
        const pesan = bacaPesan(data);
        if ("konsol" in pesan) konsol.terima(pesan.konsol);
        else if ("hidup" in pesan) {
          stack = pesan.di;
          penjaga.dengar(pesan.hidup);
        } else if ("kueri" in pesan)
          void jawab(pesan.kueri, () => berjalan.ikuti(tanyakan(basisData, pesan)));
        else if ("ambil" in pesan)
          void jawab(pesan.ambil, async () => jaringan?.(pesan.permintaan));
        else akhiri(pesan);
      });
      kirim({ jalankan: { ...program, terbaca: konsol.terbaca } });
    });
  } finally {
    lepas();
    konsol.kosongkan();
    void pekerja.terminate();
  }
  if ("selesai" in akhir) return akhir;
  const gagal = berjalan.tarik(akhir.gagal);
  // Who has stopped it waits for nothing more.
  return akhir === DIHENTIKAN ? akhir : { gagal: await gagal };
}

/** A room that has ended by itself. `stack` tells where its program was shortly before. */
function bacaKematian(galat: unknown, stack: string | undefined): GalatProgram {
  if (kodeSistem(galat) !== "ERR_WORKER_OUT_OF_MEMORY") return bacaGalat(galat);
  const pesan =
    "Memori perangkat habis ketika baris ini berjalan: program menyimpan terlalu banyak data";
  return { jenis: "BatasMemori", pesan, stack, penghenti: "memori" };
}

/** The room waits for the answer under its number. */
export async function susunJawaban(
  jawaban: number,
  kerja: () => Promise<unknown>,
): Promise<PesanJawaban> {
  try {
    return { jawaban, hasil: await kerja() };
  } catch (galat) {
    return { jawaban, galat: pesanGalat(galat) };
  }
}

async function tanyakan(
  basisData: ReturnType<typeof buatBasisData>,
  { koneksi, jenis, sql, parameter }: PesanKueri,
): Promise<unknown> {
  return basisData.buka(koneksi)[jenis](sql, parameter);
}
