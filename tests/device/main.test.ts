// @test long
import { fork, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { buildHost, Host, isAlive, processorTime, temporaryFolder, writing } from "./host.ts";

const PAGE = "a".repeat(32);
const ENDLESS =
  "WITH RECURSIVE n(x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM n) SELECT max(x) FROM n";
let built: Awaited<ReturnType<typeof buildHost>>;

beforeAll(async () => {
  built = await buildHost();
});
afterAll(() => built.remove());

it("starts without the libraries that need a compiler, and says what to do", async () => {
  const preload = fileURLToPath(new URL("../bantuan/tanpa-pustaka.mjs", import.meta.url));
  const greet = async (PATH: string) => {
    const bare = await Host.start(built.programs, temporaryFolder(), {
      preload,
      environment: { PATH },
    });
    await bare.stop();
    return bare.greeting;
  };
  const tools = temporaryFolder();
  expect(await greet(tools)).toMatch(
    /^Terminal belum tersedia: .*Python\.\nBasis data belum tersedia: .*Node\.js/,
  );
  for (const tool of ["c++", "make", "python3"]) writeFileSync(join(tools, tool), "");
  expect(await greet(tools)).toMatch(/^Terminal belum tersedia: periksa sambungan internet/);
  const whole = await Host.start(built.programs, temporaryFolder());
  expect(whole.greeting).not.toContain("belum tersedia");
  await whole.stop();
});

describe("the host's end", () => {
  it.each(["SIGINT", "SIGHUP", "SIGTERM"] as const)(
    "%s ends sessions and all children",
    async (signal) => {
      const own = temporaryFolder();
      const second = await Host.start(built.programs, own, { environment: { SHELL: "/bin/sh" } });
      await second.enter();
      await second.call(PAGE, "lease.take");
      const line = second.openChannel(PAGE);
      const session = String(
        await line.call("terminal.start", { rows: 24, cols: 80, folder: own }),
      );
      const typed = Buffer.from("sleep 1000 & echo pid=$!\n").toString("base64");
      await line.call("terminal.write", { session, data: typed });
      const sleeping = await line.until(() => /pid=(\d+)/.exec(line.output(session))?.[1]);
      const folder = join(own, "documents");
      const payload = JSON.stringify({ sql: "SELECT 1", param: [] });
      await line.call("query", { folder, connection: "a", action: "tanya", payload });
      const { children } = second;
      expect(children.length).toBeGreaterThan(1);
      await second.stop(signal);
      expect(second.process.exitCode).toBe(0);
      expect([Number(sleeping), ...children].filter(isAlive)).toEqual([]);
    },
  );

  it("takes an endless query along, also when the host is killed", async () => {
    const own = temporaryFolder();
    const second = await Host.start(built.programs, own);
    await second.enter();
    await second.call(PAGE, "lease.take");
    const line = second.openChannel(PAGE);
    const folder = join(own, "documents");
    const query = (sql: string) =>
      line.call("query", {
        folder,
        connection: "a",
        action: "tanya",
        payload: JSON.stringify({ sql, param: [] }),
      });
    await query("SELECT 1");
    const { children } = second;
    expect(children).toHaveLength(1);
    const [runner = 0] = children;
    const before = processorTime(runner);
    query(ENDLESS).catch(() => {});
    await expect.poll(() => processorTime(runner)).toBeGreaterThan(before + 10);
    await second.stop("SIGKILL");
    await expect.poll(() => children.some(isAlive)).toBe(false);
  });

  it("ends an endless query whose host was gone before it began", async () => {
    const gone = spawn(process.execPath, ["--version"]);
    await once(gone, "exit");
    const orphan = fork(join(built.programs, "query-process.js"), [String(gone.pid)]);
    const folder = temporaryFolder();
    const payload = JSON.stringify({ sql: ENDLESS, param: [] });
    orphan.send({ folder, connection: "a", action: "tanya", payload });
    expect(await once(orphan, "exit")).toEqual([null, "SIGKILL"]);
  });

  it("leaves the data folder to one host at a time, also after a crash", async () => {
    const own = temporaryFolder();
    const first = await Host.start(built.programs, own);
    await expect(Host.start(built.programs, own)).rejects.toThrow();
    await first.stop("SIGKILL");
    const records = join(own, "records");
    writeFileSync(join(records, ".kwg-tmp-x"), "setengah");
    const starts = Array.from({ length: 5 }, () => Host.start(built.programs, own));
    const hosts = (await Promise.allSettled(starts)).flatMap((start) =>
      start.status === "fulfilled" ? [start.value] : [],
    );
    await Promise.all(hosts.map((host) => host.stop()));
    expect(hosts).toHaveLength(1);
    expect(readdirSync(records)).toEqual(["cadangan"]);
  });

  it("says so when the data folder went away, instead of finding nothing in it", async () => {
    const own = temporaryFolder();
    const host = await Host.start(built.programs, own);
    await host.enter();
    await host.call(PAGE, "lease.take");
    for (const folder of ["documents", "records"]) rmSync(join(own, folder), { recursive: true });
    const path = join(own, "documents", "a");
    for (const [method, parameters] of Object.entries({
      "file.status": { path },
      "file.write": writing(path, ""),
      "kv.get": { key: "a" },
    })) {
      await expect(host.call(PAGE, method, parameters), method).rejects.toThrow("tidak");
    }
    await host.stop();
  });
});
