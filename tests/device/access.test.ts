// @test long
import { execFileSync, spawnSync } from "node:child_process";
import { once } from "node:events";
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { request } from "node:http";
import { connect } from "node:net";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterAll, beforeAll, describe, expect, it, vi } from "vitest";
import { WebSocket } from "ws";
import { fileMethods } from "../../device/files.ts";
import { PrivateFolder } from "../../device/private-folder.ts";
import { signOfText } from "../../src/platform/file-base.ts";
import { buildHost, Host, temporaryFolder, uploadTo, writing } from "./host.ts";

const PAGE = "a".repeat(32);
const OTHER_PAGE = "b".repeat(32);
const data = temporaryFolder();
const documents = join(data, "documents");
/** What is written here goes wrong on the device, see `faults.mjs`. */
const faults = join(data, "faults.json");
let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;

beforeAll(async () => {
  built = await buildHost();
  const app = join(built.programs, "..", "app");
  mkdirSync(app, { recursive: true });
  writeFileSync(join(app, "index.html"), "<title>IDE</title>");
  const preload = fileURLToPath(new URL("faults.mjs", import.meta.url));
  host = await Host.start(built.programs, data, { preload, environment: { FAULTS: faults } });
  await host.enter();
  await host.call(PAGE, "lease.take");
});
afterAll(async () => {
  await host.stop();
  built.remove();
});

/** A connection that says nothing by itself, and that only the host closes. */
const knock = (origin = host.origin) => {
  const { hostname, port } = new URL(origin);
  const socket = connect({ host: hostname, port: Number(port), allowHalfOpen: true });
  // A busy host may cut a stranger off.
  return socket.on("error", () => {});
};
const ping = (headers: Record<string, string>, method = "POST") =>
  host.send("/device/device.ping", { method, headers, body: method === "POST" ? "{}" : undefined });

