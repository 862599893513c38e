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
  sama_dengan: "sama dengan|sama|adalah|ialah|yaitu|is|equals|eq|==|===",
  beda_dengan:
    "tidak sama dengan|tidak sama|bukan sama dengan|berbeda dengan|berbeda dari|beda dengan|beda dari|beda|bukan|tidak|is not|not|!=|!==|<>|=!|≠",
  dan: "and|serta|dan juga",
  atau: "or|atau juga",
  "%": "mod|modulo|sisa bagi",
  "/": "dibagi dengan|dibagi|bagi|per|div|:|÷",
  "*": "dikali dengan|dikalikan|dikali|kali|x|times|×",
  "+": "ditambah dengan|ditambah|tambah|plus",
  "-": "dikurangi dengan|dikurangi|dikurang|kurang|minus",
  "**": "dipangkatkan|pangkat|^",
  dalam: "in",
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
  jika: "if|kalau|bila|apabila|jikalau|seandainya|andai",
  atau_jika:
    "else if|elseif|elif|elsif|atau jika|atau kalau|melainkan jika|lain jika|lainnya jika|jika tidak jika|kalau tidak jika|selain itu jika|else jika",
  melainkan:
    "else|lain|lainnya|selain itu|selainnya|selain|jika tidak|kalau tidak|jika_tidak|sebaliknya|otherwise",
  untuk: "for|foreach|for each|untuk setiap|untuk tiap|untuk semua|untuk masing masing|setiap",
  selama: "while|selagi|sementara|ketika",
  pilih: "switch|match",
  kasus: "case",
  bawaan: "default",
  fungsi: "function|def|func|fun|fn|sub|procedure|prosedur|void",
  kelas: "class",
  ubah: "let|var|variabel|variable|int|integer|float|double|number|string|str|char|bool|boolean|dim|angka|teks|buat|misal|misalkan|isi|set",
  tetap: "const|konstanta|konstan|final|val",
  kembalikan: "return|kembali|balikan|kembalikanlah",
  lempar: "throw|raise",
  berhenti: "break|stop|hentikan",
  lanjut: "continue|lanjutkan|skip",
  coba: "try",
  tangkap: "catch|except",
  akhirnya: "finally",
  ekspor: "export",
});

/** What prints. */
export const SEBUTAN_CETAK: ReadonlySet<string> = new Set(
  "cetak tulis tulislah tampilkan tampil catat print println printf echo puts log write".split(" "),
);

function sebutan(baris: Readonly<Record<string, string>>): Sebutan {
  return new Map(
    Object.entries(baris).flatMap(([kawung, daftar]) =>
      daftar.split("|").map((satu): [string, string] => [satu, kawung]),
    ),
  );
}
