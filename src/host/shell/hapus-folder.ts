/**
 * Deletes a folder piece by piece: thousands of files take seconds, in which the app goes on and the
 * user may stop it.
 */
import { FOLDER_BESAR } from "../../engine/util/folder-besar.ts";
import { PerintahDihentikan } from "../giliran.ts";
import { basename, join } from "../shims/path.ts";
import { getActiveVfs } from "../vfs.ts";
import type { KonteksPerintah } from "./konteks.ts";

/** What goes at once: a file, or a folder with all that is in it. */
interface Potongan {
  jalur: string;
  /** How many files and folders the user is told of. */
  jumlah: number;
  /** How much of a request it fills. */
  beban: number;
}

/** Of one request, in files. */
const BEBAN_SEKALIGUS = 200;

export async function hapusFolder(
  tempat: string,
  { err, giliran }: KonteksPerintah,
): Promise<void> {
  const vfs = getActiveVfs();
  let terhapus = 0;
  let antrean: Potongan[] = [];
  let beban = 0;
  const kirim = async () => {
    await vfs.removeAll(antrean.map(({ jalur }) => jalur));
    for (const { jumlah } of antrean) terhapus += jumlah;
    antrean = [];
    beban = 0;
  };
  try {
    for (const potongan of potong(tempat)) {
      await giliran.napas();
      antrean.push(potongan);
      beban += potongan.beban;
      if (beban >= BEBAN_SEKALIGUS) await kirim();
    }
    await kirim();
  } catch (galat) {
    if (galat instanceof PerintahDihentikan) {
      err(`rm: dihentikan: ${terhapus} berkas dan folder sudah terhapus, sisanya masih ada`);
    }
    throw galat;
  }
}

/** What is in a folder before the folder itself. */
function* potong(folder: string): Generator<Potongan> {
  const vfs = getActiveVfs();
  const jumlah = vfs.listFiles(folder).length;
  const besar = (jalur: string) => FOLDER_BESAR.has(basename(jalur));
  if (jumlah <= BEBAN_SEKALIGUS && ![folder, ...vfs.listDirs(folder)].some(besar)) {
    yield { jalur: folder, jumlah: jumlah + 1, beban: jumlah + 1 };
    return;
  }
  for (const entri of vfs.realEntries(folder)) {
    const jalur = join(folder, entri.name);
    // Nobody knows how much is in a part of "node_modules": each goes by itself.
    if (besar(folder)) yield { jalur, jumlah: 1, beban: BEBAN_SEKALIGUS };
    else if (entri.isDirectory()) yield* potong(jalur);
    else yield { jalur, jumlah: 1, beban: 1 };
  }
  yield { jalur: folder, jumlah: 1, beban: 1 };
}
