/** What the editor shows about the word under the pointer. */
import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { KATA_KUNCI, KATA_KUNCI_KOSONG, KATA_KUNCI_LITERAL } from "../../bahasa/kata-kunci.ts";
import { ALIAS_ANGGOTA } from "../../bahasa/metode.ts";
import { OPERATOR_KATA } from "../../bahasa/operator.ts";
import type { JenisDeklarasi } from "../../inti/simbol.ts";
import type { Ekspresi } from "../../inti/simpul.ts";
import { apakahTitikAkses } from "../../inti/token.ts";
import * as anggotaKelas from "../anggota-kelas.ts";
import type { Dokumen } from "../dokumen.ts";
import { muatKomponenImpor } from "../komponen/panggilan.ts";
import { LEKSIKON } from "../leksikon.ts";
import { type InfoNama, type ModelDokumen, modelDari } from "../model.ts";
import { keModel, posisiSah, rentangLsp } from "../posisi-lsp.ts";
import type { Hover, PosisiLsp } from "../protokol.ts";
import type { OpsiProyek } from "../proyek.ts";
import { daftarEkspor, muatPustaka } from "../pustaka-navigasi.ts";
import {
  type ArgumenDitemukan,
  apakahNamaDalamGalat,
  argBernamaKomponenDi,
  imporPustakaDi,
  type KataDitemukan,
  kataDi,
  type NamaImporDitemukan,
} from "./cari-posisi.ts";
import { isiHover } from "./isi-hover.ts";

interface Uraian {
  kode: string;
  ket: string;
}

const SEBUTAN: Partial<Record<JenisDeklarasi | "label", string>> = {
  tetap: "konstanta (tidak dapat diubah)",
  ubah: "variabel",
  "penghitung-untuk": "penghitung perulangan `untuk`",
  parameter: "parameter fungsi",
  fungsi: "fungsi",
  komponen: "komponen `.kwg`",
};

const SEBUTAN_NILAI: Partial<Record<Ekspresi["tipe"], string>> = {
  Angka: "angka",
  AngkaBesar: "angka",
  LiteralRegex: "regex",
  String: "teks",
  TemplateLiteral: "teks",
  Boolean: "boolean",
  Array: "larik",
  Objek: "objek",
  HtmlTemplate: "html tepercaya",
  NilaiKosong: "nilai kosong",
};

export function hover(dokumen: Dokumen, posisi: PosisiLsp, opsi: OpsiProyek = {}): Hover | null {
  if (!posisiSah(posisi)) return null;
  const model = modelDari(dokumen);
  if (!model.siap) return null;
  const letak = keModel(posisi);
  const konteks = anggotaKelas.konteks(model, letak);
  if (konteks) {
    const { kode, ket } = anggotaKelas.hover(konteks);
    const { baris, kolom, nilai } = konteks.token;
    return isiHover(kode, ket, rentangLsp(baris, kolom, nilai.length));
  }
  const impor = imporPustakaDi(model, posisi);
  if (impor) return hoverImpor(dokumen, impor, opsi);
  const kata = kataDi(model, letak);
  const uraian = kata && uraikanKata(dokumen, model, kata, opsi);
  return (
    uraian &&
    isiHover(uraian.kode, uraian.ket, rentangLsp(kata.baris, kata.kolom, kata.kata.length))
  );
}

function hoverImpor(
  dokumen: Dokumen,
  { impor, nama, sisi }: NamaImporDitemukan,
  opsi: OpsiProyek,
): Hover {
  const { ekspor, lokal, kolomEkspor, kolomLokal } = nama;
  const [tampil, kolom] = sisi === "ekspor" ? [ekspor, kolomEkspor] : [lokal, kolomLokal];
  const pustaka = muatPustaka(dokumen, impor.path, opsi);
  const entri = pustaka && daftarEkspor(pustaka.teks).find((satu) => satu.nama === ekspor);
  const alias = ekspor === lokal ? "" : ` (diekspor sebagai \`${ekspor}\`)`;
  const hilang = entri ? "" : " Berkas pustaka atau ekspor ini tidak ditemukan.";
  return isiHover(
    entri?.tandaTangan ?? tampil,
    `Diimpor dari pustaka \`${impor.path}\`${alias}.${hilang}`,
    rentangLsp(nama.baris, kolom + 1, tampil.length),
  );
}

function uraikanKata(
  dokumen: Dokumen,
  model: ModelDokumen,
  ditemukan: KataDitemukan,
  opsi: OpsiProyek,
): Uraian | null {
  const { kata, baris, kolom } = ditemukan;
  const entri = model.entriMulai(baris, kolom);
  const dikenal = entri?.nama === kata ? entri : null;
  // Import lines have names, but no tokens.
  if (dikenal?.info) return uraikanDeklarasi(dokumen, dikenal.info, opsi);
  const token = model.tokenMulai(baris, kolom);
  if (token?.nilai !== kata) return null;
  switch (token.tipe) {
    case "KATA_KUNCI":
      return { kode: kata, ket: `Kata kunci Kawung${padanan(KATA_KUNCI.get(kata))}` };
    case "BOOLEAN":
      return { kode: kata, ket: `Nilai bawaan${padanan(KATA_KUNCI_LITERAL.get(kata))}` };
    case "LITERAL_KOSONG":
      return { kode: kata, ket: `Nilai bawaan${padanan(KATA_KUNCI_KOSONG.get(kata))}` };
    case "OPERATOR_KATA":
      return { kode: kata, ket: `Operator kata${padanan(OPERATOR_KATA.get(kata))}` };
    case "IDENTIFIER":
      break;
    default:
      return null;
  }
  if (dikenal) return uraikanBawaan(kata);
  const indeks = model.indeksTokenMulai(token);
  const sebelum = model.semuaToken[indeks - 1];
  if (sebelum && apakahTitikAkses(sebelum.tipe)) return uraikanAnggota(model, indeks, kata);
  const argumen = argBernamaKomponenDi(model, ditemukan);
  if (argumen) return uraikanArgumen(dokumen, argumen, opsi);
  const info = apakahNamaDalamGalat(model, ditemukan) && model.cariNama(kata, token);
  if (info) return uraikanDeklarasi(dokumen, info, opsi);
  return model.adalahKunci(indeks) ? null : uraikanBawaan(kata);
}

