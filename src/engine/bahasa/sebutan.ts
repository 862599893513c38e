/**
 * What people call the words and signs of Kawung who know them from English, another language, school
 * mathematics or everyday speech. Several words stand as they are written, signs without a blank.
 */

type Sebutan = ReadonlyMap<string, string>;

/** Between two values. */
export const SEBUTAN_OPERATOR: Sebutan = sebutan({
  ">=": "lebih dari atau sama dengan|lebih besar dari atau sama dengan|lebih besar atau sama dengan|lebih besar sama dengan|lebih dari sama dengan|=>|≥",
  "<=": "kurang dari atau sama dengan|lebih kecil dari atau sama dengan|lebih kecil atau sama dengan|lebih kecil sama dengan|kurang dari sama dengan|=<|≤",
  ">": "lebih besar dari|lebih besar daripada|lebih besar|lebih dari|lebih|di atas",
  "<": "lebih kecil dari|lebih kecil daripada|lebih kecil|kurang dari|di bawah",
  sama_dengan: "sama dengan|samadengan|sama|adalah|ialah|yaitu|is|equals|eq|==|===",
  beda_dengan:
    "tidak sama dengan|tidak sama|bukan sama dengan|berbeda dengan|berbeda dari|beda dengan|bedadengan|beda dari|beda|bukan|is not|!=|!==|<>|=!|≠",
  dan: "and|serta|dan juga",
  atau: "or|atau juga",
  "%": "mod|modulo|sisa bagi|sisa",
  "+=": "naik|bertambah|ditambahkan",
  "-=": "turun|berkurang",
  "/": "dibagi dengan|dibagi|bagi|÷",
  "*": "dikali dengan|dikalikan|dikali|kali|x|times|×",
  "+": "ditambah dengan|ditambah|tambah|plus",
  "-": "dikurangi dengan|dikurangi|dikurang|minus",
  "**": "dipangkatkan|pangkat|^",
});

/** Before a value. */
export const SEBUTAN_AWALAN: Sebutan = sebutan({ "!": "not|bukan|tidak" });

/** Between a new name and its value. */
export const SEBUTAN_ISI: Sebutan = sebutan({
  "=": "adalah|ialah|yaitu|menjadi|jadi|sebesar|berisi|diisi|is|:=|==|<-|=>|:",
});

/** Between the name and the list of an `untuk`. */
export const SEBUTAN_DARI: Sebutan = sebutan({ dari: "in|of|from|di|di dalam|pada|:|=" });

/** At the beginning of a statement, or of what goes on with one. */
export const SEBUTAN_PERNYATAAN: Sebutan = sebutan({
  jika: "if|kalau|kalo|klo|bila|apabila|jikalau|seandainya|andai",
  atau_jika:
    "else if|elseif|elif|elsif|atau jika|atau kalau|melainkan jika|lain jika|lainnya jika|jika tidak jika|kalau tidak jika|selain itu jika|else jika",
  melainkan:
    "else|lain|lainnya|selain itu|selainnya|selain|jika tidak|kalau tidak|jika_tidak|sebaliknya|otherwise",
  untuk: "for|utk|foreach|for each|untuk setiap|untuk tiap|untuk semua|untuk masing masing|setiap",
  selama: "while|selagi|sementara|ketika",
  pilih: "switch|match",
  kasus: "case",
  bawaan: "default",
  fungsi: "function|def|func|fun|fn|sub|procedure|prosedur|void",
  "asinkron fungsi":
    "async function|async fungsi|async def|asinkron function|async func|fungsi asinkron|fungsi async",
  kelas: "class",
  ubah: "let|var|variabel|variable|int|integer|float|double|number|string|str|char|bool|boolean|dim|angka|teks|buat|misal|misalkan|isi|set",
  tetap: "const|tetapkan|konstanta|konstan|final|val",
  kembalikan: "return|kembali|balikan|kembalikanlah",
  lempar: "throw|raise",
  berhenti: "break|stop|hentikan",
  lanjut: "continue|lanjutkan|skip",
  coba: "try",
  tangkap: "catch|except",
  akhirnya: "finally",
  ekspor: "export",
});

/** In front of a member of a class or of a declaration; what Kawung does without is empty. */
export const SEBUTAN_PENANDA: Sebutan = sebutan({
  statis: "static",
  ambil: "get",
  atur: "set",
  asinkron: "async",
  "": "public|private|protected|readonly|final|publik",
});

/** What a class calls itself and its base class. */
export const SEBUTAN_PEMILIK: Sebutan = sebutan({
  ini: "this|self",
  induk: "super|parent",
});

/** What prints. */
export const SEBUTAN_CETAK: ReadonlySet<string> = new Set(
  "cetak tulis tulislah tampilkan tampil catat print println printf echo puts log write alert".split(
    " ",
  ),
);

