/** Runs the measurements that the arguments name, or all, and fails when a ratio is above its limit. */
import type { Baris } from "./baris.ts";

const UKURAN = import.meta.glob<Record<string, () => Promise<Baris[]>>>([
  "./*.ts",
  "!./*.d.ts",
  "!./baris.ts",
  "!./utama.ts",
]);

const dipilih = process.argv.slice(2);
let lewat = 0;

for (const [berkas, muat] of Object.entries(UKURAN)) {
  const nama = berkas.slice(2, -3);
  if (dipilih.length > 0 && !dipilih.includes(nama)) continue;
  console.log(`\n${nama}`);
  for (const [ekspor, ukur] of Object.entries(await muat())) {
    if (!ekspor.startsWith("ukur")) continue;
    for (const baris of await ukur()) {
      const sah = baris.nilai <= baris.batas;
      if (!sah) lewat++;
      const angka = baris.nilai.toFixed(3).padStart(8);
      console.log(
        `${sah ? "✓" : "✖"} ${angka} (batas ${baris.batas}) ${baris.nama}, ${baris.satuan}`,
      );
    }
  }
}

if (lewat > 0) console.error(`\n${lewat} ukuran melewati batasnya.`);
// A page of the app that was measured in this process would go on asking for its host, which has ended.
process.exit(lewat > 0 ? 1 : 0);
