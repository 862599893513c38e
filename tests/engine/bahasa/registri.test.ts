import { expect, test } from "vitest";
import { KELAS_BAWAAN, OBJEK_BAWAAN } from "../../../src/engine/bahasa/bawaan.ts";
import {
  type EntriRegistri,
  KesalahanRegistri,
  namaMenurut,
  pastikanKonsisten,
  tersediaDi,
  validasiEntri,
} from "../../../src/engine/bahasa/registri.ts";

const sah = { jenis: "kelas", lingkungan: "server", izin: null, stabilitas: "stabil" };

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
  expect(namaMenurut()).toHaveLength(44);
  expect(namaMenurut({ lingkungan: "server" }).join(" ")).toBe(
    "segera batalkan_segera permintaan lingkungan __kwg respons basisData",
  );
  expect(namaMenurut({ jenis: ["kelas", "objek-host"] })).toHaveLength(16);
});

test.each<[Record<keyof EntriRegistri, unknown>[], string]>([
  [[{ ...sah, nama: "1a" }], 'Registri: nama tidak sah "1a"'],
  [[{ ...sah, nama: "a-b" }], 'Registri: nama tidak sah "a-b"'],
  [
    [
      { ...sah, nama: "a" },
      { ...sah, nama: "a", jenis: "x" },
    ],
    'Registri: nama ganda "a"',
  ],
  [[{ ...sah, nama: "a", jenis: "x" }], 'Registri: jenis tidak dikenal "x" pada "a"'],
  [[{ ...sah, nama: "a", lingkungan: "x" }], 'Registri: lingkungan tidak dikenal "x" pada "a"'],
  [[{ ...sah, nama: "a", stabilitas: "x" }], 'Registri: stabilitas tidak dikenal "x" pada "a"'],
  [[{ ...sah, nama: "a", izin: "berkas" }], 'Registri: izin tidak dikenal "berkas" pada "a"'],
])("refused: %j", (entri, pesan) => {
  expect(() => validasiEntri(entri)).toThrow(new KesalahanRegistri(pesan));
});

test("disagreements with the tables of built-ins are reported together", () => {
  const masalah = (objek: ReadonlyMap<string, unknown>, kelas: ReadonlyMap<string, unknown>) => {
    try {
      pastikanKonsisten(objek, kelas);
      return [];
    } catch (galat) {
      return String(galat).split("\n- ").slice(1);
    }
  };
  expect(masalah(OBJEK_BAWAAN, KELAS_BAWAAN)).toEqual([]);
  expect(masalah(new Map<string, unknown>([...OBJEK_BAWAAN, ["contoh", 0]]), KELAS_BAWAAN)).toEqual(
    ['"contoh" ada di OBJEK_BAWAAN tetapi belum terdaftar di registri'],
  );
  expect(masalah(OBJEK_BAWAAN, new Map([...KELAS_BAWAAN, ["konsol", "console"]]))).toEqual([
    '"konsol" berjenis namespace di registri tetapi ada di KELAS_BAWAAN',
    '"konsol" ada di KELAS_BAWAAN tetapi tidak terdaftar sebagai kelas/fungsi/objek-host di registri',
  ]);
  const tanpaPeta = new Map([...KELAS_BAWAAN].filter(([nama]) => nama !== "Peta"));
  expect(masalah(OBJEK_BAWAAN, tanpaPeta)).toEqual([
    '"Peta" berjenis kelas di registri tetapi tidak ada di KELAS_BAWAAN',
  ]);
});
