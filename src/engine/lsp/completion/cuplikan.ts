/** The snippets that completion offers where a statement may begin. */
import { type ItemDalam, JENIS, urutan } from "./item.ts";

/** Label, detail, snippet. */
type Baris = readonly [string, string, string];

const PERNYATAAN: readonly Baris[] = [
  ["jika", "kondisi (if)", "jika (${1:kondisi}) {\n\t$0\n}"],
  [
    "jika-melainkan",
    "kondisi dengan cabang lain (if/else)",
    "jika (${1:kondisi}) {\n\t$2\n} melainkan {\n\t$0\n}",
  ],
  [
    "untuk",
    "perulangan terhitung (for)",
    "untuk (ubah ${1:i} = 0; ${1:i} < ${2:jumlah}; ${1:i} += 1) {\n\t$0\n}",
  ],
  ["selama", "perulangan bersyarat (while)", "selama (${1:kondisi}) {\n\t$0\n}"],
  ["untuk-dari", "iterasi nilai (for-of)", "untuk (tetap ${1:x} dari ${2:daftar}) {\n\t$0\n}"],
  [
    "untuk-dalam",
    "iterasi nama properti (for-in)",
    "untuk (tetap ${1:kunci} dalam ${2:objek}) {\n\t$0\n}",
  ],
  [
    "lakukan-selama",
    "perulangan minimal sekali (do-while)",
    "lakukan {\n\t$0\n} selama (${1:kondisi});",
  ],
  [
    "pilih",
    "pilihan banyak cabang (switch)",
    "pilih (${1:ekspresi}) {\n\tkasus ${2:nilai}:\n\t\t$0\n\t\tberhenti;\n\tbawaan:\n\t\t\n}",
  ],
  ["fungsi", "deklarasi fungsi", "fungsi ${1:nama}(${2}) {\n\t$0\n}"],
  [
    "pembangkit fungsi",
    "fungsi pembangkit (generator; function*)",
    "pembangkit fungsi ${1:nama}(${2}) {\n\thasilkan ${3:nilai};$0\n}",
  ],
  ["kelas", "deklarasi kelas (class)", "kelas ${1:Nama} {\n\tkonstruktor(${2}) {\n\t\t$0\n\t}\n}"],
  [
    "kelas-turunan",
    "kelas turunan (class extends)",
    "kelas ${1:Nama} turunan ${2:Induk} {\n\tkonstruktor(${3}) {\n\t\tinduk(${3});$0\n\t}\n}",
  ],
  [
    "asinkron fungsi",
    "deklarasi fungsi asinkron (boleh memakai tunggu)",
    "asinkron fungsi ${1:nama}(${2}) {\n\t$0\n}",
  ],
  [
    "coba-tangkap",
    "penanganan galat (try/catch)",
    "coba {\n\t$1\n} tangkap (${2:galat}) {\n\t$0\n}",
  ],
  ["html", "blok HTML dengan interpolasi {{ ekspresi }}", "kembalikan html {\n\t$0\n};"],
];

const ATAS: readonly Baris[] = [
  ["pakai", "mengambil dari pustaka (import)", 'pakai { ${1:nama} } dari "${2}";$0'],
  ["klien", "kode yang berjalan di browser", "klien {\n\t$0\n}"],
];

const KLAUSA: readonly Baris[] = [
  ["kasus", "klausa nilai (case)", "kasus ${1:nilai}:\n\t$0\n\tberhenti;"],
  ["bawaan", "klausa bawaan (default)", "bawaan:\n\t$0"],
];

export const CUPLIKAN_PERNYATAAN = PERNYATAAN.map((baris) => cuplikan(baris, urutan(1, 0)));

/** For the file itself, outside of all blocks. */
export const CUPLIKAN_ATAS = ATAS.map((baris) => cuplikan(baris, urutan(1, 0)));

/** For the body of a `pilih`. */
export const CUPLIKAN_KLAUSA = KLAUSA.map((baris) => cuplikan(baris, urutan(0, 1)));

/** Typing the first word of the label finds it. */
function cuplikan([label, detail, insertSnippet]: Baris, urut: string): ItemDalam {
  const [filterText] = label.split(/[ -]/, 1);
  return {
    label,
    kind: JENIS.snippet,
    detail,
    sortText: urut + label,
    filterText,
    insertSnippet,
  };
}
