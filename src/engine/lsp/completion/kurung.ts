/** Which bracket belongs to which, in tokens that have no tree yet. */
import type { TipeToken, Token } from "../../inti/token.ts";

const PEMBUKA: ReadonlySet<TipeToken> = new Set(["LPAREN", "LBRACE", "LBRACKET"]);
const PENUTUP: ReadonlySet<TipeToken> = new Set(["RPAREN", "RBRACE", "RBRACKET"]);

export function apakahPembuka(tipe: TipeToken): boolean {
  return PEMBUKA.has(tipe);
}

export function apakahPenutup(tipe: TipeToken): boolean {
  return PENUTUP.has(tipe);
}

/** The index of the bracket that the one at an index closes; the same index for any other token, -1 without one. */
export function pembukaDari(tokens: readonly Token[], penutup: number): number {
  let tertutup = 0;
  for (let i = penutup; i >= 0; i--) {
    if (apakahPenutup(tokens[i].tipe)) tertutup++;
    else if (apakahPembuka(tokens[i].tipe)) tertutup--;
    if (tertutup <= 0) return i;
  }
  return -1;
}

/** The same for the bracket that closes the one at an index. */
export function penutupDari(tokens: readonly Token[], pembuka: number): number {
  let terbuka = 0;
  for (let i = Math.max(0, pembuka); i < tokens.length; i++) {
    if (apakahPembuka(tokens[i].tipe)) terbuka++;
    else if (apakahPenutup(tokens[i].tipe)) terbuka--;
    if (terbuka <= 0) return i;
  }
  return -1;
}
