/** Looks at SQL no closer than is needed to tell what its statements are for. */

/** One step through SQL; what is not closed goes on to the end, so that no text takes long. */
const TOKEN_SQL =
  /\s+|--[^\n]*|\/\*[\s\S]*?(?:\*\/|$)|'[^']*(?:'|$)|"[^"]*(?:"|$)|`[^`]*(?:`|$)|\[[^\]]*(?:\]|$)|\w+|[\s\S]/g;
/** Statements that would open or write files which the connection does not name. */
const BERKAS_LAIN = new Set(["ATTACH", "DETACH", "VACUUM"]);

/** Throws when one of the statements is not for its own connection alone. */
export function periksaPernyataan(sql: string): void {
  if (awalPernyataan(sql).some(([kata = ""]) => BERKAS_LAIN.has(kata))) {
    throw new Error(
      "ATTACH, DETACH, dan VACUUM tidak didukung: kueri hanya untuk koneksinya sendiri",
    );
  }
}

/** The first words of each statement, in capitals. What stands in a trigger is part of it. */
export function awalPernyataan(sql: string): string[][] {
  const semua: string[][] = [];
  let awal: string[] = [];
  let dalamPemicu = false;
  const akhiri = () => {
    if (dalamPemicu) dalamPemicu = awal[0] !== "END";
    else if (awal.length > 0) {
      semua.push(awal);
      dalamPemicu = /^CREATE (?:TEMP(?:ORARY)? )?TRIGGER\b/.test(awal.join(" "));
    }
    awal = [];
  };
  for (const [token] of sql.matchAll(TOKEN_SQL)) {
    if (/^(?:\s|--|\/\*)/.test(token)) continue;
    if (token === ";") akhiri();
    else if (awal.length < 3) awal.push(token.toUpperCase());
  }
  akhiri();
  return semua;
}
