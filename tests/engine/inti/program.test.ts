// @test stateless
import { expect, test } from "vitest";
import { cariBarisIndo, ekstrakPetaBaris } from "../../../src/engine/inti/peta-baris.ts";
import { jalankan, kompilasi, skrip } from "../../bantuan/kompilasi.ts";
import { programPanjang } from "../../bantuan/program-panjang.ts";

/** A program and what it prints. */
const PROGRAM: [nama: string, sumber: string, keluaran: string[]][] = [
  [
    "control flow",
    `fungsi nilai(n) {
       jika (n > 80) { kembalikan "A"; } atau_jika (n > 60) { kembalikan "B"; } melainkan { kembalikan "C"; }
     }
     konsol.catat(nilai(90), nilai(70), nilai(10));
     luar: untuk (ubah i = 0; i < 5; i++) {
       untuk (tetap j dari [1, 2, 3]) {
         jika (j sama_dengan 2) { lanjut luar; }
         jika (i sama_dengan 3) { berhenti luar; }
         konsol.catat(i, j);
       }
     }
     untuk (tetap k = 0; k < 7; k += 3) { konsol.catat(k); }
     untuk (tetap kunci dalam { a: 1, b: 2 }) { konsol.catat(kunci); }
     ubah n = 3;
     selama (n > 0) { n -= 2; }
     lakukan { n *= 2; } selama (n > -5);
     konsol.catat(n);`,
    ["A B C", "0 1", "1 1", "2 1", "0", "3", "6", "a", "b", "-8"],
  ],
  [
    "choices fall through to the next clause",
    `untuk (tetap x dari [1, 2, "1", 9]) {
       pilih (x) {
         kasus 1: kasus 2: konsol.catat("kecil"); berhenti;
         bawaan: konsol.catat("lain");
         kasus "1": konsol.catat("teks");
       }
     }`,
    ["kecil", "kecil", "teks", "lain", "teks"],
  ],
  [
    "errors",
    `fungsi coba_(f) {
       coba { kembalikan f(); }
       tangkap (galat) { kembalikan galat.name + ": " + galat.pesan; }
       akhirnya { konsol.catat("selesai"); }
     }
     konsol.catat(coba_(() => { lempar baru GalatTipe("salah"); }), coba_(() => 1));
     coba { lempar 5; } tangkap (e) { konsol.catat(e); }
     coba { kosong.x; } tangkap ({ name }) { konsol.catat(name); }`,
    ["selesai", "selesai", "TypeError: salah 1", "5", "TypeError"],
  ],
  [
    "patterns",
    `ubah [a, , b = 3, ...sisa] = [1, 2, tak_terdefinisi, 4, 5];
     ubah { x, y: { z = 7 }, ["k" + 1]: k, ...lain } = { x: 1, y: {}, k1: 2, p: 3, q: 4 };
     konsol.catat(a, b, sisa, x, z, k, objek.kunci(lain));
     [a, b] = [b, a];
     tetap o = { daftar: [0] };
     ({ x: o.x, y: o.daftar[0] = 9, ...lain } = { x: 5, w: 6 });
     konsol.catat(a, b, json.ke_teks(o), json.ke_teks(lain));
     fungsi f({ a = 1, b } = {}, [c, d] = [a, b], ...r) { kembalikan [a, b, c, d, r.panjang].gabung(); }
     konsol.catat(f(), f({ b: 2 }, [3, 4], 5, 6));`,
    ["1 3 4,5 1 7 2 p,q", '3 1 {"daftar":[9],"x":5} {"w":6}', "1,,1,,0 1,2,3,4,2"],
  ],
  [
    "operators bind as in the source",
    `konsol.catat(2 ** 3 ** 2, (2 ** 3) ** 2, (-2) ** 2, 10 - (5 - 2) - 1, 7 % 4 * 2, 1 + 2 geser_kiri 1);
     konsol.catat(5 bit_dan 3 bit_atau 8 bit_xor 1, bit_bukan 5, -1 geser_kanan_tanpa_tanda 28, - -3, !(1 > 2));
     konsol.catat(kosong bila_kosong (0 atau "b"), (salah atau kosong) bila_kosong "c", 0 bila_kosong 1, "a" dalam { a: 1 });
     ubah p = kosong; p bila_kosong= 4; p dan= 0; p atau= 6; p **= 2; p %= 10; p--;
     konsol.catat(p, jenis_dari p, [] instans_dari Larik, 12n * 2n, benar ? salah ? 1 : 2 : 3);`,
    ["512 64 4 6 6 6", "9 -6 15 3 true", "b c 0 true", "5 number true 24 2"],
  ],
  [
    "functions, generators and promises",
    `pembangkit fungsi hitung(n) { untuk (ubah i = 0; i < n; i++) { tetap balasan = hasilkan i; jika (balasan) { kembalikan; } } hasilkan_dari "ab"; }
     konsol.catat([...hitung(2)]);
     asinkron pembangkit fungsi aliran() { hasilkan 1; hasilkan tunggu Janji.selesaikan(2); }
     asinkron fungsi jumlah() { ubah j = 0; untuk tunggu (tetap x dari aliran()) { j += x; } kembalikan j; }
     jumlah().then(j => konsol.catat("jumlah", j));
     tetap tambah = (a, b = a) => a + b;
     konsol.catat(tambah(2), (fungsi () { kembalikan 8; })(), (k => ({ a: 1 })[k])("a"), (kosong bila_kosong (x => x + 1))(1));
     fungsi buat(opsi) { kembalikan opsi; }
     tetap panggil = buat;
     konsol.catat(json.ke_teks(panggil(judul: "x", isi: [1])));`,
    ["0,1,a,b", "4 8 1 2", '{"judul":"x","isi":[1]}', "jumlah 3"],
  ],
  [
    "classes",
    `kelas Bentuk {
       #nama; statis jumlah = 0; sisi = 0;
       statis { Bentuk.awal = Bentuk.jumlah; }
       konstruktor(nama) { ini.#nama = nama; Bentuk.jumlah++; }
       ambil nama() { kembalikan ini.#nama; }
       atur nama(baru_) { ini.#nama = baru_.pangkas(); }
       luas() { kembalikan 0; }
       statis adalah(o) { kembalikan #nama dalam o; }
       pembangkit isi() { hasilkan ini.#nama; }
     }
     kelas Persegi turunan Bentuk {
       konstruktor(sisi) { induk("persegi"); ini.sisi = sisi; }
       luas() { tetap dasar = () => induk.luas(); kembalikan dasar() + ini.sisi ** 2; }
       coba_() { kembalikan [induk.luas?.(), induk.tiada?.()]; }
     }
     tetap p = baru Persegi(3);
     konsol.catat(p.nama, p.luas(), p.coba_(), Bentuk.adalah(p), Bentuk.adalah({}), [...p.isi()], Bentuk.jumlah, Bentuk.awal);
     p.nama = " kotak ";
     tetap K = kelas turunan Persegi { luas() { kembalikan -1; } };
     konsol.catat(p.nama, baru K(1).luas(), p instans_dari Bentuk);
     tetap dasar = { halo() { kembalikan "halo " + ini.siapa; } };
     tetap anak = { siapa: "kami", halo() { kembalikan induk.halo() + (induk.halo?.() bila_kosong "") + "!"; } };
     objek.gabung(anak, {});
     Object.setPrototypeOf(anak, dasar);
     konsol.catat(anak.halo());`,
    ["persegi 9 0, true false persegi 1 0", "kotak -1 true", "halo kamihalo kami!"],
  ],
  [
    "a value's own members win over the Indonesian aliases",
    `tetap larik_ = [3, 1, 2];
     larik_.tambah(4);
     konsol.catat(larik_.panjang, larik_.urutkan().petakan(x => x * 2), "abc".panjang, "abc".huruf_besar());
     tetap kotak = { panjang: 7, tambah(x) { kembalikan ini.panjang + x; } };
     konsol.catat(kotak.panjang, kotak.tambah(1));
     kotak.panjang = 9; kotak.ukuran = 1; larik_.panjang = 1;
     konsol.catat(kotak.panjang, json.ke_teks(kotak), larik_);
     ubah dipanggil = 0;
     fungsi ambil_() { dipanggil++; kembalikan larik_; }
     ambil_().panjang++; ambil_().tambah(5); ambil_().panjang;
     konsol.catat(dipanggil, baru Peta([[1, 2]]).ukuran, baru Himpunan([1]).punya(1));`,
    ["4 2,4,6,8 3 ABC", "7 8", '9 {"panjang":9,"ukuran":1} 1', "3 1 true"],
  ],
  [
    "a class that extends a JavaScript class reaches its methods under their Indonesian names",
    `kelas Tumpukan turunan Larik {
       tambah(...isi) { kembalikan induk.tambah(...isi) * 10; }
       petakan(f) { kembalikan induk.petakan?.(f); }
     }
     tetap t = baru Tumpukan();
     konsol.catat(t.tambah(1, 2), t.petakan(x => x + 1).gabung());
     kelas PetaDobel turunan Peta { ambil ukuran() { kembalikan induk.ukuran * 2; } }
     konsol.catat(baru PetaDobel([[1, 2]]).ukuran);
     kelas A { panjang() { kembalikan 1; } }
     kelas B turunan A { panjang() { kembalikan induk.panjang() + 1; } }
     konsol.catat(baru B().panjang());`,
    ["20 2,3", "2", "2"],
  ],
  [
    "optional chains skip what follows a missing value",
    `ubah dipakai = 0;
     tetap f = () => { dipakai++; kembalikan "k"; };
     tetap o = { a: { b(x) { kembalikan ini.c + x; }, c: 1 }, n: kosong };
     konsol.catat(o?.a?.b(2), o.n?.a.b.c(f()), o.n?.[f()], o.a.tiada?.(f()), o.a.b?.(5), o.a["b"]?.(6), dipakai);
     konsol.catat(o.tiada?.x bila_kosong "bawaan", (o.n?.x) sama_dengan tak_terdefinisi, "teks"?.panjang);
     konsol.catat?.("ya"); konsol?.catat("juga"); Larik.tiada?.(f()); konsol.catat(Larik.from?.("ab"), dipakai);
     konsol.catat((o?.a?.b)(2), (o?.a.b)?.(2), (o.n?.b)?.(f()), ([1, 2]?.gabung)("+"), dipakai);
     coba { (o.n?.b)(1); } tangkap (e) { konsol.catat(e.name); }`,
    [
      "3 undefined undefined undefined 6 7 0",
      "bawaan true 4",
      "ya",
      "juga",
      "a,b 0",
      "3 3 undefined 1+2 0",
      "TypeError",
    ],
  ],
  [
    "templates and html",
    `tetap nama = "<Ani>";
     tetap isi = [1, 2].petakan(n => html { <li>{{ n }}</li> });
     konsol.catat(\`a\${nama}\${\`\${1 + 1}\`}\\\${x}
b\\t\`, "\\u{41}\\x42");
     konsol.catat(html { <a href="{{ "javascript:x" }}" title="{{ nama }}">{{ nama }}</a><ul>{{ isi }}</ul> });`,
    [
      "a<Ani>2${x}\nb\t AB",
      '<a href="#diblokir" title="&lt;Ani&gt;">&lt;Ani&gt;</a><ul><li>1</li><li>2</li></ul>',
    ],
  ],
];

