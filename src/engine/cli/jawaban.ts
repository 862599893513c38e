/**
 * What the tool answers without any work: its version, help, and why it refuses a call. Loads none of the
 * modules that the commands work with, which takes longer than the answer.
 */
import { NAMA, VERSI } from "../info.ts";
import type { SuntingTeks } from "../util/berkas-teks.ts";
import { cariSaran } from "../util/jarak-edit.ts";
import {
  adalahBantuan,
  cariPerintah,
  DAFTAR_PERINTAH,
  mintaBantuan,
  teksDaftar,
  teksPerintah,
} from "./bantuan.ts";
import type { Tampilan } from "./tampilan.ts";

export type KodeKeluar = 0 | 1 | 2;

export interface KonteksPerintah extends Tampilan {
  cwd: string;
  /** The IDE's folder of all projects. */
  ruangKerja?: string;
  /** Where others than programs write as well. */
  suntingTeks?: SuntingTeks;
}

const MINTA_VERSI = new Set(["--versi", "--version", "-v"]);

/** `argumen` begins with the command's name. Null for a command that has work to do. */
export function jawabLangsung(
  argumen: readonly string[],
  konteks: KonteksPerintah,
): KodeKeluar | null {
  const [nama = "bantuan", ...sisa] = argumen;
  const perintah = cariPerintah(
    adalahBantuan(nama) ? "bantuan" : MINTA_VERSI.has(nama) ? "versi" : nama,
  );
  if (!perintah) return tidakDikenal(nama, konteks);
  // Without a word more `db` has nothing to do.
  if (mintaBantuan(nama, sisa) || (nama === "db" && sisa.length === 0)) {
    return tulis(teksPerintah(perintah), konteks);
  }
  const opsi = sisa.find((a) => a.startsWith("-"));
  if (opsi !== undefined) {
    konteks.galat.teks([
      `Opsi tidak dikenal untuk kwg ${nama}: ${opsi}`,
      `Penggunaan: ${perintah.pemakaian}`,
    ]);
    return 2;
  }
  if (sisa.length > (perintah.maksArgumen ?? sisa.length)) {
    return salahPakai(perintah.nama, konteks);
  }
  if (perintah.nama === "versi") return tulis([`${NAMA} ${VERSI}`], konteks);
  return perintah.nama === "bantuan" ? bantuan(sisa[0], konteks) : null;
}

export function salahPakai(nama: string, { galat }: KonteksPerintah): KodeKeluar {
  galat.teks([`Penggunaan: ${cariPerintah(nama)?.pemakaian}`]);
  return 2;
}

function bantuan(nama: string | undefined, konteks: KonteksPerintah): KodeKeluar {
  if (nama === undefined) return tulis(teksDaftar(), konteks);
  const perintah = cariPerintah(nama);
  return perintah ? tulis(teksPerintah(perintah), konteks) : tidakDikenal(nama, konteks);
}

function tulis(baris: string[], { keluar }: KonteksPerintah): KodeKeluar {
  keluar.teks(baris);
  return 0;
}

function tidakDikenal(nama: string, { galat }: KonteksPerintah): KodeKeluar {
  const saran = cariSaran(
    nama,
    DAFTAR_PERINTAH.map((perintah) => perintah.nama),
  );
  galat.teks([
    `Perintah tidak dikenal: ${nama}`,
    ...(saran ? [`Maksud Anda: kwg ${saran}`] : []),
    "Lihat daftar perintah: kwg bantuan",
  ]);
  return 2;
}
