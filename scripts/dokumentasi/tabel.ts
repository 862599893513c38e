/**
 * The reference tables. What a row names, and what that is in JavaScript, comes from the tables by which
 * the engine itself works; a document adds the meaning of each name, and can neither forget nor invent one.
 */
import type { DocBlock, DocSpan } from "../../src/docs/document.ts";
import { ATURAN_BAWAAN } from "../../src/engine/analisis/registri.ts";
import { PADANAN_KAWUNG } from "../../src/engine/bahasa/kata-cadangan-js.ts";
import {
  KATA_KUNCI,
  KATA_KUNCI_KOSONG,
  KATA_KUNCI_LITERAL,
} from "../../src/engine/bahasa/kata-kunci.ts";
import { ALIAS_ANGGOTA, ALIAS_ANGGOTA_KLIEN } from "../../src/engine/bahasa/metode.ts";
import { OPERATOR_KATA, PRESEDENSI_BINER } from "../../src/engine/bahasa/operator.ts";
import { ENTRI, JENIS, type Jenis } from "../../src/engine/bahasa/registri.ts";
import { DAFTAR_PERINTAH } from "../../src/engine/cli/bantuan.ts";
import { ANGGOTA_PERMINTAAN, ANGGOTA_RESPONS } from "../../src/engine/lsp/completion/http.ts";
import { daftarEkspor } from "../../src/engine/lsp/pustaka-navigasi.ts";
import { bawaan } from "../../src/host/engine-texts.ts";
import { KesalahanTulisan } from "./arti.ts";

/** What a document writes about one name. */
export interface Uraian {
  nama: string;
  /** Takes the place of the bare name. */
  contoh?: string;
  arti?: DocSpan[];
}

interface Tabel {
  /** Headers of the columns before the meaning. */
  kolom: string[];
  baris: Baris[];
}

interface Baris {
  /** By which a document gives the meaning. */
  nama: string;
  /** Code, one for each column. */
  sel: string[];
  /** Where the engine itself says it. */
  arti?: string;
}

const KAWUNG_JS = ["Kawung", "JavaScript"];

/** One value of each kind that has members with Indonesian names. */
const CONTOH_NILAI: Record<string, object> = {
  teks: Object(""),
  larik: [],
  angka: Object(0),
  tanggal: new Date(),
  regex: /a/,
  galat: new Error(),
  janji: Promise.resolve(),
  "peta-himpunan": Object.assign(new Map(), { add: Set.prototype.add }),
  // Node.js has no keyboard events.
  peristiwa: Object.assign(new Event("click"), { key: "", code: "" }),
  // Of a response its `type` is left out: that name is the one for events.
  jawaban: { text: "", statusText: "", headers: "", redirected: "" },
};

const TABEL = new Map<string, Tabel>([
  ["kata-kunci", padanan([...KATA_KUNCI, ...KATA_KUNCI_LITERAL, ...KATA_KUNCI_KOSONG])],
  ["operator-kata", padanan(OPERATOR_KATA)],
  ["urutan-operator", urutanOperator()],
  [
    "kata-javascript",
    {
      kolom: ["JavaScript", "Kawung"],
      baris: Array.from(PADANAN_KAWUNG, ([js, kawung]) => ({ nama: js, sel: [js, kawung] })),
    },
  ],
  ["kelas-bawaan", entri(JENIS.KELAS)],
  ["fungsi-bawaan", entri(JENIS.FUNGSI)],
  ["fungsi-klien", entri(JENIS.RUNTIME_KLIEN)],
  ...ENTRI.filter(({ anggota }) => anggota.size > 0).map(({ nama, anggota }): [string, Tabel] => [
    nama,
    {
      kolom: KAWUNG_JS,
      baris: Array.from(anggota, ([satu, js]) => ({ nama: satu, sel: [`${nama}.${satu}`, js] })),
    },
  ]),
  ...Object.entries(CONTOH_NILAI).map(([nama, nilai]): [string, Tabel] => [
    `metode-${nama}`,
    padanan([...ALIAS_ANGGOTA].filter(([, js]) => punyaAnggota(nilai, js))),
  ]),
  [
    "metode-elemen",
    padanan(Array.from(ALIAS_ANGGOTA_KLIEN, ([nama, [pertama]]) => [nama, pertama])),
  ],
  ["permintaan", anggotaHttp("permintaan", ANGGOTA_PERMINTAAN)],
  ["respons", anggotaHttp("respons", ANGGOTA_RESPONS)],
  [
    "perintah",
    {
      kolom: ["Perintah"],
      baris: DAFTAR_PERINTAH.map(({ nama, pemakaian, ringkas }) => ({
        nama,
        sel: [pemakaian],
        arti: ringkas,
      })),
    },
  ],
  [
    "aturan",
    { kolom: ["Aturan"], baris: ATURAN_BAWAAN.map(({ id }) => ({ nama: id, sel: [id] })) },
  ],
  ...Object.entries(bawaan).map(([berkas, isi]): [string, Tabel] => [
    `bawaan:${berkas.replace(/\.indo$/, "")}`,
    pustaka(isi),
  ]),
]);

/**
 * The rows that are written about, in that order; all of them where none is. Only where JavaScript's name
 * says enough is there no meaning.
 */
