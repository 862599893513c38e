import { kurawalLepas } from "../kekeliruan/pencari/kurung.ts";
import type {
  AssignmentPola,
  Ekspresi,
  OperatorGabungan,
  Pernyataan,
  TargetPenugasan,
} from "../simpul.ts";
import type { Token } from "../token.ts";
import { awalPanah } from "./fungsi.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { tolakTargetTerbatasStrict } from "./nama.ts";
import { parsePola } from "./pola.ts";

/** The compound operators that are one token. */
export const OPERATOR_GABUNGAN: ReadonlyMap<string, OperatorGabungan> = new Map(
  (["+=", "-=", "*=", "/=", "%=", "**="] as const).map((operator) => [operator, operator]),
);

/** Reads every statement that no word announces: an expression or an assignment, with its ";". */
export function parseEkspresiStatement(parser: KeadaanParser): Pernyataan {
  const awal = parser.tokenSekarang();
  const barisAwal = awal.baris;
  if (awal.tipe === "LBRACE") {
    const keliru = kurawalLepas(parser.tokens, parser.posisi);
    if (keliru) throw galatDi(keliru.letak, keliru.pesan, keliru.perbaikan);
    if (apakahKata(parser.tokenBerikutnya(), "OPERATOR", "%")) {
      throw galatDi(
        awal,
        '"{% %}" tidak dikenal. Di dalam html nilai ditulis {{ nama }}, dan daftar diolah dengan petakan',
      );
    }
    throw galatDi(
      awal,
      "'{' di awal pernyataan tidak dikenal: Kawung tidak punya blok mandiri. Bila maksudnya object literal, bungkus dengan kurung: ({ ... }) atau simpan dulu ke variabel (tetap o = { ... };)",
    );
  }
  if (awalPenugasanPola(parser, awal)) return parsePenugasanPola(parser, awal);
  const ekspresi = parser.parseEkspresi();
  const operator = operatorDi(parser);
  if (operator !== null) return parsePenugasan(parser, ekspresi, operator, barisAwal);
  if (apakahKata(awal, "KATA_KUNCI", "fungsi") && ekspresi.tipe === "FungsiEkspresi") {
    if (!parser.cek("TITIK_KOMA")) {
      throw galatDi(awal, "Fungsi ini belum punya nama: fungsi nama(…) { … }");
    }
  }
  parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah ekspresi");
  const { baris, kolom } = ekspresi;
  return { tipe: "EkspresiStatement", ekspresi, barisAwal, baris, kolom };
}

/** An operator that makes the statement an assignment, with the words that messages use for it. */
interface OperatorPenugasan {
  js: "=" | "++" | "--" | OperatorGabungan;
  /** As it is written: a logical assignment is a word and "=". */
  tulisan: string;
  /** A logical assignment. */
  logis: boolean;
}

function operatorDi(parser: KeadaanParser): OperatorPenugasan | null {
  const token = parser.tokenSekarang();
  if (token.tipe === "OPERATOR_KATA") {
    const js = parser.penugasanLogisDi();
    return js && { js, tulisan: `${token.nilai}=`, logis: true };
  }
  if (token.tipe !== "OPERATOR") return null;
  const tulisan = token.nilai;
  if (tulisan === "=" || tulisan === "++" || tulisan === "--") {
    return { js: tulisan, tulisan, logis: false };
  }
  const js = OPERATOR_GABUNGAN.get(tulisan);
  return js === undefined ? null : { js, tulisan, logis: false };
}

function parsePenugasan(
  parser: KeadaanParser,
  sisiKiri: Ekspresi,
  { js, tulisan, logis }: OperatorPenugasan,
  barisAwal: number,
): Pernyataan {
  tolakRantaiOpsional(sisiKiri, tulisan, logis);
  const dikutip = logis || js === "++" || js === "--" ? `'${tulisan}'` : null;
  const target = periksaTarget(
    sisiKiri,
    dikutip ?? (js === "=" ? "assignment" : "operator gabungan"),
    js === "++" || js === "--" ? '"x++", "x.y++", "x[0]++"' : '"x", "x.y", atau "x[0]"',
  );
  const { baris, kolom } = parser.maju();
  if (logis) parser.maju();
  if (js === "++" || js === "--") {
    parser.harapkan("TITIK_KOMA", `Diharapkan ';' setelah ${dikutip}`);
    return { tipe: "Pembaruan", operator: js, target, barisAwal, baris, kolom };
  }
  const nilai = parser.parseEkspresi();
  if (js === "=") {
    parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah assignment");
    return { tipe: "Assignment", target, nilai, barisAwal, baris, kolom };
  }
  parser.harapkan("TITIK_KOMA", `Diharapkan ';' setelah ${dikutip ?? "assignment gabungan"}`);
  return { tipe: "AssignmentGabungan", operator: js, target, nilai, barisAwal, baris, kolom };
}

function tolakRantaiOpsional(sisiKiri: Ekspresi, tulisan: string, logis: boolean): void {
  if (sisiKiri.tipe !== "RantaiOpsional") return;
  throw galatDi(
    sisiKiri,
    `Rantai opsional ("?.") tidak boleh menjadi sisi kiri '${tulisan}': JavaScript juga menolaknya. Periksa dulu nilainya, mis. jika (a) { a.b ${logis ? tulisan : "="} 1; }`,
  );
}

function periksaTarget(sisiKiri: Ekspresi, sebutan: string, contoh: string): TargetPenugasan {
  if (
    sisiKiri.tipe !== "Identifier" &&
    sisiKiri.tipe !== "AksesAnggota" &&
    sisiKiri.tipe !== "AksesIndeks"
  ) {
    throw galatDi(
      sisiKiri,
      `Sisi kiri ${sebutan} harus berupa variabel, akses anggota, atau akses indeks (mis. ${contoh}), ditemukan "${sisiKiri.tipe}"`,
    );
  }
  tolakTargetTerbatasStrict(sisiKiri);
  return sisiKiri;
}

/** Whether a pattern starts here that is assigned to: `[a, b] = c;` or `({ a, b } = c);`. */
function awalPenugasanPola(parser: KeadaanParser, awal: Token): boolean {
  if (awal.tipe === "LBRACKET") return apakahSamaDenganSesudah(parser, parser.posisi);
  return (
    awal.tipe === "LPAREN" &&
    parser.tokenBerikutnya()?.tipe === "LBRACE" &&
    !awalPanah(parser) &&
    apakahSamaDenganSesudah(parser, parser.posisi + 1)
  );
}

/** Whether "=" follows the bracket that opens at this index. */
function apakahSamaDenganSesudah(parser: KeadaanParser, pembuka: number): boolean {
  const penutup = parser.pasanganUmum(pembuka);
  return penutup !== -1 && apakahKata(parser.tokens[penutup + 1], "OPERATOR", "=");
}

function parsePenugasanPola(parser: KeadaanParser, awal: Token): AssignmentPola {
  const berkurung = awal.tipe === "LPAREN";
  if (berkurung) parser.maju();
  const pola = parsePola(parser, true);
  const { baris, kolom } = parser.maju();
  const nilai = parser.parseEkspresi();
  if (berkurung) parser.harapkan("RPAREN", "Diharapkan ')' setelah assignment pola objek");
  parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah assignment");
  return { tipe: "AssignmentPola", pola, nilai, barisAwal: awal.baris, baris, kolom };
}
