// @test stateless
import { describe, expect, test } from "vitest";
import { periksa, ringkas } from "./periksa.ts";

// Every row lists the findings of all rules, so that a rule that speaks up where it should not fails.
describe("temuan", () => {
  test.each([
    ["nama asing", "konsol.catat(entah);", ["identifier-tak-dikenal entah 1:14"]],
    ["nama asing di bawah jenis_dari", "konsol.catat(jenis_dari entah);", []],
    ["global host", "respons.kirim(permintaan.params);", []],
    [
      "nama asing di langkah untuk",
      "untuk (ubah i = 0; i < 3; j = i + 1) { }\nuntuk (ubah i = 0; i < 3; j += 1) { }\nuntuk (ubah i = 0; i < 3; i = i + 1) { }",
      ["identifier-tak-dikenal j 1:27", "identifier-tak-dikenal j 2:27"],
    ],
    ["penanda blok JavaScript", "__js_asli_3__;", []],
    ["fungsi dipakai di atas deklarasinya", "f();\nfungsi f() { }", []],
    ["ini di tingkat atas", "konsol.catat(ini);", ["identifier-tak-dikenal ini 1:14"]],
    [
      "ini di fungsi panah tingkat atas",
      "tetap f = () => ini;",
      ["identifier-tak-dikenal ini 1:17"],
    ],
    [
      "tetap dipakai di baris sebelumnya",
      "konsol.catat(x);\ntetap x = 1;",
      ["akses-sebelum-deklarasi x 1:14"],
    ],
    [
      "nama bawaan yang dideklarasikan di bawahnya",
      "konsol.catat(matematika);\ntunda(1);\ntetap tunda = 1;\nubah matematika = 2;",
      ["akses-sebelum-deklarasi matematika 1:14", "akses-sebelum-deklarasi tunda 2:1"],
    ],
    ["tetap dipakai di nilainya sendiri", "tetap x = x;", ["akses-sebelum-deklarasi x 1:11"]],
    [
      "tetap dipakai di dalam fungsi di atasnya",
      "fungsi f() { kembalikan x; }\ntetap x = 1;\nf();",
      [],
    ],
    [
      "parameter di nilai awal sebelah kirinya",
      "fungsi f(a = b, b = a) { kembalikan a + b; }",
      ["akses-sebelum-deklarasi b 1:14"],
    ],
    [
      "nama luar di nilai awal, yang badannya deklarasikan lagi",
      "tetap x = 1;\nfungsi f(a = x, b = () => y) { tetap x = a; fungsi y() { } kembalikan x; }",
      ["identifier-tak-dikenal y 2:27"],
    ],
    [
      "anggota statis yang tidak ada",
      "Tanggal.sekarang();\nTanggal.now();\nJanji.semua([]);\nHimpunan.prototype;",
      ["anggota-statis-tak-dikenal Tanggal.sekarang 1:9"],
    ],
    [
      "kelas sendiri yang bernama sama dengan bawaan",
      "kelas Peta { statis buat() { kembalikan 1; } }\nPeta.buat();",
      [],
    ],
    [
      "metode yang salah ditulis, kecuali milik program sendiri",
      'tetap n = "a";\nn.hurufBesar();\nn.toUpperCase();\nn.huruf_besar();\nn.PetaKan = 1;\nn.petakan();\n({ untukSetiap() { } }).untukSetiap();\nkelas K { semuaCocok() { } }\nn.semuaCocok(n.Petakan, n.PetaKan());',
      // A text has no `petakan`.
      ["metode-salah-eja hurufBesar 2:3", "anggota-nilai petakan 6:3"],
    ],
    [
      "hasil fungsi asinkron di halaman",
      "asinkron fungsi ambil() { }\nfungsi biasa() { kembalikan 1; }\ntetap a = ambil();\ntetap b = biasa();\nkembalikan html { {{ a }} {{ b }} {{ ambil() }} {{ biasa() }} };\nasinkron fungsi f() { tetap c = tunggu ambil(); kembalikan html { {{ c }} {{ tunggu ambil() }} }; }",
      ["belum-ditunggu ambil 3:11", "belum-ditunggu ambil 5:38"],
    ],
    [
      "hasil fungsi asinkron yang tidak ditunggu",
      "asinkron fungsi ambil() { kembalikan [1]; }\nasinkron fungsi f() {\n  tetap a = ambil();\n  a.petakan(x => x);\n  untuk (tetap x dari ambil()) { }\n  tetap b = tunggu ambil();\n  b.petakan(x => x);\n  ambil().then(x => x);\n}",
      ["belum-ditunggu ambil 3:13", "belum-ditunggu ambil 5:23"],
    ],
    [
      "hasil fungsi asinkron yang dihitung, dibandingkan, atau jadi teks",
      'tetap { rupiah } = __kwg.pakai("bawaan:angka");\nasinkron fungsi ambil(n) { kembalikan n; }\nfungsi dobel(n, m) { kembalikan m * 2; }\nkonsol.catat(ambil(1) + 1);\ntetap u = ambil(1);\njika (u > 1) { }\nkonsol.catat(`${ambil(1)}`);\nrupiah(ambil(1));\ndobel(ambil(1), ambil(1));\njika (ambil(1)) { }\nkonsol.catat([1].petakan(ambil).gabung(""));',
      [
        "belum-ditunggu ambil 4:14",
        "belum-ditunggu ambil 5:11",
        "belum-ditunggu ambil 7:17",
        "belum-ditunggu ambil 8:8",
        "belum-ditunggu ambil 9:17",
        "belum-ditunggu ambil 10:7",
        "belum-ditunggu petakan 11:14",
      ],
    ],
    [
      "hasil fungsi asinkron yang ditunggu kemudian, atau ditampilkan sebagai janji",
      "asinkron fungsi ambil(n) { kembalikan n; }\nasinkron fungsi tampil(x) { x = tunggu x; kembalikan x + 1; }\nasinkron fungsi f(daftar) {\n  tetap semua = tunggu Janji.semua(daftar.petakan(ambil));\n  tetap j = ambil(1);\n  konsol.catat(j, j sama_dengan j, semua.gabung(), (tunggu ambil(2)) + 1);\n  untuk (tetap p dari daftar.petakan(ambil)) { konsol.catat((tunggu p) + 1); }\n  kembalikan tampil(ambil(1));\n}\nf([1]);\nubah h = [1].petakan(ambil);\nh = [2];\nkonsol.catat(`${h}`);",
      [],
    ],
    [
      "ini di fungsi biasa, sekali per fungsi",
      "fungsi f() { kembalikan ini.a + ini.b + (() => ini.c)(); }\nf();",
      ["ini-tanpa-pemilik ini 1:25"],
    ],
    [
      "anggota baru untuk milik program",
      "kelas Peta { }\nPeta.prototype.get = 1;\ntetap d = [];\nd.filter = Math.PI;\nfungsi f(Math) { Math.random = 1; }\nf(d);",
      [],
    ],
    ["fungsi yang dipakai dengan baru", "fungsi F() { ini.a = 1; }\nbaru F();", []],
    [
      "fungsi yang dimiliki objek",
      "tetap o = { f: fungsi () { kembalikan ini; }, g() { kembalikan ini; } };\no.h = fungsi () { kembalikan ini; };\nkelas K { f = fungsi () { kembalikan ini; }; }",
      [],
    ],
  ])("%s", (_, sumber, temuan) => {
    expect(ringkas(sumber)).toEqual(temuan);
  });
});

