/**
 * Imports and block headers count only when they fill their line. One that does not stays in the
 * text, where the parser would merely miss a ";" after its first word.
 */
import { gantiSepanjang } from "../inti/sunting.ts";
import { imporSeharusnya, pustakaTanpaNama } from "./bentuk-impor.ts";
import { KesalahanJsAsli } from "./js-asli.ts";
import { KesalahanKlien } from "./klien.ts";
import { POLA_PAKAI } from "./pemanggil.ts";
import { KesalahanPemanggilKomponen } from "./perender.ts";
import { KesalahanPustaka } from "./pustaka.ts";

const POLA_IMPOR_KOMPONEN = /^\s*pakai\s+[A-Za-z_][A-Za-z0-9_]*\s+dari\b/;
const BENTUK_IMPOR = "Impor komponen ditulis sendirian di satu baris dan ditutup titik koma";

const SISA: readonly {
  pola: RegExp;
  kelas: new (pesan: string, baris: number) => Error;
  pesan: string;
}[] = [
  {
    // A well-formed import is only left where components are not looked for.
    pola: POLA_PAKAI,
    kelas: KesalahanPemanggilKomponen,
    pesan:
      "Komponen hanya ada di kode server, tidak di blok klien: panggil di html, lalu cari elemennya dari blok klien",
  },
  {
    pola: POLA_IMPOR_KOMPONEN,
    kelas: KesalahanPemanggilKomponen,
    pesan: `${BENTUK_IMPOR}, mis. pakai Kartu dari "komponen/kartu.kwg";`,
  },
  {
    pola: /^\s*komponen\s+[A-Za-z_][A-Za-z0-9_]*\s*\(/,
    kelas: KesalahanPemanggilKomponen,
    pesan: 'Komponen ditulis di berkas .kwg tersendiri, lalu diimpor dengan baris "pakai"',
  },
  {
    pola: /^\s*klien\s*\{/,
    kelas: KesalahanKlien,
    pesan:
      'Blok klien dibuka oleh baris yang hanya berisi "klien {"; isinya mulai di baris berikut',
  },
  {
    pola: /^\s*js_asli\s*\{/,
    kelas: KesalahanJsAsli,
    pesan:
      'Blok js_asli hanya ada di kode server, dan dibuka oleh baris yang hanya berisi "js_asli {"',
  },
];

/** The head of an import or block, in letters of any size. */
const POLA_KEPALA =
  /^(\s*)(pakai(?=\s*\{.*\bdari\b|\s+[a-z_]\w*\s+dari\b)|(?:klien|js_asli)(?=\s*\{\s*$))/i;

/** `teks` is what the passes before the parser have left. */
export function tolakSisaBaris(teks: string, barisMentah: ReadonlySet<number>): void {
  if (!/pakai|komponen|klien|js_asli|impor|include|require/i.test(teks)) return;
  for (const [i, baris] of teks.split("\n").entries()) {
    if (barisMentah.has(i)) continue;
    tolakHurufBesar(baris, i + 1);
    tolakImporLain(baris, i + 1);
    const sisa = SISA.find(({ pola }) => pola.test(baris));
    if (sisa) throw new sisa.kelas(sisa.pesan, i + 1);
  }
}

/** `Pakai { a } dari …`, `Klien {`: phones begin a line with a capital. */
function tolakHurufBesar(baris: string, nomor: number): void {
  const [, indentasi, kata] = POLA_KEPALA.exec(baris) ?? [];
  const kecil = kata?.toLowerCase();
  if (!kecil || kata === kecil) return;
  const letak = { baris: nomor, kolom: indentasi.length + 1 };
  const perbaikan = [gantiSepanjang(letak, kata.length, kecil)];
  const pesan = `"${kata}" ditulis dengan huruf kecil: ${kecil}`;
  throw new KesalahanPustaka(pesan, nomor, letak.kolom, undefined, perbaikan);
}

/** `import { a } from "b"`, `pakai "b.indo"` */
function tolakImporLain(baris: string, nomor: number): void {
  const tanpaNama = pustakaTanpaNama(baris);
  if (tanpaNama !== null) {
    const pesan = `Sebutkan nama yang diambil dari pustaka itu: pakai { nama } dari "${tanpaNama}";`;
    throw new KesalahanPustaka(pesan, nomor);
  }
  if (POLA_IMPOR_KOMPONEN.test(baris) && !POLA_PAKAI.test(baris) && baris.includes(".kwg")) {
    const { tulisan, perbaikan } = imporSeharusnya(baris, nomor) ?? {};
    const pesan = `${BENTUK_IMPOR}: ${tulisan}`;
    if (tulisan) {
      throw new KesalahanPemanggilKomponen(pesan, nomor, undefined, undefined, perbaikan);
    }
  }
  // `pakai nama } dari …`: the brace that is left shows what the other one was for.
  const setengahKurung = /^\s*pakai\b[^{]*\}/.test(baris);
  const seharusnya =
    setengahKurung || /^\s*impor/.test(baris) ? imporSeharusnya(baris, nomor) : null;
  if (!seharusnya) return;
  const { tulisan, perbaikan } = seharusnya;
  const pesan = setengahKurung
    ? `Nama dari pustaka diapit kurung kurawal: ${tulisan}`
    : `Pustaka diambil dengan kata "pakai": ${tulisan}`;
  throw new KesalahanPustaka(pesan, nomor, undefined, undefined, perbaikan);
}
