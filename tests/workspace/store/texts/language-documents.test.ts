import { expect, it, vi } from "vitest";
import { Phone } from "../open-store.ts";

const phone = new Phone();

it("says nothing about problems before the first check, and then also that there are none", async () => {
  const store = await phone.install({ "a.indo": "tetap a = 1;\n" });
  const problems = () => store.getState().diagnostics.get("a.indo");
  await store.openFile("a.indo");
  expect(problems()).toBeUndefined();
  await store.lspSymbols("a.indo");
  await vi.waitFor(() => expect(problems()).toEqual([]), 30_000);
});

it("checks only Kawung's files, whatever they were called before", async () => {
  const store = await phone.install({ "a.indo": "tetap a = ;\n" });
  const files = () => [...store.getState().diagnostics].map(([path, { length }]) => [path, length]);
  await store.openFile("a.indo");
  await store.lspSymbols("a.indo");
  await vi.waitFor(() => expect(files()).toEqual([["a.indo", 1]]), 30_000);
  await store.renamePath("a.indo", "a.txt");
  expect(files()).toEqual([]);
  await store.renamePath("a.txt", "b.indo");
  await store.lspSymbols("b.indo");
  await vi.waitFor(() => expect(files()).toEqual([["b.indo", 1]]), 30_000);
});

it("tells of a conflict's marks in every file that is open, until they are gone", async () => {
  const marks = "<<<<<<< HEAD\na {}\n=======\nb {}\n>>>>>>> lain\n";
  const store = await phone.install({ "gaya.css": marks, "baca.md": "Judul\n=======\n" });
  const problems = () =>
    [...store.getState().diagnostics].map(([path, list]) => [path, list.map((one) => one.message)]);
  const found = [["gaya.css", ["Tanda konflik Git: pilih satu versi, hapus tandanya"]]];
  await store.openFile("gaya.css");
  await store.openFile("baca.md");
  expect(problems()).toEqual(found);
  await store.setContent("gaya.css", "a {}\n");
  expect(problems()).toEqual([]);
  await store.setContent("gaya.css", marks);
  expect(problems()).toEqual(found);
});
