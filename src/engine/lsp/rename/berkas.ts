/** The files that a rename across a project looks at. */
import { realpathSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { bacaFileAmanDalamRoot } from "../../util/jalur-aman.ts";
import { jalurTampil } from "../berkas-proyek.ts";
import { Dokumen } from "../dokumen.ts";
import { type ModelDokumen, modelDari } from "../model.ts";
import { GalatNavigasi } from "../navigasi/galat.ts";
import { isiFolder, type OpsiProyek } from "../proyek.ts";
import { selesaikanPustaka } from "../pustaka-navigasi.ts";

/**
 * The root is level 0, so folders down to level 12 are read and one at level 13 cancels the
 * rename. Skipping it silently could leave an importer with the old name.
 */
const MAKS_TINGKAT = 12;
/**
 * The scan accepts 2000 files and refuses at the next one.
 */
const MAKS_BERKAS = 2000;
/** In UTF-16 units. */
const MAKS_TEKS = 1_048_576;

/** The scripts of a project as the editor has them, each read once in a rename. */
export class BerkasRename {
  /**
   * Has to be a canonical path, as `ubahNamaGlobal` passes it; the files are compared with it by
   * their canonical paths.
   */
  readonly akar: string;
  private readonly opsi: OpsiProyek;
  /** By canonical path. */
  private readonly terbuka = new Map<string, { uri: string; teks: string }>();
  /**
   * By canonical path. Once a file has a model, later steps of the rename get the same one, so the
   * symbols they compare by identity agree.
   */
  private readonly model = new Map<string, ModelDokumen>();
  /**
   * Texts that have already passed the size limit, by canonical path.
   */
  private readonly isi = new Map<string, string>();

  constructor(akar: string, dokumen: Dokumen, opsi: OpsiProyek) {
    this.akar = akar;
    this.opsi = opsi;
    // The document being renamed comes last, so its text replaces an entry for the same path among
    // the open documents.
    for (const satu of [...(opsi.semuaTerbuka ?? []), dokumen]) {
      const kanonik = jalurDokumen(satu.uri);
      if (kanonik !== null) this.terbuka.set(kanonik, { uri: satu.uri, teks: satu.teks });
    }
    const milik = jalurDokumen(dokumen.uri);
    if (milik !== null) this.model.set(milik, modelDari(dokumen));
  }

  /** Every script of the project, also the open ones that no longer or not yet are on the disk. */
  kandidat(): string[] {
    // A set, because an open file is usually found on the disk as well.
    const hasil = new Set<string>();
    const telusuri = (folder: string, tingkat: number): void => {
      if (tingkat > MAKS_TINGKAT) {
        throw new GalatNavigasi(
          `Struktur folder proyek lebih dalam dari ${MAKS_TINGKAT} tingkat: pemindaian pengimpor tidak lengkap, rename dibatalkan.`,
        );
      }
      for (const entri of isiFolder(folder)) {
        const { name } = entri;
        if (entri.isDirectory()) telusuri(join(folder, name), tingkat + 1);
        else if (entri.isFile() && name.endsWith(".indo")) hasil.add(join(folder, name));
        // Tested after each entry, so that a huge project stops the scan early instead of after
        // it.
        if (hasil.size > MAKS_BERKAS) {
          throw new GalatNavigasi(
            `Proyek memuat lebih dari ${MAKS_BERKAS} berkas .indo: pemindaian pengimpor tidak lengkap, rename dibatalkan.`,
          );
        }
      }
    };
    telusuri(this.akar, 0);
    for (const kanonik of this.terbuka.keys()) {
      if (kanonik.endsWith(".indo") && this.memuat(kanonik)) hasil.add(kanonik);
    }
    return [...hasil];
  }

  /**
   * Relies on `jalurTampil` giving a path that begins with ".." for a file outside the root.
   */
  memuat(kanonik: string): boolean {
    return !this.relatif(kanonik).startsWith("..");
  }

  relatif(kanonik: string): string {
    return jalurTampil(kanonik, this.akar);
  }

  /**
   * An open file keeps the URI under which the editor knows it, so that the edits reach that
   * document; a closed one gets a URL made from its path.
   */
  uri(kanonik: string): string {
    return this.terbuka.get(kanonik)?.uri ?? pathToFileURL(kanonik).href;
  }

  /** `label` names the file in a refusal. */
  baca(kanonik: string, label: string): string {
    const lama = this.isi.get(kanonik);
    // Compared with undefined because an empty text is a valid entry.
    if (lama !== undefined) return lama;
    let teks: string;
    try {
      teks =
        this.terbuka.get(kanonik)?.teks ??
        bacaFileAmanDalamRoot(this.akar, kanonik, { untuk: "Berkas rename" }).isi;
    } catch (galat) {
      const alasan = (galat instanceof Error && galat.message) || "galat baca";
      throw new GalatNavigasi(
        `${label} tidak dapat dibaca (${alasan}): rename dibatalkan karena pengimpor mungkin terlewat.`,
      );
    }
    // Holds for open texts too. Exactly 1,048,576 units still pass.
    if (teks.length > MAKS_TEKS) {
      throw new GalatNavigasi(`${label} terlalu besar untuk dianalisis: rename dibatalkan.`);
    }
    this.isi.set(kanonik, teks);
    return teks;
  }

  modelDari(kanonik: string, label: string): ModelDokumen {
    const lama = this.model.get(kanonik);
    if (lama) return lama;
    const dokumen = new Dokumen(this.uri(kanonik), "kawung", 0, this.baca(kanonik, label));
    // This calls the imported function, not the method of the same name, which would need `this`.
    const baru = modelDari(dokumen);
    this.model.set(kanonik, baru);
    return baru;
  }

  /** The library that a file imports. */
  pustaka(kanonik: string, path: string) {
    // The lookup uses nothing of the document but its URI, so the text can stay empty.
    const dokumen = new Dokumen(this.uri(kanonik), "kawung", 0, "");
    return selesaikanPustaka(dokumen, path, {
      ...this.opsi,
      rootUri: pathToFileURL(this.akar).href,
    });
  }
}

/** The canonical path of a document's file; null when it has none. */
export function jalurDokumen(uri: string): string | null {
  let jalur: string;
  try {
    jalur = fileURLToPath(uri);
  } catch {
    // The URI is no file URL, as with a document that was never saved.
    return null;
  }
  try {
    // Resolves links, so that two paths to one file become the same key.
    return realpathSync.native(jalur);
  } catch {
    // The file is not on the disk, or cannot be resolved there; its plain path still serves as a
    // key.
    return jalur;
  }
}
