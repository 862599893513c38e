/**
 * Tells whether a regular expression can take exponential time: when something that it repeats can take the
 * same text in several ways, and what follows can still fail, so that all of them are tried.
 *
 * A repetition is read as a graph of its characters, with how often one may follow another. Two ways for one
 * text are two paths that part at a character, take the same text, and meet again.
 */
import {
  type Alternatif,
  apakahBeririsan,
  type Himpunan,
  pindaiPola,
  type SimpulPola,
} from "./pola-regex.ts";

/** Character → in how many ways; 2 stands for any more. */
type Cara = Map<number, number>;

interface Potongan {
  awal: Cara;
  akhir: Cara;
  /** In how many ways the part can take nothing. */
  kosong: number;
}

/** From this bound on, a quantifier repeats often enough to matter. */
const BATAS_ULANG_BANYAK = 20;
const BATAS_KARAKTER = 1000;
const BATAS_LANGKAH = 200_000;

/** What has no width, or repeats an earlier text: whether it can be passed is not known. */
const BUNTU: Potongan = { awal: new Map(), akhir: new Map(), kosong: 0 };
const HAMPA: Potongan = { ...BUNTU, kosong: 1 };

/** The pattern is too large to be judged. */
class TerlaluBesar extends Error {}

export function apakahEksponensial(pola: string, bendera = ""): boolean {
  try {
    return adaRisiko(pindaiPola(pola, bendera) ?? [], false);
  } catch (galat) {
    if (galat instanceof TerlaluBesar) return false;
    throw galat;
  }
}

/** `dapatGagal`: what follows may still refuse the text. */
function adaRisiko(alternatif: Alternatif, dapatGagal: boolean): boolean {
  return alternatif.some((urutan) => {
    let sesudah = dapatGagal;
    return [...urutan].reverse().some((simpul) => {
      const gagal = sesudah;
      sesudah ||= !bolehKosong(simpul);
      return berisiko(simpul, gagal);
    });
  });
}

function berisiko(simpul: SimpulPola, dapatGagal: boolean): boolean {
  if (simpul.t === "grup") {
    // What has been seen ahead once is not looked at in another way.
    return adaRisiko(simpul.alt, dapatGagal && simpul.jenis !== "lihat");
  }
  if (simpul.t !== "ulang") return false;
  const banyak = simpul.max >= BATAS_ULANG_BANYAK && simpul.min !== simpul.max;
  return banyak && dapatGagal ? new Graf(simpul).bercabang() : berisiko(simpul.n, dapatGagal);
}

function bolehKosong(simpul: SimpulPola): boolean {
  if (simpul.t === "ulang") return simpul.min === 0 || bolehKosong(simpul.n);
  return (
    simpul.t === "grup" &&
    simpul.jenis !== "lihat" &&
    simpul.alt.some((urutan) => urutan.every(bolehKosong))
  );
}

class Graf {
  private readonly karakter: Himpunan[] = [];
  private readonly lanjutan: Cara[] = [];
  private langkah = 0;

  constructor(simpul: SimpulPola) {
    this.baca(simpul);
  }

  private baca(simpul: SimpulPola): Potongan {
    switch (simpul.t) {
      case "kar": {
        const nomor = this.karakter.length;
        if (nomor === BATAS_KARAKTER) throw new TerlaluBesar();
        this.karakter.push(simpul.m);
        this.lanjutan.push(new Map());
        const cara = new Map([[nomor, 1]]);
        return { awal: cara, akhir: cara, kosong: 0 };
      }
      case "grup": {
        if (simpul.jenis === "lihat") return BUNTU;
        const cabang = simpul.alt.map((urutan) => {
          return urutan.map((satu) => this.baca(satu)).reduce((a, b) => this.sambung(a, b), HAMPA);
        });
        return cabang.reduce((a, b) => ({
          awal: jumlah(a.awal, b.awal),
          akhir: jumlah(a.akhir, b.akhir),
          kosong: a.kosong + b.kosong,
        }));
      }
      case "ulang":
        return this.ulang(simpul);
      default:
        return BUNTU;
    }
  }

