import { apakahKodeAkhirBaris } from "../../inti/leksikal.ts";

/**
 * Tells whether a regular expression can take exponential time: when a group that it repeats can take the same text in
 * several ways, all of them are tried before the text is refused. It is never run, but read into a coarse tree; what
 * cannot be read, or is too large, has none.
 */

/** A set of sample characters, one bit per sample. */
type Himpunan = Uint32Array;

/** A pattern, or the inside of a group: alternatives, each a sequence of nodes. */
type Alternatif = SimpulPola[][];

type SimpulPola =
  /** One character of the set. */
  | { t: "kar"; m: Himpunan }
  /** An assertion without width, and a back-reference. */
  | { t: "nol" }
  | { t: "ref" }
  | { t: "ulang"; n: SimpulPola; min: number; max: number }
  | { t: "grup"; alt: Alternatif; jenis: "tangkap" | "tak-tangkap" | "lihat" };

interface RisikoBacktrack {
  jenis: "pengulang-akhir" | "alternatif-tumpang-tindih";
  alasan: string;
}

type Uji = (kode: number) => boolean;

/** One character, or any of a set. */
type Unsur = { kode: number } | { m: Himpunan };

/**
 * The characters that stand for all: every byte value at its own index, and a few beyond. A character
 * that is no sample is in no set and so overlaps nothing.
 */
const SAMPEL_TITIK_KODE: readonly number[] = [
  ...Array.from({ length: 256 }, (_, i) => i),
  256,
  945,
  19968,
  8232,
  128512,
];

const NOMOR_SAMPEL: ReadonlyMap<number, number> = new Map(
  SAMPEL_TITIK_KODE.map((kode, nomor) => [kode, nomor]),
);

/** The 32-bit words of a set. */
const KATA_HIMPUNAN = Math.ceil(SAMPEL_TITIK_KODE.length / 32);
const HIMPUNAN_KOSONG = himpunan(() => false);
const HIMPUNAN_PENUH = himpunan(() => true);
const BUKAN_AKHIR_BARIS = himpunan((k) => !apakahKodeAkhirBaris(k));
/** The bits of the ASCII letters in the word of the capitals and in the next one, of the small ones. */
const BIT_HURUF = 0x07fffffe;
const KATA_HURUF_BESAR = 2;

/** From this bound on, a quantifier repeats often enough to matter. */
const BATAS_ULANG_BANYAK = 20;

const ALASAN: Readonly<Record<RisikoBacktrack["jenis"], string>> = {
  "pengulang-akhir": String.raw`grup yang diulang diakhiri pengulang berukuran variabel (mis. "(a+)+" atau "(\w+\s?)*"): tiap iterasi dapat membagi masukan dengan banyak cara`,
  "alternatif-tumpang-tindih": String.raw`grup yang diulang memuat alternatif yang saling bertumpuk (mis. "(a|a)*" atau "(\w|\d)+"): masukan yang sama cocok lewat banyak jalur`,
};

const BATAS_SIMPUL_POLA = 4000;
/** Levels of groups within groups. */
const BATAS_KEDALAMAN_POLA = 64;

const apakahDigit: Uji = (k) => k >= 48 && k <= 57;
const apakahKata: Uji = (k) =>
  apakahDigit(k) || (k >= 65 && k <= 90) || (k >= 97 && k <= 122) || k === 95;
const apakahSpasi: Uji = (k) =>
  (k >= 9 && k <= 13) || k === 32 || k === 160 || k === 8232 || k === 8233 || k === 65279;

const KELAS_ESCAPE: ReadonlyMap<string, Himpunan> = new Map([
  ["d", himpunan(apakahDigit)],
  ["D", himpunan((k) => !apakahDigit(k))],
  ["w", himpunan(apakahKata)],
  ["W", himpunan((k) => !apakahKata(k))],
  ["s", himpunan(apakahSpasi)],
  ["S", himpunan((k) => !apakahSpasi(k))],
]);

const ESCAPE_KENDALI: ReadonlyMap<string, number> = new Map([
  ["n", 10],
  ["r", 13],
  ["t", 9],
  ["v", 11],
  ["f", 12],
]);

