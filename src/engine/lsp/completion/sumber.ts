/** The items of each kind that completion offers. What no text changes is made once. */

import { anggotaNilai, type JenisNilai } from "../../bahasa/anggota-nilai.ts";
import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { GLOBAL_JS_STANDAR_MINIMAL } from "../../bahasa/global-host.ts";
import { KATA_KUNCI, KATA_KUNCI_KOSONG, KATA_KUNCI_LITERAL } from "../../bahasa/kata-kunci.ts";
import { ALIAS_ANGGOTA, ALIAS_ANGGOTA_KLIEN } from "../../bahasa/metode.ts";
import { OPERATOR_KATA } from "../../bahasa/operator.ts";
import {
  JENIS as JENIS_REGISTRI,
  type Lingkungan,
  namaMenurut,
  tersediaDi,
} from "../../bahasa/registri.ts";
import { AWALAN_REEKSPOR } from "../../komponen/pustaka.ts";
import { LEKSIKON } from "../leksikon.ts";
import type { NamaTerlihat, PandanganLingkup } from "../model.ts";
import { CUPLIKAN_ATAS, CUPLIKAN_KLAUSA, CUPLIKAN_PERNYATAAN } from "./cuplikan.ts";
import { type ItemDalam, JENIS, urutan } from "./item.ts";
import { urutanAnggota } from "./kerap.ts";
import type { JenisNamaRusak } from "./pernyataan-rusak.ts";

export interface TempatKataKunci {
  /** A statement may begin here. */
  pernyataan: boolean;
  /** In no block of server code, where imports and client blocks belong. */
  diAtas: boolean;
  dalamAsinkron: boolean;
  /** A value ended on an earlier line and may go on here. */
  sesudahNilai: boolean;
  dalamPilih: boolean;
}

/** Where the code runs. */
export type SisiKode = Exclude<Lingkungan, "keduanya">;

export type JenisNilaiDitawarkan = JenisNilai | "elemen" | "daftar_kelas" | "peristiwa";

type Rupa = Pick<ItemDalam, "kind" | "detail">;

/** JavaScript members that hold a value instead of being called. */
const PROPERTI_JS: ReadonlySet<string> = new Set([
  "length",
  "target",
  "currentTarget",
  "type",
  "eventPhase",
  "bubbles",
  "cancelable",
  "defaultPrevented",
  "key",
  "code",
  "text",
  "statusText",
  "headers",
  "redirected",
  "message",
  "stack",
  "size",
  "textContent",
  "innerHTML",
  "style",
  "dataset",
  "value",
  "checked",
  "classList",
  "flags",
  "source",
  "lastIndex",
  ..."body head title activeElement documentElement readyState".split(" "),
  ..."location history navigator screen innerWidth innerHeight scrollX scrollY".split(" "),
]);
/** `Math.PI` */
const POLA_TETAPAN = /^[A-Z][A-Z\d_]*$/;

/** Standard names that a program hardly ever wants, or that Kawung has words for. */
const JS_TAK_DITAWARKAN: ReadonlySet<string> = new Set([
  "undefined",
  "NaN",
  "Infinity",
  "null",
  "globalThis",
  "eval",
  "Function",
  "escape",
  "unescape",
]);

const VARIABEL: Rupa = { kind: JENIS.variabel, detail: "ubah (variabel)" };
const RUPA: Record<NamaTerlihat["jenis"], Rupa> = {
  fungsi: { kind: JENIS.fungsi, detail: "fungsi" },
  kelas: { kind: JENIS.kelas, detail: "kelas" },
  komponen: { kind: JENIS.kelas, detail: "komponen (pakai)" },
  tetap: { kind: JENIS.konstanta, detail: "tetap (tidak dapat diubah)" },
  ubah: VARIABEL,
  "penghitung-untuk": VARIABEL,
  parameter: { kind: JENIS.variabel, detail: "parameter" },
  label: { kind: JENIS.variabel, detail: "label" },
};

/** What can be written after a dot. */
const POLA_NAMA = /^[A-Za-z_][A-Za-z0-9_]*$/;

export const ITEM_OPERATOR: readonly ItemDalam[] = Array.from(OPERATOR_KATA, ([label, js]) => ({
  label,
  kind: JENIS.kataKunci,
  detail: `operator (JS: ${js})`,
  sortText: urutanAnggota("operator", label, 1) + label,
}));

