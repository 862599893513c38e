/** Runs the test programs in the page, over the in-memory file system. */
import { takeThread } from "../../../src/host/program-frame.ts";
import { bootVfs, jalankanProgram, WORKSPACE_ROOT } from "../../../src/host/program-host.ts";
import { type HasilKasus, jalankanKasus, type KasusProgram } from "../../bantuan/kasus-program.ts";

declare global {
  interface Window {
    jalankanDiHalaman(kasus: KasusProgram): Promise<HasilKasus>;
    /** Runs a bare script where programs run, and gives back the first message that it sends. */
    runInThread(script: string): Promise<unknown>;
  }
}

window.jalankanDiHalaman = (kasus) => {
  const vfs = bootVfs({ contoh: false });
  for (const [rel, teks] of Object.entries(kasus.berkas)) {
    vfs.writeText(`${WORKSPACE_ROOT}/${rel}`, teks);
  }
  return jalankanKasus(jalankanProgram, WORKSPACE_ROOT, kasus);
};

window.runInThread = (script) =>
  new Promise((resolve) => {
    const thread = takeThread(script);
    thread.port.onmessage = ({ data }) => {
      thread.end();
      resolve(data);
    };
  });
