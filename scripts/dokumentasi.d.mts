import type { Plugin } from "vite";
import type { KueriBasisData } from "../src/engine/eksekusi/basis-data.ts";
import type { HalamanSumber } from "./dokumentasi/halaman.ts";
import type { perbaruiContoh, susunDokumentasi } from "./dokumentasi/index.ts";

export const FOLDER_ISI: string;
export const kueriContoh: KueriBasisData;
export function dokumentasi(): Plugin;
export function bacaIsi(folder?: string): Record<string, string>;
export function muatPerkakas(): Promise<{
  susunDokumentasi: typeof susunDokumentasi;
  perbaruiContoh(teks: string, halaman: HalamanSumber): ReturnType<typeof perbaruiContoh>;
}>;
