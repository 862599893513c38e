/**
 * Tries out the engine that has just become the active one: it must do once, in small, what the app will
 * ask of it. Throws what was wrong.
 */
import { jalankanKwg } from "./cli-runner.ts";
import { DIPAKAI_APLIKASI, modul } from "./engine-modules.ts";
import { M } from "./engine-registry.ts";
import { SesiLsp } from "./lsp-session.ts";
import { jalankanProgram } from "./program-host.ts";
import { getActiveVfs } from "./vfs.ts";

const FOLDER = "/__kwg__/uji-engine";
const BATAS_PROGRAM = { root: FOLDER, batasWaktuMs: 2000, batasTotalMs: 4000 };
/** An engine may also simply never answer. */
const BATAS_UJI_MS = 30_000;

const PROGRAM = `tetap a = 20;
konsol.catat(a + 22);
`;
const HALAMAN = `pakai { kapital } dari "bawaan:teks";
klien {
  pilih("p").klik();
}
kembalikan html { <p>{{ kapital("uji & coba") }}</p> };
`;
const HASIL_HALAMAN = "<p>Uji &amp; coba</p>";

export class TanpaJawaban extends Error {}

export async function ujiAsap(): Promise<void> {
  let tenggat: ReturnType<typeof setTimeout> | undefined;
  const terlambat = new Promise<never>((_, tolak) => {
    const galat = new TanpaJawaban(`engine tidak menjawab dalam ${BATAS_UJI_MS / 1000} detik`);
    tenggat = setTimeout(() => tolak(galat), BATAS_UJI_MS);
  });
  try {
    await Promise.race([uji(), terlambat]);
  } finally {
    clearTimeout(tenggat);
    getActiveVfs().mount(FOLDER, {});
  }
}

async function uji(): Promise<void> {
  getActiveVfs().mount(FOLDER, {
    "uji.indo": PROGRAM,
    "halaman.indo": HALAMAN,
  });
  ujiModul();
  await ujiProgram();
  await ujiHalaman();
  ujiPemformat();
  await ujiServerBahasa();
  await ujiAlat();
}

function ujiModul(): void {
  for (const [nama, dipakai] of Object.entries(DIPAKAI_APLIKASI)) {
    const ekspor = M(nama);
    const kurang = dipakai.find((satu) => ekspor[satu] === undefined);
    if (kurang !== undefined) throw new Error(`${nama} tidak punya ${kurang}`);
  }
}

async function ujiProgram(): Promise<void> {
  const keluaran: string[] = [];
  await jalankanProgram(`${FOLDER}/uji.indo`, {
    ...BATAS_PROGRAM,
    onKonsol: (_jenis, teks) => keluaran.push(teks),
  });
  if (keluaran.join("\n") !== "42") {
    throw new Error(`keluaran uji "${keluaran.join("|")}" (seharusnya "42")`);
  }
}

async function ujiHalaman(): Promise<void> {
  const { nilai, klien } = await jalankanProgram(`${FOLDER}/halaman.indo`, BATAS_PROGRAM);
  if (String(nilai).trim() !== HASIL_HALAMAN) {
    throw new Error(`halaman uji "${nilai}" (seharusnya "${HASIL_HALAMAN}")`);
  }
  if (!klien) throw new Error("halaman uji kehilangan blok kliennya");
}

function ujiPemformat(): void {
  if (typeof modul("pemformat/indeks").formatTeks("tetap a=1;\n").teks !== "string") {
    throw new Error("pemformat tidak mengembalikan teks");
  }
}

async function ujiServerBahasa(): Promise<void> {
  const sesi = new SesiLsp({ akar: FOLDER });
  try {
    await sesi.siap;
    const berkas = `${FOLDER}/uji.indo`;
    sesi.buka(berkas, PROGRAM);
    const simbol = await sesi.simbol(berkas);
    if (simbol[0]?.name !== "a") throw new Error("server bahasa tidak menemukan simbol uji");
  } finally {
    sesi.berhenti();
  }
}

async function ujiAlat(): Promise<void> {
  const keluaran: string[] = [];
  const tulisKeluaran = (teks: string) => keluaran.push(teks);
  const kode = await jalankanKwg(["versi"], { out: tulisKeluaran, err: tulisKeluaran });
  const teks = keluaran.join("\n");
  if (kode !== 0 || !teks.includes(modul("info").VERSI)) throw new Error(`kwg versi: "${teks}"`);
}
