/** Questions of programs to their host, which answers each under its number. */
import type { JawabanJaringan } from "./jaringan-program.ts";
import type { PesanJaringan, PesanJawaban, PesanKueri } from "./pesan.ts";
import type { Host } from "./sekitar-program.ts";

interface Penanya {
  lanjut: (hasil: unknown) => void;
  tolak: (pesan: string) => void;
}

export function hubungiHost(kirim: (pesan: PesanKueri | PesanJaringan) => void): {
  /** `dari` is the number of the run that asks, in a room that has several at a time. */
  host: (dari?: number) => Required<Host>;
  jawab: (pesan: PesanJawaban) => void;
} {
  const menunggu = new Map<number, Penanya>();
  let nomorTerakhir = 0;
  const tanya = (susun: (nomor: number) => PesanKueri | PesanJaringan) => {
    // Made now: a stack names only ten calls, and later the line that has asked is none of them.
    const galat = new Error();
    return new Promise<unknown>((lanjut, gagal) => {
      const tolak = (pesan: string) => gagal(Object.assign(galat, { message: pesan }));
      menunggu.set(++nomorTerakhir, { lanjut, tolak });
      kirim(susun(nomorTerakhir));
    });
  };
  return {
    host: (dari) => ({
      // The host knows which project's database is meant.
      kueri: (_root, koneksi, jenis, sql, parameter) =>
        tanya((kueri) => ({ kueri, dari, koneksi, jenis, sql, parameter })),
      ambil: (permintaan) =>
        tanya((ambil) => ({ ambil, dari, permintaan })) as Promise<JawabanJaringan>,
    }),
    jawab(pesan) {
      const penanya = menunggu.get(pesan.jawaban);
      menunggu.delete(pesan.jawaban);
      if ("galat" in pesan) penanya?.tolak(pesan.galat);
      else if ("hasil" in pesan) penanya?.lanjut(pesan.hasil);
    },
  };
}
