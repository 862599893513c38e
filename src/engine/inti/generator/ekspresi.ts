/*
 * Turns an expression node into JavaScript text by a switch on its kind. Nested nodes go back
 * through `g.generateEkspresi`, which leads to the same switch again, so the text grows from the
 * leaves up. Parentheses are decided from the tree and never from the finished text. The writer
 * `g` is shared by the whole walk: its counters change while operands are written, so a value
 * compared later has to be read before them.
 */
import { PRESEDENSI_KONDISIONAL } from "../../bahasa/operator.ts";
import type { Baru, Biner, Unary } from "../simpul.ts";
import { generateAnggota } from "./anggota.ts";
import { gabungEkspresi, kodeArgumen } from "./argumen.ts";
import { tulisBagian, tulisNilai } from "./baris.ts";
import { generateFungsi, generateFungsiPanah, generateKelas, generateObjek } from "./fungsi.ts";
import { basisAnggota, kurungKanan, kurungKiri, kurungOperand, presedensiNode } from "./kurung.ts";
import { apakahRujukBawaan, generateNama } from "./nama.ts";
import {
  KesalahanGenerator,
  type Penulis,
  type SimpulEkspresi,
  type TautanPanggilan,
} from "./penulis.ts";
import { pemanggilLangsung, turunkanRantai } from "./rantai.ts";
import { generateHtmlTemplate, generateTemplateLiteral } from "./templat.ts";

export function tulisEkspresi(g: Penulis, node: SimpulEkspresi): string {
  switch (node.tipe) {
    case "Identifier":
      return generateNama(g, node);
    case "AksesAnggota":
      // Only plain reads come this way. With several candidate names this mode yields a value and
      // not a reference, so calls and `delete` ask `generateAnggota` for their own mode.
      return generateAnggota(g, node, "baca");
    case "Panggilan":
      return generatePanggilan(g, node);
    case "String":
      return JSON.stringify(node.nilai);
    case "Angka":
    case "Boolean":
    case "NilaiKosong":
      return node.nilai;
    case "Biner":
      return generateBiner(g, node);
    case "Unary":
      return generateUnary(g, node);
    case "Kondisional": {
      const kondisi = g.generateEkspresi(node.kondisi);
      // A condition that is itself a conditional needs parentheses: `(a ? b : c) ? d : e` would
      // otherwise group as `a ? b : (c ? d : e)`. `simpulPertama` in awal.ts makes the same
      // decision and has to agree with this one.
      const kurung = presedensiNode(node.kondisi) <= PRESEDENSI_KONDISIONAL;
      const benar = tulisBagian(g, node.jikaBenar, node.kondisi.baris);
      const salah = tulisBagian(g, node.jikaSalah, node.kondisi.baris);
      return `${kurung ? `(${kondisi})` : kondisi} ? ${benar} : ${salah}`;
    }
    case "AksesIndeks":
      return `${basisAnggota(g, node.objek)}[${tulisBagian(g, node.indeks, node.baris)}]`;
    case "FungsiEkspresi":
      return node.panah ? generateFungsiPanah(g, node) : generateFungsi(g, node, "");
    case "Objek":
      return generateObjek(g, node);
    case "Array":
      return `[${gabungEkspresi(g, node.elemen, node.baris)}]`;
    case "Sebar":
      return `...${g.generateEkspresi(node.nilai)}`;
    case "TemplateLiteral":
      return generateTemplateLiteral(g, node);
    case "HtmlTemplate":
      return generateHtmlTemplate(g, node);
    case "RantaiOpsional":
      // `simpulPertama` stops at this node, and no statement start is protected for it; that holds
      // because the text opens with this parenthesis.
      return `(${turunkanRantai(g, node)})`;
    case "Baru": {
      const argumen = gabungEkspresi(g, node.argumen, node.baris);
      const kelas = g.generateEkspresi(node.pemanggil);
      const dibaca = apakahTanggalDariNilai(g, node) ? `__kwg.bacaWaktu(${argumen})` : argumen;
      return `new ${kelas}(${dibaca})`;
    }
    case "KelasEkspresi":
      return generateKelas(g, node);
    case "Induk":
      return "super";
    case "PanggilanInduk":
      return `super(${gabungEkspresi(g, node.argumen, node.baris)})`;
    case "Hasilkan": {
      const kata = node.delegasi ? "yield*" : "yield";
      // JavaScript ends a bare `yield` at a line break and would hand out undefined, so a value on
      // a later line has to open its parenthesis on this one.
      return node.nilai ? `${kata} ${tulisNilai(g, node.nilai, node.baris)}` : kata;
    }
    case "AngkaBesar":
      return `${node.nilai}n`;
    case "LiteralRegex":
      return `/${node.badan}/${node.bendera}`;
    case "TempSementara":
    case "NamaPrivat":
      return node.nama;
    case "KodeMentah":
      return node.kode;
    default:
      return tolakJenis(node);
  }
}

