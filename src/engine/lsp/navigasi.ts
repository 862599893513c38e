/** Hover, definitions, references, highlights and rename in scripts. */
import { pathToFileURL } from "node:url";
import * as anggotaKelas from "./anggota-kelas.ts";
import type { Dokumen } from "./dokumen.ts";
import { muatKomponenImpor } from "./komponen/panggilan.ts";
import { type Entri, type ModelDokumen, modelDari } from "./model.ts";
import {
  argBernamaKomponenDi,
  imporPustakaDi,
  kataDi,
  type NamaImporDitemukan,
  simbolDi,
} from "./navigasi/cari-posisi.ts";
import { GalatNavigasi } from "./navigasi/galat.ts";
import { keModel, posisiSah, rentangLsp } from "./posisi-lsp.ts";
import type {
  Lokasi,
  NamaTersiap,
  PosisiLsp,
  Sorotan,
  SuntinganRuangKerja,
  SuntinganTeks,
} from "./protokol.ts";
import type { OpsiProyek } from "./proyek.ts";
import { daftarEkspor, muatPustaka } from "./pustaka-navigasi.ts";
import { periksaBentrok, periksaNamaBaru } from "./rename/aturan.ts";
import { periksaLolos } from "./rename/bukti.ts";
import { targetGlobal, ubahNamaGlobal } from "./rename/pustaka.ts";

export { GalatNavigasi } from "./navigasi/galat.ts";
export { hover } from "./navigasi/hover.ts";

/** The protocol's numbers. */
const SOROTAN = Object.freeze({ baca: 2, tulis: 3 } as const);

/**
 * Tries the meanings of the place in a fixed order: class member, name in a library import, symbol
 * of this document, named argument of a component call. The first that matches decides, even when
 * its own answer is null.
 */
export function definisi(
  dokumen: Dokumen,
  posisi: PosisiLsp,
  opsi: OpsiProyek = {},
): Lokasi | null {
  if (!posisiSah(posisi)) return null;
  const { uri } = dokumen;
  const model = modelDari(dokumen);
  const konteks = anggotaKelas.konteks(model, keModel(posisi));
  if (konteks) {
    // A member without a known declaration ends the search with null; the later lookups are not
    // tried for it.
    const letak = anggotaKelas.definisi(konteks);
    return letak && { uri, range: rentangLsp(letak.baris, letak.kolom, letak.panjang) };
  }
  const impor = imporPustakaDi(model, posisi);
  if (impor) return definisiImpor(dokumen, impor, opsi);
  const simbol = simbolDi(model, posisi);
  if (!simbol) return definisiArgumen(dokumen, model, posisi, opsi);
  const { info } = simbol;
  // Lines and columns count from 1, so a falsy value can only mean that the name has no written
  // place to jump to.
  if (!info?.namaBaris || !info.namaKolom) return null;
  // A component leads to its own file. When that file gives no result, the jump falls back to the
  // place in this document where the name is declared.
  const komponen = info.jenis === "komponen" && definisiKomponen(dokumen, info.nama, opsi);
  return komponen || { uri, range: rentangLsp(info.namaBaris, info.namaKolom, info.nama.length) };
}

/**
 * Declarations are left out only when `termasukDeklarasi` is exactly false; an omitted option
 * keeps them.
 */
export function rujukan(
  dokumen: Dokumen,
  posisi: PosisiLsp,
  { termasukDeklarasi }: { termasukDeklarasi?: boolean } = {},
): Lokasi[] {
  if (!posisiSah(posisi)) return [];
  const { uri } = dokumen;
  const model = modelDari(dokumen);
  const konteks = anggotaKelas.konteks(model, keModel(posisi));
  if (konteks) {
    return anggotaKelas
      .rujukan(model, konteks)
      .filter(({ deklarasi }) => termasukDeklarasi !== false || !deklarasi)
      .map(({ baris, kolom, panjang }) => ({ uri, range: rentangLsp(baris, kolom, panjang) }));
  }
  // A name without a declaration gives an empty list here, whereas `highlight` still matches such
  // names by their text.
  const info = simbolDi(model, posisi)?.info;
  if (!info) return [];
  return model
    .kemunculanDari(info)
    .entri.filter(({ peran }) => termasukDeklarasi !== false || peran !== "deklarasi")
    .map((entri) => ({ uri, range: rentangEntri(entri) }));
}

