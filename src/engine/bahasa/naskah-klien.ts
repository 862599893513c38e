/** `alat-klien.ts` as a script that declares `__kwg`. */
import naskah from "./alat-klien.ts?kwg";

export const NASKAH_KLIEN: string = naskah;
