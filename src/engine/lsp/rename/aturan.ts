/** Which new names are allowed, and when one would change what a script means. */

import { apakahKataCadanganJs } from "../../bahasa/kata-cadangan-js.ts";
import type { InfoLabel, Scope } from "../../inti/simbol.ts";
import type { Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import { tokenisasi } from "../../inti/tokenizer.ts";
import { dalamRentang, type Entri, type InfoNama, kedalaman, type ModelDokumen } from "../model.ts";
import { GalatNavigasi } from "../navigasi/galat.ts";
import { namaTerekspor } from "../pustaka-navigasi.ts";

/** In UTF-16 units. */
const MAKS_NAMA = 200;
/**
 * Compared with the start of the name, case included.
 */
const AWALAN_DICADANGKAN = ["__kwg", "__js_asli_"];

/**
 * Takes unknown because the name comes from outside the type system; after a normal return the
 * compiler treats it as a string. Each refusal is thrown as a `GalatNavigasi`.
 */
export function periksaNamaBaru(nama: unknown): asserts nama is string {
  if (typeof nama !== "string" || nama === "" || nama.length > MAKS_NAMA) {
    throw new GalatNavigasi("Nama baru tidak boleh kosong.");
  }
  if (!apakahSatuNama(nama)) {
    throw new GalatNavigasi(
      `"${nama}" bukan nama yang sah: pakai huruf Latin, angka, "_" atau "$", tidak diawali angka, dan bukan kata kunci Kawung.`,
    );
  }
  if (apakahKataCadanganJs(nama)) {
    throw new GalatNavigasi(
      `"${nama}" adalah kata cadangan JavaScript dan tidak dapat dipakai sebagai nama.`,
    );
  }
  const awalan = AWALAN_DICADANGKAN.find((satu) => nama.startsWith(satu));
  if (awalan) throw new GalatNavigasi(`Awalan "${awalan}" dicadangkan untuk runtime Kawung.`);
}

/** Refuses a new name that would catch other uses or be hidden from the declaration's own ones. */
export function periksaBentrok(
  model: ModelDokumen,
  deklarasi: InfoNama,
  kemunculan: readonly Entri[],
  baru: string,
): void {
  // Labels clash by the nesting of their statements, not by scope, so none of the checks below
  // apply to them.
  if (deklarasi.jenis === "label") {
    periksaLabel(model, deklarasi, baru);
    return;
  }
  // Raw JavaScript has no analysed occurrences to compare, so a mere mention there is enough to
  // refuse.
  if (model.dipakaiDiJsAsli(baru)) {
    throw new GalatNavigasi(
      `"${baru}" sudah dipakai di dalam blok js_asli dan akan berubah artinya di sana. Pilih nama lain.`,
    );
  }
  const lingkup = model.scopeDeklarasi(deklarasi);
  if (!lingkup) {
    throw new GalatNavigasi("Lingkup deklarasi tidak ditemukan; rename dibatalkan.");
  }
  if (lingkup.deklarasi.has(baru)) {
    throw new GalatNavigasi(`"${baru}" sudah dideklarasikan di lingkup yang sama.`);
  }
  // First direction: existing uses of the new name that the renamed declaration would capture.
  // Declarations are passed over, since an inner one matters only if it hides a renamed use, which
  // the second loop finds.
  for (const entri of model.kemunculan) {
    if (entri.nama !== baru || entri.peran === "deklarasi" || !entri.sah) continue;
    if (!dalamRentang(lingkup.rentang, entri)) continue;
    const milik = entri.info && model.scopeDeklarasi(entri.info);
    // A use keeps its meaning if its own declaration sits at least as deep as the renamed one.
    // With the rename at depth 1, a use bound at depth 2 is left alone, while one bound at depth
    // 0, or to nothing, would be captured.
    if (milik && kedalaman(milik) >= kedalaman(lingkup)) continue;
    throw new GalatNavigasi(
      `"${baru}" sudah dipakai di baris ${entri.baris} dan akan berubah artinya setelah rename (tertangkap oleh deklarasi yang diganti namanya).`,
    );
  }
  // Second direction: uses of the renamed declaration that another declaration of the new name
  // would hide.
  for (const entri of kemunculan) {
    if (entri.peran === "deklarasi") continue;
    let dalam: Scope | null = model.scopeDi(entri);
    // Walks outwards from the use and stops before the declaration's own scope, which was already
    // checked above. A scope in between that declares the new name would win the lookup.
    for (; dalam && dalam !== lingkup; dalam = dalam.induk) {
      if (!dalam.deklarasi.has(baru)) continue;
      throw new GalatNavigasi(
        `Di baris ${entri.baris}, "${baru}" sudah dideklarasikan di lingkup yang lebih dalam dan akan menutupi rujukan ini.`,
      );
    }
  }
}

/** Whether the document offers a declaration to those who import it. */
export function adalahEksporPustaka({ tabel, program }: ModelDokumen, info: InfoNama): boolean {
  // Compared by identity, so a local declaration that merely shares its name with an exported
  // global one does not count. Without a symbol table the answer is false.
  if (tabel?.scopeGlobal.deklarasi.get(info.nama) !== info) return false;
  return program.badan.some((pernyataan) => namaTerekspor(pernyataan).includes(info.nama));
}

/**
 * Lets the tokenizer decide, so that the rule for names is the language's own.
 */
function apakahSatuNama(nama: string): boolean {
  try {
    // The value must equal the whole input, which refuses " a" because of its space; the second
    // token must be the end, which refuses "a b".
    const [token, akhir] = tokenisasi(nama);
    return token.tipe === "IDENTIFIER" && token.nilai === nama && akhir.tipe === "EOF";
  } catch {
    return false;
  }
}

/** Labels may share a name unless one of their statements holds the other. */
function periksaLabel({ program }: ModelDokumen, info: InfoLabel, baru: string): void {
  const semua = simpulBerjenis(program, "Berlabel");
  // Found by position because several labels may bear the same name.
  const milik = semua.find(
    ({ labelBaris, labelKolom }) => labelBaris === info.namaBaris && labelKolom === info.namaKolom,
  );
  if (!milik) {
    throw new GalatNavigasi("Label tidak ditemukan di pohon sintaks; rename dibatalkan.");
  }
  for (const lain of semua) {
    if (lain === milik || lain.label !== baru) continue;
    // Both directions are needed: the label may stand around the other one or inside it. Labels
    // side by side may share a name.
    if (!memuat(milik, lain) && !memuat(lain, milik)) continue;
    throw new GalatNavigasi(
      `Label "${baru}" sudah dipakai oleh label yang membungkus atau dibungkus label ini; rename dibatalkan.`,
    );
  }
}

/** A function inside has labels of its own. */
function memuat(luar: Simpul, dicari: Simpul): boolean {
  let ada = false;
  kunjungiAnak(luar, (anak) => {
    if (anak.tipe === "FungsiEkspresi" || anak.tipe === "DeklarasiFungsi") return;
    // Compares nodes by identity and goes down recursively. Once the node is found, `||=` keeps
    // the remaining children from being searched.
    ada ||= anak === dicari || memuat(anak, dicari);
  });
  return ada;
}
