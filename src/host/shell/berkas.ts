/** Commands that make, move, copy and delete. The project is on the device, the rest only in memory. */

import type { ReadText } from "../../platform/device-protocol.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../../platform/file-limits.ts";
import { formatBytes } from "../../platform/numbers.ts";
import { PerintahDihentikan } from "../giliran.ts";
import { WORKSPACE_ROOT } from "../program-host.ts";
import { basename, join, relative } from "../shims/path.ts";
import { type FolderEntry, getActiveVfs, VfsError } from "../vfs.ts";
import { type BerkasDibaca, bacaBerkelompok } from "./baca-kelompok.ts";
import {
  adalahPola,
  bacaOpsi,
  galatBerkas,
  KODE,
  type KonteksPerintah,
  type Pelaksana,
  salahPakai,
  TIDAK_ADA,
  tolakGarisAkhir,
} from "./konteks.ts";

/** So many copies go to the device together. */
const SALINAN_SEKALIGUS = 50;

export const mkdir: Pelaksana = (argumen, konteks) => {
  const { opsi, jalur, asing } = bacaOpsi("mkdir", argumen);
  if (asing !== undefined || jalur.length === 0) {
    return salahPakai("mkdir", konteks);
  }
  return untukSetiap("mkdir", jalur, konteks, (tempat) => {
    konteks.shell.fs.mkdirSync(tempat, { recursive: opsi.has("p") });
  });
};

export const touch: Pelaksana = (argumen, konteks) => {
  const { jalur, asing } = bacaOpsi("touch", argumen);
  if (asing !== undefined || jalur.length === 0) return salahPakai("touch", konteks);
  return untukSetiap("touch", jalur, konteks, (tempat, kata) => {
    if (konteks.shell.fs.existsSync(tempat)) return;
    tolakGarisAkhir(kata);
    getActiveVfs().writeText(tempat, "");
  });
};

