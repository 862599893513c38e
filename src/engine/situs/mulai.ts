/**
 * The program of a built site: "dist/server.js" with all that it needs. It runs by itself, and
 * `kwg preview` starts the same.
 */
import { terapkanMigrasi } from "../basisdata/migrasi.ts";
import type { SumberBasisData } from "../basisdata/sumber.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import { buatAmbil } from "../jaringan/ambil.ts";
import { pesanGalat } from "../kesalahan.ts";
import type { VariabelProses } from "../konfigurasi/env.ts";
import { buatServer } from "../server/layanan.ts";
import { dengarkan, KesalahanServer } from "../server/pendengar.ts";
import type { ServerSitus } from "../server/penutupan.ts";
import { pesanSistem } from "../util/pesan-sistem.ts";
import { SitusTerbangun } from "./situs-terbangun.ts";

export interface OpsiMulai {
  /** What `kwg build` has written. */
  folder: string;
  tampilan: Tampilan;
  env: VariabelProses;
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

/**
 * Rejects with a `KesalahanServer` that says why the site cannot begin. Databases are changed last: should the port
 * be taken, then most likely by the same site, which goes on working with them.
 */
export async function mulai(opsi: OpsiMulai): Promise<{ server: ServerSitus; port: number }> {
  const { folder, milik = folder, tampilan, sumber } = opsi;
  let situs: SitusTerbangun | undefined;
  let server: ServerSitus | undefined;
  try {
    situs = baca(opsi);
    // Better no site than one whose pages all fail.
    if (situs.memakaiBasisData) sumber.penggerak();
    server = buatServer(situs);
    const port = await dengarkan(server, opsi.port, opsi.host, opsi.denganPort);
    if (opsi.setempat) situs.portSetempat = port;
    // Nobody is served meanwhile, and who comes before there is a room waits for it.
    terapkanMigrasi({ ...tampilan, akar: milik, penggerak: () => sumber.penggerak() });
    await situs.siap();
    return { server, port };
  } catch (galat) {
    situs?.tutup();
    server?.close();
    server?.closeAllConnections();
    if (galat instanceof KesalahanServer) throw galat;
    throw new KesalahanServer(pesanSistem(galat) ?? pesanGalat(galat));
  }
}

function baca({ folder, milik = folder, tampilan, env, sumber }: OpsiMulai): SitusTerbangun {
  return new SitusTerbangun({
    folder,
    milik,
    env,
    tampilan,
    kueri: ({ koneksi, jenis, sql, parameter }, signal) =>
      sumber.tanya(milik, koneksi, jenis, sql, parameter, signal),
    ambil: buatAmbil(milik, env),
  });
}
