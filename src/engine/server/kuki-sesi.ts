/** The cookies by which a site knows its visitors. */
import { KUKI_SESI } from "../runtime/permintaan-lingkungan.ts";

export interface KukiSitus {
  sesi: string;
  /** What the visitor has seen of his forms. */
  tahap: string;
}

export const UMUR_KUKI_DETIK = 24 * 60 * 60;

/** Browsers send a cookie to all sites of a device, whatever their port is: each has its own names. */
export function kukiSitus(port: number): KukiSitus {
  const sesi = `${KUKI_SESI}_${port}`;
  return { sesi, tahap: `${sesi}_formulir` };
}

/** An empty value takes the cookie away. */
export function susunKuki(nama: string, nilai: string, aman: boolean): string {
  const umur = nilai === "" ? 0 : UMUR_KUKI_DETIK;
  const kuki = `${nama}=${nilai}; Path=/; Max-Age=${umur}; SameSite=Lax; HttpOnly`;
  return aman ? `${kuki}; Secure` : kuki;
}
