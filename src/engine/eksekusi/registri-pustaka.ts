/**
 * The libraries of one run. Each body runs once, at its first import. What it exports is frozen here and
 * not by its own code, which may have declared another `Object`.
 */

type Pabrik = () => unknown;

interface Entri {
  pabrik: Pabrik;
  keadaan: "baru" | "berjalan" | "selesai" | "gagal";
  /** The exports, or what the body threw. */
  hasil: unknown;
}

export function buatRegistriPustaka() {
  const daftar = new Map<string, Entri>();
  return {
    tetapkanPustaka(rel: string, pabrik: Pabrik): void {
      if (typeof rel !== "string" || typeof pabrik !== "function") {
        throw new TypeError("Pendaftaran pustaka tidak valid");
      }
      if (daftar.has(rel)) throw new Error(`Pustaka ${rel} sudah terdaftar`);
      daftar.set(rel, { pabrik, keadaan: "baru", hasil: undefined });
    },
    pakai(rel: string): unknown {
      const entri = daftar.get(rel);
      if (!entri) throw new Error(`Pustaka ${rel} tidak tertaut ke program ini`);
      if (entri.keadaan === "gagal") throw entri.hasil;
      if (entri.keadaan === "berjalan") {
        throw new Error(`Impor melingkar terdeteksi saat mengevaluasi pustaka ${rel}`);
      }
      if (entri.keadaan === "baru") {
        entri.keadaan = "berjalan";
        try {
          entri.hasil = Object.freeze(entri.pabrik());
          entri.keadaan = "selesai";
        } catch (galat) {
          entri.hasil = galat;
          entri.keadaan = "gagal";
          throw galat;
        }
      }
      return entri.hasil;
    },
  };
}
