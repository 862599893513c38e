/**
 * The files with which code editors that read TextMate grammars colour and edit Kawung. They are made
 * from the lexicon, so a word added to the language is coloured there too.
 */
import { KATA_KAWUNG, TANDA_SEBELUM_OPERAN } from "../inti/garis-miring.ts";
import { LEKSIKON } from "./leksikon.ts";

type Aturan =
  | { include: string }
  | {
      name?: string;
      match?: string;
      begin?: string;
      beginCaptures?: Tangkapan;
      end?: string;
      endCaptures?: Tangkapan;
      captures?: Tangkapan;
      patterns?: Aturan[];
    };
/** Number of a group → what it is. */
type Tangkapan = Record<string, { name: string } | { patterns: Aturan[] }>;

export interface Grammar {
  $schema: string;
  name: string;
  scopeName: string;
  fileTypes: string[];
  patterns: Aturan[];
  /** Scope selector → rules that win over those of the grammar at work there. */
  injections: Record<string, { patterns: Aturan[] }>;
  repository: Record<string, Aturan>;
}

/** Not preceded, and not followed, by a character of a name. */
const SEBELUM = "(?<![\\p{L}\\p{N}_$])";
const SESUDAH = "(?![\\p{L}\\p{N}_$])";
const NAMA = "[\\p{L}_$][\\p{L}\\p{N}_$]*";
/** Like `SEBELUM`, and no member access either. */
const BUKAN_ANGGOTA = "(?<![\\p{L}\\p{N}_$.])";

/** What a regular expression stands behind. A slash there would rather be the end of another one. */
const SEBELUM_REGEX = [
  "^",
  `[${TANDA_SEBELUM_OPERAN.replace("/", "").replace(/[[^-]/g, "\\$&")}]`,
  ...[...KATA_KAWUNG.sebelumOperan].map((kata) => `\\b${kata}`),
].join("|");

const NAMA_IMPOR = "keyword.control.import.kawung";
const KENDALI = "keyword.control.kawung";
const BUKA_SISIPAN = "punctuation.section.embedded.begin.kawung";
const TUTUP_SISIPAN = "punctuation.section.embedded.end.kawung";
const BUKA_INTERPOLASI = "punctuation.definition.template-expression.begin.kawung";
const TUTUP_INTERPOLASI = "punctuation.definition.template-expression.end.kawung";

export function buatGrammar(): Grammar {
  return {
    $schema: "https://raw.githubusercontent.com/martinring/tmlanguage/master/tmlanguage.json",
    name: "Kawung",
    scopeName: "source.kawung",
    fileTypes: ["indo", "kwg"],
    patterns: [
      "#komentar",
      "#blok-html",
      "#blok-klien",
      "#blok-js",
      "#pakai-pustaka",
      "#pakai-pustaka-banyak",
      "#pakai",
      "#deklarasi-fungsi",
      "#ekspresi",
    ].map(sertakan),
    // The grammar of HTML knows of no insertion in the values of its attributes.
    injections: {
      "L:string.quoted.double.html, L:string.quoted.single.html, L:string.unquoted.html": {
        patterns: [sertakan("#interpolasi")],
      },
    },
    repository: {
      ...aturanBlok(),
      ...aturanImpor(),
      "deklarasi-fungsi": {
        match: `${SEBELUM}(fungsi)\\s+(${NAMA})`,
        captures: tangkapan({
          1: "storage.type.function.kawung",
          2: "entity.name.function.kawung",
        }),
      },
      ekspresi: { patterns: polaEkspresi() },
      ...aturanLiteral(),
    },
  };
}

export function buatKonfigurasiBahasa() {
  const kurung = [
    ["{", "}"],
    ["[", "]"],
    ["(", ")"],
  ];
  return {
    comments: { lineComment: "//", blockComment: ["/*", "*/"] },
    brackets: kurung,
    autoClosingPairs: [
      { open: "{", close: "}" },
      { open: "[", close: "]" },
      { open: "(", close: ")" },
      { open: '"', close: '"', notIn: ["string"] },
      { open: "'", close: "'", notIn: ["string", "comment"] },
      { open: "`", close: "`", notIn: ["string", "comment"] },
      { open: "/*", close: " */", notIn: ["string"] },
    ],
    surroundingPairs: [...kurung, ['"', '"'], ["'", "'"], ["`", "`"]],
    indentationRules: {
      increaseIndentPattern: "^.*\\{[^}\"']*$|^.*\\([^)\"']*$|^.*\\[[^\\]\"']*$",
      decreaseIndentPattern: "^\\s*[}\\])].*$",
    },
    folding: {
      markers: { start: "^\\s*//\\s*#region\\b", end: "^\\s*//\\s*#endregion\\b" },
    },
    wordPattern: "(-?\\d*\\.\\d\\w*)|([\\p{L}_$][\\p{L}\\p{N}_$]*)",
  };
}

export function serial(nilai: unknown): string {
  return `${JSON.stringify(nilai, null, 2)}\n`;
}

