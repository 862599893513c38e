import fuzzysort from "fuzzysort";
import { rankFiles } from "../src/screens/quick-open/ranking.ts";
import { jalurProyek } from "./bantuan/proyek.ts";
import { type Baris, rasioWaktu } from "./baris.ts";

const JUMLAH_NAMA = 10_000;
/** As it is typed, letter by letter. */
const KETIKAN = ["halaman pesanan12", "modul3 barang", "hgjml"].flatMap((kata) =>
  Array.from(kata, (_, i) => kata.slice(0, i + 1)),
);

/** Both rank all names that match, the other tool on targets that it has prepared before. */
export async function ukurPalet(): Promise<Baris[]> {
  const jalur = jalurProyek(JUMLAH_NAMA);
  const siap = jalur.map((satu) => fuzzysort.prepare(satu));
  const semua = { limit: 0, threshold: 0 };
  return [
    {
      nama: `Urutkan ${JUMLAH_NAMA} nama tiap huruf`,
      nilai: rasioWaktu(
        () => KETIKAN.map((kata) => rankFiles(jalur, kata)),
        () => KETIKAN.map((kata) => fuzzysort.go(kata, siap, semua)),
      ),
      batas: 1,
      satuan: "× waktu fuzzysort",
    },
  ];
}
