import { gantiSepanjang, sisipSebelum } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "angka-bertitik";
export const bolehDiabaikan = false;

/** Nobody writes a decimal with three digits of which the last says nothing. */
const POLA_RIBUAN = /^[1-9]\d{0,2}\.\d\d0$/;

/** A phone's number, or that of a card: no amount begins with a zero and has so many digits. */
const POLA_NOMOR = /^0\d{5,}(?![\w.])/;
/** `17-08-1945`: written so close, with a year of our time, it is no calculation. */
const POLA_TANGGAL =
  /^(?:(\d{1,2})([-/])(\d{1,2})\2((?:19|20)\d\d)|((?:19|20)\d\d)-(\d\d)-(\d\d))(?![\w.])/;
/** Among such numbers, as they are measured, one with three digits is a decimal as well. */
const POLA_UKURAN = /^\d+\.\d\d[1-9]$/;

interface Tulisan {
  asli: string;
  pesan: string;
  /** It only lacks its quotes. */
  utuh?: true;
}

/** `15.000` is fifteen, and `0812…` loses its zero. */
export function periksa({ ast, sisaBaris }: KonteksAnalisis): Temuan[] {
  const semua = simpulBerjenis(ast, "Angka");
  const ukuran = semua.some(({ nilai }) => POLA_UKURAN.test(nilai));
  // Whoever writes one price so has written them all so.
  const semuaTitik = semua
    .filter(({ nilai }) => POLA_RIBUAN.test(nilai))
    .map(({ baris, kolom, nilai }) =>
      gantiSepanjang({ baris, kolom: kolom + nilai.indexOf(".") }, 1, ""),
    );
  return semua.flatMap(({ nilai, baris, kolom }): Temuan[] => {
    const sisa = sisaBaris({ baris, kolom });
    const tulisan = nomor(sisa) ?? tanggal(sisa);
    if (tulisan) {
      const { asli: nama, pesan, utuh } = tulisan;
      const ujung = [kolom, kolom + nama.length];
      const perbaikan = utuh && ujung.map((di) => sisipSebelum({ baris, kolom: di }, '"'));
      return [{ jenis: id, nama, pesan, baris, kolom, saran: null, perbaikan }];
    }
    if (ukuran || !POLA_RIBUAN.test(nilai)) return [];
    const ribuan = nilai.replace(".", "");
    const pesan = `Titik berarti desimal, jadi ${nilai} sama dengan ${Number(nilai)}. Ribuan ditulis tanpa titik: ${ribuan}.`;
    return [{ jenis: id, nama: nilai, pesan, baris, kolom, saran: null, perbaikan: semuaTitik }];
  });
}

function nomor(sisa: string): Tulisan | null {
  const asli = POLA_NOMOR.exec(sisa)?.[0];
  if (!asli) return null;
  const pesan = `Sebagai angka nomor ini kehilangan 0 di depannya. Tulis sebagai teks: "${asli}"`;
  return { asli, pesan, utuh: true };
}

/** In the form that `baru Tanggal` reads. */
function tanggal(sisa: string): Tulisan | null {
  const cocok = POLA_TANGGAL.exec(sisa);
  if (!cocok) return null;
  const [asli, hari = cocok[7], , bulan = cocok[6], tahun = cocok[5]] = cocok;
  // The month may stand before the day. Round amounts are calculated with.
  if (tahun === "2000" && !/[-/]0|^0/.test(asli)) return null;
  if (Number(hari) > 31 || Number(bulan) > 31) return null;
  const sebab = "Ini dihitung sebagai pengurangan atau pembagian. Tanggal ditulis sebagai teks";
  const teks =
    Number(bulan) > 12
      ? "tahun-bulan-hari"
      : `${tahun}-${bulan.padStart(2, "0")}-${hari.padStart(2, "0")}`;
  return { asli, pesan: `${sebab}: "${teks}"` };
}