/** At most one of each kind. */
export function temukanRisikoBacktrack(pola: string, bendera = ""): RisikoBacktrack[] {
  const jenis = new Set<RisikoBacktrack["jenis"]>();
  const kunjungi = (alternatif: Alternatif): void => {
    for (const simpul of alternatif.flat()) {
      const isi = simpul.t === "ulang" ? simpul.n : simpul;
      if (isi.t !== "grup") continue;
      if (simpul.t === "ulang" && simpul.max >= BATAS_ULANG_BANYAK && isi.jenis !== "lihat") {
        if (akhirVariabel(isi.alt)) jenis.add("pengulang-akhir");
        if (isi.alt.some((a, i) => isi.alt.slice(i + 1).some((b) => cabangBertumpuk(a, b)))) {
          jenis.add("alternatif-tumpang-tindih");
        }
      }
      kunjungi(isi.alt);
    }
  };
  kunjungi(pindaiPola(pola, bendera) ?? []);
  return Array.from(jenis, (satu) => ({ jenis: satu, alasan: ALASAN[satu] }));
}

/**
 * Whether the end of an iteration may as well be the beginning of the next one: `(a+)+` can share out "aaa" in four
 * ways. In the usual patterns for names, e-mail and domains a sign stands between them, as in `(-[a-z]+)*`.
 */
function akhirVariabel(alternatif: Alternatif): boolean {
  const awal = tepi(alternatif, "awal");
  return tepi(alternatif, "akhir").some(
    ({ isi, variabel }) => variabel && awal.some((satu) => apakahBeririsan(satu.isi, isi)),
  );
}

interface Tepi {
  isi: Himpunan;
  /** It may be there more or less often. */
  variabel: boolean;
}

/** The characters with which a text can begin or end. Beside one that may be missing, its neighbour can do so too. */
function tepi(alternatif: Alternatif, sisi: "awal" | "akhir", variabel = false): Tepi[] {
  return alternatif.flatMap((urutan) => {
    const hasil: Tepi[] = [];
    for (const simpul of sisi === "awal" ? urutan : [...urutan].reverse()) {
      if (simpul.t === "nol" || (simpul.t === "grup" && simpul.jenis === "lihat")) continue;
      const isi = simpul.t === "ulang" ? simpul.n : simpul;
      const berubah = variabel || (simpul.t === "ulang" && simpul.min !== simpul.max);
      if (isi.t === "kar") hasil.push({ isi: isi.m, variabel: berubah });
      else if (isi.t === "grup") hasil.push(...tepi(isi.alt, sisi, berubah));
      if (simpul.t !== "ulang" || simpul.min > 0) break;
    }
    return hasil;
  });
}

/** Whether two alternatives can take the same text, as far as both go. */
function cabangBertumpuk(a: readonly SimpulPola[], b: readonly SimpulPola[]): boolean {
  const panjang = Math.min(a.length, b.length);
  return (
    panjang > 0 &&
    a.slice(0, panjang).every((satu, i) => {
      const [x, y] = [himpunanDari(satu), himpunanDari(b[i])];
      return x !== null && y !== null && apakahBeririsan(x, y);
    })
  );
}

function himpunanDari(simpul: SimpulPola): Himpunan | null {
  const isi = simpul.t === "ulang" ? simpul.n : simpul;
  return isi.t === "kar" ? isi.m : null;
}

/** The tree of a pattern, or null when it cannot be read. */
export function pindaiPola(pola: string, bendera = ""): Alternatif | null {
  const pemindai = new Pemindai(pola, bendera);
  try {
    const hasil = pemindai.alternatif(0);
    return pemindai.apakahHabis() ? hasil : null;
  } catch (galat) {
    if (galat instanceof GagalPindai) return null;
    throw galat;
  }
}

function apakahBeririsan(x: Himpunan, y: Himpunan): boolean {
  for (let i = 0; i < KATA_HIMPUNAN; i++) if ((x[i] & y[i]) !== 0) return true;
  return false;
}

/** The pattern cannot be read; the reason is for the developer's eyes only. */
class GagalPindai extends Error {}

/** Reads one pattern. It is laxer than a regular-expression engine: what that refuses may pass here. */
class Pemindai {
  private readonly p: string;
  private i = 0;
  private readonly abaikanBesar: boolean;
  private readonly titikSemua: boolean;
  private readonly unicode: boolean;
  private simpul = 0;