describe("induk-sebelum-ini", () => {
  const konstruktor = (badan: string) =>
    `kelas A { }\nkelas B turunan A {\n  konstruktor(x) {\n    ${badan}\n  }\n}`;

  test.each([
    ["ini sebelum induk", "ini.x = x; induk();", ["ini 4:5"], "dipakai sebelum 'induk(...)'"],
    ["induk.nama sebelum induk", "induk.f(); induk();", ["induk 4:5"], "dipakai sebelum"],
    [
      "induk di satu cabang",
      "jika (x) { induk(); } ini.x = x;",
      ["ini 4:27"],
      "hanya dipanggil pada sebagian jalur",
    ],
    ["induk di kedua cabang", "jika (x) { induk(); } melainkan { induk(1); } ini.x = x;", []],
    ["cabang lain keluar", "jika (x) { kembalikan { }; } melainkan { induk(); } ini.x = x;", []],
    ["induk di dalam loop", "selama (x) { induk(); berhenti; } ini.x = x;", []],
    ["ini di fungsi panah sebelum induk", "tetap f = () => ini.x; induk(f);", []],
    ["induk di sisi kanan dan", "x dan induk(); ini.x = x;", ["ini 4:20"], "sebagian jalur"],
    ["tanpa induk", "konsol.catat(x);", ["konstruktor 3:3"], "tidak memanggil 'induk(...)'"],
    ["mengembalikan objek", "kembalikan { x };", []],
  ])("%s", (_, badan, temuan, pesan = "") => {
    const hasil = periksa(konstruktor(badan));
    expect(hasil.map((t) => `${t.nama} ${t.baris}:${t.kolom}`)).toEqual(temuan);
    for (const t of hasil) {
      expect(t.jenis).toBe("induk-sebelum-ini");
      expect(t.pesan).toContain(pesan);
    }
  });
});

