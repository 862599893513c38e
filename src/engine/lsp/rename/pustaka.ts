/**
 * Renames what a library exports: in the library, in every script that imports the name and in every
 * library that passes it on. Where that cannot be shown to be complete, nothing is renamed.
 */
import { realpathSync } from "node:fs";
import { type ImporPustaka, petaNamaImpor, relPustaka } from "../../komponen/pustaka.ts";
import { adalahBawaan } from "../../komponen/pustaka-bawaan.ts";
import type { Dokumen } from "../dokumen.ts";
import type { InfoNama, ModelDokumen } from "../model.ts";
import { imporPustakaDi, type NamaImporDitemukan, simbolDi } from "../navigasi/cari-posisi.ts";
import { GalatNavigasi } from "../navigasi/galat.ts";
import { rentangLsp } from "../posisi-lsp.ts";
import type { PosisiLsp, RentangLsp, SuntinganRuangKerja, SuntinganTeks } from "../protokol.ts";
import { akarProyek, type OpsiProyek } from "../proyek.ts";
import { daftarEkspor, selesaikanPustaka } from "../pustaka-navigasi.ts";
import { siapkanSumber } from "../sumber.ts";
import { adalahEksporPustaka, periksaBentrok, periksaNamaBaru } from "./aturan.ts";
import { BerkasRename, jalurDokumen } from "./berkas.ts";
import { periksaLolos } from "./bukti.ts";

/**
 * `nama` is the name under which the library exports it, and `range` is where it stands at the
 * cursor. "ekspor" means that the document itself is the library; "impor" means that the library
 * still has to be found through `ip`.
 */
export type TargetGlobal = { nama: string; range: RentangLsp } & (
  | { arah: "ekspor" }
  | { arah: "impor"; ip: NamaImporDitemukan }
);

/** A name of a library, by the library's canonical path. */
interface NamaPustaka {
  kanonik: string;
  nama: string;
}

/**
 * Counted over the whole rename, not per file.
 */
const MAKS_SUNTINGAN = 20_000;
const AKHIR_BERKAS = { baris: Number.POSITIVE_INFINITY, kolom: 0 };

/** What a rename at a position would change beyond the document; null when nothing. */
export function targetGlobal(model: ModelDokumen, posisi: PosisiLsp): TargetGlobal | null {
  const ip = imporPustakaDi(model, posisi);
  const simbol = simbolDi(model, posisi);
  const rentangSimbol = simbol && rentangLsp(simbol.baris, simbol.kolom, simbol.nama.length);
  if (!ip) {
    // Away from imports, only an exported global declaration can be known to other files.
    if (!simbol?.info || !rentangSimbol || !adalahEksporPustaka(model, simbol.info)) return null;
    return { arah: "ekspor", nama: simbol.nama, range: rentangSimbol };
  }
  const { impor, nama, sisi } = ip;
  // The cursor is on the alias, such as `b` in `a sebagai b`. In a plain import the alias belongs
  // to this document alone, hence null; in a re-export it is what importers see.
  if (sisi === "lokal" && nama.ekspor !== nama.lokal) {
    if (!impor.reekspor) return null;
    // This library exports the name under its alias.
    const range = rentangLsp(nama.baris, nama.kolomLokal + 1, nama.lokal.length);
    return { arah: "ekspor", nama: nama.lokal, range };
  }
  // LSP lines count from 0, those of the import from 1. An import may span several lines.
  const baris = posisi.line + 1;
  const diImpor = impor.baris <= baris && baris <= impor.barisAkhir;
  // On the import itself the range covers the exported name. On a use further down there is no
  // such text, so the range of the symbol under the cursor is taken.
  const range = diImpor
    ? rentangLsp(nama.baris, nama.kolomEkspor + 1, nama.ekspor.length)
    : rentangSimbol;
  return range && { arah: "impor", nama: nama.ekspor, range, ip };
}

/**
 * Returns the edits and writes nothing. Each doubt about completeness throws, so the caller gets
 * either the full set or an error.
 */
