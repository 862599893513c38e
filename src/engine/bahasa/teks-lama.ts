/** `ganti_semua` for browsers from before 2021, whose texts lack `replaceAll`. */

type Pengganti = (cocok: string) => string;

export function lengkapiTeks(teks: { replaceAll?: unknown }): void {
  if (teks.replaceAll) return;
  const value = function (this: string, pola: string | RegExp, pengganti: Pengganti): string {
    const tanda = /[\\^$.*+?()[\]{}|]/g;
    const semua = typeof pola === "string" ? new RegExp(pola.replace(tanda, "\\$&"), "g") : pola;
    return this.replace(semua, pengganti);
  };
  Object.defineProperty(teks, "replaceAll", { value, writable: true, configurable: true });
}
