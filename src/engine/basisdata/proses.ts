/**
 * Queries run in a process of their own: a statement that never ends cannot be stopped from inside, only
 * with its process, and must not stop anybody else.
 */
import { Worker } from "node:worker_threads";
import { pesanGalat } from "../kesalahan.ts";
import { KoneksiTetap } from "./koneksi.ts";
import type { Kueri } from "./kueri.ts";
import type { Penggerak } from "./penggerak.ts";
import type { JawabanKueri, PermintaanKueri } from "./pesan.ts";
import { terjemahkanGalatSqlite } from "./terjemah-galat.ts";

/** What came from outside; `uji` is the number of a trial. */
export interface KueriDiterima extends Kueri {
  uji?: number;
}

/**
 * A statement that never ends keeps this process from hearing that its owner was killed, and would use
 * up the battery. This thread goes on and looks for the owner, whose process id is the last argument: an
 * owner that has died already is nobody's parent any more.
 */
const PENJAGA = `
const pemilik = Number(process.argv.at(-1));
setInterval(() => process.ppid === pemilik || process.kill(process.pid, "SIGKILL"), 2000);
`;

type Penjawab = (permintaan: PermintaanKueri, kueri: KueriDiterima) => JawabanKueri;

/** Runs the queries on the real databases. */
export function jawabKueri(penggerak: Penggerak): Penjawab {
  const koneksi = new KoneksiTetap(penggerak);
  process.on("exit", () => koneksi.tutupSemua());
  return ({ folder, connection, action, ukur }, kueri) => {
    const mulai = performance.now();
    const hasil = koneksi.jalankan(folder, connection, action, kueri);
    return ukur ? { hasil, lamaMs: Math.round(performance.now() - mulai) } : { hasil };
  };
}

export function layaniKueri(jawab: Penjawab): void {
  new Worker(PENJAGA, { eval: true, argv: process.argv.slice(2) }).unref();
  process.on("message", (pesan: PermintaanKueri) => {
    process.send?.(jawabTeks(() => jawab(pesan, bacaMuatan(pesan.payload))));
  });
  process.on("disconnect", () => process.exit());
  // Who ends the owner often tells this process as well; the owner decides when it ends.
  for (const sinyal of ["SIGINT", "SIGHUP", "SIGTERM"]) process.on(sinyal, () => {});
}

function jawabTeks(kerja: () => JawabanKueri): string {
  try {
    return JSON.stringify({ ok: true, ...kerja() });
  } catch (galat) {
    return JSON.stringify({ ok: false, galat: terjemahkanGalatSqlite(pesanGalat(galat)) });
  }
}

function bacaMuatan(payload: string): KueriDiterima {
  const { sql, param, uji } = Object(JSON.parse(payload));
  if (typeof sql !== "string" || !Array.isArray(param)) throw new Error("Kueri tidak sah");
  return { sql, param, uji: typeof uji === "number" ? uji : undefined };
}
