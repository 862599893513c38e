/**
 * A browser that records its own work. Nobody is attached to its pages: that alone would make them take
 * twice as long.
 */
import { spawn } from "node:child_process";
import { EventEmitter, once } from "node:events";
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

interface Hasil {
  targetId?: string;
  targetInfo?: { title: string };
}

interface Pesan {
  id?: number;
  method?: string;
  result?: Hasil;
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
  const kendali = await Kendali.buka(await alamatKendali(peramban.stderr));
  try {
    return await rekamHalaman(kendali, alamat);
  } finally {
    // What was started may be a script that has started the browser: a signal would end only that.
    await kendali.minta("Browser.close");
    await berakhir;
    rmSync(folder, { recursive: true, force: true });
  }
}

function alamatKendali(keluaran: Readable): Promise<string> {
  let teks = "";
  return new Promise((lanjut) => {
    keluaran.on("data", (potongan) => {
      teks += potongan;
      const ditemukan = /ws:\S+(?=\n)/.exec(teks)?.[0];
      if (ditemukan) lanjut(ditemukan);
    });
  });
}

async function rekamHalaman(kendali: Kendali, alamat: string): Promise<Peristiwa[]> {
  const traceConfig = { includedCategories: JENIS_JEJAK, excludedCategories: ["*"] };
  await kendali.minta("Tracing.start", { traceConfig });
  const { targetId } = await kendali.minta("Target.createTarget", {
    url: alamat,
    newWindow: true,
    width: 412,
    height: 915,
  });
  for (;;) {
    const { targetInfo } = await kendali.minta("Target.getTargetInfo", { targetId });
    const judul = targetInfo?.title ?? "";
    if (judul === "selesai") break;
    if (judul.startsWith("gagal")) throw new Error(judul);
    await new Promise((lanjut) => setTimeout(lanjut, TANYA_JUDUL_MS));
  }
  const lengkap = once(kendali, "Tracing.tracingComplete");
  await kendali.minta("Tracing.end");
  await lengkap;
  return kendali.jejak;
}

/** Speaks with the browser itself, not with a page. */
class Kendali extends EventEmitter {
  readonly jejak: Peristiwa[] = [];
  private readonly saluran: WebSocket;
  private terakhir = 0;

  private constructor(saluran: WebSocket) {
    super();
    this.saluran = saluran;
    saluran.on("message", (data) => {
      const { id, method = "", result, params }: Pesan = JSON.parse(String(data));
      if (method === "Tracing.dataCollected") this.jejak.push(...(params?.value ?? []));
      else this.emit(id === undefined ? method : `jawaban ${id}`, result);
    });
  }

  static async buka(alamat: string): Promise<Kendali> {
    const saluran = new WebSocket(alamat);
    await once(saluran, "open");
    return new Kendali(saluran);
  }

  async minta(method: string, params: object = {}): Promise<Hasil> {
    const id = ++this.terakhir;
    this.saluran.send(JSON.stringify({ id, method, params }));
    const [hasil] = await once(this, `jawaban ${id}`);
    return hasil ?? {};
  }
}
