/** Gives a client block the libraries that it imports, compiled for the page. */
import { BATAS_UKURAN_PUSTAKA, KesalahanPustaka, susunEkspor } from "../komponen/pustaka.ts";
import { adalahBawaan } from "../komponen/pustaka-bawaan.ts";
import { bacaPustaka } from "./berkas-pustaka.ts";
import type { TempatDetak } from "./detak.ts";
import {
  type BarisAsal,
  type BlokKlienTerkompilasi,
  bungkusKlien,
  kompilasiKodeKlien,
  REGISTRI_KLIEN,
} from "./klien.ts";
import { type PustakaTerkompilasi, type PustakaTertaut, rakitPustaka } from "./penaut-pustaka.ts";

/**
 * One registry serves all blocks of a page, so that a library runs once there too. The page's
 * scripts share nothing but the window, hence the property on it.
 */
const SUMBER_REGISTRI = `var __kwg_tanda = Symbol.for("kawung.pustaka");
var ${REGISTRI_KLIEN} = window[__kwg_tanda] = window[__kwg_tanda] || (function() {
  var daftar = new Map();
  return Object.freeze({
    tetapkanPustaka: function(rel, pabrik) {
      if (!daftar.has(rel)) daftar.set(rel, { pabrik: pabrik, keadaan: "baru" });
    },
    pakai: function(rel) {
      var entri = daftar.get(rel);
      if (!entri) throw new Error("Pustaka " + rel + " tidak tertaut ke program ini");
      if (entri.keadaan === "gagal") throw entri.galat;
      if (entri.keadaan === "baru") {
        try {
          entri.ekspor = Object.freeze(entri.pabrik());
          entri.keadaan = "selesai";
        } catch (galat) {
          entri.galat = galat;
          entri.keadaan = "gagal";
          throw galat;
        }
      }
      return entri.ekspor;
    },
  });
})();
`;

/**
 * The text ends in a line break, so the split yields one empty part too many; `slice(1)` brings
 * the count back to one entry per line.
 */
const PETA_REGISTRI = SUMBER_REGISTRI.split("\n")
  .slice(1)
  .map(() => 0);

export function bundelBlokKlien(
  blok: BlokKlienTerkompilasi,
  { root, berkas, detak }: { root: string; berkas: string; detak?: boolean },
): BlokKlienTerkompilasi {
  // A block without imports gets no registry at all.
  if (blok.pustaka.length === 0) return blok;
  const pustaka = rakitPustaka(blok.pustaka, {
    berkasProgram: berkas,
    registri: REGISTRI_KLIEN,
    // With `detak` on, a library's code is given its own file, not that of the page.
    kompilasi: (rel) =>
      kompilasiPustakaKlien(bacaPustaka(root, rel).isi, detak ? { berkas: rel } : undefined),
  });
  // `js` and `petaJs` must agree line by line, which is why each script gets exactly one line
  // break after it. The registry stands first because the scripts call it as they load. If an
  // earlier block has registered the same library, the second registration is ignored.
  const pembuka = {
    js: SUMBER_REGISTRI + pustaka.map((p) => `${p.skrip}\n`).join(""),
    petaJs: [...PETA_REGISTRI, ...pustaka.flatMap(petaSkrip)],
  };
  return { ...blok, ...bungkusKlien(blok, pembuka) };
}

/** Authors have not written the standard library: its errors count to the line that calls it. */
function petaSkrip({ rel, peta }: PustakaTertaut): BarisAsal[] {
  // Zero stands for a line that belongs to no author's file. The two outer zeros are the opening
  // and closing lines of `skrip`: a body of three lines gives five entries.
  const asal = peta.map((baris) => (adalahBawaan(rel) ? 0 : { berkas: rel, baris }));
  return [0, ...asal, 0];
}

function kompilasiPustakaKlien(isi: string, detak?: TempatDetak): PustakaTerkompilasi {
  // This error has no line; `rakitPustaka` adds the library's file to it on the way out.
  if (isi.length > BATAS_UKURAN_PUSTAKA) {
    throw new KesalahanPustaka(
      `Berkas pustaka terlalu besar (${isi.length} karakter; maksimum ${BATAS_UKURAN_PUSTAKA})`,
    );
  }
  const { tree, badanJs, peta, pustaka } = kompilasiKodeKlien(isi, 0, detak);
  // The exports become a `return` at the end of the body, since the registry keeps what the
  // factory function returns. That extra line repeats the last entry of the map: 1, 2, 4 becomes
  // 1, 2, 4, 4, and an empty map becomes just 1.
  const { eksporNama, entriEkspor } = susunEkspor(tree, pustaka);
  return {
    terkompilasi: {
      badanJs: `${badanJs}\nreturn { ${entriEkspor.join(", ")} };`,
      peta: [...peta, peta[peta.length - 1] ?? 1],
      eksporNama,
    },
    daftarImport: [],
    daftarPustaka: pustaka,
  };
}
