/**
 * The program of a built site: "dist/server.js" with all that it needs. It runs by itself, and
 * `kwg preview` starts the same.
 */
import { existsSync } from "node:fs";
import type { Server } from "node:http";
import { join } from "node:path";
import { terapkanMigrasi } from "../basisdata/migrasi.ts";
import type { SumberBasisData } from "../basisdata/sumber.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import { buatAmbil } from "../jaringan/ambil.ts";
import { buatServer } from "../server/layanan.ts";
import { dengarkan } from "../server/pendengar.ts";
import { SitusTerbangun } from "./situs-terbangun.ts";

export interface OpsiMulai {
  /** What `kwg build` has written. */
  folder: string;
  tampilan: Tampilan;
  env: Readonly<Record<string, string | undefined>>;
  port: number;
  /** Absent: every address of the device. */
  host?: string;
  /** How the user would name another port. */
  denganPort: (port: number) => string;
  /** Where databases, variables and permissions lie; the folder itself when absent. */
  milik?: string;
  sumber: SumberBasisData;
  /** Only browsers on this device may look at the site. */
  setempat?: boolean;
}

/** Rejects with a `KesalahanServer` when it cannot listen. */
export async function mulai(opsi: OpsiMulai): Promise<{ server: Server; port: number }> {
  const { folder, milik = folder, tampilan, env, sumber } = opsi;
  if (existsSync(join(milik, "migrasi"))) {
    terapkanMigrasi({ ...tampilan, akar: milik, penggerak: () => sumber.penggerak() });
  }
  const situs = new SitusTerbangun({
    folder,
    milik,
    env,
    tampilan,
    kueri: (_akar, ...kueri) => sumber.kueri(milik, ...kueri),
    ambil: buatAmbil(milik, env),
  });
  await situs.siap();
  const server = buatServer(situs);
  const port = await dengarkan(server, opsi.port, opsi.host, opsi.denganPort);
  if (opsi.setempat) situs.portSetempat = port;
  return { server, port };
}
