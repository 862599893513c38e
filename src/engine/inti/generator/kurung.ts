// Where an expression needs parentheses. The tree keeps none of the source's, so they follow from
// the operators alone.

import {
  PRESEDENSI_BINER,
  PRESEDENSI_KONDISIONAL,
  PRESEDENSI_UNARY,
} from "../../bahasa/operator.ts";
import type { Biner } from "../simpul.ts";
import type { Penulis, SimpulEkspresi } from "./penulis.ts";

const PRESEDENSI_PANGKAT = 12;
const PRESEDENSI_PRIMER = 99;

/** An arrow function binds as loosely as a conditional: its body takes in whatever follows. */
export function presedensiNode(node: SimpulEkspresi): number {
  switch (node.tipe) {
    case "Biner":
      return PRESEDENSI_BINER.get(node.operator) ?? PRESEDENSI_PRIMER;
    case "Unary":
      return PRESEDENSI_UNARY;
    case "NilaiKosong":
      return node.nilai === "void 0" ? PRESEDENSI_UNARY : PRESEDENSI_PRIMER;
    case "Kondisional":
    case "Hasilkan":
      return PRESEDENSI_KONDISIONAL;
    case "FungsiEkspresi":
      return node.panah ? PRESEDENSI_KONDISIONAL : PRESEDENSI_PRIMER;
    default:
      return PRESEDENSI_PRIMER;
  }
}

export function kurungKiri({ operator, kiri }: Biner): boolean {
  const dalam = presedensiNode(kiri);
  // JavaScript refuses -a ** b, and a ** b ** c groups to the right.
  if (operator === "**") return dalam <= PRESEDENSI_UNARY;
  return dalam < (PRESEDENSI_BINER.get(operator) ?? 0) || campurBilaKosong(operator, kiri);
}

export function kurungKanan({ operator, kanan }: Biner): boolean {
  const dalam = presedensiNode(kanan);
  if (operator === "**") return dalam < PRESEDENSI_PANGKAT;
  return dalam <= (PRESEDENSI_BINER.get(operator) ?? 0) || campurBilaKosong(operator, kanan);
}

export function kurungOperand(operand: SimpulEkspresi): boolean {
  return presedensiNode(operand) < PRESEDENSI_UNARY;
}

/** A receiver: what stands before a point, a bracket or an argument list, or after "extends". */
export function kurungPenerima(node: SimpulEkspresi): boolean {
  switch (node.tipe) {
    case "Biner":
    case "Unary":
    case "Kondisional":
    case "Hasilkan":
    case "Angka":
    case "FungsiEkspresi":
    case "KodeMentah":
      return true;
    case "NilaiKosong":
      return node.nilai === "void 0";
    default:
      return false;
  }
}

export function basisAnggota(g: Penulis, node: SimpulEkspresi): string {
  const kode = g.generateEkspresi(node);
  return kurungPenerima(node) ? `(${kode})` : kode;
}

/** JavaScript refuses "??" next to "||" or "&&" without parentheses. */
function campurBilaKosong(operator: string, operand: SimpulEkspresi): boolean {
  if (operand.tipe !== "Biner") return false;
  if (operator === "??") return operand.operator === "||" || operand.operator === "&&";
  return operand.operator === "??" && (operator === "||" || operator === "&&");
}
