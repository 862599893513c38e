import bagian from "./program-panjang.indo?raw";

const BAGIAN = bagian.split(/^\/\/ ---\n/m);

/**
 * A program of about `baris` lines like one that people write. It runs on the server side, uses
 * every form of statement and expression but `ekspor`, and gives the analyzer nothing to report.
 */
export function programPanjang(baris: number): string {
  let program = "";
  let jumlah = 0;
  for (let putaran = 1; ; putaran++) {
    for (const satu of BAGIAN) {
      program += satu.replaceAll("_N", `_${putaran}`);
      jumlah += satu.split("\n").length - 1;
      if (jumlah >= baris) return program;
    }
  }
}
