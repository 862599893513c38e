/**
 * What the script engine says about a failed program, in Indonesian. The rules are data, because
 * programs use them too: there they are evaluated as text, next to the program's own errors.
 */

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
    "^.* or its return value is not iterable|^(.+?) is not iterable|^Spread syntax requires",
    "$1 tidak dapat diulang",
  ],
  // A member that has a JavaScript counterpart is chosen by an expression, and a receiver may stand
  // in a temporary: then the engine shows generated code instead of a name.
  [
    "^(?:__kwg_.*|.*\\[(?:\\(intermediate value\\)|.* !== ).*\\]) is not a function",
    "Yang dipanggil di sini bukan fungsi: nilainya tidak punya metode itu",
  ],
  ["^(.+?) is not a function", "$1 bukan fungsi"],
  [
    "^Class constructor (.+?) cannot be invoked without 'new'|^class constructors must be invoked with 'new'|^Cannot call a class constructor",
    "$1 adalah kelas: buat objeknya dengan 'baru'",
  ],
  [
    "^Cannot (?:read|set) propert(?:y|ies) .*\\((?:reading|setting) '(.+?)'\\)|^Cannot destructure property '(.+?)' of|^can't access property \"(.+?)\"|^(?:null|undefined) is not an object \\(evaluating '(.+?)'\\)",
    '"$1" diminta dari nilai yang kosong atau tak terdefinisi',
  ],
  [
    "^Assignment to constant variable|^invalid assignment to const|^Attempted to assign to readonly",
    "Nilai yang dideklarasikan dengan 'tetap' tidak dapat diganti",
  ],
  [
    "^(?:Cannot access|can't access lexical declaration) '(.+?)' before initialization|^Cannot access uninitialized variable",
    '"$1" dipakai sebelum baris deklarasinya dijalankan',
  ],
  [
    "^Maximum call stack size exceeded|^too much recursion",
    "Pemanggilan fungsi terlalu dalam (rekursi tanpa akhir?)",
  ],
  [
    "^Unexpected .*JSON|is not valid JSON|^JSON\\.parse: |^JSON Parse error: |in JSON at position",
    "Teks ini bukan JSON yang sah",
  ],
];

/** The translation, or null when no rule knows the message. */
export function terjemahkanPesan(pesan: string): string | null {
  for (const [pola, arti] of ATURAN) {
    const cocok = new RegExp(pola).exec(pesan);
    if (cocok) return arti.replace("$1", () => cocok.slice(1).find(Boolean) ?? "Nama ini");
  }
  return null;
}

/** Script text that gives every error the properties `pesan` and `jejak`. */
export function sumberRealm(): string {
  return `(function() {
  var aturan = ${JSON.stringify(ATURAN)};
  function terjemahkan(pesan) {
    for (var i = 0; i < aturan.length; i++) {
      var cocok = new RegExp(aturan[i][0]).exec(pesan);
      if (cocok) {
        var nama = cocok.slice(1).find(Boolean) || "Nama ini";
        return aturan[i][1].replace("$1", function() { return nama; });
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
