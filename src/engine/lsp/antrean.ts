import { apakahCatatan, catatanDari, type IdPesan } from "./pesan.ts";

export interface PenerimaPesan {
  tangani(pesan: unknown): void;
  /** The client has taken a request back that was not handled yet. */
  batalkan(id: IdPesan): void;
}

/**
 * Messages from a stream, waiting for their turn. The stream is read on between two of them: while
 * somebody types, an editor takes most of its requests back before they are due.
 */
export class AntreanPesan {
  private readonly penerima: PenerimaPesan;
  private readonly pesan: unknown[] = [];
  private terjadwal = false;

  constructor(penerima: PenerimaPesan) {
    this.penerima = penerima;
  }

  tambah(pesan: unknown): void {
    const { method, params } = catatanDari(pesan);
    if (method === "$/cancelRequest") {
      this.tarik(catatanDari(params).id);
      return;
    }
    this.pesan.push(pesan);
    this.jadwalkan();
  }

  /** Handles at once all that is still waiting. */
  habiskan(): void {
    while (this.pesan.length > 0) this.penerima.tangani(this.pesan.shift());
  }

  private tarik(id: unknown): void {
    const i = this.pesan.findIndex(
      (satu) => apakahCatatan(satu) && satu.id === id && typeof satu.method === "string",
    );
    if (i < 0 || (typeof id !== "number" && typeof id !== "string")) return;
    this.pesan.splice(i, 1);
    this.penerima.batalkan(id);
  }

  private jadwalkan(): void {
    if (this.terjadwal || this.pesan.length === 0) return;
    this.terjadwal = true;
    setImmediate(() => {
      this.terjadwal = false;
      if (this.pesan.length > 0) this.penerima.tangani(this.pesan.shift());
      this.jadwalkan();
    });
  }
}
