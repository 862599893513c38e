/**
 * What protects a value where it lands: escaping as element text, escaping as a quoted attribute value,
 * or that and a test of its scheme, when the value is a whole URL. "ya" begins the value of an attribute that
 * says yes by being there.
 */
import { KesalahanKawung } from "../kesalahan.ts";

export type KonteksHtml = "teks" | "atribut" | "ya" | "url";

/** A part of an html block; `markup` marks an insertion of finished markup instead of a value. */
export type BagianKonteks =
  { tipe: "teks"; nilai: string } | { tipe: "ekspresi"; markup?: boolean };

/** The fault stands in the part with an index, `offset` characters from its beginning. */
export class KesalahanKonteksHtml extends KesalahanKawung {
  override name = "KesalahanKonteksHtml";
  readonly indeksBagian: number;
  readonly offset: number;
  readonly kutipHilang?: KutipHilang;

  constructor(pesan: string, indeksBagian: number, offset = 0, kutipHilang?: KutipHilang) {
    super(pesan);
    this.indeksBagian = indeksBagian;
    this.offset = offset;
    this.kutipHilang = kutipHilang;
  }
}

/** The quote that an attribute lacks at its end, and how many characters it takes the place of. */
interface KutipHilang {
  tulis: string;
  panjang: number;
}

type Keadaan =
  | "teks"
  | "tag-awal"
  | "tag-seru"
  | "tag-seru-dash"
  | "nama-tag"
  | "sebelum-atribut"
  | "nama-atribut"
  | "setelah-nama-atribut"
  | "sebelum-nilai"
  | "nilai-kutip-ganda"
  | "nilai-kutip-tunggal"
  | "nilai-tanpa-kutip"
  | "komentar-mulai"
  | "komentar-mulai-dash"
  | "komentar"
  | "komentar-palsu"
  | "teks-mentah";

/** The schemes that a URL may name in its static beginning. */
export const SKEMA_URL_DIIZINKAN: readonly string[] = Object.freeze([
  "http",
  "https",
  "mailto",
  "tel",
]);

/** Where in the markup a state is, as messages say it. States without a row take interpolations. */
const LETAK: Readonly<Partial<Record<Keadaan, string>>> = {
  "tag-awal": 'tepat setelah "<"',
  "tag-seru": 'di dalam penanda "<!"',
  "tag-seru-dash": 'di dalam penanda "<!-"',
  "nama-tag": "pada nama tag",
  "sebelum-atribut": "di dalam tag (di luar nilai atribut)",
  "nama-atribut": "pada nama atribut",
  "setelah-nama-atribut": "di dalam tag (di luar nilai atribut)",
  "sebelum-nilai": "sebagai nilai atribut TANPA kutip",
  "nilai-tanpa-kutip": "di dalam nilai atribut TANPA kutip",
  "komentar-mulai": "di dalam komentar HTML",
  "komentar-mulai-dash": "di dalam komentar HTML",
  komentar: "di dalam komentar HTML",
  "komentar-palsu": "di dalam deklarasi/komentar HTML",
};

/** Elements whose content is no HTML, so that escaping protects nothing, with what to do instead. */
const ELEMEN_MENTAH: ReadonlyMap<string, string> = new Map([
  [
    "script",
    "Kirim data lewat atribut data-* (berkutip) atau js_asli { }, jangan lewat interpolasi.",
  ],
  ["style", "Gunakan kelas CSS atau atribut data-*, jangan interpolasi nilai ke dalam CSS."],
  ...["xmp", "plaintext", "noembed", "noframes", "noscript", "iframe"].map(
    (nama) => [nama, "Pindahkan interpolasi ke luar elemen ini."] as const,
  ),
]);

/** Elements whose content is text without tags, where escaping does protect. */
const ELEMEN_TEKS: ReadonlySet<string> = new Set(["textarea", "title"]);

/** Inside these, browsers read the content of every element as markup, also of `title` and `style`. */
const ELEMEN_ASING: ReadonlySet<string> = new Set(["svg", "math"]);

/** A whole comment or quoted stretch without a tag in it; one of another kind could hide the end tag. */
const POLA_TANPA_TAG = /^<!(?:--[^<]*-->|\[CDATA\[[^<]*\]\]>)/;

