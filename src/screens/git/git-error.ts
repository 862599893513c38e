/** Failures of git as short Indonesian texts. */
import { LOGIN_FIRST } from "./clone-url.ts";

/** Its message is fit to be shown to the user as it stands. */
export class GitError extends Error {
  override name = "GitError";
}

/** What git printed: a text, a pattern, or two texts that follow each other on one line. In lower case. */
type Pattern = string | RegExp | readonly [string, string];

const MAX_RAW_CHARS = 400;
/** Stands alone: git also prints names, ports and folders, and any of them may hold these digits. */
const ACCESS_REFUSED = /(?<![^\s(])40[13](?![^\s).,:;]|\.\w| m(?:s|illiseconds)\b)/;

/** The first rule that fits decides. */
const RULES: readonly (readonly [patterns: readonly Pattern[], message: string])[] = [
  [["not a git repository"], "Workspace ini belum repositori Git."],
  [
    ["dubious ownership"],
    "Git menolak repositori ini karena pemilik folder berbeda (safe.directory). Periksa di Terminal sistem.",
  ],
  [
    ["please tell me who you are", "unable to auto-detect email", "empty ident name"],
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
      ACCESS_REFUSED,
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
  const raw = stderr.replace(/\x1b\[[\d;]*[A-Za-z]/g, "").trim();
  if (raw === "") {
    return "Perintah git gagal tanpa pesan. Coba di Terminal sistem untuk rinciannya.";
  }
  return raw.length > MAX_RAW_CHARS ? `${raw.slice(0, MAX_RAW_CHARS)}…` : raw;
}

function occurs(pattern: Pattern, line: string): boolean {
  if (typeof pattern === "string") return line.includes(pattern);
  if (pattern instanceof RegExp) return pattern.test(line);
  const [first, second] = pattern;
  const start = line.indexOf(first);
  return start >= 0 && line.includes(second, start + first.length);
}
