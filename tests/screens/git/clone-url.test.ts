import { expect, test } from "vitest";
import { checkCloneUrl } from "../../../src/screens/git/clone-url.ts";

const INVALID = "URL tidak valid. Contoh: https://github.com/pemilik/repo.git";
const SSH = "SSH tidak didukung git terbundel. Pakai URL HTTPS repositori.";
const HTTPS_ONLY = "Hanya clone HTTPS yang didukung panel ini. SSH tidak didukung git terbundel.";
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
