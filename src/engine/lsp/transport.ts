/** The base protocol between a byte stream and messages: a header with the length, then JSON. */

export interface OpsiPengurai {
  /** The longest accepted body, in bytes. */
  maksBadan?: number;
}

export const MAKS_BADAN_BAWAAN = 64 * 1024 * 1024;
/** Bytes that may wait for the end of a header. */
const MAKS_HEADER = 8192;
const KODE_PERMINTAAN = -32600;
const KODE_JSON = -32700;
const CR = 13;
const LF = 10;

export function bingkai(pesan: unknown): Uint8Array {
  const badan = new TextEncoder().encode(JSON.stringify(pesan));
  const header = new TextEncoder().encode(`Content-Length: ${badan.length}\r\n\r\n`);
  const hasil = new Uint8Array(header.length + badan.length);
  hasil.set(header);
  hasil.set(badan, header.length);
  return hasil;
}

/** Cuts the stream into messages. A faulty frame is reported, and reading goes on behind it. */
export class PenguraiPesan {
  readonly maksBadan: number;
  private readonly padaPesan: (pesan: unknown) => void;
  private readonly padaGalat: (kode: number, pesan: string) => void;
  private readonly antrean = new AntreanByte();
  /** The announced length of the body, or -1 while a header is awaited. */
  private panjangBadan = -1;
  /** Bytes of an over-long body that are still to come. */
  private membuang = 0;

  constructor(
    padaPesan: (pesan: unknown) => void,
    padaGalat: (kode: number, pesan: string) => void,
    { maksBadan }: OpsiPengurai = {},
  ) {
    this.padaPesan = padaPesan;
    this.padaGalat = padaGalat;
    this.maksBadan = maksBadan || MAKS_BADAN_BAWAAN;
  }

  /** Takes the next bytes of the stream, in any split, and hands on every message they complete. */
  masuk(byte: Uint8Array): void {
    this.antrean.tambah(byte);
    while (this.bacaBerikut());
  }

  /** Reads one header or one body; false when more bytes are needed. */
  private bacaBerikut(): boolean {
    if (this.membuang > 0) {
      this.membuang -= this.antrean.buang(this.membuang);
      if (this.membuang > 0) return false;
    }
    if (this.panjangBadan < 0) return this.bacaHeader();
    if (this.antrean.panjang < this.panjangBadan) return false;
    const badan = new TextDecoder().decode(this.antrean.ambil(this.panjangBadan));
    this.panjangBadan = -1;
    this.sampaikan(badan);
    return true;
  }

  private bacaHeader(): boolean {
    const akhir = this.antrean.cariAkhirHeader();
    if (akhir < 0) {
      if (this.antrean.panjang > MAKS_HEADER) {
        this.padaGalat(KODE_PERMINTAAN, "Header LSP terlalu panjang atau tanpa pemisah; dibuang");
        this.antrean.buang(this.antrean.panjang);
      }
      return false;
    }
    const header = new TextDecoder("latin1").decode(this.antrean.ambil(akhir));
    this.antrean.buang(4);
    const panjang = this.bacaPanjang(header);
    if (panjang === null) return true;
    if (panjang > this.maksBadan) {
      this.padaGalat(KODE_PERMINTAAN, `Pesan LSP melebihi batas ${this.maksBadan} byte; dibuang`);
      this.membuang = panjang;
      return true;
    }
    this.panjangBadan = panjang;
    return true;
  }

  /** The announced length, or null after reporting why there is none. */
  bacaPanjang(header: string): number | null {
    let panjang: number | null = null;
    for (const baris of header.split("\r\n")) {
      const titikDua = baris.indexOf(":");
      if (titikDua < 0) return this.tolak("Baris header LSP tidak valid");
      if (baris.slice(0, titikDua).trim().toLowerCase() !== "content-length") continue;
      const nilai = baris.slice(titikDua + 1).trim();
      if (!/^[0-9]{1,12}$/.test(nilai)) return this.tolak("Content-Length tidak valid");
      panjang = Number(nilai);
    }
    return panjang ?? this.tolak("Header Content-Length tidak ada");
  }

  private tolak(pesan: string): null {
    this.padaGalat(KODE_PERMINTAAN, pesan);
    return null;
  }

  private sampaikan(badan: string): void {
    let pesan: unknown;
    try {
      pesan = JSON.parse(badan);
    } catch {
      this.padaGalat(KODE_JSON, "JSON tidak valid");
      return;
    }
    this.padaPesan(pesan);
  }
}

/**
 * Bytes received and not yet read. Chunks are kept as they came and copied once, when a whole frame
 * is there: joining them at every arrival would take quadratic time for a long body.
 */
class AntreanByte {
  panjang = 0;
  private potongan: Uint8Array[] = [];

  tambah(byte: Uint8Array): void {
    if (byte.length === 0) return;
    this.potongan.push(byte);
    this.panjang += byte.length;
  }

  /** Removes up to so many bytes from the front and tells how many there were. */
  buang(jumlah: number): number {
    return this.ambil(Math.min(jumlah, this.panjang)).length;
  }

  ambil(jumlah: number): Uint8Array {
    const semua = this.satukan();
    const sisa = semua.subarray(jumlah);
    this.potongan = sisa.length > 0 ? [sisa] : [];
    this.panjang = sisa.length;
    return semua.subarray(0, jumlah);
  }

  /** The index of the first CR LF CR LF, or -1. */
  cariAkhirHeader(): number {
    const semua = this.satukan();
    for (let i = semua.indexOf(CR); i >= 0; i = semua.indexOf(CR, i + 1)) {
      if (semua[i + 1] === LF && semua[i + 2] === CR && semua[i + 3] === LF) return i;
    }
    return -1;
  }

  private satukan(): Uint8Array {
    if (this.potongan.length !== 1) {
      const semua = new Uint8Array(this.panjang);
      let i = 0;
      for (const satu of this.potongan) {
        semua.set(satu, i);
        i += satu.length;
      }
      this.potongan = [semua];
    }
    return this.potongan[0];
  }
}
