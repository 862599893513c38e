/** What may be written at a place of a line of code, judged by what stands before it. */
import { KATA_KUNCI } from "../../bahasa/kata-kunci.ts";
import { OPERATOR_KATA } from "../../bahasa/operator.ts";
import type { Posisi } from "../../inti/simpul.ts";
import { apakahPenutupNilai } from "../../inti/token.ts";
import { apakahKarakterKata, awalKata } from "../kata.ts";
import { kunciPosisi, type ModelDokumen } from "../model.ts";

export type KonteksKode =
  /** A statement may begin. */
  | "pernyataan"
  /** An operand is expected. */
  | "ekspresi"
  /** A value has just ended on this line. */
  | "ender"
  /** A value ended on an earlier line: it may go on, or a statement may begin. */
  | "ender-barisbaru"
  /** A new name is being written. */
  | "menamai";

export interface TempatKode {
  /** The code of the line before the word that is being typed. */
  sebelum: string;
  /** Where that word begins. */
  posisi: Posisi;
  /** The line continues an html block, so only expressions can stand on it. */
  mentah: boolean;
  dalamPilih: boolean;
  /** The clause before this place is known by its tokens alone. */
  sesudahKlausa: boolean;
}

/** Words that are no keywords, but name something new or open an operand at the start of a statement. */
const KATA_AWAL: ReadonlyMap<string, KonteksKode> = new Map([
  ["ekspor", "pernyataan"],
  ["kelas", "menamai"],
  ["hasilkan", "ekspresi"],
  ["hasilkan_dari", "ekspresi"],
  ["hapus", "ekspresi"],
  ["kasus", "ekspresi"],
  ["pembangkit", "ekspresi"],
  ["statis", "menamai"],
  ["ambil", "menamai"],
  ["atur", "menamai"],
]);
/** Words that an operand follows when a value stands before them. */
const KATA_TENGAH: ReadonlySet<string> = new Set(["dalam", "dari", "turunan"]);

/** What stands before the parameters of a function. */
const POLA_FUNGSI = /(?<![\p{L}\p{N}_$.])fungsi(?:\s+[\p{L}_$][\p{L}\p{N}_$]*)?\s*$/u;

export function konteksKode(model: ModelDokumen, tempat: TempatKode): KonteksKode {
  const teks = tempat.sebelum.trimEnd();
  if (teks.trimStart() === "") {
    if (tempat.mentah) return "ekspresi";
    return tempat.sesudahKlausa ? "pernyataan" : konteksAwalBaris(model, tempat.posisi);
  }
  if (teks.endsWith("${")) return "ekspresi";
  if (apakahParameter(teks)) return "menamai";
  const akhir = teks[teks.length - 1];
  if (!tempat.mentah && (akhir === ";" || akhir === "{" || akhir === "}")) return "pernyataan";
  if (akhir === ":" && tempat.dalamPilih && /^\s*(?:kasus(?![\w$]).*|bawaan\s*):$/.test(teks)) {
    return "pernyataan";
  }
  const awal = awalKata(teks, teks.length);
  if (awal < teks.length) return konteksSesudahKata(teks.slice(awal), teks.slice(0, awal).trim());
  return ")]\"'`".includes(akhir) ? "ender" : "ekspresi";
}

/** Whether a parameter of a `fungsi` comes next. Behind a default value anything may. */
function apakahParameter(teks: string): boolean {
  const buka = teks.lastIndexOf("(");
  return POLA_FUNGSI.test(teks.slice(0, Math.max(0, buka))) && !/[)=]/.test(teks.slice(buka));
}

function konteksSesudahKata(kata: string, sebelum: string): KonteksKode {
  // After a dot every word is only a name, unless three dots spread a value.
  if (sebelum.endsWith(".") && !sebelum.endsWith("...")) return "ender";
  const kunci = konteksKataKunci(kata);
  if (kunci) return kunci;
  const sesudahNilai =
    apakahKarakterKata(sebelum, sebelum.length - 1) || /[)\]}"'`]$/.test(sebelum);
  if (KATA_TENGAH.has(kata) && sesudahNilai) return "ekspresi";
  const mengawali = sebelum === "" || sebelum === "ekspor" || /[;{}]$/.test(sebelum);
  return (mengawali && KATA_AWAL.get(kata)) || "ender";
}

/** Null for a word that is neither keyword nor operator. */
function konteksKataKunci(kata: string): KonteksKode | null {
  if (kata === "tetap" || kata === "ubah" || kata === "fungsi") return "menamai";
  return KATA_KUNCI.has(kata) || OPERATOR_KATA.has(kata) ? "ekspresi" : null;
}

/** Nothing stands on the line yet, so the last token of the lines above decides. */
function konteksAwalBaris(model: ModelDokumen, { baris, kolom }: Posisi): KonteksKode {
  const token = model.tokens[model.jumlahTokenSampai({ baris, kolom: kolom - 1 }) - 1];
  switch (token?.tipe) {
    case undefined:
    case "TITIK_KOMA":
    case "LBRACE":
    case "RBRACE":
      return "pernyataan";
    case "TITIK_DUA": {
      const klausa = model.posisiTitikDuaKlausa.has(kunciPosisi(token.baris, token.kolom));
      return klausa ? "pernyataan" : "ekspresi";
    }
    case "KATA_KUNCI":
      return konteksKataKunci(token.nilai) ?? "ekspresi";
    default:
      if (!apakahPenutupNilai(token.tipe)) return "ekspresi";
      return token.baris < baris ? "ender-barisbaru" : "ender";
  }
}
