import type { TipeToken, Token } from "../token.ts";

const PENUTUP: Partial<Record<TipeToken, TipeToken>> = {
  LPAREN: "RPAREN",
  LBRACKET: "RBRACKET",
  LBRACE: "RBRACE",
};

const BELUM_DICARI = 0;
const TANPA_PENUTUP = -1;

/**
 * Finds the closing bracket of an opening one, so that the parser can look past a whole bracket
 * before it decides what the bracket is. A closing bracket of another kind than the innermost open
 * one is ignored. Only what is asked for is scanned, and no token is scanned twice.
 */
export class PetaPasangan {
  private readonly tokens: readonly Token[];
  private readonly hanyaKurung: boolean;
  /** By index of an opening bracket. No closing bracket has index 0, which means "not scanned yet". */
  private pasangan: Int32Array | null = null;

  /** With `hanyaKurung`, only parentheses are paired and other brackets play no part. */
  constructor(tokens: readonly Token[], hanyaKurung: boolean) {
    this.tokens = tokens;
    this.hanyaKurung = hanyaKurung;
  }

  /** Index of the token that closes the bracket at `pembuka`, or -1 when it never closes. */
  penutup(pembuka: number): number {
    this.pasangan ??= new Int32Array(this.tokens.length);
    if (this.pasangan[pembuka] === BELUM_DICARI) this.pindai(pembuka, this.pasangan);
    return this.pasangan[pembuka];
  }

  private pindai(pembuka: number, pasangan: Int32Array): void {
    const terbuka: number[] = [];
    for (let i = pembuka; i < this.tokens.length; i++) {
      const { tipe } = this.tokens[i];
      if (this.membuka(tipe)) {
        // Nothing behind a bracket that never closes can close the ones around it.
        if (pasangan[i] === TANPA_PENUTUP) break;
        if (pasangan[i] === BELUM_DICARI) terbuka.push(i);
        else i = pasangan[i];
      } else if (tipe === PENUTUP[this.tokens[terbuka[terbuka.length - 1]].tipe]) {
        pasangan[terbuka.pop() ?? pembuka] = i;
        if (terbuka.length === 0) return;
      }
    }
    for (const i of terbuka) pasangan[i] = TANPA_PENUTUP;
  }

  private membuka(tipe: TipeToken): boolean {
    return tipe === "LPAREN" || (!this.hanyaKurung && (tipe === "LBRACKET" || tipe === "LBRACE"));
  }
}
