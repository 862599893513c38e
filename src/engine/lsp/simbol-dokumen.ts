/** The outline of a script: imported components, classes, functions, variables and constants. */
import { rentangBlok } from "../inti/parser.ts";
import type {
  AnggotaKelas,
  Deklarasi,
  DeklarasiFungsi,
  DeklarasiKelas,
  DeklarasiPola,
  Ekspresi,
  Galat,
  Pernyataan,
  Pola,
  PolaNama,
  Posisi,
  TargetPola,
} from "../inti/simpul.ts";
import { type ImporPustaka, type LetakNamaImpor, petaNamaImpor } from "../komponen/pustaka.ts";
import type { Dokumen } from "./dokumen.ts";
import { modelDari } from "./model.ts";
import { rentangLsp } from "./posisi-lsp.ts";
import type { PosisiLsp, RentangLsp, SimbolDokumen } from "./protokol.ts";

/** The protocol's numbers. */
const JENIS = Object.freeze({
  kelas: 5,
  metode: 6,
  properti: 7,
  field: 8,
  konstruktor: 9,
  fungsi: 12,
  variabel: 13,
  konstanta: 14,
});

/**
 * A library import is parsed as the declaration that stands in for it, so the columns of its nodes are
 * not those of the text.
 */
interface LetakImpor {
  baris: number;
  range: RentangLsp;
  /** The local names, in their order. */
  nama: RentangLsp[];
}

export function simbolDokumen(dokumen: Dokumen): SimbolDokumen[] {
  const { siap, program, komponen, barisAsli } = modelDari(dokumen);
  if (!siap) return [];
  const penyusun = new PenyusunSimbol(
    dokumen.posisiDari(dokumen.teks.length),
    siap.daftarPustaka.map((satu) => letakImpor(dokumen, satu, petaNamaImpor(barisAsli, satu))),
  );
  const impor = komponen.map(({ nama, path, baris, kolom }): SimbolDokumen => {
    const line = baris - 1;
    return {
      name: nama,
      detail: `pakai "${path}"`,
      kind: JENIS.kelas,
      range: {
        start: { line, character: 0 },
        end: { line, character: dokumen.teksBaris(line).length },
      },
      selectionRange: rentangNama({ baris, kolom }, nama),
      children: [],
    };
  });
  return [...impor, ...penyusun.dariDaftar(program.badan)].sort(
    ({ range: { start: a } }, { range: { start: b } }) =>
      a.line - b.line || a.character - b.character,
  );
}

class PenyusunSimbol {
  /** Where a construct ends that was never closed. */
  private readonly akhirDokumen: PosisiLsp;
  /** First line of a library import → where it stands. */
  private readonly impor: ReadonlyMap<number, LetakImpor>;

  constructor(akhirDokumen: PosisiLsp, impor: readonly LetakImpor[]) {
    this.akhirDokumen = akhirDokumen;
    this.impor = new Map(impor.map((satu) => [satu.baris, satu]));
  }

  dariDaftar(daftar: readonly Pernyataan[]): SimbolDokumen[] {
    return daftar.flatMap((pernyataan) => this.dariPernyataan(pernyataan));
  }

  private dariPernyataan(pernyataan: Pernyataan): SimbolDokumen[] {
    switch (pernyataan.tipe) {
      case "DeklarasiKelas":
        return [this.kelas(pernyataan)];
      case "DeklarasiFungsi":
        return [this.fungsi(pernyataan)];
      case "Deklarasi":
        return [this.deklarasi(pernyataan)];
      case "DeklarasiPola":
        return this.deklarasiPola(pernyataan);
      case "Galat":
        return this.belumUtuh(pernyataan);
      default:
        return [];
    }
  }

  private kelas(node: DeklarasiKelas): SimbolDokumen {
    const { nama, turunan, anggota, baris, kolom, namaBaris = baris, namaKolom = kolom } = node;
    return {
      name: nama,
      detail: turunan?.tipe === "Identifier" ? `kelas turunan ${turunan.nama}` : "kelas",
      kind: JENIS.kelas,
      range: this.sampaiPenutup(node, rentangBlok(anggota)?.akhir),
      selectionRange: rentangNama({ baris: namaBaris, kolom: namaKolom }, nama),
      children: anggota.flatMap(simbolAnggota),
    };
  }

  private fungsi(node: DeklarasiFungsi): SimbolDokumen {
    const { nama, asinkron, parameter, badan, namaBaris, namaKolom } = node;
    return {
      name: nama,
      detail: `${asinkron ? "asinkron " : ""}fungsi(${parameter.join(", ")})`,
      kind: JENIS.fungsi,
      range: this.sampaiPenutup(node, rentangBlok(badan)?.akhir),
      selectionRange: rentangNama({ baris: namaBaris, kolom: namaKolom }, nama),
      children: this.dariDaftar(badan),
    };
  }

  private deklarasi(node: Deklarasi): SimbolDokumen {
    const { kind, nama, nilai, namaBaris, namaKolom } = node;
    const fungsi = nilai.tipe === "FungsiEkspresi" ? nilai : null;
    const kata = kataIkatan(kind);
    return {
      name: nama,
      detail: fungsi ? `${kata} · fungsi(${fungsi.parameter.join(", ")})` : kata,
      kind: fungsi ? JENIS.fungsi : jenisIkatan(kind),
      range: this.sampaiPenutup(node, akhirPernyataan(node)),
      selectionRange: rentangNama({ baris: namaBaris, kolom: namaKolom }, nama),
      children: this.dariDaftar(fungsi?.badan ?? []),
    };
  }

