/** What is missing of a text whose closing quote was not found on its line. */
import type { Gantian } from "../karakter-ditolak.ts";

export interface KutipTerbuka {
  saran: string;
  perbaikan?: readonly Gantian[];
}

/** `'Jum'at'`: the sign within the word ended the text. */
const DENGAN_APOSTROF = /'(\p{L}[^'"]*\p{L}'\p{L}[^'"]*)'/u;
const SESUDAH_TEKS = /^\s*(?:[,+)\]};]|$)/;
/** What can stand behind a text. */
const AWAL_SISA = /[)\]};,]/;
/** A text that lacks its first quote: words behind the last sign or word that a value follows. */
const TANPA_PEMBUKA =
  /^(.*(?:[(=,:[+]|\b(?:sama_dengan|beda_dengan|bila_kosong)\b)\s*)([^()[\]{}"'=,;]+)$/;
/** `nama atau ";`: a value must follow, and no text stands there. */
const SEBELUM_NILAI = /([\w.)\]]+)\s+(?:atau|dan|bila_kosong|sama_dengan|beda_dengan)\s*$/;
/** `(Kembali: " + sisa)`: what follows its last quote is code. */
const KALIMAT_TANPA_PEMBUKA = /^(.*[(=]\s*)([^()[\]{}"'=;]+)$/;
/** What stands between a text and the next value, or the end of its call. */
const SAMBUNGAN = /,| \+ |(?=\)\.)/g;
const OPERAN = String.raw`(?:\d[\d.]*|[A-Za-z_]\w*(?:\.#?\w+)*(?:\(\w*\))?|\[\w*\]|\([^()"']*\))`;
const SUKU = String.raw`\s*(?:\w+\s*:\s*)?${OPERAN}(?:\s*[-+*/%]\s*${OPERAN})*`;
/** Values up to the end of the brackets, and nothing that only a sentence has. */
const POLA_KODE = new RegExp(
  String.raw`^(?:${SUKU}(?:\s*,${SUKU})*)?\s*(?:[)\]}](?:\.\w+(?:\(\w*\))?)*\s*)*[;,]?\s*$`,
);
const KOMENTAR_AKHIR = /\s*\/\/.*$/;
/** The first word of each value; none of a key. */
const POLA_VARIABEL = /(?<![\w.])[A-Za-z_]\w*(?!\w|\s*:)/g;
/** A call, an assignment or a declaration: what follows a quote that should not be there. */
const AWAL_KODE = /^\s*(?:[A-Za-z_][\w.]*\s*(?:\(|[-+*/]?=)|(?:tetap|ubah|kembalikan)\s)/;
/** The editor writes the last quote at once, and what is typed in front of it pushes it down: `konsol.catat(nama);"`. */
const SESUDAH_PERNYATAAN = /(?:^[\s)\]}]*|;\s*)$/;
/** Signs between words that a sentence has as well. */
const POLA_KALIMAT = /[,.] (?=\p{L})/gu;
/** `"Total: + harga + " rupiah`: an earlier text has lost its last quote. */
const TEKS_SEBELUMNYA = /(["'])(?!\s*[+,)])([^"']*[^"'\s]\s*) \+ ([^"']+) \+ \1/;
/** `["gula, "telur"]`, `{ nama: "Kopi, jenis: "panas" }`: an earlier item has lost its last quote. */
const ITEM_TANPA_PENUTUP = /(["'])([^"',]+), (?:\w+: )?\1(?=[\p{L}\d])/u;
/** `["gula", telur", "beras"]`: an earlier one has lost its first quote. */
const ITEM_TANPA_PEMBUKA = /[[,:] ?(?=\p{L})([^"',]+)(["']), \2(?=[\p{L}\d])/u;
/** `nama sama_dengan " atau jumlah < 1`: the text is empty, and the condition goes on. */
const SAMBUNGAN_SYARAT = /^\s*(?:atau|dan)\s/;
/** The body that a line opens is closed further down. */
const AWAL_BADAN = /\{\s*$/;
const NILAI_TETAP: ReadonlySet<string> = new Set(["ini", "benar", "salah", "kosong"]);
/** A longer line, in UTF-16 units, is none that somebody types. */
const BARIS_TERPANJANG = 500;

/** `pembuka` is the index of the quote that was never closed. */
export function kutipTerbuka(teks: string, pembuka: number): KutipTerbuka {
  const { saran, perbaikan } = cariKutip(teks, pembuka);
  return { saran, perbaikan: perbaikan?.map((satu) => gantiMiring(teks, satu)) };
}

/** `["Kopi”, "Teh"]`: a quote that was pasted, and slants, makes room for the one that is missing beside it. */
function gantiMiring(teks: string, { awal, akhir, teks: baru }: Gantian): Gantian {
  if (awal !== akhir || !/["']/.test(baru)) return { awal, akhir, teks: baru };
  const sebelum = /[“”„‘’]/.test(teks.charAt(awal - 1)) ? 1 : 0;
  const sesudah = sebelum === 0 && /[“”„‘’]/.test(teks.charAt(awal)) ? 1 : 0;
  return { awal: awal - sebelum, akhir: akhir + sesudah, teks: baru };
}

function cariKutip(teks: string, pembuka: number): KutipTerbuka {
  const awalBaris = teks.lastIndexOf("\n", pembuka) + 1;
  const lf = teks.indexOf("\n", pembuka);
  const akhirBaris = lf === -1 ? teks.length : lf;
  const kutip = teks.charAt(pembuka);
  const saran = `Tambahkan tanda kutip ${kutip} di akhir teksnya`;
  if (akhirBaris - awalBaris > BARIS_TERPANJANG) return { saran };
  const baris = teks.slice(awalBaris, akhirBaris);
  const apostrof = DENGAN_APOSTROF.exec(baris);
  if (apostrof) {
    const awal = awalBaris + apostrof.index;
    const akhir = awal + apostrof[0].length;
    return {
      saran: `Teks yang memuat tanda ' harus diapit kutip ganda: "${apostrof[1]}"`,
      perbaikan: [
        { awal, akhir: awal + 1, teks: '"' },
        { awal: akhir - 1, akhir, teks: '"' },
      ],
    };
  }
  const lain = kutip === '"' ? "'" : '"';
  const sisa = teks.slice(pembuka + 1, akhirBaris);
  const di = sisa.indexOf(lain);
  if (di !== -1 && di === sisa.lastIndexOf(lain) && SESUDAH_TEKS.test(sisa.slice(di + 1))) {
    const awal = pembuka + 1 + di;
    return {
      saran: `Teks yang diawali ${kutip} harus diakhiri tanda kutip yang sama: ganti ${lain} dengan ${kutip}`,
      perbaikan: [{ awal, akhir: awal + 1, teks: kutip }],
    };
  }
  if (di !== -1) return { saran };
  // Only the first quote of a pasted text has been mended: `"Kopi”`.
  const miring = sisa.search(/[“”„]/);
  if (
    miring !== -1 &&
    !/[“”„]/.test(sisa.slice(miring + 1)) &&
    SESUDAH_TEKS.test(sisa.slice(miring + 1))
  ) {
    const awal = pembuka + 1 + miring;
    return {
      saran: `Tanda kutip di akhir teksnya miring: ganti ${sisa.charAt(miring)} dengan ${kutip}`,
      perbaikan: [{ awal, akhir: awal + 1, teks: kutip }],
    };
  }
  const kasus = /^\s*kasus\s(.*)/.exec(teks.slice(awalBaris, pembuka));
  if (kasus) {
    const titikDua = sisa.indexOf(":");
    const satu = titikDua !== -1 && titikDua === sisa.lastIndexOf(":");
    if (kasus[1].trim() !== "" || !satu) return { saran };
    const awal = pembuka + 1 + titikDua;
    return { saran, perbaikan: [{ awal, akhir: awal, teks: kutip }] };
  }
  const sebelum = teks.slice(awalBaris, pembuka);
  const berlebih = {
    saran: `Tanda kutip ${kutip} ini berlebih: di sini tidak ada teks`,
    perbaikan: [{ awal: pembuka, akhir: pembuka + 1, teks: "" }],
  };
  if (sebelum.trim() === "" && AWAL_KODE.test(sisa)) return berlebih;
  const pernyataan = SESUDAH_PERNYATAAN.test(sebelum) && terbuka(sebelum) <= 0;
  if (pernyataan && /^[)\]};\s]*$/.test(sisa)) return berlebih;
  const dikenal = (nama: string) =>
    NILAI_TETAP.has(nama) ||
    mendeklarasikan(teks.slice(0, awalBaris) + teks.slice(akhirBaris), nama);
  const terlewat = TEKS_SEBELUMNYA.exec(sebelum);
  const pembukaan = sebelum.slice(0, terlewat?.index).split(kutip).length % 2 === 1;
  if (terlewat?.[1] === kutip && pembukaan && apakahNilai(terlewat[3], dikenal)) {
    const awal = awalBaris + terlewat.index + 1;
    return sebelumTambah(terlewat[2], awal + terlewat[2].length, kutip);
  }
  const item = itemSebelumnya(sebelum, kutip);
  if (item) {
    const awal = awalBaris + item.di;
    return { saran: item.saran, perbaikan: [{ awal, akhir: awal, teks: kutip }] };
  }
  const tanpaBadan = sisa.replace(AWAL_BADAN, "");
  const kode = awalKode(tanpaBadan, terbuka(sebelum), dikenal);
  const tanpaPembuka = /^\s*[)\]};,]/.test(sisa)
    ? TANPA_PEMBUKA.exec(sebelum)
    : kode === 0
      ? KALIMAT_TANPA_PEMBUKA.exec(sebelum)
      : null;
  const kiri = SEBELUM_NILAI.exec(sebelum)?.[1];
  // `ubah pesan = ";`
  const diberi = /[^=]=\s*$/.test(sebelum) && /^\s*;/.test(sisa);
  const diharapkan = kiri && (/[.)\]]/.test(kiri) || dikenal(kiri)) && /^\s*[)\]};,]/.test(sisa);
  if (diberi || diharapkan) {
    const awal = pembuka + 1;
    return {
      saran: `Teks kosong harus ditulis dengan dua tanda kutip: ${kutip}${kutip}`,
      perbaikan: [{ awal, akhir: awal, teks: kutip }],
    };
  }
  if (tanpaPembuka) {
    const isi = tanpaPembuka[2];
    // `umur")`, `5"`: a value with a sign too many, or a text that lacks one.
    if (isi.trim() !== "" && apakahNilai(isi, dikenal)) {
      return {
        saran: `Hapus tanda kutip ini, atau tulis sebagai teks: ${kutip}${isi.trim()}${kutip}`,
      };
    }
    const awal = awalBaris + tanpaPembuka.index + tanpaPembuka[1].length;
    // `satu.nama + : "`, `nama atau Tamu"`: the text may begin further on.
    // `Selamat, Ani"`: it may as well begin with the word before the comma.
    const [, depan] = /(?<!["'])\b(\p{L}\w*),\s*$/u.exec(tanpaPembuka[1]) ?? [];
    const kalimat =
      !(depan && !dikenal(depan)) &&
      isi.trim() !== "" &&
      !/[-+*/]/.test(isi) &&
      !(isi.match(POLA_VARIABEL) ?? []).some(dikenal);
    return {
      saran: `Tambahkan tanda kutip ${kutip} di awal teksnya: ${kutip}${isi}${kutip}`,
      perbaikan: kalimat ? [{ awal, akhir: awal, teks: kutip }] : undefined,
    };
  }
  const panjang = kode === -1 ? panjangTeks(tanpaBadan, terbuka(sebelum)) : kode;
  // `"harga);` may be a text, or the variable behind a quote too many. Behind `"Sisa, ` code may go on.
  const isi = sisa.slice(0, panjang);
  if (panjang === -1 || apakahNilai(isi, dikenal) || SAMBUNGAN_SYARAT.test(isi)) return { saran };
  if (kode === -1 && /[;{}]|[(),+.]\s*[\w"'#]/.test(isi.replace(POLA_KALIMAT, "")))
    return { saran };
  const awal = pembuka + 1 + panjang;
  if (sisa.startsWith(" + ", panjang)) return sebelumTambah(isi, awal, kutip);
  return { saran, perbaikan: [{ awal, akhir: awal, teks: kutip }] };
}

/** Where an earlier item on the line lacks a quote: from there on, texts and code have changed places. */
function itemSebelumnya(sebelum: string, kutip: string): { di: number; saran: string } | null {
  const diKode = (di: number) => sebelum.slice(0, di).split(kutip).length % 2 === 1;
  const penutup = ITEM_TANPA_PENUTUP.exec(sebelum);
  if (penutup?.[1] === kutip && diKode(penutup.index)) {
    const saran = `Tambahkan tanda kutip ${kutip} di akhir teks ini: ${kutip}${penutup[2]}${kutip}`;
    return { di: penutup.index + 1 + penutup[2].length, saran };
  }
  const pembuka = ITEM_TANPA_PEMBUKA.exec(sebelum);
  if (pembuka?.[2] !== kutip || !diKode(pembuka.index)) return null;
  const saran = `Tambahkan tanda kutip ${kutip} di awal teks ini: ${kutip}${pembuka[1]}${kutip}`;
  return { di: pembuka.index + pembuka[0].indexOf(pembuka[1]), saran };
}

/**
 * A text whose quote is missing before " + ", at an index. Behind a sign the blank belongs to the text; behind a word
 * only its author knows.
 */
function sebelumTambah(isi: string, awal: number, kutip: string): KutipTerbuka {
  const saran = `Tambahkan tanda kutip ${kutip} di akhir teksnya: ${kutip}${isi.trimEnd()} ${kutip}`;
  if (/\s$/.test(isi)) return { saran, perbaikan: [{ awal, akhir: awal, teks: kutip }] };
  const di = awal + 1;
  if (/[^\p{L}\p{N}]$/u.test(isi)) {
    return { saran, perbaikan: [{ awal: di, akhir: di, teks: `${kutip} ` }] };
  }
  return { saran: `${saran}, atau ${kutip}${isi}${kutip} tanpa spasi` };
}

/**
 * Where code goes on behind the text: `"Total:, total);` lacks its quote before the comma if the program has
 * a `total`. -1 when the rest of the line reads as words.
 */
function awalKode(sisa: string, kurung: number, dikenal: (nama: string) => boolean): number {
  const isi = sisa.replace(KOMENTAR_AKHIR, "");
  for (const { index, 0: tanda } of isi.matchAll(SAMBUNGAN)) {
    const kode = isi.slice(index + tanda.length);
    if (kurung + terbuka(isi.slice(index)) === 0 && apakahNilai(kode, dikenal)) return index;
  }
  return -1;
}

/** Whether this is a number, or is computed from what the program has. With a 0 in front it is a telephone's. */
function apakahNilai(kode: string, dikenal: (nama: string) => boolean): boolean {
  if (/^\s*0\d/.test(kode)) return false;
  return POLA_KODE.test(kode) && (kode.match(POLA_VARIABEL) ?? []).every(dikenal);
}

/** Whether the text declares a variable or parameter of this name. */
function mendeklarasikan(teks: string, nama: string): boolean {
  const pola = `\\b(?:tetap|ubah|fungsi|kelas)\\s+(?:[{[][^}\\]]{0,200}\\b)?${nama}\\b|\\b${nama}\\s*=>|[(,]\\s*${nama}\\s*[,)]`;
  return new RegExp(pola).test(teks);
}

/** How far the text goes if what follows it closes the brackets that are open before it; -1 if nothing does. */
function panjangTeks(sisa: string, kurung: number): number {
  for (let i = sisa.trimEnd().length - 1; i >= 0; i--) {
    if (AWAL_SISA.test(sisa.charAt(i)) && kurung + terbuka(sisa.slice(i)) === 0) {
      while (
        i > 0 &&
        AWAL_SISA.test(sisa.charAt(i - 1)) &&
        kurung + terbuka(sisa.slice(i - 1)) === 0
      )
        i--;
      return i;
    }
  }
  return -1;
}

/** How many more brackets a piece of code opens than it closes. */
function terbuka(kode: string): number {
  let jumlah = 0;
  for (const tanda of kode.replace(/"[^"]*"|'[^']*'/g, "")) {
    if ("([{".includes(tanda)) jumlah++;
    if (")]}".includes(tanda)) jumlah--;
  }
  return jumlah;
}