export function ubahNamaGlobal(
  dokumen: Dokumen,
  target: TargetGlobal,
  baru: unknown,
  opsi: OpsiProyek = {},
): SuntinganRuangKerja {
  periksaNamaBaru(baru);
  // Must come before the library is examined: there the unchanged name would be refused as one
  // that is already exported.
  if (baru === target.nama) return { changes: {} };
  const akar = akarProyek(dokumen.uri, opsi.rootUri);
  if (akar === null) {
    throw new GalatNavigasi(
      "Akar proyek (folder dengan rute.kwg) tidak ditemukan: rename lintas berkas tidak dapat memastikan semua pengimpor, jadi dibatalkan.",
    );
  }
  // The root is made canonical because open documents and resolved libraries are known by
  // canonical paths; through a link the same file would otherwise appear under two keys.
  const proyek = new BerkasRename(realpathSync.native(akar), dokumen, opsi);
  // The constructor scans the project before the argument is evaluated, so a project beyond the
  // limits is refused before the library is located.
  return new RenamePustaka(proyek, baru).jalankan({
    kanonik: letakPustaka(proyek, dokumen, target, opsi),
    nama: target.nama,
  });
}

/**
 * Works through a queue of library names. Each one is changed in its library and then in its
 * importers, and either step may add further libraries that pass the name on. Edits are gathered
 * per file and handed out after the final checks. An instance serves one rename.
 */
class RenamePustaka {
  private readonly proyek: BerkasRename;
  private readonly baru: string;
  private readonly kandidat: readonly string[];
  /**
   * Entries stay after they are handled, so the list also records what has been seen.
   */
  private readonly antrean: NamaPustaka[] = [];
  /** Canonical path → the file's edits. */
  private readonly suntingan = new Map<string, SuntinganTeks[]>();

  constructor(proyek: BerkasRename, baru: string) {
    this.proyek = proyek;
    this.baru = baru;
    this.kandidat = proyek.kandidat();
  }

  jalankan(awal: NamaPustaka): SuntinganRuangKerja {
    // The first entry may be in the middle of a chain of re-exports; the queue spreads from there
    // to the source and to the importers.
    this.antre(awal);
    // The queue grows while it is read.
    for (const satu of this.antrean) {
      this.ubahPustaka(satu);
      this.ubahPengimpor(satu);
    }
    // Has to precede the building of the result, so that a failed proof yields no edits.
    this.periksaHasil();
    const changes: SuntinganRuangKerja["changes"] = {};
    for (const [kanonik, daftar] of this.suntingan) changes[this.proyek.uri(kanonik)] = daftar;
    return { changes };
  }

  /**
   * Refusing duplicates ends the loop when libraries re-export from each other, and keeps a
   * declaration from being edited twice.
   */
  private antre(satu: NamaPustaka): void {
    const ada = this.antrean.some((s) => s.kanonik === satu.kanonik && s.nama === satu.nama);
    if (!ada) this.antrean.push(satu);
  }

  private ubahPustaka({ kanonik, nama }: NamaPustaka): void {
    const { proyek, baru } = this;
    const label = `Pustaka "${proyek.relatif(kanonik)}"`;
    const model = proyek.modelDari(kanonik, label);
    // Looks at the library's text before the rename; a second export of the same name would leave
    // importers with an ambiguous one.
    if (daftarEkspor(model.teks).some((ekspor) => ekspor.nama === baru)) {
      throw new GalatNavigasi(`${label} sudah mengekspor "${baru}": rename dibatalkan.`);
    }
    // Tried before the declarations, because a re-exported name has its origin in another library
    // and needs a different treatment. The local name is compared, since that is what this library
    // offers.
    const ulang = model.siap?.daftarPustaka.find(
      (impor) => impor.reekspor && impor.nama.some(({ lokal }) => lokal === nama),
    );
    if (ulang) {
      this.ubahReekspor({ kanonik, nama }, model, ulang, label);
      return;
    }
    const info = model.cariNama(nama, AKHIR_BERKAS);
    if (!info || !adalahEksporPustaka(model, info)) {
      throw new GalatNavigasi(`"${nama}" bukan ekspor ${label}: rename dibatalkan.`);
    }
    this.ubahSimbol(kanonik, model, info, label);
  }