const ITEM_ALIAS: readonly ItemDalam[] = susunAlias(ALIAS_ANGGOTA);
const ITEM_ALIAS_KLIEN: readonly ItemDalam[] = [
  ...ITEM_ALIAS.filter(({ label }) => !ALIAS_ANGGOTA_KLIEN.has(label)),
  ...susunAlias([...ALIAS_ANGGOTA_KLIEN].map(([label, js]) => [label, js[0]])),
];

const itemNilaiSiap = new Map<string, readonly ItemDalam[]>();

/** The members of a value of some kind: its own first. Of an unknown value, those that all use. */
export function itemNilai(
  jenis: JenisNilaiDitawarkan | null,
  sisi: SisiKode,
): readonly ItemDalam[] {
  const tempat = jenis ? `nilai ${jenis}` : sisi === "klien" ? "umum klien" : "umum";
  const kunci = `${sisi} ${tempat}`;
  const ada = itemNilaiSiap.get(kunci);
  if (ada) return ada;
  const hasil = (sisi === "klien" ? ITEM_ALIAS_KLIEN : ITEM_ALIAS).map((item) => {
    const milik = jenis !== null && apakahMilik(jenis, item.label);
    return { ...item, sortText: urutanAnggota(tempat, item.label, milik ? 1 : 2) + item.label };
  });
  itemNilaiSiap.set(kunci, hasil);
  return hasil;
}

function apakahMilik(jenis: JenisNilaiDitawarkan, nama: string): boolean {
  if (jenis === "elemen") return ALIAS_ANGGOTA_KLIEN.has(nama);
  if (jenis === "daftar_kelas" || jenis === "peristiwa") return false;
  return anggotaNilai(jenis).has(nama);
}

function susunAlias(alias: Iterable<readonly [string, string]>): ItemDalam[] {
  return Array.from(alias, ([label, js]) => itemAlias(label, js));
}

function itemAlias(label: string, js: string): ItemDalam {
  const item: ItemDalam = {
    label,
    kind: JENIS.properti,
    detail: `(JS: ${js})`,
    documentation: `Nama Indonesia untuk \`${js}\`.`,
    sortText: urutan(1, 0) + label,
  };
  return PROPERTI_JS.has(js) ? item : dipanggil({ ...item, kind: JENIS.metode });
}

const ITEM_GLOBAL: Record<SisiKode, readonly ItemDalam[]> = {
  server: susunGlobal("server"),
  klien: susunGlobal("klien"),
};

const KATA_PERNYATAAN: readonly ItemDalam[] = [
  ...CUPLIKAN_PERNYATAAN,
  {
    label: "ekspor",
    kind: JENIS.kataKunci,
    detail: "kata kunci (bagikan deklarasi dari pustaka .indo)",
    sortText: `${urutan(1, 1)}ekspor`,
  },
  ...["tetap", "ubah", "kembalikan", "berhenti", "lanjut", "lempar"].map((kata) =>
    kataKunci(kata, urutan(1, 1)),
  ),
];
const KATA_TUNGGU: ItemDalam = {
  ...kataKunci("tunggu", urutan(1, 2)),
  detail: `menunggu Promise (JS: ${KATA_KUNCI.get("tunggu")})`,
};
/** Statement snippets already cover the last two. */
const KATA_EKSPRESI = ["baru", "jenis_dari"].map((kata) => kataKunci(kata, urutan(1, 3)));
const KATA_FUNGSI = ["fungsi", "asinkron"].map((kata) => kataKunci(kata, urutan(1, 3)));
const KATA_NILAI: readonly ItemDalam[] = Array.from(
  [...KATA_KUNCI_LITERAL, ...KATA_KUNCI_KOSONG],
  ([label, js]) => ({
    label,
    kind: JENIS.nilai,
    detail: `nilai (JS: ${js})`,
    sortText: urutan(1, 4) + label,
  }),
);

