/** Runs the test programs in the page, over the in-memory file system. */
import { bootVfs, jalankanProgram, ROOT_KERJA } from "../../src/host/program-host.ts";
import { type HasilKasus, jalankanKasus, type KasusProgram } from "../bantuan/kasus-program.ts";

declare global {
  interface Window {
    jalankanDiHalaman(kasus: KasusProgram): Promise<HasilKasus>;
  }
}

window.jalankanDiHalaman = (kasus) => {
  const vfs = bootVfs({ contoh: false });
  for (const [rel, teks] of Object.entries(kasus.berkas)) {
    vfs.writeText(`${ROOT_KERJA}/${rel}`, teks);
  }
  return jalankanKasus(jalankanProgram, ROOT_KERJA, kasus);
};
