import { expect, test } from "vitest";
import { buatKonteksHttp } from "../../../src/engine/eksekusi/konteks-http.ts";

test("tanpa rekaman: kunjungan ke / tanpa isi", async () => {
  const { permintaan } = buatKonteksHttp();
  expect(permintaan).toMatchObject({ metode: "GET", jalur: "/", url: "/", csrfSah: false });
  for (const bagian of ["params", "query", "queryDaftar", "header", "kuki"] as const) {
    expect(Object.keys(permintaan[bagian])).toEqual([]);
  }
  expect(await permintaan.teks()).toBe("");
});

const form = { nilai: { a: "1" }, daftar: { a: ["1", "2"] } };
const TIPE = "application/x-www-form-urlencoded";
test.each<[string, unknown, unknown]>([
  ["formulir", { tipe: TIPE, teks: "a=1&a=2", form }, ["a=1&a=2", { a: "1" }, { a: ["1", "2"] }]],
  [
    "formulir dengan peta yang salah",
    { tipe: TIPE, teks: "a", form: { ...form, daftar: { a: "1" } } },
    ["a", {}, {}],
  ],
  ["isi terlalu panjang", { tipe: TIPE, teks: "a".repeat(262_145), form }, [""]],
  ["isi tanpa tipe", { teks: "a" }, [""]],
])("badan: %s", async (_nama, badan, harapan) => {
  const { permintaan } = buatKonteksHttp({ metode: "POST", badan });
  const bacaan = await Promise.allSettled([
    permintaan.teks(),
    permintaan.form(),
    permintaan.formDaftar(),
  ]);
  const berhasil = bacaan.flatMap((b) => (b.status === "fulfilled" ? [b.value] : []));
  expect(JSON.parse(JSON.stringify(berhasil))).toEqual(harapan);
});

test("token respons milik permintaan lain tidak dikenal", () => {
  const [satu, lain] = [buatKonteksHttp(), buatKonteksHttp()];
  const token = satu.respons.teks("a");
  expect([satu.rincianRespons(token)?.badan, lain.rincianRespons(token)]).toEqual(["a", undefined]);
});
