/**
 * A browser that records its own work. Nobody is attached to its pages: that alone would make them take
 * twice as long.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Readable } from "node:stream";
import { WebSocket } from "ws";
import { cariPeramban } from "../../scripts/peramban.mjs";

/** One event of the browser's trace. Times are in microseconds. */
export interface Peristiwa {
  name: string;
  cat: string;
  pid: number;
  tid: number;
  ts: number;
  dur?: number;
  /** Processor time of the thread so far, and within this event. */
  tts?: number;
  tdur?: number;
}

interface Pesan {
  id?: number;
  method?: string;
  result?: Record<string, unknown>;
  params?: { value?: Peristiwa[] };
}

const TANYA_JUDUL_MS = 200;
const JENIS_JEJAK = ["toplevel", "blink.user_timing"];
const ARGUMEN = [
  "--headless=new",
  "--no-sandbox",
  "--no-first-run",
  "--remote-debugging-port=0",
  "--hide-scrollbars",
  "--force-device-scale-factor=2",
  "--touch-events=enabled",
  // As on a phone with little memory, which has one process for all of them.
  "--disable-site-isolation-trials",
  "--disable-features=IsolateSandboxedIframes",
];

/** Opens the address and resolves with the trace when the page's title says "selesai". */
export async function rekam(alamat: string): Promise<Peristiwa[]> {
  const folder = mkdtempSync(join(tmpdir(), "kawung-ukur-"));
  const peramban = spawn(cariPeramban() ?? "", [...ARGUMEN, `--user-data-dir=${folder}`], {
    stdio: ["ignore", "ignore", "pipe"],
  });
  // Its other processes write there, too, and hold the same output.
  const berakhir = once(peramban, "close");
  try {
    return await rekamLewat(await alamatSaluran(peramban.stderr), alamat);
  } finally {
    peramban.kill();
    await berakhir;
    rmSync(folder, { recursive: true, force: true });
  }
}

function alamatSaluran(keluaran: Readable): Promise<string> {
  let teks = "";
  return new Promise((lanjut) => {
    keluaran.on("data", (potongan) => {
      teks += potongan;
      const ditemukan = /ws:\S+(?=\n)/.exec(teks)?.[0];
      if (ditemukan) lanjut(ditemukan);
    });
  });
}

async function rekamLewat(alamatSaluran: string, alamat: string): Promise<Peristiwa[]> {
  const saluran = new WebSocket(alamatSaluran);
  await once(saluran, "open");
  const jejak: Peristiwa[] = [];
  const jawaban = new Map<number, (hasil: Record<string, unknown>) => void>();
  let jejakLengkap = () => {};
  saluran.on("message", (data) => {
    const { id, method, result, params }: Pesan = JSON.parse(String(data));
    if (id !== undefined) jawaban.get(id)?.(result ?? {});
    else if (method === "Tracing.dataCollected")
      for (const satu of params?.value ?? []) jejak.push(satu);
    else if (method === "Tracing.tracingComplete") jejakLengkap();
  });
  const minta = (method: string, params = {}) =>
    new Promise<Record<string, unknown>>((lanjut) => {
      const id = jawaban.size + 1;
      jawaban.set(id, lanjut);
      saluran.send(JSON.stringify({ id, method, params }));
    });

  const traceConfig = { includedCategories: JENIS_JEJAK, excludedCategories: ["*"] };
  await minta("Tracing.start", { traceConfig });
  const { targetId } = await minta("Target.createTarget", {
    url: alamat,
    newWindow: true,
    width: 412,
    height: 915,
  });
  for (;;) {
    const { targetInfo } = await minta("Target.getTargetInfo", { targetId });
    const { title } = targetInfo as { title: string };
    if (title === "selesai") break;
    if (title.startsWith("gagal")) throw new Error(title);
    await new Promise((lanjut) => setTimeout(lanjut, TANYA_JUDUL_MS));
  }
  const lengkap = new Promise<void>((lanjut) => {
    jejakLengkap = lanjut;
  });
  await minta("Tracing.end");
  await lengkap;
  return jejak;
}
