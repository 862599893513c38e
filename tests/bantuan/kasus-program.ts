/** Programs with what they print and return, run on Node.js and in a browser page alike. */
import type { HasilProgram, OpsiProgram } from "../../src/engine/eksekusi/program.ts";
import { KASUS_BATAS } from "./kasus-batas.ts";

/**
 * One program and its expected outcome. jalankanKasus reads only opsi and program: its caller has
 * to put the files under the root beforehand and to compare the result with harapan. The table of
 * limits imports this as a type only, so the two modules do not need each other in a circle at run
 * time.
 */
export interface KasusProgram {
  /**
   * Title of the case. Where cases are made from rows, it joins a common beginning with the part
   * that differs, so that a failing row can be told from its neighbours.
   */
  nama: string;
  /** Relative path → text. */
  berkas: Record<string, string>;
  /** The file that is run. */
  program?: string;
  /**
   * Only these options are open to a case. The root and the console callback are left out of the
   * type because jalankanKasus sets them itself. Without opsi no limit is passed on, and the
   * program runs under whatever the engine does by default.
   */
  opsi?: Pick<OpsiProgram, "ketat" | "batasWaktuMs" | "batasTotalMs" | "permintaan">;
  /**
   * Has the same shape as what jalankanKasus returns, so the two can be compared as wholes. A
   * field that should not occur is left out here, not written as undefined: a program that prints
   * nothing has no konsol, and one that fails has no nilai.
   */
  harapan: HasilKasus;
}

export interface HasilKasus {
  /** "jenis|teks" for each call of the console. */
  konsol?: string[];
  /**
   * The value after a trip through JSON, so expectations are written as plain data, and markup as
   * its text. It is absent when the program returns undefined, but null is kept.
   */
  nilai?: unknown;
  /**
   * Taken from the engine's own result type, so that a change there shows up here when types are
   * checked. Present only if the run gave a response; a program can have both, as the case that
   * answers "Budi7" with status 201 expects the text in nilai and in respons.badan.
   */
  respons?: HasilProgram["respons"];
  /**
   * Name and message of the error in one text, such as "KesalahanEksekusi: a (baris 2)". The name
   * tells at which stage the program failed, and the line is part of the message, so a shifted
   * line number changes this text too.
   */
  galat?: string;
}

/**
 * The engine's entry is handed in instead of imported, which lets the same cases run in different
 * surroundings. It gets the full path of the program and must report failure by rejecting or
 * throwing, because that is what becomes galat.
 */
type Jalankan = (berkas: string, opsi: OpsiProgram) => Promise<HasilProgram>;

/** Fields without a result are absent, so that the outcome survives being sent as JSON. */
export async function jalankanKasus(
  jalankan: Jalankan,
  root: string,
  { opsi, program = "utama.indo" }: KasusProgram,
): Promise<HasilKasus> {
  // Filled by the callback while the program runs. It is declared outside the try, so that lines
  // printed before a failure are still there afterwards.
  const konsol: string[] = [];
  // Starts without fields, and each is added only once there is something to put in it.
  const hasil: HasilKasus = {};
  // Whatever the run throws, expected or not, becomes part of the outcome instead of rejecting
  // this function. A case that should succeed then shows the message of the error in its result.
  try {
    // The await has to stay inside the try: only then does a rejection reach the catch below. A
    // case without opsi spreads undefined, which adds nothing.
    const { nilai, respons } = await jalankan(`${root}/${program}`, {
      root,
      ...opsi,
      // Comes after the spread, so nothing in opsi could replace it. The kind is the engine's
      // word, not the program's: konsol.catat("jalan") arrives as "log|jalan", and
      // konsol.peringatan({ x: 1 }) as "warn|{ x: 1 }". The void drops the new length that push
      // returns.
      onKonsol: (jenis, teks) => void konsol.push(`${jenis}|${teks}`),
    });
    // Compared with undefined and not tested for truth, because 0, false, null and an empty text
    // are results that a case may expect.
    if (nilai !== undefined) hasil.nilai = nilai;
    // A test for truth is enough here, as a response is an object or missing.
    if (respons) hasil.respons = respons;
  } catch (galat) {
    // Anything can be rejected with, so a value that is no Error is turned into text as it is. For
    // an Error the name is put in front, which keeps a KesalahanAnalisis, raised in strict mode,
    // apart from a KesalahanEksekusi with the same message.
    hasil.galat = galat instanceof Error ? `${galat.name}: ${galat.message}` : String(galat);
  }
  // Stands after the try and catch, so it serves successful and failed runs alike. An empty list
  // would differ from the expectation of a silent program, which has no such field.
  if (konsol.length > 0) hasil.konsol = konsol;
  // Does here what sending does to a result from elsewhere, so one expectation fits both:
  // undefined inside an object vanishes, inside an array it becomes null, and objects lose their
  // class. It is outside the try, so a program returning a BigInt or a cyclic object would make
  // this function itself reject, not fill galat.
  return JSON.parse(JSON.stringify(hasil));
}

