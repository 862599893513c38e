/**
 * Which members a program gives to objects of its own, though built-in objects have some of the same
 * name: `daftar.filter = "aktif"`. Where the visitors of a site share the built-in ones, these stand in
 * the way unless they are made to step aside, and that costs time at every use of such a name.
 */
import { apakahNamaAnggotaJs, daftarAnggotaJs } from "../bahasa/anggota-js.ts";
import { KATA_CADANGAN_JS } from "../bahasa/kata-cadangan-js.ts";
import type { IsiProgram } from "../eksekusi/tautan.ts";
import { PENUGASAN_JS, PemindaiJs } from "../inti/pindai-js.ts";

/** How an object begins that is no plain one → its class, where its members come from. */
const WADAH: readonly (readonly [pola: string, kelas: string])[] = [
  ["(?:\\[|new Array\\b)", "Array"],
  ["new Map\\b", "Map"],
  ["new Set\\b", "Set"],
];
/** The place of an element that is counted. */
const HITUNGAN = /^-?\d+$|[-*/%]|\blength\b/;

const PENGISIAN = /\bReflect\.set\(/;
const DEKLARASI = /^(?:const|let|var)$/;
const AKHIR_NILAI = /[\w$)\]"'`]$/;
const NILAI_TETAP = /^["'\d]/;

interface Sebutan {
  nama: string;
  /** Behind a dot, in a text, or by itself where a key of an object can stand. */
  sebagai: "anggota" | "teks" | "kunci";
}

interface Kurung {
  /** So many names stand before it. */
  sejak: number;
  /** The index after it, and the name before it. */
  awal: number;
  objek: string;
  /** It selects a member of a value, or holds the targets of an assignment, or new names. */
  isi: "indeks" | "pola" | "deklarasi";
}

export function anggotaDitimpa({ kode, pustaka }: IsiProgram): string[] {
  const semua = [kode, ...pustaka.map(({ skrip }) => skrip)].flatMap(namaDitugaskan);
  return [...new Set(semua)].filter(apakahNamaAnggotaJs);
}

function namaDitugaskan(js: string): string[] {
  const pemindai = new PemindaiJs(js);
  const hasil: string[] = [];
  /** Some members are only named while the program runs: by any text or key that it holds. */
  let dinamis = PENGISIAN.test(js);
  const disebut: Sebutan[] = [];
  const terbuka: Kurung[] = [];
  /** Name of an object → the keys by which it gets members. */
  const berkunci = new Map<string, Set<string>>();
  let [sebelumnya, sebelumItu] = ["", ""];
  while (pemindai.maju()) {
    const { jenis, awal, akhir, awalIsi, akhirIsi } = pemindai;
    if (jenis === "komentar") continue;
    const potongan = js.slice(awal, akhir);
    PENUGASAN_JS.lastIndex = akhir;
    if (jenis === "string") {
      // Behind a test for a method stands the name under which it is called.
      const panggilan = sebelumnya === "?" && sebelumItu === '"function"';
      if (!panggilan) disebut.push({ nama: js.slice(awalIsi, akhirIsi), sebagai: "teks" });
    } else if (jenis === "kata" && sebelumnya === ".") {
      const simbol = sebelumItu === "Symbol";
      const nama = simbol ? `@@${potongan}` : potongan;
      disebut.push({ nama, sebagai: simbol ? "teks" : "anggota" });
      if (PENUGASAN_JS.test(js)) hasil.push(nama);
    } else if (jenis === "kata" && (sebelumnya === "{" || sebelumnya === ",")) {
      if (!KATA_CADANGAN_JS.has(potongan)) disebut.push({ nama: potongan, sebagai: "kunci" });
    } else if (potongan === "[" || potongan === "{") {
      const isi = isiKurung(potongan, sebelumnya);
      terbuka.push({ sejak: disebut.length, awal: akhir, objek: sebelumnya, isi });
    } else if (potongan === "]" || potongan === "}") {
      const kurung = terbuka.pop();
      if (kurung && kurung.isi !== "deklarasi" && PENUGASAN_JS.test(js)) {
        const { sejak, isi, objek } = kurung;
        for (const { nama, sebagai } of disebut.slice(sejak)) {
          if (sebagai === "teks" || (sebagai === "anggota" && isi === "pola")) hasil.push(nama);
        }
        if (isi === "indeks" && !NILAI_TETAP.test(sebelumnya)) {
          dinamis = true;
          const kunci = berkunci.get(objek) ?? new Set();
          berkunci.set(objek, kunci.add(js.slice(kurung.awal, awal).trim()));
        }
      }
    }
    [sebelumnya, sebelumItu] = [potongan, sebelumnya];
  }
  if (dinamis) for (const { nama, sebagai } of disebut) if (sebagai !== "anggota") hasil.push(nama);
  for (const [objek, kunci] of berkunci) hasil.push(...anggotaSebarang(js, objek, kunci));
  return hasil;
}

/**
 * All members that a list, a map or a function could get, when it is used like a plain object whose keys
 * come from somewhere else: `jumlah = []; jumlah[kata] = 1`, or `ini[kata] = 1` in a class of lists.
 */
function anggotaSebarang(js: string, objek: string, kunci: ReadonlySet<string>): string[] {
  if (!/^[\w$]+$/.test(objek)) return [];
  const nama = objek.replaceAll("$", "\\$");
  const asal = WADAH.filter(([pola, kelas]) =>
    new RegExp(objek === "this" ? `\\bextends ${kelas}\\b` : `\\b${nama} = ${pola}`).test(js),
  ).map(([, kelas]) => `${kelas}.prototype`);
  if (new RegExp(`\\bfunction ${nama}\\(`).test(js)) asal.push("Function.prototype");
  if (asal.length === 0) return [];
  const terhitung = (satu: string): boolean =>
    HITUNGAN.test(satu) || (/^\w+$/.test(satu) && new RegExp(`\\blet ${satu} = -?\\d`).test(js));
  return [...kunci].every(terhitung) ? [] : asal.flatMap(daftarAnggotaJs);
}

function isiKurung(pembuka: string, sebelumnya: string): Kurung["isi"] {
  if (DEKLARASI.test(sebelumnya)) return "deklarasi";
  return pembuka === "[" && AKHIR_NILAI.test(sebelumnya) ? "indeks" : "pola";
}