/** Members of values: what a name can mean, by the kind of value the first one that it has. */
export const SEBUTAN_ANGGOTA: ReadonlyMap<string, readonly string[]> = kebalikan({
  tambah: "tambahkan|masukan|masukkan|push|append|add|sisip|sisipkan|isi",
  masukkan: "tambah|tambahkan|masukan|push|append|isi",
  panjang: "ukuran|banyak|banyaknya|length|count|size|len",
  ukuran: "jumlah|panjang|banyak|length|count|len",
  buang_akhir: "hapus_akhir|pop",
  buang_awal: "hapus_awal|shift",
  huruf_besar: "kapital|besar|besarkan|kapitalkan|uppercase|upper|huruf_kapital",
  huruf_kecil: "kecil|kecilkan|lowercase|lower",
  gabung: "gabungkan|satukan|join|rangkai",
  urutkan: "urut|sortir|sort",
  balik: "balikkan|balikan|terbalik|putar",
  petakan: "peta|ubah|map",
  saring: "filter|saringlah",
  termasuk: "memuat|berisi|mengandung|ada|punya|contains|has",
  punya: "memuat|berisi|termasuk|ada",
  temukan: "cari|find",
  cari_indeks: "cari|indeks|posisi|index",
  ganti: "gantikan|tukar|ubah",
  bagi: "pisah|pisahkan|pecah|belah",
  potong: "iris|sebagian|ambil|substring|substr",
  pangkas: "rapikan|strip|bersihkan",
  untuk_setiap: "setiap|ulang|ulangi|each|foreach",
  kurangi: "reduce",
  ke_desimal: "bulatkan|desimal|round",
});

/** Functions that people expect to stand by themselves; in Kawung they follow a value. */
export const SEBUTAN_FUNGSI: Sebutan = sebutan({
  panjang: "len|length|count|size|banyak",
  huruf_besar: "upper|uppercase|kapital",
  huruf_kecil: "lower|lowercase",
  urutkan: "sort|sorted|urut",
});

/** Functions of the standard library, by the library and by what else people call them. */
export const FUNGSI_PUSTAKA: ReadonlyMap<string, { nama: string; pustaka: string }> = new Map(
  (
    [
      ["larik", "jumlahkan", "jumlah|total|sum"],
      ["larik", "rata_rata", "rata2|rerata|rataan|average|mean"],
      ["larik", "unik", "unique"],
      ["larik", "kelompokkan", "group"],
      ["angka", "rupiah", "rp|format_rupiah|uang"],
      ["angka", "format_angka", "format"],
      ["angka", "acak_bulat", "randint|acak_angka|angka_acak"],
      ["tanggal", "format_tanggal", "format_date"],
      ["tanggal", "nama_hari", "hari_ini"],
      ["teks", "kapital", "capitalize"],
      ["teks", "slug", "slugify"],
    ] as const
  ).flatMap(([pustaka, nama, lain]) =>
    [nama, ...lain.split("|")].map((satu): [string, { nama: string; pustaka: string }] => [
      satu,
      { nama, pustaka },
    ]),
  ),
);

/** Values. */
export const SEBUTAN_NILAI: Sebutan = sebutan({
  benar: "ya|yes|iya|betul|on",
  salah: "tidak|no|nggak|gak|off",
  kosong: "none|nil|nihil|tidak_ada",
});

/** What begins with an order that Kawung gives another way, with an example. */
export const SEBUTAN_PERINTAH: ReadonlyMap<string, string> = new Map([
  ...["int", "integer", "float", "double", "number"].map((satu): [string, string] => [
    satu,
    'Teks menjadi angka dengan angka.urai_bulat("5") atau angka.urai_desimal("2.5").',
  ]),
  ...["str", "string", "teks", "tostring"].map((satu): [string, string] => [
    satu,
    "Nilai menjadi teks dengan tanda `: `${nilai}`.",
  ]),
  ...["sleep", "wait", "delay", "jeda", "tidur"].map((satu): [string, string] => [
    satu,
    "Menunggu 5 detik ditulis: tunda(() => { … }, 5000);",
  ]),
  ...["now", "today", "date", "tanggal_sekarang"].map((satu): [string, string] => [
    satu,
    "Waktu sekarang ditulis: baru Tanggal()",
  ]),
]);

/** What asks the person at the keyboard a question. */
export const SEBUTAN_TANYA: ReadonlySet<string> = new Set(
  "input prompt tanya tanyakan baca scanf readline gets masukan masukkan confirm".split(" "),
);

/** What happens in a page, by the name that browsers have for it. */
export const SEBUTAN_PERISTIWA: Sebutan = sebutan({
  click: "klik|ketuk|tekan|sentuh|diklik|pencet|onclick",
  dblclick: "klik_ganda|klik ganda|dobel_klik",
  input: "ketik|isi|diketik|masukan|mengetik|oninput",
  change: "ubah|berubah|ganti|perubahan|onchange",
  submit: "kirim|dikirim|onsubmit",
  keydown: "tombol|tekan_tombol|onkeydown",
  load: "muat|dimuat|onload",
  scroll: "gulir|digulir|onscroll",
  focus: "fokus|onfocus",
  mouseover: "arahkan|lewat|hover|onmouseover",
});

/** The events that programs of pupils listen for; browsers know their names only in small letters. */
export const PERISTIWA_PERAMBAN: ReadonlySet<string> = new Set([
  ...SEBUTAN_PERISTIWA.values(),
  ..."keyup keypress mousedown mouseup mousemove mouseout mouseenter mouseleave".split(" "),
  ..."touchstart touchend touchmove pointerdown pointerup pointermove".split(" "),
  ..."blur reset resize contextmenu wheel drag drop paste copy play pause ended".split(" "),
]);

function kebalikan(
  baris: Readonly<Record<string, string>>,
): ReadonlyMap<string, readonly string[]> {
  const hasil = new Map<string, string[]>();
  for (const [kawung, daftar] of Object.entries(baris)) {
    for (const satu of daftar.split("|")) hasil.set(satu, [...(hasil.get(satu) ?? []), kawung]);
  }
  return hasil;
}

function sebutan(baris: Readonly<Record<string, string>>): Sebutan {
  return new Map(
    Object.entries(baris).flatMap(([kawung, daftar]) =>
      daftar.split("|").map((satu): [string, string] => [satu, kawung]),
    ),
  );
}
