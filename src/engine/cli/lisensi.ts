/** `kwg lisensi`: what licence the project has, and what licences its packages name. */
import { existsSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Bertahap } from "../util/bertahap.ts";
import { pastikanDiDalamRoot } from "../util/jalur-aman.ts";

const BERKAS_LISENSI = ["LICENSE", "LICENCE"];
const CATATAN = "dist/CATATAN-LISENSI.txt";

export function* daftarLisensi(root: string): Bertahap<string[]> {
  const berkas = BERKAS_LISENSI.find((nama) => existsSync(join(root, nama)));
  const paket: string[] = [];
  for (const nama of namaPaket(join(root, "node_modules"))) {
    paket.push(`${nama}: ${lisensiPaket(join(root, "node_modules", nama))}`);
    yield;
  }
  return [
    berkas ? `Lisensi proyek: ${berkas}` : "Proyek ini belum punya berkas lisensi (LICENSE).",
    ...(paket.length > 0 ? ["Paket di node_modules:", ...paket] : ["Tidak ada paket."]),
  ];
}

/** The file that was written, or null when there is no build to write it to. */
export function* tulisCatatanLisensi(root: string): Bertahap<string | null> {
  if (!existsSync(join(root, "dist/manifest.json"))) return null;
  const berkas = pastikanDiDalamRoot(root, CATATAN, { untuk: "Catatan" });
  writeFileSync(berkas, `${(yield* daftarLisensi(root)).join("\n")}\n`, "utf8");
  return CATATAN;
}

function namaPaket(folder: string): string[] {
  if (!existsSync(folder)) return [];
  return readdirSync(folder)
    .filter((nama) => !nama.startsWith("."))
    .sort()
    .flatMap((nama) =>
      nama.startsWith("@")
        ? readdirSync(join(folder, nama)).map((dalam) => `${nama}/${dalam}`)
        : [nama],
    );
}

function lisensiPaket(folder: string): string {
  try {
    const manifest: unknown = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
    const lisensi =
      typeof manifest === "object" && manifest !== null && "license" in manifest
        ? manifest.license
        : undefined;
    return typeof lisensi === "string" ? lisensi : "tidak disebut";
  } catch {
    return "package.json tidak terbaca";
  }
}