  constructor(pola: string, bendera: string) {
    this.p = pola;
    this.abaikanBesar = bendera.includes("i");
    this.titikSemua = bendera.includes("s");
    this.unicode = /[uv]/.test(bendera);
  }

  apakahHabis(): boolean {
    return this.i >= this.p.length;
  }

  alternatif(kedalaman: number): Alternatif {
    if (kedalaman > BATAS_KEDALAMAN_POLA) throw new GagalPindai("terlalu dalam");
    const hasil = [this.urutan(kedalaman)];
    while (this.ambil("|")) hasil.push(this.urutan(kedalaman));
    return hasil;
  }

  private urutan(kedalaman: number): SimpulPola[] {
    const hasil: SimpulPola[] = [];
    while (!this.apakahHabis() && this.p[this.i] !== "|" && this.p[this.i] !== ")") {
      hasil.push(this.pengulang(this.atom(kedalaman)));
    }
    return hasil;
  }

  private pengulang(n: SimpulPola): SimpulPola {
    const batas = this.bacaBatas();
    if (!batas) return n;
    this.ambil("?");
    return this.hitung({ t: "ulang", n, min: batas[0], max: batas[1] });
  }

  private bacaBatas(): [number, number] | null {
    if (this.ambil("*")) return [0, Infinity];
    if (this.ambil("+")) return [1, Infinity];
    if (this.ambil("?")) return [0, 1];
    const cocok = this.p[this.i] === "{" ? this.ambilPola(/\{(\d+)(?:(,)(\d*))?\}/y) : null;
    if (!cocok) return null;
    const [, min, koma, max] = cocok;
    return [Number(min), !koma ? Number(min) : max === "" ? Infinity : Number(max)];
  }

  private atom(kedalaman: number): SimpulPola {
    if (this.ambil("(")) return this.grup(kedalaman);
    if (this.ambil("[")) return this.kelas();
    if (this.ambil("^") || this.ambil("$")) return this.hitung({ t: "nol" });
    if (this.ambil(".")) return this.kar(this.titikSemua ? HIMPUNAN_PENUH : BUKAN_AKHIR_BARIS);
    if (!this.ambil("\\")) return this.kar(himpunanUnsur({ kode: this.ambilTitikKode() }));
    if (this.ambilPola(/[bB]/y)) return this.hitung({ t: "nol" });
    if (this.ambilPola(/[1-9]\d*/y)) return this.hitung({ t: "ref" });
    if (this.ambil("k<")) {
      this.lewatiSampai(">", "rujukan");
      return this.hitung({ t: "ref" });
    }
    return this.kar(himpunanUnsur(this.escape()));
  }

  private grup(kedalaman: number): SimpulPola {
    let jenis: "tangkap" | "tak-tangkap" | "lihat" = "tangkap";
    if (this.ambilPola(/\?<?[=!]/y)) jenis = "lihat";
    else if (this.ambil("?<")) this.lewatiSampai(">", "nama grup");
    else if (this.ambilPola(/\?[a-z-]*:/y)) jenis = "tak-tangkap";
    else if (this.p[this.i] === "?") throw new GagalPindai("grup");
    const alt = this.alternatif(kedalaman + 1);
    if (!this.ambil(")")) throw new GagalPindai("kurung");
    return this.hitung({ t: "grup", alt, jenis });
  }

  private kelas(): SimpulPola {
    const terbalik = this.ambil("^");
    const m = new Uint32Array(KATA_HIMPUNAN);
    while (!this.ambil("]")) {
      const awal = this.unsurKelas();
      const posisiStrip = this.i;
      if ("kode" in awal && this.p[this.i] === "-" && (this.p[this.i + 1] ?? "]") !== "]") {
        this.i++;
        const akhir = this.unsurKelas();
        if ("kode" in akhir) {
          gabungkan(
            m,
            himpunan((k) => k >= awal.kode && k <= akhir.kode),
          );
          continue;
        }
        this.i = posisiStrip;
      }
      gabungkan(m, himpunanUnsur(awal));
    }
    return this.kar(terbalik ? m.map((kata, i) => HIMPUNAN_PENUH[i] & ~kata) : m);
  }

