import { expect, test } from "vitest";
import { describeGitError } from "../../../src/screens/git/git-error.ts";

test.each([
  ["fatal: not a git repository", "", "Workspace ini belum repositori Git."],
  ["fatal: Unable to create '/w/.git/index.lock': File exists.", "", "Ada proses git lain"],
  ["index.lock\nFile exists", "", "index.lock\nFile exists"],
  ["index.lock: File exists\nHTTP 401", "", "Clone ditolak server"],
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
  ["x".repeat(500), "", `${"x".repeat(400)}…`],
  ["", "keluaran", "Perintah git gagal tanpa pesan."],
])("git's complaint, case %#", (stderr, stdout, start) => {
  expect(describeGitError(stderr, stdout).startsWith(start)).toBe(true);
});
