import type { OpenStore, Phone } from "../open-store.ts";

/** A project with a file of each kind, and nothing in its console. */
export async function openConsole(phone: Phone): Promise<OpenStore> {
  const store = await phone.install({
    "a.indo": "A",
    "it's.indo": "",
    "k.kwg": "",
    "rute.kwg": "",
    "toko/rute.kwg": "",
  });
  await Promise.resolve();
  store.clearConsole();
  return store;
}

export async function linesOf(store: OpenStore): Promise<string[]> {
  await Promise.resolve();
  return store.getState().consoleLines.map(({ text }) => text);
}
