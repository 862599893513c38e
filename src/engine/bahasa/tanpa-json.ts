/**
 * What JSON would make an empty object of, and with it all who send, save or remember values: a map and a set. To be
 * called once where programs run.
 */

const CARA: readonly [kelas: new () => object, pesan: string][] = [
  [
    Map,
    "Peta tidak punya bentuk JSON, jadi isinya akan hilang. Ubah dulu menjadi objek: objek.dari_entri(peta)",
  ],
  [
    Set,
    "Himpunan tidak punya bentuk JSON, jadi isinya akan hilang. Ubah dulu menjadi larik: larik.dari(himpunan)",
  ],
];

export function tolakTanpaJson(): void {
  const { stringify } = JSON;
  /** The program itself says what becomes of each value, and is asked after `toJSON`. */
  let digantiProgram = false;
  for (const [{ prototype }, pesan] of CARA) {
    tetapkan(prototype, {
      toJSON(this: unknown) {
        if (digantiProgram) return this;
        throw new TypeError(pesan);
      },
    });
  }
  tetapkan(JSON, {
    stringify(nilai: unknown, pengganti?: unknown, spasi?: string | number) {
      const sebelum = digantiProgram;
      digantiProgram = typeof pengganti === "function";
      try {
        return Reflect.apply(stringify, JSON, [nilai, teliti(pengganti), spasi]);
      } finally {
        digantiProgram = sebelum;
      }
    },
  });
}

/** What it leaves as it is would be lost all the same. */
function teliti(pengganti: unknown): unknown {
  if (typeof pengganti !== "function") return pengganti;
  return function (this: unknown, ...argumen: unknown[]): unknown {
    const hasil: unknown = Reflect.apply(pengganti, this, argumen);
    const salah = CARA.find(([kelas]) => hasil instanceof kelas);
    if (salah) throw new TypeError(salah[1]);
    return hasil;
  };
}

function tetapkan(milik: object, metode: Record<string, unknown>): void {
  for (const [nama, value] of Object.entries(metode)) {
    Object.defineProperty(milik, nama, { value, writable: true, configurable: true });
  }
}
