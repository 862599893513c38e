/** Words that go on with what has been written: behind a block, and in the middle of a head. */
import type { Posisi } from "../../inti/simpul.ts";
import type { Token } from "../../inti/token.ts";
import { jumlahSampai } from "../model/posisi.ts";
import type { ModelDokumen } from "../model.ts";
import { type ItemDalam, JENIS, urutan } from "./item.ts";
import { pembukaDari } from "./kurung.ts";

const MELAINKAN = kata("melainkan", "cabang lain (else)", "melainkan {\n\t$0\n}");
const ATAU_JIKA = kata("atau_jika", "syarat lain (else if)", "atau_jika (${1:kondisi}) {\n\t$0\n}");
const TANGKAP = kata("tangkap", "bila gagal (catch)", "tangkap (${1:galat}) {\n\t$0\n}");
const AKHIRNYA = kata("akhirnya", "gagal atau tidak (finally)", "akhirnya {\n\t$0\n}");

/** Behind a block, by the word that it belongs to. */
const SESUDAH_BLOK: ReadonlyMap<Token["nilai"], readonly ItemDalam[]> = new Map([
  ["jika", [MELAINKAN, ATAU_JIKA]],
  ["atau_jika", [MELAINKAN, ATAU_JIKA]],
  ["coba", [TANGKAP, AKHIRNYA]],
  ["tangkap", [AKHIRNYA]],
]);

/** In the middle of a head; each is the whole of what can stand there. */
const DI_KEPALA: readonly { pola: RegExp; item: readonly ItemDalam[] }[] = [
  {
    pola: /(?<![\w$])untuk\s*(?:tunggu\s*)?\(\s*(?:tetap|ubah)\s+(?:[\w$]+|[[{].*[\]}])\s+$/,
    item: [
      kata("dari", "setiap isi daftar (of)"),
      kata("dalam", "setiap nama isi objek (in)", undefined, 1),
    ],
  },
  { pola: /(?<![\w$])kelas\s+[\w$]+\s+$/, item: [kata("turunan", "kelas dasarnya (extends)")] },
  {
    pola: /^\s*(?:pakai|ekspor)\s*\{[^}]*\}\s*$/,
    item: [kata("dari", "berkas pustakanya", 'dari "$0";')],
  },
  { pola: /^\s*pakai\s+[\w$]+\s+$/, item: [kata("dari", "berkas komponennya", 'dari "$0";')] },
];

/** Null where a head does not ask for one certain word; `sebelum` is the line's code before the cursor. */
export function itemDiKepala(sebelum: string): readonly ItemDalam[] | null {
  return DI_KEPALA.find(({ pola }) => pola.test(sebelum))?.item ?? null;
}

/** What may go on with the block that ends right before a position. */
export function itemSesudahBlok(model: ModelDokumen, posisi: Posisi): readonly ItemDalam[] {
  const tokens = model.semuaToken;
  const sebelum = { baris: posisi.baris, kolom: posisi.kolom - 1 };
  const penutup = jumlahSampai(tokens, sebelum, (token) => token) - 1;
  if (tokens[penutup]?.tipe !== "RBRACE") return [];
  const blok = pembukaDari(tokens, penutup);
  const kepala = tokens[blok - 1]?.tipe === "RPAREN" ? pembukaDari(tokens, blok - 1) : blok;
  return SESUDAH_BLOK.get(tokens[kepala - 1]?.nilai ?? null) ?? [];
}

function kata(label: string, detail: string, insertSnippet?: string, peringkat = 0): ItemDalam {
  const item = { label, kind: JENIS.kataKunci, detail, sortText: urutan(0, peringkat) + label };
  return insertSnippet === undefined ? item : { ...item, insertSnippet };
}