  private deklarasiPola(node: DeklarasiPola): SimbolDokumen[] {
    const impor = this.impor.get(node.baris);
    const range = impor?.range ?? this.sampaiPenutup(node, akhirPernyataan(node));
    return namaTerikat(node.pola).map((satu, i) => ({
      name: satu.nama,
      detail: `${kataIkatan(node.kind)} · destrukturisasi`,
      kind: jenisIkatan(node.kind),
      range,
      selectionRange: impor?.nama[i] ?? rentangNama(satu, satu.nama),
      children: [],
    }));
  }

  private belumUtuh(node: Galat): SimbolDokumen[] {
    const { deklarasi, barisAwal, kolomAwal, akhirBaris, akhirKolom } = node;
    if (!deklarasi) return [];
    const { nama, jenis } = deklarasi;
    return [
      {
        name: nama,
        detail: `${jenis} · belum utuh`,
        kind: jenis === "fungsi" ? JENIS.fungsi : jenisIkatan(jenis === "tetap" ? "const" : "let"),
        range: {
          start: keLsp({ baris: barisAwal, kolom: kolomAwal }),
          end:
            akhirBaris === null || akhirKolom === null
              ? this.akhirDokumen
              : keLsp({ baris: akhirBaris, kolom: akhirKolom }),
        },
        selectionRange: rentangNama(deklarasi, nama),
        children: [],
      },
    ];
  }

  /** From a construct's first token to just behind its closing token, which is one character long. */
  private sampaiPenutup(awal: Posisi, penutup: Posisi | null | undefined): RentangLsp {
    return { start: keLsp(awal), end: penutup ? sesudah(penutup) : this.akhirDokumen };
  }
}

function letakImpor(
  dokumen: Dokumen,
  { baris, barisAkhir }: ImporPustaka,
  nama: readonly LetakNamaImpor[],
): LetakImpor {
  const awal = dokumen.teksBaris(baris - 1);
  const start = { line: baris - 1, character: awal.length - awal.trimStart().length };
  const end = { line: barisAkhir - 1, character: dokumen.teksBaris(barisAkhir - 1).length };
  return {
    baris,
    range: { start, end },
    nama: nama.map((satu) =>
      rentangNama({ baris: satu.baris, kolom: satu.kolomLokal + 1 }, satu.lokal),
    ),
  };
}

function simbolAnggota(anggota: AnggotaKelas): SimbolDokumen[] {
  if (anggota.jenis === "blokStatis" || anggota.kunci === undefined) return [];
  const nama = namaAnggota(anggota.kunci);
  const { baris, kolom, kunciBaris = baris, kunciKolom = kolom } = anggota;
  const selectionRange = rentangNama({ baris: kunciBaris, kolom: kunciKolom }, nama);
  const fungsi = "nilai" in anggota && anggota.nilai?.tipe === "FungsiEkspresi" && anggota.nilai;
  const penutup =
    fungsi && anggota.jenis !== "field" ? rentangBlok(fungsi.badan)?.akhir : undefined;
  return [
    {
      name: nama,
      detail: detailAnggota(anggota),
      kind: jenisAnggota(anggota),
      range: { start: keLsp(anggota), end: penutup ? sesudah(penutup) : selectionRange.end },
      selectionRange,
      children: [],
    },
  ];
}

function namaAnggota(kunci: string | Ekspresi): string {
  return typeof kunci === "string" ? kunci : "[…]";
}

function detailAnggota(anggota: AnggotaKelas): string {
  if (anggota.jenis === "galat") return "belum lengkap";
  return "statis" in anggota && anggota.statis ? `statis ${anggota.jenis}` : anggota.jenis;
}

function jenisAnggota(anggota: AnggotaKelas): number {
  switch (anggota.jenis) {
    case "konstruktor":
      return JENIS.konstruktor;
    case "galat":
      return anggota.mungkinMetode ? JENIS.metode : JENIS.field;
    case "field":
      return JENIS.field;
    case "ambil":
    case "atur":
      return JENIS.properti;
    default:
      return JENIS.metode;
  }
}

/** The new names of a pattern, in the order of the text. */
function namaTerikat(pola: Pola): PolaNama[] {
  const target: (TargetPola | null)[] =
    pola.tipe === "PolaLarik"
      ? pola.elemen.map((elemen) => elemen?.target ?? null)
      : pola.properti.map((properti) => properti.target);
  return [...target, pola.sisa].flatMap((satu) => {
    if (satu?.tipe === "PolaNama") return [satu];
    return satu?.tipe === "PolaLarik" || satu?.tipe === "PolaObjek" ? namaTerikat(satu) : [];
  });
}

function kataIkatan(kind: Deklarasi["kind"]): "tetap" | "ubah" {
  return kind === "const" ? "tetap" : "ubah";
}

function jenisIkatan(kind: Deklarasi["kind"]): number {
  return kind === "const" ? JENIS.konstanta : JENIS.variabel;
}

function akhirPernyataan(node: Deklarasi | DeklarasiPola): Posisi {
  return { baris: node.akhirBaris, kolom: node.akhirKolom };
}

function rentangNama({ baris, kolom }: Posisi, nama: string): RentangLsp {
  return rentangLsp(baris, kolom, nama.length);
}

function sesudah({ baris, kolom }: Posisi): PosisiLsp {
  return { line: baris - 1, character: kolom };
}

function keLsp({ baris, kolom }: Posisi): PosisiLsp {
  return { line: baris - 1, character: kolom - 1 };
}
