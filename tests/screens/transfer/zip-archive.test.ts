import { expect, test } from "vitest";
import { buatZipWorkspace, namaZipWorkspace } from "../../../src/screens/transfer/zip-archive.ts";
import { readProjectArchive } from "../../../src/workspace/model/project-archive.ts";

test("the import gives back what the export has put in, but for what is no text", async () => {
  const texts = { "rute.kwg": "/ = a\r\n", "halaman/men\u00fc 1.indo": "é🙂", "kosong.txt": "" };
  const data = (text: string) => new TextEncoder().encode(text);
  const contents = { ...texts, "foto/a.png": "x", "toko.db": "x", "build/a.js": "x" };
  const files = Object.entries(contents).map(([path, text]) => ({ path, data: data(text) }));
  const dirs = ["build", "foto", "halaman", "tanpa isi"];
  const archive = buatZipWorkspace("Kafé Ibu", files, dirs);
  const skipped = ["foto/a.png", "toko.db", "build"].map((path) =>
    expect.objectContaining({ path }),
  );
  expect(readProjectArchive(new Uint8Array(await archive.arrayBuffer()), "Kafe-Ibu.zip")).toEqual({
    ok: true,
    archive: { name: "Kafe-Ibu", files: texts, dirs: ["foto", "halaman", "tanpa isi"], skipped },
  });
});

test("an archive has a plain name, and no path that leads out of it", () => {
  const names = ["Proyek Saya", "Kafé Ibu", "Ｗｅｂ", "日本語", "..a-.", `${"a".repeat(47)}-b`];
  expect(names.map(namaZipWorkspace)).toEqual([
    "Proyek-Saya",
    "Kafe-Ibu",
    "Web",
    "workspace",
    "a",
    "a".repeat(47),
  ]);
  const pack = (...paths: string[]) =>
    buatZipWorkspace(
      "a",
      paths.map((path) => ({ path, data: new Uint8Array() })),
      [],
    );
  expect(() => pack("a/../b")).toThrow("Jalur tidak aman untuk ZIP: a/../b");
});
