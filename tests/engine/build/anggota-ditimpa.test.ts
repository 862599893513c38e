import { expect, test } from "vitest";
import { anggotaDitimpa } from "../../../src/engine/build/anggota-ditimpa.ts";
import { kompilasiTeks } from "../../../src/engine/kompilasi/kompilator.ts";

const LARIK = expect.arrayContaining(["filter", "map", "push"]);

test.each([
  ["metode yang hanya dipakai", "tetap d = [1].saring(benar); d.tambah(d.at(0));", []],
  ["anggota yang diisi", "tetap d = []; d.filter = 1; d.jumlah = 2; d.at += 1;", ["filter", "at"]],
  ["pola yang mengisi anggota", "tetap d = []; [d.map] = [d.find];", ["map"]],
  ["pola yang memberi nama", "tetap { keys, find } = permintaan; tetap [at] = keys;", []],
  [
    "nama dari teks di program",
    'tetap o = {}; untuk (tetap k dari ["some"]) { o[k] = 1; }',
    ["some"],
  ],
  [
    "larik dengan nomor",
    "tetap d = []; untuk (ubah i = 0; i < 2; i += 1) { d[i + 1] = d[d.panjang - 1]; }",
    [],
  ],
  ["larik dengan kunci dari luar", "tetap d = []; d[permintaan.query.k] = 1;", LARIK],
  [
    "kelas larik dengan kunci dari luar",
    "kelas D turunan Larik { isi(k) { ini[k] = 1; } }\nkembalikan baru D();",
    LARIK,
  ],
  ["objek dengan kunci dari luar", "tetap d = {}; d[permintaan.query.k] = 1;", []],
])("%s", (_, sumber, nama) => {
  const kode = kompilasiTeks(sumber).badanJs;
  expect(anggotaDitimpa({ nama: "a.indo", kode, pustaka: [], komponen: [] })).toEqual(nama);
});