function aturanBlok(): Record<string, Aturan> {
  const [klien, jsAsli] = LEKSIKON.blokMentah;
  return {
    komentar: {
      patterns: [
        { name: "comment.line.double-slash.kawung", match: "//.*$" },
        { name: "comment.block.kawung", begin: "/\\*", end: "\\*/" },
      ],
    },
    "blok-html": {
      begin: `${SEBELUM}(${LEKSIKON.blokHtml})\\s*(\\{)`,
      beginCaptures: tangkapan({ 1: "keyword.control.html.kawung", 2: BUKA_SISIPAN }),
      end: "\\}",
      endCaptures: tangkapan({ 0: TUTUP_SISIPAN }),
      name: "meta.embedded.block.html.kawung",
      patterns: isiHtml(),
    },
    interpolasi: {
      begin: "\\{\\{",
      beginCaptures: tangkapan({ 0: BUKA_INTERPOLASI }),
      end: "\\}\\}",
      endCaptures: tangkapan({ 0: TUTUP_INTERPOLASI }),
      name: "meta.template.expression.kawung",
      patterns: isiKode(),
    },
    // Without rules of their own, inner braces would end the block or insertion around them.
    "kurawal-seimbang": { begin: "\\{", end: "\\}", patterns: isiHtml() },
    "kurawal-kode": { begin: "\\{", end: "\\}", patterns: isiKode() },
    "blok-klien": blokBaris(klien, "meta.embedded.block.klien.kawung", isiKode()),
    "blok-js": blokBaris(jsAsli, "meta.embedded.block.javascript.kawung", [sertakan("source.js")]),
  };
}

/** A block whose first word begins its line. */
function blokBaris(kata: string, name: string, patterns: Aturan[]): Aturan {
  return {
    begin: `^\\s*(${kata})\\s*(\\{)`,
    beginCaptures: tangkapan({ 1: "keyword.control.raw.kawung", 2: BUKA_SISIPAN }),
    end: "\\}",
    endCaptures: tangkapan({ 0: TUTUP_SISIPAN }),
    name,
    patterns,
  };
}

function isiKode(): Aturan[] {
  return ["#blok-html", "#kurawal-kode", "#ekspresi"].map(sertakan);
}

function isiHtml(): Aturan[] {
  return ["#interpolasi", "#kurawal-seimbang", "text.html.basic"].map(sertakan);
}

function aturanImpor(): Record<string, Aturan> {
  const [pakai, dari] = LEKSIKON.directiveBaris;
  return {
    pakai: {
      match: `^\\s*(${pakai})\\s+(${NAMA})\\s+(${dari})${SESUDAH}`,
      captures: tangkapan({ 1: NAMA_IMPOR, 2: "entity.name.type.class.kawung", 3: NAMA_IMPOR }),
    },
    "pakai-pustaka": {
      match: `^\\s*(pakai|ekspor)\\s*\\{([^{}]*)\\}\\s*(dari)${SESUDAH}`,
      captures: {
        1: { name: NAMA_IMPOR },
        2: { patterns: daftarNamaImpor() },
        3: { name: NAMA_IMPOR },
      },
    },
    "pakai-pustaka-banyak": {
      begin: "^\\s*(pakai|ekspor)\\s*\\{(?![^}]*\\})",
      beginCaptures: tangkapan({ 1: NAMA_IMPOR }),
      end: `(\\})\\s*(dari)${SESUDAH}`,
      endCaptures: tangkapan({ 2: NAMA_IMPOR }),
      patterns: daftarNamaImpor(),
    },
  };
}

function daftarNamaImpor(): Aturan[] {
  return [
    sertakan("#komentar"),
    { name: NAMA_IMPOR, match: `${SEBELUM}sebagai${SESUDAH}` },
    { name: "variable.other.readwrite.kawung", match: NAMA },
  ];
}

function aturanLiteral(): Record<string, Aturan> {
  const lepas: Aturan = { name: "constant.character.escape.kawung", match: "\\\\." };
  return {
    string: {
      patterns: [
        { name: "string.quoted.double.kawung", begin: '"', end: '"|$', patterns: [lepas] },
        { name: "string.quoted.single.kawung", begin: "'", end: "'|$", patterns: [lepas] },
      ],
    },
    templat: {
      name: "string.template.kawung",
      begin: "`",
      end: "`",
      patterns: [
        lepas,
        {
          name: "meta.template.expression.kawung",
          begin: "\\$\\{",
          end: "\\}",
          patterns: isiKode(),
        },
      ],
    },
    angka: {
      name: "constant.numeric.kawung",
      match: `${SEBELUM}(?:0[xX][0-9a-fA-F_]+n?|0[bB][01_]+n?|0[oO][0-7_]+n?|\\d[\\d_]*\\.?\\d*(?:[eE][+-]?\\d+)?n?|\\.\\d+)`,
    },
  };
}

