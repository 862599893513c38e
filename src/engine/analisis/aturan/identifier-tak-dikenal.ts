import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { cariSaran } from "../util/jarak-edit.ts";
import { cariPelanggaranTdz, dideklarasikanDiRantaiFinal } from "../util/tdz.ts";

export const id = "identifier-tak-dikenal";

/** Stands where a raw JavaScript block was taken out of the text. */
const PENANDA_JS_ASLI = /^__js_asli_\d+__$/;

/** A name that is declared nowhere and is no known global. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { globalSah, kataJsAsli, tabel } = konteks;
  const temuan: Temuan[] = [];
  // A name that is misspelled the same way a thousand times is looked up once.
  const saranNama = new Map<string, string | null>();
  for (const [{ nama, baris, kolom }, resolusi] of tabel.resolusi) {
    if (
      resolusi.asal !== "tidak-terdefinisi" ||
      // `jenis_dari` never fails on an unknown name.
      resolusi.operandJenisDari ||
      globalSah.has(nama) ||
      kataJsAsli.has(nama) ||
      PENANDA_JS_ASLI.test(nama) ||
      // Declared further down: either fine, or reported as a use before the declaration.
      cariPelanggaranTdz(nama, resolusi) ||
      dideklarasikanDiRantaiFinal(nama, resolusi.scopeReferensi, resolusi.urutan)
    ) {
      continue;
    }
    if (nama === "ini") {
      const pesan =
        '"ini" hanya bermakna di dalam fungsi atau metode (merujuk objek pemanggil); di tingkat atas ia tidak dikenal.';
      temuan.push({ jenis: id, nama, pesan, baris, kolom, saran: null });
      continue;
    }
    let saran = saranNama.get(nama);
    if (saran === undefined) {
      saran = cariSaran(nama, konteks.kandidatSaran());
      saranNama.set(nama, saran);
    }
    const maksud = saran === null ? "" : ` Maksud Anda "${saran}"?`;
    const pesan = `"${nama}" tidak dikenal: tidak dideklarasikan di file ini dan bukan global bawaan.${maksud}`;
    temuan.push({ jenis: id, nama, pesan, baris, kolom, saran });
  }
  return temuan;
}
