// @test longest
// A beginner believes what the editor offers. So sound programs get each mistake that beginners make, at every place,
// and whoever accepts the offered cure must get the program back, or another error: never another program.

import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { jalankanProgram } from "../../../src/engine/eksekusi/program.ts";
import { aksiKode, terapkan } from "../../../src/engine/lsp/aksi.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { arti } from "../../bantuan/arti-program.ts";
import { jalankanKasus } from "../../bantuan/kasus-program.ts";
import { programDokumentasi } from "../../bantuan/program-dokumentasi.ts";

const SELURUHNYA = { start: { line: 0, character: 0 }, end: { line: 999, character: 0 } };
/** One cure can bring the next mistake to light. */
const OBAT_TERBANYAK = 5;
/** Of so many places of a kind one is tried, another one in each program. `SEMUA=1` tries them all. */
const SETIAP = process.env.SEMUA ? 1 : 11;

/** What the documentation shows in many programs, close together. */
const PADAT = `tetap siswa = [{ nama: "Ani", nilai: [80, 90, 75] }, { nama: "Budi", nilai: [60, 70, 65] }];
fungsi rata(angka) {
  ubah jumlah = 0;
  untuk (ubah i = 0; i < angka.panjang; i++) {
    jumlah += angka[i];
  }
  kembalikan jumlah / angka.panjang;
}
ubah terbaik = kosong;
untuk (tetap satu dari siswa) {
  tetap hasil = rata(satu.nilai);
  jika (terbaik sama_dengan kosong atau hasil > terbaik.hasil) {
    terbaik = { nama: satu.nama, hasil: hasil };
  } atau_jika (hasil < 65) {
    konsol.catat(satu.nama + " perlu belajar lagi");
  }
  konsol.catat(satu.nama + ": " + hasil);
}
ubah hitung = 3;
selama (hitung > 0) {
  konsol.catat("Sisa " + hitung);
  hitung -= 1;
}
pilih (terbaik.nama) {
  kasus "Ani":
    konsol.catat("Selamat, Ani");
    berhenti;
  bawaan:
    konsol.catat("Selamat, " + terbaik.nama);
}
tetap angka_ganjil = [1, 2, 3, 4, 5].saring(x => x % 2 sama_dengan 1).petakan(x => x * x);
konsol.catat(angka_ganjil.gabung(", "), matematika.maks(2, 5) - 1, (2 + 3) * 4);
`;

/** What pupils write: one-line bodies, names like those of built-ins, calls within calls. */
const MURID = `tetap larik = ["Kopi", "Teh", "Susu"];
tetap gudang = { Kopi: 4, Teh: 0 };
fungsi hitung(a, op, b) {
  pilih (op) {
    kasus "+": kembalikan a + b;
    kasus "/":
      jika (b sama_dengan 0) { kembalikan "tidak bisa"; }
      kembalikan a / b;
    bawaan: kembalikan op;
  }
}
fungsi stok(nama) { kembalikan gudang[nama] atau "habis"; }
kelas Antrean {
  konstruktor(nama) { ini.nama = nama; ini.isi = []; }
  masuk(satu) {
    jika (satu.panjang < 4) {
      kembalikan ini;
    }
    ini.isi.tambah(satu.huruf_besar());
    kembalikan ini;
  }
}
larik.untuk_setiap((satu, i) => {
  jika (!(satu dalam gudang)) { konsol.catat("Tidak ada " + satu); }
  konsol.catat(\`\${i + 1}. \${satu}\`, stok(satu));
});
konsol.catat(baru Antrean("A").masuk("Ani").masuk("Budi").isi.gabung(", "), larik.panjang);
konsol.catat(hitung(4, "+", 5), hitung(4, "/", 0), hitung(9, "/", 2), "a b".bagi(" "));
`;

/** A program with one mistake at one place. */
interface Keliru {
  sebab: string;
  teks: string;
  /** What was written in place of what. */
  tukar?: [salah: string, benar: string];
}

/** Kawung's words, as other languages have them. */
const ASING: readonly [kawung: string, asing: string][] = [
  ["jika", "if"],
  ["melainkan", "else"],
  ["atau_jika", "else if"],
  ["selama", "while"],
  ["untuk", "for"],
  ["fungsi", "function"],
  ["kembalikan", "return"],
  ["tetap", "const"],
  ["ubah", "let"],
  ["dan", "&&"],
  ["atau", "||"],
  ["sama_dengan", "=="],
  ["beda_dengan", "!="],
  ["konsol.catat", "print"],
  ["ini", "this"],
  ["benar", "true"],
];

