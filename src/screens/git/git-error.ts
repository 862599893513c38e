/** Failures of git as short Indonesian texts. */
import { formatCount } from "../../platform/numbers.ts";
import { EXAMPLE_CLONE_URL } from "./clone-url.ts";

/** Its message is fit to be shown to the user as it stands. */
export class GitError extends Error {
  override name = "GitError";
}

export const DAMAGED =
  "Repositori Git ini rusak, mungkin karena perangkat mati mendadak. Berkas proyek sendiri tidak tersentuh. Rinciannya: «git fsck» di Terminal sistem.";

/** The panel's git can ask for no password, but finds the one that git has kept in the terminal. */
const LOGIN_FIRST = `Masuklah di sana satu kali, lalu clone lagi. Kata sandinya tersimpan sebagai teks biasa:
git config --global credential.helper store
git ls-remote '${EXAMPLE_CLONE_URL}'`;

const MAX_RAW_CHARS = 400;
/** In a message. */
const MAX_NAMES = 3;

/** What git prints → what its user should know. The first that fits decides. */
const RULES: readonly (readonly [printed: RegExp, message: string])[] = [
  [/not a git repository/i, "Workspace ini belum repositori Git."],
  [
    /dubious ownership/i,
    "Git menolak repositori ini karena pemilik folder berbeda (safe.directory). Periksa di Terminal sistem.",
  ],
  [
    /no space left on device|out of diskspace/i,
    "Penyimpanan perangkat penuh. Kosongkan sebagian, lalu coba lagi.",
  ],
  [
    /index file smaller than expected|index file corrupt|bad index file|bad signature 0x/i,
    "Daftar berkas Git (.git/index) rusak. Dua perintah di Terminal sistem membuatnya baru: «rm .git/index» dan «git reset»",
  ],
  [
    /bad config (?:line|file)/i,
    "Pengaturan Git rusak. Di Terminal sistem «git config --list» menyebut berkas dan barisnya.",
  ],
  [/is corrupt|bad object head|could not parse head|reference broken|building trees/i, DAMAGED],
  [
    /please tell me who you are|unable to auto-detect email|empty ident name|auto-detection is disabled/i,
    "Identitas commit belum diatur. Isi nama dan email di panel ini, lalu commit lagi.",
  ],
  [
    /nothing to commit|nothing added to commit|no changes added to commit/i,
    "Tidak ada perubahan ter-stage untuk di-commit. Stage berkas dulu.",
  ],
  [
    /unmerged files|unresolved conflict|have not concluded your merge/i,
    "Masih ada konflik. Selesaikan dan stage dulu, baru commit.",
  ],
  [
    /repository '.*' not found/i,
    `Repositori tidak ditemukan di alamat itu. Periksa URL-nya. Repo privat lewat Terminal sistem. ${LOGIN_FIRST}`,
  ],
  [
    /authentication failed|could not read username|terminal prompts disabled|(?:returned error:|http) 40[13]/i,
    `Clone ditolak server (repo privat atau butuh masuk). Panel ini hanya clone HTTPS publik; repo privat lewat Terminal sistem. ${LOGIN_FIRST}`,
  ],
  [
    /could not resolve host|failed to connect|connection timed out|network is unreachable/i,
    "Jaringan tidak terjangkau. Periksa koneksi, lalu coba lagi.",
  ],
  [
    /returned error: 5\d\d|rpc failed; http 5\d\d/i,
    "Server repositori sedang bermasalah. Coba lagi nanti.",
  ],
  [
    /operation too slow|operation timed out|ssl connection timeout/i,
    "Server repositori tidak menjawab lagi. Periksa koneksi, lalu coba lagi.",
  ],
  [
    /rpc failed|early eof|unexpected disconnect|hung up unexpectedly|empty reply from server|connection reset/i,
    "Koneksi ke server terputus di tengah jalan. Periksa jaringan, lalu coba lagi.",
  ],
  [
    /already exists and is not an empty directory/i,
    "Folder tujuan clone sudah ada dan tidak kosong.",
  ],
  [
    /\.lock.*file exists|unable to create.*\.lock|could not lock.*file exists/i,
    "Ada proses git lain yang berjalan, atau yang terhenti di tengah jalan. Tunggu sebentar, lalu coba lagi. Bila tetap begini, hapus kuncinya di Terminal sistem: «find .git -name '*.lock' -delete»",
  ],
  [/pathspec .* did not match/i, "Berkas itu sudah tidak ada di repo. Muat ulang status."],
  [
    /ssl certificate|certificate.*verif/i,
    "Sertifikat HTTPS server tidak terverifikasi CA sistem Android. Clone dibatalkan.",
  ],
];

export function describeGitError(stderr: string, stdout = ""): string {
  const rule = RULES.find(([printed]) => printed.test(`${stderr}\n${stdout}`));
  if (rule) return rule[1];
  return (
    lastWords(stderr) || "Perintah git gagal tanpa pesan. Coba di Terminal sistem untuk rinciannya."
  );
}

/** The first few, and how many others there are. */
export function namesOf(names: readonly string[]): string {
  const others = names.length - MAX_NAMES;
  const shown = names.slice(0, MAX_NAMES);
  if (others > 0) shown.push(`dan ${formatCount(others)} berkas lain`);
  return shown.join(", ");
}

/** The reason stands at the end. Colours, advice and what a progress display has written over say nothing here. */
function lastWords(output: string): string {
  const text = output
    .replace(/\x1b\[[\d;?]*[A-Za-z]/g, "")
    .split("\n")
    .map((line) => line.trimEnd())
    .map((line) => line.slice(line.lastIndexOf("\r") + 1))
    .filter((line) => !line.startsWith("hint:"))
    .join("\n")
    .trim();
  return text.length > MAX_RAW_CHARS ? `…${text.slice(-MAX_RAW_CHARS)}` : text;
}
