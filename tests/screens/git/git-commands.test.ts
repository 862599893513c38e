import { execFile, execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import {
  type GitRunner,
  gitClone,
  gitCommit,
  gitDiff,
  gitIdentity,
  gitInit,
  gitIsRepoRoot,
  gitSetIdentity,
  gitStatus,
} from "../../../src/screens/git/git-commands.ts";
import { GitError } from "../../../src/screens/git/git-error.ts";
import { conflictLabel, groupGitEntries } from "../../../src/screens/git/git-status.ts";
import { gitAdd, gitAddAll, refuseStagedMarks } from "../../../src/screens/git/staging.ts";
import { gitUnfinished } from "../../../src/screens/git/unfinished.ts";

describe("with the real git", () => {
  let folder: string;
  /** As much as the runner keeps of what git prints. */
  let room: number;
  let special: Record<string, string>;
  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), "kawung-git-"));
    room = Number.POSITIVE_INFINITY;
    special = {};
  });
  afterEach(() => rmSync(folder, { recursive: true, force: true }));

  const run: GitRunner = (cwd, args) =>
    new Promise((resolve) => {
      const env = {
        ...special,
        PATH: process.env.PATH,
        HOME: "/nonexistent",
        LC_ALL: "C",
        GIT_CONFIG_NOSYSTEM: "1",
        GIT_TERMINAL_PROMPT: "0",
        GIT_LITERAL_PATHSPECS: "1",
      };
      execFile("git", args, { cwd, env }, (error, keluar, galat) => {
        const kode = error === null ? 0 : Number(error.code);
        resolve({ kode, keluar: keluar.slice(0, room), galat, terpotong: keluar.length > room });
      });
    });
  const write = (path: string, text: string) => writeFileSync(join(folder, path), text);
  const status = () => gitStatus(folder, run);
  const commit = (message: string) => gitCommit(folder, message, run);

  async function initWithFiles(files: Record<string, string>) {
    await gitInit(folder, run);
    await gitSetIdentity(folder, " Ayu Lestari ", "ayu@contoh.id", run);
    for (const [path, text] of Object.entries(files)) write(path, text);
    await gitAddAll(folder, run);
    return commit("awal");
  }

  test("a new repository, from nothing to its first commit", async () => {
    expect(await gitIsRepoRoot(folder, run)).toBe(false);
    await expect(status()).rejects.toThrow("Workspace ini belum repositori Git.");
    await gitInit(folder, run);
    expect(await gitIsRepoRoot(folder, run)).toBe(true);
    expect(await status()).toMatchObject({ branch: "main", unborn: true, upstream: null });
    expect(await gitIdentity(folder, run)).toEqual({ name: "", email: "" });

    write("a.indo", "tulis(1)\n");
    await gitAdd(folder, ["a.indo", "../luar"], run);
    await expect(commit("pertama")).rejects.toThrow(
      "Identitas commit belum diatur. Isi nama dan email di panel ini, lalu commit lagi.",
    );
    await gitSetIdentity(folder, "Ayu", "ayu@contoh.id", run);
    expect(await gitIdentity(folder, run)).toEqual({ name: "Ayu", email: "ayu@contoh.id" });
    expect(await commit("  pertama\n\nrincian ")).toMatch(/^\[main .*\] pertama$/);
    expect(await status()).toMatchObject({ unborn: false, entries: [] });
    await expect(commit("lagi")).rejects.toThrow("Tidak ada perubahan ter-stage");
    write("401.indo", "");
    await expect(commit("lagi")).rejects.toThrow("Tidak ada perubahan ter-stage");

    mkdirSync(join(folder, "sub"));
    expect(await gitIsRepoRoot(join(folder, "sub"), run)).toBe(false);
  });

  test.each([
    ["HEAD", "", "Repositori Git ini rusak"],
    ["refs/heads/main", "", "Repositori Git ini rusak"],
    ["index", "", "Daftar berkas Git (.git/index) rusak"],
    ["config", "[[", "Pengaturan Git rusak"],
  ])("no new repository takes the place of one whose %s is damaged", async (name, text, reason) => {
    await initWithFiles({ a: "1\n" });
    write(`.git/${name}`, text);
    await expect(gitInit(folder, run).then(status)).rejects.toThrow(reason);
  });

  test("a repository that was copied without its empty folders gets them back, but not by a look", async () => {
    await initWithFiles({ a: "1\n" });
    await run(folder, ["checkout", "-q", "-b", "fitur"]);
    await run(folder, ["gc", "-q"]);
    execFileSync("find", [join(folder, ".git"), "-type", "d", "-empty", "-delete"]);
    expect(await gitIsRepoRoot(folder, run)).toBe(false);
    await gitInit(folder, run);
    expect(await status()).toMatchObject({ branch: "fitur", unborn: false, entries: [] });
  });

  test("a repository of another user is not taken for none", async () => {
    await initWithFiles({ a: "1\n" });
    special = { GIT_TEST_ASSUME_DIFFERENT_OWNER: "1" };
    await expect(gitIsRepoRoot(folder, run)).rejects.toThrow("pemilik folder berbeda");
    await expect(gitInit(folder, run)).rejects.toThrow("pemilik folder berbeda");
  });

  test("names arrive as they are, however odd", async () => {
    const names = ["dua  spasi .indo", 'kutip "x".md', "baris\nbaru", "kafé ✓.css", "-", ":(top)x"];
    await initWithFiles(Object.fromEntries(names.map((name) => [name, "lama\n"])));
    for (const name of names) write(name, "baru\n");
    write("tak terlacak é.txt", "");
    const { entries } = await status();
    expect(entries.map(({ path }) => path).sort()).toEqual([...names, "tak terlacak é.txt"].sort());

    await gitAdd(folder, [":(top)x"], run);
    expect(groupGitEntries((await status()).entries).staged).toMatchObject([{ path: ":(top)x" }]);
  });

  test("a rename keeps both names, and the next file stays apart", async () => {
    await initWithFiles({ "lama satu.txt": "isi yang sama\n".repeat(9), "z.txt": "z\n" });
    renameSync(join(folder, "lama satu.txt"), join(folder, "baru é.txt"));
    write("z.txt", "y\n");
    await gitAddAll(folder, run);
    write("z.txt", "x\n");
    const tracked = { untracked: false, conflict: false };
    const renamed = { path: "baru é.txt", index: "R", worktree: ".", origPath: "lama satu.txt" };
    const changed = { path: "z.txt", index: "M", worktree: "M" };
    const { entries } = await status();
    expect(entries).toEqual([
      { ...renamed, ...tracked },
      { ...changed, ...tracked },
    ]);
    const { staged, unstaged, untracked } = groupGitEntries(entries);
    expect([staged.length, unstaged.length, untracked.length]).toEqual([2, 1, 0]);
    for (const [isStaged, line] of [
      [true, "+y"],
      [false, "+x"],
    ] as const) {
      const { lines } = await gitDiff(folder, { path: "z.txt", untracked: false }, isStaged, run);
      expect(lines.at(-1)).toEqual({ kind: "add", text: line });
    }
  });

  test("a conflict is not staged", async () => {
    await initWithFiles({ "a b.txt": "awal\n" });
    await run(folder, ["checkout", "-q", "-b", "lain"]);
    write("a b.txt", "lain\n");
    await gitAddAll(folder, run);
    await commit("lain");
    await run(folder, ["checkout", "-q", "main"]);
    write("a b.txt", "main\n");
    await gitAddAll(folder, run);
    await commit("main");
    await run(folder, ["merge", "lain"]);
    const { entries } = await status();
    expect(entries).toMatchObject([{ path: "a b.txt", index: "U", worktree: "U", conflict: true }]);
    const { staged, unstaged } = groupGitEntries(entries);
    expect([staged, unstaged]).toEqual([[], entries]);
  });

  test.each(["hapus", "ubah"])(
    "a merge brings a file that one side has deleted (there: %s)",
    async (there) => {
      await initWithFiles({ "a.txt": "awal\n", "b.txt": "awal\n" });
      const change = async (how: string) => {
        for (const name of ["a.txt", "b.txt"]) {
          if (how === "hapus") rmSync(join(folder, name));
          else write(name, "baru\n");
        }
        await gitAddAll(folder, run);
        await commit(how);
      };
      await run(folder, ["checkout", "-q", "-b", "lain"]);
      await change(there);
      await run(folder, ["checkout", "-q", "main"]);
      await change(there === "hapus" ? "ubah" : "hapus");
      await run(folder, ["merge", "lain"]);
      const { entries } = await status();
      expect(entries.map(conflictLabel)).toEqual(
        Array(2).fill(expect.stringContaining("dihapus di satu sisi, diubah di sisi lain")),
      );
      // Whoever stages all has chosen none of them.
      await expect(gitAddAll(folder, run)).rejects.toThrow("belum diputuskan: a.txt, b.txt.");
      expect((await status()).entries).toEqual(entries);
      // "+" keeps the file that is there, and deletes the one that is not.
      rmSync(join(folder, "b.txt"));
      await gitAdd(folder, ["a.txt"], run);
      await gitAdd(folder, ["b.txt"], run);
      const { keluar } = await run(folder, ["ls-files", "--stage"]);
      expect(keluar).toMatch(/^\w+ \w+ 0\ta\.txt\n$/);
    },
  );

  test("staging all decides no conflict about a photo, but takes a text that was solved", async () => {
    await initWithFiles({ "a.png": "\0awal", "a.txt": "awal\n" });
    const change = async (text: string) => {
      write("a.png", `\0${text}`);
      write("a.txt", `${text}\n`);
      await gitAddAll(folder, run);
      await commit(text);
    };
    await run(folder, ["checkout", "-q", "-b", "lain"]);
    await change("lain");
    await run(folder, ["checkout", "-q", "main"]);
    await change("sini");
    await run(folder, ["merge", "lain"]);
    write("a.txt", "sini\n");
    await expect(gitAddAll(folder, run)).rejects.toThrow("belum diputuskan: a.png.");
    const { entries } = await status();
    expect(entries.map(conflictLabel)).toEqual([expect.stringContaining("ketuk +")]);
    // It may as well be a text with marks.
    const nameless = { ...entries[0], path: "catatan" };
    expect(conflictLabel(nameless)).toContain("selesaikan di editor bila ada tandanya");
    await gitAdd(folder, ["a.png"], run);
    expect(await commit("gabung")).toMatch(/ gabung$/);
  });

  test.each([
    ["rebase", ["rebase", "lain"]],
    ["merge", ["merge", "lain"]],
    ["cherry-pick", ["cherry-pick", "lain~", "lain"]],
    ["revert", ["revert", "--no-edit", "HEAD~", "HEAD~2"]],
  ])("a %s is unfinished until its last commit is there", async (command, begin) => {
    await initWithFiles({ "a.txt": "awal\n" });
    const commitTexts = async (...texts: string[]) => {
      for (const text of texts) {
        write("a.txt", `${text}\n`);
        await gitAddAll(folder, run);
        await commit(text);
      }
    };
    await run(folder, ["checkout", "-q", "-b", "lain"]);
    await commitTexts("lain", "lain lagi");
    await run(folder, ["checkout", "-q", "main"]);
    await commitTexts("satu", "dua", "tiga");
    expect(await gitUnfinished(folder, run)).toBeNull();
    await run(folder, begin);
    expect(await gitUnfinished(folder, run)).toBe(command);
    write("a.txt", "selesai\n");
    await gitAddAll(folder, run);
    expect(await gitUnfinished(folder, run)).toBe(command);
    await commit("selesai");
    expect((await status()).entries).toEqual([]);
    // Only a merge has no further commit to bring.
    expect(await gitUnfinished(folder, run)).toBe(command === "merge" ? null : command);
    await run(folder, [command, "--abort"]);
    expect(await gitUnfinished(folder, run)).toBeNull();
  });

  test("nothing is staged that still holds the marks of a conflict", async () => {
    const files = {
      "a é.css": "a\n",
      "judul.md": "awal\n",
      "sisa.txt": "a\n",
      "reset.txt": "a\n",
    };
    await initWithFiles(files);
    const commitAll = async (text: string) => {
      for (const path of Object.keys(files)) write(path, `Catatan\n=======\n${text}\n`);
      await gitAddAll(folder, run);
      await commit(text);
    };
    await run(folder, ["checkout", "-q", "-b", "lain"]);
    await commitAll("lain");
    await run(folder, ["checkout", "-q", "main"]);
    await commitAll("main");
    await run(folder, ["merge", "lain"]);
    await run(folder, ["reset", "-q", "reset.txt"]);
    // Solved, with a title that git takes for a mark; and solved by half.
    write("judul.md", "Catatan\n=======\nmain\nBelanja\n=======\nlain\n");
    write("sisa.txt", "Catatan\n=======\nmain\n=======\nlain\n");
    await run(folder, ["add", "judul.md"]);
    write("judul.md", "Catatan\n=======\nmain\nBelanja\n=======\n");
    write("baru.txt", "x\n");

    const unsolved = /tanda konflik Git: a é\.css baris 3\. Pilih satu versi, hapus tandanya/;
    await expect(gitAdd(folder, ["a é.css"], run)).rejects.toThrow(unsolved);
    await expect(gitAddAll(folder, run)).rejects.toThrow("a é.css baris 3, sisa.txt baris 4.");
    const { entries } = await status();
    expect(entries.map(({ path, index, worktree }) => `${index}${worktree} ${path}`)).toEqual([
      "A. baru.txt",
      "M. judul.md",
      "M. reset.txt",
      "UU a é.css",
      "UU sisa.txt",
    ]);
    // Git did not call this one unmerged any more.
    await expect(refuseStagedMarks(folder, run)).rejects.toThrow(": reset.txt baris 3.");
    await run(folder, ["add", "."]);
    await expect(refuseStagedMarks(folder, run)).rejects.toThrow(": a é.css baris 3, reset.txt");
  });

  test("notes that show a conflict can be staged and committed", async () => {
    await initWithFiles({ "a.txt": "a\n" });
    write("catatan.md", "<<<<<<< HEAD\nsini\n=======\nsana\n>>>>>>> lain\n");
    await gitAdd(folder, ["catatan.md"], run);
    await refuseStagedMarks(folder, run);
    expect(await commit("catatan")).toMatch(/ catatan$/);
  });

  test("a committed file that .gitignore names by now is staged like any other", async () => {
    mkdirSync(join(folder, "dist"));
    await initWithFiles({ "dist/a.html": "1\n" });
    write(".gitignore", "dist/\n");
    write("dist/a.html", "2\n");
    await gitAdd(folder, ["dist/a.html"], run);
    expect((await status()).entries).toMatchObject([{ path: "dist/a.html", index: "M" }, {}]);
  });

  test("a repository inside this one is named, and its files are no part of this one", async () => {
    await initWithFiles({ "a.txt": "a\n" });
    for (const [name, isEmpty] of [
      ["kelas é", false],
      ["kosong", true],
    ] as const) {
      mkdirSync(join(folder, name));
      await gitInit(join(folder, name), run);
      write(`${name}/isi.txt`, "isi\n");
      if (isEmpty) continue;
      await run(join(folder, name), ["add", "."]);
      const identity = ["-c", "user.name=Ayu", "-c", "user.email=ayu@contoh.id"];
      await run(join(folder, name), [...identity, "commit", "-m", "isi"]);
    }
    write("b.txt", "b\n");
    // Thousands of new files have the status cut off before it names them.
    room = 30;
    expect((await status()).repositories).toEqual([]);
    await gitAddAll(folder, run);
    room = Number.POSITIVE_INFINITY;
    expect(await status()).toMatchObject({
      entries: [{ path: "b.txt", index: "A" }],
      repositories: ["kelas é", "kosong"],
    });
  });

  test("the distance to the upstream, and a detached HEAD", async () => {
    await initWithFiles({ a: "1\n" });
    await run(folder, ["branch", "hulu"]);
    await run(folder, ["branch", "--set-upstream-to=hulu"]);
    write("a", "2\n");
    await gitAddAll(folder, run);
    await commit("dua");
    expect(await status()).toMatchObject({ branch: "main", upstream: "hulu", ahead: 1, behind: 0 });
    await run(folder, ["checkout", "-q", "--detach"]);
    expect(await status()).toMatchObject({ branch: null, upstream: null, ahead: 0 });
  });

  test("the diff of a new file, of a vanished one and of a binary one", async () => {
    await initWithFiles({ a: "1\n" });
    write("baru.txt", "satu\ndua");
    const diff = await gitDiff(folder, { path: "baru.txt", untracked: true }, false, run);
    expect(diff.lines.slice(-4)).toEqual([
      { kind: "hunk", text: "@@ -0,0 +1,2 @@" },
      { kind: "add", text: "+satu" },
      { kind: "add", text: "+dua" },
      { kind: "context", text: "\\ No newline at end of file" },
    ]);
    expect(diff).toMatchObject({ truncated: false, empty: false });
    // Git ends with code 1 here as well, but without any difference.
    await expect(
      gitDiff(folder, { path: "hilang.txt", untracked: true }, false, run),
    ).rejects.toThrow("hilang.txt");
    expect(await gitDiff(folder, { path: "a", untracked: false }, false, run)).toEqual({
      lines: [],
      truncated: false,
      empty: true,
    });
  });

  test("a clone fails with a text for the user", async () => {
    const clone = gitClone(folder, "https://contoh.invalid/a/b.git", join(folder, "b"), run);
    await expect(clone).rejects.toThrow("Jaringan tidak terjangkau. Periksa koneksi");
  });
});

