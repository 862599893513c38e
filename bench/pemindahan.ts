/*
 * Times a ZIP export, a folder import and a folder export in the running app, and divides each by
 * a reference taken in the same round, so that the speed of the machine largely cancels out. The
 * references are the zip program, a bare read of the same folder, and the import of what was just
 * exported. A replaced folder chooser links the steps: whatever pilihFolder set last is what the
 * app and bacaFolder get. The folder export comes last because it swaps both the project on disk
 * and the chosen folder.
 */
import { spawnSync } from "node:child_process";
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { bukaAplikasi } from "./bantuan/aplikasi.ts";
import { tulisProyek } from "./bantuan/proyek.ts";
import type { Baris } from "./baris.ts";

const JUMLAH_BERKAS = 2000;
const PUTARAN = 5;
const JUMLAH_EKSPOR = 5000;
const PUTARAN_EKSPOR = 3;
/**
 * 17 characters a hundred times, so 1,700 bytes a file: 5,000 of them make 8.5 MB.
 */
const ISI_KECIL = "konsol.catat(1);\n".repeat(100);
/** What the folder chooser gives in the browser that is measured. */
const PEMILIH = "showDirectoryPicker";

/** Projects on their way out and in, from the tap to what the user reads at the end. */
export async function ukurPemindahan(): Promise<Baris[]> {
  // Set by the callback below; zipFolder and tulisBerkasKecil later work on this same path.
  let folder = "";
  const { halaman, tutup } = await bukaAplikasi((tujuan) => {
    folder = tujuan;
    tulisProyek(folder, JUMLAH_BERKAS);
  });
  try {
    await siapkanFolder(halaman);
    await halaman.getByRole("button", { name: "Menu lainnya" }).tap();
    await halaman.getByRole("menuitem", { name: "Folder & penyimpanan" }).tap();
    const rasioZip: number[] = [];
    // Counts from -1 to 4: six rounds, of which five ratios are kept.
    for (let i = -1; i < PUTARAN; i++) {
      const zip = zipFolder(folder);
      const ekspor = await pindahkan(halaman, "Ekspor workspace sebagai ZIP", "Ekspor ZIP");
      // The first round warms up.
      if (i >= 0) rasioZip.push(ekspor / zip);
    }
    const rasioBaca: number[] = [];
    for (let i = -1; i < PUTARAN; i++) {
      const baca = await bacaFolder(halaman);
      const impor = await pindahkan(halaman, "Impor folder perangkat", "Impor");
      if (i >= 0) rasioBaca.push(impor / baca);
    }
    const rasioEkspor: number[] = [];
    tulisBerkasKecil(folder, JUMLAH_EKSPOR);
    for (let i = -1; i < PUTARAN_EKSPOR; i++) {
      // Each round exports to a folder of its own, so no export meets the files of the round
      // before. The import that follows reads this same folder back.
      await pilihFolder(halaman, `ekspor${i}`);
      const ekspor = await pindahkan(halaman, "Ekspor workspace ke folder", "Ekspor");
      const impor = await pindahkan(halaman, "Impor folder perangkat", "Impor");
      if (i >= 0) rasioEkspor.push(ekspor / impor);
    }
    return [
      {
        nama: `Ekspor ${JUMLAH_EKSPOR} berkas kecil ke folder`,
        nilai: tengah(rasioEkspor),
        batas: 3,
        satuan: "× waktu mengimpornya kembali",
      },
      {
        nama: "Ekspor ZIP 20 MB",
        nilai: tengah(rasioZip),
        batas: 3,
        satuan: "× waktu zip -r -6 untuk folder yang sama",
      },
      {
        nama: `Impor ${JUMLAH_BERKAS} berkas kecil`,
        nilai: tengah(rasioBaca),
        batas: 2,
        satuan: "× waktu membaca folder itu saja",
      },
    ];
  } finally {
    // Also runs when a transfer fails, since pindahkan then throws.
    await tutup();
  }
}

/** From here on the folder chooser gives this folder of the browser's own storage. */
function pilihFolder(halaman: Page, nama: string): Promise<void> {
  // The function runs in the page, where the constants of this module do not exist, so they go
  // along as arguments.
  return halaman.evaluate(
    async ([nama, pemilih]) => {
      // The browser's private storage hands out real directory handles without a dialog, which
      // nobody could answer here.
      const penyimpanan = await navigator.storage.getDirectory();
      const folder = await penyimpanan.getDirectoryHandle(nama, { create: true });
      Object.assign(window, { [pemilih]: async () => folder });
    },
    [nama, PEMILIH] as const,
  );
}

