/** What the command-line tool and the app ask of the engine about one program file. */
import { BATAS_PERINTAH } from "./batas.ts";
import { KesalahanEksekusi } from "./galat-eksekusi.ts";
import { jalankanProgram, type OpsiProgram } from "./program.ts";

export { periksaSumber, periksaSumberToleran } from "../kompilasi/periksa.ts";
export { KesalahanEksekusi };

/** Options of `kwg run`; a limit of 0 means none. */
export type OpsiJalankan = Pick<
  OpsiProgram,
  "ketat" | "batasWaktuMs" | "batasTotalMs" | "onPeringatan" | "basisDataQuery" | "jaringan"
>;

/**
 * Runs a program file for the command-line tool, prints what it writes, and gives back the value that
 * it returned, as a console shows it. The second argument is kept free for the tool.
 */
export async function jalankanFileTargetAsinkron(
  berkas: string,
  _konteks: Record<string, never>,
  root: string | null,
  { batasWaktuMs, batasTotalMs, ...lain }: OpsiJalankan = {},
): Promise<unknown> {
  const {
    nilai,
    tampilan = nilai,
    respons,
  } = await jalankanProgram(berkas, {
    ...lain,
    root: root ?? undefined,
    env: process.env,
    batasWaktuMs: batasWaktuMs ?? BATAS_PERINTAH.batasWaktuMs,
    batasTotalMs: batasTotalMs ?? BATAS_PERINTAH.batasTotalMs,
    onKonsol(jenis, teks) {
      if (jenis === "error" || jenis === "warn") console.error(teks);
      else console.log(teks);
    },
  });
  if (respons?.lokasi) {
    console.log(
      `↪ Respons ${respons.status ?? 303} mengalihkan ke ${respons.lokasi} (tidak diikuti)`,
    );
    return undefined;
  }
  return tampilan;
}
