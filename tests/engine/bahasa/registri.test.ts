// @test stateless
import { expect, test } from "vitest";
import {
  KesalahanRegistri,
  namaMenurut,
  tersediaDi,
  validasiEntri,
} from "../../../src/engine/bahasa/registri.ts";

test.each([
  ["segera", "klien", false],
  ["segera", "server", true],
  ["konsol", "klien", true],
  ["dokumen", "server", false],
  ["permintaan", "klien", false],
  ["dengarkan", "server", false],
  ["bukan_nama_bawaan", "server", true],
] as const)("%s on %s: %s", (nama, lingkungan, ada) => {
  expect(tersediaDi(nama, lingkungan)).toBe(ada);
});

test("names are listed by kind and exact environment", () => {
  expect(namaMenurut({ lingkungan: "server" }).join(" ")).toBe(
    "segera batalkan_segera permintaan lingkungan __kwg respons basisData",
  );
  expect(namaMenurut({ jenis: ["objek-host"] })).toEqual(["dokumen", "jendela"]);
  const campuran = namaMenurut({ jenis: ["kelas", "objek-host"] });
  expect(["Janji", "dokumen", "konsol"].map((n) => campuran.includes(n))).toEqual([
    true,
    true,
    false,
  ]);
});

test.each([
  [["1a"], 'Registri: nama tidak sah "1a"'],
  [["a-b"], 'Registri: nama tidak sah "a-b"'],
  [["a", "b", "a"], 'Registri: nama ganda "a"'],
])("refused: %j", (nama, pesan) => {
  expect(() => validasiEntri(nama.map((satu) => ({ nama: satu })))).toThrow(
    new KesalahanRegistri(pesan),
  );
});