test.each(PROGRAM)("%s", async (_nama, sumber, keluaran) => {
  expect(await jalankan(sumber)).toEqual(keluaran);
});

test.each([
  ["a condition", 'fungsi f(a) {\n  jika (a) { }\n  atau_jika (\n    tiada) { }\n}\nf("");', 3],
  ["behind a callback", "(() => {\n  kosong;\n})(\n  tiada);", 4],
  ["a property", "tetap o = {\n  a: 1,\n  b: [\n    tiada,\n  ],\n};", 4],
  ["an argument", 'isNaN(\n  "a", 1,\n  tiada\n);', 3],
  ["a named argument", "isNaN(\n  a: 1,\n  b: tiada\n);", 3],
  ["a part of a condition", "jika (\n  benar dan\n  tiada.x\n) { }", 3],
  ["a branch", "tetap a = {};\ntetap b = a.c\n  ? 1\n  : tiada;", 4],
  ["a member", "tetap a = {};\na\n  .b\n  .panjang;", 4],
  ["a method", "tetap a = {};\n[\n  1\n].petakan(n => n)\n  .b()\n  .c();", 5],
  ["behind ?.", "tetap a = { b: 1 };\na?.b\n  .c\n  .d();", 4],
  ["a returned value", "tetap a = {};\n(() => {\n  kembalikan (\n    a.b.c\n  );\n})();", 4],
  ["an arrow function", "tetap f = a =>\n  a.b.panjang;\nf({});", 2],
  ["a template", "`a\n${1}\n${tiada}`;", 3],
  ["behind a class", "[kelas {\n  m() {\n    1;\n  }\n}, tiada];", 5],
  ["a field", "kelas A {\n  m() {\n    1;\n  }\n  a = tiada;\n}\nbaru A();", 5],
  ["a parameter", "kelas A {\n  m() {\n    1;\n  }\n  n(a = tiada) { }\n}\nbaru A().n();", 5],
  ["a clause", "pilih (1) {\n  kasus 2:\n    berhenti;\n  kasus tiada:\n}", 4],
  ["the end of a loop", "lakukan {\n  1;\n\n} selama (tiada);", 4],
  ["a pattern", "coba {\n  lempar {};\n\n} tangkap ({ a = tiada }) { }", 4],
])("an error of the running program leads back to its Kawung line: %s", (_nama, sumber, letak) => {
  const { kode, peta } = ekstrakPetaBaris(kompilasi(sumber, { penandaBaris: true }));
  // One line stands before the code.
  const baris = tangkap(() => skrip(kode).runInThisContext()).match(/evalmachine[^:]*:(\d+)/)?.[1];
  expect(cariBarisIndo(peta, Number(baris) - 1)).toBe(letak);
});

function tangkap(kerja: () => void): string {
  try {
    kerja();
  } catch (galat) {
    return galat instanceof Error ? String(galat.stack) : "";
  }
  return "";
}

test("a long program runs to its end", async () => {
  const keluaran = await jalankan(programPanjang(1000));
  expect(keluaran.filter((baris) => baris.startsWith("Harga dari aliran:")).length).toBeGreaterThan(
    3,
  );
});
