/** Programs that end at a limit, whatever they do against it, and others that only come near to one. */
import type { KasusProgram } from "./kasus-program.ts";

/**
 * Puts the text under the name that jalankanKasus runs when a case gives no program of its own, so
 * each case here is a single file.
 */
const utama = (teks: string) => ({ "utama.indo": teks });
/** One limit alone: beside another it would depend on the machine which of them a program meets first. */
const BATAS_SEGMEN = { batasWaktuMs: 20, batasTotalMs: 0 };
/**
 * For programs that hang without a loop: a promise that never settles, a microtask that queues
 * itself, a repeating timer. The 0 leaves the other limit out, as the 0 in BATAS_SEGMEN does for
 * this one.
 */
const BATAS_TOTAL = { batasWaktuMs: 0, batasTotalMs: 50 };
/**
 * The 20 repeats batasWaktuMs of BATAS_SEGMEN, so the two must be changed together. The line
 * number is not part of it, since some cases expect none.
 */
const TAK_BERUJUNG =
  "KesalahanEksekusi: Melewati batas waktu eksekusi 20 ms (perulangan atau rekursi tak berujung?)";
/**
 * The 50 repeats batasTotalMs of BATAS_TOTAL and must follow it. The case with a repeating timer
 * expects a further remark behind this text.
 */
const TOTAL = "KesalahanEksekusi: Melewati batas waktu total 50 ms";

export const KASUS_BATAS: readonly KasusProgram[] = [
  ...[
    ["selama", "selama (benar) { }", 1],
    ["lakukan", "lakukan { } selama (benar);", 1],
    ["untuk dari", "tetap a = [1];\nuntuk (tetap x dari a) { a.tambah(x); }", 2],
    ["yang memanggil fungsi", "fungsi f() { }\nselama (benar) {\n  f();\n}", 2],
    [
      "fungsi panah",
      "tetap u = { [Symbol.iterator]: () => ({ next: () => ({ value: 1 }) }) };\n[...u];",
      1,
    ],
    ["asinkron", "asinkron fungsi f() { selama (benar) { tunggu kosong; } }\nkembalikan f();", 1],
    ["pola pencarian", '/^(a+)+$/.uji("a".ulang(40) + "!");'],
    ["js_asli", "js_asli {\n  for (;;);\n}"],
    [
      "yang menangkap galat",
      "selama (benar) { coba { selama (benar) { } } tangkap (g) { g.x = 1; } }",
      1,
    ],
    ["yang galatnya ditangkap", "coba {\n  selama (benar) { }\n} tangkap (g) { }", 2],
    [
      "yang galatnya tertutup oleh akhirnya",
      "fungsi f() {\n  coba { selama (benar) { } } akhirnya { kembalikan 1; }\n}\nkembalikan f();",
      2,
    ],
    [
      "yang penolakannya ditangani",
      "asinkron fungsi f() {\n  selama (benar) { }\n}\nkembalikan Janji.semua_selesai([f()]);",
      2,
    ],
    [
      "yang ditangkap sebelum timer berikutnya",
      "asinkron fungsi f() { selama (benar) { } }\nf().catch(Number);\ntunda(() => konsol.catat(1), 1);",
      1,
    ],
  ].map(([nama, teks, baris]) => ({
    nama: `perulangan tak berujung: ${nama}`,
    berkas: utama(String(teks)),
    opsi: BATAS_SEGMEN,
    harapan: { galat: baris ? `${TAK_BERUJUNG} (baris ${baris})` : TAK_BERUJUNG },
  })),
  ...[
    [
      "larik, di dalam perulangan yang berakhir",
      "ubah i = 0;\ntetap daftar = [];\nselama (i < 10) {\n  untuk (tetap n dari [1, 2]) {\n    daftar.tambah({ n: n, i: i });\n  }\n}",
      3,
    ],
    ["teks", 'ubah teks = "";\nselama (benar) {\n  teks += "halo ";\n}', 2],
    [
      "larik milik fungsi lain",
      "tetap isi = [];\nfungsi simpan(x) {\n  isi.tambah(x);\n}\nselama (benar) {\n  simpan(`nomor ${isi.panjang}`);\n}",
      5,
    ],
  ].map(([nama, teks, baris]) => ({
    nama: `memori yang terus bertambah menyebut perulangannya: ${nama}`,
    berkas: utama(String(teks)),
    opsi: { batasWaktuMs: 0, batasTotalMs: 0 },
    harapan: {
      galat: `KesalahanEksekusi: Melewati batas memori 256 MB: perulangan ini terus menambah data. Apakah syaratnya pernah salah, atau "i += 1;" lupa ditulis? (baris ${baris})`,
    },
  })),
  {
    nama: "variabel yang belum bernilai tidak diganggu oleh pengukuran memori",
    berkas: utama(
      "fungsi f() {\n  untuk (ubah i = 0; i < 20000000; i++) {\n    jika (i < 0) { konsol.catat(nanti); }\n  }\n}\nf();\ntetap nanti = 1;\nkembalikan nanti;",
    ),
    opsi: { batasWaktuMs: 0 },
    harapan: { nilai: 1 },
  },
  {
    nama: "janji yang tidak pernah selesai",
    berkas: utama("kembalikan baru Janji(() => {});"),
    opsi: BATAS_TOTAL,
    harapan: { galat: TOTAL },
  },
  {
    nama: "galat di timer mengakhiri penantian akan janji program",
    berkas: utama(
      'kembalikan baru Janji(() => {\n  tunda(() => { lempar baru Galat("a"); }, 5);\n});',
    ),
    harapan: { galat: "KesalahanEksekusi: a (baris 2)" },
  },
  {
    nama: "mikrotugas yang memanggil dirinya lagi",
    berkas: utama("fungsi f() {\n  antre_mikrotugas(f);\n}\nf();"),
    opsi: BATAS_TOTAL,
    harapan: { galat: TOTAL },
  },
  {
    nama: "timer yang tidak pernah dibatalkan",
    berkas: utama("ulangi(() => 1, 5);"),
    opsi: BATAS_TOTAL,
    harapan: { galat: `${TOTAL} (masih ada timer aktif)` },
  },
];
