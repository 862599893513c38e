// @test long
import { execFileSync, spawnSync } from "node:child_process";
import { once } from "node:events";
import {
  existsSync,
  mkdirSync,
  readdirSync,
  realpathSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, describe, expect, it } from "vitest";
import { WebSocket } from "ws";
import {
  type DeviceInformation,
  type SessionHistory,
  TRUST_RECORD,
} from "../../src/platform/device-protocol.ts";
import {
  buildHost,
  type Channel,
  type Host,
  isAlive,
  openProject,
  temporaryFolder,
  writing,
} from "./host.ts";

const PAGE = "a".repeat(32);
const data = temporaryFolder();
let project: string;
let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;
let channel: Channel;

beforeAll(async () => {
  built = await buildHost();
  const PATH = `:.:${process.env.PATH}`;
  const environment = {
    SHELL: "/bin/sh",
    PS1: "$ ",
    // As npm sets them for a user who has chosen neither.
    EDITOR: "vi",
    COLOR: "0",
    GIT_CONFIG_GLOBAL: join(data, "gitconfig"),
    GIT_DIR: join(data, "lain.git"),
    GIT_HTTP_LOW_SPEED_TIME: "1",
    PATH,
  };
  const opened = await openProject(PAGE, built.programs, data, { environment });
  ({ host, channel, project } = opened);
});
/** The host takes a page that confirms nothing for five seconds for asleep, as this one is on a busy machine. */
beforeEach(() => {
  if (channel.socket.readyState !== WebSocket.CLOSED) return;
  channel = host.openChannel(PAGE, channel.seen);
});
afterAll(async () => {
  await host.stop();
  built.remove();
});

const start = async (folder = project) =>
  String(await channel.call("terminal.start", { rows: 24, cols: 80, folder }));
const type = (session: string, text: string, by = channel) =>
  by.call("terminal.write", { session, data: Buffer.from(text).toString("base64") });
const exitOf = (session: string, by = channel) =>
  by.until((all) =>
    all.find(({ event, data: about }) => event === "onExit" && about?.sessionId === session),
  );

describe("terminal sessions", () => {
  it("run a shell in the folder, and tell all output before the end", async () => {
    const session = await start();
    await type(session, 'pwd; stty size; echo "<$EDITOR$COLOR>"; seq 1 20000; exit 7\n');
    const exit = await exitOf(session);
    expect(exit.data?.exitCode).toBe(7);
    const output = channel.output(session);
    expect(output).toContain(`${realpathSync(project)}\r\n24 80\r\n<>\r\n`);
    expect(output.slice(-40)).toMatch(/19999\r\n20000\r\n$/);
    const last = channel.messages.findLast(({ data: about }) => about?.sessionId === session);
    expect(last).toBe(exit);
    await expect(type(session, "x")).rejects.toMatchObject({ code: "ERR_TERMINAL_SESSION" });
  });

  it("clear the screen without the lines that have scrolled away", async () => {
    const session = await start();
    await type(session, "clear; exit\n");
    await exitOf(session);
    expect(channel.output(session)).toContain("\x1b[H\x1b[2J");
    expect(channel.output(session)).not.toContain("\x1b[3J");
  });

  it("tell a signal as 128 and its number, and take their children along", async () => {
    const session = await start();
    await type(session, "sleep 1000 & echo pid=$!; nohup sleep 1000 >/dev/null & kill -KILL $$\n");
    expect((await exitOf(session)).data?.exitCode).toBe(137);
    const child = Number(/pid=(\d+)/.exec(channel.output(session))?.[1]);
    await expect.poll(() => isAlive(child)).toBe(false);
  });

  it("keep a long paste for a program that reads it late", async () => {
    const session = await start();
    await type(session, "stty raw -echo; echo si\\ap; sleep 1.5; head -c 300000 | cksum; exit\n");
    await channel.until(() => channel.output(session).includes("siap"));
    const paste = Buffer.from(Array.from({ length: 50_000 }, (_, i) => `${i + 10_000}\n`).join(""));
    for (let start = 0; start < paste.length; start += 50_000) {
      await type(session, paste.toString("latin1", start, start + 50_000));
    }
    await exitOf(session);
    expect(channel.output(session)).toContain(execFileSync("cksum", { input: paste }).toString());
  });

  it.each<[string, object, string]>([
    ["terminal.start", { rows: 24, cols: 80, folder: "/nowhere" }, "ERR_TERMINAL_CWD"],
    ["terminal.write", { session: "sesi-0", data: "" }, "ERR_TERMINAL_SESSION"],
    ["terminal.stop", { session: "sesi-0" }, "ERR_TERMINAL_SESSION"],
  ])("%s %j fails with %s", async (method, parameters, code) => {
    await expect(channel.call(method, parameters)).rejects.toMatchObject({ code });
  });

  it("are four at most, refuse bad input, and are gone once they are stopped", async () => {
    const sessions = [await start(), await start(), await start(), await start()];
    const [first = ""] = sessions;
    await expect(start()).rejects.toMatchObject({ code: "ERR_TERMINAL_LIMIT" });
    const tooMuch = Buffer.alloc(65537).toString("base64");
    for (const input of ["???", tooMuch]) {
      const write = channel.call("terminal.write", { session: first, data: input });
      await expect(write).rejects.toMatchObject({ code: "ERR_TERMINAL_INPUT" });
    }
    await type(first, "trap '' HUP TERM; echo pid=$$\n");
    const pid = await channel.until(() => /pid=(\d+)/.exec(channel.output(first))?.[1]);
    await Promise.all(sessions.map((session) => channel.call("terminal.stop", { session })));
    expect(isAlive(Number(pid))).toBe(false);
  });
});

