/**
 * The engine's modules that the app asks for by name, and what it uses of each. An engine that is to
 * be installed must have all of it. Since everybody asks here anew, another engine answers from the next
 * question on.
 */
import { M } from "./engine-registry.ts";

interface ModulEngine {
  "bahasa/terjemah-galat": typeof import("../engine/bahasa/terjemah-galat.ts");
  info: typeof import("../engine/info.ts");
  "eksekusi/jalankan": typeof import("../engine/eksekusi/jalankan.ts");
  "eksekusi/naskah-ruang": typeof import("../engine/eksekusi/naskah-ruang.ts");
  "eksekusi/pemformat-nilai": typeof import("../engine/eksekusi/pemformat-nilai.ts");
  "eksekusi/program": typeof import("../engine/eksekusi/program.ts");
  "lsp/server": typeof import("../engine/lsp/server.ts");
  "pemformat/cli": typeof import("../engine/pemformat/cli.ts");
  "pemformat/indeks": typeof import("../engine/pemformat/indeks.ts");
  "rute/akar-proyek": typeof import("../engine/rute/akar-proyek.ts");
  "rute/matcher": typeof import("../engine/rute/matcher.ts");
  "rute/parser": typeof import("../engine/rute/parser.ts");
  "cli/perintah": typeof import("../engine/cli/perintah.ts");
}

type Nama = keyof ModulEngine;

export const DIPAKAI_APLIKASI = {
  "bahasa/terjemah-galat": ["terjemahkanPesan"],
  info: ["VERSI"],
  "eksekusi/jalankan": ["KesalahanEksekusi"],
  "eksekusi/naskah-ruang": ["NASKAH_RUANG"],
  "eksekusi/pemformat-nilai": ["inspeksi"],
  "eksekusi/program": ["jalankanProgram"],
  "lsp/server": ["ServerLsp", "diagnostikBerkas"],
  "pemformat/cli": ["formatBertahap"],
  "pemformat/indeks": ["formatTeks", "formatTeksBertahap"],
  "rute/akar-proyek": ["cariAkarProyek"],
  "rute/matcher": ["PencocokRute"],
  "rute/parser": ["parseRuteDariSource"],
  "cli/perintah": ["jalankanPerintah"],
} as const satisfies { [Satu in Nama]: readonly (keyof ModulEngine[Satu])[] };

/** The rest may be missing from an engine that was installed. */
type Terpakai<Satu extends Nama> = Pick<
  ModulEngine[Satu],
  Extract<(typeof DIPAKAI_APLIKASI)[Satu][number], keyof ModulEngine[Satu]>
>;

/** Of the engine that is active now. */
export function modul<Satu extends Nama>(nama: Satu): Terpakai<Satu> {
  return M(nama) as ModulEngine[Satu];
}
