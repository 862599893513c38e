// Functions in all their forms, object literals and classes.

import type {
  AnggotaKelas,
  DeklarasiFungsi,
  DeklarasiKelas,
  FungsiEkspresi,
  KelasEkspresi,
  KunciAnggota,
  Objek,
  Properti,
  PropertiMetode,
} from "../simpul.ts";
import { apakahBerawalKurawal } from "./awal.ts";
import { barisAwal, tulisBagian } from "./baris.ts";
import { basisAnggota } from "./kurung.ts";
import { KesalahanGenerator, type Penulis } from "./penulis.ts";
import { generateParameter, kunciPolos } from "./pola.ts";

/** `nama` is empty for a function expression. */
export function generateFungsi(
  g: Penulis,
  node: DeklarasiFungsi | FungsiEkspresi,
  nama: string,
): string {
  const kata = `${node.asinkron ? "async " : ""}function${node.pembangkit ? "*" : ""}`;
  return `${kata} ${nama}(${generateParameter(g, node)}) ${g.generateBadanFungsi(node.badan)}`;
}

/**
 * Keeps the short form `(x) => value` where it can. An expression body arrives as a list whose
 * first statement is a `Kembalikan`; without a value there, the function gets an ordinary block.
 */
export function generateFungsiPanah(g: Penulis, node: FungsiEkspresi): string {
  const awal = `${node.asinkron ? "async " : ""}(${generateParameter(g, node)}) => `;
  const [pertama] = node.badan;
  const nilai = node.badanEkspresi && pertama?.tipe === "Kembalikan" ? pertama.nilai : null;
  if (!nilai) return awal + g.generateBadanFungsi(node.badan);
  // The expression gets a frame of its own, so that the temporaries it uses belong to this
  // function and not to the one around it.
  const { kode, nama } = g.kerangkaDenganDaftar(() => g.generateEkspresi(nilai));
  const pindah = g.awalBagian(barisAwal(nilai), node.baris);
  if (nama) {
    const dalam = g.indentasiBadan();
    // A short body has no room for a declaration, so temporaries force a block with `let` and
    // `return`. The line start stands before `return`, because JavaScript would end the statement
    // at a break after it; it also replaces the plain line break.
    return `${awal}{\n${dalam}let ${nama};${pindah || "\n"}${dalam}return ${kode};\n${g.indentasi()}}`;
  }
  // `(x) => { a: 1 }` would be a block with a label and return undefined, so the result is `(x) =>
  // ({ a: 1 })`. A line break after the arrow is allowed.
  return awal + pindah + (apakahBerawalKurawal(g, nilai) ? `(${kode})` : kode);
}

export function generateObjek(g: Penulis, { properti, baris }: Objek): string {
  let kode = "";
  let sebelum = baris;
  for (const bagian of properti) {
    // The comma stays at the end of the old line and the line start comes after it. Each property
    // is measured against the one before, the first against the line of the literal.
    kode += (kode && ", ") + g.awalBagian(bagian.baris, sebelum) + generateProperti(g, bagian);
    sebelum = bagian.baris;
  }
  return kode ? `{ ${kode} }` : "{}";
}

/** The text begins at the word "class"; members stand one level deeper than the current one. */
export function generateKelas(g: Penulis, node: DeklarasiKelas | KelasEkspresi): string {
  let kode = "class";
  if (node.nama) kode += ` ${node.nama}`;
  // `extends` accepts no bare operator expression, so the superclass is written like the receiver
  // of a member access.
  if (node.turunan) kode += ` extends ${basisAnggota(g, node.turunan)}`;
  if (node.anggota.length === 0) return `${kode} {}`;
  kode += " {\n";
  // Raised before the first member and lowered before the closing brace, since the start of a line
  // is made at the current level.
  g.levelIndentasi++;
  for (const anggota of node.anggota) {
    kode += `${g.awalBaris(anggota.baris)}${generateAnggotaKelas(g, anggota)}\n`;
  }
  g.levelIndentasi--;
  return `${kode}${g.awalBaris(node.akhirBaris)}}`;
}

function generateAnggotaKelas(g: Penulis, anggota: AnggotaKelas): string {
  switch (anggota.jenis) {
    case "blokStatis":
      return `static ${g.generateBadanFungsi(anggota.badan)}`;
    case "konstruktor":
      return `constructor${parameterDanBadan(g, anggota.nilai)}`;
    case "field": {
      const kunci = (anggota.statis ? "static " : "") + generateKunci(g, anggota);
      // The semicolon is needed even without a value: a field followed by a member that begins
      // with `[` or `*` would otherwise run on into it.
      return anggota.nilai ? `${kunci} = ${g.generateEkspresi(anggota.nilai)};` : `${kunci};`;
    }
    case "galat":
      throw new KesalahanGenerator(anggota.pesan);
    default:
      // `static` has to come before `get`, `set`, `async` and `*`, which `generateAnggotaFungsi`
      // puts in front of the key.
      return (anggota.statis ? "static " : "") + generateAnggotaFungsi(g, anggota);
  }
}

function generateProperti(g: Penulis, properti: Properti): string {
  switch (properti.jenis) {
    case "sebar":
      return `...${g.generateEkspresi(properti.nilai)}`;
    case "metode":
    case "ambil":
    case "atur":
      return generateAnggotaFungsi(g, properti);
    case "terhitung": {
      // Written before the key although it follows it in the text, so whatever the two record on
      // `g` is recorded in that order.
      const nilai = g.generateEkspresi(properti.nilai);
      return `[${g.generateEkspresi(properti.kunci)}]: ${nilai}`;
    }
    default: {
      const { jenis, kunci, nilai, baris } = properti;
      return `${kunciPolos(jenis, kunci)}: ${tulisBagian(g, nilai, baris)}`;
    }
  }
}

/** A method, getter or setter of an object literal or class. */
function generateAnggotaFungsi(
  g: Penulis,
  anggota: KunciAnggota & Pick<PropertiMetode, "jenis" | "nilai">,
): string {
  // An accessor takes neither `async` nor `*` in JavaScript, so those flags are read for methods
  // only; one with both becomes `async *nama() …`.
  const { jenis, nilai } = anggota;
  let kata = "";
  if (jenis === "ambil") kata = "get ";
  else if (jenis === "atur") kata = "set ";
  else kata = (nilai.asinkron ? "async " : "") + (nilai.pembangkit ? "*" : "");
  return kata + generateKunci(g, anggota) + parameterDanBadan(g, nilai);
}

/**
 * Leaves out the word `function`: only the method form may use `super` in its body.
 */
function parameterDanBadan(g: Penulis, fungsi: FungsiEkspresi): string {
  return `(${generateParameter(g, fungsi)}) ${g.generateBadanFungsi(fungsi.badan)}`;
}

function generateKunci(g: Penulis, anggota: KunciAnggota): string {
  if (anggota.jenisKunci === "terhitung") return `[${g.generateEkspresi(anggota.kunci)}]`;
  // A private name goes in unchanged, since JavaScript has no quoted or computed form of it.
  if (anggota.jenisKunci === "privat") return anggota.kunci;
  return kunciPolos(anggota.jenisKunci, anggota.kunci);
}
