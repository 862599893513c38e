/** `tree`: a folder and all that is in it, as a drawing. */
import { FOLDER_BESAR } from "../../engine/util/folder-besar.ts";
import { join } from "../shims/path.ts";
import { KODE, type Pelaksana, salahPakai, tanpaGaris } from "./konteks.ts";

/** Files and folders in the panel. */
const BATAS_POHON = 500;

export const tree: Pelaksana = async (argumen, konteks) => {
  const { shell, out, err, dialihkan, giliran } = konteks;
  const jalur = tanpaGaris(argumen);
  if (jalur.length > 1) return salahPakai("tree", konteks);
  const [kata = "."] = jalur;
  const akar = shell.abs(kata);
  if (!shell.fs.statSync(akar, { throwIfNoEntry: false })?.isDirectory()) {
    err(`tree: ${kata}: bukan folder`);
    return KODE.gagal;
  }
  let folder = 0;
  let berkas = 0;
  let terpotong = false;
  const gambar = async (tempat: string, awalan: string): Promise<void> => {
    await giliran.napas();
    const entri = shell.fs
      .readdirSync(tempat, { withFileTypes: true })
      .filter(({ name }) => !name.startsWith(".") || FOLDER_BESAR.has(name));
    for (const [i, satu] of entri.entries()) {
      if (!dialihkan && folder + berkas >= BATAS_POHON) {
        terpotong = true;
        return;
      }
      const terakhir = i === entri.length - 1;
      const cabang = `${awalan}${terakhir ? "└── " : "├── "}${satu.name}`;
      if (!satu.isDirectory()) {
        berkas++;
        out(cabang);
        continue;
      }
      folder++;
      const besar = FOLDER_BESAR.has(satu.name);
      out(`${cabang}/${besar ? " (isi tidak ditelusuri)" : ""}`);
      if (!besar) await gambar(join(tempat, satu.name), awalan + (terakhir ? "    " : "│   "));
    }
  };
  out(kata);
  await gambar(akar, "");
  if (terpotong) {
    out(`… (pohon dipotong pada ${BATAS_POHON} entri; persempit jalur, mis. tree halaman)`);
  }
  out(`${folder} folder, ${berkas} berkas${terpotong ? " ditampilkan" : ""}`);
  return KODE.selesai;
};
