/** The code editor in a phone-sized browser, against CodeMirror 6 on the same text. */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { type Browser, type CDPSession, chromium, type Page } from "playwright-core";
import { build } from "vite";
import sumberJs from "../node_modules/acorn/dist/acorn.mjs?raw";
import { cariPeramban } from "../scripts/peramban.mjs";
import { LARGE_FILE_CHARS } from "../src/workspace/model/large-file.ts";
import type { Baris } from "./baris.ts";
import type { NamaPenyunting } from "./halaman/penyunting.tsx";

const HALAMAN = "bench/halaman/penyunting.html";
const FOLDER = join(process.cwd(), "dist/bench/halaman");
const ASAL = "http://localhost/";
const JENIS: Record<string, string> = { html: "text/html", js: "text/javascript", css: "text/css" };

/** Without them a frame waits for the screen, and that wait would be most of what is measured. */
const TANPA_TUNGGU_LAYAR = ["--disable-gpu-vsync", "--disable-frame-rate-limit"];
const PERLAMBATAN = 4;
/** Browsers, one after another: in some of them everything takes longer. */
const SESI = 3;
/** Turns of each browser, after one that is not counted. */
const PUTARAN = 5;
const KETUKAN = 10;
const PEMANASAN_KETUKAN = 3;
/** The editor under test loads colours and sizes in this time after it has opened. */
const REDA_MS = 700;
/** Between two letters of a fast typist. */
const JEDA_KETUKAN_MS = 100;

const AYUNAN = 30;
/** The surface leaves so much free below the last line, in CSS pixels. */
const RUANG_AKHIR = 60;
/** A frame that is longer is seen as a stop. */
const FRAME_TERLAMA_MS = 50;

type Ukuran = Record<NamaPenyunting, { buka: number[]; tombol: number[] }>;

export async function ukurPenyunting(): Promise<Baris[]> {
  await build({
    logLevel: "error",
    build: { outDir: FOLDER, emptyOutDir: true, rolldownOptions: { input: HALAMAN } },
  });
  const pendek = await bandingkan(teksJs(1500));
  const panjang = await bandingkan(teksJs(10_000));
  const satuan = "× waktu CodeMirror";
  return [
    {
      nama: "Tombol sampai tergambar, 1.500 baris",
      nilai: rasio(pendek, "tombol"),
      batas: 0.5,
      satuan,
    },
    {
      nama: "Tombol sampai tergambar, 10.000 baris",
      nilai: rasio(panjang, "tombol"),
      batas: 1,
      satuan,
    },
    { nama: "Buka berkas 1.500 baris", nilai: rasio(pendek, "buka"), batas: 1, satuan },
    ...(await ayun(teksJs(10_000))),
  ];
}

/** 1,500 lines are few enough characters to be drawn in colour. */
function teksJs(jumlah: number): string {
  const baris = sumberJs.split("\n").filter((satu) => satu.length < 60);
  const teks = Array.from({ length: jumlah }, (_, i) => baris[i % baris.length]).join("\n");
  if (jumlah === 1500 && teks.length > LARGE_FILE_CHARS) throw new Error("Teks terlalu besar.");
  return teks;
}

async function bandingkan(teks: string): Promise<Ukuran> {
  const ukuran: Ukuran = { kita: { buka: [], tombol: [] }, codemirror: { buka: [], tombol: [] } };
  for (let sesi = 0; sesi < SESI; sesi++) await ukurSesi(teks, ukuran);
  return ukuran;
}

/** The editors take turns, so that a busy moment of the machine hits both alike. */
async function ukurSesi(teks: string, ukuran: Ukuran): Promise<void> {
  const { peramban, laman, sesi } = await mulai(TANPA_TUNGGU_LAYAR);
  await sesi.send("Emulation.setCPUThrottlingRate", { rate: PERLAMBATAN });
  for (let putaran = -1; putaran < PUTARAN; putaran++) {
    for (const nama of ["codemirror", "kita"] as const) {
      const buka = await laman.evaluate(([n, t]) => window.halaman.buka(n, t), [
        nama,
        teks,
      ] as const);
      await laman.waitForTimeout(REDA_MS);
      const tombol = await ketuk(laman, sesi);
      if (putaran < 0) continue;
      ukuran[nama].buka.push(buka);
      ukuran[nama].tombol.push(tombol);
    }
  }
  await peramban.close();
}

/** The median time of some letters typed where a finger has tapped, in the middle of the text. */
async function ketuk(laman: Page, sesi: CDPSession): Promise<number> {
  await laman.evaluate(() => window.halaman.keTengah());
  await laman.waitForTimeout(REDA_MS / 2);
  await laman.touchscreen.tap(250, 300);
  await laman.waitForTimeout(REDA_MS / 2);
  const waktu: number[] = [];
  const tombol = { key: "a", code: "KeyA", windowsVirtualKeyCode: 65 };
  for (let i = 0; i < KETUKAN; i++) {
    await laman.evaluate(() => window.halaman.tungguTombol());
    await sesi.send("Input.dispatchKeyEvent", { type: "keyDown", text: "a", ...tombol });
    await sesi.send("Input.dispatchKeyEvent", { type: "keyUp", ...tombol });
    waktu.push(await laman.evaluate(() => window.halaman.waktuTombol()));
    await laman.waitForTimeout(JEDA_KETUKAN_MS);
  }
  return median(waktu.slice(PEMANASAN_KETUKAN));
}

