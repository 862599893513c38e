/** Finds the route of an address. */
import { KesalahanKawung } from "../kesalahan.ts";
import type { Rute } from "./parser.ts";

export type HasilRute<R extends RuteDasar = Rute> =
  | { rute: R & { params: Record<string, string> }; kepala?: true }
  | { opsi: true; allow: string[] }
  | { metodeTak: string[] };

type RuteDasar = Pick<Rute, "metode" | "path">;

export class KesalahanURI extends KesalahanKawung {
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
  /** By method and path: most addresses are asked for just as they are written. */
  private readonly tertulis = new Map<string, HasilRute<R>>();

  constructor(rute: readonly R[]) {
    for (const satu of rute) {
      let cabang = this.akar;
      for (const segmen of segmenPath(satu.path)) {
        if (segmen.startsWith(":")) {
          cabang.parameter ??= cabangBaru();
          cabang = cabang.parameter;
        } else {
          const kunci = bakukan(segmen);
          const berikut = cabang.tetap.get(kunci) ?? cabangBaru<R>();
          cabang.tetap.set(kunci, berikut);
          cabang = berikut;
        }
      }
      const ada = cabang.rute.get(satu.metode);
      if (ada) {
        throw new Error(`Rute ${satu.metode} "${satu.path}" sama dengan rute "${ada.path}"`);
      }
      cabang.rute.set(satu.metode, satu);
      if (satu.path.includes("/:") || satu.path.includes("%")) continue;
      const hasil = { rute: Object.assign({}, satu, { params: isiParameter(satu.path, []) }) };
      this.tertulis.set(`${satu.metode} ${satu.path}`, hasil);
    }
  }

  selidiki(metode: string, jalur: string): HasilRute<R> | undefined {
    const tertulis = this.tertulis.get(`${metode} ${jalur}`);
    if (tertulis) return tertulis;
    const segmen = segmenPath(jalur.split(/[?#]/)[0]);
    const cabang = [...ruteDi(this.akar, segmen, 0)];
    if (cabang.length === 0) return undefined;
    const dicari = metode === "HEAD" ? "GET" : metode;
    const cocok = cabang.find((rute) => rute.has(dicari))?.get(dicari);
    if (cocok) {
      // Spread into a literal, it would take longer than all the rest.
      const rute = Object.assign({}, cocok, { params: isiParameter(cocok.path, segmen) });
      return metode === "HEAD" ? { rute, kepala: true } : { rute };
    }
    const metodeAda = new Set(cabang.flatMap((rute) => [...rute.keys()]));
    if (metodeAda.has("GET")) metodeAda.add("HEAD");
    const allow = [...metodeAda.add("OPTIONS")].sort();
    return metode === "OPTIONS" ? { opsi: true, allow } : { metodeTak: allow };
  }
}

/** The routes of every branch that the path leads to, the best branch first. */
function* ruteDi<R>(
  cabang: Cabang<R>,
  segmen: readonly string[],
  i: number,
): Generator<Map<string, R>> {
  if (i === segmen.length) {
    if (cabang.rute.size > 0) yield cabang.rute;
    return;
  }
  const tetap = cabang.tetap.get(bakukan(segmen[i]));
  if (tetap) yield* ruteDi(tetap, segmen, i + 1);
  if (cabang.parameter && segmen[i] !== "") yield* ruteDi(cabang.parameter, segmen, i + 1);
}

function isiParameter(path: string, segmen: readonly string[]): Record<string, string> {
  const params: Record<string, string> = Object.create(null);
  for (const [i, nama] of segmenPath(path).entries()) {
    if (nama.startsWith(":")) params[nama.slice(1)] = dekode(segmen[i]);
  }
  return params;
}

/** Without the empty one that a final "/" leaves. */
function segmenPath(path: string): string[] {
  const segmen = path.split("/").slice(1);
  if (segmen.length > 0 && segmen[segmen.length - 1] === "") segmen.pop();
  return segmen;
}

/** "/kopi susu" and "/kopi%20susu" are one address. */
function bakukan(segmen: string): string {
  if (!segmen.includes("%")) return segmen;
  try {
    return decodeURIComponent(segmen);
  } catch {
    return segmen;
  }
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
