// @test alone long
/** Phones end the device host, and its keeper starts it again: then an answer is lost, but not what was done. */
import { beforeAll, expect, it, vi } from "vitest";
import { temporaryFolder } from "../../../device/host.ts";
import { KillableDevice } from "../../../platform/killable-device.ts";
import { enterPage } from "../../../platform/page-globals.ts";

const device = new KillableDevice(temporaryFolder());
let store: typeof import("../../../../src/workspace/store.ts");
/** The next request of this kind is carried out without an answer. */
let lost: RegExp | null = null;

beforeAll(async () => {
  await device.start();
  await enterPage(device);
  vi.stubGlobal("fetch", async (address: string, { body }: { body: string }) => {
    const method = address.replace(/^.*\/device\//, "");
    const answer = device.answer(method, await new Response(body).text());
    const isLost = lost?.test(method);
    if (isLost) lost = null;
    if (answer === null || isLost) throw new TypeError("Failed to fetch");
    return new Response(Buffer.from(answer.bytes), { status: answer.status });
  });
  store = await import("../../../../src/workspace/store.ts");
  await store.initWorkspace();
  await store.createFile("a.md");
});

it.each<[string, RegExp, () => Promise<unknown>]>([
  ["a new file", /^upload/, () => store.createFile("baru.md")],
  ["a new folder", /^file\.makeFolder/, () => store.createFolder("folder")],
  ["a copy", /^file\.copy/, () => store.duplicatePath("a.md")],
  ["a new name", /^file\.move/, () => store.renamePath("baru.md", "lama.md")],
  ["an imported project", /^file\.move/, () => store.importProjectFiles("proyek", { "x.md": "" })],
  ["a folder's deletion", /^file\.deleteAll/, () => store.deletePath("proyek")],
  ["a file's deletion", /^file\.delete/, () => store.deletePath("lama.md")],
])("%s is told as done", async (_what, request, change) => {
  lost = request;
  expect(await change()).toMatchObject({ ok: true });
  expect(lost).toBeNull();
});

it("a command's output is written once", async () => {
  lost = /^upload/;
  expect(await store.runCommand("echo satu >> a.md")).toBe(0);
  expect([lost, store.getText("a.md")]).toEqual([null, "satu\n"]);
});
