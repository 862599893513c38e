import type { Plugin } from "vite";
import type * as Perkakas from "./dokumentasi/index.ts";

export const FOLDER_ISI: string;
export function dokumentasi(): Plugin;
export function bacaIsi(folder?: string): Record<string, string>;
export function muatPerkakas(): Promise<typeof Perkakas>;
