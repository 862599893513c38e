// @test long
import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { AntreanKueri } from "../../src/engine/basisdata/antrean.ts";
import {
  buildHost,
  type Channel,
  type Host,
  isAlive,
  openProject,
  processorTime,
  temporaryFolder,
} from "./host.ts";

const PAGE = "a".repeat(32);
const ENDLESS =
  "WITH RECURSIVE n(x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM n) SELECT max(x) FROM n";
const data = temporaryFolder();
let project: string;
let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;
let channel: Channel;

beforeAll(async () => {
  built = await buildHost();
  ({ host, channel, project } = await openProject(PAGE, built.programs, data));
});
afterAll(async () => {
  await host.stop();
  built.remove();
});

it("asks the next query when one could not be asked", async () => {
  const environment: Record<string, string> = { BROKEN: "\0" };
  const queries = new AntreanKueri(join(built.programs, "query-process.js"), { env: environment });
  const payload = JSON.stringify({ sql: "SELECT 1 AS a", param: [] });
  const query = { folder: project, connection: "utama", action: "tanya", payload };
  await expect(queries.jalankan(query)).rejects.toThrow();
  delete environment.BROKEN;
  expect(await queries.jalankan(query)).toBe('{"ok":true,"hasil":[{"a":1}]}');
  queries.akhiri();
});

