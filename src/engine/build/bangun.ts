/** `kwg build`: checks every page of the route file and writes what they compile to. */
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join, normalize } from "node:path";
import type { Temuan } from "../analisis/index.ts";
import { VERSI } from "../info.ts";
import { KesalahanKawung, pesanGalat } from "../kesalahan.ts";
import { galatNamaKomponen, type HasilKompilasi, kompilasiTeks } from "../kompilasi/kompilator.ts";
import { rakitPustakaProyek } from "../kompilasi/pustaka-proyek.ts";
import { periksaKomponen } from "../komponen/loader.ts";
import { parseKomponen } from "../komponen/parser.ts";
import { periksaJalurKomponen } from "../komponen/pemanggil.ts";
import { PencocokRute } from "../rute/matcher.ts";
import { parseRuteDariSource, type Rute } from "../rute/parser.ts";
import { rakitSkrip } from "../server/klien-sajian.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { bacaFileAmanDalamRoot } from "../util/jalur-aman.ts";

export interface RuteTerbangun extends Pick<Rute, "metode" | "path" | "target"> {
  /** The page's client script, from dist. */
  klien: string | null;
}

/** Says which file of the project is at fault. */
export class KesalahanBuild extends KesalahanKawung {
  override readonly name = "KesalahanBuild";
  declare berkas: string;
  override readonly cause: unknown;
  constructor(sebab: unknown, berkas: string) {
    super(pesanGalat(sebab), { berkas });
    this.cause = sebab;
  }
}

const FOLDER = "dist";
const PENANDA = ".kwg-build";
const FOLDER_KLIEN = "__kwg/klien";

/** Nothing of an older dist changes unless everything compiles. Findings of pages do not stop it. */
export function* bangunProyek(
  root: string,
  onPeringatan: (temuan: Temuan, berkas: string) => void,
): Bertahap<RuteTerbangun[]> {
  const tujuan = join(root, FOLDER);
  if (existsSync(tujuan) && !existsSync(join(tujuan, PENANDA)) && readdirSync(tujuan).length > 0) {
    throw new KesalahanBuild(
      `${FOLDER}/ berisi berkas yang tidak dibuat oleh kwg build; pindahkan dulu isinya.`,
      FOLDER,
    );
  }
  const rute = denganBerkas("rute.kwg", () => {
    const daftar = parseRuteDariSource(bacaFileAmanDalamRoot(root, "rute.kwg").isi);
    new PencocokRute(daftar);
    return daftar;
  });
  const isi = new Map<string, string>([[PENANDA, ""]]);
  const klien = new Map<string, string | null>();
  /** A component that several pages import is at fault only once. */
  const dilaporkan = new Set<string>();
  const lapor = (temuan: Temuan, target: string): void => {
    const kunci = JSON.stringify([temuan.berkas ?? target, temuan]);
    if (!dilaporkan.has(kunci)) onPeringatan(temuan, target);
    dilaporkan.add(kunci);
  };
  for (const { target } of rute) {
    if (klien.has(target)) continue;
    const halaman = denganBerkas(target, () =>
      kompilasiHalaman(root, target, (temuan) => lapor(temuan, target)),
    );
    isi.set(target.replace(/\.indo$/, ".js"), halaman.badanJs);
    const skrip = halaman.klien.length > 0 ? `${FOLDER_KLIEN}/${klien.size}.js` : null;
    if (skrip) isi.set(skrip, rakitSkrip(halaman.klien));
    klien.set(target, skrip);
    yield;
  }
  const terbangun = rute.map(({ metode, path, target }) => ({
    metode,
    path,
    target,
    klien: klien.get(target) ?? null,
  }));
  const manifest = { versi: VERSI, rute: terbangun };
  isi.set("manifest.json", `${JSON.stringify(manifest, null, 2)}\n`);
  yield* tulisSemua(tujuan, isi);
  return terbangun;
}

function kompilasiHalaman(
  root: string,
  target: string,
  onPeringatan: (temuan: Temuan) => void,
): HasilKompilasi {
  if (!target.endsWith(".indo")) throw new Error(`Halaman "${target}" harus berkas .indo`);
  // A way out of the project and back in again would lead out of dist/ when the page is written.
  if (/^\/|\\/.test(target) || normalize(target).startsWith("../")) {
    throw new Error(`Halaman "${target}" harus ditulis dari folder rute.kwg, tanpa keluar darinya`);
  }
  const { isi } = bacaFileAmanDalamRoot(root, target, { untuk: "Halaman" });
  const hasil = kompilasiTeks(isi, { onPeringatan, proyek: { root, berkas: target } });
  const [galatNama] = galatNamaKomponen(hasil);
  if (galatNama) throw galatNama;
  rakitPustakaProyek(hasil.daftarPustaka, { root, berkasProgram: target });
  for (const { nama, path } of hasil.daftarImport) {
    const salah = periksaJalurKomponen(nama, path);
    if (salah) throw new Error(salah);
    denganBerkas(path, () => {
      const komponen = bacaFileAmanDalamRoot(root, path, { untuk: "Komponen" }).isi;
      periksaKomponen(parseKomponen(komponen));
    });
  }
  return hasil;
}

/** Writes beside the old folder and then takes its place. */
function* tulisSemua(tujuan: string, isi: ReadonlyMap<string, string>): Bertahap<void> {
  const sementara = `${tujuan}.baru`;
  rmSync(sementara, { recursive: true, force: true });
  try {
    for (const [rel, teks] of isi) {
      const berkas = join(sementara, rel);
      mkdirSync(dirname(berkas), { recursive: true });
      writeFileSync(berkas, teks, "utf8");
      yield;
    }
    rmSync(tujuan, { recursive: true, force: true });
    renameSync(sementara, tujuan);
  } finally {
    // Left over from a failure, or from a build that was stopped.
    rmSync(sementara, { recursive: true, force: true });
  }
}

function denganBerkas<T>(berkas: string, kerja: () => T): T {
  try {
    return kerja();
  } catch (galat) {
    if (galat instanceof KesalahanBuild) throw galat;
    throw new KesalahanBuild(galat, berkas);
  }
}