  private ubahReekspor(
    { kanonik, nama }: NamaPustaka,
    model: ModelDokumen,
    impor: ImporPustaka,
    label: string,
  ): void {
    tolakGalatSintaks(model, label, "");
    const letak = petaNamaImpor(model.barisAsli, impor).find(({ lokal }) => lokal === nama);
    if (!letak) {
      throw new GalatNavigasi(
        `Baris re-ekspor di ${label} tidak dapat dipetakan; rename dibatalkan.`,
      );
    }
    // Columns from `petaNamaImpor` count from 0, while `rentangLsp` is given ones from 1.
    this.sunting(kanonik, rentangLsp(letak.baris, letak.kolomLokal + 1, nama.length), this.baru);
    // Differing columns mean an alias: in `a sebagai b` a rename of `b` ends here and the source
    // keeps `a`. In `{ a }` one word serves as both names, so the source library has to change
    // along with it.
    if (letak.kolomEkspor !== letak.kolomLokal) return;
    if (adalahBawaan(impor.path)) throw galatBawaan(nama, impor.path);
    const sumber = this.proyek.pustaka(kanonik, impor.path);
    if (sumber.keadaan !== "ada") {
      throw new GalatNavigasi(
        `${label} me-re-ekspor dari "${impor.path}" yang tidak ditemukan: rename dibatalkan.`,
      );
    }
    // When the source's importers are visited, this file turns up again with the same pair;
    // `antre` drops it, and the word is edited once.
    this.antre({ kanonik: sumber.kanonik, nama });
  }

  private ubahPengimpor({ kanonik, nama }: NamaPustaka): void {
    const { proyek } = this;
    const relPustakaIni = proyek.relatif(kanonik);
    for (const pengimpor of this.kandidat) {
      if (pengimpor === kanonik) continue;
      const relatif = proyek.relatif(pengimpor);
      // A cheap search that spares parsing files without the library's path. A mention in a
      // comment passes it too; the parsed imports below decide.
      if (!proyek.baca(pengimpor, relatif).includes(relPustakaIni)) continue;
      const model = proyek.modelDari(pengimpor, relatif);
      // A faulty import elsewhere in the text hides the sound ones too.
      if (!model.siap?.praProses) {
        throw new GalatNavigasi(
          `${relatif} menyebut pustaka ini tetapi tidak dapat dianalisis (galat sintaks): perbaiki dulu supaya semua pengimpor dapat diperbarui. Rename dibatalkan.`,
        );
      }
      for (const impor of model.siap.daftarPustaka) {
        const memakai = impor.nama.some(({ ekspor }) => ekspor === nama);
        // Two libraries may export the same name, so the path has to match as well.
        if (memakai && relPustaka(impor.path) === relPustakaIni) {
          this.ubahImpor({ kanonik: pengimpor, nama }, model, impor);
        }
      }
    }
  }