/** `baru Tanggal(teks)`; a year, month and so on are numbers. */
function apakahTanggalDariNilai(g: Penulis, { pemanggil, argumen }: Baru): boolean {
  // `baru Tanggal(2024, 0, 5)` has three arguments and passes unchanged. A spread is left alone
  // too, since that one node may stand for several values.
  return (
    g.penandaBaris &&
    argumen.length === 1 &&
    argumen[0].tipe !== "Sebar" &&
    pemanggil.tipe === "Identifier" &&
    pemanggil.nama === "Tanggal" &&
    apakahRujukBawaan(g, pemanggil)
  );
}

function generatePanggilan(g: Penulis, node: TautanPanggilan): string {
  const argumen = kodeArgumen(g, node);
  const pemanggil = pemanggilLangsung(node);
  // A method has to be called on its receiver to get the right `this`. The "panggil" mode
  // therefore picks the key inside `receiver[...]` where several names are possible, and the
  // parentheses follow directly.
  const fungsi =
    pemanggil.tipe === "AksesAnggota"
      ? generateAnggota(g, pemanggil, "panggil")
      : basisAnggota(g, pemanggil);
  return `${fungsi}(${argumen})`;
}

function generateBiner(g: Penulis, node: Biner): string {
  if (node.operator === "in") g.jumlahOperatorIn++;
  const { jumlahBagian } = g;
  const kiri = g.generateEkspresi(node.kiri);
  const kanan = tulisBagian(
    g,
    node.kanan,
    jumlahBagian === g.jumlahBagian ? node.kiri.baris : undefined,
  );
  // `simpulPertama` asks `kurungKiri` as well; parentheses added here by another rule would make
  // it misjudge how the text begins.
  const awal = kurungKiri(node) ? `(${kiri})` : kiri;
  return `${awal} ${node.operator} ${kurungKanan(node) ? `(${kanan})` : kanan}`;
}

function generateUnary(g: Penulis, { operator, operand }: Unary): string {
  if (operator === "delete") {
    // `delete` needs a reference. The "tulis" mode chooses a key, while the conditional of a read
    // would give a value and remove nothing.
    const target =
      operand.tipe === "AksesAnggota"
        ? generateAnggota(g, operand, "tulis")
        : g.generateEkspresi(operand);
    return `delete ${target}`;
  }
  const kode = g.generateEkspresi(operand);
  // Word operators need a space, or `typeof x` would fuse into one name.
  const kata = operator === "typeof" || operator === "await";
  // The space keeps two minus signs apart.
  const jarak = kata || operand.tipe === "Unary" ? " " : "";
  return operator + jarak + (kurungOperand(operand) ? `(${kode})` : kode);
}

/** Reached only by a tree that the parser did not make. */
function tolakJenis(node: { tipe: string; baris?: number; kolom?: number }): never {
  throw new KesalahanGenerator(
    `Jenis node ekspresi tidak dikenal oleh generator: "${node.tipe}"`,
    node.baris,
    node.kolom,
  );
}
