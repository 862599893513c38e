import { expect, test } from "vitest";
import { describeGitError } from "../../../src/screens/git/git-error.ts";

test.each([
  ["fatal: not a git repository", "", "Workspace ini belum repositori Git."],
  ["fatal: Unable to create '/w/.git/index.lock': File exists.", "", "Ada proses git lain"],
  ["index.lock\nFile exists", "", "index.lock\nFile exists"],
  ["index.lock: File exists\nHTTP 401", "", "Clone ditolak server"],
  [
    "error: could not lock config file .git/config: File exists",
    "",
    "Ada proses git lain yang berjalan, atau yang terhenti di tengah jalan.",
  ],
  [
    "error: RPC failed; curl 56 Recv failure: Connection reset by peer\nfatal: early EOF",
    "",
    "Koneksi ke server terputus di tengah jalan.",
  ],
  [
    "error: 4363 bytes of body are still expected\nfetch-pack: unexpected disconnect while reading sideband packet",
    "",
    "Koneksi ke server terputus di tengah jalan.",
  ],
  [
    "error: RPC failed; curl 28 Operation too slow. Less than 1 bytes/sec transferred\nfatal: early EOF",
    "",
    "Server repositori tidak menjawab lagi.",
  ],
  [
    "fatal: unable to access 'https://host.id/a/': The requested URL returned error: 502",
    "",
    "Server repositori sedang bermasalah.",
  ],
  ["error: pathspec 'a' did not match any file(s)", "", "Berkas itu sudah tidak ada di repo."],
  ["fatal: unable to access: The requested URL returned error: 403", "", "Clone ditolak server"],
  [
    "Cloning into '/w/salin-1401'...\nfatal: unable to access 'https://host.id/403/if401.git/': Could not resolve host: host.id",
    "",
    "Jaringan tidak terjangkau.",
  ],
  ["error: Committing is not possible because you have unmerged files.", "", "Masih ada konflik"],
  ["fatal: repository 'https://host.id/a/' not found", "", "Repositori tidak ditemukan"],
  ["fatal: server certificate verification failed. CAfile: none", "", "Sertifikat HTTPS server"],
  ["error: certificate VERIFY failed", "", "Sertifikat HTTPS server"],
  ["", "nothing to commit, working tree clean", "Tidak ada perubahan ter-stage"],
  ["\x1b[1;31mgalat\x1b[m lain ", "keluaran", "galat lain"],
  [`${"x".repeat(500)}\nalasan\nhint: saran\n`, "", `…${"x".repeat(393)}\nalasan`],
  ["10%\r90%\rselesai\r\nalasan", "", "selesai\nalasan"],
  [
    "fatal: sha1 file '/toko/.git/index.lock' write error. Out of diskspace",
    "",
    "Penyimpanan perangkat penuh.",
  ],
  [
    "error: file write error: No space left on device\nerror: Error building trees",
    "",
    "Penyimpanan perangkat penuh.",
  ],
  ["", "keluaran", "Perintah git gagal tanpa pesan."],
])("git's complaint, case %#", (stderr, stdout, start) => {
  expect(describeGitError(stderr, stdout).startsWith(start)).toBe(true);
});
