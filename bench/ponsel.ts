/** What each common action costs on a cheap phone: how long it holds the page, and until its picture. */
import { chmodSync, cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { programPanjang } from "../tests/bantuan/program-panjang.ts";
import { Host } from "../tests/device/host.ts";
import { type Peristiwa, rekam } from "./bantuan/jejak.ts";
import { tulisProyek } from "./bantuan/proyek.ts";
import type { Baris } from "./baris.ts";
import type { NamaTindakan } from "./halaman/ponsel.ts";
import pengguna from "./halaman/ponsel.ts?script";

/**
 * So long does the phone take for a fixed piece of work, see `patokan` of its user: six times as long as
 * the machine on which the goals were set.
 */
const PATOKAN_MS = 64;
const SESI = 3;
const JUMLAH_BERKAS = 1000;
const JUMLAH_BARIS = 1475;
const BARIS_TERMINAL = 5000;
/** A value may be so much above its goal: no two runs are the same. */
const KELONGGARAN = 1.5;

/** In milliseconds of the phone. */
interface Ukuran {
  /** The longest time for which the page answers no touch. */
  tugas: number;
  gambar: number;
}

const SASARAN: Record<NamaTindakan, Ukuran & { nama: string }> = {
  mulai: { nama: "Kunjungan pertama", tugas: 200, gambar: 1500 },
  laci: { nama: `Daftar ${JUMLAH_BERKAS} berkas, pertama kali`, tugas: 100, gambar: 200 },
  palet: { nama: "Pencarian cepat, pertama kali", tugas: 100, gambar: 200 },
  cari: { nama: "Cari dan ganti, pertama kali", tugas: 100, gambar: 200 },
  bukaPanjang: { nama: `Buka berkas ${JUMLAH_BARIS} baris`, tugas: 100, gambar: 300 },
  format: { nama: `Format ${JUMLAH_BARIS} baris`, tugas: 100, gambar: 420 },
  huruf: { nama: `Satu huruf dalam ${JUMLAH_BARIS} baris`, tugas: 50, gambar: 50 },
  bukaPendek: { nama: "Buka berkas pendek", tugas: 100, gambar: 150 },
  gantiTab: { nama: "Ganti tab", tugas: 100, gambar: 150 },
  jalankan: { nama: "Jalankan, pertama kali", tugas: 100, gambar: 500 },
  pratinjau: { nama: "Pratinjau, pertama kali", tugas: 100, gambar: 600 },
  artikel: { nama: "Artikel dokumentasi, pertama kali", tugas: 100, gambar: 200 },
  terminal: { nama: `${BARIS_TERMINAL} baris di terminal`, tugas: 100, gambar: 1000 },
};

const TINDAKAN = Object.keys(SASARAN) as NamaTindakan[];

/** Waits for a key, prints its lines and ends. To a silent one the app would send a key by itself. */
const PROGRAM_TERMINAL = `#!/bin/sh
stty -icanon -echo
printf "$ "
head -c 1 > /dev/null
seq -f "%g Kopi susu, teh tarik dan roti bakar" ${BARIS_TERMINAL}
`;

export async function ukurPonsel(): Promise<Baris[]> {
  const folder = siapkanProgram();
  const sesi: Map<NamaTindakan, Ukuran>[] = [];
  try {
    for (let i = 0; i < SESI; i++) {
      const semua = await jalani(folder, TINDAKAN, isiProyek);
      // The first visit finds no project.
      const pertama = await jalani(folder, ["mulai"], () => {});
      sesi.push(new Map([...semua, ...pertama]));
    }
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
  return TINDAKAN.flatMap((tindakan) => {
    const { nama, ...sasaran } = SASARAN[tindakan];
    const baris = (apa: keyof Ukuran, satuan: string) => ({
      nama,
      // Whatever else the machine does can only add to the time.
      nilai: Math.min(...sesi.map((satu) => satu.get(tindakan)?.[apa] ?? Infinity)),
      batas: sasaran[apa] * KELONGGARAN,
      satuan,
    });
    return [baris("tugas", "ms tugas terlama"), baris("gambar", "ms sampai tergambar")];
  });
}

/** The built app whose page brings its user along. */
function siapkanProgram(): string {
  const folder = mkdtempSync(resolve("dist/ponsel-"));
  for (const bagian of ["app", "device"]) {
    cpSync(`dist/${bagian}`, join(folder, bagian), { recursive: true });
  }
  const terminal = join(folder, "terminal.sh");
  writeFileSync(terminal, PROGRAM_TERMINAL);
  chmodSync(terminal, 0o755);
  return folder;
}

async function jalani(
  folder: string,
  tindakan: readonly NamaTindakan[],
  isi: (proyek: string) => void,
): Promise<Map<NamaTindakan, Ukuran>> {
  const halaman = readFileSync("dist/app/index.html", "utf8");
  const skrip = `<script data-tindakan="${tindakan.join(" ")}">${pengguna}</script>`;
  writeFileSync(
    join(folder, "app/index.html"),
    halaman.replace("<head>", () => `<head>${skrip}`),
  );
  const data = mkdtempSync(join(tmpdir(), "kawung-ukur-"));
  isi(join(data, "documents", "kawung-ide", "workspace"));
  const environment = { SHELL: join(folder, "terminal.sh") };
  const host = await Host.start(join(folder, "device"), data, { environment });
  try {
    const jejak = await rekam(`${host.origin}/?kunci=${host.secret}`);
    const perlambatan = perlambatanPonsel(jejak);
    return new Map(tindakan.map((satu) => [satu, ukuranDari(jejak, satu, perlambatan)]));
  } finally {
    await host.stop();
    rmSync(data, { recursive: true, force: true });
  }
}

function isiProyek(proyek: string): void {
  tulisProyek(proyek, JUMLAH_BERKAS);
  cpSync("src/engine-texts/contoh", proyek, { recursive: true });
  writeFileSync(join(proyek, "panjang.indo"), programPanjang(JUMLAH_BARIS));
}

/** Processor time of the page's main thread: how busy the machine is else has little part in it. */
function ukuranDari(
  jejak: readonly Peristiwa[],
  tindakan: NamaTindakan,
  perlambatan: number,
): Ukuran {
  const saat = (apa: string): Peristiwa => {
    const tanda = jejak.find(({ name }) => name === `${tindakan}:${apa}`);
    if (!tanda) throw new Error(`Jejak tanpa "${tindakan}:${apa}".`);
    return tanda;
  };
  const awal = saat("awal");
  const akhir = saat("akhir");
  const tugas = jejak
    .filter(
      ({ tid, pid, ts, dur = 0 }) =>
        tid === awal.tid && pid === awal.pid && ts + dur > awal.ts && ts < akhir.ts,
    )
    .map(({ tdur = 0 }) => tdur);
  return {
    tugas: (Math.max(...tugas) / 1000) * perlambatan,
    gambar: (((saat("gambar").tts ?? 0) - (awal.tts ?? 0)) / 1000) * perlambatan,
  };
}

/** How much longer the phone takes than this machine did, with all that it had to do besides. */
function perlambatanPonsel(jejak: readonly Peristiwa[]): number {
  const saat = jejak.filter(({ name }) => name === "patokan").map(({ tts = 0 }) => tts);
  const lama = saat.flatMap((awal, i) => (i % 2 === 0 ? (saat[i + 1] ?? 0) - awal : []));
  return (PATOKAN_MS * 1000) / (lama.sort((a, b) => a - b)[lama.length >> 1] ?? 0);
}
