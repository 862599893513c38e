/** Objects of options. A name that a function doesn't know would do nothing, and nobody would hear of it. */

/** What may be written → what the function reads. */
export type NamaOpsi = ReadonlyMap<string, string>;

/** `contoh` is what to write, and names the function. */
export function bacaOpsi(opsi: unknown, nama: NamaOpsi, contoh: string): Record<string, unknown> {
  if (opsi === undefined) return {};
  if (typeof opsi !== "object" || opsi === null || Array.isArray(opsi)) {
    throw new Error(`Pilihan di sini ditulis sebagai objek: ${contoh}`);
  }
  return Object.fromEntries(
    Object.entries(opsi).map(([satu, nilai]) => {
      const dibaca = nama.get(satu);
      if (dibaca !== undefined) return [dibaca, nilai];
      throw new Error(`Tidak ada pilihan bernama "${satu}" di sini. Tulis mis. ${contoh}`);
    }),
  );
}
