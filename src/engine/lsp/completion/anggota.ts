/** What completion offers inside class bodies. */
import type { AnggotaKelas, Posisi } from "../../inti/simpul.ts";
import { telusuri } from "../../inti/telusur.ts";
import { type KelasDokumen, keluarga, rantaiKelas, semuaKelas } from "../anggota-kelas.ts";
import type { ModelDokumen } from "../model.ts";
import { type ItemDalam, JENIS } from "./item.ts";

const KATA_ANGGOTA: readonly ItemDalam[] = [
  kata("statis", "anggota milik kelas (static)", "01"),
  kata("ambil", "getter", "02"),
  kata("atur", "setter", "03"),
  kata("asinkron", "metode asinkron", "04"),
  kata("pembangkit", "metode pembangkit (generator)", "05"),
  potongan("statis-blok", "blok inisialisasi statis", "16", "statis {\n\t$0\n}"),
  potongan("ambil-nama", "getter", "17", "ambil ${1:nama}() {\n\tkembalikan $0;\n}"),
  potongan("atur-nama", "setter", "18", "atur ${1:nama}(${2:nilai}) {\n\t$0\n}"),
  potongan("metode", "metode", "19", "${1:nama}(${2}) {\n\t$0\n}"),
  potongan("field", "field", "19", "${1:nama} = ${2:nilai};"),
];
const KATA_KONSTRUKTOR = kata("konstruktor", "konstruktor kelas", "00");
const KONSTRUKTOR = potongan(
  "konstruktor(...)",
  "konstruktor",
  "10",
  "konstruktor(${1}) {\n\t$0\n}",
);
const KONSTRUKTOR_TURUNAN = potongan(
  "konstruktor(...)",
  "konstruktor dengan induk(...)",
  "10",
  "konstruktor(${1}) {\n\tinduk(${1});$0\n}",
);

/** Where a new member may begin. */
export function itemAnggotaBaru({ node }: KelasDokumen): ItemDalam[] {
  if (node.anggota.some(({ jenis }) => jenis === "konstruktor")) return [...KATA_ANGGOTA];
  return [KATA_KONSTRUKTOR, node.turunan ? KONSTRUKTOR_TURUNAN : KONSTRUKTOR, ...KATA_ANGGOTA];
}

/** After `ini.` or `induk.`; null for another receiver and outside of classes. */
export function itemSesudahTitik(
  model: ModelDokumen,
  posisi: Posisi,
  penerima: string,
): ItemDalam[] | null {
  const kelas = rantaiKelas(model, posisi)[0];
  if (!kelas || (penerima !== "ini" && penerima !== "induk")) return null;
  return itemKeluarga(model, kelas, penerima === "induk" ? 1 : 0);
}

/** Of an object that was made with a class of this text, or of the class itself; null for another name. */
export function itemKelas(model: ModelDokumen, nama: string, statis: boolean): ItemDalam[] | null {
  const kelas = semuaKelas(model).findLast(({ node }) => node.nama === nama);
  if (!kelas) return null;
  return itemKeluarga(model, kelas, 0).filter(
    ({ sortText }) => sortText.startsWith("1") === statis,
  );
}

/** The members of a class and of those it descends from, of which the nearest `sejak` are left out. */
function itemKeluarga(model: ModelDokumen, kelas: KelasDokumen, sejak: number): ItemDalam[] {
  const hasil = new Map<string, ItemDalam>();
  const catat = (item: ItemDalam | null): void => {
    const kunci = item && item.sortText[0] + item.label;
    if (item && kunci && !hasil.has(kunci)) hasil.set(kunci, item);
  };
  for (const [indeks, satu] of keluarga(model, kelas).entries()) {
    if (indeks < sejak) continue;
    for (const anggota of satu.node.anggota) catat(itemAnggota(anggota, satu, indeks));
    for (const nama of nilaiDiberi(satu)) {
      const detail = `field · ${satu.node.nama ?? ""}`;
      catat({ label: nama, kind: JENIS.properti, detail, sortText: `0${indeks}${nama}` });
    }
  }
  return [...hasil.values()];
}

/** `ini.saldo = saldo;`: most fields are only made where they get their value. */
function nilaiDiberi({ node }: KelasDokumen): string[] {
  const nama: string[] = [];
  telusuri(node, (simpul) => {
    if (simpul.tipe !== "Assignment" || !("target" in simpul)) return;
    const { target } = simpul;
    if (target.tipe !== "AksesAnggota" || target.properti.startsWith("#")) return;
    if (target.objek.tipe === "Identifier" && target.objek.nama === "ini")
      nama.push(target.properti);
  });
  return nama;
}

/** After "#"; null outside of classes. */
export function itemPrivat(model: ModelDokumen, posisi: Posisi): ItemDalam[] | null {
  const rantai = rantaiKelas(model, posisi);
  if (rantai.length === 0) return null;
  const hasil = new Map<string, ItemDalam>();
  for (const [indeks, { node }] of rantai.entries()) {
    for (const anggota of node.anggota) {
      if (!("jenisKunci" in anggota) || anggota.jenisKunci !== "privat") continue;
      const { kunci } = anggota;
      if (kunci === undefined || hasil.has(kunci)) continue;
      const label = kunci.slice(1);
      hasil.set(kunci, {
        label,
        kind: jenisItem(anggota),
        detail: `${kunci} · privat ${anggota.jenis}`,
        sortText: indeks + label,
      });
    }
  }
  return [...hasil.values()];
}

function itemAnggota(
  anggota: AnggotaKelas,
  { node }: KelasDokumen,
  indeks: number,
): ItemDalam | null {
  if (!("jenisKunci" in anggota) || anggota.jenisKunci !== "nama") return null;
  const { jenis, kunci } = anggota;
  if (jenis === "konstruktor" || kunci === undefined) return null;
  const statis = "statis" in anggota && anggota.statis;
  const kelas = node.nama === null ? "" : ` · ${node.nama}`;
  return {
    label: kunci,
    kind: jenisItem(anggota),
    detail: `${statis ? "statis " : ""}${jenis}${kelas}${jenis === "galat" ? " (belum lengkap)" : ""}`,
    sortText: `${statis ? 1 : 0}${indeks}${kunci}`,
  };
}

function jenisItem(anggota: AnggotaKelas): number {
  const metode =
    anggota.jenis === "metode" || (anggota.jenis === "galat" && anggota.mungkinMetode === true);
  return metode ? JENIS.metode : JENIS.properti;
}

function kata(label: string, detail: string, urut: string): ItemDalam {
  return { label, kind: JENIS.kataKunci, detail, sortText: urut + label };
}

function potongan(label: string, detail: string, urut: string, insertSnippet: string): ItemDalam {
  return { label, kind: JENIS.snippet, detail, sortText: urut + label, insertSnippet };
}
