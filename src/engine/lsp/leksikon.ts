/** The language's words as completion, hover, colours and the grammar share them. */
import { OBJEK_BAWAAN } from "../bahasa/bawaan.ts";
import { NAMA_GLOBAL_HOST } from "../bahasa/global-host.ts";
import { KATA_KUNCI, KATA_KUNCI_KOSONG, KATA_KUNCI_LITERAL } from "../bahasa/kata-kunci.ts";
import { ALIAS_ANGGOTA } from "../bahasa/metode.ts";
import { OPERATOR_KATA } from "../bahasa/operator.ts";

/** Lists are longest first unless a field says otherwise: the grammar tries them in that order. */
export interface Leksikon {
  deklarasi: readonly string[];
  kontrol: readonly string[];
  operatorKataKunci: readonly string[];
  operatorKata: readonly string[];
  literalBoolean: readonly string[];
  literalKosong: readonly string[];
  /** The words of an import line, in their order there. */
  directiveBaris: readonly [string, string];
  blokMentah: readonly [klien: string, jsAsli: string];
  blokHtml: string;
  objekBawaan: readonly string[];
  /** Built-in object → its members, both in the order of the language's table. */
  anggotaBawaan: Readonly<Record<string, readonly string[]>>;
  aliasAnggota: readonly string[];
  globalHost: readonly string[];
  /** Those of `globalHost` that are functions. */
  fungsiGlobal: readonly string[];
  /** Keywords without a place in the groups above. */
  takTergolong: readonly string[];
}

/** The number with which a client names a type is its index. */
export const TIPE_TOKEN = Object.freeze([
  "keyword",
  "string",
  "number",
  "operator",
  "function",
  "method",
  "variable",
  "parameter",
  "property",
  "class",
  "namespace",
  "label",
  "regexp",
] as const);
export type TipeTokenSemantik = (typeof TIPE_TOKEN)[number];

/** The bit of a modifier is 1 shifted left by its index. */
export const MODIFIER_TOKEN = Object.freeze([
  "declaration",
  "readonly",
  "defaultLibrary",
  "async",
] as const);
export type ModifierToken = (typeof MODIFIER_TOKEN)[number];

/** Host globals that the editor never offers or colours. */
export const GLOBAL_TERSEMBUNYI: ReadonlySet<string> = new Set(["__kwg", "console"]);

const DEKLARASI = "tetap ubah fungsi asinkron".split(" ");
const KONTROL =
  "jika atau_jika melainkan untuk selama berhenti lanjut kembalikan lempar coba tangkap akhirnya awakutu".split(
    " ",
  );
const OPERATOR_KATA_KUNCI = "jenis_dari baru tunggu".split(" ");
const POLA_FUNGSI_GLOBAL = /^(?:set|clear|queue|fetch)/;

export const LEKSIKON = bangunLeksikon();

export function bangunLeksikon(): Leksikon {
  const kataKunci = (kata: readonly string[]) => urut(kata.filter((k) => KATA_KUNCI.has(k)));
  const globalHost = urut(NAMA_GLOBAL_HOST.filter((nama) => !GLOBAL_TERSEMBUNYI.has(nama)));
  const tergolong = new Set([...DEKLARASI, ...KONTROL, ...OPERATOR_KATA_KUNCI]);
  const anggotaBawaan = Array.from(OBJEK_BAWAAN, ([nama, anggota]) => [
    nama,
    Object.freeze([...anggota.keys()]),
  ]);
  const leksikon: Leksikon = {
    deklarasi: kataKunci(DEKLARASI),
    kontrol: kataKunci(KONTROL),
    operatorKataKunci: kataKunci(OPERATOR_KATA_KUNCI),
    operatorKata: urut(OPERATOR_KATA.keys()),
    literalBoolean: urut(KATA_KUNCI_LITERAL.keys()),
    literalKosong: urut(KATA_KUNCI_KOSONG.keys()),
    directiveBaris: Object.freeze(["pakai", "dari"] as const),
    blokMentah: Object.freeze(["klien", "js_asli"] as const),
    blokHtml: "html",
    objekBawaan: urut(OBJEK_BAWAAN.keys()),
    anggotaBawaan: Object.freeze(Object.fromEntries(anggotaBawaan)),
    aliasAnggota: urut(ALIAS_ANGGOTA.keys()),
    globalHost,
    fungsiGlobal: Object.freeze(globalHost.filter((nama) => POLA_FUNGSI_GLOBAL.test(nama))),
    takTergolong: Object.freeze([...KATA_KUNCI.keys()].filter((k) => !tergolong.has(k))),
  };
  return Object.freeze(leksikon);
}

function urut(kata: Iterable<string>): readonly string[] {
  return Object.freeze([...kata].sort((a, b) => b.length - a.length || (a < b ? -1 : 1)));
}