describe("who is let in", () => {
  it("answers the page that came by the printed address", async () => {
    expect((await ping(host.headers(PAGE))).text).toBe('{"result":null}');
    const app = await host.send("/console", { headers: { Cookie: host.cookie } });
    expect(app.text).toBe("<title>IDE</title>");
    expect((await host.send("/console")).status).toBe(403);
    expect(app.headers["content-security-policy"]).toMatch(/^frame-src http:\/\/127[.\d]+:\d+$/);
  });

  const without = (name: string): Record<string, string> => {
    const { [name]: _, ...rest } = host.headers(PAGE);
    return rest;
  };
  it.each<[string, () => Record<string, string>]>([
    ["a foreign page", () => ({ ...host.headers(PAGE), Origin: "http://example.org" })],
    ["a sandboxed frame", () => ({ ...host.headers(PAGE), Origin: "null" })],
    ["a page of another port", () => ({ ...host.headers(PAGE), Origin: `${host.origin}1` })],
    ["no origin", () => without("Origin")],
    ["a domain that points here", () => ({ ...host.headers(PAGE), Host: "example.org:80" })],
    ["localhost by name", () => ({ ...host.headers(PAGE), Host: "localhost" })],
    ["no cookie", () => without("Cookie")],
    ["a wrong cookie", () => ({ ...host.headers(PAGE), Cookie: `${host.cookie}x` })],
    ["a stolen cookie without the key", () => without("X-Kawung-Key")],
    ["a wrong key", () => ({ ...host.headers(PAGE), "X-Kawung-Key": "x" })],
  ])("refuses %s", async (_name, headers) => {
    expect((await ping(headers())).status).toBe(403);
  });

  it("refuses to act on a request that a link or an image could make", async () => {
    expect((await ping(host.headers(PAGE), "GET")).status).toBe(403);
  });

  it("lets every browser in that has the printed address", async () => {
    const refused = await host.send("/?kunci=salah", { headers: { Accept: "text/html,*/*" } });
    expect(refused.status).toBe(403);
    expect(refused.text).toContain("Buka alamat baru");
    const again = await host.send(`/?kunci=${host.secret}`);
    expect(again.status).toBe(200);
    // A cookie without an age is gone when the phone ends the browser, and its tab is locked out.
    expect(again.headers["set-cookie"]?.[0]).toMatch(/; Max-Age=\d{7,};/);
    // Without its rank another server at this address could push it out with cookies of its own.
    expect(again.headers["set-cookie"]?.[0]).toMatch(/; Priority=High$/);
  });

  it("tells whoever starts it again where it waits", () => {
    const again = spawnSync(process.execPath, [join(built.programs, "main.js")], {
      env: { ...process.env, KAWUNG_DATA: data },
      encoding: "utf8",
    });
    expect(again).toMatchObject({ status: 0, stderr: "" });
    expect(again.stdout).toContain(`\n  ${host.origin}/?kunci=${host.secret}\n`);
  });

  it("names a data folder that cannot be used", () => {
    const folder = join(temporaryFolder(), "data");
    symlinkSync("tidak-ada/di-sini", folder);
    const { status, stderr } = spawnSync(process.execPath, [join(built.programs, "main.js")], {
      env: { ...process.env, KAWUNG_DATA: folder },
      encoding: "utf8",
    });
    expect(status).toBe(1);
    expect(stderr).toBe(
      `Folder data ${folder} tidak dapat dipakai: tidak ditemukan. Pilih folder lain dengan KAWUNG_DATA.\n`,
    );
  });

  it("waits at another address after each start, where nobody can have left a trap", async () => {
    const own = temporaryFolder();
    // A port that the user names is no help to guess the address.
    const environment = { KAWUNG_PORT: new URL(host.origin).port };
    const addresses = new Set([new URL(host.origin).hostname]);
    const cookies = new Set<string | undefined>();
    for (let start = 0; start < 2; start++) {
      const other = await Host.start(built.programs, own, { environment });
      await other.enter();
      addresses.add(new URL(other.origin).hostname);
      cookies.add(other.cookie.split("=")[0]);
      await other.stop();
    }
    expect(addresses.size).toBe(3);
    expect([...addresses].join()).toMatch(/^127\.[\d.]+,127\.[\d.]+,127\.[\d.]+$/);
    // The new cookie takes the place of the old one, or they would pile up.
    expect(cookies.size).toBe(1);
  });

  it("tells each load of the page which background it had last", async () => {
    const load = async () => {
      const { headers } = await host.send("/", { headers: { Cookie: host.cookie } });
      const [login, ...others] = headers["set-cookie"] ?? [];
      // Each load lets the browser in for longer.
      expect(login).toContain(`${host.cookie}; `);
      return others;
    };
    expect(await load()).toEqual([]);
    const change = { key: "kawung-ide.background", page: PAGE, number: 1 };
    await host.call(PAGE, "kv.set", { ...change, value: "#EDF1F5" });
    expect(await load()).toEqual([
      "kawung-background=%23EDF1F5; Path=/; Max-Age=60; SameSite=Strict",
    ]);
    await host.call(PAGE, "kv.set", { ...change, value: "x; Path=/a" });
    expect(await load()).toEqual([]);
  });

  it("keeps an older change that comes late when the newer one has failed, and only then", async () => {
    const set = (number: number, value: string) =>
      host.call(PAGE, "kv.set", { key: "urut", page: PAGE, number, value });
    const obstacle = join(data, "records", "urut.txt");
    mkdirSync(obstacle);
    await expect(set(3, "tiga")).rejects.toThrow();
    rmdirSync(obstacle);
    for (const number of [2, 1]) await set(number, `${number}`);
    expect(await host.call(PAGE, "kv.get", { key: "urut" })).toBe("2");
  });

  it("adds to a record that is there, unless the whole of it was written later", async () => {
    const record = { key: "tumbuh", page: PAGE };
    const append = (number: number, value: string) =>
      host.call(PAGE, "kv.append", { ...record, number, value });
    const get = (key: string) => host.call(PAGE, "kv.get", { key });
    await expect(append(1, "a")).rejects.toThrow();
    await host.call(PAGE, "kv.set", { ...record, number: 3, value: "awal" });
    await append(2, "b");
    await append(5, "c");
    await append(4, "d");
    expect(await get("tumbuh")).toBe("awalcd");
    await host.call(PAGE, "kv.setAside", { ...record, number: 6, as: "tumbuh.lama" });
    expect([await get("tumbuh"), await get("tumbuh.lama")]).toEqual([null, "awalcd"]);
  });

  it("opens no channel without cookie, key and origin", async () => {
    const address = `${host.origin.replace("http", "ws")}/device/channel?page=${PAGE}`;
    const key = `kawung.${host.key}`;
    const headers = { Cookie: host.cookie };
    const attempts = [
      new WebSocket(address, key, { origin: host.origin }),
      new WebSocket(address, key, { headers }),
      new WebSocket(address, key, { headers, origin: "http://example.org" }),
      new WebSocket(address, "kawung.x", { headers, origin: host.origin }),
      new WebSocket(address, { headers, origin: host.origin }),
    ];
    for (const socket of attempts) {
      const [error] = await once(socket, "error");
      expect(String(error)).toContain("403");
    }
  });
});

