/** The parts of a script that an editor can fold. */
import { rentangBlok } from "../inti/parser.ts";
import type { Dokumen } from "./dokumen.ts";
import { modelDari } from "./model.ts";
import type { Lipatan } from "./protokol.ts";

const MAKS_LIPATAN = 5000;
const POLA_JS_ASLI = /^\s*js_asli\s*\{/;
const POLA_KLIEN = /^\s*klien\s*\{/;
const POLA_PENUTUP = /^\s*\}/;

export function lipatanDari(dokumen: Dokumen): Lipatan[] {
  const { siap, program, komponen } = modelDari(dokumen);
  if (!siap) return [];
  const daftar = new DaftarLipatan(dokumen.awalBaris.length);
  const isi = (baris: number) => dokumen.teksBaris(baris);

  tambahBlok(program.badan, daftar, isi);
  for (const { baris, akhir } of siap.blokJs) {
    if (POLA_JS_ASLI.test(isi(baris - 1)) && POLA_PENUTUP.test(isi(akhir))) {
      daftar.tambah(baris - 1, akhir - 1);
    }
  }
  for (const { baris, akhir } of siap.blokKlien) {
    if (POLA_KLIEN.test(isi(baris)) && POLA_PENUTUP.test(isi(akhir)))
      daftar.tambah(baris, akhir - 1);
  }
  const barisImpor = komponen.map(({ baris }) => baris - 1).sort((a, b) => a - b);
  for (let awal = 0, i = 1; i <= barisImpor.length; i++) {
    if (barisImpor[i] === barisImpor[i - 1] + 1) continue;
    daftar.tambah(barisImpor[awal], barisImpor[i - 1], "imports");
    awal = i;
  }
  return daftar.terurut();
}

/** Each pair of lines once. */
class DaftarLipatan {
  private readonly jumlahBaris: number;
  private readonly lipatan = new Map<string, Lipatan>();

  constructor(jumlahBaris: number) {
    this.jumlahBaris = jumlahBaris;
  }

  tambah(startLine: number, endLine: number, kind?: Lipatan["kind"]): void {
    const kunci = `${startLine}:${endLine}`;
    if (startLine < 0 || endLine <= startLine || endLine >= this.jumlahBaris) return;
    if (this.lipatan.size >= MAKS_LIPATAN || this.lipatan.has(kunci)) return;
    this.lipatan.set(kunci, kind ? { startLine, endLine, kind } : { startLine, endLine });
  }

  terurut(): Lipatan[] {
    return [...this.lipatan.values()].sort(
      (a, b) => a.startLine - b.startLine || a.endLine - b.endLine,
    );
  }
}

/** Nothing inside a statement with a syntax error folds: its braces are not known to match. */
function tambahBlok(
  badan: readonly object[],
  daftar: DaftarLipatan,
  isi: (baris: number) => string,
): void {
  const tumpukan: object[] = [badan];
  for (let kini = tumpukan.pop(); kini !== undefined; kini = tumpukan.pop()) {
    if ("tipe" in kini && kini.tipe === "Galat") continue;
    const rentang = Array.isArray(kini) ? rentangBlok(kini) : undefined;
    if (rentang?.akhir) {
      const [awal, akhir] = [rentang.awal.baris - 1, rentang.akhir.baris - 1];
      if (isi(awal).includes("{") && isi(akhir).includes("}")) daftar.tambah(awal, akhir - 1);
    }
    for (const nilai of Object.values(kini)) {
      if (typeof nilai === "object" && nilai !== null) tumpukan.push(nilai);
    }
  }
}