function tulisBerkasKecil(folder: string, jumlah: number): void {
  // Without force this throws if the folder is missing. The folder itself goes too, and mkdirSync
  // makes it again.
  rmSync(folder, { recursive: true });
  for (let i = 0; i < jumlah; i++) {
    // Spreads the files over 40 folders: 5,000 make 125 in each, and b41 lands in modul1. The
    // running number keeps the names unique.
    const modul = join(folder, `modul${i % 40}`);
    mkdirSync(modul, { recursive: true });
    writeFileSync(join(modul, `b${i}.indo`), ISI_KECIL);
  }
}

/** A folder of small files, in place of one that a person would choose. */
async function siapkanFolder(halaman: Page): Promise<void> {
  await pilihFolder(halaman, "banyak");
  await halaman.evaluate(
    async ([jumlah, pemilih, isi]) => {
      const folder: FileSystemDirectoryHandle = await Reflect.get(window, pemilih)();
      for (let i = 0; i < jumlah; i++) {
        const modul = await folder.getDirectoryHandle(`modul${i % 40}`, { create: true });
        const berkas = await modul.getFileHandle(`b${i}.indo`, { create: true });
        const aliran = await berkas.createWritable();
        await aliran.write(isi);
        // What was written reaches the file only on closing; before that it is still empty.
        await aliran.close();
      }
    },
    [JUMLAH_BERKAS, PEMILIH, ISI_KECIL] as const,
  );
}

function zipFolder(folder: string): number {
  const arsip = join(tmpdir(), `kawung-ukur-${process.pid}.zip`);
  const mulai = performance.now();
  const { status } = spawnSync("zip", ["-r", "-q", "-6", arsip, "."], { cwd: folder });
  const lama = performance.now() - mulai;
  // The status is null when zip could not be started, so that case ends here as well.
  if (status !== 0) throw new Error("zip tidak berhasil.");
  // An archive left in place would be updated by the next round instead of written anew, which is
  // different work.
  rmSync(arsip);
  return lama;
}

/** Milliseconds from the tap on the transfer, which is agreed to at once, until its result is shown. */
function pindahkan(halaman: Page, tombol: string, setuju: string): Promise<number> {
  return halaman.evaluate(
    async ([tombol, setuju]) => {
      // Compares only the end of the text, so a button may carry something before its label. The
      // button that agrees must match exactly.
      const cari = (teks: string) =>
        [...document.querySelectorAll("button")].find((b) => b.textContent?.endsWith(teks));
      const hasil = () =>
        [...document.querySelectorAll("p")].find((p) => /^[✔✖]/.test(p.textContent));
      // Looks first and waits only if there is nothing yet. No other code runs between the look
      // and the start of the observer, so no change slips through. There is no time limit.
      const sampai = async <T>(ada: () => T | undefined): Promise<T> => {
        for (;;) {
          const nilai = ada();
          if (nilai !== undefined) return nilai;
          // Frames that nobody needs would be measured, too.
          await new Promise<void>((berubah) => {
            const pengamat = new MutationObserver(() => {
              pengamat.disconnect();
              berubah();
            });
            pengamat.observe(document.body, {
              childList: true,
              subtree: true,
              characterData: true,
            });
          });
        }
      };
      const mulai = performance.now();
      cari(tombol)?.click();
      const jawab = await sampai(() =>
        [...document.querySelectorAll("button")].find((b) => b.textContent === setuju),
      );
      jawab.click();
      const { textContent } = await sampai(hasil);
      // A transfer that the app reports as failed rejects with the app's own text and yields no
      // time.
      if (!textContent.startsWith("✔")) throw new Error(textContent);
      return performance.now() - mulai;
    },
    [tombol, setuju] as const,
  );
}

/** Milliseconds for all files of the folder, those of each of its folders at once. */
function bacaFolder(halaman: Page): Promise<number> {
  return halaman.evaluate(async (pemilih) => {
    const folder: FileSystemDirectoryHandle = await Reflect.get(window, pemilih)();
    const baca = async (satu: FileSystemDirectoryHandle): Promise<void> => {
      const isi: Promise<unknown>[] = [];
      for await (const anak of satu.values()) {
        if (anak instanceof FileSystemFileHandle) {
          // Getting the file does not yet read it; arrayBuffer forces the content to be loaded.
          isi.push(anak.getFile().then((berkas) => berkas.arrayBuffer()));
        } else if (anak instanceof FileSystemDirectoryHandle) {
          // Awaited inside the loop, so subfolders are read one after another.
          await baca(anak);
        }
      }
      await Promise.all(isi);
    };
    const mulai = performance.now();
    await baca(folder);
    return performance.now() - mulai;
  }, PEMILIH);
}

/**
 * Sorts a copy and takes the middle: index 2 of five values, index 1 of three.
 */
function tengah(angka: readonly number[]): number {
  return angka.toSorted((a, b) => a - b)[angka.length >> 1];
}