export const rm: Pelaksana = async (argumen, konteks) => {
  const { shell, err, giliran } = konteks;
  const { opsi, jalur, asing } = bacaOpsi("rm", argumen);
  if (asing !== undefined || jalur.length === 0) {
    return salahPakai("rm", konteks);
  }
  let kode: number = KODE.selesai;
  const tolak = (pesan: string): void => {
    err(`rm: ${pesan}`);
    kode = KODE.gagal;
  };
  for (const kata of jalur) {
    await giliran.napas();
    const tempat = shell.abs(kata);
    if (tempat === "/" || tempat === WORKSPACE_ROOT) {
      tolak("menolak menghapus akar workspace");
      continue;
    }
    if (berisi(tempat, shell.cwd)) {
      tolak(`${kata}: folder kerja sedang di sini; cd keluar dulu sebelum menghapusnya`);
      continue;
    }
    if (/(?:^|\/)\.\.?\/*$/.test(kata)) {
      // `rm -r toko/..` would take far more with it than it names.
      tolak(`${kata}: tidak dapat lewat "." atau ".."; sebut nama foldernya`);
      continue;
    }
    try {
      // Of a link the link itself goes, never what it leads to.
      const entri = entriDi(kata, tempat);
      if (!entri) {
        if (!opsi.has("f") || adalahPola(kata)) tolak(galatBerkas(kata, TIDAK_ADA));
      } else if (entri.isDirectory() && !opsi.has("r")) {
        tolak(`${kata}: adalah folder (pakai -r)`);
      } else await getActiveVfs().removeAll([tempat]);
    } catch (galat) {
      tolak(galatBerkas(kata, galat));
    }
  }
  return kode;
};

export const mv: Pelaksana = async (argumen, konteks) => {
  const { shell, err } = konteks;
  const { jalur, asing } = bacaOpsi("mv", argumen);
  if (asing !== undefined || jalur.length !== 2) return salahPakai("mv", konteks);
  const rencana = rencanakan("memindah", jalur, konteks);
  if ("masalah" in rencana) {
    err(`mv: ${rencana.masalah}`);
    return KODE.gagal;
  }
  const { asal, tujuan } = rencana;
  try {
    shell.fs.renameSync(asal, tujuan);
  } catch (galat) {
    // The source was there a moment ago: what stands in the way is at the target.
    err(`mv: ${galatBerkas(jalur[1], galat)}`);
    return KODE.gagal;
  }
  if (berisi(asal, shell.cwd)) shell.pindah(tujuan + shell.cwd.slice(asal.length));
  return KODE.selesai;
};

export const cp: Pelaksana = async (argumen, konteks) => {
  const { shell, err, giliran } = konteks;
  const { opsi, jalur, asing } = bacaOpsi("cp", argumen);
  if (asing !== undefined || jalur.length !== 2) {
    return salahPakai("cp", konteks);
  }
  const rencana = rencanakan("menyalin", jalur, konteks, opsi.has("r"));
  if ("masalah" in rencana) {
    err(`cp: ${rencana.masalah}`);
    return KODE.gagal;
  }
  const { asal, tujuan, folder } = rencana;
  let kata = jalur[0];
  let berkas: BerkasDibaca[] = [];
  let kosong: string[] = [];
  let tersalin = 0;
  try {
    if (folder) ({ berkas, kosong } = await isiFolder(asal, konteks));
    else berkas = [{ jalur: asal, ukuran: shell.fs.statSync(asal).size }];
    const besar = berkas.find(({ ukuran }) => ukuran > MAX_WORKSPACE_FILE_BYTES);
    if (besar)
      throw new TakTersalin(
        besar.jalur,
        `lebih besar dari ${formatBytes(MAX_WORKSPACE_FILE_BYTES)} (pakai Duplikat di daftar berkas atau Terminal sistem)`,
      );
    // Nothing is written unless everything can be copied.
    for await (const satu of bacaBerkelompok(berkas, giliran)) teksSalinan(satu);
    kata = jalur[1];
    for (const satu of folder ? [asal, ...kosong] : []) {
      shell.fs.mkdirSync(tujuan + satu.slice(asal.length), { recursive: true });
    }
    const kelompok = new Map<string, string>();
    const simpan = async () => {
      await getActiveVfs().putTexts(kelompok);
      tersalin += kelompok.size;
      kelompok.clear();
    };
    for await (const satu of bacaBerkelompok(berkas, giliran)) {
      kelompok.set(tujuan + satu[0].jalur.slice(asal.length), teksSalinan(satu));
      if (kelompok.size === SALINAN_SEKALIGUS) await simpan();
    }
    await simpan();
    return KODE.selesai;
  } catch (galat) {
    if (galat instanceof PerintahDihentikan) {
      err(`cp: dihentikan: ${tersalin} dari ${berkas.length} berkas sudah tersalin`);
      throw galat;
    }
    err(`cp: ${galat instanceof TakTersalin ? galat.message : galatBerkas(kata, galat)}`);
    return KODE.gagal;
  }
};

interface Rencana {
  asal: string;
  tujuan: string;
  /** The source is one. */
  folder: boolean;
}

/** Source and target of `mv` and `cp`, or why it cannot be done. */
function rencanakan(
  kerja: "memindah" | "menyalin",
  [kataAsal, kataTujuan]: readonly string[],
  { shell }: KonteksPerintah,
  bolehFolder = true,
): Rencana | { masalah: string } {
  const vfs = getActiveVfs();
  const asal = shell.abs(kataAsal);
  if (kerja === "memindah" && berisi(asal, WORKSPACE_ROOT)) {
    return { masalah: "menolak memindah akar workspace" };
  }
  let folder: boolean;
  try {
    const entri = entriDi(kataAsal, asal);
    if (!entri) return { masalah: galatBerkas(kataAsal, TIDAK_ADA) };
    if (!vfs.exists(asal)) return { masalah: galatBerkas(kataAsal, { code: "ELINK" }) };
    folder = entri.isDirectory();
    if (entri.isSymbolicLink() && kerja === "menyalin") {
      // With -r a terminal copies the link, else what it leads to.
      if (bolehFolder) return { masalah: `${kataAsal}: tautan; salin di Terminal sistem (cp -r)` };
      folder = vfs.status(asal)?.isDirectory() === true;
    }
  } catch (galat) {
    return { masalah: galatBerkas(kataAsal, galat) };
  }
  const tertulis = shell.abs(kataTujuan);
  const keFolder = vfs.status(tertulis)?.isDirectory();
  if (!folder && !keFolder && kataTujuan.endsWith("/")) {
    // Under the folder's name the next file that is meant for it would replace this one.
    return { masalah: galatBerkas(kataTujuan, TIDAK_ADA) };
  }
  const tujuan = keFolder ? join(tertulis, basename(asal)) : tertulis;
  const [dari, ke] = [vfs.realPath(asal), vfs.realPath(tujuan)];
  if (dari === ke) {
    return { masalah: `${kataAsal} dan ${kataTujuan} adalah berkas/folder yang sama` };
  }
  if (folder && !bolehFolder) return { masalah: `${kataAsal}: adalah folder (pakai -r)` };
  if (folder && berisi(dari, ke)) {
    return {
      masalah: `tidak dapat ${kerja} ${kataAsal} ke dalam dirinya sendiri (${kataTujuan})`,
    };
  }
  return { asal, tujuan, folder };
}

/** What has the name itself. Throws for a file or link that is written like a folder. */
function entriDi(kata: string, tempat: string): FolderEntry | null {
  const entri = getActiveVfs().entryAt(tempat);
  if (entri && !entri.isDirectory() && kata.endsWith("/")) throw new VfsError("ENOTDIR", tempat);
  return entri;
}

/** What the copy would damage or lose. */
class TakTersalin extends Error {
  constructor(jalur: string, sebab: string) {
    super(`${relative(WORKSPACE_ROOT, jalur)}: ${sebab}`);
  }
}

function teksSalinan([{ jalur }, isi]: [BerkasDibaca, ReadText]): string {
  if ("text" in isi) return isi.text;
  if ("error" in isi) throw new TakTersalin(jalur, isi.error);
  throw new TakTersalin(
    jalur,
    "berkas biner; Konsol teks akan merusaknya (pakai Duplikat di daftar berkas atau Terminal sistem)",
  );
}

/** All files below a folder, depth first, and the folders without any. */
async function isiFolder(
  folder: string,
  { giliran }: KonteksPerintah,
): Promise<{ berkas: BerkasDibaca[]; kosong: string[] }> {
  const berkas: BerkasDibaca[] = [];
  const kosong: string[] = [];
  const telusuri = async (tempat: string): Promise<void> => {
    await giliran.napas();
    const semua = getActiveVfs().realEntries(tempat);
    if (semua.length === 0) kosong.push(tempat);
    for (const entri of semua) {
      const jalur = join(tempat, entri.name);
      if (entri.isDirectory()) await telusuri(jalur);
      else if (entri.isFile() && !entri.isSymbolicLink())
        berkas.push({ jalur, ukuran: entri.size });
      else throw new TakTersalin(jalur, "tautan; salin foldernya di Terminal sistem (cp -r)");
    }
  };
  await telusuri(folder);
  return { berkas, kosong };
}

/** Does the work for each path; one that fails does not keep the others from theirs. */
async function untukSetiap(
  perintah: string,
  jalur: readonly string[],
  { shell, err, giliran }: KonteksPerintah,
  kerja: (tempat: string, kata: string) => void,
): Promise<number> {
  let kode: number = KODE.selesai;
  for (const kata of jalur) {
    await giliran.napas();
    try {
      kerja(shell.abs(kata), kata);
    } catch (galat) {
      err(`${perintah}: ${galatBerkas(kata, galat)}`);
      kode = KODE.gagal;
    }
  }
  return kode;
}

/** Whether `jalur` is `folder` or lies below it. */
function berisi(folder: string, jalur: string): boolean {
  return folder === "/" || jalur === folder || jalur.startsWith(`${folder}/`);
}
