/** `kwg preview`: the built site as its visitors will see it, with the databases of its project. */
import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { sumberBasisData } from "../basisdata/sumber.ts";
import { BERKAS_MANIFEST, BERKAS_SERVER, FOLDER_DIST } from "../build/isi-dist.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import type { VariabelProses } from "../konfigurasi/env.ts";
import { cariAkarProyek, sebutAkar, TANPA_PROYEK } from "../rute/akar-proyek.ts";
import { HOST_DEFAULT, KesalahanServer, PORT_DEFAULT, sambutan } from "./pendengar.ts";
import type { ServerSitus } from "./penutupan.ts";

export interface OpsiProduksi {
  cwd: string;
  tampilan: Tampilan;
  env: VariabelProses;
  port?: number;
  host?: string;
}

/** What "dist/server.js" offers whoever loads it. */
interface ProgramSitus {
  mulai(opsi: object): Promise<{ server: ServerSitus; port: number }>;
}

export const ServerProduksi = {
  /** Rejects with a `KesalahanServer` when there is nothing to serve, or when it cannot listen. */
  async muat({
    cwd,
    port = PORT_DEFAULT,
    host = HOST_DEFAULT,
    ...lain
  }: OpsiProduksi): Promise<ServerSitus> {
    const akar = cariAkarProyek(cwd);
    if (akar === null) throw new KesalahanServer(TANPA_PROYEK);
    lain.tampilan.keluar.teks(sebutAkar(akar, cwd));
    const folder = join(akar, FOLDER_DIST);
    const program = join(folder, BERKAS_SERVER);
    const perlu = [program, join(folder, BERKAS_MANIFEST)];
    if (!perlu.every((berkas) => existsSync(berkas))) {
      throw new KesalahanServer("Belum ada dist/: jalankan kwg build dulu.");
    }
    const { mulai }: ProgramSitus = createRequire(program)(program);
    const { server, port: nyata } = await mulai({
      ...lain,
      folder,
      port,
      host,
      denganPort: (angka: number) => `kwg preview --port ${angka}`,
      milik: akar,
      sumber: sumberBasisData(),
      setempat: true,
    });
    lain.tampilan.keluar.teks([...sambutan(host, nyata), "Hentikan dengan Ctrl-C."]);
    return server;
  },
};