export function highlight(dokumen: Dokumen, posisi: PosisiLsp): Sorotan[] {
  if (!posisiSah(posisi)) return [];
  const model = modelDari(dokumen);
  const konteks = anggotaKelas.konteks(model, keModel(posisi));
  if (konteks) {
    // For members only the declaration counts as a write; every other place is marked as a read.
    return anggotaKelas.rujukan(model, konteks).map(({ baris, kolom, panjang, deklarasi }) => ({
      range: rentangLsp(baris, kolom, panjang),
      kind: deklarasi ? SOROTAN.tulis : SOROTAN.baca,
    }));
  }
  const simbol = simbolDi(model, posisi);
  if (!simbol) return [];
  const { nama, info } = simbol;
  // An undeclared name has no info to collect by, so equal text stands in for it. Entries that
  // have an info are left out, since there the same word means something declared.
  const entri = info
    ? model.kemunculanDari(info).entri
    : model.kemunculan.filter((satu) => satu.sah && satu.info === null && satu.nama === nama);
  // Both `deklarasi` and `tulis` count as writes.
  return entri.map((satu) => ({
    range: rentangEntri(satu),
    kind: satu.peran === "rujukan" ? SOROTAN.baca : SOROTAN.tulis,
  }));
}

/** The name that a rename would change; null where there is none. */
export function siapkanRename(dokumen: Dokumen, posisi: PosisiLsp): NamaTersiap | null {
  // Null means that there is no name here; a name that is there but cannot be renamed throws
  // instead. `ubahNama` relies on this difference.
  if (!posisiSah(posisi)) return null;
  const model = modelDari(dokumen);
  const konteks = anggotaKelas.konteks(model, keModel(posisi));
  if (konteks) {
    const { baris, kolom, nilai } = konteks.token;
    // Its own name is a name that a member can always have.
    anggotaKelas.rencanaRename(model, konteks, nilai, () => {});
    return { range: rentangLsp(baris, kolom, nilai.length), placeholder: nilai };
  }
  // Asked before the symbol lookup, in the same order as in `ubahNama`, so that the name offered
  // is the one that gets changed.
  const target = targetGlobal(model, posisi);
  if (target) return { range: target.range, placeholder: target.nama };
  const simbol = simbolDi(model, posisi);
  if (!simbol) return null;
  const { nama, baris, kolom, info } = simbol;
  if (!info) {
    throw new GalatNavigasi(
      `"${nama}" bukan deklarasi di berkas ini (objek bawaan, global host, atau nama yang belum dideklarasikan), jadi tidak dapat diganti namanya.`,
    );
  }
  return { range: rentangLsp(baris, kolom, nama.length), placeholder: nama };
}

/**
 * Only builds the edits and applies none. An exception from any step leaves the caller without a
 * partial result.
 */
export function ubahNama(
  dokumen: Dokumen,
  posisi: PosisiLsp,
  namaBaru: unknown,
  opsi: OpsiProyek = {},
): SuntinganRuangKerja {
  // Runs the preparation again, so its own errors pass through unchanged and only a null becomes
  // the general message.
  if (!siapkanRename(dokumen, posisi)) throw new GalatNavigasi("Tidak ada nama di posisi ini.");
  const model = modelDari(dokumen);
  const target = targetGlobal(model, posisi);
  if (target) return ubahNamaGlobal(dokumen, target, namaBaru, opsi);
  const suntingan = anggotaKelas.konteks(model, keModel(posisi))
    ? suntinganAnggota(model, posisi, namaBaru)
    : suntinganSimbol(model, posisi, namaBaru);
  // No edits, for example because the new name equals the old one, is a valid result and skips the
  // final check.
  if (suntingan.length === 0) return { changes: {} };
  periksaLolos(dokumen.uri.slice(dokumen.uri.lastIndexOf("/") + 1), model, suntingan);
  return { changes: { [dokumen.uri]: suntingan } };
}

function definisiImpor(
  dokumen: Dokumen,
  { impor, nama }: NamaImporDitemukan,
  opsi: OpsiProyek,
): Lokasi {
  const pustaka = muatPustaka(dokumen, impor.path, opsi);
  const ekspor = pustaka && daftarEkspor(pustaka.teks).find((satu) => satu.nama === nama.ekspor);
  // If the library cannot be loaded or does not export the name, the jump stays at the local name
  // in the import. `kolomLokal` counts from 0, so 9 becomes column 10.
  if (!ekspor) {
    const range = rentangLsp(nama.baris, nama.kolomLokal + 1, nama.lokal.length);
    return { uri: dokumen.uri, range };
  }
  return {
    uri: pathToFileURL(pustaka.kanonik).href,
    range: rentangLsp(ekspor.baris, ekspor.kolom, ekspor.nama.length),
  };
}

