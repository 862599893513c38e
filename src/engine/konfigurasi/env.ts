/**
 * The project's environment files. ".env.contoh" declares names and may give defaults, ".env" and
 * ".env.local" give values; values of the process win over all of them. No message ever quotes a
 * value or a line, since both may hold secrets.
 */
import { KesalahanProgram, kodeSistem } from "../kesalahan.ts";
import { bacaFileAmanDalamRoot, type OpsiBaca } from "../util/jalur-aman.ts";

export interface HasilEnv {
  /** Name → value, in the order in which the names first appear. */
  nilai: Record<string, string>;
  /** Every name that a file mentions, with or without a value. */
  deklarasi: string[];
  /** Names that look like secrets: their values are readable but never listed. */
  rahasia: string[];
  /** Name → the file that gave the value; absent for values of the process. */
  dariBerkas: Record<string, string>;
}

export class KesalahanEnv extends KesalahanProgram {
  override readonly name = "KesalahanEnv";
  constructor(pesan: string, berkas: string, baris?: number) {
    super(pesan, { berkas, baris });
  }
}

/** As `process.env` has them. */
export type VariabelProses = Readonly<Record<string, string | undefined>>;

export const BATAS_NAMA_ENV = 500;
export const BATAS_NILAI_ENV = 32_768;

/** Later files win. */
const BERKAS_ENV = [".env.contoh", ".env", ".env.local"];
const POLA_BARIS = /^([A-Za-z_][A-Za-z0-9_]*)\s*=(.*)$/;
const POLA_RAHASIA =
  /SECRET|TOKEN|PASSWORD|PASSWD|PRIVATE|CREDENTIAL|KEY|AUTH|RAHASIA|SANDI|KUNCI|KREDENSIAL/i;

export interface OpsiEnv extends Pick<OpsiBaca, "ketat"> {
  env?: VariabelProses;
}

export function muatEnv(root: string, { env = {}, ketat = true }: OpsiEnv = {}): HasilEnv {
  const nilai = new Map<string, string>();
  const dariBerkas = new Map<string, string>();
  const deklarasi = new Set<string>();

  for (const berkas of BERKAS_ENV) {
    for (const [i, baris] of bacaBaris(root, berkas, ketat).entries()) {
      const teks = baris.trim();
      if (teks === "" || teks.startsWith("#")) continue;
      const cocok = POLA_BARIS.exec(teks);
      if (!cocok) throw new KesalahanEnv(`${berkas}: baris ini bukan NAMA=nilai`, berkas, i + 1);
      const nama = cocok[1];
      const isi = tanpaKutip(cocok[2].trim());
      if (isi.length > BATAS_NILAI_ENV) {
        const pesan = `${berkas}: nilai ${nama} terlalu panjang (maksimum ${BATAS_NILAI_ENV} karakter)`;
        throw new KesalahanEnv(pesan, berkas, i + 1);
      }
      deklarasi.add(nama);
      if (deklarasi.size > BATAS_NAMA_ENV) {
        const pesan = `${berkas}: terlalu banyak variabel lingkungan (maksimum ${BATAS_NAMA_ENV})`;
        throw new KesalahanEnv(pesan, berkas, i + 1);
      }
      if (berkas === ".env.contoh" && isi === "") continue;
      nilai.set(nama, isi);
      dariBerkas.set(nama, berkas);
    }
  }
  for (const [nama, isi] of Object.entries(env)) {
    if (isi === undefined) continue;
    nilai.set(nama, isi);
    dariBerkas.delete(nama);
  }
  const semuaNama = new Set([...deklarasi, ...nilai.keys()]);
  return {
    nilai: rekaman(nilai),
    deklarasi: [...deklarasi],
    rahasia: [...semuaNama].filter((nama) => POLA_RAHASIA.test(nama)),
    dariBerkas: rekaman(dariBerkas),
  };
}

function bacaBaris(root: string, berkas: string, ketat: boolean): string[] {
  try {
    return bacaFileAmanDalamRoot(root, berkas, { untuk: berkas, ketat }).isi.split(/\r?\n/);
  } catch (galat) {
    const kode = kodeSistem(galat);
    // Others keep a folder of this name.
    if (kode === "ENOENT" || kode === "BUKAN_BERKAS") return [];
    if (kode === "BUKAN_UTF8") {
      throw new KesalahanEnv(`${berkas} bukan teks UTF-8. Simpan ulang sebagai UTF-8`, berkas);
    }
    throw galat;
  }
}

function tanpaKutip(teks: string): string {
  const kutip = teks[0];
  const terkutip = teks.length > 1 && (kutip === '"' || kutip === "'") && teks.endsWith(kutip);
  return terkutip ? teks.slice(1, -1) : teks;
}

/** A record that inherits nothing, so that a variable may have any name. */
function rekaman(peta: ReadonlyMap<string, string>): Record<string, string> {
  return Object.assign(Object.create(null), Object.fromEntries(peta));
}
