/*
 * Parses the `untuk`, `selama` and `lakukan` loops, labelled statements, and `berhenti` and
 * `lanjut`, turning tokens into syntax nodes. An `untuk` is first classified by looking ahead
 * without consuming anything, then read either as an iteration or as a counting loop. The `awal…`
 * functions only test whether a construct starts here; the `parse…` functions consume it and
 * expect to stand on its first token. Labels tie the second half together: parseBerlabel extends
 * `parser.labelAktif` while the labelled statement is parsed, and parseKontrolLoop checks its
 * label against that list. Positions are copied into the nodes from the tokens that were read.
 */
import { galatKekeliruan } from "../kekeliruan/kekeliruan.ts";
import { bukanLabel } from "../kekeliruan/pencari/kata.ts";
import type {
  Berhenti,
  Berlabel,
  Deklarasi,
  DeklarasiPola,
  Ekspresi,
  JenisIkatan,
  LakukanSelama,
  LangkahUntuk,
  Lanjut,
  Pernyataan,
  Selama,
  Untuk,
  UntukDalam,
  UntukDari,
} from "../simpul.ts";
import { sisipSebelum } from "../sunting.ts";
import type { Token } from "../token.ts";
import { identifierDari } from "./akses.ts";
import { parseBlok } from "./blok.ts";
import { parseDeklarasi } from "./deklarasi.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { validasiNamaBolehDipakai } from "./nama.ts";
import { OPERATOR_GABUNGAN } from "./penugasan.ts";
import { awalPilih } from "./pilih.ts";
import { apakahAwalPola, parseTargetPola } from "./pola.ts";

/**
 * The two words stay ordinary identifiers for the lexer and mean iteration only in the place where
 * kataIterasiDi looks for them.
 */
type KataIterasi = "dari" | "dalam";

/**
 * Operators allowed in the step of a counting loop. The compound ones come from the keys of
 * OPERATOR_GABUNGAN, so an operator added there is accepted here too, and parseLangkah then cuts
 * its last character off to get the binary operator.
 */
const OPERATOR_LANGKAH: ReadonlySet<string> = new Set([
  "=",
  "++",
  "--",
  ...OPERATOR_GABUNGAN.keys(),
]);

// `untuk`

export function parseUntuk(parser: KeadaanParser): Untuk | UntukDari | UntukDalam {
  // `masuk` is paired with the decrement of `kedalaman` below, so nested loops count as nesting
  // depth. A new return path has to keep that pair balanced, which is why the real work sits in
  // parseUntukAsli.
  parser.masuk();
  const simpul = parseUntukAsli(parser);
  parser.kedalaman--;
  return simpul;
}

function parseUntukAsli(parser: KeadaanParser): Untuk | UntukDari | UntukDalam {
  const untuk = parser.maju();
  const tunggu = parser.cekKataKunci("tunggu");
  if (tunggu) {
    // The check comes before the word is consumed, so the error points at `tunggu` itself.
    if (!parser.dalamAsinkron) {
      throw galatDi(
        parser.tokenSekarang(),
        "'untuk tunggu' hanya boleh dipakai di dalam badan fungsi asinkron: tulis \"asinkron fungsi nama() { untuk tunggu (tetap x dari aliran) { ... } }\" (tingkat atas, fungsi biasa, dan nilai default parameter tidak mendukungnya)",
      );
    }
    parser.maju();
  }
  parser.harapkan("LPAREN", "Diharapkan '(' setelah 'untuk'");
  const awal = parser.tokenSekarang();
  // `posisi` is on the first token after "(", so the token behind it is where `dari` or `dalam`
  // stands when the declaring word was left out, as in `untuk (x dari daftar)`. That case is
  // caught here because the lookahead below demands `tetap` or `ubah` and would take it for a
  // counting loop.
  const kataTelanjang = kataIterasiDi(parser, parser.posisi + 1);
  if (awal.tipe === "IDENTIFIER" && kataTelanjang !== null) {
    throw galatDi(
      awal,
      `Variabel iterasi harus dideklarasikan: tulis "untuk (tetap ${awal.nilai} ${kataTelanjang} ...)" atau "untuk (ubah ${awal.nilai} ${kataTelanjang} ...)"`,
      // `tetapnama` only lacks its blank.
      /^(?:tetap|ubah)/.test(awal.nilai) ? undefined : [sisipSebelum(awal, "tetap ")],
    );
  }
  // This only looks ahead; the parser still stands on the first token after "(", as both branches
  // below require. `untuk tunggu` exists for `dari` alone, so null and `dalam` are refused, each
  // with its own message.
  const kata = awalUntukIterasi(parser);
  if (tunggu && kata !== "dari") {
    throw galatDi(
      awal,
      kata === "dalam"
        ? "'untuk tunggu' hanya mendukung bentuk 'dari': untuk tunggu (tetap x dari aliran)"
        : "'untuk tunggu' memakai bentuk: untuk tunggu (tetap x dari aliran) { ... }",
    );
  }
  return kata === null
    ? parseUntukHitung(parser, untuk)
    : parseUntukIterasi(parser, untuk, kata, tunggu);
}

