/**
 * How "dist/server.js" begins when somebody runs it.
 *
 * The way of a built site: to start the language anew for each visitor would be far too slow, so a few threads, called
 * rooms, serve all of them (`ruang-situs.ts`). The code of each page is made once and runs anew for every request; what
 * it declares is gone with its answer (`ruang/halaman.ts`). A page that holds its room is ended with it. What had not
 * begun there goes to another one at once (`giliran.ts`), and so does a page that only waited there and has done nothing
 * yet that must not happen twice (`ruang.ts`). Requests and finished pages travel in groups: to wake a thread takes
 * longer than most pages do. Queries run in a process of their own, which can be ended; those that have shown there that
 * they are quick then run in the room itself (`ruang/kueri-ruang.ts`).
 */
import { dirname } from "node:path";
import { jawabKueri, layaniKueri } from "../basisdata/proses.ts";
import { penggerakSqlite } from "../basisdata/sqlite.ts";
import { buatSumber } from "../basisdata/sumber.ts";
import { buatTampilan } from "../cli/tampilan.ts";
import { pesanGalat } from "../kesalahan.ts";
import { PORT_DEFAULT, PORT_TERBESAR } from "../server/pendengar.ts";
import { akhiriBilaDisuruh } from "../server/penutupan.ts";
import { mulai } from "./mulai.ts";

export { mulai };

/** The same file also is the process that runs its queries. */
const SEBAGAI_KUERI = "--kueri";

/** `berkas` is this program's own file. */
export function utama(berkas: string): void {
  if (process.argv[2] === SEBAGAI_KUERI) {
    layaniKueri(jawabKueri(penggerakSqlite()));
    return;
  }
  // The site goes on when nobody reads its log any more.
  for (const aliran of [process.stdout, process.stderr]) aliran.on("error", () => {});
  const { keluar, galat } = buatTampilan(process);
  const { env } = process;
  const port = Number(env.PORT || PORT_DEFAULT);
  if (!Number.isInteger(port) || port < 0 || port > PORT_TERBESAR) {
    galat.teks([`PORT harus berupa angka sampai ${PORT_TERBESAR}, mis. PORT=8080 node server.js`]);
    process.exit(1);
  }
  mulai({
    folder: dirname(berkas),
    tampilan: { keluar, galat },
    env,
    port,
    host: env.HOST || undefined,
    denganPort: (lain) => `PORT=${lain} node server.js`,
    sumber: buatSumber(berkas, [SEBAGAI_KUERI]),
  }).then(
    ({ server, port: nyata }) => {
      akhiriBilaDisuruh(server, galat);
      keluar.teks([`Situs ini berjalan di http://localhost:${nyata}/`]);
    },
    (sebab: unknown) => {
      galat.teks([pesanGalat(sebab)]);
      process.exit(1);
    },
  );
}
