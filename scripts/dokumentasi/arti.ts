/**
 * What a document says about the names of a reference table, one on each line:
 *
 *     panjang `menu.panjang`: Banyaknya huruf → `9`
 *
 * The example and its result may be missing; so may the meaning where the engine has one.
 */

/** A fault in what a document says; whoever knows the line reports it. */
export class KesalahanTulisan extends Error {
  override readonly name = "KesalahanTulisan";
}

export interface Arti {
  nama: string;
  /** An expression that shows the name at work. */
  contoh?: string;
  /** Markdown. */
  arti?: string;
  /** What the example prints; empty before it ran for the first time. */
  hasil?: string;
}

const POLA_BARIS = /^([^\s:]+)(?: `([^`]+)`)?(?:: (.+?))?( →(?: `([^`]*)`)?)?$/;

export function bacaArti(teks: string): Arti[] {
  return teks
    .split("\n")
    .filter(Boolean)
    .map((mentah) => {
      const baris = mentah.trimEnd();
      const [, nama, contoh, arti, panah, hasil = ""] = POLA_BARIS.exec(baris) ?? [];
      if (nama === undefined || (panah && !contoh)) {
        throw new KesalahanTulisan(
          `Baris tabel berbentuk "nama: arti" atau "nama \`contoh\`: arti → \`hasil\`", bukan "${baris}"`,
        );
      }
      return { nama, contoh, arti, ...(panah && { hasil }) };
    });
}

export function tulisArti({ nama, contoh, arti, hasil }: Arti): string {
  return [
    nama,
    contoh === undefined ? "" : ` \`${contoh}\``,
    arti === undefined ? "" : `: ${arti}`,
    hasil === undefined ? "" : ` → \`${hasil}\``,
  ].join("");
}
