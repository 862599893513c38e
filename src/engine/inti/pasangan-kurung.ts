/** Which "(" and "{" the closing ones belong to, while tokens are read one after the other. */
import type { Token } from "./token.ts";

/** Everybody is named by the index of its token. */
export class PasanganKurung {
  private readonly kurungTerbuka: number[] = [];
  private readonly kurawalTerbuka: number[] = [];
  /** What each ")" and "}" so far has closed, or -1. */
  private readonly tertutup: number[] = [];

  /** The partner of the last ")" or "}", or -1. */
  get pembukaTerakhir(): number {
    return this.tertutup[this.tertutup.length - 1] ?? -1;
  }

  catat(tipe: Token["tipe"], indeks: number): void {
    if (tipe === "LPAREN") this.kurungTerbuka.push(indeks);
    else if (tipe === "LBRACE") this.kurawalTerbuka.push(indeks);
    else if (tipe === "RPAREN") this.tertutup.push(this.kurungTerbuka.pop() ?? -1);
    else if (tipe === "RBRACE") this.tertutup.push(this.kurawalTerbuka.pop() ?? -1);
  }

  /** Takes back the last token, which has this type. */
  batalkan(tipe: Token["tipe"]): void {
    if (tipe === "LPAREN") this.kurungTerbuka.pop();
    else if (tipe === "LBRACE") this.kurawalTerbuka.pop();
    else if (tipe === "RPAREN") this.bukaLagi(this.kurungTerbuka);
    else if (tipe === "RBRACE") this.bukaLagi(this.kurawalTerbuka);
  }

  private bukaLagi(terbuka: number[]): void {
    const pembuka = this.tertutup.pop() ?? -1;
    if (pembuka >= 0) terbuka.push(pembuka);
  }
}
