// What the writer of random programs stands on: choices, names in reach, and layout.

/** A deterministic stand-in for Math.random. */
export function pengacak(benih: number): () => number {
  let keadaan = benih >>> 0;
  return () => {
    keadaan = (keadaan + 0x6d2b79f5) >>> 0;
    let t = keadaan;
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

export type JenisNama = "ubah" | "tetap" | "fungsi" | "kelas" | "parameter";

/** What the code around a place allows there. */
export type Konteks = {
  asinkron: boolean;
  pembangkit: boolean;
  /** Inside a function that has an `ini`. */
  ini: boolean;
  /** Inside a class member or an object's method. */
  induk: boolean;
  /** Directly in the constructor of a derived class. */
  panggilInduk: boolean;
  fungsi: boolean;
  loop: boolean;
  pilih: boolean;
  label: { nama: string; loop: boolean }[];
  /** Private names of the enclosing classes. */
  privat: string[];
};

const KATA = "buku harga daftar jumlah kota warna nilai_ saldo pesan Urutan".split(" ");
const KOMENTAR = [
  " /* catatan */ ",
  " // sampai akhir baris }\n",
  "\n/* dua\n   baris */\n",
  " /**/ ",
];

const AWAL_KONTEKS: Konteks = {
  asinkron: false,
  pembangkit: false,
  ini: false,
  induk: false,
  panggilInduk: false,
  fungsi: false,
  loop: false,
  pilih: false,
  label: [],
  privat: [],
};

export class Acak {
  protected konteks = AWAL_KONTEKS;
  /** The names in reach, the innermost scope last. */
  protected readonly terlihat: { nama: string; jenis: JenisNama }[] = [];
  protected nomor = 0;
  private readonly acak: () => number;
  /** Texts whose inside the layout must not touch; the program holds their numbers. */
  private readonly literal: string[] = [];

  constructor(benih: number) {
    this.acak = pengacak(benih);
  }

  // Choices

  protected mungkin(peluang: number): boolean {
    return this.acak() < peluang;
  }

  protected bulat(batas: number): number {
    return Math.floor(this.acak() * batas);
  }

  protected satu<T>(daftar: readonly T[]): T {
    return daftar[this.bulat(daftar.length)];
  }

  protected beberapa(maks: number, buat: () => string): string {
    return Array.from({ length: this.bulat(maks + 1) }, buat).join(", ");
  }

  // Layout

  /** The finished program; a messy one is torn apart between two tokens, but not in a string. */
  protected tata(teks: string, berantakan = false): string {
    const sambungan = /"[^"]*"|[ \n]+|(?<=[(,;[{])|(?=[)\]}])/g;
    const tertata = berantakan
      ? teks.replace(sambungan, (asli) => (asli.startsWith('"') ? asli : this.sela(asli)))
      : teks;
    return this.isiLiteral(tertata);
  }

  protected mentah(teks: string): string {
    return `\uE000${this.literal.push(teks) - 1}\uE001`;
  }

  /** Literals hold the numbers of the literals inside their insertions. */
  protected isiLiteral(teks: string): string {
    return teks.replace(/\uE000(\d+)\uE001/g, (_, nomor) => this.isiLiteral(this.literal[nomor]));
  }

  protected sela(asli: string): string {
    const pilihan = this.acak();
    if (pilihan < 0.75) return asli;
    if (pilihan < 0.85) return `${asli}  `;
    if (pilihan < 0.95) return `${asli}\n\t`;
    return asli + this.satu(KOMENTAR);
  }

  protected blok(isi: () => string[]): string {
    const semula = this.terlihat.length;
    const baris = isi();
    this.terlihat.length = semula;
    return baris.length === 0 ? "{ }" : `{\n${menjorok(baris)}\n}`;
  }

  protected dengan<T>(perubahan: Partial<Konteks>, kerja: () => T): T {
    const semula = this.konteks;
    this.konteks = { ...semula, ...perubahan };
    const hasil = kerja();
    this.konteks = semula;
    return hasil;
  }

  // Names

  protected namaBaru(): string {
    return `${this.satu(KATA)}${++this.nomor}`;
  }

  protected daftarkan(nama: string, jenis: JenisNama): string {
    this.terlihat.push({ nama, jenis });
    return nama;
  }

  protected cari(...jenis: JenisNama[]): string | null {
    const cocok = this.terlihat.filter((satu) => jenis.includes(satu.jenis));
    return cocok.length > 0 ? this.satu(cocok).nama : null;
  }
}

export function menjorok(baris: string[]): string {
  return baris.join("\n").replace(/^/gm, "    ");
}
