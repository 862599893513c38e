/** Runs the documentation's examples in the page. */
import { type HasilContoh, jalankanContoh } from "../../../scripts/dokumentasi/contoh.ts";
import type { HalamanSumber } from "../../../scripts/dokumentasi/halaman.ts";
import type { KueriBasisData } from "../../../src/engine/eksekusi/basis-data.ts";

declare global {
  interface Window {
    runExamples(page: HalamanSumber): Promise<HasilContoh>;
    /** Given by the test: pages have no SQLite. */
    query: KueriBasisData;
  }
}

window.runExamples = (page) => jalankanContoh(page, window.query);