  private ubahImpor(
    { kanonik, nama }: NamaPustaka,
    model: ModelDokumen,
    impor: ImporPustaka,
  ): void {
    const relatif = this.proyek.relatif(kanonik);
    if (impor.klien) {
      throw new GalatNavigasi(
        `${relatif} (baris ${impor.baris}) memakai pustaka ini di dalam blok klien { }: rename lintas berkas belum mendukung kode di blok klien (pemakaian nama di sana tidak dianalisis editor), jadi dibatalkan. Ganti namanya di pustaka dan di blok klien itu secara manual.`,
      );
    }
    // One import may take the same export more than once under different aliases, and each place
    // needs its edit.
    const letak = petaNamaImpor(model.barisAsli, impor).filter(({ ekspor }) => ekspor === nama);
    if (letak.length === 0) {
      throw new GalatNavigasi(
        `Baris impor di ${relatif}:${impor.baris} tidak dapat dipetakan; rename dibatalkan.`,
      );
    }
    for (const { baris, kolomEkspor, kolomLokal } of letak) {
      // With an alias, as in `a sebagai b`, just `a` is replaced; the uses of `b` in this file
      // stay valid.
      if (kolomEkspor !== kolomLokal) {
        this.sunting(kanonik, rentangLsp(baris, kolomEkspor + 1, nama.length), this.baru);
      } else if (impor.reekspor) {
        // The name is passed on unchanged, so this file is a library of the same name to others.
        // It is queued, and `ubahReekspor` edits the line when its turn comes.
        this.antre({ kanonik, nama });
      } else {
        // Without an alias the import itself declares the name in this file, so its uses there
        // have to follow.
        const entri = model.entriMulai(baris, kolomLokal + 1);
        if (entri?.peran !== "deklarasi" || entri.nama !== nama || !entri.info) {
          throw new GalatNavigasi(
            `Deklarasi impor "${nama}" di ${relatif}:${impor.baris} tidak ditemukan di model; rename dibatalkan.`,
          );
        }
        this.ubahSimbol(kanonik, model, entri.info, relatif);
      }
    }
  }

  /**
   * Changes a declaration and its uses within one file, for the library as well as for an
   * importer. Everything that could hide an occurrence is refused before the first edit is
   * recorded.
   */
  private ubahSimbol(kanonik: string, model: ModelDokumen, info: InfoNama, label: string): void {
    const { nama } = info;
    tolakGalatSintaks(model, label, "model tolerannya mungkin melewatkan kemunculan nama, jadi ");
    if (model.terpotong) {
      throw new GalatNavigasi(
        `${label} memuat galat leksikal (mis. string yang tidak ditutup) sehingga sebagian isinya tidak dapat dianalisis. Perbaiki dulu, lalu ulangi rename.`,
      );
    }
    // Asks for the old name; `periksaBentrok` asks the same question for the new one.
    if (model.dipakaiDiJsAsli(nama)) {
      throw new GalatNavigasi(
        `"${nama}" juga muncul di dalam blok js_asli di ${label} (JavaScript mentah yang tidak dianalisis). Ganti di sana secara manual, lalu ulangi rename.`,
      );
    }
    const { entri, lengkap } = model.kemunculanDari(info);
    if (!lengkap) {
      throw new GalatNavigasi(
        `Ada kemunculan nama di ${label} yang posisinya tidak cocok dengan teks; rename dibatalkan agar tidak setengah jalan.`,
      );
    }
    try {
      periksaBentrok(model, info, entri, this.baru);
    } catch (galat) {
      if (!(galat instanceof GalatNavigasi)) throw galat;
      // The conflict messages give a line number but no file, which would be ambiguous across a
      // project. Other errors go on unchanged.
      throw new GalatNavigasi(`${label}: ${galat.message}`);
    }
    for (const { baris, kolom, singkat } of entri) {
      // In an object's short form the word is key and value at once. Renaming `a` to `b` turns `{
      // a }` into `{ a: b }`, so the key that other code reads remains.
      const teks = singkat ? `${nama}: ${this.baru}` : this.baru;
      this.sunting(kanonik, rentangLsp(baris, kolom, nama.length), teks);
    }
  }

  /**
   * Ranges refer to the text before the rename, so an edit never has to account for those recorded
   * earlier.
   */
  private sunting(kanonik: string, range: RentangLsp, newText: string): void {
    const daftar = this.suntingan.get(kanonik) ?? [];
    daftar.push({ range, newText });
    this.suntingan.set(kanonik, daftar);
  }

  /** The last proof: every changed file still compiles, and still finds what it imports. */
  private periksaHasil(): void {
    const { proyek } = this;
    // The new texts by canonical path. They have to be complete before imports are checked,
    // because a changed file may import from another changed one.
    const hasil = new Map<string, string>();
    let jumlah = 0;
    for (const [kanonik, daftar] of this.suntingan) {
      jumlah += daftar.length;
      if (jumlah > MAKS_SUNTINGAN) {
        throw new GalatNavigasi(
          `Rename menyentuh lebih dari ${MAKS_SUNTINGAN} tempat: dibatalkan.`,
        );
      }
      const relatif = proyek.relatif(kanonik);
      // Throws if the file no longer compiles or if a name in it has changed its meaning.
      hasil.set(kanonik, periksaLolos(relatif, proyek.modelDari(kanonik, relatif), daftar));
    }
    for (const [kanonik, teks] of hasil) this.periksaImpor(kanonik, teks, hasil);
  }

