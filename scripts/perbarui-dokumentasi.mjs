// Runs the examples of the documentation and writes what they print now below them. Arguments name
// single documents: `npm run docs -- dasar alur`.
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { bacaIsi, FOLDER_ISI, muatPerkakas } from "./dokumentasi.mjs";

const { susunDokumentasi, perbaruiContoh } = await muatPerkakas();
const isi = bacaIsi();
const dipilih = process.argv.slice(2);
const asing = dipilih.filter((id) => !Object.hasOwn(isi, id));
if (asing.length > 0) {
  console.error(`Dokumen tidak ada: ${asing.join(", ")}`);
  process.exit(2);
}

const { halaman, salah } = susunDokumentasi(isi);
for (const satu of halaman) {
  if (dipilih.length > 0 && !dipilih.includes(satu.id)) continue;
  const hasil = await perbaruiContoh(isi[satu.id], satu);
  salah.push(...hasil.salah);
  if (hasil.teks === isi[satu.id]) continue;
  writeFileSync(join(FOLDER_ISI, `${satu.id}.md`), hasil.teks);
  console.log(`${satu.id}.md diperbarui.`);
}
if (salah.length > 0) console.error(salah.join("\n"));
process.exit(salah.length > 0 ? 1 : 0);
