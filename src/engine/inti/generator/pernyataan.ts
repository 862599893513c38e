/*
 * Turns one statement node of the tree into JavaScript text. `tulisPernyataan` puts the
 * indentation and, when asked for, the line marker in front, and `isiPernyataan` picks the text by
 * `tipe`, handing longer forms to a function of their own. Nested blocks and expressions go back
 * through the shared writer `g`, which holds the indentation level, the temporaries and the count
 * of `in` operators. Text is therefore produced with side effects on `g`: a level that is raised
 * must be lowered again, and each part should be generated once.
 */
import { penanda } from "../peta-baris.ts";
import type {
  Coba,
  Ekspresi,
  Jika,
  LangkahUntuk,
  Pernyataan,
  Pilih,
  Untuk,
  UntukDalam,
  UntukDari,
} from "../simpul.ts";
import { amankanAwalPernyataan } from "./awal.ts";
import { tulisBagian, tulisNilai } from "./baris.ts";
import { generateFungsi, generateKelas } from "./fungsi.ts";
import { namaTarget } from "./nama.ts";
import { KesalahanGenerator, type Penulis } from "./penulis.ts";
import { generatePola, generateTarget } from "./pola.ts";

/** `a ||= b` and the like stop the whole script in browsers from before 2021. */
const PENUGASAN_LOGIS: ReadonlySet<string> = new Set(["||=", "&&=", "??="]);
/** It can be written twice. */
const TARGET_POLOS = /^[\w$.]+$/;

/** A statement at the current indentation, marked with the Kawung line that it begins on. */
export function tulisPernyataan(g: Penulis, node: Pernyataan): string {
  // Where a node carries a `barisAwal`, that line wins over `baris`, because the marker has to
  // name the line on which the statement's text begins.
  const baris = "barisAwal" in node ? node.barisAwal : node.baris;
  return g.awalBaris(baris) + isiPernyataan(g, node);
}

/** The statement's text without the indentation of its first line. */
function isiPernyataan(g: Penulis, node: Pernyataan): string {
  switch (node.tipe) {
    case "Deklarasi":
      return `${node.kind} ${node.nama} = ${tulisBagian(g, node.nilai, node.baris)};`;
    case "DeklarasiPola": {
      const nilai = tulisBagian(g, node.nilai, node.baris);
      return `${node.kind} ${generatePola(g, node.pola)} = ${nilai};`;
    }
    case "EkspresiStatement":
      return `${amankanAwalPernyataan(g, node.ekspresi, g.generateEkspresi(node.ekspresi))};`;
    case "Assignment": {
      const target = generateTarget(g, node.target);
      const kode = `${target} = ${tulisBagian(g, node.nilai, node.baris)}`;
      return `${amankanAwalPernyataan(g, node.target, kode)};`;
    }
    case "AssignmentGabungan": {
      const target = generateTarget(g, node.target);
      const nilai = tulisBagian(g, node.nilai, node.baris);
      // For the browser, `a ||= b` becomes `a || (a = b)`: `slice` cuts the `=` off the operator,
      // and the parentheses are needed because an assignment binds looser than `||`. The target
      // then appears twice, so one with a call or an index, such as `f().x`, keeps the short
      // operator; its parts would otherwise be evaluated twice.
      const terurai =
        g.lingkungan === "klien" && PENUGASAN_LOGIS.has(node.operator) && TARGET_POLOS.test(target);
      const kode = terurai
        ? `${target} ${node.operator.slice(0, -1)} (${target} = ${nilai})`
        : `${target} ${node.operator} ${nilai}`;
      return `${amankanAwalPernyataan(g, node.target, kode)};`;
    }
    case "Pembaruan": {
      const kode = generateTarget(g, node.target) + node.operator;
      return `${amankanAwalPernyataan(g, node.target, kode)};`;
    }
    case "AssignmentPola": {
      const nilai = tulisBagian(g, node.nilai, node.baris);
      const kode = `${generatePola(g, node.pola)} = ${nilai}`;
      // A statement that starts with `{` is read as a block, so `{ a } = b` needs parentheses
      // around the whole assignment. An array pattern can start a statement as it is.
      return node.pola.tipe === "PolaObjek" ? `(${kode});` : `${kode};`;
    }
    case "DeklarasiFungsi":
      return generateFungsi(g, node, node.nama);
    case "DeklarasiKelas":
      return generateKelas(g, node);
    case "Jika":
      return generateJika(g, node);
    case "Kembalikan":
      // JavaScript ends a `return` at a line break and refuses one after `throw`, so these two
      // values cannot simply move to a new line as a declaration's value can.
      return node.nilai ? `return ${tulisNilai(g, node.nilai, node.baris)};` : "return;";
    case "Untuk":
      return generateUntuk(g, node);
    case "UntukDari":
    case "UntukDalam":
      return generateUntukIterasi(g, node);
    case "Selama": {
      const kondisi = tulisBagian(g, node.kondisi, node.baris);
      return `while (${kondisi}) ${g.generateBlok(node.badan)}`;
    }
    case "LakukanSelama": {
      // The condition follows the closing brace on the same output line, so the brace is marked
      // with `akhirBaris`.
      const badan = g.generateBlok(node.badan, node.akhirBaris);
      return `do ${badan} while (${g.generateEkspresi(node.kondisi)});`;
    }
    case "Pilih":
      return generatePilih(g, node);
    case "Lempar":
      return `throw ${tulisNilai(g, node.nilai, node.baris)};`;
    case "Coba":
      return generateCoba(g, node);
    case "Awakutu":
      return "debugger;";
    case "Berhenti":
      return node.label ? `break ${node.label};` : "break;";
    case "Lanjut":
      return node.label ? `continue ${node.label};` : "continue;";
    case "Berlabel": {
      const { label, pernyataan } = node;
      // With markers the inner statement brings its own marker and indentation; without them it
      // follows the label directly, as in `a: while (…)`.
      const isi = g.penandaBaris ? tulisPernyataan(g, pernyataan) : isiPernyataan(g, pernyataan);
      return `${label}: ${isi}`;
    }
    default:
      throw new KesalahanGenerator(
        `Jenis node AST tidak dikenal oleh generator: "${node.tipe}"`,
        node.baris,
        node.kolom,
      );
  }
}