export function buatTabel(nama: string, uraian: readonly Uraian[]): DocBlock {
  const { kolom, baris } = cariTabel(nama);
  const dipilih = uraian.length === 0 ? baris : uraian.map((satu) => cariBaris(nama, satu));
  const arti = dipilih.map((satu, i) => uraian[i]?.arti ?? teks(satu.arti));
  const denganArti = kolom.length === 1 || arti.some((satu) => satu);
  const tanpa = dipilih.filter((_, i) => !arti[i]).map((satu) => satu.nama);
  if (denganArti && tanpa.length > 0) {
    throw new KesalahanTulisan(`Tabel "${nama}" belum menyebut arti: ${tanpa.join(", ")}`);
  }
  // On a phone two columns are in sight: the JavaScript name is the one to scroll to.
  const tempat = kolom.at(-1) === "JavaScript" ? kolom.length - 1 : kolom.length;
  const sisip = (sel: DocSpan[][], arti: DocSpan[]) => {
    return denganArti ? sel.toSpliced(tempat, 0, arti) : sel;
  };
  return {
    k: "tbl",
    h: sisip(
      kolom.map((x) => [{ t: "x", x }]),
      [{ t: "x", x: "Arti" }],
    ),
    r: dipilih.map(({ sel }, i) => {
      const [pertama, ...lain] = sel;
      return sisip(
        [uraian[i]?.contoh ?? pertama, ...lain].map((x) => [{ t: "c", x }]),
        arti[i] ?? [],
      );
    }),
  };
}

/** The names that the tables of a document must have between them. */
export function namaDalamTabel(nama: string): string[] {
  return cariTabel(nama).baris.map((satu) => satu.nama);
}

function cariTabel(nama: string): Tabel {
  const tabel = TABEL.get(nama);
  if (tabel) return tabel;
  throw new KesalahanTulisan(
    `Tabel "${nama}" tidak ada; yang ada: ${[...TABEL.keys()].join(", ")}`,
  );
}

function cariBaris(tabel: string, { nama, contoh }: Uraian): Baris {
  const baris = cariTabel(tabel).baris.find((satu) => satu.nama === nama);
  if (!baris) throw new KesalahanTulisan(`Tabel "${tabel}" tidak punya: ${nama}`);
  if (contoh !== undefined && !contoh.includes(nama)) {
    throw new KesalahanTulisan(`Contoh untuk "${nama}" tidak memakainya: ${contoh}`);
  }
  return baris;
}

function teks(x: string | undefined): DocSpan[] | undefined {
  return x === undefined ? undefined : [{ t: "x", x }];
}

function padanan(pasangan: Iterable<readonly [string, string]>): Tabel {
  const baris = Array.from(pasangan, ([nama, js]) => ({ nama, sel: [nama, js] }));
  return { kolom: KAWUNG_JS, baris };
}

/** What every object has doesn't count. */
function punyaAnggota(nilai: object, nama: string): boolean {
  return nama in nilai && Reflect.get(nilai, nama) !== Reflect.get(Object.prototype, nama);
}

function entri(jenis: Jenis): Tabel {
  const dipilih = ENTRI.filter((satu) => satu.jenis === jenis);
  const berpadanan = dipilih.some(({ js }) => js !== null);
  return {
    kolom: berpadanan ? KAWUNG_JS : ["Kawung"],
    baris: dipilih.map(({ nama, js }) => ({ nama, sel: js === null ? [nama] : [nama, js] })),
  };
}

/** What binds tightest comes first. */
function urutanOperator(): Tabel {
  const kata = new Map(Array.from(OPERATOR_KATA, ([kawung, js]) => [js, kawung]));
  kata.set("in", "dalam");
  const tingkat = [...new Set(PRESEDENSI_BINER.values())].sort((a, b) => b - a);
  const baris = tingkat.map((satu, i) => {
    const js = [...PRESEDENSI_BINER.keys()].filter((op) => PRESEDENSI_BINER.get(op) === satu);
    const nama = String(i + 1);
    return { nama, sel: [nama, js.map((op) => kata.get(op) ?? op).join("  ")] };
  });
  return { kolom: ["Urutan", "Operator"], baris };
}

function anggotaHttp(objek: string, anggota: readonly { label: string; detail: string }[]): Tabel {
  return {
    kolom: ["Kawung"],
    baris: anggota.map(({ label, detail }) => ({
      nama: label,
      sel: [`${objek}.${label}`],
      arti: detail,
    })),
  };
}

/** Each exported function has a remark right above it. */
function pustaka(isi: string): Tabel {
  const baris = isi.split("\n");
  return {
    kolom: ["Fungsi"],
    baris: daftarEkspor(isi).map(({ nama, tandaTangan }) => {
      const akhir = baris.findIndex((satu) => satu.startsWith(`ekspor fungsi ${nama}(`));
      let awal = akhir;
      while (baris[awal - 1]?.startsWith("// ")) awal--;
      const arti = baris.slice(awal, akhir).map((satu) => satu.slice("// ".length));
      return {
        nama,
        sel: [tandaTangan.replace(/^ekspor fungsi | \{$/g, "")],
        arti: arti.join(" "),
      };
    }),
  };
}
