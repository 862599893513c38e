// One step of a set-up or a build: a line says what is being done and how long it took. What the
// programs print is only shown when the step fails, behind the reason in a sentence.
import { spawn } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

export const AKAR = fileURLToPath(new URL("..", import.meta.url));

/** What programs print when this is the reason → what the user can do. */
const SEBAB = [
  [
    /ENOSPC|no space left|EDQUOT/i,
    "Ruang penyimpanan habis. Hapus yang tidak dibutuhkan, lalu coba lagi.",
  ],
  [
    /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ENETUNREACH|EHOSTUNREACH|ETIMEDOUT|ERR_SOCKET_TIMEOUT/,
    "Periksa sambungan internet, lalu coba lagi.",
  ],
  [
    /EACCES|EPERM|EROFS|permission denied/i,
    `Folder ${AKAR} tidak dapat ditulis oleh pengguna ini.`,
  ],
  // A phone ends programs without a word.
  [
    /^$|heap out of memory/,
    "Sistem menghentikannya, mungkin karena memori penuh. Tutup aplikasi lain, lalu coba lagi.",
  ],
];
const BARIS_AKHIR = 20;

/** The command that runs a package's program; unlike `npx` it needs no folder of npm's own. */
export function programPaket(paket) {
  const folder = join(AKAR, "node_modules", paket);
  const { bin } = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  const [berkas] = typeof bin === "string" ? [bin] : Object.values(bin);
  return [process.execPath, join(folder, berkas)];
}

/** The npm that has called this script, where it has. */
export function programNpm() {
  const { npm_execpath: npm } = process.env;
  return npm?.endsWith(".js") ? [process.execPath, npm] : ["npm"];
}

/** Prints what is done, does it, and prints its time. What `kerja` throws goes on to the caller. */
export async function langkah(judul, kerja) {
  const mulai = performance.now();
  process.stdout.write(`${judul} … `);
  try {
    const hasil = await kerja();
    const detik = ((performance.now() - mulai) / 1000).toFixed(1).replace(".", ",");
    process.stdout.write(`${detik} detik\n`);
    return hasil;
  } catch (galat) {
    process.stdout.write("gagal\n");
    throw galat;
  }
}

/** Returns what the program printed, and its exit code. */
export async function jalankan([program, ...argumen], { env } = {}) {
  const proses = spawn(program, argumen, {
    cwd: AKAR,
    env: { ...process.env, ...env },
    stdio: ["ignore", "pipe", "pipe"],
  });
  let keluaran = "";
  for (const aliran of [proses.stdout, proses.stderr]) {
    aliran.setEncoding("utf8").on("data", (teks) => {
      keluaran += teks;
    });
  }
  const kode = await new Promise((lanjut) => {
    proses.on("error", (galat) => {
      keluaran += galat.message;
      lanjut(1);
    });
    proses.on("close", (kode, sinyal) => {
      // A system without memory sends SIGKILL. All others tell of a program that is damaged.
      if (sinyal && sinyal !== "SIGKILL") {
        keluaran += `Berhenti mendadak (${sinyal}). Mulailah lagi: paketnya dipasang ulang.`;
      }
      lanjut(kode);
    });
  });
  return { keluaran, kode };
}

/** Runs a program of which nothing is seen unless it fails. The error has a `cause` when the reason is a known one. */
export async function jalankanDiam(perintah, pilihan) {
  const { keluaran, kode } = await jalankan(perintah, pilihan);
  const sebab = sebabDari(keluaran);
  // npm leaves out files for which there is no room, and calls it a success.
  const penuh = sebab === SEBAB[0][1];
  if (kode === 0 && !penuh) return;
  const akhir = keluaran.trimEnd().split("\n").slice(-BARIS_AKHIR).join("\n");
  throw new Error(sebab ?? akhir, { cause: sebab });
}

/** In a sentence, with what helps. Undefined for what nobody expects. */
export function sebabDari(keluaran) {
  return SEBAB.find(([pola]) => pola.test(keluaran))?.[1];
}

export function berhenti(pesan) {
  console.error(pesan);
  process.exit(1);
}