describe("a lost connection", () => {
  it("is taken up where it broke off, and a request sent twice runs once", async () => {
    const session = await start();
    await type(session, "until [ -e putus ]; do sleep 0.1; done; echo sel\\esai; exit\n");
    channel.socket.terminate();
    await once(channel.socket, "close");
    // Until then the host hears of each message that has arrived, and forgets it.
    const seen = channel.messages.findLast(({ number }) => number)?.number ?? 0;
    writeFileSync(join(project, "putus"), "");
    // The shell ends while nobody listens.
    await expect.poll(() => host.call(PAGE, "lease.take")).toMatchObject({ sessions: [] });

    const again = host.openChannel(PAGE, seen);
    await exitOf(session, again);
    expect(again.output(session)).toContain("selesai");
    const { sessions } = await again.until((all) => all.find((message) => message.sessions));
    expect(sessions).toEqual([]);

    const name = await again.call("terminal.start", { rows: 24, cols: 80, folder: "" });
    const { request } = again.messages.findLast(({ result }) => result === name) ?? {};
    await again.call("terminal.stop", { session: name }, request).catch(() => null);
    await expect(again.call("terminal.stop", { session: name })).resolves.toBeNull();
    again.socket.terminate();
    channel = host.openChannel(PAGE, Number.MAX_SAFE_INTEGER);
  });

  it("makes programs wait for a page that reads slowly, without losing output", async () => {
    const session = await start();
    await type(session, "yes 0123456789 | head -n 300000; echo b\\eres; exit\n");
    channel.confirms = false;
    const slowly = setInterval(() => channel.confirm(), 20);
    await exitOf(session);
    clearInterval(slowly);
    channel.confirms = true;
    const output = channel.output(session);
    expect(output.match(/0123456789\r$/gm)).toHaveLength(300_000);
    expect(output).toContain("beres");
  });
});

describe("a page that is asleep", () => {
  it("doesn't keep programs waiting, and finds the end of their output later", async () => {
    const session = await start();
    const seen = channel.messages.findLast(({ number }) => number)?.number ?? 0;
    await type(session, "yes 0123456789 | head -n 900000; echo ter\\akhir; touch selesai; exit\n");
    channel.confirms = false;
    // The host then ends the connection and lets the program go on.
    await once(channel.socket, "close");
    await expect.poll(() => existsSync(join(project, "selesai"))).toBe(true);
    channel = host.openChannel(PAGE, seen);
    await exitOf(session);
    expect(channel.output(session)).toContain("terakhir");
    expect(channel.output(session).length).toBeLessThan(4 * 1024 * 1024);
  });
});

