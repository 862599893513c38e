/** What whoever writes a site is told about an address that its route file lacks. */
import { posix } from "node:path";
import { BERKAS_RUTE } from "./akar-proyek.ts";
import type { Rute } from "./parser.ts";

const POLA_NAMA = /^[A-Za-z0-9_-]+$/;

export function teksRute({
  metode,
  path,
  target,
}: Pick<Rute, "metode" | "path" | "target">): string {
  const fungsi = metode === "POST" ? "kirim" : "halaman";
  return `rute.${fungsi}(${JSON.stringify(path)}, ${JSON.stringify(target)});`;
}

/** For a link to a page's file, which visitors never get. Null for every other path. */
export function saranNamaBerkas(
  jalur: string,
  rute: readonly Pick<Rute, "metode" | "path" | "target">[],
): string | null {
  if (posix.extname(jalur) !== ".indo") return null;
  const berkas = jalur.slice(1);
  const punya = rute.find(({ metode, target }) => metode === "GET" && berkas.endsWith(target));
  const path = punya?.path ?? `/${posix.basename(jalur, ".indo")}`;
  const beri = teksRute({ metode: "GET", path, target: berkas });
  const dulu = punya ? "" : ` Beri halamannya alamat di ${BERKAS_RUTE}, mis. ${beri}`;
  return `${jalur} adalah nama berkas, bukan alamat.${dulu} Di tautannya tulis href="${path}"`;
}

/** `proyek` is its folder as the user knows it; empty for the workspace's own. */
export function saranRute(metode: Rute["metode"], jalur: string, proyek: string): string {
  const akhir = posix.basename(jalur);
  const nama = POLA_NAMA.test(akhir) ? akhir : "beranda";
  const baris = teksRute({ metode, path: jalur, target: `halaman/${nama}.indo` });
  const sebutan = proyek === "" ? "Proyek ini" : `Proyek "${proyek}"`;
  const berkas = posix.join(proyek, BERKAS_RUTE);
  const alamat =
    metode === "POST" ? `belum menerima kiriman ke ${jalur}` : `belum punya alamat ${jalur}`;
  return `${sebutan} ${alamat}. Tambahkan baris ini di ${berkas}: ${baris}`;
}