/** A named argument leads to the parameter of the component that is called. */
function definisiArgumen(
  dokumen: Dokumen,
  model: ModelDokumen,
  posisi: PosisiLsp,
  opsi: OpsiProyek,
): Lokasi | null {
  // Each step passes a falsy value on to the next, so one test of `komponen` covers them all.
  const kata = model.siap && kataDi(model, keModel(posisi));
  const argumen = kata && argBernamaKomponenDi(model, kata);
  const komponen = argumen && muatKomponenImpor(dokumen, argumen.info.nama, opsi);
  if (!komponen?.deklarasi) return null;
  const { baris, parameter } = komponen.deklarasi;
  const satu = parameter.find(({ nama }) => nama === argumen?.arg.nama);
  return (
    (satu && {
      uri: pathToFileURL(komponen.kanonik).href,
      range: rentangLsp(baris + 1, satu.kolom + 1, satu.nama.length),
    }) ??
    null
  );
}

function definisiKomponen(dokumen: Dokumen, nama: string, opsi: OpsiProyek): Lokasi | null {
  const komponen = muatKomponenImpor(dokumen, nama, opsi);
  if (!komponen) return null;
  const { kanonik, deklarasi } = komponen;
  // Without a declaration the target is an empty range at the very start of the component's file.
  const range = deklarasi
    ? rentangLsp(deklarasi.baris + 1, deklarasi.kolomNama + 1, deklarasi.nama.length)
    : rentangLsp(1, 1, 0);
  return { uri: pathToFileURL(kanonik).href, range };
}

function suntinganAnggota(
  model: ModelDokumen,
  posisi: PosisiLsp,
  namaBaru: unknown,
): SuntinganTeks[] {
  tolakTerpotong(model);
  const konteks = anggotaKelas.konteks(model, keModel(posisi));
  if (!konteks) return [];
  // A missing new name becomes an empty string, so that `periksaNamaBaru` receives text in every
  // case.
  return anggotaKelas
    .rencanaRename(model, konteks, String(namaBaru ?? ""), periksaNamaBaru)
    .map(({ baris, kolom, panjang, teks }) => ({
      range: rentangLsp(baris, kolom, panjang),
      newText: teks,
    }));
}

function suntinganSimbol(model: ModelDokumen, posisi: PosisiLsp, baru: unknown): SuntinganTeks[] {
  const info = simbolDi(model, posisi)?.info;
  if (!info) return [];
  const { nama } = info;
  periksaNamaBaru(baru);
  // Comes before the checks below, so that renaming to the same name succeeds even in a text that
  // they would reject.
  if (baru === nama) return [];
  tolakTerpotong(model);
  if (model.dipakaiDiJsAsli(nama)) {
    throw new GalatNavigasi(
      `"${nama}" juga muncul di dalam blok js_asli (JavaScript mentah yang tidak dianalisis). Ganti namanya di sana secara manual, atau ubah nama yang dipakai blok itu, lalu ulangi.`,
    );
  }
  // One entry that does not match the text stops the whole rename, since the remaining edits would
  // leave the old name behind there.
  const { entri, lengkap } = model.kemunculanDari(info);
  if (!lengkap) {
    throw new GalatNavigasi(
      "Ada kemunculan nama yang posisinya tidak cocok dengan teks dokumen; rename dibatalkan agar tidak setengah jalan.",
    );
  }
  periksaBentrok(model, info, entri, baru);
  // With `x` renamed to `y`, a shorthand entry becomes `x: y` and any other becomes `y`, both over
  // the range of the old name.
  return entri.map((satu) => ({
    range: rentangEntri(satu),
    // The key of a shorthand property stays what it was.
    newText: satu.singkat ? `${nama}: ${baru}` : baru,
  }));
}

/**
 * Both kinds of rename in this document call this before they collect places, because names in the
 * unread part would be missed.
 */
function tolakTerpotong({ terpotong }: ModelDokumen): void {
  if (!terpotong) return;
  throw new GalatNavigasi(
    "Dokumen memuat galat leksikal (mis. string yang tidak ditutup) sehingga sebagian isinya tidak dapat dianalisis. Perbaiki dulu, lalu ulangi rename.",
  );
}

function rentangEntri({ baris, kolom, nama }: Entri) {
  return rentangLsp(baris, kolom, nama.length);
}
