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

/** A jump out of an `akhirnya` block replaces what `coba` was about to return or throw. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const lompatan: Lompatan[] = [];
  const diperiksa = new Set<KlausaAkhirnya>();

  /** `dalamLoop`: a loop stands between the node and the innermost `akhirnya` around it. */
  const telusuriKlausa = (klausa: KlausaAkhirnya): void => {
    diperiksa.add(klausa);
    for (const pernyataan of klausa.badan) kumpulkan(pernyataan, false);
  };
  const kumpulkan = (simpul: Simpul, dalamLoop: boolean): void => {
    switch (simpul.tipe) {
      case "DeklarasiFungsi":
      case "FungsiEkspresi":
        return;
      case "Coba":
        for (const pernyataan of simpul.badan) kumpulkan(pernyataan, dalamLoop);
        if (simpul.tangkap?.pola) kumpulkan(simpul.tangkap.pola, dalamLoop);
        for (const pernyataan of simpul.tangkap?.badan ?? []) kumpulkan(pernyataan, dalamLoop);
        // The clause is walked here once, and not again when its own `coba` comes up.
        if (simpul.akhirnya) telusuriKlausa(simpul.akhirnya);
        return;
      case "Kembalikan":
      case "Lempar":
        lompatan.push(simpul);
        break;
      case "Berhenti":
      case "Lanjut":
        if (!dalamLoop) lompatan.push(simpul);
        break;
    }
    const loop = dalamLoop || apakahLoop(simpul);
    kunjungiAnak(simpul, (anak) => kumpulkan(anak, loop));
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