const ATRIBUT_URL: ReadonlySet<string> = new Set([
  "href",
  "src",
  "action",
  "formaction",
  "poster",
  "cite",
  "data",
  "background",
  "xlink:href",
  "ping",
  "manifest",
  "longdesc",
  "usemap",
  "icon",
  "codebase",
]);

/** Browsers take these as a yes whatever their value is, also "false". */
const ATRIBUT_YA: ReadonlySet<string> = new Set(
  "allowfullscreen async autofocus autoplay checked controls default defer disabled formnovalidate hidden inert ismap itemscope loop multiple muted nomodule novalidate open playsinline readonly required reversed selected".split(
    " ",
  ),
);

/** Attributes that never take an interpolation, with what their value is. */
const ATRIBUT_TERLARANG: ReadonlyMap<string, string> = new Map([
  ["style", "CSS"],
  ["srcdoc", "dokumen HTML"],
  ["srcset", "daftar URL"],
  ["imagesrcset", "daftar URL"],
]);

/** URL attributes that load code or move the whole document, by element. */
const URL_TERLARANG: ReadonlyMap<string, readonly string[]> = new Map([
  ["script", ["src", "href", "xlink:href"]],
  ["link", ["href"]],
  ["base", ["href"]],
  ["object", ["data", "codebase"]],
  ["embed", ["src"]],
]);

const URL_HARUS_UTUH =
  "Interpolasi di awal nilai atribut URL harus menjadi SELURUH nilai atribut (tidak boleh ada teks atau interpolasi lain setelahnya), karena skema URL bisa dirakit dari bagian-bagiannya.";

/** For who wants to insert a whole attribute, such as `checked`. */
const CARA_ATRIBUT_YA =
  ' Atribut yang hanya kadang-kadang ada ditulis checked="{{ lunas }}": bila nilainya salah, atribut itu hilang.';

const SPASI_HTML = "\t\n\f\r ";

/**
 * The context of each interpolation, in order. Refuses a position where a value could break out of its
 * place. Reads every static character once.
 */
export function analisisKonteksHtml(bagian: readonly BagianKonteks[]): KonteksHtml[] {
  const pemindai = new PemindaiKonteks();
  const hasil: KonteksHtml[] = [];
  try {
    bagian.forEach((satu, indeks) => {
      if (satu.tipe === "teks") pemindai.umpan(satu.nilai, indeks);
      else hasil.push(pemindai.interpolasi(indeks, satu.markup === true));
    });
    pemindai.selesai();
  } catch (galat) {
    throw pemindai.kutipHilang ?? galat;
  }
  return hasil;
}

