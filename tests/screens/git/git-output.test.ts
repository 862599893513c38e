import { expect, test } from "vitest";
import { checkCloneUrl } from "../../../src/screens/git/clone-url.ts";
import { parseDiffLines } from "../../../src/screens/git/git-diff.ts";
import { describeGitError } from "../../../src/screens/git/git-error.ts";
import { parseGitStatus } from "../../../src/screens/git/git-status.ts";

test("a cut status keeps what is whole and skips the rest", () => {
  const fields = "1 .M N... 100644 100644 100644 aaa bbb";
  expect(parseGitStatus(`${fields} a\0${fields}\0! abaikan\0${fields} b/c`, true)).toMatchObject({
    truncated: true,
    entries: [{ path: "a" }, { path: "b/c" }],
  });
});

test("a status of 100,000 files is read in one pass", () => {
  const record = "2 R. N... 100644 100644 100644 aaa bbb R100 baru é\0lama\0";
  const { entries } = parseGitStatus(record.repeat(100_000));
  expect(entries).toHaveLength(100_000);
  expect(entries.at(-1)).toMatchObject({ path: "baru é", origPath: "lama" });
});

test.each([
  ["@@ -1 +1 @@ fungsi", "hunk"],
  ["+baru", "add"],
  ["-lama", "del"],
  ["+++ b/x", "meta"],
  ["--- a/x", "meta"],
  ["+++i;", "context"],
  ["--- ", "meta"],
  ["---", "context"],
  ["similarity index 90%", "meta"],
  ["Binary files a/x and b/x differ", "meta"],
  ["\\ No newline at end of file", "context"],
  ["", "context"],
])("diff line %j is %s", (text, kind) => {
  expect(parseDiffLines(`${text}\r\n`).lines).toEqual([{ kind, text }]);
});

test.each([
  ["", 0, false],
  [" x\n".repeat(600), 600, false],
  [" x\n".repeat(601), 600, true],
  [`${" x\n".repeat(600)}\n`, 600, true],
  [`${" x\n".repeat(599)} x`, 600, false],
])("the cap on diff lines, case %#", (text, count, truncated) => {
  const diff = parseDiffLines(text);
  expect([diff.lines.length, diff.truncated]).toEqual([count, truncated]);
});

const INVALID = "URL tidak valid. Contoh: https://github.com/pemilik/repo.git";
const SSH =
  "SSH tidak didukung panel ini. Pakai URL HTTPS repositori, atau git di Terminal sistem.";
const HTTPS_ONLY =
  "Hanya clone HTTPS yang didukung panel ini. Untuk yang lain pakailah git di Terminal sistem.";
const NO_NAME = "Nama repositori tidak terbaca dari URL itu.";
const CREDENTIALS =
  "URL berisikan kredensial tidak diterima. Clone publik HTTPS, atau pakai Terminal sistem untuk repo privat.";
test.each([
  [" \n", "Isi URL repositori HTTPS."],
  ["git@host.id:a/b.git", SSH],
  ["ayu@host.id:b", SSH],
  ["SSH://host.id/a", SSH],
  ["https://host.id/a b", "URL mengandung spasi atau karakter kontrol."],
  ["host.id/a", INVALID],
  ["http://host.id/a", HTTPS_ONLY],
  ["ext::sh -c id", "URL mengandung spasi atau karakter kontrol."],
  ["ext::id", HTTPS_ONLY],
  // All of these are https to a URL parser, and something else to git.
  ["https:host.id/a", INVALID],
  ["https:/host.id/a", INVALID],
  ["HTTPS://host.id/a", INVALID],
  ["https://host.id\\@lain.id/a", INVALID],
  ["https://ayu@host.id/a", CREDENTIALS],
  ["https://ayu:kunci@host.id/a", CREDENTIALS],
  ["https://host.id", NO_NAME],
  ["https://host.id/a/%2E%2E", NO_NAME],
  ["https://host.id/a%2Fb.git", NO_NAME],
  ["https://host.id/%FF", NO_NAME],
  ["https://host.id/.git", NO_NAME],
])("clone address %j is refused", (input, message) => {
  expect(checkCloneUrl(input)).toEqual({ ok: false, message });
});

test.each([
  [" https://host.id/a/Repo.GIT\n", "https://host.id/a/Repo.GIT", "Repo"],
  ["https://host.id/a/k%20b/?x=1#y", "https://host.id/a/k%20b/?x=1#y", "k b"],
])("clone address %j is taken", (input, url, name) => {
  expect(checkCloneUrl(input)).toEqual({ ok: true, url, name });
});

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
