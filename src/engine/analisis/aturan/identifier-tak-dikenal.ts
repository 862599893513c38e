import type { LangkahUntuk, Posisi } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import { cariSaran } from "../../util/jarak-edit.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { type Maksud, maksudNama } from "../util/maksud-nama.ts";
import { cariPelanggaranTdz, dideklarasikanDiRantaiFinal } from "../util/tdz.ts";

export const id = "identifier-tak-dikenal";
export const bolehDiabaikan = false;

/** Stands where a raw JavaScript block was taken out of the text. */
const PENANDA_JS_ASLI = /^__js_asli_\d+__$/;

/** A name that is declared nowhere and is no known global. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast, globalSah, kataJsAsli, tabel } = konteks;
  const apakahGlobal = (nama: string) =>
    globalSah.has(nama) || kataJsAsli.has(nama) || PENANDA_JS_ASLI.test(nama);
  const temuan: Temuan[] = [];
  const laporkan = pelapor(konteks, temuan);

  for (const [simpul, resolusi] of tabel.resolusi) {
    const { nama } = simpul;
    if (
      resolusi.asal !== "tidak-terdefinisi" ||
      // `jenis_dari` never fails on an unknown name.
      resolusi.operandJenisDari ||
      apakahGlobal(nama) ||
      // Declared further down: either fine, or reported as a use before the declaration.
      cariPelanggaranTdz(nama, resolusi) ||
      dideklarasikanDiRantaiFinal(nama, resolusi.scopeReferensi, resolusi.urutan)
    ) {
      continue;
    }
    laporkan(nama, simpul);
  }
  for (const { langkah } of simpulBerjenis(ast, "Untuk")) {
    const rujukan = tabel.rujukanLangkahUntuk.get(langkah);
    if (!rujukan || apakahMembacaNamanya(langkah) || apakahGlobal(langkah.nama)) continue;
    if (!dideklarasikanDiRantaiFinal(langkah.nama, rujukan.scopeReferensi)) {
      laporkan(langkah.nama, rujukan);
    }
  }
  return temuan;
}

/** In `i++` and `i += 1` the name is a reference like any other, in `i = …` it is not. */
function apakahMembacaNamanya({ nilai, namaBaris, namaKolom }: LangkahUntuk): boolean {
  const { baris, kolom } = nilai.tipe === "Biner" ? nilai.kiri : nilai;
  return baris === namaBaris && kolom === namaKolom;
}

function pelapor(
  konteks: KonteksAnalisis,
  temuan: Temuan[],
): (nama: string, letak: Posisi) => void {
  // A name that is misspelled the same way a thousand times is looked up once.
  const maksudDari = new Map<string, Maksud | null>();
  return (nama, { baris, kolom }) => {
    if (nama === "ini") {
      const pesan =
        '"ini" hanya bermakna di dalam fungsi atau metode (merujuk objek pemanggil); di tingkat atas ia tidak dikenal.';
      temuan.push({ jenis: id, nama, pesan, baris, kolom, saran: null });
      return;
    }
    let maksud = maksudDari.get(nama);
    if (maksud === undefined) {
      maksud = maksudNama(nama) ?? salahEja(nama, konteks);
      maksudDari.set(nama, maksud);
    }
    const petunjuk = maksud ? ` ${maksud.petunjuk}` : "";
    const pesan = `"${nama}" tidak dikenal: tidak dideklarasikan di file ini dan bukan global bawaan.${petunjuk}`;
    temuan.push({ jenis: id, nama, pesan, baris, kolom, saran: maksud?.saran ?? null });
  };
}

function salahEja(nama: string, konteks: KonteksAnalisis): Maksud | null {
  const saran = cariSaran(nama, konteks.kandidatSaran());
  return saran === null ? null : { saran, petunjuk: `Maksud Anda "${saran}"?` };
}
