/** What a built site needs of the computer on which it will run. */
import type { IsiProgram } from "../eksekusi/tautan.ts";
import { NODE_DENGAN_SQLITE, NODE_TERENDAH } from "../info.ts";

export function memakaiBasisData({ kode, pustaka }: IsiProgram): boolean {
  return [kode, ...pustaka.map(({ skrip }) => skrip)].some((js) => js.includes("basisData"));
}

export function versiNode(basisData: boolean): string {
  return basisData ? NODE_DENGAN_SQLITE : NODE_TERENDAH;
}

/**
 * The first line of the site's server program: an older Node.js would only show where it has failed. The function
 * that it looks for came with the oldest versions that run a site.
 */
export function periksaNode(basisData: boolean): string {
  const perlu = `Situs ini membutuhkan Node.js ${versiNode(basisData)} atau lebih baru; di sini ada versi `;
  return `if (!process.getBuiltinModule) { console.error(${JSON.stringify(perlu)} + process.versions.node + "."); process.exit(1); }\n`;
}
