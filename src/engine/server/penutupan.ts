/** How a site ends that is told to: an order that is being written must not be cut off. */
import { type IncomingMessage, Server, type ServerOptions, type ServerResponse } from "node:http";
import { Server as ServerSambungan, type Socket } from "node:net";
import { setImmediate as giliranBerikut, setTimeout as tunda } from "node:timers/promises";
import { BATAS_HALAMAN } from "../eksekusi/batas.ts";

/** Others may come without end. */
const BATAS_TERIMA_MS = 1000;
/** So long a request is on its way, once its connection is there. */
const PERMINTAAN_TIBA_MS = 100;
const JEDA_PERIKSA_MS = 20;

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
    await this.terimaYangMenunggu();
    // The one of an HTTP server would also cut off who is still receiving his answer.
    ServerSambungan.prototype.close.call(this);
    await tunda(PERMINTAAN_TIBA_MS);
    while (this.berjalan > 0 || this.mengirim()) await tunda(JEDA_PERIKSA_MS);
  }

  /** Those who have come before: the system hands over one at a time. */
  private async terimaYangMenunggu(): Promise<void> {
    const batas = Date.now() + BATAS_TERIMA_MS;
    let sepi = 0;
    this.on("connection", () => {
      sepi = 0;
    });
    while (sepi++ < 2 && Date.now() < batas) await giliranBerikut();
  }

  private mengirim(): boolean {
    return Array.from(this.sambungan).some(({ writableLength }) => writableLength > 0);
  }
}

/** One of these signals lets the process finish what runs, a second one ends it at once. */
export function akhiriBilaDisuruh(
  server: Pick<ServerSitus, "berhenti">,
  sinyal: readonly NodeJS.Signals[],
): void {
  const akhiri = () => {
    for (const satu of sinyal) process.off(satu, akhiri);
    setTimeout(() => process.exit(1), BATAS_HALAMAN.batasTotalMs);
    void server.berhenti().then(() => process.exit(0));
  };
  for (const satu of sinyal) process.on(satu, akhiri);
}
