/**
 * What JSON would make an empty object of, and with it all who send, save or remember values: a map and a set. To be
 * called once where programs run.
 */

const CARA: readonly [kelas: { prototype: object }, pesan: string][] = [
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
  for (const [{ prototype }, pesan] of CARA) {
    const value = () => {
      throw new TypeError(pesan);
    };
    Object.defineProperty(prototype, "toJSON", { value, writable: true, configurable: true });
  }
}
