import { once } from "node:events";
import { globalAgent } from "node:http";
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from "vitest";
import { buildHost, Host, isAlive, temporaryFolder } from "./host.ts";

const PAGE = "a".repeat(32);
let built: Awaited<ReturnType<typeof buildHost>>;
let keeper: Host;

beforeAll(async () => {
  built = await buildHost();
});
afterAll(() => built.remove());
beforeEach(async () => {
  const environment = { SHELL: "/bin/sh" };
  keeper = await Host.start(built.programs, temporaryFolder(), { environment, hasKeeper: true });
  await keeper.enter();
  await keeper.call(PAGE, "lease.take");
});
afterEach(() => keeper.stop());

/** As the system does it when memory is short. The next host is there when it is another than `before`. */
async function killHost(before?: number): Promise<number> {
  const find = () => keeper.children.find((host) => host !== before);
  await expect.poll(find).toBeDefined();
  const host = Number(find());
  process.kill(host, "SIGKILL");
  return host;
}

it("goes on with the open page where the system has ended its host", async () => {
  await keeper.call(PAGE, "kv.set", { key: "a", value: "satu", page: PAGE, number: 1 });
  const before = keeper.openChannel(PAGE);
  await before.call("terminal.start", { rows: 24, cols: 80, folder: "" });
  const asked = Number(before.messages.findLast(({ request }) => request)?.request);
  const seen = Number(before.messages.findLast(({ number }) => number)?.number);
  const closed = once(before.socket, "close");
  await killHost();
  await closed;
  // A request that takes a connection of the host before fails.
  const { host } = new URL(keeper.origin);
  await expect.poll(() => Object.keys(globalAgent.freeSockets).join()).not.toContain(host);

  // With the same secrets, and without a question to the user.
  expect(await keeper.call(PAGE, "kv.get", { key: "a" })).toBe("satu");
  expect((await keeper.send(`/?kunci=${keeper.secret}`)).status).toBe(200);

  // One more request was on its way, of which nobody knows how far it came.
  const after = keeper.openChannel(PAGE, seen, asked + 1);
  const again = after.call("watch.start", { folders: [] }, asked + 1);
  await expect(again).rejects.toThrow("sempat berhenti");
  expect(await after.call("watch.start", { folders: [] }, asked + 2)).toBeNull();
  expect(after.messages[0]).toMatchObject({ event: "onNewHost" });
  expect(after.messages[0]?.number).toBeGreaterThan(seen);
  expect(after.messages.find(({ sessions }) => sessions)?.sessions).toEqual([]);
});

it.each<[string, () => void]>([
  ["Ctrl-C", () => process.kill(-Number(keeper.process.pid), "SIGINT")],
  ["SIGTERM to the keeper", () => keeper.process.kill("SIGTERM")],
  ["the system's end of the keeper", () => keeper.process.kill("SIGKILL")],
])("%s ends host and sessions", async (_name, end) => {
  const line = keeper.openChannel(PAGE);
  const session = await line.call("terminal.start", { rows: 24, cols: 80, folder: "" });
  const data = Buffer.from("echo pid=$$\n").toString("base64");
  await line.call("terminal.write", { session, data });
  const shell = await line.until(() => /pid=(\d+)/.exec(line.output(String(session)))?.[1]);
  const programs = [...keeper.children, Number(shell)];
  const ended = once(keeper.process, "exit");
  end();
  await ended;
  await expect.poll(() => programs.filter(isAlive)).toEqual([]);
});

it("tries again after a pause when hosts end again and again, until it is told to end", async () => {
  let said = "";
  keeper.process.stderr?.on("data", (bytes) => {
    said += bytes;
  });
  const ended = once(keeper.process, "close");
  const first = await killHost();
  await expect.poll(() => isAlive(first)).toBe(false);
  // The next one answers when it is ready, unless the request took an old connection.
  await expect.poll(() => keeper.call(PAGE, "device.ping").catch(String)).toBeNull();
  const second = await killHost(first);
  // This one has no time to become ready.
  const third = await killHost(second);
  await expect.poll(() => said, { timeout: 10_000 }).toMatch(/^Kawung IDE berhenti berulang kali /);
  const ping = () => keeper.call(PAGE, "device.ping").catch(String);
  await expect.poll(ping, { timeout: 20_000 }).toBeNull();
  const [fourth = 0] = keeper.children;
  expect(fourth).not.toBe(third);
  process.kill(fourth, "SIGKILL");
  // In the next pause.
  await expect.poll(() => keeper.children.find((child) => child !== fourth)).toBeDefined();
  process.kill(-Number(keeper.process.pid), "SIGINT");
  expect((await ended)[0]).toBe(0);
});