/**
 * The second argument holds the files that the program imports, under the same relative paths that
 * its pakai lines use, as in "komponen/kartu.kwg". A case whose main file has another name, like
 * the one with spaces in it, cannot use this: it lists its files itself and sets program.
 */
const utama = (teks: string, lain: Record<string, string> = {}) => ({
  "utama.indo": teks,
  ...lain,
});
export const KASUS_PROGRAM: readonly KasusProgram[] = [
  {
    nama: "konsol dan nilai akhir",
    berkas: utama('konsol.catat("a", [1, "b"]);\nkonsol.peringatan({ x: 1 });\nkembalikan 1 + 1;'),
    harapan: { konsol: ["log|a [ 1, 'b' ]", "warn|{ x: 1 }"], nilai: 2 },
  },
  {
    nama: "nama tuan rumah tidak terlihat",
    berkas: utama(
      "konsol.catat([jenis_dari process, jenis_dari globalThis, jenis_dari document, jenis_dari indexedDB].gabung());\nkonsol.catat(jenis_dari Math, jenis_dari URL);",
    ),
    harapan: { konsol: ["log|undefined,undefined,undefined,undefined", "log|object function"] },
  },
  {
    nama: "nama yang tersedia tidak diperingatkan",
    berkas: utama(
      'kembalikan structuredClone([baru URL("https://a.id/b").pathname, btoa("a"), atob("YQ==")]);',
    ),
    opsi: { ketat: true },
    harapan: { nilai: ["/b", "YQ==", "a"] },
  },
  {
    nama: "timer, mikrotugas, dan janji ditunggu",
    berkas: utama(
      'tunda(() => konsol.catat("tunda"), 20);\nantre_mikrotugas(() => konsol.catat("mikro"));\ntetap id = ulangi(() => { konsol.catat("ulang"); batalkan_tunda(id); }, 5);\nasinkron fungsi f() { tunggu kosong; kembalikan "janji"; }\nkembalikan f();',
    ),
    harapan: { konsol: ["log|mikro", "log|ulang", "log|tunda"], nilai: "janji" },
  },
  {
    nama: "komponen dengan slot menjadi markup, nilainya diloloskan",
    berkas: utama(
      'pakai Kartu dari "komponen/kartu.kwg";\ntetap isi = "<b>";\nkembalikan html { <main>{{ [1, 2].petakan(n => Kartu(judul: isi + n, slot: html { <i>{{ isi }}</i> })) }}</main> };',
      {
        "komponen/kartu.kwg":
          'komponen Kartu(judul):\n<p title="{{ judul }}">{{ judul }}<slot /></p>',
      },
    ),
    harapan: {
      nilai:
        '<main><p title="&lt;b&gt;1">&lt;b&gt;1<i>&lt;b&gt;</i></p><p title="&lt;b&gt;2">&lt;b&gt;2<i>&lt;b&gt;</i></p></main>',
    },
  },
  {
    nama: "kotak yang tidak tercentang, juga di dalam komponen",
    berkas: utama(
      'pakai Kotak dari "komponen/kotak.kwg";\nkembalikan html { <b hidden="{{ salah }}">{{ [benar, salah].petakan(n => Kotak(lunas: n)) }}</b> };',
      { "komponen/kotak.kwg": 'komponen Kotak(lunas):\n<input checked="{{ lunas }}">{{ lunas }}' },
    ),
    harapan: { nilai: '<b ><input checked="true">true<input >false</b>' },
  },
  {
    nama: "slot berupa larik markup disambung tanpa koma",
    berkas: utama(
      'pakai A dari "a.kwg";\nkembalikan A(slot: [1, 2].petakan(n => html { <i>{{ n }}</i> }));',
      { "a.kwg": "komponen A():\n<slot />" },
    ),
    harapan: { nilai: "<i>1</i><i>2</i>" },
  },
  {
    nama: "slot berupa teks diloloskan, juga yang ada di dalam larik",
    berkas: utama(
      'pakai A dari "a.kwg";\ntetap pesan = "<script>x()</script>";\nkembalikan [A(slot: pesan), A(slot: [pesan, html { <b>{{ pesan }}</b> }])].gabung("\\n");',
      { "a.kwg": "komponen A():\n<slot />" },
    ),
    harapan: {
      nilai:
        "&lt;script&gt;x()&lt;/script&gt;\n&lt;script&gt;x()&lt;/script&gt;<b>&lt;script&gt;x()&lt;/script&gt;</b>",
    },
  },
  ...(
    [
      [
        "{{ [{}].petakan(m => html {\n    <li>{{ m.harga.dolar }}</li>\n  }) }}",
        "TypeError: Cannot read properties of undefined (reading 'dolar') (baris 3)",
      ],
      [
        '{{ ["a", "b"].petakan(n => html {\n    <li>{{ n }}</li>\n  }) }}\n  <p>{{ tiada }}</p>',
        "ReferenceError: tiada is not defined (baris 5)",
      ],
      [
        '<p>{{ 1 }}</p>\n  <p title="{{ { a: 1 } }}"></p>',
        'TypeError: Objek tidak dapat ditampilkan langsung di html { } (hasilnya "[object Object]"): tampilkan propertinya, mis. {{ objek.nama }} (baris 3)',
      ],
      [
        "<p>{{ 1 }}</p>\n  <p>{{ [Janji.selesaikan(1)] }}</p>",
        'TypeError: Nilai ini masih janji: hasilnya belum ada. Tunggu dulu di dalam fungsi asinkron, mis. "tetap hasil = tunggu ambil();", lalu tampilkan {{ hasil }} (baris 3)',
      ],
    ] as const
  ).map(([isi, galat]) => ({
    nama: `galat di tengah halaman menyebut barisnya sendiri: ${isi}`,
    berkas: utama(`kembalikan html {\n  ${isi}\n};`),
    harapan: { galat: `KesalahanEksekusi: ${galat}` },
  })),
  {
    nama: "metode yang tidak ada, atau tidak mengerti argumennya, menyebut sebabnya",
    berkas: utama(
      [
        "5, n => n.tambah(1)",
        '"Sari", n => n.petakan(1)',
        '"Sari", n => n.panjang()',
        "{ jam: 5 }, n => n.jam()",
        "baru Peta(), n => n?.gabung()",
        "Janji.selesaikan([1]), n => n.petakan(1)",
        "kosong, n => n.tambah(1)",
        "[1], n => n.tambah(2)",
        '5000, n => n.ke_teks_lokal("id-ID", { mata_uang: "IDR" })',
        'baru Tanggal(0), n => n.ke_teks_tanggal_lokal("id-ID", { month: "long", timeZone: "UTC" })',
      ]
        .map((kasus) => `coba_(${kasus});`)
        .join("\n")
        .concat(
          "\nfungsi coba_(nilai, f) {\n  coba { konsol.catat(f(nilai)); } tangkap (e) { konsol.catat(e.pesan); }\n}",
        ),
    ),
    harapan: {
      konsol: [
        'log|Tidak ada metode "tambah" pada angka 5',
        'log|Tidak ada metode "petakan" pada teks "Sari"',
        'log|"panjang" pada teks "Sari" bukan metode, melainkan angka 4: tulis tanpa kurung "()"',
        'log|"jam" pada objek bukan metode, melainkan angka 5: tulis tanpa kurung "()"',
        'log|Tidak ada metode "gabung" pada Peta',
        'log|Nilai ini masih janji, belum hasilnya, maka tidak punya metode "petakan". Tunggu dulu di dalam fungsi asinkron, mis. "tetap hasil = tunggu ambil();"',
        'log|"tambah" diminta dari nilai yang kosong atau tak terdefinisi',
        "log|2",
        'log|Tidak ada pilihan bernama "mata_uang" di sini. Tulis mis. ke_teks_lokal("id-ID", { style: "currency", currency: "IDR" }), atau { day: "numeric", month: "long" } untuk tanggal',
        "log|Januari",
      ],
    },
  },
  {
    nama: "berkas dari Windows: BOM, CR LF, dan nama berspasi",
    program: "kopi é 'baru'.indo",
    berkas: {
      "kopi é 'baru'.indo":
        '\uFEFFpakai A dari "a.kwg"; // kartu\r\nkonsol.catat(`${A(x: 1)}`);\r\ntidak_ada();',
      "a.kwg": "\uFEFFkomponen A(x):\r\n<p>{{ x }}</p>",
    },
    harapan: {
      konsol: ["log|<p>1</p>"],
      galat: "KesalahanEksekusi: ReferenceError: tidak_ada is not defined (baris 3)",
    },
  },
  {
    nama: "impor komponen tanpa titik koma",
    berkas: utama('\npakai A dari "a.kwg"\nA();'),
    harapan: {
      galat:
        'KesalahanPemanggilKomponen: Impor komponen ditulis sendirian di satu baris dan ditutup titik koma: pakai A dari "a.kwg"; (baris 2)',
    },
  },
  {
    nama: "komponen bernama seperti objek bawaan",
    berkas: utama(
      'pakai Peta dari "peta.kwg";\nkembalikan html { {{ Peta(kota: "Bogor") }} {{ [..."ab"].panjang }} };',
      { "peta.kwg": "komponen Peta(kota):\n<i>{{ kota }}</i>" },
    ),
    harapan: { nilai: "<i>Bogor</i> 2" },
  },
  {
    nama: "variabel program bernama seperti komponen yang diimpor",
    berkas: utama('pakai Kartu dari "a.kwg";\ntetap Kartu = 1;\nkembalikan Kartu;', {
      "a.kwg": "komponen Kartu():",
    }),
    harapan: { nilai: 1 },
  },
  {
    nama: "komponen yang hilang baru salah saat dipanggil",
    berkas: utama('pakai A dari "a.kwg";\nkonsol.catat("jalan");\nA();'),
    harapan: {
      konsol: ["log|jalan"],
      galat:
        'KesalahanEksekusi: KesalahanPemanggilKomponen: Komponen "A" tidak ditemukan: berkas "a.kwg" tidak ada. Periksa path pada baris "pakai" dan ejaan nama berkasnya. (baris 3)',
    },
  },
  {
    nama: "pustaka dijalankan sekali, juga lewat ekspor ulang dan pustaka bawaan",
    berkas: utama(
      'pakai { naik sebagai tambah } dari "./hitung.indo";\npakai { naik, rupiah } dari "ulang.indo";\ntambah();\nkonsol.catat(naik(), rupiah(2500));',
      {
        "hitung.indo":
          'konsol.catat("muat");\nubah n = 0;\nekspor fungsi naik() { n++; kembalikan n; }',
        "ulang.indo":
          'ekspor { naik } dari "hitung.indo";\nekspor {\n  rupiah, // harga\n} dari "bawaan:angka";',
      },
    ),
    harapan: { konsol: ["log|muat", "log|2 Rp2.500"] },
  },
  {
    nama: "pustaka yang saling mengimpor",
    berkas: utama('pakai { a } dari "a.indo";', {
      "a.indo": 'pakai { b } dari "b.indo";\nekspor tetap a = b;',
      "b.indo": 'pakai { a } dari "a.indo";\nekspor tetap b = a;',
    }),
    harapan: {
      galat:
        "KesalahanEksekusi: KesalahanPustaka: Siklus impor pustaka: a.indo -> b.indo -> a.indo (pustaka tidak boleh saling mengimpor) (baris 1)",
    },
  },
  {
    nama: "halaman yang menjadi pustaka, dengan kembalikan di akhirnya",
    berkas: utama('pakai { a } dari "a.indo";\na();', {
      "a.indo": "ekspor fungsi a() { kembalikan 1; }\nkembalikan html { <p>{{ a() }}</p> };",
    }),
    harapan: {
      galat:
        "KesalahanEksekusi: KesalahanPustaka: Pustaka tidak dapat memakai 'kembalikan' di luar fungsi: pengimpornya menerima nama yang diekspor, bukan sebuah nilai (baris 2, kolom 1)",
    },
  },
  {
    nama: "galat di pustaka menyebut berkas dan barisnya",
    berkas: utama('pakai { f } dari "pustaka/a.indo";\nf();', {
      "pustaka/a.indo":
        '// utama.indo:1:1\n\nekspor fungsi f() {\n  lempar baru Galat("rusak");\n}',
    }),
    harapan: { galat: "KesalahanEksekusi: rusak (berkas pustaka/a.indo, baris 4)" },
  },
  {
    nama: "pemisah baris JavaScript di dalam teks tidak menggeser baris galat",
    berkas: utama('tetap a = "x\u2028y";\njs_asli {\n  // \u2029\n}\nlempar baru Galat("rusak");'),
    harapan: { galat: "KesalahanEksekusi: rusak (baris 5)" },
  },
  {
    nama: "galat di pustaka bawaan menyebut baris pemanggilnya",
    berkas: utama('pakai { potongan } dari "bawaan:larik";\n\npotongan([1], 0);'),
    harapan: {
      galat:
        "KesalahanEksekusi: RangeError: Ukuran potongan harus bilangan bulat mulai dari 1 (baris 3)",
    },
  },
  {
    nama: "lingkungan proyek, rahasia tidak tercetak",
    berkas: utama(
      'konsol.catat(lingkungan, lingkungan.angka("PORT"), lingkungan.API_KEY.panjang);\nlingkungan.wajib("TIDAK_ADA");',
      { ".env": "PORT=80\nAPI_KEY=abc\n" },
    ),
    harapan: {
      konsol: ["log|[Object: null prototype] { PORT: '80' } 80 3"],
      galat:
        'KesalahanEksekusi: Variabel lingkungan "TIDAK_ADA" wajib diisi tetapi belum ada di .env, .env.local, maupun variabel proses (lihat .env.contoh) (baris 2)',
    },
  },
  {
    nama: "permintaan dan respons",
    berkas: utama(
      'respons.kuki("a", 1);\nasinkron fungsi jawab() {\n  tetap f = tunggu permintaan.form();\n  kembalikan respons.teks(f.nama + permintaan.params.id, 201);\n}\nkembalikan jawab();',
    ),
    opsi: {
      permintaan: {
        metode: "POST",
        params: { id: "7" },
        badan: {
          tipe: "application/x-www-form-urlencoded",
          teks: "",
          form: { nilai: { nama: "Budi" }, daftar: {} },
        },
      },
    },
    harapan: {
      nilai: "Budi7",
      respons: {
        status: 201,
        badan: "Budi7",
        jenis: "text/plain; charset=utf-8",
        kuki: ["a=1; Path=/; SameSite=Lax; HttpOnly; Secure"],
      },
    },
  },
  {
    nama: "nilai awal di baris sendiri",
    berkas: utama("tetap o = kosong;\nfungsi f(\n  a = 1,\n  b = o.x\n) { }\nf();"),
    harapan: {
      galat: "KesalahanEksekusi: TypeError: Cannot read properties of null (reading 'x') (baris 4)",
    },
  },
  ...KASUS_BATAS,
  {
    nama: "rekursi tak berujung menyebut barisnya",
    berkas: utama("fungsi f(x) {\n  kembalikan f(x + 1) + 1;\n}\nf(1);"),
    harapan: {
      galat: "KesalahanEksekusi: RangeError: Maximum call stack size exceeded (baris 1)",
    },
  },
  {
    nama: "galat menyebut baris Kawung, juga di balik js_asli dan komentar",
    berkas: utama(
      '/* dua\nbaris */\njs_asli {\n  var a = 1;\n}\nklien {\n  pilih("a");\n}\ntidak_ada();',
    ),
    harapan: { galat: "KesalahanEksekusi: ReferenceError: tidak_ada is not defined (baris 9)" },
  },
  {
    nama: "js_asli tanpa titik koma di akhirnya",
    berkas: utama(
      "ubah a = 1;\nubah b = 2;\njs_asli {\n  b = 3\n}\n\n[a, b] = [b, a];\nkonsol.catat(a, b);",
    ),
    harapan: { konsol: ["log|3 1"] },
  },
  ...[
    ["teks", '"aduh"', "aduh"],
    ["kosong", "kosong", "null"],
    ["objek dengan pesan", "{ name: 'A', message: 3 }", "A: 3"],
    ["objek biasa", '{ kode: 404, pesan: "hilang" }', "{ kode: 404, pesan: 'hilang' }"],
    ["objek tanpa bentuk teks", "objek.buat(kosong)", "[Object: null prototype] {}"],
  ].map(([nama, nilai, pesan]) => ({
    nama: `yang dilempar bukan galat: ${nama}`,
    berkas: utama(`lempar ${nilai};`),
    harapan: { galat: `KesalahanEksekusi: ${pesan}` },
  })),
  {
    nama: "penolakan yang tidak ditangani menggagalkan program",
    berkas: utama('Janji.tolak(baru Galat("lupa"));'),
    harapan: { galat: "KesalahanEksekusi: lupa (baris 1)" },
  },
  {
    nama: "tugas yang gagal sebelum gilirannya ditunggu tetap dapat ditangani",
    berkas: utama(
      `asinkron fungsi tugas(ms) {
  tunggu baru Janji(selesai => tunda(selesai, ms));
  jika (ms < 9) { lempar baru Galat("gagal"); }
  kembalikan ms;
}
asinkron fungsi utama() {
  untuk (tetap janji dari [60, 1].petakan(tugas)) {
    coba { konsol.catat(tunggu janji); } tangkap (g) { konsol.catat(g.pesan); }
  }
}
kembalikan utama();`,
    ),
    harapan: { konsol: ["log|60", "log|gagal"] },
  },
  {
    nama: "galat punya pesan dalam bahasa Indonesia",
    berkas: utama("coba { kosong.a(); } tangkap (g) { konsol.catat(g.pesan); }"),
    harapan: { konsol: ['log|"a" diminta dari nilai yang kosong atau tak terdefinisi'] },
  },
  {
    nama: "mode ketat menolak peringatan",
    berkas: utama("lempar 1;"),
    opsi: { ketat: true },
    harapan: {
      galat:
        'KesalahanAnalisis: \'lempar\' dengan nilai literal (angka) tidak membawa jejak tumpukan dan baris asal. Lempar objek galat: lempar baru Error("pesan"); Bila disengaja dan aman, tulis "// abaikan-analisis: lempar-literal" tepat di baris atasnya. [mode ketat: peringatan dijadikan error]',
    },
  },
  {
    nama: "pustaka tidak dijalankan langsung",
    berkas: utama("\nekspor tetap a = 1;"),
    harapan: {
      galat:
        "KesalahanPustaka: Berkas ini berisi 'ekspor' sehingga merupakan PUSTAKA: impor lewat pakai { nama } dari \"jalur.indo\"; dari berkas lain. Pustaka tidak dapat dijalankan langsung (baris 2, kolom 1)",
    },
  },
  {
    nama: "nama milik program yang sama dengan kata, bawaan, atau nama JavaScript",
    berkas: utama(
      `pakai { Object, isi } dari "a.indo";
tetap json = json.ke_teks(isi);
tetap angka = ["2"].petakan(x => angka.urai_bulat(x));
fungsi pakai(x) { konsol.catat(x, json, Object, angka); }
fungsi impor(x) { pakai(x); }
pakai("a");
impor("b");`,
      { "a.indo": "ekspor kelas Object { }\nekspor tetap isi = [1];" },
    ),
    opsi: { ketat: true },
    harapan: { konsol: ["log|a [1] [class Object] [ 2 ]", "log|b [1] [class Object] [ 2 ]"] },
  },
  {
    nama: "markup tercetak sebagai teksnya",
    berkas: utama("tetap m = html { <b>a</b> };\nkonsol.catat(m, [m], json.ke_teks([m]));"),
    harapan: { konsol: [`log|<b>a</b> [ '<b>a</b>' ] ["<b>a</b>"]`] },
  },
  {
    nama: "jejak galat menyebut berkas dan baris program saja",
    berkas: utama(
      'pakai { f } dari "a.indo";\n\ntetap a = { b: [1, 2] };\ncoba {\n  f(a.b.panjang);\n} tangkap (g) {\n  konsol.catat(g.jejak);\n}',
      {
        "a.indo":
          'ekspor fungsi f(n) {\n  [1].petakan(() => { lempar baru Galat("a@b " + n); });\n}',
      },
    ),
    harapan: {
      konsol: ["log|Error: a@b 2\n    at a.indo:2\n    at f (a.indo:2)\n    at utama.indo:5"],
    },
  },
];
