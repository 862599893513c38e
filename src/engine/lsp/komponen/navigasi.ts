/** Hover, navigation, symbols and colours of component files. */
import { cariTitikSisip } from "../../komponen/parser.ts";
import type { Dokumen } from "../dokumen.ts";
import { GalatNavigasi } from "../navigasi/galat.ts";
import { isiHover } from "../navigasi/isi-hover.ts";
import { posisiSah, rentangLsp } from "../posisi-lsp.ts";
import type {
  Hover,
  Lokasi,
  NamaTersiap,
  PosisiLsp,
  RentangLsp,
  SimbolDokumen,
  Sorotan,
} from "../protokol.ts";
import type { EntriToken } from "../token-semantik.ts";
import { type LokasiDeklarasi, lokasiDeklarasi } from "./panggilan.ts";

/** Lines and columns count from 0; a span lies on one line. */
interface Letak {
  baris: number;
  kolom: number;
  panjang: number;
}

type Titik =
  /** `kolomNama` is that of the name between the braces. */
  | (Letak & { jenis: "param"; nama: string; kolomNama: number })
  | (Letak & { jenis: "slot"; pertama: boolean });

type Temuan =
  | { jenis: "nama" | "param-dekl" | "param-pakai"; nama: string; letak: Letak }
  | { jenis: "slot"; pertama: boolean; letak: Letak };

const KATA_KOMPONEN = "komponen";
const JENIS_KELAS = 5;
const JENIS_VARIABEL = 13;

export class ModelKomponen {
  readonly teks: string;
  readonly baris: readonly string[];
  /** Null for a file without a header; nothing is then known of it. */
  readonly deklarasi: LokasiDeklarasi | null;
  /** In the order of the text. */
  readonly titik: readonly Titik[];

  constructor(teks: string) {
    this.teks = teks;
    this.baris = teks.split("\n");
    this.deklarasi = lokasiDeklarasi(teks);
    this.titik = this.deklarasi ? letakTitik(this.baris, this.deklarasi.baris + 1) : [];
  }

  get tandaTangan(): string {
    const { nama = "", parameter = [] } = this.deklarasi ?? {};
    return `komponen ${nama}(${parameter.map((satu) => satu.nama).join(", ")})`;
  }

  letakParameter(nama: string): Letak | null {
    const satu = this.deklarasi?.parameter.find((parameter) => parameter.nama === nama);
    if (!this.deklarasi || !satu) return null;
    return { baris: this.deklarasi.baris, kolom: satu.kolom, panjang: nama.length };
  }

  adalahParameter(nama: string): boolean {
    return this.letakParameter(nama) !== null;
  }

  /** Where the body uses a name. */
  pemakaian(nama: string): Letak[] {
    return this.titik.flatMap((titik) =>
      titik.jenis === "param" && titik.nama === nama ? [letakNama(titik)] : [],
    );
  }

  di({ line, character }: PosisiLsp): Temuan | null {
    const memuat = ({ baris, kolom, panjang }: Letak) =>
      baris === line && kolom <= character && character <= kolom + panjang;
    const { deklarasi } = this;
    if (!deklarasi) return null;
    if (line === deklarasi.baris) {
      const { nama, baris, kolomNama } = deklarasi;
      const letak = { baris, kolom: kolomNama, panjang: nama.length };
      if (memuat(letak)) return { jenis: "nama", nama, letak };
      for (const parameter of deklarasi.parameter) {
        const { nama, kolom } = parameter;
        const letak = { baris, kolom, panjang: nama.length };
        if (memuat(letak)) return { jenis: "param-dekl", nama, letak };
      }
      return null;
    }
    for (const titik of this.titik) {
      const letak = titik.jenis === "param" ? letakNama(titik) : titik;
      if (!memuat(letak)) continue;
      return titik.jenis === "param"
        ? { jenis: "param-pakai", nama: titik.nama, letak }
        : { jenis: "slot", pertama: titik.pertama, letak };
    }
    return null;
  }
}

const MODEL = new WeakMap<Dokumen, ModelKomponen>();

