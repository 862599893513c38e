// @test stateless
import { describe, expect, test } from "vitest";
import { bacaWaktu } from "../../../src/engine/bahasa/baca-tanggal.ts";
import { uraiDesimal } from "../../../src/engine/bahasa/pembaca.ts";
import {
  type BadanPermintaan,
  buatPermintaanLingkungan,
} from "../../../src/engine/runtime/permintaan-lingkungan.ts";

function konteks(badan: BadanPermintaan = { tipe: "", teks: "" }, id = "7") {
  const permintaan = {
    metode: "POST",
    jalur: "/a",
    url: "/a?x=1&x=2",
    query: { x: "1" },
    queryDaftar: { x: ["1", "2"] },
    header: { "Content-Type": "t" },
    kuki: {},
    badan,
  };
  const lingkungan = { nilai: { MODE: "uji", API_KEY: "r" }, rahasia: ["API_KEY"] };
  return buatPermintaanLingkungan(
    JSON.stringify(permintaan),
    JSON.stringify({ id }),
    JSON.stringify(lingkungan),
  );
}

describe("permintaan", () => {
  test("data beku, header tanpa membedakan huruf, rahasia tidak terdaftar", () => {
    const { permintaan, lingkungan } = konteks();
    expect(permintaan).toMatchObject({ metode: "POST", jalur: "/a", csrfSah: false });
    expect(permintaan.params.id + permintaan.queryDaftar.x.join()).toBe("71,2");
    expect(permintaan.params.constructor).toBeUndefined();
    expect(() => permintaan.queryDaftar.x.push("3")).toThrow(TypeError);
    expect(permintaan.ambilHeader("content-type")).toBe("t");
    expect([lingkungan.API_KEY, Object.keys(lingkungan)]).toEqual(["r", ["MODE"]]);
  });

  const form = { nilai: { a: "é" }, daftar: { a: ["é", "2"] } };
  test.each([
    ["json", { tipe: "application/ld+json", teks: '{"a":1}' }, { a: 1 }],
    ["form", { tipe: "application/x-www-form-urlencoded", teks: "", form }, { a: "é" }],
    [
      "formDaftar",
      { tipe: "application/x-www-form-urlencoded", teks: "", form },
      { a: ["é", "2"] },
    ],
    ["teks", { tipe: "", teks: "é" }, "é"],
    ["bita", { tipe: "", teks: "é" }, new Uint8Array([0xc3, 0xa9])],
  ] as const)("badan dibaca sebagai %s", async (cara, badan, harapan) => {
    const hasil = await konteks(badan).permintaan[cara]();
    expect(hasil).toEqual(typeof harapan === "object" ? expect.objectContaining(harapan) : harapan);
  });

  test.each([
    ["json", "", "Tipe konten harus application/json, diterima: (tanpa Content-Type)", 415],
    ["form", "a/b", "Tipe konten harus application/x-www-form-urlencoded, diterima: a/b", 415],
    ["form", "", "buka halaman formulirnya", 415],
    ["json", "application/json", "JSON", 400],
  ] as const)("%s dari tipe %j ditolak", async (cara, tipe, pesan, status) => {
    const { permintaan, kenaliGalatBadan } = konteks({ tipe, teks: "{" });
    const galat = await permintaan[cara]().catch((e: unknown) => e);
    expect(galat).toMatchObject({ message: expect.stringContaining(pesan) });
    expect([kenaliGalatBadan(galat), kenaliGalatBadan(new Error())]).toEqual([status, undefined]);
  });
});

test.each<[string, BadanPermintaan | undefined, 400 | undefined, string?]>([
  ["formulir", { tipe: "", teks: "", form: { nilai: { a: "3.250 kg" }, daftar: {} } }, 400],
  ["JSON", { tipe: "application/json", teks: '{"a":["3.250"]}' }, 400],
  ["jalur", undefined, 400, "3.250"],
  ["program sendiri", { tipe: "application/json", teks: '{"a":"13.250"}' }, undefined],
])("angka yang tidak jelas dari %s", (_asal, badan, status, id) => {
  let galat: unknown;
  try {
    uraiDesimal("3.250");
  } catch (g) {
    galat = g;
  }
  expect(galat).toBeInstanceOf(Error);
  const dariBasisData = new Error('"3.250" bukan angka yang jelas. …\nKolom "a" …');
  for (const satu of [galat, dariBasisData]) {
    expect(konteks(badan, id).kenaliGalatBadan(satu)).toBe(status);
  }
});