/** The first rule that matches wins, so the order matters. */
function polaEkspresi(): Aturan[] {
  const { operatorKata, operatorKataKunci, globalHost, fungsiGlobal } = LEKSIKON;
  const variabelHost = globalHost.filter((nama) => !fungsiGlobal.includes(nama));
  return [
    ...["#komentar", "#string", "#templat", "#angka"].map(sertakan),
    kata("storage.type.kawung", LEKSIKON.deklarasi),
    kata(KENDALI, LEKSIKON.kontrol),
    ...polaKontekstual(),
    kata("keyword.operator.word.kawung", [...operatorKata, ...operatorKataKunci]),
    kata("constant.language.boolean.kawung", LEKSIKON.literalBoolean),
    kata("constant.language.null.kawung", LEKSIKON.literalKosong),
    kata("support.class.builtin.kawung", LEKSIKON.objekBawaan),
    ...Object.entries(LEKSIKON.anggotaBawaan).map(([objek, anggota]) => ({
      match: `(?<=\\b${objek}\\.)${pilihan([...anggota].sort((a, b) => b.length - a.length))}${SESUDAH}`,
      name: "support.function.builtin.kawung",
    })),
    {
      name: "support.variable.property.builtin.kawung",
      match: `(?<=\\.)${pilihan(LEKSIKON.aliasAnggota)}${SESUDAH}`,
    },
    kata("support.function.host.kawung", fungsiGlobal),
    kata("support.variable.host.kawung", variabelHost),
    { name: "entity.name.function.call.kawung", match: `${SEBELUM}${NAMA}(?=\\s*\\()` },
    { name: "storage.type.function.arrow.kawung", match: "=>" },
    {
      name: "string.regexp.kawung",
      match: `(?<=${SEBELUM_REGEX})(\\s*)(/(?![/*])(?:\\\\.|\\[(?:\\\\.|[^\\]\\\\\\n])*\\]|[^/\\\\\\[\\n])+/[dgimsuvy]*)${SESUDAH}`,
      captures: tangkapan({ 2: "string.regexp.kawung" }),
    },
    { name: "keyword.operator.kawung", match: "[+\\-*/%=<>]" },
    { name: "keyword.operator.spread.kawung", match: "\\.\\.\\." },
    { name: "punctuation.separator.kawung", match: "[,;.:?]" },
  ];
}

/** Words that are keywords only where they stand. */
function polaKontekstual(): Aturan[] {
  const pola = (name: string, match: string): Aturan => ({ name, match: BUKAN_ANGGOTA + match });
  return [
    {
      match: `${BUKAN_ANGGOTA}(untuk)(?:\\s+(tunggu))?\\s*\\(\\s*(tetap|ubah)\\s+(?:${NAMA}|\\[[^\\]]*\\]|\\{[^}]*\\})\\s+(dari|dalam)${SESUDAH}`,
      captures: tangkapan({ 1: KENDALI, 2: KENDALI, 3: "storage.type.kawung", 4: KENDALI }),
    },
    pola(
      KENDALI,
      "(?:pilih(?=\\s*\\([^)]*\\)\\s*\\{)|lakukan(?=\\s*\\{)|bawaan(?=\\s*:)|kasus(?=\\s+[^=;(]*:))",
    ),
    pola(
      "keyword.control.export.kawung",
      `ekspor(?=\\s+(?:tetap|fungsi|kelas|asinkron|pembangkit)${SESUDAH})`,
    ),
    pola(
      "storage.modifier.generator.kawung",
      "pembangkit(?=\\s+(?:fungsi\\b|[\\p{L}_$\\[\"'0-9]))",
    ),
    pola(
      "keyword.control.flow.yield.kawung",
      "hasilkan(?:_dari)?(?=\\s+[\\p{L}\\p{N}_$\"'\\x60\\[({!+\\-]|\\s*[;)\\]},])",
    ),
    pola(
      "storage.type.class.kawung",
      `kelas(?=\\s+${NAMA}\\s*(?:\\{|turunan${SESUDAH})|\\s*\\{|\\s+turunan\\s+[\\p{L}_$(])`,
    ),
    pola("storage.modifier.extends.kawung", "turunan(?=\\s+[\\p{L}_$(])"),
    pola("storage.modifier.static.kawung", "statis(?=\\s*\\{|\\s+[\\p{L}_$#\\[\"'0-9])"),
    pola(KENDALI, "konstruktor(?=\\s*\\()"),
    pola("variable.language.super.kawung", "induk(?=\\s*[(.\\[])"),
    { name: "variable.other.property.private.kawung", match: `#${NAMA}` },
  ];
}

function sertakan(include: string): Aturan {
  return { include };
}

function kata(name: string, daftar: readonly string[]): Aturan {
  return { name, match: SEBELUM + pilihan(daftar) + SESUDAH };
}

function pilihan(daftar: readonly string[]): string {
  return `(?:${daftar.join("|")})`;
}

function tangkapan(nama: Record<number, string>): Tangkapan {
  return Object.fromEntries(Object.entries(nama).map(([nomor, name]) => [nomor, { name }]));
}
