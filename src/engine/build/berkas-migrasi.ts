/** The migrations of a project: SQL files in a folder of its own, in the order in which they run. */
import { existsSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import { waktuSetempat } from "../util/waktu-setempat.ts";
import { FOLDER_MIGRASI } from "./isi-dist.ts";

const POLA_MIGRASI = /\.sql$/i;
/** A terminal would obey them in a file's name. */
const POLA_KENDALI = /[\x00-\x1f\x7f-\x9f]/g;

/** Throws for what is only named like a migration: nobody would notice that it never runs. */
export function daftarMigrasi(akar: string): string[] {
  const folder = join(akar, FOLDER_MIGRASI);
  if (!existsSync(folder)) return [];
  const semua = readdirSync(folder).filter((nama) => POLA_MIGRASI.test(nama));
  for (const nama of semua) {
    const terlihat = nama.replace(POLA_KENDALI, "?");
    if (terlihat !== nama) {
      throw new Error(`Nama berkas migrasi memuat karakter kontrol: ${terlihat}`);
    }
    if (!statSync(join(folder, nama), { throwIfNoEntry: false })?.isFile()) {
      throw new Error(`${FOLDER_MIGRASI}/${nama} bukan berkas biasa. Pindahkan dari folder itu.`);
    }
  }
  return semua.sort(menurutNomor);
}

/** Runs after all that are there, also when the clock was set back or two are made in one second. */
export function namaMigrasiBaru(akar: string, nama: string): string {
  const waktu = BigInt(waktuSetempat().replace(/\D/g, ""));
  const terakhir = nomorDari(daftarMigrasi(akar).at(-1) ?? "");
  return `${terakhir < waktu ? waktu : terakhir + 1n}-${nama}.sql`;
}

/** "10-…" comes after "2-…", and what has no number before all that have one. */
function menurutNomor(a: string, b: string): number {
  const [nomorA, nomorB] = [nomorDari(a), nomorDari(b)];
  if (nomorA !== nomorB) return nomorA < nomorB ? -1 : 1;
  return a < b ? -1 : 1;
}

function nomorDari(nama: string): bigint {
  return BigInt(/^\d+/.exec(nama)?.[0] ?? -1);
}