/** Flings a long file at full speed and looks at every frame. */
async function ayun(teks: string): Promise<Baris[]> {
  const { peramban, laman, sesi } = await mulai([]);
  await laman.evaluate((t) => window.halaman.buka("kita", t), teks);
  await laman.waitForTimeout(REDA_MS);
  const frame = laman.evaluate(amatiFrame, RUANG_AKHIR);
  for (let i = 0; i < AYUNAN; i++) {
    const sentuh = (type: "touchStart" | "touchMove" | "touchEnd", y?: number) =>
      sesi.send("Input.dispatchTouchEvent", {
        type,
        touchPoints: y === undefined ? [] : [{ x: 200, y }],
      });
    await sentuh("touchStart", 500);
    for (const y of [400, 300, 200, 100]) await sentuh("touchMove", y);
    await sentuh("touchEnd");
    await laman.waitForTimeout(100);
  }
  await laman.evaluate(() => document.dispatchEvent(new Event("selesai")));
  const { kosong, terlama } = await frame;
  await peramban.close();
  return [
    {
      nama: "Ayunan 10.000 baris, frame dengan layar kosong",
      nilai: kosong,
      batas: 0,
      satuan: "frame",
    },
    {
      nama: "Ayunan 10.000 baris, frame terlama",
      nilai: terlama / FRAME_TERLAMA_MS,
      batas: 1,
      satuan: `× ${FRAME_TERLAMA_MS} ms`,
    },
  ];
}

/** Runs in the page: until the end is called, looks whether lines fill the surface in every frame. */
function amatiFrame(ruangAkhir: number): Promise<{ kosong: number; terlama: number }> {
  const lapisan = document.querySelector("[translate=no][aria-hidden]");
  const permukaan = lapisan?.closest("[style*='overflow: auto']");
  if (!lapisan || !permukaan) throw new Error("Penyunting tidak ada.");
  let kosong = 0;
  let terlama = 0;
  let terakhir = performance.now();
  let letak = permukaan.scrollTop;
  let selesai = false;
  document.addEventListener("selesai", () => {
    selesai = true;
  });
  return new Promise((beri) => {
    const lihat = () => {
      const kini = performance.now();
      if (permukaan.scrollTop !== letak) terlama = Math.max(terlama, kini - terakhir);
      terakhir = kini;
      letak = permukaan.scrollTop;
      const { top, bottom } = permukaan.getBoundingClientRect();
      const sisa = permukaan.scrollHeight - permukaan.clientHeight - letak;
      const blok = [...lapisan.children].map((satu) => satu.getBoundingClientRect());
      const penuh =
        Math.min(...blok.map((b) => b.top)) <= Math.max(top, lapisan.getBoundingClientRect().top) &&
        Math.max(...blok.map((b) => b.bottom)) >= bottom - Math.max(0, ruangAkhir - sisa);
      if (!penuh) kosong++;
      if (selesai) beri({ kosong, terlama });
      else requestAnimationFrame(lihat);
    };
    requestAnimationFrame(lihat);
  });
}

async function mulai(
  args: string[],
): Promise<{ peramban: Browser; laman: Page; sesi: CDPSession }> {
  const executablePath = cariPeramban();
  if (!executablePath) throw new Error("Chromium tidak ditemukan.");
  const peramban = await chromium.launch({ executablePath, args });
  const konteks = await peramban.newContext({
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
  });
  await konteks.route(`${ASAL}**`, (rute) => {
    const jalur = new URL(rute.request().url()).pathname;
    const berkas = join(FOLDER, jalur);
    if (!existsSync(berkas)) return rute.fulfill({ status: 404 });
    const contentType = JENIS[jalur.slice(jalur.lastIndexOf(".") + 1)];
    return rute.fulfill({ body: readFileSync(berkas), contentType });
  });
  const laman = await konteks.newPage();
  await laman.goto(ASAL + HALAMAN);
  await laman.waitForFunction(() => "halaman" in window);
  return { peramban, laman, sesi: await konteks.newCDPSession(laman) };
}

/** Each turn is compared with its neighbour: the machine's own speed changes from one to the next. */
function rasio({ kita, codemirror }: Ukuran, apa: "buka" | "tombol"): number {
  return median(kita[apa].map((waktu, putaran) => waktu / codemirror[apa][putaran]));
}

function median(angka: readonly number[]): number {
  return angka.toSorted((a, b) => a - b)[angka.length >> 1];
}
