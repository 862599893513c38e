import { OPERATOR_KATA, PRESEDENSI_BINER } from "../../bahasa/operator.ts";
import type { Suntingan } from "../../kesalahan.ts";
import type { Ekspresi, Hasilkan, OperatorUnary, Unary } from "../simpul.ts";
import { ganti, sisipSesudah } from "../sunting.ts";
import { mengawaliBaris } from "../tata-letak.ts";
import type { Token, TokenTeks } from "../token.ts";
import { awalPanah, parseFungsiPanah } from "./fungsi.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { parsePrimary } from "./primer.ts";

interface OperatorBiner {
  /** A higher level binds tighter. */
  tingkat: number;
  /** JavaScript text. */
  operator: string;
}

const TINGKAT_TERENDAH = 1;

/** By the text of the token: words under their Kawung spelling, symbols as themselves. */
const KATA_BINER = petaBiner([...OPERATOR_KATA, ["dalam", "in"]]);
const SIMBOL_BINER = petaBiner(
  ["<", ">", "<=", ">=", "+", "-", "*", "/", "%"].map((simbol) => [simbol, simbol]),
);

function petaBiner(baris: (readonly [string, string])[]): ReadonlyMap<string, OperatorBiner> {
  const peta = new Map<string, OperatorBiner>();
  for (const [kata, operator] of baris) {
    const tingkat = PRESEDENSI_BINER.get(operator);
    if (tingkat !== undefined) peta.set(kata, { tingkat, operator });
  }
  return peta;
}

/** Reads a full expression. */
export function parseEkspresi(parser: KeadaanParser): Ekspresi {
  parser.masuk();
  const hasil =
    parser.dalamPembangkit && awalHasilkan(parser)
      ? parseHasilkan(parser)
      : parseKondisional(parser);
  parser.kedalaman--;
  return hasil;
}

function awalHasilkan(parser: KeadaanParser): boolean {
  return parser.cekNama("hasilkan") || parser.cekNama("hasilkan_dari");
}

function parseHasilkan(parser: KeadaanParser): Hasilkan {
  const kata = parser.maju();
  parser.catatPeran(kata, "kata-kunci");
  const { baris, kolom } = kata;
  const delegasi = kata.nilai === "hasilkan_dari";
  if (!apakahAkhirOperand(parser.tokenSekarang())) {
    return { tipe: "Hasilkan", delegasi, nilai: parser.parseEkspresi(), baris, kolom };
  }
  if (delegasi) {
    throw galatDi(
      kata,
      "'hasilkan_dari' butuh ekspresi yang dapat diiterasi: tulis \"hasilkan_dari daftar;\"",
    );
  }
  return { tipe: "Hasilkan", delegasi, nilai: null, baris, kolom };
}

/** Whether `hasilkan` stands alone; an interpolation ends with `EOF`. */
function apakahAkhirOperand({ tipe }: Token): boolean {
  switch (tipe) {
    case "TITIK_KOMA":
    case "RPAREN":
    case "RBRACKET":
    case "RBRACE":
    case "KOMA":
    case "TITIK_DUA":
    case "EOF":
      return true;
    default:
      return false;
  }
}

function parseKondisional(parser: KeadaanParser): Ekspresi {
  parser.masuk();
  const hasil = awalPanah(parser) ? parseFungsiPanah(parser) : parseTanya(parser);
  parser.kedalaman--;
  return hasil;
}

function parseTanya(parser: KeadaanParser): Ekspresi {
  const kondisi = parseBiner(parser, TINGKAT_TERENDAH);
  if (!parser.cek("TANYA")) return kondisi;
  const { baris, kolom } = parser.maju();
  const jikaBenar = parser.parseEkspresi();
  parser.harapkan(
    "TITIK_DUA",
    "Diharapkan ':' pada ekspresi kondisional (bentuknya: kondisi ? nilaiJikaBenar : nilaiJikaSalah)",
  );
  const jikaSalah = parser.parseEkspresi();
  return { tipe: "Kondisional", kondisi, jikaBenar, jikaSalah, baris, kolom };
}

