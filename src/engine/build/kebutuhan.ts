/** What a built site needs of the computer on which it will run. */
import type { IsiProgram } from "../eksekusi/tautan.ts";
import { NODE_DENGAN_SQLITE, NODE_TERENDAH } from "../info.ts";
import { PemindaiJs } from "../inti/pindai-js.ts";

const BASIS_DATA = "basisData";

export function memakaiBasisData({ kode, pustaka }: IsiProgram): boolean {
  return [kode, ...pustaka.map(({ skrip }) => skrip)].some(menyebutBasisData);
}

export function versiNode(basisData: boolean): string {
  return basisData ? NODE_DENGAN_SQLITE : NODE_TERENDAH;
}

/** Its name in a text or a comment is none. */
function menyebutBasisData(js: string): boolean {
  if (!js.includes(BASIS_DATA)) return false;
  const pemindai = new PemindaiJs(js);
  while (pemindai.maju()) {
    if (pemindai.jenis === "kata" && js.slice(pemindai.awal, pemindai.akhir) === BASIS_DATA) {
      return true;
    }
  }
  return false;
}
