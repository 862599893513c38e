/**
 * The log of a published site. Its visitors decide how much happens, and must not be able to fill the disk with it:
 * what fails again at the same place is counted, and what pages print has a limit.
 */
import type { Tampilan } from "../cli/tampilan.ts";
import { waktuSetempat } from "../util/waktu-setempat.ts";

interface Ulangan {
  jumlah: number;
  /** The kind of error and its place. */
  inti: readonly string[];
}

const JANGKA_MS = 60_000;
/** In UTF-16 units, for what pages print in that time. */
const MAKS_CETAKAN = 65_536;
/** A message may hold what the visitor has sent: so long a line can be, and so many there are. */
const PANJANG_BARIS = 1000;
const MAKS_BARIS = 20;
const MAKS_JALUR = 200;
const AWAL_PESAN = "Pesan: ";
/** Before what else belongs to a text: a line that a visitor has sent must not look like an entry of its own. */
const LANJUTAN = "  ";

export class CatatanSitus {
  private readonly tampilan: Tampilan;
  private readonly ulangan = new Map<string, Ulangan>();
  private sisaCetakan = MAKS_CETAKAN;
  private takTercetak = 0;
  private jangka: ReturnType<typeof setTimeout> | undefined;

  constructor(tampilan: Tampilan) {
    this.tampilan = tampilan;
  }

  galat(saat: string, laporan: readonly string[]): void {
    const inti = laporan.slice(0, letakPesan(laporan));
    const kunci = inti.join("\n");
    const lama = this.ulangan.get(kunci);
    if (lama) {
      lama.jumlah++;
      return;
    }
    this.ulangan.set(kunci, { jumlah: 0, inti });
    this.mulaiJangka();
    this.tampilan.galat.blok([`${waktuSetempat()} ${saat}`, ...untukCatatan(laporan)]);
  }

  cetak(jenis: string, teks: string): void {
    this.mulaiJangka();
    const tercetak = untukCetakan(teks);
    const panjang = tercetak.reduce((jumlah, satu) => jumlah + satu.length + 1, 0);
    if (panjang > this.sisaCetakan) {
      this.takTercetak++;
      return;
    }
    this.sisaCetakan -= panjang;
    const galat = jenis === "error" || jenis === "warn";
    this.tampilan[galat ? "galat" : "keluar"].blok(tercetak);
  }

  private mulaiJangka(): void {
    this.jangka ??= setTimeout(() => this.akhiriJangka(), JANGKA_MS).unref();
  }

  private akhiriJangka(): void {
    this.jangka = undefined;
    for (const { jumlah, inti } of this.ulangan.values()) {
      if (jumlah > 0)
        this.tampilan.galat.blok([`${waktuSetempat()} ${jumlah} kali lagi:`, ...inti]);
    }
    this.ulangan.clear();
    if (this.takTercetak > 0) {
      const sebab = "halaman-halaman mencetak terlalu banyak dalam satu menit";
      this.tampilan.galat.blok([
        `${waktuSetempat()} ${this.takTercetak} cetakan dilewati: ${sebab}`,
      ]);
    }
    this.sisaCetakan = MAKS_CETAKAN;
    this.takTercetak = 0;
  }
}

/** What a page prints, whatever its visitor has sent. */
export function untukCetakan(teks: string): string[] {
  return teks.split("\n").map((satu) => LANJUTAN + satu);
}

/** The report of a page that has failed, whatever its visitor has sent. */
export function untukCatatan(laporan: readonly string[]): string[] {
  const pesan = letakPesan(laporan);
  const baris = laporan.slice(0, MAKS_BARIS).map((satu, i) => {
    return (i > pesan ? LANJUTAN : "") + singkat(satu, PANJANG_BARIS);
  });
  const sisa = laporan.length - baris.length;
  return sisa > 0 ? [...baris, `… dan ${sisa} baris lagi`] : baris;
}

function letakPesan(laporan: readonly string[]): number {
  const letak = laporan.findIndex((baris) => baris.startsWith(AWAL_PESAN));
  return letak < 0 ? laporan.length : letak;
}

/** How a request stands in a log: what follows the path may be a password. */
export function sebutPermintaan({
  method = "",
  url = "",
}: {
  method?: string;
  url?: string;
}): string {
  return `${method} ${singkat(url.split("?", 1)[0], MAKS_JALUR)}`;
}

function singkat(teks: string, maks: number): string {
  return teks.length > maks ? `${teks.slice(0, maks)}…` : teks;
}
