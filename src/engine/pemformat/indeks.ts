/** The formatter's single entry point. */

export interface HasilFormat {
  teks: string;
  berubah: boolean;
}

export function formatTeks(teks: string): HasilFormat {
  return { teks, berubah: false };
}
