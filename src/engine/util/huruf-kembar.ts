/** The one of these names that is the same but for its capital letters. */
export function kembarHuruf(nama: string, ada: Iterable<string>): string | undefined {
  const kecil = nama.toLowerCase();
  for (const satu of ada) {
    if (satu !== nama && satu.toLowerCase() === kecil) return satu;
  }
  return undefined;
}