/** The word of an iteration (`tetap x dari …`), or null for the counting form. */
function awalUntukIterasi(parser: KeadaanParser): KataIterasi | null {
  if (!parser.cekKataKunci("tetap") && !parser.cekKataKunci("ubah")) return null;
  // The target behind `tetap` or `ubah` is one name or a bracketed pattern. For a name the
  // iteration word must be the very next token; for `tetap [a, b] dari x` it must follow the
  // matching "]", which may be any distance away. Without a matching bracket the answer is null,
  // and the counting form gets to report the error.
  const indeks = parser.posisi + 1;
  const target = parser.tokens[indeks];
  if (target.tipe === "IDENTIFIER") return kataIterasiDi(parser, indeks + 1);
  if (!apakahAwalPola(target)) return null;
  const penutup = parser.pasanganUmum(indeks);
  return penutup === -1 ? null : kataIterasiDi(parser, penutup + 1);
}

/**
 * The optional access covers an index past the last token, which simply yields null.
 */
function kataIterasiDi(parser: KeadaanParser, indeks: number): KataIterasi | null {
  const token = parser.tokens[indeks];
  if (token?.tipe !== "IDENTIFIER") return null;
  return token.nilai === "dari" || token.nilai === "dalam" ? token.nilai : null;
}

function parseUntukIterasi(
  parser: KeadaanParser,
  untuk: Token,
  kata: KataIterasi,
  tunggu: boolean,
): UntukDari | UntukDalam {
  // The lookahead has established that this token is `tetap` or `ubah`, so anything that is not
  // `tetap` can be taken as "let".
  const kind: JenisIkatan = parser.maju().nilai === "tetap" ? "const" : "let";
  const target = parseTargetPola(parser, false);
  const tokenKata = parser.maju();
  // The token is an identifier by type, so its role as a keyword has to be recorded separately.
  parser.catatPeran(tokenKata, "kata-kunci");
  const { baris: kataBaris, kolom: kataKolom } = tokenKata;
  const sumber = parser.parseEkspresi();
  parser.harapkan("RPAREN", `Diharapkan ')' setelah ekspresi 'untuk ... ${kata} ...'`);
  const badan = parseBlok(parser);
  const tipe = kata === "dari" ? "UntukDari" : "UntukDalam";
  const { baris, kolom } = untuk;
  // A pattern is stored under `pola`, while a plain name goes into `nama` with its own position
  // below. A node therefore carries one or the other, and consumers can tell the forms apart by
  // which field is present.
  const simpul: UntukDari | UntukDalam =
    target.tipe === "PolaLarik" || target.tipe === "PolaObjek"
      ? { tipe, kind, pola: target, sumber, badan, kataBaris, kataKolom, baris, kolom }
      : { tipe, kind, sumber, badan, kataBaris, kataKolom, baris, kolom };
  if (target.tipe === "PolaNama") {
    simpul.nama = target.nama;
    simpul.namaBaris = target.baris;
    simpul.namaKolom = target.kolom;
  }
  // The field is left out when false, so a plain loop has no `tunggu` property at all.
  if (tunggu) simpul.tunggu = true;
  return simpul;
}

function parseUntukHitung(parser: KeadaanParser, untuk: Token): Untuk {
  // No ";" is expected between this call and the condition, so parseDeklarasi has to consume the
  // first one itself. Condition and step are then read unconditionally; neither has a branch for
  // being left empty.
  const inisialisasi: Deklarasi | DeklarasiPola = parseDeklarasi(
    parser,
    "Inisialisasi 'untuk' harus berupa deklarasi, mis. 'untuk (ubah i = 0; i < 10; i += 1)' (atau dengan 'tetap')",
  );
  const kondisi = parser.parseEkspresi();
  parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah kondisi 'untuk'");
  const langkah = parseLangkah(parser);
  parser.harapkan("RPAREN", "Diharapkan ')' setelah langkah 'untuk'");
  const badan = parseBlok(parser);
  const { baris, kolom } = untuk;
  return { tipe: "Untuk", inisialisasi, kondisi, langkah, badan, baris, kolom };
}

