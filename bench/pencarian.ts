/*
 * Measures a text search in the app against git grep for the same word in the same folder. Each
 * round runs git first, because its number of lines is the count that the page then waits for. The
 * page takes its own times, so the traffic between the test process and the browser stays out of
 * them. Between rounds the search scope switches to an empty one and back, which starts a new
 * search.
 */
import { spawnSync } from "node:child_process";
import type { Page } from "playwright-core";
import { bukaAplikasi } from "./bantuan/aplikasi.ts";
import { KATA_LANGKA, tulisProyek } from "./bantuan/proyek.ts";
import type { Baris } from "./baris.ts";

const JUMLAH_BERKAS = 2000;
/**
 * These rounds run in full, numbered -2 and -1, but their times are dropped.
 */
const PEMANASAN = 2;
const PUTARAN = 11;

/** From the tap that starts the search to what the user sees, against git on the same folder. */
export async function ukurPencarian(): Promise<Baris[]> {
  let folder = "";
  const { halaman, tutup } = await bukaAplikasi((tujuan) => {
    folder = tujuan;
    tulisProyek(folder, JUMLAH_BERKAS);
    // git grep looks through files that git tracks, so adding them is enough and no commit is
    // needed.
    for (const perintah of [
      ["init", "-q"],
      ["add", "-A"],
    ])
      spawnSync("git", perintah, { cwd: folder });
  });
  try {
    await halaman.getByRole("button", { name: "Cari dan ganti teks" }).tap();
    await halaman.getByLabel("Kata atau pola yang dicari").fill(KATA_LANGKA);
    // Without a chosen file this scope is empty, so that every round begins with no results.
    await halaman.getByRole("radio", { name: "Cakupan Berkas dipilih" }).tap();
    await halaman.getByRole("button", { name: "Hapus semua centang berkas" }).tap();
    const git: number[] = [];
    const pertama: number[] = [];
    const semua: number[] = [];
    for (let putaran = -PEMANASAN; putaran < PUTARAN; putaran++) {
      const mulai = performance.now();
      const { stdout } = spawnSync("git", ["grep", "-n", KATA_LANGKA], { cwd: folder });
      const lamaGit = performance.now() - mulai;
      // Cutting the last line break keeps split from counting an empty line: two hits print
      // "a\nb\n" and give 2. The panel has to reach the same number, or the wait in cariSemua does
      // not end.
      const jumlah = String(stdout).trimEnd().split("\n").length;
      const lama = await cariSemua(halaman, `${jumlah} hasil`);
      if (putaran < 0) continue;
      git.push(lamaGit);
      pertama.push(lama.pertama);
      semua.push(lama.semua);
    }
    return [
      {
        nama: `Cari di ${JUMLAH_BERKAS} berkas (20 MB)`,
        nilai: median(semua) / median(git),
        batas: 8,
        satuan: "× waktu git grep -n",
      },
      {
        nama: "Hasil pertama tampil",
        nilai: median(pertama) / 1000,
        batas: 0.1,
        satuan: "detik",
      },
    ];
  } finally {
    await tutup();
  }
}

/** Milliseconds until the first result is drawn and until the panel counts all of them. */
function cariSemua(halaman: Page, jumlah: string): Promise<{ pertama: number; semua: number }> {
  return halaman.evaluate(async (jumlah) => {
    const cakupan = (nama: string) =>
      document.querySelector<HTMLElement>(`[aria-label="Cakupan ${nama}"]`)?.click();
    const hasil = () => document.querySelector('[aria-label^="Hasil di "]');
    const sampai = async (benar: () => boolean) => {
      // Checks once per frame, so a time is only as fine as the gap between frames.
      while (!benar()) await new Promise(requestAnimationFrame);
    };
    cakupan("Berkas dipilih");
    // The old results must be gone before the clock starts, or the wait for the first one would
    // end at once.
    await sampai(() => !hasil());
    const mulai = performance.now();
    cakupan("Workspace");
    await sampai(() => hasil() !== null);
    const pertama = performance.now() - mulai;
    // The word boundary keeps "12 hasil" from matching within "112 hasil di".
    await sampai(() =>
      Array.from(document.querySelectorAll('[role="status"]')).some(({ textContent }) =>
        RegExp(`\\b${jumlah} di `).test(textContent),
      ),
    );
    // Both times count from the same start, so the second includes the first.
    return { pertama, semua: performance.now() - mulai };
  }, jumlah);
}

/**
 * The comparison by number matters: a plain sort would put 10 before 9. Of eleven values it takes
 * index 5.
 */
function median(angka: readonly number[]): number {
  return angka.toSorted((a, b) => a - b)[angka.length >> 1];
}