describe("paths", () => {
  beforeAll(() => {
    mkdirSync(join(documents, "proyek"), { recursive: true });
    writeFileSync(join(data, "rahasia.txt"), "rahasia");
    symlinkSync(data, join(documents, "proyek", "keluar"));
    symlinkSync(join(data, "rahasia.txt"), join(documents, "proyek", "tautan.txt"));
    symlinkSync(join(data, "baru"), join(documents, "proyek", "menggantung"));
  });

  it.each([
    "/etc/passwd",
    "proyek/../../rahasia.txt",
    "proyek/./x",
    "proyek//x",
    "proyek/x\0.txt",
    "../documents-lain/x",
    "proyek/keluar/rahasia.txt",
    "proyek/menggantung/x",
  ])("refuses to read, write, move or delete %j", async (path) => {
    const place = path.startsWith("/") ? path : `${documents}/${path}`;
    const source = `${documents}/proyek`;
    const attempts: [string, object][] = [
      ["file.bytes", { path: place, limit: 99 }],
      ["file.write", writing(place, "x")],
      ["file.delete", { path: place }],
      ["file.makeFolder", { path: `${place}/baru` }],
      ["file.move", { from: source, to: place }],
      ["file.fillFolder", { path: place, folders: [], names: ["a"], texts: ["a"] }],
    ];
    for (const [method, parameters] of attempts) {
      await expect(host.call(PAGE, method, parameters), method).rejects.toThrow();
    }
    expect(readFileSync(join(data, "rahasia.txt"), "utf8")).toBe("rahasia");
  });

  it("reads no linked file outside, and replaces the link instead of the file", async () => {
    const path = `${documents}/proyek/tautan.txt`;
    await expect(host.call(PAGE, "file.bytes", { path, limit: 99 })).rejects.toThrow(
      "di luar folder",
    );
    await host.call(PAGE, "file.write", writing(path, "milik proyek"));
    expect(readFileSync(path, "utf8")).toBe("milik proyek");
    expect(readFileSync(join(data, "rahasia.txt"), "utf8")).toBe("rahasia");
  });

  it("keeps the mode of a file that an upload replaces", async () => {
    const path = `${documents}/proyek/skrip.sh`;
    writeFileSync(path, "lama");
    chmodSync(path, 0o750);
    const sent = { method: "POST", headers: host.headers(PAGE), body: "baru" };
    await host.send(uploadTo(path), sent);
    expect(readFileSync(path, "utf8")).toBe("baru");
    expect(statSync(path).mode & 0o777).toBe(0o750);
  });

  it("lets a text follow the one before without its answer, but neither an older one nor over others", async () => {
    const path = `${documents}/proyek/akhir.txt`;
    writeFileSync(path, "awal");
    const base = ["awal", "satu", "dua", "tiga"].map((text) => signOfText(text));
    const upload = async (number: number, body: string) => {
      const terms = new URLSearchParams({ path, page: PAGE, number: `${number}` });
      for (const sign of base.slice(0, number)) terms.append("base", sign);
      const sent = { method: "POST", headers: host.headers(PAGE), body };
      const { status } = await host.send(`/device/upload?${terms}`, sent);
      return [status, readFileSync(path, "utf8")];
    };
    expect(await upload(1, "satu")).toEqual([200, "satu"]);
    expect(await upload(3, "tiga")).toEqual([200, "tiga"]);
    expect(await upload(2, "dua")).toEqual([400, "tiga"]);
    writeFileSync(path, "dari terminal");
    expect(await upload(4, "empat")).toEqual([400, "dari terminal"]);
  });

  it("reads no pipe, since everybody would wait for whoever writes into it", async () => {
    const path = `${documents}/proyek/pipa`;
    execFileSync("mkfifo", [path]);
    const to = `${documents}/proyek/salinan`;
    for (const [method, parameters] of Object.entries({
      "file.bytes": { path, limit: 99 },
      "file.copy": { from: path, to },
      download: { path },
    })) {
      await expect(host.call(PAGE, method, parameters), method).rejects.toThrow("bukan berkas");
    }
    const texts = { path: `${documents}/proyek`, names: ["pipa"] };
    expect(await host.call(PAGE, "file.texts", texts)).toEqual([
      { error: expect.stringContaining("bukan berkas") },
    ]);
  });

  it("deletes also folders that are read-only", async () => {
    const own = temporaryFolder();
    const methods = fileMethods(new PrivateFolder(own));
    const path = join(own, "paket");
    mkdirSync(join(path, "dalam"), { recursive: true });
    writeFileSync(join(path, "dalam", "a"), "");
    execFileSync("chmod", ["-R", "a-w", path]);
    // Nothing is read-only to the superuser.
    const isSuperuser = process.geteuid?.() === 0;
    if (isSuperuser) execFileSync("chown", ["-R", "65534", own]);
    if (isSuperuser) process.seteuid?.(65534);
    try {
      methods["file.delete"]({ path });
    } finally {
      if (isSuperuser) process.seteuid?.(0);
    }
    await vi.waitFor(() => expect(readdirSync(own)).toEqual([]), 30_000);
  });

  it("deletes also folders deeper than a path can name", async () => {
    const own = temporaryFolder();
    const methods = fileMethods(new PrivateFolder(own));
    const long = Array(15).fill("d".repeat(200)).join("/");
    for (const name of ["a", "b"]) mkdirSync(join(own, name, long), { recursive: true });
    renameSync(join(own, "b"), join(own, "a", long, "b"));
    methods["file.delete"]({ path: join(own, "a") });
    await vi.waitFor(() => expect(readdirSync(own)).toEqual([]), 30_000);
  });

  it("are named as the user knows them when a write fails", async () => {
    mkdirSync(join(documents, "folder"));
    writeFileSync(join(documents, "berkas"), "");
    const write = (name: string) =>
      host.call(PAGE, "file.write", writing(`${documents}/${name}`, ""));
    await expect(write("folder")).rejects.toThrow(/^folder: adalah folder\.$/);
    await expect(write("berkas/x")).rejects.toThrow(/^berkas: bukan folder\.$/);
  });

  it("never deletes the private folder itself, nor fills a folder beside it", async () => {
    await expect(host.call(PAGE, "file.delete", { path: documents })).rejects.toThrow();
    for (const name of ["../../rahasia.txt", "..", "keluar/baru.txt", "keluar/baru/x"]) {
      const parameters = { path: `${documents}/proyek`, folders: [], names: [name], texts: ["x"] };
      const filled = host.call(PAGE, "file.fillFolder", parameters);
      await expect(filled, name).rejects.toThrow();
    }
    expect(existsSync(join(data, "baru.txt")) || existsSync(join(data, "baru"))).toBe(false);
  });

  it.each([
    "/../device/main.js",
    "/..%2fdevice%2fmain.js",
    "/%2e%2e/device/main.js",
    "/a/..%5c..%5cdevice/main.js",
    "//etc/passwd",
  ])("serves nothing but the app for %s", async (path) => {
    const { text } = await host.send(path, { headers: { Cookie: host.cookie } });
    expect(text).toMatch(/^(<title>IDE|$)/);
  });

  it.each(["../x", "a/b", "", ".", "x".repeat(300)])("keeps no record named %j", async (key) => {
    await expect(host.call(PAGE, "kv.set", { key, value: "x" })).rejects.toThrow("tidak sah");
  });
});