describe("pesan dan saran", () => {
  test("nama yang mirip diberi saran", () => {
    expect(periksa("tetap jumlah = 1;\nkonsol.catat(jumlha);")).toMatchObject([
      {
        pesan:
          '"jumlha" tidak dikenal: tidak dideklarasikan di file ini dan bukan global bawaan. Maksud Anda "jumlah"?',
        saran: "jumlah",
      },
    ]);
  });

  test.each([
    ["cetak", "konsol.catat", "tulis konsol.catat(...)."],
    ["print", "konsol.catat", "tulis konsol.catat(...)."],
    ["Benar", "benar", 'Maksud Anda "benar"?'],
    ["False", "salah", 'Maksud Anda "salah"?'],
    ["Konsol", "konsol", 'Maksud Anda "konsol"?'],
    ["panjang", null, "Ditulis sesudah nilainya: nilai.panjang."],
  ])("nama dari kebiasaan lain: %s", (nama, saran, akhir) => {
    const [temuan] = periksa(`${nama}(1);`);
    expect(temuan?.saran).toBe(saran);
    expect(temuan?.pesan.endsWith(akhir), temuan?.pesan).toBe(true);
  });

  test.each([
    ["total += 5;", "ubah total = 0;"],
    ["total = total + 5;", "ubah total = 0;"],
    ["total++;", "ubah total = 0;"],
    ['bintang = bintang + "*";', 'ubah bintang = "";'],
  ])("penghitung tanpa nilai awal: %s", (baris, awal) => {
    const [nama] = baris.split(/\W/);
    for (const { pesan } of periksa(`selama (benar) { ${baris} }\nkonsol.catat(${nama});`)) {
      expect(pesan).not.toContain("tanda kutip");
      expect(pesan).toContain("Beri dulu nilainya, mis. ubah ");
    }
    expect(periksa(baris)[0]?.pesan).toContain(awal);
  });

  test("nama dua huruf tidak", () => {
    const [temuan] = periksa("konsol.catat(xy);");
    expect(temuan?.saran).toBeNull();
    expect(temuan?.pesan).not.toContain("Maksud Anda");
  });

  test("kelas tidak diangkat", () => {
    expect(periksa("baru A();\nkelas A { }")[0]?.pesan).toBe(
      '"A" dipakai sebelum dideklarasikan (deklarasinya ada di baris 2). Kelas tidak diangkat (seperti "tetap"): tidak bisa dipakai sebelum baris deklarasinya Program akan error saat dijalankan. Pindahkan deklarasi kelas ke atas.',
    );
  });

  test("anggota kelas yang milik objek pendampingnya", () => {
    const [temuan] = periksa("Tanggal.sekarang();");
    expect(temuan?.saran).toBe("tanggal.sekarang");
    expect(temuan?.pesan).toContain(
      'Maksud Anda "tanggal.sekarang"? Anggota statis Tanggal: now, parse, UTC. Objek "tanggal" memuat: sekarang, dari_teks, utc. Bila',
    );
  });

  test.each([
    ["Janji.semu", "Janji.semua"],
    ["Larik.isArra", "Larik.isArray"],
    ["Larik.adalah", "larik.adalah_larik"],
    ["Peta.xyz", null],
  ])("%s", (akses, saran) => {
    expect(periksa(`${akses};`)[0]?.saran).toBe(saran);
  });
});