/** With line markers every `atau_jika` begins a line, so that its condition has its own line. */
function generateJika(g: Penulis, node: Jika): string {
  let kode = `if (${tulisBagian(g, node.kondisi, node.baris)}) ${g.generateBlok(node.badanJika)}`;
  let cabang = node.cabangLain;
  // A loop and not recursion, so a long chain of branches adds no call depth. What is left in
  // `cabang` afterwards is the final `else`, if there is one.
  while (cabang?.tipe === "Jika") {
    kode +=
      g.penandaBaris && cabang.baris ? `\n${penanda(cabang.baris)}${g.indentasi()}else ` : " else ";
    kode += `if (${tulisBagian(g, cabang.kondisi, cabang.baris)}) ${g.generateBlok(cabang.badanJika)}`;
    cabang = cabang.cabangLain;
  }
  return cabang ? `${kode} else ${g.generateBlok(cabang.badan)}` : kode;
}

function generateUntuk(g: Penulis, node: Untuk): string {
  const { inisialisasi } = node;
  const awal = nilaiAwalUntuk(g, inisialisasi.nilai);
  const nama =
    inisialisasi.tipe === "DeklarasiPola" ? generatePola(g, inisialisasi.pola) : inisialisasi.nama;
  const kondisi = g.generateEkspresi(node.kondisi);
  const langkah = generateLangkah(g, node.langkah);
  // The step assigns the counter, also one that was declared with `tetap`.
  return `for (let ${nama} = ${awal}; ${kondisi}; ${langkah}) ${g.generateBlok(node.badan)}`;
}

/** An `in` operator there would make the loop a `for … in`. */
function nilaiAwalUntuk(g: Penulis, node: Ekspresi): string {
  // Comparing the count before and after also finds an `in` deep inside the value. The parentheses
  // then go around all of it: `let i = ("a" in b)`.
  const sebelumnya = g.jumlahOperatorIn;
  const nilai = g.generateEkspresi(node);
  return g.jumlahOperatorIn > sebelumnya ? `(${nilai})` : nilai;
}

function generateLangkah(g: Penulis, langkah: LangkahUntuk): string {
  const nama = namaLangkahUntuk(g, langkah);
  if (langkah.pembaruan) return nama + langkah.pembaruan;
  return `${nama} = ${g.generateEkspresi(langkah.nilai)}`;
}

/** A name that a production build writes as a service's member cannot be assigned. */
function namaLangkahUntuk(g: Penulis, langkah: LangkahUntuk): string {
  const { nama } = langkah;
  // Without a name profile or a symbol table there is nothing to check, and the name is written as
  // it stands.
  const rujukan = g.profilNama && g.tabelSimbol?.rujukanLangkahUntuk.get(langkah);
  if (rujukan && namaTarget(g, rujukan, nama) !== nama) {
    throw new KesalahanGenerator(
      `Layanan "${nama}" tidak dapat ditugaskan.`,
      rujukan.baris,
      rujukan.kolom,
    );
  }
  return nama;
}

function generateUntukIterasi(g: Penulis, node: UntukDari | UntukDalam): string {
  const ikatan = node.pola ? generatePola(g, node.pola) : node.nama;
  // The body is written before the source, so its numbered temporaries get the lower numbers
  // although the source comes first in the text.
  const badan = g.generateBlok(node.badan);
  const sumber = tulisBagian(g, node.sumber, node.baris);
  const kata = node.tipe === "UntukDari" ? "of" : "in";
  return `for${node.tunggu ? " await" : ""} (${node.kind} ${ikatan} ${kata} ${sumber}) ${badan}`;
}

function generatePilih(g: Penulis, node: Pilih): string {
  let kode = `switch (${tulisBagian(g, node.diskriminan, node.baris)}) {\n`;
  g.levelIndentasi++;
  for (const klausa of node.klausa) {
    const kepala =
      klausa.jenis === "kasus" ? `case ${g.generateEkspresi(klausa.nilai)}:` : "default:";
    kode += `${g.awalBaris(klausa.baris)}${kepala}\n`;
    // An empty clause leaves just its head, which falls through to the next one. Skipping here
    // comes before the level is raised, so the count stays balanced.
    if (klausa.badan.length === 0) continue;
    g.levelIndentasi++;
    kode += `${g.generateDaftar(klausa.badan)}\n`;
    g.levelIndentasi--;
  }
  g.levelIndentasi--;
  return `${kode}${g.indentasi()}}`;
}

function generateCoba(g: Penulis, { badan, tangkap, akhirnya }: Coba): string {
  // Only a pattern gives the brace a line, since taking a caught value apart can itself throw;
  // binding it to a plain name cannot.
  let kode = `try ${g.generateBlok(badan, tangkap?.pola && tangkap.baris)}`;
  if (tangkap) {
    const { pola, parameter } = tangkap;
    // With neither a pattern nor a parameter the binding is left out, giving `catch {`.
    const ikatan = pola ? generatePola(g, pola) : parameter?.nama;
    kode += ` catch ${ikatan ? `(${ikatan}) ` : ""}${g.generateBlok(tangkap.badan)}`;
  }
  if (akhirnya) kode += ` finally ${g.generateBlok(akhirnya.badan)}`;
  return kode;
}
