/** Every document that the app carries: the language first, then the help for the app itself. */
import { VERSI } from "../../engine/info.ts";
import type { DocPage } from "./document.ts";
import pages from "./isi?dokumentasi";

/** In the order of the list. Documents of one category stand together. */
export const docs: readonly DocPage[] = pages;

export const docCategories: readonly string[] = [...new Set(docs.map((doc) => doc.kategori))];

/** The engine that the documents describe, whichever one is installed: their examples ran on it. */
export const DOCS_ENGINE_VERSION = VERSI;

export function docById(id: string): DocPage | undefined {
  return docs.find((doc) => doc.id === id);
}
