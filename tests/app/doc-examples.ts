/** Runs the documentation's examples in the page. */
import { type HasilContoh, jalankanContoh } from "../../scripts/dokumentasi/contoh.ts";
import type { HalamanSumber } from "../../scripts/dokumentasi/halaman.ts";

declare global {
  interface Window {
    runExamples(page: HalamanSumber): Promise<HasilContoh>;
  }
}

window.runExamples = jalankanContoh;