function* semuaKeliru(program: string): Generator<Keliru> {
  const ganti = (awal: number, panjang: number, baru: string) =>
    program.slice(0, awal) + baru + program.slice(awal + panjang);
  for (const { index, 0: tanda } of program.matchAll(
    /=>|[<>+*-]=|\+\+|[(){}[\];,.:="?<>+*/%!-]/g,
  )) {
    yield { sebab: `tanpa ${tanda}`, teks: ganti(index, tanda.length, "") };
    yield { sebab: `${tanda} dua kali`, teks: ganti(index, 0, tanda) };
  }
  for (const { index, 0: kata } of program.matchAll(/[A-Za-z_]\w*/g)) {
    yield { sebab: "kata dua kali", teks: ganti(index, 0, `${kata} `) };
    if (kata.length < 4) continue;
    const di = 1 + (index % (kata.length - 2));
    const salah = [
      ["huruf tertukar", kata.slice(0, di) + kata[di + 1] + kata[di] + kata.slice(di + 2)],
      ["huruf hilang", kata.slice(0, di) + kata.slice(di + 1)],
      ["huruf besar", kata[0].toUpperCase() + kata.slice(1)],
    ];
    for (const [sebab, satu] of salah) {
      if (satu === kata) continue;
      yield { sebab, teks: ganti(index, kata.length, satu), tukar: [satu, kata] };
    }
  }
  for (const [kawung, asing] of ASING) {
    for (const { index } of program.matchAll(new RegExp(`(?<![\\w.])${kawung}(?!\\w)`, "g"))) {
      yield { sebab: asing, teks: ganti(index, kawung.length, asing) };
    }
  }
}

function diobati(teks: string): string {
  let hasil = teks;
  for (let n = 0; n < OBAT_TERBANYAK; n++) {
    const dokumen = new Dokumen("file:///proyek/halaman.indo", "kawung", 1, hasil);
    const aksi = aksiKode(dokumen, SELURUHNYA, {}).find(({ title }) => !/^Abaikan/.test(title));
    if (!aksi) break;
    hasil = terapkan(dokumen, aksi.edit.changes[dokumen.uri]);
  }
  return hasil;
}

test("whoever accepts the offered cures gets the program back, or an error", async () => {
  const root = mkdtempSync(join(tmpdir(), "kawung-obat-"));
  const keluaran = async (teks: string) => {
    writeFileSync(join(root, "a.indo"), teks);
    const opsi = { batasWaktuMs: 300, batasTotalMs: 1000 };
    return jalankanKasus(jalankanProgram, root, {
      nama: "",
      berkas: {},
      program: "a.indo",
      opsi,
      harapan: {},
    });
  };
  const lain: string[] = [];
  const jumlah = { keliru: 0, pulih: 0 };
  let urutan = 0;
  for (const program of [...programDokumentasi(), PADAT, MURID]) {
    const asli = arti(program);
    // One shows what comes of a text minus a number.
    if (asli === null || program.includes('"Kembali: " + bayar - harga')) continue;
    for (const { sebab, teks, tukar } of semuaKeliru(program)) {
      if (urutan++ % SETIAP !== 0 || arti(teks) === asli) continue;
      jumlah.keliru++;
      const hasil = diobati(teks);
      const baru = hasil === teks ? null : arti(hasil);
      if (baru === null) continue;
      // What is called otherwise everywhere is the same program.
      const sama = (satu: string) =>
        (tukar ? satu.replaceAll(tukar[0], tukar[1]) : satu).replaceAll("const", "let");
      if (sama(baru) === sama(asli)) {
        jumlah.pulih++;
        continue;
      }
      const [dulu, kini] = [await keluaran(program), await keluaran(hasil)];
      if (kini.galat === undefined && JSON.stringify(dulu) !== JSON.stringify(kini)) {
        const baris = (isi: string) =>
          isi.split("\n").find((satu, i) => satu !== program.split("\n")[i]);
        lain.push(`${sebab}: ${baris(teks)}\n  → ${baris(hasil)}`);
      }
    }
  }
  rmSync(root, { recursive: true, force: true });
  expect(lain).toEqual([]);
  expect(jumlah.pulih).toBeGreaterThan(jumlah.keliru / 3);
});
