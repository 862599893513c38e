/** How a site ends that is told to: an order that is being written must not be cut off. */
import { type IncomingMessage, Server, type ServerOptions, type ServerResponse } from "node:http";
import { Server as ServerSambungan, type Socket } from "node:net";
import { setTimeout as tunda } from "node:timers/promises";
import type { Pencetak } from "../cli/tampilan.ts";
import { BATAS_HALAMAN } from "../eksekusi/batas.ts";

/** So long a request is on its way, once its connection is there. */
const PERMINTAAN_TIBA_MS = 100;
const JEDA_PERIKSA_MS = 20;

/** Ctrl-C, a terminal that is closed, and what service managers send. */
const SINYAL = ["SIGINT", "SIGHUP", "SIGTERM"] as const;
/**
 * A terminal tells the process itself, and so may the tool that has started it. One that is closed tells it
 * several times, by way of its shell as well, and nobody waits there any more.
 */
const SINYAL_GANDA_MS = 100;
/** Nobody wonders before. */
const SABAR_MS = 500;
const MASIH_BERJALAN =
  "Menunggu halaman yang masih berjalan. Tekan Ctrl-C sekali lagi untuk berhenti seketika.";

export class ServerSitus extends Server {
  private readonly sambungan = new Set<Socket>();
  private berjalan = 0;

  /** The promise of `layani` ends with the work on the request, and never rejects. */
  constructor(
    opsi: ServerOptions,
    layani: (permintaan: IncomingMessage, tujuan: ServerResponse) => Promise<void>,
  ) {
    const selesai = () => {
      this.berjalan--;
    };
    super(opsi, (permintaan, tujuan) => {
      this.berjalan++;
      void layani(permintaan, tujuan).then(selesai);
    });
    this.on("connection", (satu) => {
      this.sambungan.add(satu);
      satu.on("close", () => this.sambungan.delete(satu));
    });
  }

  /** Takes no new connections. Resolves when all have their answers. */
  async berhenti(): Promise<void> {
    // The one of an HTTP server would also cut off who is still receiving his answer.
    ServerSambungan.prototype.close.call(this);
    await tunda(PERMINTAAN_TIBA_MS);
    while (this.berjalan > 0 || this.mengirim()) await tunda(JEDA_PERIKSA_MS);
  }

  private mengirim(): boolean {
    return Array.from(this.sambungan).some(({ writableLength }) => writableLength > 0);
  }
}

/**
 * Whatever tells the process to end lets it finish what runs; told once more, it ends at once. `galat` is for
 * who waits at a terminal.
 */
export function akhiriBilaDisuruh(
  server: Pick<ServerSitus, "berhenti">,
  galat: Pick<Pencetak, "teks">,
): void {
  let sejak: number | undefined;
  const akhiri = (sinyal: NodeJS.Signals) => {
    const seketika = () => {
      for (const satu of SINYAL) process.off(satu, akhiri);
      process.kill(process.pid, sinyal);
    };
    if (sejak === undefined) {
      sejak = performance.now();
      // Node.js crashes when it wants to tidy up a terminal that is gone.
      const keluar = (kode: number) => (sinyal === "SIGHUP" ? seketika() : process.exit(kode));
      setTimeout(() => keluar(1), BATAS_HALAMAN.batasTotalMs);
      if (sinyal === "SIGINT") setTimeout(() => galat.teks([MASIH_BERJALAN]), SABAR_MS);
      void server.berhenti().then(() => keluar(0));
    } else if (sinyal !== "SIGHUP" && performance.now() - sejak > SINYAL_GANDA_MS) seketika();
  };
  for (const satu of SINYAL) process.on(satu, akhiri);
}
