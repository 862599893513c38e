/**
 * `kwg build`: checks every page of the route file and writes a folder that serves the site by itself. It needs
 * nothing but Node.js; `isi-dist.ts` says what lies where in it. Databases and secrets in "dist" belong to the
 * running site: no build touches them. How the site serves its visitors stands at the head of `situs/utama.ts`.
 */
import { createHash } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Temuan } from "../analisis/index.ts";
import { VERSI } from "../info.ts";
import { BERKAS_RUTE } from "../rute/akar-proyek.ts";
import { PencocokRute } from "../rute/matcher.ts";
import { parseRuteDariSource } from "../rute/parser.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { bacaFileAmanDalamRoot } from "../util/jalur-aman.ts";
import { berkasIkut } from "./berkas-ikut.ts";
import { bangunHalaman } from "./halaman.ts";
import {
  BERKAS_MANIFEST,
  BERKAS_PAKET,
  BERKAS_SERVER,
  berkasProgram,
  FOLDER_DATA,
  FOLDER_DIST,
  FOLDER_KLIEN,
  FOLDER_MIGRASI,
  FOLDER_STATIS,
  type HalamanTerbangun,
  type Manifest,
} from "./isi-dist.ts";
import { memakaiBasisData, periksaNode, versiNode } from "./kebutuhan.ts";
import { denganBerkas, KesalahanBuild, KesalahanHalaman, langkahBerkas } from "./kesalahan.ts";
import { distMilikLain, tulisDist } from "./tulis.ts";

export { KesalahanBuild, KesalahanHalaman };

const NASKAH_SERVER = join(__dirname, "..", "server.js");
/** Whatever package the folder comes to lie in, its programs are of this kind. */
const PAKET = { private: true, type: "commonjs", scripts: { start: `node ${BERKAS_SERVER}` } };

export interface HasilBuild {
  jumlahRute: number;
  basisData: boolean;
  /** Somebody has tried the site in "dist", and what he wrote there is not for its visitors. */
  adaData: boolean;
}

/**
 * Nothing of an older dist changes unless everything compiles. Findings of pages do not stop it, but for what could
 * not work in a built site.
 */
export function* bangunProyek(
  root: string,
  onPeringatan: (temuan: Temuan, berkas: string) => void,
): Bertahap<HasilBuild> {
  const tujuan = join(root, FOLDER_DIST);
  if (distMilikLain(tujuan)) {
    throw new KesalahanBuild(
      `${FOLDER_DIST}/ berisi berkas yang tidak dibuat oleh kwg build; pindahkan dulu isinya.`,
      FOLDER_DIST,
    );
  }
  const rute = denganBerkas(BERKAS_RUTE, () => {
    const daftar = parseRuteDariSource(bacaFileAmanDalamRoot(root, BERKAS_RUTE).isi);
    new PencocokRute(daftar);
    if (daftar.length > 0) return daftar;
    throw new Error("Belum ada rute, jadi tidak ada situs yang dapat dibangun.");
  });
  const isi = new Map<string, string>();
  let basisData = false;
  const klien = new Map<string, string | null>();
  /** A component that several pages import is at fault only once. */
  const dilaporkan = new Set<string>();
  const lapor = (temuan: Temuan, target: string): void => {
    const kunci = JSON.stringify([temuan.berkas ?? target, temuan]);
    if (!dilaporkan.has(kunci)) onPeringatan(temuan, target);
    dilaporkan.add(kunci);
  };
  const gagal: KesalahanBuild[] = [];
  for (const { target } of rute) {
    if (klien.has(target)) continue;
    klien.set(target, null);
    yield;
    try {
      const halaman = bangunHalaman(root, target, (temuan) => lapor(temuan, target));
      const { program, peta, klien: skrip } = yield* langkahBerkas(target, halaman);
      basisData ||= memakaiBasisData(program);
      const terbangun: HalamanTerbangun = { program, peta: Object.fromEntries(peta) };
      isi.set(berkasProgram(target), JSON.stringify(terbangun));
      if (!skrip) continue;
      const alamat = alamatSkrip(skrip.js);
      isi.set(alamat, skrip.js);
      klien.set(target, alamat);
    } catch (galat) {
      if (!(galat instanceof KesalahanBuild)) throw galat;
      gagal.push(galat);
    }
  }
  if (gagal.length > 0) throw new KesalahanHalaman(gagal);
  const salinan = yield* berkasIkut(root);
  const tempat = [...salinan.values()];
  // The site applies them when it starts.
  basisData ||= tempat.some((rel) => rel.startsWith(`${FOLDER_MIGRASI}/`));
  const manifest: Manifest = {
    versi: VERSI,
    basisData,
    rute: rute.map(({ metode, path, target }) => ({
      metode,
      path,
      target,
      klien: klien.get(target) ?? null,
    })),
    statis: tempat
      .filter((rel) => rel.startsWith(`${FOLDER_STATIS}/`))
      .map((rel) => rel.slice(FOLDER_STATIS.length + 1)),
  };
  isi.set(BERKAS_SERVER, periksaNode(basisData) + readFileSync(NASKAH_SERVER, "utf8"));
  isi.set(BERKAS_MANIFEST, keJson(manifest));
  const engines = { node: `>=${versiNode(basisData)}` };
  isi.set(BERKAS_PAKET, keJson({ ...PAKET, engines }));
  yield* tulisDist(root, isi, salinan);
  return { jumlahRute: rute.length, basisData, adaData: existsSync(join(tujuan, FOLDER_DATA)) };
}

/** Browsers may keep a script for ever: another one has another address. */
function alamatSkrip(skrip: string): string {
  const sidik = createHash("sha256").update(skrip).digest("hex");
  return `${FOLDER_KLIEN}/${sidik.slice(0, 16)}.js`;
}

function keJson(nilai: unknown): string {
  return `${JSON.stringify(nilai, null, 2)}\n`;
}
