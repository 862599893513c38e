/**
 * A built site against the same pages from templates on the server that most of JavaScript's sites run
 * on, with the same database. The two take turns, with all their caches warm.
 */
import { availableParallelism } from "node:os";
import { mintaBerkali } from "./bantuan/beban.ts";
import { type Server, SitusTerukur } from "./bantuan/server.ts";
import type { Baris } from "./baris.ts";

const PUTARAN = 15;
const SEPUTARAN = 1000;
const PEMANASAN = 10_000;
const PERMINTAAN_MEMORI = 100_000;
const BASIS_DATA = "/basis-data";
/** The last one: the system's own work prefers the first. */
const SATU_INTI = availableParallelism() - 1;

/**
 * Both servers are given the same core and stay up through all the comparisons, so the memory
 * figures at the end cover everything they have served.
 */
export async function ukurSatuInti(): Promise<Baris[]> {
  const situs = new SitusTerukur();
  const kawung = await situs.kawung(SATU_INTI);
  const express = await situs.express(SATU_INTI);
  try {
    const polos = await bandingkan(kawung, express, "/");
    const basisData = await bandingkan(kawung, express, BASIS_DATA);
    // Must finish before the list below is built, because the memory is read there. Both servers
    // get the same number of requests.
    for (const { port } of [kawung, express]) await mintaBerkali(port, PERMINTAAN_MEMORI);
    return [
      baris("Halaman dengan sepuluh produk, satu inti", polos, 0.5),
      baris("Halaman dengan seratus baris dari SQLite, satu inti", basisData, 0.67),
      {
        nama: `Halaman itu, waktu prosesor (${basisData.prosesorMs.toFixed(2)} ms setiap permintaan)`,
        nilai: basisData.prosesor,
        batas: 1,
        satuan: "× waktu prosesor express dengan ejs",
      },
      {
        nama: `Memori sesudah ${PERMINTAAN_MEMORI} permintaan lagi (${kawung.memori()} MB)`,
        nilai: kawung.memori() / express.memori(),
        batas: 1.5,
        satuan: "× memori express",
      },
    ];
  } finally {
    kawung.akhiri();
    express.akhiri();
    situs.hapus();
  }
}

/**
 * Here neither server is given a core. The awaits inside the list run one after the other, so no
 * measurement overlaps the next; the stuck pages come last and concern only the site itself.
 */
export async function ukurSemuaInti(): Promise<Baris[]> {
  const situs = new SitusTerukur();
  const kawung = await situs.kawung();
  const express = await situs.expressSemuaInti();
  try {
    return [
      baris("Halaman dengan sepuluh produk, semua inti", await bandingkan(kawung, express, "/"), 1),
      baris(
        "Halaman dengan seratus baris dari SQLite, semua inti",
        await bandingkan(kawung, express, BASIS_DATA),
        1,
      ),
      await ukurSaatMacet(kawung, 1, 0.1),
      await ukurSaatMacet(kawung, availableParallelism(), 1),
    ];
  } finally {
    // Both servers end before what they were run from is removed.
    kawung.akhiri();
    express.akhiri();
    situs.hapus();
  }
}

/** Others visit the site one after the other while so many of its pages never end. */
async function ukurSaatMacet({ port }: Server, jumlah: number, batas: number): Promise<Baris> {
  // Turns false as soon as the first of the held requests settles, whether answered or failed, and
  // that ends the loop of visits.
  let macet = true;
  const tertahan = Array.from({ length: jumlah }, () =>
    fetch(`http://127.0.0.1:${port}/macet`).finally(() => (macet = false)),
  );
  let terlama = 0;
  while (macet) {
    const mulai = performance.now();
    const { status } = await fetch(`http://127.0.0.1:${port}/`);
    if (status !== 200) throw new Error(`Pengunjung lain mendapat ${status}.`);
    // A visit that was still open when a held page let go is left out, since part of its wait may
    // fall after the jam.
    if (macet) terlama = Math.max(terlama, performance.now() - mulai);
  }
  // Waits for the remaining held requests, and passes on the error if one of them failed.
  await Promise.all(tertahan);
  return {
    nama: `Tunggu terlama pengunjung lain selama ${jumlah} halaman tidak pernah selesai`,
    nilai: terlama / 1000,
    batas,
    satuan: "detik",
  };
}

interface Banding {
  /** How many times as long as express the site takes, and how much processor time it uses. */
  waktu: number;
  prosesor: number;
  /** Of the site, for one request. */
  prosesorMs: number;
  /**
   * Requests in a second, for display only; the limit applies to the ratio.
   */
  perDetik: number;
}

/**
 * Warms both servers on this path, then lets them alternate for 15 rounds of 1000 requests. The
 * time is the median of the ratios of each round, so one disturbed round hardly moves it.
 * Processor time is summed over all rounds before dividing: 3000 ms over 15,000 requests would
 * give 0.2 ms for one.
 */
async function bandingkan(kawung: Server, express: Server, jalur: string): Promise<Banding> {
  for (const { port } of [kawung, express]) await mintaBerkali(port, PEMANASAN, jalur);
  const waktu: number[] = [];
  const rasio: number[] = [];
  const prosesor = { kawung: 0, express: 0 };
  for (let i = 0; i < PUTARAN; i++) {
    const lain = await ukur(express, jalur);
    const kami = await ukur(kawung, jalur);
    waktu.push(kami.waktu);
    rasio.push(kami.waktu / lain.waktu);
    prosesor.kawung += kami.prosesor;
    prosesor.express += lain.prosesor;
  }
  return {
    waktu: tengah(rasio),
    prosesor: prosesor.kawung / prosesor.express,
    prosesorMs: prosesor.kawung / (PUTARAN * SEPUTARAN),
    perDetik: Math.round(SEPUTARAN / (tengah(waktu) / 1000)),
  };
}

async function ukur(server: Server, jalur: string): Promise<{ waktu: number; prosesor: number }> {
  // The counter keeps running across rounds, so only the difference around the requests belongs to
  // this one.
  const awal = server.waktuProsesor();
  const waktu = await mintaBerkali(server.port, SEPUTARAN, jalur);
  return { waktu, prosesor: server.waktuProsesor() - awal };
}

function baris(nama: string, { waktu, perDetik }: Banding, batas: number): Baris {
  return {
    nama: `${nama} (${perDetik} permintaan per detik)`,
    nilai: waktu,
    batas,
    satuan: "× waktu express dengan ejs",
  };
}

function tengah(nilai: readonly number[]): number {
  // Sorts a copy, so the caller's order stays. Of 15 values it takes index 7, the eighth; an even
  // count would give the upper of the middle two.
  return [...nilai].sort((a, b) => a - b)[nilai.length >> 1];
}