/** Reads operands joined by operators of at least `minimum`, by precedence climbing. */
function parseBiner(parser: KeadaanParser, minimum: number): Ekspresi {
  const rantaiLuar = parser.mulaiRantai();
  const awal = parser.posisi;
  let kiri = parsePangkat(parser);
  let tautan = 0;
  for (;;) {
    const token = parser.tokenSekarang();
    const info = infoBiner(token);
    if (info === null || info.tingkat < minimum || parser.penugasanLogisDi() !== null) break;
    parser.maju();
    if (info.operator === "<" || info.operator === ">") tolakGeserSimbol(parser, token);
    if (info.operator === "+" || info.operator === "-")
      tolakPembaruanDiEkspresi(parser, token, awal);
    if (info.operator === "in" && kiri.tipe === "NamaPrivat") parser.namaPrivatLepas--;
    const kanan = parseBiner(parser, info.tingkat + 1);
    const { baris, kolom } = token;
    kiri = { tipe: "Biner", operator: info.operator, kiri, kanan, baris, kolom };
    tautan++;
  }
  parser.akhiriRantai(rantaiLuar, tautan);
  return kiri;
}

function infoBiner(token: Token): OperatorBiner | null {
  switch (token.tipe) {
    case "OPERATOR":
      return SIMBOL_BINER.get(token.nilai) ?? null;
    case "OPERATOR_KATA":
      return KATA_BINER.get(token.nilai) ?? null;
    case "IDENTIFIER":
      return token.nilai === "dalam" ? (KATA_BINER.get(token.nilai) ?? null) : null;
    default:
      return null;
  }
}

/** The tokenizer never joins "<<" or ">>": a shift written with symbols is two of them side by side. */
function tolakGeserSimbol(parser: KeadaanParser, token: Token): void {
  const simbol = token.nilai;
  if (!apakahBersebelahan(token, parser.tokenSekarang())) return;
  const rangkap = apakahBersebelahan(parser.tokenSekarang(), parser.tokenBerikutnya());
  const [tanda, kata] =
    simbol === "<"
      ? ["<<", "geser_kiri"]
      : rangkap
        ? [">>>", "geser_kanan_tanpa_tanda"]
        : [">>", "geser_kanan"];
  throw galatDi(
    token,
    `Operator "${tanda}" tidak dikenal: pergeseran bit ditulis dengan kata "${kata}" (mis. a ${kata} 2)`,
  );
}

/**
 * The tokenizer joins "++" and "--" only where a statement or group ends. Behind an operand they are
 * meant the same way: read as two signs, an `i++` without its ";" would add up with the next line.
 */
function tolakPembaruanDiEkspresi(parser: KeadaanParser, token: Token, awal: number): void {
  const kedua = parser.tokenSekarang();
  if (!apakahBersebelahan(token, kedua)) return;
  const sesudah = parser.tokens[parser.posisi + 1];
  if (sesudah.baris === kedua.baris && sesudah.kolom === kedua.kolom + 1) return;
  const tanda = `${token.nilai}${kedua.nilai}`;
  // `barang.stok++` on a line of its own
  if (sesudah.baris > kedua.baris && mengawaliBaris(parser.tokens, awal)) {
    const akhir = { baris: kedua.akhirBaris, kolom: kedua.akhirKolom };
    const pesan = `Diharapkan ';' setelah '${tanda}': tambahkan di akhir baris ini`;
    throw galatDi(akhir, pesan, [sisipSesudah(kedua, ";")]);
  }
  throw galatDi(
    token,
    `'${tanda}' hanya sah sebagai pernyataan yang diakhiri ';' ("i${tanda};") atau langkah 'untuk'; di dalam ekspresi pakai pernyataan terpisah "i ${token.nilai}= 1;"`,
  );
}

/** Whether the second token is the same one-character symbol directly behind the first. */
function apakahBersebelahan(satu: Token, dua: Token | undefined): boolean {
  return (
    dua !== undefined &&
    dua.tipe === satu.tipe &&
    dua.nilai === satu.nilai &&
    dua.baris === satu.baris &&
    dua.kolom === satu.kolom + 1
  );
}

/** Reads "a ** b ** c", which groups to the right. */
function parsePangkat(parser: KeadaanParser): Ekspresi {
  const kiri = parseUnary(parser);
  const token = parser.tokenSekarang();
  if (!apakahKata(token, "OPERATOR", "**")) return kiri;
  parser.maju();
  const kanan = parsePangkat(parser);
  parser.rantaiTerpanjang++;
  const { baris, kolom } = token;
  return { tipe: "Biner", operator: "**", kiri, kanan, baris, kolom };
}

