// The one list of the names that the language defines beyond its keywords. The tables of built-ins
// must agree with it, and the lists of client-only and server-only names are derived from it.

export const JENIS = Object.freeze({
  /** Only groups members; has no value of its own. */
  NAMESPACE: "namespace",
  KELAS: "kelas",
  FUNGSI: "fungsi",
  /** An object of the browser. */
  OBJEK_HOST: "objek-host",
  /** A variable that the server gives every program. */
  GLOBAL_HOST: "global-host",
  /** A function of the runtime that stands in front of every page's client script. */
  RUNTIME_KLIEN: "runtime-klien",
});
export type Jenis = (typeof JENIS)[keyof typeof JENIS];

export const LINGKUNGAN = Object.freeze({
  KEDUANYA: "keduanya",
  SERVER: "server",
  KLIEN: "klien",
});
export type Lingkungan = (typeof LINGKUNGAN)[keyof typeof LINGKUNGAN];

export const STABILITAS = Object.freeze({ STABIL: "stabil", EKSPERIMENTAL: "eksperimental" });
export type Stabilitas = (typeof STABILITAS)[keyof typeof STABILITAS];

export interface EntriRegistri {
  readonly nama: string;
  readonly jenis: Jenis;
  readonly lingkungan: Lingkungan;
  readonly izin: string | null;
  readonly stabilitas: Stabilitas;
}

export interface SaringanNama {
  jenis?: Jenis | readonly Jenis[];
  /** Matches exactly: a name of both environments is neither "server" nor "klien". */
  lingkungan?: Lingkungan;
}

export class KesalahanRegistri extends Error {
  override readonly name = "KesalahanRegistri";
}

/** Kinds of the built-in objects. */
export const JENIS_BAWAAN: readonly Jenis[] = Object.freeze([
  JENIS.NAMESPACE,
  JENIS.KELAS,
  JENIS.FUNGSI,
  JENIS.OBJEK_HOST,
]);
/** Kinds of the built-ins that stand for one JavaScript global. */
export const JENIS_BERKELAS: readonly Jenis[] = Object.freeze([
  JENIS.KELAS,
  JENIS.FUNGSI,
  JENIS.OBJEK_HOST,
]);
export const IZIN_DIKENAL: readonly string[] = Object.freeze(["jaringan"]);

const POLA_NAMA = /^[A-Za-z_][A-Za-z0-9_]*$/;

/** Every list of names that is derived from the registry keeps this order. */
export const ENTRI: readonly EntriRegistri[] = Object.freeze([
  entri("konsol", JENIS.NAMESPACE),
  entri("jaringan", JENIS.NAMESPACE, LINGKUNGAN.KEDUANYA, "jaringan"),
  entri("matematika", JENIS.NAMESPACE),
  entri("json", JENIS.NAMESPACE),
  entri("objek", JENIS.NAMESPACE),
  entri("larik", JENIS.NAMESPACE),
  entri("angka", JENIS.NAMESPACE),
  entri("tanggal", JENIS.NAMESPACE),
  entri("Janji", JENIS.KELAS),
  entri("Tanggal", JENIS.KELAS),
  entri("Peta", JENIS.KELAS),
  entri("Himpunan", JENIS.KELAS),
  entri("tunda", JENIS.FUNGSI),
  entri("batalkan_tunda", JENIS.FUNGSI),
  entri("ulangi", JENIS.FUNGSI),
  entri("batalkan_ulangi", JENIS.FUNGSI),
  entri("segera", JENIS.FUNGSI, LINGKUNGAN.SERVER),
  entri("batalkan_segera", JENIS.FUNGSI, LINGKUNGAN.SERVER),
  entri("antre_mikrotugas", JENIS.FUNGSI),
  entri("Galat", JENIS.KELAS),
  entri("GalatTipe", JENIS.KELAS),
  entri("GalatRentang", JENIS.KELAS),
  entri("GalatReferensi", JENIS.KELAS),
  entri("GalatSintaks", JENIS.KELAS),
  entri("GalatURI", JENIS.KELAS),
  entri("GalatEval", JENIS.KELAS),
  entri("GalatGabungan", JENIS.KELAS),
  entri("Larik", JENIS.KELAS),
  entri("Regex", JENIS.KELAS),
  entri("penyimpanan_lokal", JENIS.NAMESPACE, LINGKUNGAN.KLIEN),
  entri("penyimpanan_sesi", JENIS.NAMESPACE, LINGKUNGAN.KLIEN),
  entri("dokumen", JENIS.OBJEK_HOST, LINGKUNGAN.KLIEN),
  entri("jendela", JENIS.OBJEK_HOST, LINGKUNGAN.KLIEN),
  entri("permintaan", JENIS.GLOBAL_HOST, LINGKUNGAN.SERVER),
  entri("lingkungan", JENIS.GLOBAL_HOST, LINGKUNGAN.SERVER),
  entri("__kwg", JENIS.GLOBAL_HOST, LINGKUNGAN.SERVER),
  entri("respons", JENIS.GLOBAL_HOST, LINGKUNGAN.SERVER),
  entri("basisData", JENIS.GLOBAL_HOST, LINGKUNGAN.SERVER),
  entri("dengarkan", JENIS.RUNTIME_KLIEN, LINGKUNGAN.KLIEN),
  entri("delegasi", JENIS.RUNTIME_KLIEN, LINGKUNGAN.KLIEN),
  entri("picu", JENIS.RUNTIME_KLIEN, LINGKUNGAN.KLIEN),
  entri("tunggu_peristiwa", JENIS.RUNTIME_KLIEN, LINGKUNGAN.KLIEN),
  entri("pilih", JENIS.RUNTIME_KLIEN, LINGKUNGAN.KLIEN),
  entri("pilih_semua", JENIS.RUNTIME_KLIEN, LINGKUNGAN.KLIEN),
]);

