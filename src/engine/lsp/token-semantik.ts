/** Colours by meaning: what each word of a script is, in the protocol's compact form. */
import {
  apakahDalamOperator,
  apakahHapusUnary,
  apakahTitikAkses,
  type Token,
} from "../inti/token.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import {
  LEKSIKON,
  MODIFIER_TOKEN,
  type ModifierToken,
  TIPE_TOKEN,
  type TipeTokenSemantik,
} from "./leksikon.ts";
import { type InfoNama, kunciPosisi, ModelDokumen } from "./model.ts";

/** What a step colours takes about a millisecond. */
const TOKEN_PER_LANGKAH = 500;

/** Line and column count from 0. */
export interface EntriToken {
  baris: number;
  kolom: number;
  /**
   * Counted in UTF-16 code units, like every length and column here, since they come from string
   * lengths and indexes.
   */
  panjang: number;
  tipe: TipeTokenSemantik;
  modifier: readonly ModifierToken[];
}

type Klasifikasi = Pick<EntriToken, "tipe" | "modifier">;

/**
 * Sticky, so it matches exactly at `lastIndex` and nowhere later. The prefixed form stands first:
 * the decimal branch would take just the `0` of `0x1F`.
 */
const POLA_ANGKA = /0[xXbBoO][0-9a-fA-F_]+|\d[\d_]*\.?\d*(?:[eE][+-]?\d+)?|\.\d+/y;
/**
 * The runs of white space are captured too, because `warnaiBaris` adds up the lengths of the
 * groups to find the columns.
 */