function parseUnary(parser: KeadaanParser): Ekspresi {
  parser.masuk();
  const hasil = parseAwalan(parser);
  parser.kedalaman--;
  return hasil;
}

function parseAwalan(parser: KeadaanParser): Ekspresi {
  const token = parser.tokenSekarang();
  switch (token.tipe) {
    case "OPERATOR":
      if (token.nilai !== "!" && token.nilai !== "-" && token.nilai !== "+") break;
      parser.maju();
      if (token.nilai === "+" && apakahBersebelahan(token, parser.tokenSekarang())) {
        throw galatDi(
          token,
          "'++' awalan (++i) tidak didukung: tulis 'i++;' sebagai pernyataan atau 'i += 1;'",
          awalanDiDepan(parser, token),
        );
      }
      return parseOperand(parser, token, token.nilai);
    case "OPERATOR_KATA":
      if (token.nilai !== "bit_bukan") break;
      parser.maju();
      return parseOperand(parser, token, "~");
    case "KATA_KUNCI":
      if (token.nilai === "jenis_dari") {
        parser.maju();
        return parseOperand(parser, token, "typeof");
      }
      if (token.nilai === "tunggu") {
        if (!parser.dalamAsinkron) {
          throw galatDi(
            token,
            "'tunggu' hanya boleh dipakai di dalam badan fungsi asinkron: tulis \"asinkron fungsi nama() { ... tunggu ... }\" (tingkat atas, fungsi biasa, dan nilai default parameter tidak mendukung tunggu)",
          );
        }
        parser.maju();
        return parseOperand(parser, token, "await");
      }
      break;
    case "IDENTIFIER":
      if (token.nilai === "hapus" && parser.tokenBerikutnya()?.tipe === "IDENTIFIER") {
        return parseHapus(parser, token);
      }
  }
  return parsePrimary(parser);
}

/** `++i;` as a statement is `i++;` */
function awalanDiDepan(parser: KeadaanParser, tanda: Token): Suntingan[] | undefined {
  const [nama, akhir] = parser.tokens.slice(parser.posisi + 1, parser.posisi + 3);
  const sendiri = parser.bagian.awal === parser.posisi - 1 && akhir?.tipe === "TITIK_KOMA";
  return sendiri && nama.tipe === "IDENTIFIER"
    ? [ganti(tanda, `${nama.nilai}++`, nama)]
    : undefined;
}

function parseOperand(parser: KeadaanParser, token: TokenTeks, operator: OperatorUnary): Unary {
  const operand = parseUnary(parser);
  tolakUnaryPangkat(parser, token);
  return { tipe: "Unary", operator, operand, baris: token.baris, kolom: token.kolom };
}

function parseHapus(parser: KeadaanParser, token: TokenTeks): Unary {
  parser.maju();
  const operand = parseUnary(parser);
  if (operand.tipe === "RantaiOpsional") {
    throw galatDi(
      operand,
      '"hapus" tidak mendukung rantai opsional ("?."): periksa dulu nilainya, mis. jika (o) { hapus o.nama; }',
    );
  }
  if (operand.tipe !== "AksesAnggota" && operand.tipe !== "AksesIndeks") {
    throw galatDi(
      operand,
      '"hapus" hanya untuk anggota objek: hapus o.nama atau hapus o[kunci] (variabel tidak dapat dihapus)',
    );
  }
  if (operand.tipe === "AksesAnggota" && operand.properti.startsWith("#")) {
    throw galatDi(
      operand,
      `"hapus" tidak dapat menghapus anggota privat "${operand.properti}" (JavaScript menolaknya): beri nilai kosong, mis. o.${operand.properti} = kosong;`,
    );
  }
  tolakUnaryPangkat(parser, token);
  return { tipe: "Unary", operator: "delete", operand, baris: token.baris, kolom: token.kolom };
}

/** JavaScript refuses an unparenthesised unary operand left of "**". */
function tolakUnaryPangkat(parser: KeadaanParser, operator: TokenTeks): void {
  const pangkat = parser.tokenSekarang();
  if (!apakahKata(pangkat, "OPERATOR", "**")) return;
  const tanda = /^[a-z_]+$/.test(operator.nilai) ? `${operator.nilai} ` : operator.nilai;
  throw galatDi(
    pangkat,
    `Operator unary sebelum '**' ambigu: beri kurung, mis. "(${tanda}a) ** b" atau "${tanda}(a ** b)"`,
  );
}