  private periksaImpor(kanonik: string, teks: string, hasil: ReadonlyMap<string, string>): void {
    const { proyek } = this;
    for (const { path, nama } of siapkanSumber(teks)?.daftarPustaka ?? []) {
      const pustaka = proyek.pustaka(kanonik, path);
      // A library that cannot be loaded gives nothing to compare, and a standard one is never
      // changed by a rename.
      if (pustaka.keadaan !== "ada" || pustaka.bawaan) continue;
      // Takes the text after the rename if the library was changed, and the present one otherwise.
      // With the old text, each renamed import would seem to be missing.
      const ekspor = daftarEkspor(hasil.get(pustaka.kanonik) ?? pustaka.teks);
      const hilang = nama.find((satu) => !ekspor.some((ada) => ada.nama === satu.ekspor));
      if (!hilang) continue;
      throw new GalatNavigasi(
        `Verifikasi gagal: ${proyek.relatif(kanonik)} akan mengimpor "${hilang.ekspor}" dari "${path}" yang tidak ada di sana setelah rename. Dibatalkan.`,
      );
    }
  }
}

/**
 * The canonical path of the library that declares or passes on the target: the imported one, or
 * the document itself for "ekspor".
 */
function letakPustaka(
  proyek: BerkasRename,
  dokumen: Dokumen,
  target: TargetGlobal,
  opsi: OpsiProyek,
): string {
  let kanonik: string | null;
  if (target.arah === "impor") {
    const { path } = target.ip.impor;
    // Tested before loading, because a standard library would load without trouble and then be
    // refused for the wrong reason.
    if (adalahBawaan(path)) throw galatBawaan(target.nama, path);
    const pustaka = selesaikanPustaka(dokumen, path, opsi);
    if (pustaka.keadaan !== "ada") {
      throw new GalatNavigasi(
        `Pustaka "${path}" tidak ditemukan atau tidak dapat dimuat: rename dibatalkan (tanpa pustaka tidak ada deklarasi yang dapat diganti).`,
      );
    }
    kanonik = pustaka.kanonik;
  } else {
    kanonik = jalurDokumen(dokumen.uri);
    if (kanonik === null) {
      throw new GalatNavigasi(
        "Berkas pustaka ini bukan berkas lokal: rename lintas berkas dibatalkan.",
      );
    }
  }
  // Importers are sought within the root alone, so for a library outside it the list could not be
  // shown to be complete.
  if (!proyek.memuat(kanonik)) {
    throw new GalatNavigasi("Pustaka berada di luar akar proyek: rename dibatalkan.");
  }
  return kanonik;
}

/**
 * `alasan` is set into the middle of the sentence: it must be empty or end with a joining word and
 * a space, as "jadi " does.
 */
function tolakGalatSintaks({ galatSintaks }: ModelDokumen, label: string, alasan: string): void {
  if (galatSintaks.length === 0) return;
  throw new GalatNavigasi(
    `${label} memuat galat sintaks: ${alasan}rename lintas berkas dibatalkan. Perbaiki dulu, lalu ulangi.`,
  );
}

/**
 * Builds the error without throwing it; the `throw` stays with the callers, where the compiler can
 * see that the path ends.
 */
function galatBawaan(nama: string, path: string): GalatNavigasi {
  return new GalatNavigasi(
    `"${nama}" berasal dari pustaka standar "${path}" yang tidak dapat diubah namanya. Salin pustakanya ke proyek (kwg salin-pustaka) bila ingin mengubahnya, atau pakai "sebagai" untuk nama lokal yang berbeda.`,
  );
}
