import { KesalahanKawung } from "../../kesalahan.ts";
import { KODE_GALAT } from "../pesan.ts";

export const KODE_PERMINTAAN_GAGAL = KODE_GALAT.permintaanGagal;

/** A refusal, written for the user: the client shows it unchanged. */
export class GalatNavigasi extends KesalahanKawung {
  override readonly name = "GalatNavigasi";
  readonly kodeLsp = KODE_PERMINTAAN_GAGAL;
  readonly pesanPengguna = true;
}
