/** Writes ZIP archives entry by entry, also such as no honest program writes. */
import { deflateRawSync } from "node:zlib";
import { crc32 } from "../../src/host/zip-directory.ts";

export interface EntriTulis {
  nama: string | Uint8Array;
  isi?: string | Uint8Array;
  /** Written instead of what is true. */
  bendera?: number;
  metode?: number;
  crc?: number;
  ukuranAsli?: number;
  ukuranKompresi?: number;
  /** The host's number and the Unix mode. */
  unix?: number;
  tambahan?: Uint8Array;
}

export interface AkhirTulis {
  jumlah?: number;
  disk?: number;
  komentar?: number;
  /** Bytes between the directory and its end record. */
  sela?: number;
}

export function tulisZip(entri: readonly EntriTulis[], akhir: AkhirTulis = {}): Uint8Array {
  const isi: Buffer[] = [];
  const direktori: Buffer[] = [];
  let letak = 0;
  for (const satu of entri) {
    const nama = Buffer.from(satu.nama);
    const asli = Buffer.from(satu.isi ?? "");
    const metode = satu.metode ?? 8;
    const data = metode === 8 ? deflateRawSync(asli) : asli;
    const tambahan = Buffer.from(satu.tambahan ?? []);
    const umum = Buffer.alloc(26);
    umum.writeUInt16LE(20, 0);
    umum.writeUInt16LE(satu.bendera ?? 0x800, 2);
    umum.writeUInt16LE(metode, 4);
    umum.writeUInt32LE(satu.crc ?? crc32(asli), 10);
    umum.writeUInt32LE(satu.ukuranKompresi ?? data.length, 14);
    umum.writeUInt32LE(satu.ukuranAsli ?? asli.length, 18);
    umum.writeUInt16LE(nama.length, 22);
    const lokal = Buffer.concat([Buffer.from("PK\x03\x04"), umum, nama, data]);
    const ekor = Buffer.alloc(14);
    ekor.writeUInt32LE(((satu.unix ?? 0) << 16) >>> 0, 6);
    ekor.writeUInt32LE(letak, 10);
    umum.writeUInt16LE(tambahan.length, 24);
    const dibuat = Buffer.from([20, satu.unix === undefined ? 0 : 3]);
    direktori.push(Buffer.from("PK\x01\x02"), dibuat, umum, ekor, nama, tambahan);
    isi.push(lokal);
    letak += lokal.length;
  }
  const daftar = Buffer.concat(direktori);
  const penutup = Buffer.alloc(22 + (akhir.komentar ?? 0));
  penutup.write("PK\x05\x06", "latin1");
  penutup.writeUInt16LE(akhir.disk ?? 0, 4);
  penutup.writeUInt16LE(akhir.jumlah ?? entri.length, 10);
  penutup.writeUInt32LE(daftar.length, 12);
  penutup.writeUInt32LE(letak, 16);
  penutup.writeUInt16LE(akhir.komentar ?? 0, 20);
  return new Uint8Array(Buffer.concat([...isi, daftar, Buffer.alloc(akhir.sela ?? 0), penutup]));
}