const PETA_NAMA = validasiEntri(ENTRI);

/** Maps entries by name; throws at the first one that is invalid. */
export function validasiEntri<E extends Record<keyof EntriRegistri, unknown>>(
  daftar: readonly E[],
): Map<string, E> {
  const peta = new Map<string, E>();
  for (const calon of daftar) {
    const { nama, jenis, lingkungan, stabilitas, izin } = calon;
    if (typeof nama !== "string" || !POLA_NAMA.test(nama)) {
      throw new KesalahanRegistri(`Registri: nama tidak sah ${JSON.stringify(nama)}`);
    }
    if (peta.has(nama)) throw new KesalahanRegistri(`Registri: nama ganda "${nama}"`);
    if (!termasuk(Object.values(JENIS), jenis)) {
      throw new KesalahanRegistri(`Registri: jenis tidak dikenal "${jenis}" pada "${nama}"`);
    }
    if (!termasuk(Object.values(LINGKUNGAN), lingkungan)) {
      throw new KesalahanRegistri(
        `Registri: lingkungan tidak dikenal "${lingkungan}" pada "${nama}"`,
      );
    }
    if (!termasuk(Object.values(STABILITAS), stabilitas)) {
      throw new KesalahanRegistri(
        `Registri: stabilitas tidak dikenal "${stabilitas}" pada "${nama}"`,
      );
    }
    if (izin !== null && !termasuk(IZIN_DIKENAL, izin)) {
      throw new KesalahanRegistri(`Registri: izin tidak dikenal "${izin}" pada "${nama}"`);
    }
    peta.set(nama, calon);
  }
  return peta;
}

export function cari(nama: string): EntriRegistri | undefined {
  return PETA_NAMA.get(nama);
}

/** The registry restricts only the names that it knows. */
export function tersediaDi(nama: string, lingkungan: Lingkungan): boolean {
  const ada = PETA_NAMA.get(nama)?.lingkungan ?? LINGKUNGAN.KEDUANYA;
  return ada === LINGKUNGAN.KEDUANYA || ada === lingkungan;
}

export function namaMenurut({ jenis, lingkungan }: SaringanNama = {}): string[] {
  const jenisDiterima = typeof jenis === "string" ? [jenis] : jenis;
  return ENTRI.filter(
    (e) =>
      (jenisDiterima?.includes(e.jenis) ?? true) &&
      (lingkungan === undefined || e.lingkungan === lingkungan),
  ).map((e) => e.nama);
}

/** Throws with every disagreement between the registry and the tables of built-ins. */
export function pastikanKonsisten(
  objekBawaan: ReadonlyMap<string, unknown>,
  kelasBawaan: ReadonlyMap<string, unknown>,
): void {
  const masalah: string[] = [];
  for (const nama of objekBawaan.keys()) {
    const jenis = PETA_NAMA.get(nama)?.jenis;
    if (!jenis) {
      masalah.push(`"${nama}" ada di OBJEK_BAWAAN tetapi belum terdaftar di registri`);
    } else if (!JENIS_BAWAAN.includes(jenis)) {
      masalah.push(`"${nama}" ada di OBJEK_BAWAAN tetapi jenisnya "${jenis}" di registri`);
    }
  }
  for (const { nama, jenis } of ENTRI) {
    if (JENIS_BAWAAN.includes(jenis) && !objekBawaan.has(nama)) {
      masalah.push(`"${nama}" terdaftar (${jenis}) di registri tetapi tidak ada di OBJEK_BAWAAN`);
    }
    if (JENIS_BERKELAS.includes(jenis) && !kelasBawaan.has(nama)) {
      masalah.push(`"${nama}" berjenis ${jenis} di registri tetapi tidak ada di KELAS_BAWAAN`);
    }
    if (jenis === JENIS.NAMESPACE && kelasBawaan.has(nama)) {
      masalah.push(`"${nama}" berjenis namespace di registri tetapi ada di KELAS_BAWAAN`);
    }
  }
  for (const nama of kelasBawaan.keys()) {
    const jenis = PETA_NAMA.get(nama)?.jenis;
    if (!jenis || !JENIS_BERKELAS.includes(jenis)) {
      masalah.push(
        `"${nama}" ada di KELAS_BAWAAN tetapi tidak terdaftar sebagai kelas/fungsi/objek-host di registri`,
      );
    }
  }
  if (masalah.length > 0) {
    const daftar = masalah.map((m) => `\n- ${m}`).join("");
    throw new KesalahanRegistri(`Registri nama tidak konsisten dengan bawaan:${daftar}`);
  }
}

function entri(
  nama: string,
  jenis: Jenis,
  lingkungan: Lingkungan = LINGKUNGAN.KEDUANYA,
  izin: string | null = null,
): EntriRegistri {
  return Object.freeze({ nama, jenis, lingkungan, izin, stabilitas: STABILITAS.STABIL });
}

function termasuk(daftar: readonly unknown[], nilai: unknown): boolean {
  return daftar.includes(nilai);
}
