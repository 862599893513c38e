import type {
  Berhenti,
  Kembalikan,
  KlausaAkhirnya,
  Lanjut,
  Lempar,
  Simpul,
} from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "akhirnya-tak-aman";

type Lompatan = Kembalikan | Lempar | Berhenti | Lanjut;

/** What stands between a node and the innermost `akhirnya` around it, where a jump may end. */
interface Penahan {
  loop: boolean;
  pilih: boolean;
  /** A `coba` that catches. */
  galat: boolean;
}

const TANPA_PENAHAN: Penahan = { loop: false, pilih: false, galat: false };

/** A jump out of an `akhirnya` block replaces what `coba` was about to return or throw. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const lompatan: Lompatan[] = [];
  const diperiksa = new Set<KlausaAkhirnya>();

  const telusuriKlausa = (klausa: KlausaAkhirnya): void => {
    diperiksa.add(klausa);
    for (const pernyataan of klausa.badan) kumpulkan(pernyataan, TANPA_PENAHAN);
  };
  const kumpulkan = (simpul: Simpul, penahan: Penahan): void => {
    switch (simpul.tipe) {
      case "DeklarasiFungsi":
      case "FungsiEkspresi":
        return;
      case "Coba":
        for (const pernyataan of simpul.badan) {
          kumpulkan(pernyataan, { ...penahan, galat: penahan.galat || simpul.tangkap !== null });
        }
        if (simpul.tangkap?.pola) kumpulkan(simpul.tangkap.pola, penahan);
        for (const pernyataan of simpul.tangkap?.badan ?? []) kumpulkan(pernyataan, penahan);
        // The clause is walked here once, and not again when its own `coba` comes up.
        if (simpul.akhirnya) telusuriKlausa(simpul.akhirnya);
        return;
      case "Kembalikan":
        lompatan.push(simpul);
        break;
      case "Lempar":
        if (!penahan.galat) lompatan.push(simpul);
        break;
      case "Berhenti":
        if (!penahan.loop && !penahan.pilih) lompatan.push(simpul);
        break;
      case "Lanjut":
        if (!penahan.loop) lompatan.push(simpul);
        break;
    }
    const dalam = {
      ...penahan,
      loop: penahan.loop || apakahLoop(simpul),
      pilih: penahan.pilih || simpul.tipe === "Pilih",
    };
    kunjungiAnak(simpul, (anak) => kumpulkan(anak, dalam));
  };

  for (const { akhirnya } of simpulBerjenis(ast, "Coba")) {
    if (akhirnya && !diperiksa.has(akhirnya)) telusuriKlausa(akhirnya);
  }
  return lompatan.map(buatTemuan);
}

function apakahLoop({ tipe }: Simpul): boolean {
  switch (tipe) {
    case "Untuk":
    case "UntukDari":
    case "UntukDalam":
    case "Selama":
    case "LakukanSelama":
      return true;
    default:
      return false;
  }
}

function buatTemuan({ tipe, baris, kolom }: Lompatan): Temuan {
  const nama = tipe.toLowerCase();
  const akibat =
    tipe === "Kembalikan" || tipe === "Lempar"
      ? "galat yang sedang naik hilang atau tergantikan. "
      : "alur loop pembungkus berubah dan galat yang sedang naik bisa hilang. ";
  const pesan = `'${nama}' di dalam blok 'akhirnya' menimpa hasil 'coba'/'tangkap': ${akibat}Pindahkan ke luar blok 'akhirnya'.`;
  return { jenis: id, nama, pesan, baris, kolom, saran: null };
}
