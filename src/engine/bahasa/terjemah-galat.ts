/**
 * What the script engine says about a failed program, in Indonesian. The rules are data, because
 * programs use them too: there they are evaluated as text, next to the program's own errors.
 */

import { ejaanMetode } from "./metode.ts";

/**
 * A pattern and what its match means; $1 is the first group that matched. The engines of the
 * browsers word one failure differently, so a rule may have several groups and no fixed ending.
 */
const ATURAN: readonly (readonly [pola: string, arti: string])[] = [
  ["^(.+?) is not defined$|^Can't find variable: (.+)$", '"$1" belum dideklarasikan'],
  // Before "not a function", with which the same words begin.
  [
    "^(?!__kwg_)([\\w.]+) is not a function or its return value is not iterable",
    "$1 bukan fungsi, atau hasilnya tidak dapat diulang",
  ],
  [
    "^\\{.*\\} is not iterable|^object is not iterable",
    "Objek tidak dapat diulang dengan 'dari': pakai 'dalam' untuk kuncinya, atau objek.nilai(...)",
  ],
  [
    "^.* or its return value is not iterable|^(?:number |string |boolean |object |function )?(.+?) is not (?:async )?iterable|^Spread syntax requires",
    "$1 tidak dapat diulang",
  ],
  [
    "^Promise resolver .* is not a function",
    "Janji dibuat dengan fungsi: baru Janji((selesai, gagal) => { ... })",
  ],
  // A method of a receiver that stands in a temporary: then the engine shows generated code instead of
  // a name.
  [
    "^(?:__kwg_.*|.*\\[(?:\\(intermediate value\\)|.* !== ).*\\]) is not a function",
    "Yang dipanggil di sini bukan fungsi: nilainya tidak punya metode itu",
  ],
  [
    "^(matematika|json(?=\\.ke_teks)|(?:angka|json|larik|objek|tanggal)(?=\\.(?:urai_|adalah_|dari_|sekarang)))\\.\\w+ is not a function",
    '"$1" di sini nama buatan program ini, bukan yang bawaan Kawung. Beri nilai itu nama lain',
  ],
  ["^(.*?) is not a function", "$1 bukan fungsi"],
  [
    "^Class constructor (.+?) cannot be invoked without 'new'|^class constructors must be invoked with 'new'|^Cannot call a class constructor|^Constructor (.+?) requires 'new'|^(\\w+) constructor cannot be invoked without 'new'|^calling (?:a builtin )?(\\w+) constructor without new",
    "$1 adalah kelas: buat objeknya dengan 'baru'",
  ],
  [
    "^Class extends value (.+?) is not a constructor",
    "Kelas hanya dapat menjadi turunan sebuah kelas, bukan $1",
  ],
  ["^(.+?) is not a constructor", "$1 bukan kelas, maka tidak dapat dipakai dengan 'baru'"],
  [
    "^Must call super constructor",
    "Konstruktor kelas turunan harus memanggil 'induk(...)' sebelum memakai 'ini'",
  ],
  ["^Super constructor may only be called once", "'induk(...)' hanya boleh dipanggil satu kali"],
  [
    "^Cannot (?:read|write) private member (#\\w+)",
    "$1 adalah anggota privat kelas lain: objek ini tidak memilikinya",
  ],
  [
    "^Cannot (?:read|set) propert(?:y|ies) .*\\((?:reading|setting) '(.+?)'\\)|^Cannot destructure property '(.+?)' of|^can't access property \"(.+?)\"|^(?:null|undefined) is not an object \\(evaluating '(.+?)'\\)",
    '"$1" diminta dari nilai yang kosong atau tak terdefinisi',
  ],
  [
    "^Cannot convert undefined or null to object",
    "Di sini harus ada sebuah objek, tetapi nilainya kosong atau tak terdefinisi",
  ],
  [
    "^Assignment to constant variable|^invalid assignment to const|^Attempted to assign to readonly",
    "Nilai yang dideklarasikan dengan 'tetap' tidak dapat diganti",
  ],
  [
    "^Cannot assign to read only property '(.+?)'|^Cannot (?:add|delete) property '?(.+?)'?(?:,| of )",
    '"$1" tidak dapat diubah: objek atau lariknya dibekukan',
  ],
  [
    "^Cannot set property (.+?) of .* which has only a getter",
    "\"$1\" hanya dapat dibaca: tidak ada 'atur' untuknya",
  ],
  [
    "^Cannot create property '(.+?)' on ",
    '"$1" tidak dapat disimpan di sini: hanya objek yang punya properti, bukan teks atau angka',
  ],
  [
    "^(?:Cannot access|can't access lexical declaration) '(.+?)' before initialization|^Cannot access uninitialized variable",
    '"$1" dipakai sebelum baris deklarasinya dijalankan',
  ],
  [
    "^Cannot use 'in' operator to search for '(.+?)' in",
    "'dalam' mencari kunci di sebuah objek; untuk teks dan larik pakai termasuk(...)",
  ],
  [
    "^Right-hand side of 'instanceof'|^Function has non-object prototype",
    "Sesudah 'instans_dari' harus ada sebuah kelas",
  ],
  [
    "^Maximum call stack size exceeded|^too much recursion",
    "Pemanggilan fungsi terlalu dalam (rekursi tanpa akhir?)",
  ],
  [
    "^Unexpected .*JSON|is not valid JSON|^JSON\\.parse: |^JSON Parse error: |in JSON at position",
    "Teks ini bukan JSON yang sah",
  ],
  [
    "^Converting circular structure to JSON|^cyclic object value",
    "Objek ini memuat dirinya sendiri, maka tidak dapat dijadikan JSON",
  ],
  [
    "^Reduce of empty array",
    "Larik ini kosong: beri kurangi(...) nilai awal sebagai argumen kedua, mis. kurangi((a, b) => a + b, 0)",
  ],
  [
    "^The comparison function must be|^Array\\.prototype\\.sort ",
    "urutkan(...) menerima fungsi yang membandingkan dua isi, mis. urutkan((a, b) => a - b)",
  ],
  [
    "^The normalization form should be",
    'normalisasi(...) menerima "NFC", "NFD", "NFKC", atau "NFKD"',
  ],
  ["^Object prototype may only be", "objek.buat(...) menerima sebuah objek, atau kosong"],
  ["^Invalid (?:typed )?array length", "Panjang larik harus bilangan bulat, mulai dari 0"],
  ["^Invalid count value: (.+)", "Jumlah pengulangan teks harus 0 atau lebih, bukan $1"],
  ["^Invalid string length", "Teks ini menjadi terlalu panjang"],
  ["^toFixed\\(\\) digits", "Jumlah angka di belakang koma harus 0 sampai 100"],
  ["^toPrecision\\(\\) argument", "Jumlah angka harus 1 sampai 100"],
  ["^Invalid time value", "Tanggal ini tidak sah: periksa teks atau angka asalnya"],
  ["^Invalid time zone specified: (.+)", 'Zona waktu "$1" tidak dikenal, mis. "Asia/Jakarta"'],
  ["^Invalid currency code : (.+)", 'Kode mata uang "$1" tidak dikenal, mis. "IDR"'],
  [
    "^Incorrect locale information|^Language ID should be",
    'Kode bahasa ini tidak dikenal, mis. "id-ID"',
  ],
  [
    "^Cannot mix BigInt|^Cannot convert a BigInt value to a number",
    "Angka besar (akhiran n) tidak dapat dihitung bersama angka biasa: ubah dulu salah satunya, mis. BigInt(5) atau Number(5n)",
  ],
  ["^Do not know how to serialize a BigInt", "Angka besar (akhiran n) tidak dapat dijadikan JSON"],
  ["^Division by zero", "Angka besar (akhiran n) tidak dapat dibagi nol"],
  [
    "^Iterator value (.+?) is not an entry object",
    "Di sini harus ada pasangan [kunci, nilai], bukan $1",
  ],
  ["^Invalid regular expression: (.+)", "Pola regex ini tidak sah: $1"],
  ["^Invalid flags supplied to RegExp constructor '(.*)'", 'Bendera regex "$1" tidak dikenal'],
  [
    "called with a non-global RegExp",
    "Regex untuk ganti_semua dan cocok_semua harus berbendera g, mis. /a/g",
  ],
  ["^URI malformed", "Alamat ini memuat tanda % yang tidak diikuti kode yang sah"],
  ["^Invalid URL", 'Alamat ini tidak lengkap, mis. "https://contoh.id/halaman"'],
  ["^All promises were rejected", "Semua janji gagal"],
  [
    "^A dynamic import callback was not specified|dynamically imported module",
    "import(...) tidak tersedia di program: pakai pustaka proyek dengan 'pakai'",
  ],
  // What only pages do.
  [
    "'([^']*)' is not a valid selector",
    '"$1" bukan pemilih yang sah: tulis "#id", ".kelas", atau nama sebuah tag',
  ],
  [
    "^Failed to fetch|^NetworkError when attempting|^Load failed$",
    "Alamat itu tidak dapat dihubungi. Periksa alamat dan sambungannya; situs lain juga harus mengizinkannya",
  ],
  ["exceeded the quota|^The quota has been exceeded", "Penyimpanan browser ini sudah penuh"],
  [
    "^Failed to (?:read|set) the '(?:\\w+Storage|cookie)' property|^The operation is insecure",
    "Browser ini tidak mengizinkan halaman menyimpan data",
  ],
  [
    "^Failed to execute '(.+?)' on .*is not of type '(?:Node|Element)'",
    '$1 di sini menerima sebuah elemen, mis. dokumen.buat("li")',
  ],
];