  private ulang({ n, min, max }: Extract<SimpulPola, { t: "ulang" }>): Potongan {
    const tanpaAkhir = max >= BATAS_ULANG_BANYAK && min !== max;
    let hasil = HAMPA;
    for (let i = tanpaAkhir ? 1 : 0; i < min; i++) hasil = this.sambung(hasil, this.baca(n));
    if (tanpaAkhir) {
      const isi = this.baca(n);
      this.hubungkan(isi.akhir, isi.awal);
      return this.sambung(hasil, min === 0 ? { ...isi, kosong: 1 } : isi);
    }
    // `a{1,3}` is `a(a(a)?)?`.
    let pilihan = HAMPA;
    for (let i = min; i < max; i++) {
      pilihan = { ...this.sambung(this.baca(n), pilihan), kosong: 1 };
    }
    return this.sambung(hasil, pilihan);
  }

  private sambung(a: Potongan, b: Potongan): Potongan {
    this.hubungkan(a.akhir, b.awal);
    return {
      awal: jumlah(a.awal, b.awal, a.kosong),
      akhir: jumlah(b.akhir, a.akhir, b.kosong),
      kosong: a.kosong * b.kosong,
    };
  }

  private hubungkan(dari: Cara, ke: Cara): void {
    for (const [a, caraA] of dari) {
      const lanjutan = this.lanjutan[a];
      for (const [b, caraB] of ke) {
        this.maju();
        lanjutan.set(b, Math.min(2, (lanjutan.get(b) ?? 0) + caraA * caraB));
      }
    }
  }

  private maju(): void {
    if (++this.langkah > BATAS_LANGKAH) throw new TerlaluBesar();
  }

  /** Whether some text leads from a character back to itself in two ways. */
  bercabang(): boolean {
    const putaran = this.putaran();
    /** Those from which the way leads back. */
    const lanjut = (a: number): [number, number][] =>
      [...this.lanjutan[a]].filter(([b]) => putaran[a] === putaran[b]);
    const dilihat = new Set<number>();
    const antrean: [number, number][] = [];
    const tambah = (a: number, b: number): void => {
      const kunci = Math.min(a, b) * BATAS_KARAKTER + Math.max(a, b);
      if (dilihat.has(kunci)) return;
      dilihat.add(kunci);
      antrean.push([a, b]);
    };
    const sama = (a: number, b: number): boolean => {
      this.maju();
      return apakahBeririsan(this.karakter[a], this.karakter[b]);
    };
    for (let i = 0; i < this.karakter.length; i++) {
      const berikut = lanjut(i);
      if (berikut.some(([, cara]) => cara > 1)) return true;
      for (const [a] of berikut) {
        for (const [b] of berikut) if (a < b && sama(a, b)) tambah(a, b);
      }
    }
    for (const [a, b] of antrean) {
      for (const [c] of lanjut(a)) {
        for (const [d] of lanjut(b)) {
          if (!sama(c, d)) continue;
          if (c === d) return true;
          tambah(c, d);
        }
      }
    }
    return false;
  }

  /** For each character a number that those share which lead to each other; its own when it leads to none. */
  private putaran(): number[] {
    const nomor = this.karakter.map(() => -1);
    const terendah: number[] = [];
    const hasil = this.karakter.map((_, i) => i);
    const tumpukan: number[] = [];
    const bertumpuk = new Set<number>();
    let urutan = 0;
    const kunjungi = (i: number): void => {
      nomor[i] = terendah[i] = urutan++;
      tumpukan.push(i);
      bertumpuk.add(i);
      for (const j of this.lanjutan[i].keys()) {
        if (nomor[j] === -1) kunjungi(j);
        if (bertumpuk.has(j)) terendah[i] = Math.min(terendah[i], terendah[j]);
      }
      if (terendah[i] !== nomor[i]) return;
      for (const j of tumpukan.splice(tumpukan.indexOf(i))) {
        bertumpuk.delete(j);
        hasil[j] = i;
      }
    };
    for (let i = 0; i < this.karakter.length; i++) if (nomor[i] === -1) kunjungi(i);
    return hasil;
  }
}

/** The ways of both; those of the second count several times. */
function jumlah(a: Cara, b: Cara, kali = 1): Cara {
  if (kali === 0 || b.size === 0) return a;
  const hasil = new Map(a);
  for (const [i, cara] of b) hasil.set(i, Math.min(2, (hasil.get(i) ?? 0) + cara * kali));
  return hasil;
}