describe("databases", () => {
  const ask = async (
    action: string,
    sql: string,
    param: unknown[] = [],
    connection = "utama",
    uji?: number,
  ) =>
    JSON.parse(
      String(
        await channel.call("query", {
          folder: project,
          connection,
          action,
          payload: JSON.stringify({ sql, param, uji }),
        }),
      ),
    );

  it("keep what a program stores, whole numbers exactly", async () => {
    await ask("jalankan", "CREATE TABLE t (a, b TEXT)");
    const big = "9007199254740993";
    expect(await ask("jalankan", "INSERT INTO t VALUES (?, ?)", [{ bigint: big }, 1])).toEqual({
      ok: true,
      hasil: { perubahan: 1, idTerakhir: 1 },
    });
    expect(await ask("tanya", "SELECT * FROM t")).toEqual({
      ok: true,
      hasil: [{ a: big, b: "1" }],
    });
  });

  it.each([
    ["tanya", "SELECT salah"],
    ["jalankan", "SELECT 1; SELECT 2"],
    ["jalankan", " /* x */ -- y\n ; ATTACH '/tmp/x.sqlite' AS x"],
    ["jalankan", "VACUUM INTO '/tmp/x.sqlite'"],
    ["jalankan", "BEGIN"],
  ])("refuse %s %j with a reason", async (action, sql) => {
    expect(await ask(action, sql)).toMatchObject({ ok: false, galat: expect.any(String) });
  });

  it("are never made outside the project, and read a query with many comments at once", async () => {
    const outside = join(data, "luar.sqlite");
    mkdirSync(join(project, "data"), { recursive: true });
    symlinkSync(outside, join(project, "data", "tautan.sqlite"));
    const refused = await ask("jalankan", "CREATE TABLE t (a)", [], "tautan");
    expect(refused.galat).toContain("keluar dari root proyek");
    expect(existsSync(outside)).toBe(false);
    const commented = `${"/**/".repeat(40)}SELECT 1 AS a`;
    expect(await ask("tanya", commented)).toEqual({ ok: true, hasil: [{ a: 1 }] });
  });

  it("end a query that never ends, and answer the next one", async () => {
    await ask("tanya", "SELECT 1 AS a");
    const [runner = 0] = host.children;
    const before = processorTime(runner);
    const answers = Promise.all([ask("tanya", ENDLESS), ask("tanya", "SELECT 1 AS a")]);
    await expect.poll(() => processorTime(runner)).toBeGreaterThan(before + 20);
    // It would go on like that, and the other tests need the processor.
    process.kill(runner, "SIGSTOP");
    const [first, second] = await answers;
    expect(first.galat).toContain("batas waktu");
    expect(second.hasil).toEqual([{ a: 1 }]);
    expect(isAlive(runner)).toBe(false);
  });

  it("are as before when a change or a migration is called off", async () => {
    const fill = ENDLESS.replace("SELECT max(x)", "SELECT x");
    const isWriting = () => existsSync(join(project, "data", "utama.sqlite-journal"));
    const callOff = async (work: Promise<unknown>, job: string) => {
      await expect.poll(isWriting).toBe(true);
      await channel.call("job.stop", { job });
      return work;
    };
    await ask("jalankan", "CREATE TABLE isi (a)");
    const payload = JSON.stringify({ sql: `INSERT INTO isi ${fill}`, param: [] });
    const query = { folder: project, connection: "utama", action: "jalankan", payload };
    const change = channel.call("query", { ...query, job: "a" });
    expect(await callOff(change, "a")).toContain("dibatalkan");
    expect(await ask("tanya", "SELECT count(*) AS n FROM isi")).toMatchObject({
      hasil: [{ n: 0 }],
    });

    mkdirSync(join(project, "migrasi"), { recursive: true });
    const file = join(project, "migrasi", "0.sql");
    writeFileSync(file, `INSERT INTO isi ${fill};`);
    const migration = channel.call("kwgDb", { folder: project, args: ["db", "migrasi"], job: "b" });
    expect(await callOff(migration, "b")).toMatchObject({ kode: 143, keluar: "" });
    expect(await ask("tanya", "SELECT count(*) AS n FROM isi")).toMatchObject({
      hasil: [{ n: 0 }],
    });
    rmSync(file);
  });

  it("keep nothing of a trial, which sees its own writes", async () => {
    const real = (action: string, sql: string) => ask(action, sql, [], "uji");
    const inTrial = (action: string, sql: string, connection = "uji", uji = 1) =>
      ask(action, sql, [], connection, uji);
    const count = "SELECT count(*) AS n FROM t";
    await real("tanya", "PRAGMA journal_mode = WAL");
    await real("jalankan", "CREATE TABLE t (a)");
    await real("jalankan", "INSERT INTO t VALUES (1), (2)");
    expect(await inTrial("tanya", count)).toEqual({ ok: true, hasil: [{ n: 2 }] });
    const harmless = await inTrial("jalankan", "CREATE TABLE IF NOT EXISTS t (a)");
    expect(harmless).toEqual({ ok: true, hasil: expect.anything() });
    expect(await inTrial("tanya", "DELETE FROM t RETURNING a")).toMatchObject({ ditahan: true });
    expect(await inTrial("tanya", count)).toEqual({ ok: true, hasil: [{ n: 0 }] });
    expect(await real("jalankan", "INSERT INTO t VALUES (3)")).toMatchObject({ ok: true });
    expect(await real("tanya", count)).toEqual({ ok: true, hasil: [{ n: 3 }] });
    expect(await inTrial("tanya", count, "uji", 2)).toEqual({ ok: true, hasil: [{ n: 3 }] });

    expect(await inTrial("jalankan", "CREATE TABLE t (a)", "separuh")).toMatchObject({ ok: true });
    expect(existsSync(join(project, "data", "separuh.sqlite"))).toBe(false);
  });

  it("belong to the project around the folder in which the terminal stands", () => {
    const shop = join(data, "toko");
    mkdirSync(join(shop, "halaman"), { recursive: true });
    writeFileSync(join(shop, "rute.kwg"), "");
    const command = [join(built.programs, "kwg.js"), "db", "buat", "satu"];
    execFileSync(process.execPath, command, { cwd: join(shop, "halaman") });
    expect([readdirSync(join(shop, "migrasi")).length, readdirSync(join(shop, "halaman"))]).toEqual(
      [1, []],
    );
  });

  it("are migrated by kwg db, each migration whole or not at all", async () => {
    const kwg = async (...args: string[]) =>
      (await channel.call("kwgDb", { folder: project, args: ["db", ...args] })) as {
        kode: number;
        keluar: string;
        galat: string;
      };
    mkdirSync(join(project, "migrasi"), { recursive: true });
    writeFileSync(join(project, "migrasi", "1-satu.sql"), "CREATE TABLE satu (a);");
    writeFileSync(join(project, "migrasi", "2-dua.sql"), "CREATE TABLE dua (a); SELECT salah;");
    expect(await kwg("migrasi")).toMatchObject({
      kode: 1,
      galat: expect.stringContaining("2-dua"),
    });
    expect((await kwg("status")).keluar).toMatch(/✓ diterapkan 1-satu.*menunggu {3}2-dua/s);
    expect(await ask("tanya", "SELECT name FROM sqlite_master WHERE name = 'dua'")).toMatchObject({
      hasil: [],
    });
    expect((await kwg("zzz")).kode).toBe(2);

    const outside = join(data, "luar.sqlite");
    writeFileSync(
      join(project, "migrasi", "2-dua.sql"),
      `SELECT ';'; COMMIT; /* ; */ attach '${outside}' AS l; CREATE TABLE l.t (a); BEGIN`,
    );
    expect((await kwg("migrasi")).galat).toContain("2-dua.sql: ATTACH");
    expect(existsSync(outside)).toBe(false);
    writeFileSync(
      join(project, "migrasi", "2-dua.sql"),
      "CREATE TABLE dua (a); COMMIT; SELECT salah;",
    );
    expect((await kwg("migrasi")).galat).toContain("2-dua.sql: hapus BEGIN, COMMIT");
    expect(await ask("tanya", "SELECT * FROM dua")).toMatchObject({ ok: false });
    writeFileSync(
      join(project, "migrasi", "2-dua.sql"),
      "CREATE TABLE trigger (a); END; SELECT salah;",
    );
    expect((await kwg("migrasi")).galat).toContain("2-dua.sql: hapus BEGIN, COMMIT");
    writeFileSync(
      join(project, "migrasi", "2-dua.sql"),
      `CREATE TABLE dua (a); SAVEPOINT s; DROP TABLE dua; ROLLBACK TO s; RELEASE s;
       CREATE TRIGGER t AFTER INSERT ON dua BEGIN DELETE FROM dua WHERE a = 1; END;`,
    );
    expect((await kwg("migrasi")).keluar).toContain("✓ 2-dua.sql");
    const hostile = join(project, "migrasi", "3\x1b[2J.sql");
    writeFileSync(hostile, "");
    expect((await kwg("status")).galat).toContain("karakter kontrol: 3?[2J.sql");
    rmSync(hostile);
  });
});
