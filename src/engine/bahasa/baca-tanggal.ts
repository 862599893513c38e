/**
 * What `baru Tanggal(nilai)` stands for. JavaScript reads "05/08/2024" as the 8th of May, "2024-02-30" as the 1st
 * of March and "Meja 5" as a day of 2001; and a day without a time begins for it in Greenwich, where west of it
 * the day before has not ended yet.
 */

/** A year, a month of it, or a day. */
const HARI = /^(\d{4})(?:-(\d{1,2})(?:-(\d{1,2}))?)?$/;
/** The same with a time, or as "2024/08/17". */
const HARI_LAIN = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:$|[T ]\d)/;
/** "17 Aug 2024", "Aug 17, 2024", and what dates themselves write: "Sat Aug 17 2024 …", "Sat, 17 Aug 2024 …". */
const DENGAN_NAMA_BULAN =
  /^(?:[a-z]{3},? )?(?:\d{1,2} )?(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)(?: \d{1,2},?)? \d{4}/i;
/** The months whose names begin otherwise in Indonesian. */
const BULAN_INDONESIA: Record<string, string> = { mei: "may", agu: "aug", okt: "oct", des: "dec" };

const CARA_TULIS = 'Tulis tahun-bulan-hari, mis. "1945-08-17"';

/** How refusals of a text begin that names no day, with that text. */
const DITOLAK =
  /^(?:Bukan tanggal: |Tanggal )(.*?)(?:\. Tulis| tidak ada di kalender|ini belum diisi)/;

/** The text that an error refuses for being no date; it may be empty. */
export function bukanTanggal(pesan: string): string | undefined {
  return DITOLAK.exec(pesan)?.[1];
}

/** In milliseconds since 1970, as all the language's dates count. Refuses what names no day, or two. */
export function bacaWaktu(nilai: unknown): number {
  if (nilai === undefined || nilai === null || nilai === "") {
    // The empty field of a form is the visitor's. What is none has been forgotten by the program.
    const belum = nilai === "" ? "Tanggal ini" : "Di sini harus ada tanggal, tetapi nilainya";
    throw new Error(
      `${belum} belum diisi. ${CARA_TULIS}.\nBila boleh kosong, tulis (hari ? format_tanggal(hari) : "")`,
    );
  }
  const waktu = typeof nilai === "string" ? bacaTeks(nilai.trim()) : Number(nilai);
  if (Number.isNaN(waktu)) throw new Error(`Bukan tanggal: ${String(nilai)}. ${CARA_TULIS}`);
  return waktu;
}

function bacaTeks(teks: string): number {
  const [, tahun, bulan = "1", hari = "1"] = HARI.exec(teks) ?? HARI_LAIN.exec(teks) ?? [];
  if (tahun === undefined) {
    const inggris = teks.replace(/([a-z]{3})[a-z]*/gi, (_, awal: string) => {
      return BULAN_INDONESIA[awal.toLowerCase()] ?? awal;
    });
    const [tanggal] = DENGAN_NAMA_BULAN.exec(inggris) ?? [];
    if (tanggal === undefined) return Number.NaN;
    const waktu = Date.parse(inggris);
    // JavaScript makes the 1st of July of "31 Juni 2026".
    const [hari] = /\b\d{1,2}\b/.exec(tanggal) ?? [];
    if (hari && waktu && new Date(tanggal).getDate() !== Number(hari)) throw tidakAda(teks);
    return waktu;
  }
  const [t, b, h] = [Number(tahun), Number(bulan) - 1, Number(hari)];
  const diGreenwich = new Date(0);
  diGreenwich.setUTCFullYear(t, b, h);
  if (diGreenwich.getUTCMonth() !== b || diGreenwich.getUTCDate() !== h) {
    throw tidakAda(teks);
  }
  if (!HARI.test(teks)) return Date.parse(teks);
  const diSini = new Date(0);
  diSini.setFullYear(t, b, h);
  diSini.setHours(0, 0, 0, 0);
  // The later one lies within that day here and in Greenwich, so `tanggal` and `ke_iso` both tell the day.
  return Math.max(diGreenwich.getTime(), diSini.getTime());
}

function tidakAda(teks: string): Error {
  return new Error(`Tanggal ${teks} tidak ada di kalender`);
}
