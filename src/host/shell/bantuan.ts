/** What `help` says. A phone shows some 46 characters in a line, so each command has its own. */
import { PERINTAH, type Perintah } from "./perintah.ts";

const LEBAR_PEMAKAIAN = 22;
/** Those that are used most come first. */
const { kwg, ls, tree, cat, head, cd, pwd, clear, history, ...lain } = PERINTAH;
const URUTAN = { kwg, ls, tree, cat, head, cd, pwd, ...lain, clear, history };

export const BANTUAN: readonly string[] = [
  "Konsol workspace virtual (bukan shell OS). Perintah:",
  ...Object.values(URUTAN).flatMap(barisPerintah),
  "Mendukung: kutip '…' dan \"…\" untuk nama berspasi; `>` dan `>>` mengalihkan keluaran ke berkas;",
  "`&&` dan `;` merangkai perintah (yang sesudah `;` tetap jalan walau rantai `&&` sebelumnya gagal);",
  "`#` memulai catatan; `~` untuk akar workspace; `--` di depan nama yang diawali `-`; Tab melengkapi;",
  "↑ dan ↓ menelusuri riwayat (ketikan yang belum dikirim tetap tersimpan).",
  "Keluaran cat, grep, dan tree dibatasi di panel; yang dialihkan ke berkas tetap utuh.",
  "tree dan grep -r melewati folder berat (node_modules dll.) kecuali disebut sendiri, mis. grep -r pola dist.",
  "* dan ? tidak memilih berkas: sebut namanya. Baris dengan | atau & tersendiri ditolak, kecuali di antara kutip '…'.",
  "Batas: tanpa proses OS, tanpa jaringan, tanpa node/npm: `kwg run` sebagai situs dan `kwg preview` jalan di Terminal sistem. Perubahan tersimpan di workspace aplikasi.",
];

/** What is too long for its column stands above what it is for. */
function barisPerintah({ pemakaian, ringkas }: Perintah): string[] {
  if (ringkas === undefined) return [];
  if (pemakaian.length <= LEBAR_PEMAKAIAN) {
    return [`  ${pemakaian.padEnd(LEBAR_PEMAKAIAN)}  ${ringkas}`];
  }
  return [`  ${pemakaian}`, `  ${"".padEnd(LEBAR_PEMAKAIAN)}  ${ringkas}`];
}
