import { expect, test } from "vitest";
import { buatZipWorkspace, namaZipWorkspace } from "../../../src/screens/transfer/zip-archive.ts";

test("an archive has a plain name, and no path that leads out of it", async () => {
  const names = ["Proyek Saya", "Ｗｅｂ", "日本語", "..a-.", `${"a".repeat(47)}-b`];
  expect(names.map(namaZipWorkspace)).toEqual([
    "Proyek-Saya",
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
  await expect(pack("a/../b")).rejects.toThrow("Jalur tidak aman untuk ZIP: a/../b");
});