/** A compound step becomes the value that it assigns: `i += 2` keeps the sum of `i` and 2. */
function parseLangkah(parser: KeadaanParser): LangkahUntuk {
  const nama = parser.harapkanNama("Diharapkan nama variabel pada langkah untuk");
  const pesan = "Diharapkan '=' atau operator gabungan (+= -= *= /= %= **=) pada langkah untuk";
  const { tipe, nilai: tanda } = parser.tokenSekarang();
  // An operator that cannot form a step goes through galatKekeliruan, naming what was found. A
  // token that is no operator at all fails in `harapkan` just below with the same basic text.
  if (tipe === "OPERATOR" && !OPERATOR_LANGKAH.has(tanda)) {
    throw galatKekeliruan(parser, `${pesan}, ditemukan '${tanda}'`);
  }
  const operator = parser.harapkan("OPERATOR", pesan);
  const { baris, kolom } = operator;
  const posisiNama = { namaBaris: nama.baris, namaKolom: nama.kolom };
  // `i++` has no right-hand side: the value is just the variable, and `pembaruan` tells that the
  // assignment is really an increment or decrement. Code that reads only `nilai` would see `i =
  // i`.
  if (operator.nilai === "++" || operator.nilai === "--") {
    return {
      tipe: "Assignment",
      nama: nama.nilai,
      nilai: identifierDari(nama),
      pembaruan: operator.nilai,
      baris,
      kolom,
      ...posisiNama,
    };
  }
  const kanan = parser.parseEkspresi();
  const nilai: Ekspresi =
    operator.nilai === "="
      ? kanan
      : {
          tipe: "Biner",
          operator: operator.nilai.slice(0, -1),
          kiri: identifierDari(nama),
          kanan,
          baris,
          kolom,
        };
  return { tipe: "Assignment", nama: nama.nilai, nilai, baris, kolom, ...posisiNama };
}

// `selama` and `lakukan`

export function parseSelama(parser: KeadaanParser): Selama {
  const { baris, kolom } = parser.maju();
  const kondisi = parseKondisiSelama(parser);
  return { tipe: "Selama", kondisi, badan: parseBlok(parser), baris, kolom };
}

/**
 * Shared by `selama` and `lakukan`. The word `selama` must already be consumed, since this starts
 * at the "(".
 */
function parseKondisiSelama(parser: KeadaanParser): Ekspresi {
  parser.harapkan("LPAREN", "Diharapkan '(' setelah 'selama'");
  const kondisi = parser.parseEkspresi();
  parser.harapkan("RPAREN", "Diharapkan ')' setelah kondisi 'selama'");
  return kondisi;
}

/**
 * `lakukan` is not reserved, so only a "{" directly behind it makes it a loop; otherwise it
 * remains usable as a name. The following token is read without a check, so an identifier must not
 * be the last entry of the token list.
 */
export function awalLakukan(parser: KeadaanParser, indeks = parser.posisi): boolean {
  return (
    apakahKata(parser.tokens[indeks], "IDENTIFIER", "lakukan") &&
    parser.tokens[indeks + 1].tipe === "LBRACE"
  );
}

export function parseLakukan(parser: KeadaanParser): LakukanSelama {
  const kata = parser.maju();
  parser.catatPeran(kata, "kata-kunci");
  const { baris, kolom } = kata;
  const badan = parseBlok(parser);
  if (!parser.cekKataKunci("selama")) {
    throw parser.galatDitemukan("Diharapkan 'selama (kondisi);' setelah badan 'lakukan'");
  }
  parser.maju();
  const kondisi = parseKondisiSelama(parser);
  // The closing ";" is required here and its position is kept as the end of the statement, because
  // the loop does not end at its "}".
  const akhir = parser.harapkan(
    "TITIK_KOMA",
    "Diharapkan ';' setelah 'lakukan { ... } selama (...)'",
  );
  return {
    tipe: "LakukanSelama",
    badan,
    kondisi,
    baris,
    kolom,
    akhirBaris: akhir.baris,
    akhirKolom: akhir.kolom,
  };
}

// Labels, `berhenti` and `lanjut`

export function awalBerlabel(parser: KeadaanParser): boolean {
  return parser.cek("IDENTIFIER") && parser.tokenBerikutnya()?.tipe === "TITIK_DUA";
}

