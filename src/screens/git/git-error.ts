/** Failures of git as short Indonesian texts. */
import { formatCount } from "../../platform/numbers.ts";
import { LOGIN_FIRST } from "./clone-url.ts";

/** Its message is fit to be shown to the user as it stands. */
export class GitError extends Error {
  override name = "GitError";
}

export const DAMAGED =
  "Repositori Git ini rusak, mungkin karena perangkat mati mendadak. Berkas proyek sendiri tidak tersentuh. Rinciannya: «git fsck» di Terminal sistem.";

/** What git printed: a text, a pattern, or two texts that follow each other on one line. In lower case. */
type Pattern = string | RegExp | readonly [string, string];

const MAX_RAW_CHARS = 400;
/** In a message. */
const MAX_NAMES = 3;

/** The first rule that fits decides. */
const RULES: readonly (readonly [patterns: readonly Pattern[], message: string])[] = [
  [["not a git repository"], "Workspace ini belum repositori Git."],
  [
    ["dubious ownership"],
    "Git menolak repositori ini karena pemilik folder berbeda (safe.directory). Periksa di Terminal sistem.",
  ],
  [["no space left on device"], "Penyimpanan perangkat penuh. Kosongkan sebagian, lalu coba lagi."],
  [
    [
      "index file smaller than expected",
      "index file corrupt",
      "bad index file",
      "bad signature 0x",
    ],
    "Daftar berkas Git (.git/index) rusak. Dua perintah di Terminal sistem membuatnya baru: «rm .git/index» dan «git reset»",
  ],
  [
    ["bad config line", "bad config file"],
    "Pengaturan Git rusak. Di Terminal sistem «git config --list» menyebut berkas dan barisnya.",
  ],
  [
    ["is corrupt", "bad object head", "could not parse head", "reference broken", "building trees"],
    DAMAGED,
  ],
  [
    [
      "please tell me who you are",
      "unable to auto-detect email",
      "empty ident name",
      "auto-detection is disabled",
    ],
    "Identitas commit belum diatur. Isi nama dan email di panel ini, lalu commit lagi.",
  ],
  [
    ["nothing to commit", "nothing added to commit", "no changes added to commit"],
    "Tidak ada perubahan ter-stage untuk di-commit. Stage berkas dulu.",
  ],
  [
    ["unmerged files", "unresolved conflict", "have not concluded your merge"],
    "Masih ada konflik. Selesaikan dan stage dulu, baru commit.",
  ],
  [
    [/repository '.*' not found/],
    `Repositori tidak ditemukan di alamat itu. Periksa URL-nya. ${LOGIN_FIRST}`,
  ],
  [
    [
      "authentication failed",
      "could not read username",
      "terminal prompts disabled",
      /(?:returned error:|http) 40[13]/,
    ],
    `Server meminta kata sandi, atau menolaknya. ${LOGIN_FIRST}`,
  ],
  [
    [
      "could not resolve host",
      "failed to connect",
      "connection timed out",
      "network is unreachable",
    ],
    "Jaringan tidak terjangkau. Periksa koneksi, lalu coba lagi.",
  ],
  [
    [/returned error: 5\d\d|rpc failed; http 5\d\d/],
    "Server repositori sedang bermasalah. Coba lagi nanti.",
  ],
  [
    ["operation too slow", "operation timed out", "ssl connection timeout"],
    "Server repositori tidak menjawab lagi. Periksa koneksi, lalu coba lagi.",
  ],
  [
    [
      "rpc failed",
      "early eof",
      "unexpected disconnect",
      "hung up unexpectedly",
      "empty reply from server",
      "connection reset",
    ],
    "Koneksi ke server terputus di tengah jalan. Periksa jaringan, lalu coba lagi.",
  ],
  [
    ["already exists and is not an empty directory"],
    "Folder tujuan clone sudah ada dan tidak kosong.",
  ],
  [
    [
      [".lock", "file exists"],
      ["unable to create", ".lock"],
      ["could not lock", "file exists"],
    ],
    "Ada proses git lain yang berjalan, atau yang terhenti di tengah jalan. Tunggu sebentar, lalu coba lagi. Bila tetap begini, hapus kuncinya di Terminal sistem: «find .git -name '*.lock' -delete»",
  ],
  [[["pathspec ", " did not match"]], "Berkas itu sudah tidak ada di repo. Muat ulang status."],
  [
    ["ssl certificate", ["certificate", "verif"]],
    "Sertifikat HTTPS server tidak terverifikasi CA sistem Android. Clone dibatalkan.",
  ],
];

export function describeGitError(stderr: string, stdout = ""): string {
  const lines = `${stderr}\n${stdout}`.toLowerCase().split("\n");
  const rule = RULES.find(([patterns]) =>
    patterns.some((pattern) => lines.some((line) => occurs(pattern, line))),
  );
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

function occurs(pattern: Pattern, line: string): boolean {
  if (typeof pattern === "string") return line.includes(pattern);
  if (pattern instanceof RegExp) return pattern.test(line);
  const [first, second] = pattern;
  const start = line.indexOf(first);
  return start >= 0 && line.includes(second, start + first.length);
}
