/** Which scope a position lies in, and which names may be used there. */
import type { Scope } from "../../inti/simbol.ts";
import type { Posisi, RentangBlok } from "../../inti/simpul.ts";
import type { InfoNama } from "./kemunculan.ts";
import { banding } from "./posisi.ts";

interface Wilayah {
  scope: Scope;
  rentang: RentangBlok;
  /** The next larger range around this one. */
  luar: Wilayah | null;
  /** The innermost scope of those whose ranges hold this one, itself included. */
  terdalam: Scope;
}

/** Finds the innermost scope at a position. Ranges lie inside or beside each other, never across. */
export class IndeksLingkup {
  private readonly scopeGlobal: Scope;
  /** In the order of their starts, the larger first. */
  private readonly wilayah: Wilayah[];

  constructor(scopeGlobal: Scope, semuaScope: readonly Scope[]) {
    this.scopeGlobal = scopeGlobal;
    this.wilayah = semuaScope
      .flatMap((scope) => {
        const { rentang } = scope;
        return rentang ? [{ scope, rentang, luar: null, terdalam: scope }] : [];
      })
      .sort(
        ({ rentang: a }, { rentang: b }) =>
          banding(a.awal, b.awal) || bandingAkhir(b.akhir, a.akhir),
      );
    let luar: Wilayah | null = null;
    for (const satu of this.wilayah) {
      while (luar && !dalamRentang(luar.rentang, satu.rentang.akhir ?? UJUNG)) luar = luar.luar;
      satu.luar = luar;
      if (luar && kedalaman(luar.terdalam) >= kedalaman(satu.scope)) satu.terdalam = luar.terdalam;
      luar = satu;
    }
  }

  di(posisi: Posisi): Scope {
    let rendah = 0;
    let tinggi = this.wilayah.length;
    while (rendah < tinggi) {
      const tengah = (rendah + tinggi) >> 1;
      if (banding(this.wilayah[tengah].rentang.awal, posisi) < 0) rendah = tengah + 1;
      else tinggi = tengah;
    }
    let satu: Wilayah | null = this.wilayah[rendah - 1] ?? null;
    while (satu && !dalamRentang(satu.rentang, posisi)) satu = satu.luar;
    return satu?.terdalam ?? this.scopeGlobal;
  }
}

/** Behind every position of a text. */
const UJUNG: Posisi = { baris: Number.POSITIVE_INFINITY, kolom: 0 };

/**
 * Whether a declaration may be used at a position in its scope. Inside a function that stands in the
 * scope (`dalamFungsi`) it may as soon as its name is written above, since the body runs later.
 */
export function tampak(info: InfoNama, posisi: Posisi, dalamFungsi: boolean): boolean {
  const { jenis, namaBaris, namaKolom } = info;
  if (jenis === "fungsi" || jenis === "parameter" || jenis === "komponen") return true;
  const nama = { baris: namaBaris ?? 0, kolom: namaKolom ?? 0 };
  if (banding(nama, posisi) >= 0) return false;
  if (dalamFungsi || jenis === "label") return true;
  if (info.tidakPernahBerlaku) return false;
  return !info.mulaiBerlaku || banding(posisi, info.mulaiBerlaku) >= 0;
}

/** The start does not belong to a range, the end does. No range holds everything. */
export function dalamRentang(rentang: RentangBlok | undefined, posisi: Posisi): boolean {
  if (!rentang) return true;
  if (banding(posisi, rentang.awal) <= 0) return false;
  return rentang.akhir === null || banding(posisi, rentang.akhir) <= 0;
}

/** How many scopes enclose a scope. */
export function kedalaman(scope: Scope): number {
  let jumlah = 0;
  for (let induk = scope.induk; induk; induk = induk.induk) jumlah++;
  return jumlah;
}

/** An open end comes last. */
function bandingAkhir(a: Posisi | null, b: Posisi | null): number {
  if (a === null || b === null) return Number(a === null) - Number(b === null);
  return banding(a, b);
}
