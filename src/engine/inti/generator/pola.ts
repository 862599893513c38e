// Destructuring patterns and parameter lists.

import type {
  DaftarParameter,
  Ekspresi,
  Pola,
  PolaLarik,
  PolaObjek,
  Posisi,
  TargetPola,
} from "../simpul.ts";
import { generateAnggota } from "./anggota.ts";
import { tulisBagian, tulisNilai } from "./baris.ts";
import type { Penulis } from "./penulis.ts";

/** A name that may stand as a JavaScript property key without quotes. */
const KUNCI_POLOS = /^[A-Za-z_$][A-Za-z0-9_$]*$/;

export function generatePola(g: Penulis, pola: Pola, dalamParameter = false): string {
  return pola.tipe === "PolaLarik"
    ? polaLarik(g, pola, dalamParameter)
    : polaObjek(g, pola, dalamParameter);
}

/** What an assignment writes to. */
export function generateTarget(g: Penulis, target: TargetPola, dalamParameter = false): string {
  switch (target.tipe) {
    case "PolaNama":
      return target.nama;
    case "PolaLarik":
    case "PolaObjek":
      return generatePola(g, target, dalamParameter);
    case "AksesAnggota":
      return generateAnggota(g, target, "tulis");
    default:
      return g.generateEkspresi(target);
  }
}

export function generateParameter(g: Penulis, fungsi: DaftarParameter & Posisi): string {
  const { parameter, nilaiAwal, sisaParameter, polaParameter, baris } = fungsi;
  let kode = "";
  for (let i = 0; i < parameter.length; i++) {
    const pola = polaParameter?.[i];
    const awal = nilaiAwal?.[i];
    if (i > 0) kode += ", ";
    if (sisaParameter && i === parameter.length - 1) kode += "...";
    kode += pola ? generatePola(g, pola, true) : parameter[i];
    if (awal) kode += ` = ${generateDefault(g, awal, baris)}`;
  }
  return kode;
}

/** The key of a property or class member as it stands in the source, quoted where it must be. */
export function kunciPolos(jenis: string, kunci: string): string {
  return jenis !== "teks" && jenis !== "angka" && KUNCI_POLOS.test(kunci)
    ? kunci
    : JSON.stringify(kunci);
}

function polaLarik(
  g: Penulis,
  { elemen, sisa, baris }: PolaLarik,
  dalamParameter: boolean,
): string {
  let kode = "";
  for (let i = 0; i < elemen.length; i++) {
    const bagian = elemen[i];
    if (i > 0) kode += ", ";
    if (!bagian) continue;
    kode += generateTarget(g, bagian.target, dalamParameter);
    if (bagian.nilaiAwal) kode += ` = ${nilaiPola(g, bagian.nilaiAwal, baris, dalamParameter)}`;
  }
  if (sisa) {
    if (elemen.length > 0) kode += ", ";
    kode += `...${generateTarget(g, sisa, dalamParameter)}`;
  } else if (elemen.length > 0 && elemen.at(-1) === null) {
    kode += ",";
  }
  return `[${kode}]`;
}

function polaObjek(
  g: Penulis,
  { properti, sisa, baris }: PolaObjek,
  dalamParameter: boolean,
): string {
  let kode = "";
  for (const bagian of properti) {
    let target = generateTarget(g, bagian.target, dalamParameter);
    // A shorthand whose variable has another name in JavaScript still reads the written key.
    const singkat = bagian.jenis === "singkat" && target === bagian.kunci;
    if (bagian.nilaiAwal) target += ` = ${nilaiPola(g, bagian.nilaiAwal, baris, dalamParameter)}`;
    if (kode) kode += ", ";
    if (bagian.jenis === "terhitung") {
      kode += `[${nilaiPola(g, bagian.kunci, baris, dalamParameter)}]: ${target}`;
    } else {
      kode += singkat ? target : `${kunciPolos(bagian.jenis, bagian.kunci)}: ${target}`;
    }
  }
  if (sisa) kode += `${kode && ", "}...${generateTarget(g, sisa, dalamParameter)}`;
  return kode ? `{ ${kode} }` : "{}";
}

/** A default value begins a line of its own unless it stands on the pattern's line `baris`. */
function nilaiPola(g: Penulis, node: Ekspresi, baris: number, dalamParameter: boolean): string {
  return dalamParameter ? generateDefault(g, node, baris) : tulisBagian(g, node, baris);
}

/**
 * A parameter's default cannot see the temporaries that the function's body declares, so one that
 * needs any gets them from a function of its own.
 */
function generateDefault(g: Penulis, node: Ekspresi, baris?: number): string {
  const { kode, nama } = g.kerangkaDenganDaftar(() => tulisNilai(g, node, baris));
  return nama ? `(() => { let ${nama}; return ${kode}; })()` : kode;
}