export function modelKomponen(dokumen: Dokumen): ModelKomponen {
  const lama = MODEL.get(dokumen);
  if (lama?.teks === dokumen.teks) return lama;
  const baru = new ModelKomponen(dokumen.teks);
  MODEL.set(dokumen, baru);
  return baru;
}

export function hover(dokumen: Dokumen, posisi: PosisiLsp): Hover | null {
  const model = modelKomponen(dokumen);
  const temuan = cari(model, posisi);
  if (!temuan) return null;
  const [kode, keterangan] = uraianHover(model, temuan);
  return isiHover(kode, keterangan, rentang(temuan.letak));
}

export function definisi(dokumen: Dokumen, posisi: PosisiLsp): Lokasi | null {
  const model = modelKomponen(dokumen);
  const temuan = cari(model, posisi);
  if (!temuan || temuan.jenis === "slot") return null;
  const letak = temuan.jenis === "nama" ? temuan.letak : model.letakParameter(temuan.nama);
  return letak && { uri: dokumen.uri, range: rentang(letak) };
}

export function rujukan(
  dokumen: Dokumen,
  posisi: PosisiLsp,
  { termasukDeklarasi }: { termasukDeklarasi?: boolean } = {},
): Lokasi[] {
  const model = modelKomponen(dokumen);
  const nama = parameterDi(model, posisi);
  if (nama === null) return [];
  const deklarasi = termasukDeklarasi === false ? null : model.letakParameter(nama);
  return [...(deklarasi ? [deklarasi] : []), ...model.pemakaian(nama)].map((letak) => ({
    uri: dokumen.uri,
    range: rentang(letak),
  }));
}

export function highlight(dokumen: Dokumen, posisi: PosisiLsp): Sorotan[] {
  const model = modelKomponen(dokumen);
  const nama = parameterDi(model, posisi);
  if (nama === null) return [];
  const deklarasi = model.letakParameter(nama);
  const tulis: Sorotan[] = deklarasi ? [{ range: rentang(deklarasi), kind: 3 }] : [];
  return [
    ...tulis,
    ...model.pemakaian(nama).map((letak): Sorotan => ({ range: rentang(letak), kind: 2 })),
  ];
}

export function simbolDokumen(dokumen: Dokumen): SimbolDokumen[] {
  const { baris, deklarasi, tandaTangan } = modelKomponen(dokumen);
  if (!deklarasi) return [];
  const akhir = baris.length - 1;
  return [
    {
      name: deklarasi.nama,
      detail: tandaTangan,
      kind: JENIS_KELAS,
      range: {
        start: { line: deklarasi.baris, character: 0 },
        end: { line: akhir, character: baris[akhir].replace(/\r$/, "").length },
      },
      selectionRange: rentang({
        baris: deklarasi.baris,
        kolom: deklarasi.kolomNama,
        panjang: deklarasi.nama.length,
      }),
      children: deklarasi.parameter.map(({ nama, kolom }) => {
        const range = rentang({ baris: deklarasi.baris, kolom, panjang: nama.length });
        return {
          name: nama,
          detail: "parameter",
          kind: JENIS_VARIABEL,
          range,
          selectionRange: range,
          children: [],
        };
      }),
    },
  ];
}

/** Refuses every name: the scripts that call the component would keep the old one. */
export function siapkanRename(dokumen: Dokumen, posisi: PosisiLsp): NamaTersiap | null {
  const temuan = cari(modelKomponen(dokumen), posisi);
  if (!temuan || temuan.jenis === "slot") return null;
  const jenis = temuan.jenis === "nama" ? "komponen" : "parameter";
  throw new GalatNavigasi(
    `Mengganti nama ${jenis} "${temuan.nama}" akan memutus pemanggilan di berkas .indo (nama argumen bernama dan baris "pakai" tidak ikut berubah). Belum didukung: ubah manual di semua pemanggil.`,
  );
}

