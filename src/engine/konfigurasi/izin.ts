/**
 * Which hosts the programs of a project may reach. The project's file "jaringan.izin" names them, one a
 * line; without it none is allowed. The variables `KWG_…` belong to whoever runs the site, so they are
 * read from the process alone: a project's ".env" files cannot change them.
 */
import { KesalahanProgram, kodeSistem } from "../kesalahan.ts";
import { bacaFileAmanDalamRoot } from "../util/jalur-aman.ts";
import type { VariabelProses } from "./env.ts";

export interface IzinJaringan {
  host: readonly HostDiizinkan[];
  /** Also addresses of this device and of the network around it. */
  privat: boolean;
  batasWaktuMs: number;
  /** Bytes of an answer after it was unpacked. */
  maksBadan: number;
}

export interface HostDiizinkan {
  nama: string;
  /** Its sub-domains, and not itself. */
  subdomain: boolean;
  /** Null means the usual ones of http and https. */
  port: string | null;
}

export class KesalahanIzin extends KesalahanProgram {
  override readonly name = "KesalahanIzin";
}

export const BERKAS_IZIN = "jaringan.izin";
const BATAS_WAKTU_MS = 10_000;
const MAKS_BADAN = 5 * 1024 * 1024;
const POLA_HOST = /^(\*\.)?(\[[0-9a-f:.]+\]|[^\s/:*?#@[\]]+)(?::(\d{1,5}))?$/i;
const BENAR = new Set(["1", "ya", "benar", "true"]);

export function bacaIzinJaringan(akar: string, env: VariabelProses): IzinJaringan {
  const daftar = env.KWG_IZIN_JARINGAN?.split(/[\s,]+/).filter(Boolean);
  return {
    host: daftar?.map((teks) => bacaHost(teks, "KWG_IZIN_JARINGAN")) ?? bacaBerkas(akar),
    privat: BENAR.has(env.KWG_IZIN_JARINGAN_PRIVAT?.trim().toLowerCase() ?? ""),
    batasWaktuMs: bacaAngka(env, "KWG_FETCH_BATAS_WAKTU_MS") ?? BATAS_WAKTU_MS,
    maksBadan: bacaAngka(env, "KWG_FETCH_MAKS_BADAN") ?? MAKS_BADAN,
  };
}

/** Throws with the line that would allow the address. */
export function periksaHost({ host }: IzinJaringan, { hostname, port, protocol }: URL): void {
  const portNyata = port || (protocol === "https:" ? "443" : "80");
  const sah = host.some(
    (satu) =>
      (satu.port === null ? port === "" : satu.port === portNyata) &&
      (satu.subdomain ? hostname.endsWith(`.${satu.nama}`) : hostname === satu.nama),
  );
  if (sah) return;
  const baris = port === "" ? hostname : `${hostname}:${port}`;
  throw new Error(
    `Jaringan ke ${baris} belum diizinkan. Tulis baris ini di ${BERKAS_IZIN}: ${baris}`,
  );
}

function bacaBerkas(akar: string): HostDiizinkan[] {
  let isi: string;
  try {
    isi = bacaFileAmanDalamRoot(akar, BERKAS_IZIN, { untuk: BERKAS_IZIN, ketat: false }).isi;
  } catch (galat) {
    if (kodeSistem(galat) === "ENOENT") return [];
    throw galat;
  }
  return isi.split(/\r?\n/).flatMap((baris, i) => {
    const teks = baris.replace(/#.*/, "").trim();
    return teks === "" ? [] : [bacaHost(teks, BERKAS_IZIN, i + 1)];
  });
}

function bacaHost(teks: string, berkas: string, baris?: number): HostDiizinkan {
  const [, bintang, nama = "", port = null] = POLA_HOST.exec(teks) ?? [];
  try {
    return { nama: new URL(`http://${nama}`).hostname, subdomain: bintang !== undefined, port };
  } catch {
    const pesan = `"${teks}" bukan nama host: tulis seperti api.contoh.id, *.contoh.id, atau api.contoh.id:8080`;
    throw new KesalahanIzin(pesan, { berkas, baris });
  }
}

function bacaAngka(env: VariabelProses, nama: string): number | undefined {
  const teks = env[nama]?.trim();
  if (!teks) return undefined;
  if (/^[1-9]\d{0,11}$/.test(teks)) return Number(teks);
  throw new KesalahanIzin(`${nama} harus bilangan bulat di atas 0`);
}