function padanan(js: string | undefined): string {
  return ` (padanan JavaScript: \`${js}\`).`;
}

/** The token at the index follows a member dot. */
function uraikanAnggota(model: ModelDokumen, indeks: number, kata: string): Uraian | null {
  const objek = model.semuaToken[indeks - 2];
  if (objek?.tipe === "IDENTIFIER" && !model.cariNama(objek.nilai, objek)) {
    const js = OBJEK_BAWAAN.get(objek.nilai)?.get(kata);
    if (js !== undefined) {
      return { kode: `${objek.nilai}.${kata}`, ket: `Anggota objek bawaan${padanan(js)}` };
    }
  }
  const js = ALIAS_ANGGOTA.get(kata);
  if (js === undefined) return null;
  return {
    kode: `.${kata}`,
    ket: `Nama Indonesia untuk \`${js}\`. Bila objeknya punya anggota bernama sama, anggota itu yang dipakai.`,
  };
}

function uraikanArgumen(
  dokumen: Dokumen,
  { arg: { nama }, info }: ArgumenDitemukan,
  opsi: OpsiProyek,
): Uraian {
  const komponen = `komponen \`${info.nama}\``;
  if (nama === "slot") {
    return {
      kode: nama,
      ket: `Argumen khusus: HTML yang disisipkan di \`<slot />\` ${komponen}.`,
    };
  }
  const def = muatKomponenImpor(dokumen, info.nama, opsi)?.def;
  if (!def) {
    return {
      kode: `(argumen) ${nama}`,
      ket: `Argumen bernama untuk ${komponen} (berkas komponennya tidak dapat dibaca, jadi parameternya tidak diketahui).`,
    };
  }
  const tandaTangan = `\`komponen ${def.nama}(${def.parameter.join(", ")})\``;
  return def.parameter.includes(nama)
    ? { kode: `(parameter) ${nama}`, ket: `Parameter ${komponen}: ${tandaTangan}.` }
    : {
        kode: `(argumen) ${nama}`,
        ket: `Bukan parameter ${komponen} (${tandaTangan}): argumen ini diabaikan saat render.`,
      };
}

function uraikanBawaan(kata: string): Uraian | null {
  if (OBJEK_BAWAAN.has(kata)) {
    const anggota = LEKSIKON.anggotaBawaan[kata].map((nama) => `\`${nama}\``).join(", ");
    return { kode: kata, ket: `Objek bawaan Kawung. Anggota: ${anggota}.` };
  }
  if (!LEKSIKON.globalHost.includes(kata)) return null;
  const jenis = LEKSIKON.fungsiGlobal.includes(kata) ? "Fungsi" : "Variabel";
  return { kode: kata, ket: `${jenis} global dari host (server/dev server).` };
}

function uraikanDeklarasi(dokumen: Dokumen, info: InfoNama, opsi: OpsiProyek): Uraian {
  const sebutan = [
    SEBUTAN[info.jenis],
    "nodeNilai" in info && info.nodeNilai ? sebutanNilai(info.nodeNilai) : undefined,
    "rusak" in info && info.rusak ? "deklarasinya belum utuh" : undefined,
  ];
  const bagian = [
    sebutan.filter((satu) => satu !== undefined).join(" · "),
    info.namaBaris ? `Dideklarasikan di baris ${info.namaBaris}.` : "",
    info.jenis === "komponen" ? deklarasiKomponen(dokumen, info.nama, opsi) : "",
  ];
  return { kode: kodeDeklarasi(info), ket: bagian.filter((satu) => satu !== "").join("\n\n") };
}

function sebutanNilai(nilai: Ekspresi): string | undefined {
  if (nilai.tipe !== "FungsiEkspresi") {
    const sebutan = SEBUTAN_NILAI[nilai.tipe];
    return sebutan && `diisi ${sebutan}`;
  }
  return nilai.asinkron ? "diisi fungsi asinkron" : "diisi fungsi";
}

function deklarasiKomponen(dokumen: Dokumen, nama: string, opsi: OpsiProyek): string {
  const def = muatKomponenImpor(dokumen, nama, opsi)?.def;
  return def ? `Deklarasi: \`komponen ${def.nama}(${def.parameter.join(", ")})\`.` : "";
}

function kodeDeklarasi(info: InfoNama): string {
  const { nama } = info;
  switch (info.jenis) {
    case "tetap":
      return `tetap ${nama}`;
    case "ubah":
    case "penghitung-untuk":
      return `ubah ${nama}`;
    case "parameter":
      return `(parameter) ${nama}`;
    case "fungsi": {
      const parameter = (info.parameter ?? []).join(", ");
      return `${info.asinkron ? "asinkron " : ""}fungsi ${nama}(${parameter})`;
    }
    case "komponen":
      return `pakai ${nama} dari "${info.path ?? "?"}"`;
    case "kelas":
      return `kelas ${nama}`;
    default:
      return nama;
  }
}