/** What scripts call values and classes that Kawung has words for. */
const KATA_NILAI: ReadonlyMap<string, string> = new Map([
  ["undefined", "tak_terdefinisi"],
  ["null", "kosong"],
  ["Map", "Peta"],
  ["Set", "Himpunan"],
  ["Promise", "Janji"],
  ["[object Array]", "Larik"],
  ["#<Object>", "Objek"],
]);

/** The translation, or null when no rule knows the message. */
export function terjemahkanPesan(pesan: string): string | null {
  for (const [pola, arti] of ATURAN) {
    const cocok = new RegExp(pola).exec(pesan);
    if (!cocok) continue;
    const nama = cocok.slice(1).find(Boolean) ?? "Nilai ini";
    return arti.replace("$1", () => KATA_NILAI.get(nama) ?? nama) + maksudMetode(pesan);
  }
  return null;
}

/** Names the method whose name was only written another way, such as `hurufBesar`. */
function maksudMetode(pesan: string): string {
  const metode = /\.(\w+) is not a function$/.exec(pesan)?.[1];
  const saran = metode === undefined ? null : ejaanMetode(metode);
  return saran === null ? "" : `. Maksud Anda "${saran}"?`;
}

/** Script text that gives every error the properties `pesan` and `jejak`. */
export function sumberRealm(): string {
  return `(function() {
  var aturan = ${JSON.stringify(ATURAN)};
  var kataNilai = new Map(${JSON.stringify([...KATA_NILAI])});
  function terjemahkan(pesan) {
    for (var i = 0; i < aturan.length; i++) {
      var cocok = new RegExp(aturan[i][0]).exec(pesan);
      if (cocok) {
        var nama = cocok.slice(1).find(Boolean) || "Nilai ini";
        return aturan[i][1].replace("$1", function() { return kataNilai.get(nama) || nama; });
      }
    }
    return pesan;
  }
  function pasang(nama, baca) {
    Object.defineProperty(Error.prototype, nama, {
      configurable: true,
      enumerable: false,
      get: baca,
      set: function(nilai) {
        Object.defineProperty(this, nama, {
          value: nilai, writable: true, configurable: true, enumerable: true
        });
      }
    });
  }
  pasang("pesan", function() { return terjemahkan(String(this.message)); });
  pasang("jejak", function() { return this.stack; });
})()`;
}
