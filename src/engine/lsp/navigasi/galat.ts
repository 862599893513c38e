/** The refusal of a rename. */
import { KODE_GALAT } from "../pesan.ts";

export const KODE_PERMINTAAN_GAGAL = KODE_GALAT.permintaanGagal;

/** Its message is written for the user, and the client shows it unchanged. */
export class GalatNavigasi extends Error {
  override readonly name = "GalatNavigasi";
  readonly kodeLsp = KODE_PERMINTAAN_GAGAL;
  readonly pesanPengguna = true;
}
