/**
 * Runs one program: compiles it, gathers what it needs, has it run in a room of its own, and says on
 * which line it failed. The same code runs programs in a terminal and inside the app.
 *
 * The way of a program: `kompilasi/kompilator.ts` drives the stages in order. `kompilasi/pra-proses.ts` takes
 * out what is no Kawung statement, then come `inti/tokenizer.ts`, `inti/parser.ts`, `inti/simbol.ts`, `analisis/`
 * and `inti/generator.ts`. Every loop and function gets a tick call, by which a program that would run for ever
 * or fill the memory is stopped (`jam-program.ts`, `memori.ts`). The linked JavaScript goes, with all that the
 * program may read, into a room: a thread that ends with the program, so that nothing it changes or clings to
 * outlives it. Printed lines, queries and the result come back as messages (`pesan.ts`), and the line map, which
 * knows each insertion of a page and each part of a long expression, leads an error back to its Kawung line.
 *
 * On Node.js the room is a worker thread. In the app `src/host/shims/worker-threads.ts` gives it one in a frame
 * without origin, network or storage, and keeps the next one ready. `penjaga.ts` ends from outside whoever never
 * comes to a tick.
 */
import { dirname } from "node:path";
import type { Temuan } from "../analisis/index.ts";
import { KesalahanEnv, muatEnv, type VariabelProses } from "../konfigurasi/env.ts";
import type { SkripHalaman } from "../server/klien-sajian.ts";
import { bergiliran } from "../util/bertahap.ts";
import type { KueriBasisData } from "./basis-data.ts";
import { petakanGalat } from "./galat-eksekusi.ts";
import type { AmbilJaringan } from "./jaringan-program.ts";
import type { KeluaranKonsol } from "./konsol.ts";
import type { RekamanPermintaan } from "./konteks-http.ts";
import type { IsiLingkungan } from "./lingkungan.ts";
import type { HasilRuang } from "./pesan.ts";
import { jalankanDiRuang } from "./ruang.ts";
import { type IsiProgram, tautkanProgram } from "./tautan.ts";

export type { ResponsHalaman } from "./pesan.ts";

export interface OpsiProgram {
  /** Confines what the program reads; the program's own folder when absent. */
  root?: string;
  ketat?: boolean;
  /** The page's own loops and functions call the tick too: whoever shows the page must give it one. */
  detakKlien?: boolean;
  batasWaktuMs?: number;
  batasTotalMs?: number;
  signal?: AbortSignal;
  onKonsol?: KeluaranKonsol;
  onPeringatan?: (temuan: Temuan) => void;
  /** A server gives it once it knows the program, which may have to wait for what others save. */
  permintaan?: RekamanPermintaan | ((program: IsiProgram) => Promise<RekamanPermintaan>);
  basisDataQuery?: KueriBasisData;
  /** Without it the program reaches no network. */
  jaringan?: AmbilJaringan;
  /** Variables of the process, where there is one. */
  env?: VariabelProses;
}

export interface HasilProgram extends HasilRuang {
  peringatan: Temuan[];
  /** The page's client script. */
  klien?: SkripHalaman;
}

const BATAS_WAKTU_MS = 5000;
const BATAS_TOTAL_MS = 30_000;

export async function jalankanProgram(
  berkas: string,
  opsi: OpsiProgram = {},
): Promise<HasilProgram> {
  const root = opsi.root ?? dirname(berkas);
  const {
    ketat,
    detakKlien,
    onPeringatan,
    signal,
    onKonsol,
    basisDataQuery,
    jaringan,
    permintaan,
  } = opsi;
  const { program, peta, peringatan, klien } = await bergiliran(
    tautkanProgram(berkas, root, { ketat, detakKlien, onPeringatan }),
  );
  const akhir = await jalankanDiRuang(
    {
      ...program,
      peta,
      lingkungan: bacaLingkungan(root, opsi.env),
      permintaan: typeof permintaan === "function" ? await permintaan(program) : permintaan,
      berjaringan: jaringan !== undefined,
      batasWaktuMs: opsi.batasWaktuMs ?? BATAS_WAKTU_MS,
      batasTotalMs: opsi.batasTotalMs ?? BATAS_TOTAL_MS,
    },
    { root, signal, onKonsol, basisDataQuery, jaringan },
  );
  if ("gagal" in akhir) throw petakanGalat(akhir.gagal, peta, program.nama);
  return { ...akhir.selesai, peringatan, klien };
}

/** A project whose files cannot be read has no variables; one with a malformed file does not run. */
function bacaLingkungan(root: string, env: VariabelProses = {}): IsiLingkungan {
  try {
    return muatEnv(root, { env });
  } catch (galat) {
    if (galat instanceof KesalahanEnv) throw galat;
    return { nilai: {}, deklarasi: [], rahasia: [] };
  }
}