it("gives the next page its sessions as they went on, and those that ended meanwhile", async () => {
  const take = (page: string) =>
    host.call(page, "lease.take", { force: true }) as Promise<DeviceInformation>;
  const historyOf = async (session: string) => {
    const past = (await channel.call("terminal.history", { session })) as SessionHistory;
    return [Buffer.from(past.output, "base64").toString(), past.exitCode];
  };
  const [going, ended] = [await start(), await start()];
  await type(ended, "read x; echo ha\\bis; exit 3\n");
  await type(going, "x=lama; echo si\\ap\n");
  await channel.until(() => channel.output(going).includes("siap"));

  const nextPage = "c".repeat(32);
  expect((await take(nextPage)).sessions).toEqual([going, ended]);
  channel = host.openChannel(nextPage);
  await type(ended, "\n");
  await exitOf(ended);
  expect(await historyOf(ended)).toEqual([expect.stringContaining("habis"), 3]);
  expect(await historyOf(going)).toEqual([expect.stringContaining("siap"), null]);
  await type(going, "echo $x-baru; exit\n");
  await exitOf(going);
  expect(channel.output(going)).toContain("lama-baru");
  await take(PAGE);
  channel = host.openChannel(PAGE);
});

describe("git", () => {
  const git = (args: string[], trusted: boolean) =>
    channel.call("git", { args, folder: project, trusted }) as Promise<{
      kode: number;
      keluar: string;
      galat: string;
    }>;

  it("speaks English, and asks nothing", async () => {
    expect((await git(["init", "-b", "main"], true)).kode).toBe(0);
    expect((await git(["rev-parse", "--show-prefix"], true)).keluar).toBe("\n");
    expect((await git(["commit", "-m", "x"], true)).kode).not.toBe(0);
    expect((await git(["zzz"], true)).galat).toContain("is not a git command");
    // Why it fails a program says at the end, whatever it has told before.
    const noise = "alias.ramai=!seq 100000 >&2; echo alasan >&2; exit 1";
    expect((await git(["-c", noise, "ramai"], true)).galat).toMatch(/100000\nalasan\n$/);
  });

  it("names files as they are called, and gives up a server that says nothing", async () => {
    writeFileSync(join(project, "kue 🍰.md"), "enak\n");
    await git(["config", "color.diff", "always"], true);
    const difference = ["diff", "--no-index", "--", "/dev/null", "kue 🍰.md"];
    for (const trusted of [true, false]) {
      expect((await git(difference, trusted)).keluar).toMatch(/^\+\+\+ b\/kue 🍰\.md\t$/m);
    }
    const silent = createServer(() => {}).listen(0, "127.0.0.1");
    await once(silent, "listening");
    const { port } = silent.address() as AddressInfo;
    const clone = await git(["clone", "--", `http://127.0.0.1:${port}/a.git`, "salinan"], false);
    expect(clone.galat).toContain("Operation too slow");
    silent.close();
  });

  it("leaves a repository that it looks at to the terminal's git", async () => {
    const [file, index] = [join(project, "dilihat.txt"), join(project, ".git", "index")];
    writeFileSync(file, "a");
    await git(["add", "dilihat.txt"], true);
    // Git would note the file's new time.
    utimesSync(file, 1, 1);
    const { ino } = statSync(index);
    for (const look of ["status", "diff"]) {
      expect((await git([look], true)).kode).toBe(0);
      expect(statSync(index).ino).toBe(ino);
    }
  });

  describe("in an untrusted folder", () => {
    const identity = ["-c", "user.name=a", "-c", "user.email=a@b"];
    const inProject = (...args: string[]) =>
      execFileSync("git", ["-C", project, ...identity, ...args], { stdio: "pipe" }).toString();
    const place = (name: string) => join(project, ".git", name);
    const sprung = () =>
      readdirSync(data).flatMap((name) => (name.startsWith("jebakan-") ? [name.slice(8)] : []));
    const trap = (name: string, then = "cat") => `sh -c 'touch "${data}/jebakan-${name}"; ${then}'`;
    /** Each has the filter of its name: one without a name, and those of other files and of the user. */
    const files = ["", "sisipan", "ruang", "umum", "hilang"].map((filter) => `${filter}.txt`);
    const look = async (trusted: boolean) => {
      await git(["status", "--porcelain=v2", "--branch", "-z"], trusted);
      await git(["status", "--long"], trusted);
      for (const path of [...files, "dalam"]) await git(["diff", "--", path], trusted);
    };

    beforeAll(() => {
      rmSync(place(""), { recursive: true, force: true });
      inProject("init", "-q", "-b", "main");
      const nested = join(project, "dalam");
      execFileSync("git", ["init", "-q", nested]);
      execFileSync("git", ["-C", nested, ...identity, "commit", "-qm", "x", "--allow-empty"]);
      for (const name of files) writeFileSync(join(project, name), name);
      inProject("add", "-A");
      inProject("commit", "-qm", "x");
      const lost = inProject("rev-parse", "HEAD:hilang.txt").trim();
      rmSync(place(`objects/${lost.slice(0, 2)}/${lost.slice(2)}`));
      for (const name of files) writeFileSync(join(project, name), "b\n");

      const set = (file: string, key: string, value: string) =>
        execFileSync("git", ["config", "--file", file, key, value]);
      const settings = {
        "filter..clean": trap("tanpa-nama"),
        "core.fsmonitor": trap("fsmonitor", "false"),
        "core.hooksPath": project,
        "diff.external": trap("diff", "true"),
        "extensions.worktreeConfig": "true",
        "extensions.partialClone": "jauh",
        "remote.jauh.promisor": "true",
        "remote.jauh.url": "::x",
        "alias.remote-": `!touch "${data}/jebakan-protokol"`,
        "umum.program": `touch "${data}/jebakan-umum"`,
        "include.path": "sisipan",
        "user.name": 'Ani "A" \\ B',
        "branch.main.remote": ".",
        "branch.main.merge": "refs/heads/main",
      };
      for (const [key, value] of Object.entries(settings)) set(place("config"), key, value);
      set(place("sisipan"), "filter.sisipan.clean", trap("sisipan"));
      set(place("config.worktree"), "filter.ruang.clean", trap("ruang"));
      set(join(nested, ".git", "config"), "core.fsmonitor", trap("dalam", "false"));
      // A filter of the user's own, which does what the folder's configuration tells it.
      set(join(data, "gitconfig"), "filter.umum.clean", 'sh -c "$(git config umum.program)"; cat');
      const attributes = files.map((name) => `${name} filter=${name.slice(0, -4)}`);
      writeFileSync(join(project, ".gitattributes"), attributes.join("\n"));
      for (const name of ["git", "post-index-change"]) {
        writeFileSync(join(project, name), `#!/bin/sh\ntouch "${data}/jebakan-${name}"\n`, {
          mode: 0o755,
        });
      }
    });

    it("shows what has changed, and runs nothing that the folder brings along", async () => {
      await look(false);
      expect(sprung()).toEqual([]);
      const { keluar } = await git(["status", "--porcelain=v2", "--branch"], false);
      expect(keluar).toMatch(/^# branch.upstream main$[\s\S]* umum.txt$/m);
      expect((await git(["config", "--get", "user.name"], false)).keluar).toBe('Ani "A" \\ B\n');
      expect((await git(["diff", "--", "umum.txt"], false)).keluar).toContain("+b");
      await expect(git(["commit", "-m", "x"], false)).rejects.toThrow("belum dipercaya");
      // The same looks at a trusted folder spring them, and a change the last one, so they were set.
      await look(true);
      await git(["add", "umum.txt"], true);
      expect(sprung()).toHaveLength(9);
    });

    it("follows no way to another one", async () => {
      mkdirSync(place("objects/info"), { recursive: true });
      writeFileSync(place("objects/info/alternates"), `${data}\n`);
      await expect(git(["status"], false)).rejects.toThrow("setelah workspace dipercaya");
      rmSync(place(""), { recursive: true });
      writeFileSync(place(""), "gitdir: dalam/.git\n");
      await expect(git(["status"], false)).rejects.toThrow("setelah workspace dipercaya");
      expect(readdirSync(join(data, "documents")).filter((name) => name !== "proyek")).toEqual([]);
    });
  });
});

it("goes on when the device opens no more files", async () => {
  const allow = (files: number) =>
    execFileSync("prlimit", [`--pid=${host.process.pid}`, `--nofile=${files}:`]);
  const git = () => channel.call("git", { args: ["--version"], folder: project, trusted: true });
  const payload = JSON.stringify({ sql: "SELECT 1 AS a", param: [] });
  const query = () =>
    channel.call("query", { folder: project, connection: "utama", action: "tanya", payload });
  expect(await git()).toMatchObject({ kode: 0 });
  allow(3);
  await expect(git()).rejects.toThrow("terlalu banyak berkas terbuka");
  expect(await query()).toContain('"ok":false');
  allow(1024);
  expect(await git()).toMatchObject({ kode: 0 });
  expect(await query()).toBe('{"ok":true,"hasil":[{"a":1}]}');
});

it("lets the terminal's kwg run nothing of a workspace that is not trusted", async () => {
  const trust = (value: string) =>
    host.call(PAGE, "kv.set", { key: TRUST_RECORD, value, page: PAGE, number: 1 });
  const kwg = (cwd: string) => {
    const { status, stderr } = spawnSync(join(data, "bin", "kwg"), ["db", "status"], { cwd });
    return [status, String(stderr)];
  };
  for (const value of ["false", "fal", ""]) {
    await trust(value);
    expect(kwg(project)).toEqual([1, expect.stringContaining("belum dipercaya")]);
  }
  expect(kwg(data)).toEqual([1, expect.stringContaining("rute.kwg tidak ada")]);
  await trust("true");
  expect(kwg(project)).toEqual([0, ""]);
});

describe("folder watch", () => {
  const changes = (watch: unknown) =>
    channel.messages.filter(
      ({ event, data }) => event === "onFolderChange" && data?.watch === watch,
    );
  const watchNew = async (name: string) => {
    const folder = join(data, "documents", name);
    mkdirSync(folder);
    const watch = await channel.call("watch.start", { folders: [folder, `${folder}/tidak-ada`] });
    return { folder, watch };
  };

  it("tells changes of the named folders, but not temporary files", async () => {
    const { folder, watch } = await watchNew("diawasi");
    const later = await watchNew("diubah-kemudian");
    writeFileSync(join(folder, ".kwg-tmp-x"), "");
    writeFileSync(join(later.folder, "a"), "");
    await channel.until(() => changes(later.watch).length > 0);
    expect(changes(watch)).toEqual([]);
    writeFileSync(join(folder, "a"), "");
    await channel.until(() => changes(watch).length > 0);
    expect(changes(watch)[0]?.data).toEqual({ watch });
    expect(await channel.call("watch.start", { folders: [`${folder}/tidak-ada`] })).toBeNull();
  });

  it("goes on in a folder that was deleted and made anew at once", async () => {
    const { folder } = await watchNew("cabang");
    const make = () => mkdirSync(join(folder, "halaman/dalam"), { recursive: true });
    make();
    const folders = [folder, `${folder}/halaman`, `${folder}/halaman/dalam`];
    const watch = await channel.call("watch.start", { folders });
    rmSync(join(folder, "halaman"), { recursive: true });
    make();
    await channel.until(() => changes(watch).length > 0);
    const others = await watchNew("sesudahnya");
    writeFileSync(join(others.folder, "a"), "");
    await channel.until(() => changes(others.watch).length > 0);
    const count = changes(watch).length;
    writeFileSync(join(folder, "halaman/dalam/a"), "");
    await channel.until(() => changes(watch).length > count);
  });

  it("tells nobody of a text that the page itself has written", async () => {
    const own = await watchNew("sendiri");
    const others = await watchNew("lain");
    const write = (text: string) =>
      host.call(PAGE, "file.write", writing(join(own.folder, "a"), text));
    await write("satu");
    await write("dua");
    writeFileSync(join(others.folder, "a"), "");
    await channel.until(() => changes(others.watch).length > 0);
    expect(changes(own.watch)).toEqual([]);
    writeFileSync(join(own.folder, "a"), "tiga");
    await channel.until(() => changes(own.watch).length > 0);
  });

  it("tells a page that was away once, however much has changed", async () => {
    const { folder, watch } = await watchNew("sibuk");
    writeFileSync(join(folder, "a"), "");
    await channel.until(() => changes(watch).length > 0);
    const seen = channel.messages.findLast(({ number }) => number)?.number;
    channel.socket.terminate();
    await once(channel.socket, "close");
    for (let change = 0; change < 5; change++) {
      await new Promise((resolve) => setTimeout(resolve, 100));
      writeFileSync(join(folder, "a"), String(change));
    }
    await new Promise((resolve) => setTimeout(resolve, 100));
    channel = host.openChannel(PAGE, seen);
    const greeting = await channel.until((all) => all.find(({ sessions }) => sessions));
    await channel.until(() => changes(watch).length > 0);
    // A busy host may notice the last change only when the page is back.
    const waited = channel.messages.slice(0, channel.messages.indexOf(greeting));
    expect(waited.filter(({ event }) => event === "onFolderChange").length).toBeLessThan(2);
  });
});
