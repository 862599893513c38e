/**
 * What generated code calls for an html block. Each run has an instance of its own, and only the
 * values that this instance made are inserted as markup; everything else is escaped for the place
 * where it stands.
 */

import { type KonteksHtml, normalisasiUrl, SKEMA_URL_DIIZINKAN } from "../inti/konteks-html.ts";
import { tanpaMetode } from "./metode-hilang.ts";

/** Markup made by an html block: its text form is the markup, and a console shows it too. */
class Html {
  readonly markup: string;
  /** Of the instance that has made it. A program gets hold of this class, but of no such mark. */
  readonly #tanda: object | undefined;
  constructor(markup: string, tanda?: object) {
    this.markup = markup;
    this.#tanda = tanda;
    Object.freeze(this);
  }
  static bertanda(nilai: object, tanda: object): nilai is Html {
    return #tanda in nilai && nilai.#tanda === tanda;
  }
  toString(): string {
    return this.markup;
  }
  toJSON(): string {
    return this.markup;
  }
}
/** The markup itself, whichever instance has made it, or null. For who only shows it. */
export function markupDari(nilai: object): string | null {
  return nilai instanceof Html ? nilai.markup : null;
}
// Programs reach the class through their values, but all runs share it.
Object.freeze(Html);
Object.freeze(Html.prototype);

export type NilaiHtml = Readonly<Html>;

export interface RuntimeHtml {
  keTeks(nilai: unknown): string;
  html(
    statis: readonly string[],
    nilai: readonly unknown[],
    konteks?: readonly KonteksHtml[],
  ): NilaiHtml;
  /** Gives back a value that an html block can show, and refuses any other. */
  sisip(nilai: unknown): unknown;
  /** The members that programs reach as `__kwg`. */
  RUNTIME_KWG: Readonly<Pick<RuntimeHtml, "html" | "sisip"> & { tanpaMetode: typeof tanpaMetode }>;
  adalahHtml(nilai: unknown): nilai is NilaiHtml;
}

const TEKS_OBJEK = /^\[object .*\]$/s;
const TEKS_JANJI = "[object Promise]";

export function buatRuntime(): RuntimeHtml {
  const tanda = {};

  function adalahHtml(nilai: unknown): nilai is NilaiHtml {
    return typeof nilai === "object" && nilai !== null && Html.bertanda(nilai, tanda);
  }

  function tampilkan(nilai: unknown, konteks: KonteksHtml): string {
    if (konteks === "url") return lolos(urlAman(keTeks(nilai)));
    if (konteks === "atribut" || konteks === "ya") {
      // In a form's field, "null" would be sent back and stored as somebody's telephone number.
      return nilai == null ? "" : lolos(keTeks(nilai));
    }
    if (adalahHtml(nilai)) return nilai.markup;
    if (Array.isArray(nilai)) return nilai.map((n) => tampilkan(n, "teks")).join("");
    return lolos(keTeks(nilai));
  }

  function html(
    statis: readonly string[],
    nilai: readonly unknown[],
    konteks?: readonly KonteksHtml[],
  ): NilaiHtml {
    let teks = "";
    let sebelum = statis[0];
    for (let i = 0; i < nilai.length; i++) {
      const satu = nilai[i];
      const sesudah = statis[i + 1];
      const tidak = satu === false || satu == null;
      if (tidak && konteks?.[i] === "ya" && sebelum.at(-1) === sesudah[0]) {
        teks += tanpaAtribut(sebelum);
        sebelum = sesudah.slice(1);
        continue;
      }
      teks += sebelum + tampilkan(satu, konteks?.[i] ?? "teks");
      sebelum = sesudah;
    }
    return new Html(teks + sebelum, tanda);
  }

  function sisip(nilai: unknown): unknown {
    if (typeof nilai === "string" || adalahHtml(nilai)) return nilai;
    if (Array.isArray(nilai)) nilai.forEach(sisip);
    else if (typeof nilai === "function" || typeof nilai === "object") keTeks(nilai);
    return nilai;
  }

  return {
    keTeks,
    html,
    adalahHtml,
    sisip,
    RUNTIME_KWG: Object.freeze({ html, sisip, tanpaMetode }),
  };
}

/** Without the name, the "=" and the quote at its end. */
function tanpaAtribut(teks: string): string {
  const bernama = teks.slice(0, teks.lastIndexOf("=")).trimEnd();
  let akhir = bernama.length;
  while (/[a-z]/i.test(bernama.charAt(akhir - 1))) akhir--;
  return bernama.slice(0, akhir);
}

function keTeks(nilai: unknown): string {
  if (typeof nilai === "function") {
    throw new TypeError("Fungsi tidak dapat ditampilkan di html { }: panggil dulu, mis. {{ f() }}");
  }
  const teks = String(nilai);
  if (typeof nilai === "object" && nilai !== null && TEKS_OBJEK.test(teks)) {
    if (teks === TEKS_JANJI) {
      throw new TypeError(
        'Nilai ini masih janji: hasilnya belum ada. Tunggu dulu di dalam fungsi asinkron, mis. "tetap hasil = tunggu ambil();", lalu tampilkan {{ hasil }}',
      );
    }
    throw new TypeError(
      'Objek tidak dapat ditampilkan langsung di html { } (hasilnya "[object Object]"): tampilkan propertinya, mis. {{ objek.nama }}',
    );
  }
  return teks;
}

/** Goes through every value of every page, so it looks at each character once and copies only around entities. */
function lolos(teks: string): string {
  let hasil = "";
  let tersalin = 0;
  for (let i = 0; i < teks.length; i++) {
    const entitas = entitasDari(teks.charCodeAt(i));
    if (entitas === null) continue;
    hasil += teks.slice(tersalin, i) + entitas;
    tersalin = i + 1;
  }
  return tersalin === 0 ? teks : hasil + teks.slice(tersalin);
}

function entitasDari(kode: number): string | null {
  switch (kode) {
    case 34:
      return "&quot;";
    case 38:
      return "&amp;";
    case 39:
      return "&#39;";
    case 60:
      return "&lt;";
    case 62:
      return "&gt;";
    default:
      return null;
  }
}

/** Tests the address as a browser would read it. */
function urlAman(teks: string): string {
  const skema = /^([a-z][a-z0-9+.-]*):/i.exec(normalisasiUrl(teks));
  const aman = !skema || SKEMA_URL_DIIZINKAN.includes(skema[1].toLowerCase());
  return aman ? teks : "#diblokir";
}