/** Where a value ends that lacks its quote: at another quote before the next attribute, or at the end of the tag. */
const AKHIR_NILAI = /["'“”„‘’]+(?=\s+[\w-]+=)|["'“”„‘’]*(?=\s*\/?>)/;

/** A URL as a browser reads it: without its tabs and line ends, and without what it skips at the start. */
export function normalisasiUrl(v: string): string {
  return v.replace(/[\t\n\r]/g, "").replace(/^[\0- ]+/, "");
}

/** Follows the markup the way a browser's HTML tokenizer does. Only static text moves its state. */
class PemindaiKonteks {
  private keadaan: Keadaan = "teks";
  private namaTag = "";
  private tagTutup = false;
  /** "</" was just read: the next character tells an end tag from a bogus comment. */
  private tagTutupMenunggu = false;
  private namaAtribut = "";
  /** The static text of the current quoted value so far. */
  private nilaiStatis = "";
  private adaNilaiDinamis = false;
  /** The interpolation that began the current URL value, which must then be all of it. */
  private urlPenuhIndeks: number | null = null;
  /** The open element whose content has no tags, or empty. */
  private teksMentah = "";
  /** What was read last inside a comment or such an element: an end may be cut by the end of a part. */
  private ekor = "";
  /** Browsers disagree with simple readers on where a script ends that holds an opened comment. */
  private skripAmbigu = false;
  /** The tag has no content if it ends here: it ends in "/>". */
  private tanpaIsi = false;
  /** How many `svg` and `math` elements are open. */
  private asing = 0;
  /** The element inside them that has a "<" in what was taken for its text. */
  private teksBertag = "";
  /** The part that is being read, and where the last "<" outside of tags stands. */
  private indeks = 0;
  private awalTag = { indeks: 0, offset: 0 };
  /** The first end of a tag in the current quoted value. */
  private akhirTagDiNilai: KesalahanKonteksHtml | null = null;
  /** `<a href="/menu>Menu</a>`: behind it everything is read as something else, and may be refused for it. */
  kutipHilang: KesalahanKonteksHtml | null = null;

  umpan(teks: string, indeks: number): void {
    this.indeks = indeks;
    let i = 0;
    while (i < teks.length) i = this.langkah(teks, i);
  }

  /** Reads at least the character at `i`, and as many more as cannot change the state; returns the next index. */
  private langkah(teks: string, i: number): number {
    const c = teks[i];
    switch (this.keadaan) {
      case "teks": {
        const tag = teks.indexOf("<", i);
        if (tag < 0) return teks.length;
        this.awalTag = { indeks: this.indeks, offset: tag };
        this.keadaan = "tag-awal";
        return tag + 1;
      }
      case "tag-awal":
        if (apakahHuruf(c)) return this.mulaiTag(i, false);
        if (c === "/") this.tagTutupMenunggu = true;
        if (c === "/" || c === "?") this.keadaan = "komentar-palsu";
        else if (c === "!") this.keadaan = "tag-seru";
        else if (c !== "<") this.keadaan = "teks";
        return i + 1;
      case "tag-seru":
        this.keadaan = c === "-" ? "tag-seru-dash" : c === ">" ? "teks" : "komentar-palsu";
        return i + 1;
      case "tag-seru-dash":
        this.keadaan = c === "-" ? "komentar-mulai" : c === ">" ? "teks" : "komentar-palsu";
        return i + 1;
      case "komentar-mulai":
      case "komentar-mulai-dash": {
        const dash = this.keadaan === "komentar-mulai-dash";
        this.ekor = dash ? "-" : "";
        if (c === ">") this.keadaan = "teks";
        else this.keadaan = c === "-" && !dash ? "komentar-mulai-dash" : "komentar";
        return this.keadaan === "komentar" ? i : i + 1;
      }
      case "komentar":
        return this.bacaKomentar(teks, i);
      case "komentar-palsu":
        if (this.tagTutupMenunggu) {
          this.tagTutupMenunggu = false;
          if (apakahHuruf(c)) return this.mulaiTag(i, true);
        }
        if (c === ">") this.keadaan = "teks";
        return i + 1;
      case "nama-tag": {
        const akhir = akhirNama(teks, i, ">/");
        this.namaTag += teks.slice(i, akhir).toLowerCase();
        return akhir < teks.length ? this.sesudahNama(teks, akhir) : akhir;
      }
      case "sebelum-atribut":
      case "setelah-nama-atribut":
        if (c === ">" || c === "/") return this.sesudahNama(teks, i);
        this.tanpaIsi = false;
        if (SPASI_HTML.includes(c)) return i + 1;
        if (c === "=" && this.keadaan === "setelah-nama-atribut") {
          this.keadaan = "sebelum-nilai";
        } else {
          this.keadaan = "nama-atribut";
          this.namaAtribut = c.toLowerCase();
        }
        return i + 1;
      case "nama-atribut": {
        const akhir = akhirNama(teks, i, ">/=");
        this.namaAtribut += teks.slice(i, akhir).toLowerCase();
        if (akhir === teks.length) return akhir;
        if (teks[akhir] === ">" || teks[akhir] === "/") return this.sesudahNama(teks, akhir);
        this.keadaan = teks[akhir] === "=" ? "sebelum-nilai" : "setelah-nama-atribut";
        return akhir + 1;
      }
      case "sebelum-nilai":
        if (SPASI_HTML.includes(c)) return i + 1;
        this.nilaiStatis = "";
        this.adaNilaiDinamis = false;
        this.urlPenuhIndeks = null;
        this.akhirTagDiNilai = null;
        if (c === ">") this.selesaiTag();
        else if (c === '"') this.keadaan = "nilai-kutip-ganda";
        else if (c === "'") this.keadaan = "nilai-kutip-tunggal";
        else this.keadaan = "nilai-tanpa-kutip";
        return i + 1;
      case "nilai-kutip-ganda":
        return this.bacaNilai(teks, i, '"');
      case "nilai-kutip-tunggal":
        return this.bacaNilai(teks, i, "'");
      case "nilai-tanpa-kutip":
        if (c === ">") this.selesaiTag();
        else if (SPASI_HTML.includes(c)) this.keadaan = "sebelum-atribut";
        return i + 1;
      case "teks-mentah":
        return this.bacaTeksMentah(teks, i);
    }
  }

  private mulaiTag(i: number, tutup: boolean): number {
    this.tagTutup = tutup;
    this.tanpaIsi = false;
    this.namaTag = "";
    this.namaAtribut = "";
    this.keadaan = "nama-tag";
    return i;
  }

  /** Goes on after the character that ended a name: the end of the tag, or what separates attributes. */
  private sesudahNama(teks: string, i: number): number {
    if (teks[i] === ">") {
      this.selesaiTag();
    } else {
      this.keadaan = "sebelum-atribut";
      this.tanpaIsi = teks[i] === "/";
    }
    return i + 1;
  }

  private selesaiTag(): void {
    this.namaAtribut = "";
    if (ELEMEN_ASING.has(this.namaTag) && (this.tagTutup || !this.tanpaIsi)) {
      this.asing = Math.max(0, this.asing + (this.tagTutup ? -1 : 1));
    }
    const mentah = ELEMEN_MENTAH.has(this.namaTag) || ELEMEN_TEKS.has(this.namaTag);
    if (this.tagTutup || !mentah) {
      this.keadaan = "teks";
      return;
    }
    this.keadaan = "teks-mentah";
    this.teksMentah = this.namaTag;
    this.ekor = "";
  }

  private bacaKomentar(teks: string, i: number): number {
    const sambungan = /--!?>/.exec(this.ekor + teks.slice(i, i + 3));
    const pola = /--!?>/g;
    pola.lastIndex = i;
    if (!sambungan && !pola.test(teks)) {
      this.ekor = (this.ekor + teks.slice(Math.max(i, teks.length - 3))).slice(-3);
      return teks.length;
    }
    const akhir = sambungan
      ? i - this.ekor.length + sambungan.index + sambungan[0].length
      : pola.lastIndex;
    this.ekor = "";
    this.keadaan = "teks";
    return akhir;
  }

  private bacaNilai(teks: string, i: number, kutip: string): number {
    const penutup = teks.indexOf(kutip, i);
    const akhir = penutup < 0 ? teks.length : penutup;
    this.cariKutipHilang(teks.slice(i, akhir), i, kutip);
    if (akhir > i && this.urlPenuhIndeks !== null) {
      throw new KesalahanKonteksHtml(URL_HARUS_UTUH, this.urlPenuhIndeks);
    }
    this.nilaiStatis += teks.slice(i, akhir);
    if (penutup < 0) return akhir;
    this.keadaan = "sebelum-atribut";
    this.urlPenuhIndeks = null;
    return akhir + 1;
  }

  private cariKutipHilang(isi: string, awal: number, kutip: string): void {
    const tag = this.akhirTagDiNilai ? null : AKHIR_NILAI.exec(isi);
    if (tag) {
      const pesan = `Nilai ${this.namaAtribut} belum ditutup: di sini harus ada tanda kutip ${kutip}`;
      // `<a href="/menu` that is being typed lacks more than its quote, and the ">" belongs to a line below.
      const baris = isi.slice(0, tag.index).indexOf("\n");
      const hilang = baris === -1 ? { tulis: kutip, panjang: tag[0].length } : undefined;
      const offset = awal + (baris === -1 ? tag.index : baris);
      this.akhirTagDiNilai = new KesalahanKonteksHtml(pesan, this.indeks, offset, hilang);
    }
    if (isi.includes("<", tag?.index)) this.kutipHilang ??= this.akhirTagDiNilai;
  }

  private bacaTeksMentah(teks: string, i: number): number {
    const { ekor } = this;
    const panjang = this.teksMentah.length + 3;
    const sambungan = ekor + teks.slice(i, i + panjang);
    const diSambungan = this.akhirTeksMentah(sambungan, 0, ekor.length);
    const akhir =
      diSambungan < 0 ? this.akhirTeksMentah(teks, i, teks.length) : diSambungan - ekor.length + i;
    if (akhir < 0) {
      this.ekor = (ekor + teks.slice(Math.max(i, teks.length - panjang))).slice(1 - panjang);
      return teks.length;
    }
    this.tagTutup = true;
    this.namaTag = this.teksMentah;
    this.teksMentah = "";
    this.ekor = "";
    this.keadaan = teks[akhir - 1] === ">" ? "teks" : "sebelum-atribut";
    return akhir;
  }

  /**
   * The index after the end tag of the open raw element, up to the character that ends its name, or -1.
   * The tag begins from `awal` on and before `batas`.
   */
  private akhirTeksMentah(teks: string, awal: number, batas: number): number {
    const penutup = `</${this.teksMentah}`;
    let tag = teks.indexOf("<", awal);
    while (tag >= 0 && tag < batas) {
      if (this.teksMentah === "script" && teks.startsWith("<!--", tag)) this.skripAmbigu = true;
      const akhir = tag + penutup.length;
      if (
        akhir < teks.length &&
        `${SPASI_HTML}/>`.includes(teks[akhir]) &&
        teks.slice(tag, akhir).toLowerCase() === penutup
      ) {
        return akhir + 1;
      }
      if (this.asing > 0 && !POLA_TANPA_TAG.test(teks.slice(tag)))
        this.teksBertag = this.teksMentah;
      tag = teks.indexOf("<", tag + 1);
    }
    return -1;
  }

  interpolasi(indeks: number, markup: boolean): KonteksHtml {
    const { keadaan, teksMentah } = this;
    const tolak = (pesan: string) => new KesalahanKonteksHtml(pesan, indeks);
    if (this.skripAmbigu) {
      throw tolak(
        'Interpolasi ditolak: blok ini memuat "<!--" di dalam <script>, sehingga posisi akhir <script> tidak dapat dipastikan. Hapus komentar HTML di dalam <script>.',
      );
    }
    if (this.teksBertag) {
      throw tolak(
        `Interpolasi ditolak: <${this.teksBertag}> di dalam <svg> atau <math> memuat "<", yang di sana dibaca browser sebagai awal tag. Tulis "&lt;", atau pindahkan tag itu ke luar <${this.teksBertag}>.`,
      );
    }
    if (markup && keadaan !== "teks") {
      const tempat = teksMentah
        ? `di dalam <${teksMentah}>`
        : (LETAK[keadaan] ?? "di dalam atribut");
      throw tolak(
        `Penyisipan markup (<slot />) hanya boleh berada di konteks teks HTML biasa, bukan ${tempat}: markup mentah di sana dapat keluar dari konteksnya.`,
      );
    }
    if (this.urlPenuhIndeks !== null) throw tolak(URL_HARUS_UTUH);
    switch (keadaan) {
      case "teks":
        return "teks";
      case "teks-mentah":
        if (ELEMEN_TEKS.has(teksMentah)) return "teks";
        throw tolak(
          `Interpolasi {{ }} di dalam <${teksMentah}> ditolak: isi elemen ini bukan HTML sehingga escape HTML tidak melindungi. ${ELEMEN_MENTAH.get(teksMentah)}`,
        );
      case "nilai-kutip-ganda":
      case "nilai-kutip-tunggal":
        return this.interpolasiAtribut(indeks);
      default: {
        const diTag = keadaan === "sebelum-atribut" || keadaan === "setelah-nama-atribut";
        const saran = diTag ? CARA_ATRIBUT_YA : "";
        throw tolak(
          `Interpolasi {{ }} ${LETAK[keadaan] ?? "di posisi ini"} ditolak. Interpolasi hanya diizinkan sebagai teks HTML atau di dalam nilai atribut yang diberi kutip ("..." atau '...').${saran}`,
        );
      }
    }
  }

  private interpolasiAtribut(indeks: number): KonteksHtml {
    const { namaAtribut: nama, namaTag } = this;
    const tolak = (alasan: string) =>
      new KesalahanKonteksHtml(`Interpolasi {{ }} di atribut "${nama}" ${alasan}`, indeks);
    if (nama.startsWith("on")) {
      throw tolak(
        "ditolak: nilai atribut on* dieksekusi sebagai JavaScript, dan escape HTML tidak mengamankannya. Pasang event handler di blok klien { } (kode yang berjalan di browser, mis. addEventListener), dan kirim data lewat atribut data-* berkutip.",
      );
    }
    const isi = ATRIBUT_TERLARANG.get(nama);
    if (isi) throw tolak(`ditolak: isinya diperlakukan sebagai ${isi}, bukan teks biasa.`);
    if (ATRIBUT_URL.has(nama)) {
      if (URL_TERLARANG.get(namaTag)?.includes(nama)) {
        throw tolak(
          `pada <${namaTag}> ditolak: URL dinamis di sini memuat kode atau mengubah seluruh dokumen. Gunakan URL statis.`,
        );
      }
      if (!this.adaNilaiDinamis) {
        const awalan = normalisasiUrl(this.nilaiStatis);
        if (awalan === "") {
          this.urlPenuhIndeks = indeks;
          this.adaNilaiDinamis = true;
          return "url";
        }
        const alasan = alasanAwalanUrl(awalan);
        if (alasan) throw tolak(alasan);
      }
    }
    const diAwal = this.nilaiStatis === "" && !this.adaNilaiDinamis;
    this.adaNilaiDinamis = true;
    return diAwal && ATRIBUT_YA.has(nama) ? "ya" : "atribut";
  }

  /** Refuses markup that the block leaves open: what follows the block could not be made safe. */
  selesai(): void {
    if (this.keadaan === "teks") return;
    const akhir = this.teksMentah
      ? `elemen <${this.teksMentah}> yang belum ditutup`
      : `${LETAK[this.keadaan] ?? "di dalam tag"} (tag/komentar belum selesai)`;
    throw new KesalahanKonteksHtml(
      `Blok html berakhir ${akhir}. Setiap blok html harus berisi markup yang utuh (tag, komentar, dan <script>/<style> ditutup di dalam blok yang sama), karena sambungan ke markup lain di luar blok tidak dapat diamankan.`,
      this.awalTag.indeks,
      this.awalTag.offset,
    );
  }
}

/** Why a URL that begins with this static text could still get any scheme, or null when it cannot. */
function alasanAwalanUrl(awalan: string): string | null {
  const pemisah = awalan.search(/[:/?#]/);
  if (pemisah < 0) {
    return `ditolak: awalan statis "${awalan}" belum menetapkan skema atau jalur, sehingga skema URL (mis. "javascript:") dapat dirakit dari nilai dinamis. Awali dengan "/" (jalur), atau skema lengkap seperti "https://".`;
  }
  const skema = awalan.slice(0, pemisah);
  if (skema.includes("&")) {
    return 'ditolak: entitas HTML ("&") di awal URL membuat skema tidak dapat dipastikan. Tulis skema/jalur tanpa entitas.';
  }
  if (
    awalan[pemisah] === ":" &&
    /^[a-z][a-z0-9+.-]*$/i.test(skema) &&
    !SKEMA_URL_DIIZINKAN.includes(skema.toLowerCase())
  ) {
    return `ditolak: skema "${skema}:" tidak ada dalam daftar izin (${SKEMA_URL_DIIZINKAN.join(", ")}).`;
  }
  return null;
}

function apakahHuruf(c: string): boolean {
  return (c >= "a" && c <= "z") || (c >= "A" && c <= "Z");
}

/** The index of the first whitespace, or character of `penutup`, from `i` on; the length when there is none. */
function akhirNama(teks: string, i: number, penutup: string): number {
  let j = i;
  while (j < teks.length && !SPASI_HTML.includes(teks[j]) && !penutup.includes(teks[j])) j++;
  return j;
}