describe("too much", () => {
  it("refuses a body over the limit and a frame over the limit, and goes on", async () => {
    const body = Buffer.alloc(33 * 1024 * 1024, "x");
    const refused = await host
      .send("/device/kv.set", { method: "POST", headers: host.headers(PAGE), body })
      .catch(() => null);
    expect(refused === null || refused.text.includes("32 MB")).toBe(true);

    const channel = host.openChannel(PAGE);
    await once(channel.socket, "open");
    channel.socket.send("x".repeat(9 * 1024 * 1024));
    const [code] = await once(channel.socket, "close");
    expect([1006, 1009]).toContain(code);
    expect((await ping(host.headers(PAGE))).status).toBe(200);
  });

  it("keeps no file open for a browser that breaks off", async () => {
    writeFileSync(join(built.programs, "..", "app", "besar.js"), Buffer.alloc(8 * 1024 * 1024));
    const open = () => readdirSync(`/proc/${host.process.pid}/fd`).length;
    const before = open();
    for (let i = 0; i < 20; i++) {
      const headers = { Cookie: host.cookie };
      const download = request(`${host.origin}/besar.js`, { headers, agent: false }).end();
      const [response] = await once(download, "response");
      await once(response, "readable");
      download.destroy();
    }
    await expect.poll(open).toBeLessThan(before + 5);
  });

  it("lets no stranger take its files, nor keep a connection that leads nowhere", async () => {
    const open = () => readdirSync(`/proc/${host.process.pid}/fd`).length;
    const before = open();
    const idle = Array.from({ length: 300 }, () => knock());
    await Promise.all(idle.map((socket) => once(socket, "connect")));
    expect((await ping(host.headers(PAGE))).status).toBe(200);
    await expect.poll(open).toBeLessThan(before + 100);
    for (const socket of idle) socket.destroy();

    // This one never ends its side.
    const refused = knock();
    refused.write("GET /device/channel HTTP/1.1\r\nHost: x\r\n");
    refused.write("Connection: Upgrade\r\nUpgrade: websocket\r\n\r\n");
    refused.resume();
    await once(refused, "end");
    await expect.poll(open).toBeLessThan(before + 5);
    refused.destroy();
  });

  it("reads no endless body, on the port of frames neither", async () => {
    const { headers } = await host.send("/", { headers: { Cookie: host.cookie } });
    const frames = String(headers["content-security-policy"]).replace("frame-src ", "");
    for (const origin of [host.origin, frames]) {
      const socket = knock(origin);
      socket.resume();
      const closed = new Promise((resolve) => socket.on("close", resolve));
      socket.write("POST / HTTP/1.1\r\nHost: x\r\nTransfer-Encoding: chunked\r\n\r\n");
      const body = setInterval(() => socket.write("1\r\nx\r\n"), 10);
      await closed;
      clearInterval(body);
    }
  });

  it("survives a hundred thousand requests of a stranger while the page works", async () => {
    const total = 100_000;
    const connections = 20;
    const one = `POST /device/device.ping HTTP/1.1\r\nHost: ${new URL(host.origin).host}\r\nContent-Length: 0\r\n\r\n`;
    let refusals = 0;
    const flood = Array.from({ length: connections }, async () => {
      const socket = knock();
      socket.on("data", (bytes) => {
        refusals += bytes.toString("latin1").split("HTTP/1.1 403").length - 1;
      });
      socket.end(one.repeat(total / connections));
      await new Promise((resolve) => socket.on("close", resolve));
    });
    const isFirst = await Promise.race([
      ping(host.headers(PAGE)).then(({ status }) => status === 200),
      Promise.all(flood).then(() => false),
    ]);
    expect(isFirst).toBe(true);
    await Promise.all(flood);
    expect(refusals).toBeGreaterThan(total / 2);
    expect((await ping(host.headers(PAGE))).status).toBe(200);
  }, 60_000);
});