  private unsurKelas(): Unsur {
    if (this.apakahHabis()) throw new GagalPindai("kelas");
    if (this.ambil("\\b")) return { kode: 8 };
    return this.ambil("\\") ? this.escape() : { kode: this.ambilTitikKode() };
  }

  /** Reads the character or class after a backslash; an unfinished form stands for its own letter. */
  private escape(): Unsur {
    if (this.apakahHabis()) throw new GagalPindai("escape");
    const m = KELAS_ESCAPE.get(this.p[this.i]);
    const kendali = ESCAPE_KENDALI.get(this.p[this.i]);
    if (m || kendali !== undefined) this.i++;
    if (m) return { m };
    if (kendali !== undefined) return { kode: kendali };
    if (this.ambilPola(/[pP]/y)) {
      if (this.unicode && this.ambil("{")) this.lewatiSampai("}", "properti");
      return { m: HIMPUNAN_KOSONG };
    }
    if (this.ambilPola(/0(?!\d)/y)) return { kode: 0 };
    const heksa =
      this.ambilPola(/x([\da-fA-F]{2})/y) ??
      (this.unicode ? this.ambilPola(/u\{([\da-fA-F]+)\}/y) : null) ??
      this.ambilPola(/u([\da-fA-F]{4})/y);
    if (heksa) return { kode: Number.parseInt(heksa[1], 16) };
    const huruf = this.ambilPola(/c([a-zA-Z])/y);
    return { kode: huruf ? huruf[1].charCodeAt(0) % 32 : this.ambilTitikKode() };
  }

  private kar(m: Himpunan): SimpulPola {
    return this.hitung({ t: "kar", m: this.abaikanBesar ? lipatBesarKecil(m) : m });
  }

  private hitung(simpul: SimpulPola): SimpulPola {
    this.simpul++;
    if (this.simpul > BATAS_SIMPUL_POLA) throw new GagalPindai("pola terlalu besar");
    return simpul;
  }

  private ambil(teks: string): boolean {
    if (!this.p.startsWith(teks, this.i)) return false;
    this.i += teks.length;
    return true;
  }

  private ambilPola(pola: RegExp): RegExpExecArray | null {
    pola.lastIndex = this.i;
    const cocok = pola.exec(this.p);
    if (cocok) this.i = pola.lastIndex;
    return cocok;
  }

  private ambilTitikKode(): number {
    const kode = this.p.codePointAt(this.i) ?? 0;
    this.i += kode > 0xffff ? 2 : 1;
    return kode;
  }

  private lewatiSampai(penutup: string, alasan: string): void {
    const akhir = this.p.indexOf(penutup, this.i);
    if (akhir < 0) throw new GagalPindai(alasan);
    this.i = akhir + 1;
  }
}

function himpunan(uji: Uji): Himpunan {
  const m = new Uint32Array(KATA_HIMPUNAN);
  SAMPEL_TITIK_KODE.forEach((kode, nomor) => {
    if (uji(kode)) m[nomor >> 5] |= 1 << (nomor & 31);
  });
  return m;
}

function himpunanUnsur(unsur: Unsur): Himpunan {
  if ("m" in unsur) return unsur.m;
  const nomor = NOMOR_SAMPEL.get(unsur.kode);
  if (nomor === undefined) return HIMPUNAN_KOSONG;
  const m = new Uint32Array(KATA_HIMPUNAN);
  m[nomor >> 5] = 1 << (nomor & 31);
  return m;
}

function gabungkan(m: Himpunan, tambahan: Himpunan): void {
  for (let i = 0; i < KATA_HIMPUNAN; i++) m[i] |= tambahan[i];
}

/** Adds the other case of every ASCII letter in the set. */
function lipatBesarKecil(m: Himpunan): Himpunan {
  const hasil = m.slice();
  const huruf = (m[KATA_HURUF_BESAR] | m[KATA_HURUF_BESAR + 1]) & BIT_HURUF;
  hasil[KATA_HURUF_BESAR] |= huruf;
  hasil[KATA_HURUF_BESAR + 1] |= huruf;
  return hasil;
}