export function token(dokumen: Dokumen): EntriToken[] {
  const model = modelKomponen(dokumen);
  const { baris, deklarasi, titik } = model;
  if (!deklarasi) return [];
  const hasil: EntriToken[] = [];
  const tambah = (
    letak: Letak,
    teks: string,
    tipe: EntriToken["tipe"],
    modifier: EntriToken["modifier"] = [],
  ): void => {
    if (teks === "" || !baris[letak.baris]?.startsWith(teks, letak.kolom)) return;
    hasil.push({ baris: letak.baris, kolom: letak.kolom, panjang: teks.length, tipe, modifier });
  };
  const diKepala = (kolom: number) => ({ baris: deklarasi.baris, kolom, panjang: 0 });
  const kata = baris[deklarasi.baris].indexOf(KATA_KOMPONEN);
  if (kata >= 0 && kata < deklarasi.kolomNama) tambah(diKepala(kata), KATA_KOMPONEN, "keyword");
  tambah(diKepala(deklarasi.kolomNama), deklarasi.nama, "class", ["declaration"]);
  for (const { nama, kolom } of deklarasi.parameter) {
    tambah(diKepala(kolom), nama, "parameter", ["declaration"]);
  }
  for (const satu of titik) {
    if (satu.jenis === "param") {
      const tipe = model.adalahParameter(satu.nama) ? "parameter" : "variable";
      tambah(letakNama(satu), satu.nama, tipe);
    } else if (satu.pertama) {
      tambah({ ...satu, kolom: satu.kolom + 1 }, "slot", "keyword");
    }
  }
  return hasil;
}

/** The insertion points of the body, which begins at a line. One written across lines is left out. */
function letakTitik(baris: readonly string[], barisBadan: number): Titik[] {
  const badan = baris.slice(barisBadan).join("\n");
  const hasil: Titik[] = [];
  let nomor = barisBadan;
  let awal = 0;
  for (const titik of cariTitikSisip(badan)) {
    const { offset, panjang } = titik;
    while (offset > awal + baris[nomor].length) awal += baris[nomor++].length + 1;
    const kolom = offset - awal;
    if (kolom + panjang > baris[nomor].length) continue;
    const letak = { baris: nomor, kolom, panjang };
    if (titik.jenis === "slot") {
      hasil.push({ jenis: "slot", pertama: titik.pertama, ...letak });
    } else {
      const { nama } = titik;
      hasil.push({
        jenis: "param",
        nama,
        kolomNama: baris[nomor].indexOf(nama, kolom + 2),
        ...letak,
      });
    }
  }
  return hasil;
}

function letakNama({ baris, nama, kolomNama }: Titik & { jenis: "param" }): Letak {
  return { baris, kolom: kolomNama, panjang: nama.length };
}

function cari(model: ModelKomponen, posisi: PosisiLsp): Temuan | null {
  return posisiSah(posisi) ? model.di(posisi) : null;
}

function parameterDi(model: ModelKomponen, posisi: PosisiLsp): string | null {
  const temuan = cari(model, posisi);
  return temuan?.jenis === "param-dekl" || temuan?.jenis === "param-pakai" ? temuan.nama : null;
}

function uraianHover(model: ModelKomponen, temuan: Temuan): [kode: string, keterangan: string] {
  if (temuan.jenis === "slot") {
    return [
      "<slot />",
      temuan.pertama
        ? "Titik sisip untuk argumen bernama `slot` (HTML dari pemanggil). Hanya slot pertama yang berfungsi."
        : "Slot kedua dan seterusnya diperlakukan sebagai teks biasa: hanya satu slot yang didukung.",
    ];
  }
  const { tandaTangan } = model;
  const { nama } = temuan;
  if (temuan.jenis === "nama") {
    return [
      tandaTangan,
      "Komponen `.kwg`: dipakai dari `.indo` lewat `pakai ... dari` lalu pemanggilan bernama.",
    ];
  }
  if (!model.adalahParameter(nama)) {
    return [
      `{{ ${nama} }}`,
      `"${nama}" bukan parameter yang dideklarasikan (\`${tandaTangan}\`): runtime menolaknya saat render.`,
    ];
  }
  return [
    `(parameter) ${nama}`,
    `Parameter komponen \`${model.deklarasi?.nama}\`: \`${tandaTangan}\`.\n\nDipakai ${model.pemakaian(nama).length} kali di badan komponen ini.`,
  ];
}

function rentang({ baris, kolom, panjang }: Letak): RentangLsp {
  return rentangLsp(baris + 1, kolom + 1, panjang);
}
