/** What a route may name as its page: the same while a site is written and when it is built. */
import { normalize } from "node:path";

/** Throws for what is no page, or would lead out of the project. */
export function periksaTarget(target: string): void {
  if (!target.endsWith(".indo")) throw new Error(`Halaman "${target}" harus berkas .indo`);
  // A way out of the project and back in again would lead out of dist/ when the page is written.
  if (/^\/|\\/.test(target) || normalize(target).startsWith("../")) {
    throw new Error(`Halaman "${target}" harus ditulis dari folder rute.kwg, tanpa keluar darinya`);
  }
}
