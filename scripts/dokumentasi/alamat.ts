/**
 * The addresses of the site that a document builds. Each one must still answer at the document's end:
 * a later file that takes an earlier page away would leave its readers with a broken site.
 */
import { parseRuteDariSource } from "../../src/engine/rute/parser.ts";
import type { Jawaban, Proyek } from "./proyek.ts";

interface Kunjungan {
  /** Of the block that names the address. */
  baris: number;
  /** Undefined where the document only names the address: then any page will do. */
  status?: number;
}

export class AlamatBab {
  private readonly proyek: Proyek;
  /** By request, as in "GET /menu". */
  private readonly kunjungan = new Map<string, Kunjungan>();

  constructor(proyek: Proyek) {
    this.proyek = proyek;
  }

  /** An address with a parameter is opened as the document's own requests write it. */
  catatRute(isi: string, baris: number): void {
    for (const { metode, path } of parseRuteDariSource(isi)) {
      const permintaan = `${metode} ${path}`;
      if (metode === "GET" && !path.includes(":") && !this.kunjungan.has(permintaan)) {
        this.kunjungan.set(permintaan, { baris });
      }
    }
  }

  async minta(permintaan: string, baris: number): Promise<Jawaban> {
    const jawaban = await this.proyek.minta(permintaan);
    this.kunjungan.set(permintaan, { baris, status: jawaban.status });
    return jawaban;
  }

  /** What no longer answers as the document says. */
  async bukaSemua(): Promise<{ baris: number; pesan: string }[]> {
    const salah: { baris: number; pesan: string }[] = [];
    for (const [permintaan, { baris, status = 200 }] of this.kunjungan) {
      const akhir = await this.proyek.minta(permintaan).then(
        (jawaban) => jawaban.status,
        (galat: unknown) => String(galat),
      );
      if (akhir === status) continue;
      const pesan = `Di akhir dokumen ${permintaan} dijawab ${akhir}, bukan ${status}`;
      salah.push({ baris, pesan });
    }
    return salah;
  }
}
