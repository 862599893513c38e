import type { Pilih } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { berakhirPasti } from "../util/akhir-alur.ts";
import { adaTakTerbaca } from "../util/tak-terbaca.ts";

export const id = "kasus-tembus";
export const butuhUtuh = true;

/** A clause that runs on into the next one, where the finding stands. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Pilih").flatMap(periksaPilih);
}

function periksaPilih({ klausa }: Pilih): Temuan[] {
  return klausa.slice(1).flatMap((berikut, i) => {
    const tembus = klausa[i];
    if (!tembus || tembus.badan.length === 0 || berakhirPasti(tembus.badan)) return [];
    if (adaTakTerbaca(tembus.badan)) return [];
    const pesan = `Badan '${tembus.jenis}' di baris ${tembus.baris} tidak diakhiri 'berhenti', 'lanjut', 'kembalikan' atau 'lempar', sehingga ikut menjalankan badan klausa ini (jatuh-tembus). Tambahkan 'berhenti;' bila tidak disengaja.`;
    const { jenis: nama, baris, kolom } = berikut;
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null }];
  });
}