/** The names in reach, the nearest first; `rusak` are those of the statement being typed. */
export function itemLingkup(
  { terlihat, tingkatMaks }: PandanganLingkup,
  rusak: ReadonlyMap<string, JenisNamaRusak>,
): ItemDalam[] {
  const hasil = Array.from(rusak, ([label, jenis]): ItemDalam => {
    return { label, ...RUPA[jenis], sortText: urutan(0, 0) + label };
  });
  for (const [label, { jenis, tingkat }] of terlihat) {
    // What stands in for a re-export has a name that nobody wrote.
    if (label.startsWith(AWALAN_REEKSPOR) || rusak.has(label)) continue;
    const { kind, detail } = RUPA[jenis];
    const item = { label, kind, detail, sortText: urutan(0, tingkatMaks - tingkat) + label };
    hasil.push(jenis === "fungsi" ? dipanggil(item) : item);
  }
  return hasil;
}

export function itemGlobal(sisi: SisiKode): readonly ItemDalam[] {
  return ITEM_GLOBAL[sisi];
}

export function itemKataKunci(tempat: TempatKataKunci): ItemDalam[] {
  const { pernyataan, diAtas, dalamAsinkron, sesudahNilai, dalamPilih } = tempat;
  return [
    ...(pernyataan && dalamPilih ? CUPLIKAN_KLAUSA : []),
    ...(pernyataan ? KATA_PERNYATAAN : []),
    ...(pernyataan && diAtas ? CUPLIKAN_ATAS : []),
    ...(dalamAsinkron ? [KATA_TUNGGU] : []),
    ...KATA_EKSPRESI,
    ...(pernyataan ? [] : KATA_FUNGSI),
    ...KATA_NILAI,
    ...(sesudahNilai ? ITEM_OPERATOR : []),
  ];
}

/** The members of a built-in object. */
export function itemBawaan(objek: string): ItemDalam[] {
  return Array.from(OBJEK_BAWAAN.get(objek) ?? [], ([label, js]) => {
    const item = {
      label,
      detail: `${objek}.${label} (JS: ${js})`,
      documentation: `Setara \`${js}\` di JavaScript.`,
      sortText: urutanAnggota(objek, label, 1) + label,
    };
    const [, anggota = ""] = js.split(".");
    return PROPERTI_JS.has(anggota) || POLA_TETAPAN.test(anggota)
      ? { ...item, kind: JENIS.properti }
      : dipanggil({ ...item, kind: JENIS.metode });
  });
}

export function itemKunciObjek(kunci: readonly string[]): ItemDalam[] {
  return kunci
    .filter((label) => POLA_NAMA.test(label))
    .map((label) => ({
      label,
      kind: JENIS.properti,
      detail: "properti objek",
      sortText: urutan(0, 0) + label,
    }));
}

function susunGlobal(sisi: SisiKode): ItemDalam[] {
  const bawaan = LEKSIKON.objekBawaan.map((label) => ({
    label,
    kind: JENIS.modul,
    detail: "objek bawaan",
    documentation: `Anggota: ${LEKSIKON.anggotaBawaan[label].join(", ")}`,
    sortText: urutan(2, 0) + label,
  }));
  const host = LEKSIKON.globalHost.map((label) => {
    const sortText = urutan(3, 0) + label;
    return LEKSIKON.fungsiGlobal.includes(label)
      ? dipanggil({ label, kind: JENIS.fungsi, detail: "fungsi global host", sortText })
      : { label, kind: JENIS.variabel, detail: "variabel global host", sortText };
  });
  const js = GLOBAL_JS_STANDAR_MINIMAL.filter((nama) => !JS_TAK_DITAWARKAN.has(nama)).map(
    (label) => {
      const item = { label, detail: "JavaScript standar", sortText: urutan(4, 0) + label };
      return /^[A-Z]/.test(label)
        ? { ...item, kind: JENIS.kelas }
        : dipanggil({ ...item, kind: JENIS.fungsi });
    },
  );
  const runtime = namaMenurut({ jenis: JENIS_REGISTRI.RUNTIME_KLIEN }).map((label) =>
    dipanggil({
      label,
      kind: JENIS.fungsi,
      detail: "fungsi halaman",
      sortText: urutan(2, 0) + label,
    }),
  );
  return [...bawaan, ...runtime, ...host, ...js].filter(({ label }) => tersediaDi(label, sisi));
}

function kataKunci(label: string, urut: string): ItemDalam {
  const detail = `kata kunci (JS: ${KATA_KUNCI.get(label)})`;
  return { label, kind: JENIS.kataKunci, detail, sortText: urut + label };
}

/** Brings its parentheses along, with the cursor between them. */
function dipanggil(item: ItemDalam): ItemDalam {
  return { ...item, insertSnippet: `${item.label}($0)` };
}