describe("one page at a time", () => {
  it("serves a second page only after it took over, and then no longer the first", async () => {
    const first = host.openChannel(PAGE);
    await once(first.socket, "open");
    expect(await host.call(OTHER_PAGE, "lease.take")).toBeNull();
    await expect(host.call(OTHER_PAGE, "kv.get", { key: "a" })).rejects.toThrow("halaman lain");

    const closed = once(first.socket, "close");
    expect(await host.call(OTHER_PAGE, "lease.take", { force: true })).toHaveProperty("documents");
    expect((await closed)[0]).toBe(4001);
    // Its user's last words were still in the editor.
    expect(first.messages.map(({ event }) => event)).toContain("onTakeover");
    const write = writing(`${documents}/a`, "a");
    await expect(host.call(PAGE, "file.write", write)).rejects.toThrow("berhenti menyimpan");
    await host.call(OTHER_PAGE, "file.write", write);

    const left = host.openChannel(OTHER_PAGE);
    await once(left.socket, "open");
    left.socket.terminate();
    await expect.poll(() => host.call(PAGE, "lease.take")).toHaveProperty("documents");
  });

  it("lets the next page begin when what has arrived of the one before is written", async () => {
    await host.call(PAGE, "lease.take", { force: true });
    const path = `${documents}/diketik`;
    writeFileSync(faults, '{"call": "fsync"}');
    const upload = host.send(uploadTo(path), {
      method: "POST",
      headers: host.headers(PAGE),
      body: "kata terakhir",
    });
    await expect.poll(() => readdirSync(documents).join()).toContain(".kwg-tmp-");
    const next = host.call(OTHER_PAGE, "lease.take", { force: true });
    expect((await ping(host.headers(PAGE))).status).toBe(200);
    rmSync(faults);
    expect((await upload).status).toBe(200);
    expect(await next).toHaveProperty("documents");
    expect(readFileSync(path, "utf8")).toBe("kata terakhir");
  });

  it("takes no more orders from a page that lost its place, nor the rest of its upload", async () => {
    await host.call(OTHER_PAGE, "lease.take", { force: true });
    const before = host.openChannel(OTHER_PAGE);
    await before.call("watch.start", { folders: [] });
    // The page doesn't read, so it does not learn that its connection is to be closed.
    before.socket.pause();
    const [project, other] = ["proyek", "proyek-lain"].map((name) => join(documents, name));
    for (const folder of [project, other]) {
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, "rute.kwg"), "");
    }
    const path = `${documents}/unggahan`;
    const upload = request(`${host.origin}${uploadTo(path)}`, {
      method: "POST",
      headers: host.headers(OTHER_PAGE),
    });
    upload.write("setengah");
    await expect.poll(() => readdirSync(documents).join()).toContain(".kwg-tmp-");

    await host.call(PAGE, "lease.take", { force: true });
    const order = (folder: string) => ({ folder, args: ["db", "buat", "x"] });
    const late = { request: 1e6, method: "kwgDb", parameters: order(project) };
    before.socket.send(JSON.stringify(late));
    upload.end("!");
    const [answer] = await once(upload, "response");
    expect(answer.statusCode).toBe(400);
    // The same order of the page that has the place, which is given later, is carried out meanwhile.
    await host.openChannel(PAGE).call("kwgDb", order(other));
    const made = [path, join(project, "migrasi"), join(other, "migrasi")];
    expect(made.filter((place) => existsSync(place))).toEqual([join(other, "migrasi")]);
    before.socket.terminate();
  });
});