test.each<[string, (run: GitRunner) => Promise<unknown>, string]>([
  [
    "an unsafe diff",
    (run) => gitDiff("/w", { path: "a/../b", untracked: false }, false, run),
    "Jalur berkas tidak aman: a/../b",
  ],
  [
    "only unsafe paths",
    (run) => gitAdd("/w", ["../a", "/b", "c//d", "e\\f", ""], run),
    "Tidak ada berkas yang bisa di-stage.",
  ],
  ["a blank message", (run) => gitCommit("/w", " \n ", run), "Pesan commit kosong."],
  [
    "a long message",
    (run) => gitCommit("/w", "x".repeat(2001), run),
    "Pesan commit terlalu panjang (batas 2.000 karakter).",
  ],
  [
    "a name like an option",
    (run) => gitSetIdentity("/w", "-x", "a@b.c", run),
    "Nama commit tidak valid.",
  ],
  [
    "a name with a tab",
    (run) => gitSetIdentity("/w", "a\tb", "a@b.c", run),
    "Nama commit tidak valid.",
  ],
  [
    "a long name",
    (run) => gitSetIdentity("/w", "x".repeat(201), "a@b.c", run),
    "Nama commit tidak valid.",
  ],
  [
    "an e-mail without a dot",
    (run) => gitSetIdentity("/w", "a", "a@b", run),
    "Email commit tidak valid.",
  ],
  [
    "an SSH address",
    (run) => gitClone("/w", "git@host:a/b", "/w", run),
    "SSH tidak didukung git terbundel. Pakai URL HTTPS repositori.",
  ],
])("refused before git runs: %s", async (_, call, message) => {
  const neverRun: GitRunner = () => Promise.reject(new Error("git ran"));
  await expect(call(neverRun)).rejects.toThrow(new GitError(message));
});
