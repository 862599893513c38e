import type { Blok, Pernyataan } from "../../inti/simpul.ts";
import { telusuri } from "../../inti/telusur.ts";

/** Whether a statement list always jumps away at its end, so that nothing runs on behind it. */
export function berakhirPasti(daftar: readonly (Pernyataan | Blok)[] | null | undefined): boolean {
  const terakhir = daftar?.at(-1);
  switch (terakhir?.tipe) {
    case "Berhenti":
    case "Lanjut":
    case "Kembalikan":
    case "Lempar":
      return true;
    case "Blok":
      return berakhirPasti(terakhir.badan);
    case "Jika":
      return (
        terakhir.cabangLain !== null &&
        berakhirPasti(terakhir.badanJika) &&
        berakhirPasti([terakhir.cabangLain])
      );
    case "Coba": {
      const { badan, tangkap, akhirnya } = terakhir;
      if (berakhirPasti(akhirnya?.badan)) return true;
      return berakhirPasti(badan) && (tangkap === null || berakhirPasti(tangkap.badan));
    }
    case "Pilih": {
      // A `berhenti` only leaves the choice itself.
      const { klausa } = terakhir;
      if (klausa.some(({ badan }) => adaBerhenti(badan))) return false;
      return klausa.some(({ jenis }) => jenis === "bawaan") && berakhirPasti(klausa.at(-1)?.badan);
    }
    case "Selama": {
      const { kondisi, badan } = terakhir;
      return kondisi.tipe === "Boolean" && kondisi.nilai === "true" && !adaBerhenti(badan);
    }
    default:
      return false;
  }
}

function adaBerhenti(daftar: readonly Pernyataan[]): boolean {
  let ada = false;
  telusuri(daftar, ({ tipe }) => {
    ada ||= tipe === "Berhenti";
  });
  return ada;
}