export function parseBerlabel(parser: KeadaanParser): Berlabel {
  const token = parser.harapkan("IDENTIFIER", "Diharapkan nama label");
  const label = token.nilai;
  validasiNamaBolehDipakai(token);
  const titikDua = parser.maju();
  parser.catatPeran(titikDua, "titik-dua-label");
  // This has to be determined before parseStatement consumes the statement. It is stored with the
  // label because `lanjut` may only target a loop, while `berhenti` may also name a `pilih`.
  const loop = parser.cekKataKunci("untuk") || parser.cekKataKunci("selama") || awalLakukan(parser);
  if (!loop && !awalPilih(parser)) {
    // The name and colon may be some other construct gone wrong, so bukanLabel gets the first
    // chance to explain it, possibly with a correction. The general message is the fallback.
    const keliru = bukanLabel(parser.tokens, parser.posisi);
    if (keliru) throw galatDi(keliru.letak, keliru.pesan, keliru.perbaikan);
    throw galatDi(
      token,
      `Label "${label}" hanya boleh di depan loop ('untuk', 'selama', 'lakukan') atau 'pilih', ditemukan ${parser.deskripsiToken(parser.tokenSekarang())}`,
    );
  }
  // Only enclosing labels count. Two loops in sequence may share a name, since the first one's
  // label is removed before the second is read.
  if (parser.labelAktif.some((aktif) => aktif.nama === label)) {
    throw galatDi(token, `Label "${label}" sudah dipakai oleh pernyataan yang membungkus ini`);
  }
  const luar = parser.labelAktif;
  // A new array is built instead of pushing onto the old one, so putting `luar` back afterwards
  // restores exactly the outer labels.
  parser.labelAktif = [...luar, { nama: label, loop }];
  const pernyataan: Pernyataan = parser.parseStatement();
  parser.labelAktif = luar;
  const { baris, kolom } = token;
  return {
    tipe: "Berlabel",
    label,
    labelBaris: baris,
    labelKolom: kolom,
    titikDuaBaris: titikDua.baris,
    titikDuaKolom: titikDua.kolom,
    pernyataan,
    baris,
    kolom,
  };
}

/** Whether a loop stands around the statement is for the symbol table to say. */
export function parseKontrolLoop(parser: KeadaanParser): Berhenti | Lanjut {
  const kata = parser.maju();
  const { baris, kolom } = kata;
  const tipe = kata.nilai === "berhenti" ? "Berhenti" : "Lanjut";
  const label = parser.tokenSekarang();
  if (label.tipe !== "IDENTIFIER") {
    parser.harapkan("TITIK_KOMA", `Diharapkan ';' setelah '${kata.nilai}'`);
    return { tipe, baris, kolom };
  }
  // An identifier behind the word is normally its label, even on the next line if that label is
  // active. An unknown one on another line is treated as the start of the next statement: for
  // `berhenti` followed by a line `x = 1;`, `harapkan` meets `x` and reports the absent ";" rather
  // than an unknown label.
  const dikenal = parser.labelAktif.some(({ nama }) => nama === label.nilai);
  if (!dikenal && label.baris !== kata.baris) {
    // The line only lacks its ";", and the next one begins with a word.
    parser.harapkan("TITIK_KOMA", `Diharapkan ';' setelah '${kata.nilai}'`);
  }
  parser.maju();
  periksaLabel(parser, label, label.nilai, tipe);
  parser.harapkan("TITIK_KOMA", `Diharapkan ';' setelah '${kata.nilai} ${label.nilai}'`);
  const { nilai, baris: labelBaris, kolom: labelKolom } = label;
  return { tipe, label: nilai, labelBaris, labelKolom, baris, kolom };
}

function periksaLabel(
  parser: KeadaanParser,
  token: Token,
  nama: string,
  tipe: "Berhenti" | "Lanjut",
): void {
  // Names are unique within the list because parseBerlabel refuses duplicates, so the first match
  // is the only one.
  const aktif = parser.labelAktif.find((label) => label.nama === nama);
  if (aktif === undefined) {
    const catatan =
      parser.labelAktif.length === 0
        ? "tidak ada label yang membungkus pernyataan ini; label tak menembus batas fungsi"
        : `label yang berlaku: ${parser.labelAktif.map((label) => label.nama).join(", ")}`;
    throw galatDi(token, `Label "${nama}" tidak dikenal di sini (${catatan})`);
  }
  if (tipe === "Lanjut" && !aktif.loop) {
    throw galatDi(
      token,
      `"lanjut ${nama}": label "${nama}" milik 'pilih', bukan loop (gunakan 'berhenti' atau beri label pada loop)`,
    );
  }
}
