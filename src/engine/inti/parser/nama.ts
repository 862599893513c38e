import {
  BOLEH_SEBAGAI_EKSPRESI_POLOS,
  KATA_CADANGAN_JS,
  NAMA_TERBATAS_STRICT,
  padananKawung,
} from "../../bahasa/kata-cadangan-js.ts";
import { SEBUTAN_PEMILIK, SEBUTAN_PERNYATAAN } from "../../bahasa/sebutan.ts";
import type { Ekspresi } from "../simpul.ts";
import { ganti } from "../sunting.ts";
import type { TokenTeks } from "../token.ts";
import { galatDi } from "./kesalahan.ts";

// Names go into the generated JavaScript as they are, so JavaScript's strict mode has a say in them.

/**
 * Refuses a name that the generated JavaScript could not declare or, with `sebagaiNilai`, could not
 * read: `null`, `this`, `eval` and the like may be read.
 */
export function validasiNamaBolehDipakai(token: TokenTeks, sebagaiNilai = false): void {
  const nama = token.nilai;
  if (!sebagaiNilai && NAMA_TERBATAS_STRICT.has(nama)) {
    throw galatDi(
      token,
      `"${nama}" tidak boleh dipakai sebagai nama variabel, parameter, fungsi, atau kelas (program berjalan di mode ketat JavaScript). Pilih nama lain.`,
    );
  }
  if (!KATA_CADANGAN_JS.has(nama)) return;
  if (sebagaiNilai && BOLEH_SEBAGAI_EKSPRESI_POLOS.has(nama)) return;
  const padanan =
    padananKawung(nama) ?? SEBUTAN_PEMILIK.get(nama) ?? SEBUTAN_PERNYATAAN.get(nama) ?? null;
  const saran =
    padanan === null ? "Pilih nama lain." : `Gunakan "${padanan}" untuk maksud yang sama.`;
  throw galatDi(
    token,
    `"${nama}" adalah kata cadangan JavaScript dan tidak boleh dipakai sebagai nama (JS hasil kompilasi akan rusak). ${saran}`,
    padanan === null ? undefined : [ganti(token, padanan.split(" ").at(-1) ?? padanan)],
  );
}

/** Refuses a name that JavaScript does not let a program assign to; any other node passes. */
export function tolakTargetTerbatasStrict(simpul: Ekspresi): void {
  if (simpul.tipe !== "Identifier") return;
  if (NAMA_TERBATAS_STRICT.has(simpul.nama)) {
    throw galatDi(
      simpul,
      `"${simpul.nama}" tidak boleh menjadi target penugasan (program berjalan di mode ketat JavaScript). Pakai variabel lain.`,
    );
  }
  if (BOLEH_SEBAGAI_EKSPRESI_POLOS.has(simpul.nama)) {
    throw galatDi(
      simpul,
      `"${simpul.nama}" tidak boleh menjadi target penugasan (kata cadangan JavaScript, bukan variabel). Pakai variabel lain.`,
    );
  }
}
