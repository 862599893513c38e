// @test stateless
import { describe, expect, test } from "vitest";
import {
  ATURAN_BAWAAN,
  type Aturan,
  analisis,
  jadikanError,
} from "../../../src/engine/analisis/index.ts";
import { KesalahanAnalisis } from "../../../src/engine/analisis/ketat.ts";
import { bangun, periksa, ringkas } from "./periksa.ts";

const TIGA_TEMUAN = "awakutu;\nkonsol.catat(entah);\nawakutu;";

test("program yang baik tidak diberi temuan", () => {
  expect(periksa("tetap a = 1;\nkonsol.catat(a);")).toEqual([]);
  expect(() => jadikanError([])).not.toThrow();
});

test("temuan urut menurut letak; di letak yang sama menurut urutan aturan", () => {
  expect(ringkas("awakutu; konsol.catat(eval);\nentah;\nentah; tetap entah = 1;")).toEqual([
    "awakutu-tertinggal awakutu 1:1",
    "kode-dinamis eval 1:23",
    "akses-sebelum-deklarasi entah 2:1",
    "akses-sebelum-deklarasi entah 3:1",
  ]);
  const di = (id: string, baris: number, kolom: number): Aturan => ({
    id,
    periksa: () => [{ jenis: id, nama: id, pesan: "", baris, kolom, saran: null }],
  });
  const aturan = [di("a", 2, 1), di("b", 1, 5), di("c", 1, 5), di("d", 1, 2)];
  expect(periksa("", { aturan }).map((t) => t.jenis)).toEqual(["d", "b", "c", "a"]);
});

describe("komentar yang membungkam", () => {
  const sumber = "awakutu;\n// abaikan-analisis: awakutu-tertinggal\nawakutu;\nawakutu;";

  test("berlaku untuk satu baris di bawahnya", () => {
    expect(periksa(sumber).map((t) => t.baris)).toEqual([1, 4]);
  });

  test("tidak berlaku di baris mentah, dan tidak tanpa teks sumber", () => {
    expect(periksa(sumber, { barisMentah: new Set([1]) })).toHaveLength(3);
    expect(analisis(bangun(sumber))).toHaveLength(3);
  });

  test("tidak menyentuh aturan lain", () => {
    expect(ringkas(sumber.replace("awakutu-tertinggal", "kasus-tembus"))).toHaveLength(3);
  });
});

test("aturan yang gagal menjadi satu temuan tanpa letak, dan aturan lain tetap jalan", () => {
  const rusak: Aturan = {
    id: "rusak",
    periksa() {
      throw new Error("aduh");
    },
  };
  const temuan = periksa("awakutu;", { aturan: [...ATURAN_BAWAAN, rusak] });
  expect(temuan.map((t) => t.jenis)).toEqual(["analyzer-internal", "awakutu-tertinggal"]);
  expect(temuan[0]).toEqual({
    jenis: "analyzer-internal",
    nama: "rusak",
    pesan: 'Aturan analyzer "rusak" gagal dijalankan (aduh). Ini bug analyzer, bukan kode Anda.',
    saran: null,
  });
});

test("profil menentukan global yang dikenal", () => {
  const sumber = "permintaan; document; __kwgK;";
  expect(ringkas(sumber, { globalTambahan: ["__kwgK"] })).toEqual([
    "identifier-tak-dikenal document 1:13",
  ]);
  expect(ringkas(sumber, { profil: "klien", globalTambahan: ["__kwgK"] })).toEqual([
    "identifier-tak-dikenal permintaan 1:1",
  ]);
  expect(periksa("sapax;", { globalTambahan: ["sapa"] })[0]?.saran).toBe("sapa");
});

describe("mode ketat", () => {
  const galatDari = (sumber: string): unknown => {
    try {
      jadikanError(periksa(sumber));
    } catch (galat) {
      return galat;
    }
    return undefined;
  };

  test("temuan pertama menjadi galat yang membawa semuanya", () => {
    const galat = galatDari(TIGA_TEMUAN);
    expect(galat).toBeInstanceOf(KesalahanAnalisis);
    expect(galat).toMatchObject({
      name: "KesalahanAnalisis",
      baris: 1,
      kolom: 1,
      jenis: "awakutu-tertinggal",
      temuan: [{ baris: 1 }, { baris: 2, nama: "entah" }, { baris: 3 }],
    });
    expect(String(galat)).toMatch(
      /baris atasnya\. \(\+2 temuan lain; daftar lengkap di galat\.temuan\) \[mode ketat: peringatan dijadikan error\]$/,
    );
  });

  test("satu temuan tidak menyebut yang lain", () => {
    expect(String(galatDari("awakutu;"))).toMatch(
      /baris atasnya\. \[mode ketat: peringatan dijadikan error\]$/,
    );
  });
});
