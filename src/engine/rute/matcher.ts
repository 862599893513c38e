/** Finds the route of an address. */
import type { Rute } from "./parser.ts";

export type HasilRute<R extends RuteDasar = Rute> =
  | { rute: R & { params: Record<string, string> }; kepala?: true }
  | { opsi: true; allow: string[] }
  | { metodeTak: string[] };

type RuteDasar = Pick<Rute, "metode" | "path">;

export class KesalahanURI extends Error {
  override readonly name = "KesalahanURI";
}

interface Cabang<R> {
  tetap: Map<string, Cabang<R>>;
  parameter: Cabang<R> | null;
  /** By method, in file order. */
  rute: Map<string, R>;
}

/**
 * The routes as a tree of path segments. A written segment wins over a parameter; a parameter's
 * name takes no part, so two routes that differ only in such names are one and refused.
 */
export class PencocokRute<R extends RuteDasar = Rute> {
  private readonly akar: Cabang<R> = cabangBaru();

  constructor(rute: readonly R[]) {
    for (const satu of rute) {
      let cabang = this.akar;
      for (const segmen of segmenPath(satu.path)) {
        if (segmen.startsWith(":")) {
          cabang.parameter ??= cabangBaru();
          cabang = cabang.parameter;
        } else {
          const berikut = cabang.tetap.get(segmen) ?? cabangBaru<R>();
          cabang.tetap.set(segmen, berikut);
          cabang = berikut;
        }
      }
      const ada = cabang.rute.get(satu.metode);
      if (ada) {
        throw new Error(`Rute ${satu.metode} "${satu.path}" sama dengan rute "${ada.path}"`);
      }
      cabang.rute.set(satu.metode, satu);
    }
  }

  selidiki(metode: string, jalur: string): HasilRute<R> | undefined {
    const segmen = segmenPath(jalur.split(/[?#]/)[0]).map(dekode);
    const rute = cari(this.akar, segmen, 0, metode === "HEAD" ? "GET" : metode);
    if (!rute) return undefined;
    const metodeAda = [...rute.keys(), ...(rute.has("GET") ? ["HEAD"] : []), "OPTIONS"].sort();
    if (metode === "OPTIONS") return { opsi: true, allow: metodeAda };
    const cocok = rute.get(metode === "HEAD" ? "GET" : metode);
    if (!cocok) return { metodeTak: metodeAda };
    const hasil = { ...cocok, params: isiParameter(cocok.path, segmen) };
    return metode === "HEAD" ? { rute: hasil, kepala: true } : { rute: hasil };
  }
}

/** The routes of the best branch that has the method, else of the best branch at all. */
function cari<R>(
  cabang: Cabang<R>,
  segmen: readonly string[],
  i: number,
  metode: string,
): Map<string, R> | null {
  if (i === segmen.length) return cabang.rute.size > 0 ? cabang.rute : null;
  const tetap = cabang.tetap.get(segmen[i]);
  const pertama = tetap ? cari(tetap, segmen, i + 1, metode) : null;
  if (pertama?.has(metode) || segmen[i] === "" || !cabang.parameter) return pertama;
  const kedua = cari(cabang.parameter, segmen, i + 1, metode);
  return kedua?.has(metode) ? kedua : (pertama ?? kedua);
}

function isiParameter(path: string, segmen: readonly string[]): Record<string, string> {
  const params: Record<string, string> = Object.create(null);
  for (const [i, nama] of segmenPath(path).entries()) {
    if (nama.startsWith(":")) params[nama.slice(1)] = segmen[i];
  }
  return params;
}

/** Without the empty one that a final "/" leaves. */
function segmenPath(path: string): string[] {
  const segmen = path.split("/").slice(1);
  if (segmen.length > 0 && segmen[segmen.length - 1] === "") segmen.pop();
  return segmen;
}

function dekode(segmen: string): string {
  let hasil: string;
  try {
    hasil = decodeURIComponent(segmen);
  } catch {
    throw new KesalahanURI(`Alamat memuat urutan persen yang tidak sah: "${segmen}"`);
  }
  if (hasil.includes("\0")) throw new KesalahanURI("Alamat memuat karakter NUL");
  return hasil;
}

function cabangBaru<R>(): Cabang<R> {
  return { tetap: new Map(), parameter: null, rute: new Map() };
}