const POLA_IMPOR = /^(\s*)pakai(\s+)([\p{L}_$][\p{L}\p{N}_$]*)(\s+)dari\s/u;
const POLA_BLOK = /^(\s*)(klien|js_asli)\s*\{/;

/**
 * A type is sent as its index in `TIPE_TOKEN`, so reordering that list changes what the numbers
 * mean to the client.
 */
const KODE_TIPE = new Map(TIPE_TOKEN.map((tipe, kode) => [tipe, kode]));
/**
 * One bit for each modifier by its index: the first is 1, the second 2, the third 4.
 */
const BIT_MODIFIER = new Map(MODIFIER_TOKEN.map((modifier, i) => [modifier, 1 << i]));
const OBJEK_BAWAAN = new Set(LEKSIKON.objekBawaan);
const ALIAS_ANGGOTA = new Set(LEKSIKON.aliasAnggota);
const GLOBAL_HOST = new Set(LEKSIKON.globalHost);
const FUNGSI_GLOBAL = new Set(LEKSIKON.fungsiGlobal);

const KATA_KUNCI: Klasifikasi = { tipe: "keyword", modifier: [] };
const OPERATOR: Klasifikasi = { tipe: "operator", modifier: [] };
const PUSTAKA_BAWAAN: readonly ModifierToken[] = ["defaultLibrary"];
/** No keywords for the tokenizer, yet keywords where the word of a declaration or its name follows. */
const KATA_SEBELUM_NAMA = new Set(["ekspor", "ambil", "atur"]);
const AWAL_NAMA: ReadonlySet<Token["tipe"]> = new Set<Token["tipe"]>([
  "KATA_KUNCI",
  "IDENTIFIER",
  "PRIVAT",
]);

/** For tests, and for programs that load the engine's modules. */
export function tokenSemantikPenuh(teks: string, model?: ModelDokumen): { data: number[] } {
  return { data: kodekan(hitungToken(teks, model)) };
}

/** The same in steps, for long texts. */
export function* tokenSemantikBertahap(model: ModelDokumen): Bertahap<{ data: number[] }> {
  const token = yield* warnai(model);
  yield;
  // Encoding runs in one go, after the pause above.
  return { data: kodekan(token) };
}

/** Five whole numbers for each token, its place relative to the one before. */
export function kodekan(entri: readonly EntriToken[]): number[] {
  const data: number[] = [];
  // Starting from 0, 0 makes the first token's place absolute. Tokens at (2, 4), (2, 10) and (3,
  // 1) begin their groups with 2, 4, then 0, 6, then 1, 1: the column is relative just while the
  // line stays the same. The entries must therefore come sorted.
  let [barisLalu, kolomLalu] = [0, 0];
  for (const { baris, kolom, panjang, tipe, modifier } of entri) {
    data.push(
      baris - barisLalu,
      baris === barisLalu ? kolom - kolomLalu : kolom,
      panjang,
      KODE_TIPE.get(tipe) ?? 0,
      modifier.length === 0 ? 0 : bitDari(modifier),
    );
    [barisLalu, kolomLalu] = [baris, kolom];
  }
  return data;
}

function bitDari(modifier: readonly ModifierToken[]): number {
  // Modifiers are joined by OR, so a repeated one changes nothing and one without a bit adds 0.
  return modifier.reduce((bit, satu) => bit | (BIT_MODIFIER.get(satu) ?? 0), 0);
}

/** In the order of the text, without overlaps. */
export function hitungToken(teks: string, model?: ModelDokumen): EntriToken[] {
  // A model passed in is reused when it was built from this very text; otherwise its positions
  // would belong to other text, and a new one is built.
  return sekaligus(warnai(model?.teks === teks ? model : new ModelDokumen(teks)));
}

/**
 * A model that is not ready gives no colours at all. Otherwise the words are prepared first, then
 * tokens and lines are coloured, and last the list is put in order.
 */
function* warnai(model: ModelDokumen): Bertahap<EntriToken[]> {
  if (!model.siap) return [];
  yield* model.siapkanKata();
  const token = yield* new PewarnaToken(model).kumpulkan();
  yield;
  return tanpaTumpangTindih(token);
}

/** `deklarasi` tells that the name is declared right here. */
function klasifikasiDeklarasi(info: InfoNama, deklarasi: boolean): Klasifikasi {
  const dasar: readonly ModifierToken[] = deklarasi ? ["declaration"] : [];
  switch (info.jenis) {
    case "parameter":
      return { tipe: "parameter", modifier: dasar };
    case "tetap":
      // `readonly` is given at uses too, unlike `declaration`.
      return { tipe: "variable", modifier: [...dasar, "readonly"] };
    case "fungsi": {
      // `async` marks the declaration alone; a later use of the same function gets no modifier.
      const asinkron = deklarasi && info.asinkron === true;
      return { tipe: "function", modifier: asinkron ? ["declaration", "async"] : dasar };
    }
    case "komponen":
    case "kelas":
      return { tipe: "class", modifier: dasar };
    case "label":
      return { tipe: "label", modifier: dasar };
    default:
      return { tipe: "variable", modifier: dasar };
  }
}

/**
 * Makes two passes into one list: first the model's tokens, then the lines as written, for what
 * the prepared source lacks. The list is thus not in text order until `tanpaTumpangTindih` has
 * sorted it.
 */
class PewarnaToken {
  private readonly model: ModelDokumen;
  /** The prepared source differs from the text where imports and blocks stood. */
  private readonly barisBersih: readonly string[];
  private readonly hasil: EntriToken[] = [];

  constructor(model: ModelDokumen) {
    this.model = model;
    this.barisBersih = model.sumberBersih.split("\n");
  }

  *kumpulkan(): Bertahap<EntriToken[]> {
    const { tokens, barisAsli } = this.model;
    // Pauses at index 0, 500, 1000 and so on, so a caller gets control back during a long text.
    for (const [i, token] of tokens.entries()) {
      this.warnai(token, i);
      if (i % TOKEN_PER_LANGKAH === 0) yield;
    }
    yield;
    // Lines are handed on counting from 1, as tokens do; `tambah` takes the 1 off again.
    for (const [baris, isi] of barisAsli.entries()) this.warnaiBaris(isi, baris + 1);
    return this.hasil;
  }

  /**
   * Token types without a case, such as brackets and commas, get no colour.
   */
  private warnai(token: Token, i: number): void {
    switch (token.tipe) {
      case "KATA_KUNCI":
      case "BOOLEAN":
      case "LITERAL_KOSONG":
        this.tambahTertulis(token, token.nilai, KATA_KUNCI);
        return;
      case "OPERATOR_KATA":
        this.tambahTertulis(token, token.nilai, OPERATOR);
        return;
      case "ANGKA":
        // The length is measured in the line as written, not taken from `nilai`. A length of 0
        // makes `tambah` drop the token.
        this.tambah(token, panjangAngka(this.barisAsli(token), token.kolom - 1), "number");
        return;
      case "REGEX":
        this.tambahTertulis(token, token.nilai, { tipe: "regexp", modifier: [] });
        return;
      case "STRING":
        this.tambah(token, panjangString(this.barisAsli(token), token.kolom - 1), "string");
        return;
      case "PRIVAT":
        this.tambahTertulis(token, token.nilai, { tipe: this.tipeAnggota(i), modifier: [] });
        return;
      case "IDENTIFIER":
        if (this.tertulis(token, token.nilai)) {
          const { tipe, modifier } = this.klasifikasi(token, token.nilai, i);
          this.tambah(token, token.nilai.length, tipe, modifier);
        }
    }
  }

  /**
   * The first rule that fits wins, so the order matters: positions the model knows come first,
   * then operators and `hapus`, then members after a dot, named arguments and object keys. What is
   * left is a plain name and goes to `klasifikasiNama`.
   */
  private klasifikasi(token: Token, nama: string, i: number): Klasifikasi {
    const { model } = this;
    const { tokens } = model;
    const [sebelum, sesudah] = [tokens[i - 1], tokens[i + 1]];
    const kunci = kunciPosisi(token.baris, token.kolom);
    if (model.posisiKataKontekstual.has(kunci)) return KATA_KUNCI;
    const anggota = model.posisiKunciAnggota.get(kunci);
    if (anggota) return { tipe: anggota, modifier: ["declaration"] };
    if (apakahDalamOperator(sebelum, token)) return OPERATOR;
    if (nama === "dalam" && sebelum?.tipe === "PRIVAT") return OPERATOR;
    if (apakahHapusUnary(sebelum, token, sesudah)) return KATA_KUNCI;
    if (sebelum && apakahTitikAkses(sebelum.tipe)) {
      // In `a.b` with `b` at `i`, the dot is at `i - 1` and the object at `i - 2`.
      const bawaan = ALIAS_ANGGOTA.has(nama) || this.anggotaBawaan(tokens[i - 2], nama);
      return { tipe: this.tipeAnggota(i), modifier: bawaan ? PUSTAKA_BAWAAN : [] };
    }
    if (model.posisiArgBernama.has(kunci)) return { tipe: "parameter", modifier: [] };
    // A name before a colon counts as an object key only straight after `{` or a comma; elsewhere
    // it may be a name in use.
    if (sesudah?.tipe === "TITIK_DUA" && (sebelum?.tipe === "LBRACE" || sebelum?.tipe === "KOMA")) {
      return { tipe: "property", modifier: [] };
    }
    return this.klasifikasiNama(token, nama, i);
  }

  private klasifikasiNama(token: Token, nama: string, i: number): Klasifikasi {
    const { model } = this;
    // An entry that starts here but bears another name does not describe this token and is
    // ignored.
    const mulai = model.entriMulai(token.baris, token.kolom);
    const entri = mulai?.nama === nama ? mulai : null;
    // A search by name is the fallback inside a region with errors, where the model may hold no
    // entry. Keys are left out, because a key that shares a variable's name does not refer to it.
    const dicari =
      !entri && model.dalamGalat(token) && !model.adalahKunci(model.indeksTokenMulai(token));
    const info = dicari ? model.cariNama(nama, token) : entri?.info;
    // Declarations are settled before the built-in lists below, so a script's own variable named
    // like a built-in object is coloured as a variable.
    if (info) return klasifikasiDeklarasi(info, entri?.peran === "deklarasi");
    const sesudah = model.tokens[i + 1]?.tipe;
    if (KATA_SEBELUM_NAMA.has(nama) && AWAL_NAMA.has(sesudah)) return KATA_KUNCI;
    if (OBJEK_BAWAAN.has(nama)) return { tipe: "namespace", modifier: PUSTAKA_BAWAAN };
    if (GLOBAL_HOST.has(nama)) {
      return {
        tipe: FUNGSI_GLOBAL.has(nama) ? "function" : "variable",
        modifier: PUSTAKA_BAWAAN,
      };
    }
    // An unknown name is judged by its use: with `(` right behind it, it is a function.
    return { tipe: sesudah === "LPAREN" ? "function" : "variable", modifier: [] };
  }

  private tipeAnggota(i: number): "method" | "property" {
    return this.model.tokens[i + 1]?.tipe === "LPAREN" ? "method" : "property";
  }

  /**
   * True when the object is a built-in one that no declaration hides at this place. Each name in
   * `objekBawaan` needs its list in `anggotaBawaan`, since the lookup has no fallback.
   */
  private anggotaBawaan(objek: Token | undefined, nama: string): boolean {
    return (
      objek?.tipe === "IDENTIFIER" &&
      OBJEK_BAWAAN.has(objek.nilai) &&
      LEKSIKON.anggotaBawaan[objek.nilai].includes(nama) &&
      this.model.cariNama(objek.nilai, objek) === null
    );
  }

  /** Import lines and block headers are gone from the source that the tokens come from. */
  private warnaiBaris(isi: string, baris: number): void {
    const blok = POLA_BLOK.exec(isi);
    const impor = POLA_IMPOR.exec(isi);
    if (impor) {
      const [, awal, spasi, nama, jeda] = impor;
      // Columns count from 1. In `  pakai  Kartu dari "x"` the name stands at 2 + 5 + 2 + 1 = 10,
      // and `dari` at 10 + 5 + 1 = 16.
      const kolomNama = awal.length + "pakai".length + spasi.length + 1;
      this.tambah({ baris, kolom: awal.length + 1 }, "pakai".length, "keyword");
      this.tambah({ baris, kolom: kolomNama }, nama.length, "class", ["declaration"]);
      const kolomDari = kolomNama + nama.length + jeda.length;
      this.tambah({ baris, kolom: kolomDari }, "dari".length, "keyword");
    } else if (blok) {
      // Just the word is coloured, without its brace.
      this.tambah({ baris, kolom: blok[1].length + 1 }, blok[2].length, "keyword");
    }
  }

  private tambahTertulis(token: Token, teks: string, { tipe, modifier }: Klasifikasi): void {
    if (this.tertulis(token, teks)) this.tambah(token, teks.length, tipe, modifier);
  }

  /** Whether both the text and the source of the tokens hold a token's text at its place. */
  private tertulis({ baris, kolom }: Token, teks: string): boolean {
    // Tokens carry positions of the prepared source, but colours are laid over the text as
    // written. Where the two differ, a token could colour characters that are not its own.
    const [asli, bersih] = [this.model.barisAsli[baris - 1], this.barisBersih[baris - 1]];
    return (
      asli?.startsWith(teks, kolom - 1) === true && bersih?.startsWith(teks, kolom - 1) === true
    );
  }

  private barisAsli({ baris }: Token): string {
    return this.model.barisAsli[baris - 1] ?? "";
  }

  /**
   * Every entry passes through here, which turns places counted from 1 into places counted from 0.
   */
  private tambah(
    { baris, kolom }: { baris: number; kolom: number },
    panjang: number,
    tipe: TipeTokenSemantik,
    modifier: readonly ModifierToken[] = [],
  ): void {
    const isi = this.model.barisAsli[baris - 1];
    // An entry must lie wholly within its line: column 5 with length 3 needs at least 7
    // characters. Lengths of 0 from the measuring functions below end here too.
    if (isi === undefined || panjang <= 0 || kolom - 1 + panjang > isi.length) return;
    this.hasil.push({ baris: baris - 1, kolom: kolom - 1, panjang, tipe, modifier });
  }
}

function panjangAngka(baris: string, kolom: number): number {
  // The pattern is shared and keeps its position between calls, so it is set before each match.
  POLA_ANGKA.lastIndex = kolom;
  return POLA_ANGKA.exec(baris)?.[0].length ?? 0;
}

/** Both quotes included; 0 when the string does not end on its line. */
function panjangString(baris: string, kolom: number): number {
  const kutip = baris[kolom];
  // Text in any other kind of quotes gives 0 and so gets no entry.
  if (kutip !== '"' && kutip !== "'") return 0;
  for (let i = kolom + 1; i < baris.length; i++) {
    // A backslash takes the next character with it: `"a\"b"` ends at its last quote and gives 6.
    if (baris[i] === "\\") i++;
    else if (baris[i] === kutip) return i + 1 - kolom;
  }
  return 0;
}

/**
 * Sorts the given list in place. The sort is stable, so of two entries at the same place the one
 * added first stays, which prefers the token pass to the line pass.
 */
function tanpaTumpangTindih(entri: EntriToken[]): EntriToken[] {
  entri.sort((a, b) => a.baris - b.baris || a.kolom - b.kolom);
  let lalu: EntriToken | undefined;
  return entri.filter((kini) => {
    // Compared with the last entry that was kept; dropped ones do not count. After one at column 3
    // with length 5, column 7 is dropped and column 8 is kept.
    if (lalu?.baris === kini.baris && kini.kolom < lalu.kolom + lalu.panjang) return false;
    lalu = kini;
    return true;
  });
}
