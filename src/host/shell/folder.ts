/** Where the user is, and what is there. */
import { basename } from "../shims/path.ts";
import {
  bacaOpsi,
  galatBerkas,
  KODE,
  type Pelaksana,
  salahPakai,
  TIDAK_ADA,
  tanpaGaris,
} from "./konteks.ts";

/** Of one folder, in the panel. */
const BATAS_ENTRI = 500;
const LEBAR_UKURAN = 7;
const FOLDER_ENGINE = "/__kwg__";

export const pwd: Pelaksana = (argumen, konteks) => {
  if (argumen.length > 0) return salahPakai("pwd", konteks);
  konteks.out(konteks.shell.cwd);
  return KODE.selesai;
};

export const cd: Pelaksana = (argumen, konteks) => {
  const { shell, err } = konteks;
  const jalur = tanpaGaris(argumen);
  if (jalur.length > 1) return salahPakai("cd", konteks);
  const [kata = "~"] = jalur;
  const tujuan = shell.abs(kata);
  const status = shell.fs.statSync(tujuan, { throwIfNoEntry: false });
  if (!status) err(`cd: ${kata}: tidak ada folder itu`);
  else if (!status.isDirectory()) err(`cd: ${kata}: bukan folder`);
  else if (tujuan.startsWith(FOLDER_ENGINE)) err("cd: folder internal engine tidak dapat dibuka");
  else {
    shell.pindah(tujuan);
    return KODE.selesai;
  }
  return KODE.gagal;
};

export const ls: Pelaksana = (argumen, konteks) => {
  const { shell, out, err, dialihkan } = konteks;
  const { opsi, jalur, asing } = bacaOpsi("ls", argumen);
  if (asing !== undefined) {
    err(`ls: opsi tidak dikenal -${asing}`);
    return KODE.salahPakai;
  }
  let kode: number = KODE.selesai;
  for (const kata of jalur.length > 0 ? jalur : ["."]) {
    const tempat = shell.abs(kata);
    const status = shell.fs.statSync(tempat, { throwIfNoEntry: false });
    if (!status) {
      err(`ls: ${galatBerkas(kata, TIDAK_ADA)}`);
      kode = KODE.gagal;
      continue;
    }
    if (jalur.length > 1) out(`${kata}:`);
    const entri = status.isDirectory()
      ? shell.fs
          .readdirSync(tempat, { withFileTypes: true })
          .filter(({ name }) => opsi.has("a") || !name.startsWith("."))
          .map((satu) => ({
            nama: satu.isDirectory() ? `${satu.name}/` : satu.name,
            folder: satu.isDirectory(),
            ukuran: satu.size,
          }))
      : [{ nama: basename(tempat), folder: false, ukuran: status.size }];
    const tampak = dialihkan ? entri : entri.slice(0, BATAS_ENTRI);
    if (opsi.has("l")) {
      for (const { nama, folder, ukuran } of tampak) {
        out(`${folder ? "d" : "-"} ${String(ukuran).padStart(LEBAR_UKURAN)}  ${nama}`);
      }
    } else {
      out(tampak.map(({ nama }) => nama).join("  ") || "(kosong)");
    }
    const sisa = entri.length - tampak.length;
    if (sisa > 0) {
      out(`… (${sisa} entri lagi tidak ditampilkan; persempit folder atau alihkan ke berkas)`);
    }
  }
  return kode;
};