test("tanggal yang tidak jelas dari formulir", () => {
  const isian = { lahir: "17/08/2015", masuk: "2027-02-30" };
  const { kenaliGalatBadan } = konteks({ tipe: "", teks: "", form: { nilai: isian, daftar: {} } });
  const status = [...Object.values(isian), "18/08/2015"].map((satu) => {
    try {
      return bacaWaktu(satu);
    } catch (galat) {
      return kenaliGalatBadan(galat);
    }
  });
  expect(status).toEqual([400, 400, undefined]);
});

describe("respons", () => {
  type Respons = ReturnType<typeof konteks>["respons"];
  const JSON_UTF8 = "application/json; charset=utf-8";
  test.each<[string, (r: Respons) => unknown, object]>([
    ["json", (r) => r.json({ a: 1 }, 201), { status: 201, badan: '{"a":1}', jenis: JSON_UTF8 }],
    ["json tanpa bentuk", (r) => r.json(undefined), { status: 200, badan: "null" }],
    ["teks", (r) => r.teks(5), { badan: "5", jenis: "text/plain; charset=utf-8" }],
    ["kosong", (r) => r.kosong(), { status: 204, badan: "" }],
    ["alihkan", (r) => r.alihkan("/a?b=%20"), { status: 303, lokasi: "/a?b=%20" }],
    ["wajibCsrf", (r) => r.wajibCsrf(), { status: 403, badan: "403: Token CSRF tidak sah" }],
  ])("%s", (_nama, buat, rincian) => {
    const { respons, rincianRespons } = konteks();
    const token = buat(respons);
    expect(rincianRespons(token)).toMatchObject(rincian);
    expect(konteks().rincianRespons(token)).toBeUndefined();
  });

  const KUKI_PENUH = "Batas ukuran atau jumlah kuki respons terlampaui";
  const LUAR = 'Alamat alihan adalah halaman di situs ini, diawali satu "/"';
  const SANDIKAN = "encodeURIComponent(kata)";
  test.each<[(r: Respons) => unknown, string]>([
    [(r) => r.teks("", 199), "Status respons harus bilangan bulat 200 sampai 599"],
    [(r) => r.json(1, 204), "Status ini tidak boleh membawa badan respons"],
    [(r) => r.alihkan("//jahat"), LUAR],
    [(r) => r.alihkan("/\\jahat"), LUAR],
    [(r) => r.alihkan("/a b"), SANDIKAN],
    [(r) => r.alihkan("tamu"), 'respons.alihkan("/tamu")'],
    [(r) => r.alihkan("/a\r\nSet-Cookie: x"), SANDIKAN],
    [(r) => r.alihkan("/a", 200), "Status pengalihan tidak sah"],
    [(r) => r.tokenCsrf(), "Token CSRF hanya tersedia pada server"],
    [(r) => r.simpanSesi({}), "Sesi hanya tersedia pada server"],
    [(r) => r.json(Promise.resolve(1)), "Nilai ini masih janji"],
    [(r) => r.teks({ a: 1 }), "respons.json(objek)"],
    [(r) => r.kuki("a;b", 1), "Nama kuki tidak sah"],
    [(r) => Reflect.apply(r.kuki, r, ["a", 1, { umur: 60 }]), 'bernama "umur"'],
    [(r) => Reflect.apply(r.kuki, r, ["a", 1, 60]), "{ maxAge: 3600"],
    [(r) => r.kuki("kwg_sesi", 1), "Nama kuki kwg_sesi dicadangkan untuk sesi"],
    [(r) => r.kuki("kwg_sesi_3000", 1), "Nama kuki kwg_sesi_3000 dicadangkan untuk sesi"],
    [(r) => r.kuki("a", 1, { path: "/; Domain=x" }), "Opsi kuki path tidak sah"],
    [(r) => r.kuki("a", "x".repeat(4096)), KUKI_PENUH],
    [(r) => Array.from({ length: 17 }, (_, i) => r.kuki("a", i)), KUKI_PENUH],
  ])("%s ditolak: %s", (buat, pesan) => {
    expect(() => buat(konteks().respons)).toThrow(pesan);
  });

  test("kuki tanpa token memberi rincian tanpa status", () => {
    const { respons, rincianRespons } = konteks();
    expect(rincianRespons(5)).toBeUndefined();
    respons.kuki("a", "é;");
    respons.kuki("b", 1, { httpOnly: false, secure: false, sameSite: "strict", maxAge: 60 });
    const rincian = rincianRespons(5);
    expect(rincian?.status).toBeUndefined();
    expect(Array.from(rincian?.kuki ?? [])).toEqual([
      "a=%C3%A9%3B; Path=/; SameSite=Lax; HttpOnly; Secure",
      "b=1; Path=/; Max-Age=60; SameSite=Strict",
    ]);
  });
});
