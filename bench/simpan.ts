/** What saving costs whoever is typing, and what it costs him when a program writes beside him. */
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { CDPSession, Page } from "playwright-core";
import { bukaAplikasi } from "./bantuan/aplikasi.ts";
import type { Baris } from "./baris.ts";

const HALAMAN = "halaman/beranda.indo";
const BARIS_BERKAS = 1500;
const PUTARAN = 9;
/** Typing goes on without a pause, so the text is saved once in a second. */
const KETUKAN = 30;
const JEDA_KETUKAN_MS = 100;
/** The disk of a phone. */
const LAMA_SIMPAN_MS = 400;
const JUMLAH_BERKAS = 1000;
const BERKAS_SEKALIGUS = 50;

interface Ketukan {
  lama: number;
  /** A save was under way when the key was pressed. */
  saatSimpan: boolean;
}

export async function ukurSimpan(): Promise<Baris[]> {
  let folder = "";
  const { halaman, tutup } = await bukaAplikasi((tujuan) => {
    folder = tujuan;
    mkdirSync(dirname(join(folder, HALAMAN)), { recursive: true });
    writeFileSync(join(folder, HALAMAN), `${"tetap harga = 18000;\n".repeat(BARIS_BERKAS)}`);
  });
  try {
    await halaman.route("**/device/upload?*", async (rute) => {
      await new Promise((lanjut) => setTimeout(lanjut, LAMA_SIMPAN_MS));
      await rute.continue();
    });
    await halaman.evaluate(amatiKetukan);
    await halaman.locator("textarea").first().tap();
    const sesi = await halaman.context().newCDPSession(halaman);

    const saatSimpan: number[] = [];
    const disertaiProgram: number[] = [];
    for (let putaran = -1; putaran < PUTARAN; putaran++) {
      const tenang = await ketik(halaman, sesi);
      const program = tulisBerkas(join(folder, "hasil"));
      const ramai = await ketik(halaman, sesi);
      await program;
      rmSync(join(folder, "hasil"), { recursive: true });
      await halaman.waitForTimeout(1000);
      if (putaran < 0) continue;
      const [saat, lain] = [true, false].map((benar) =>
        rata(tenang.filter((satu) => satu.saatSimpan === benar)),
      );
      saatSimpan.push(saat / lain);
      disertaiProgram.push(rata(ramai) / rata(tenang));
    }
    return [
      {
        nama: "Tombol selagi teks disimpan",
        nilai: tengah(saatSimpan),
        batas: 1.25,
        satuan: "× waktu tombol lain",
      },
      {
        nama: `Tombol selagi terminal membuat ${JUMLAH_BERKAS} berkas`,
        nilai: tengah(disertaiProgram),
        batas: 1.25,
        satuan: "× waktu tanpa itu",
      },
    ];
  } finally {
    await tutup();
  }
}

async function ketik(halaman: Page, sesi: CDPSession): Promise<Ketukan[]> {
  const tombol = { key: "a", code: "KeyA", windowsVirtualKeyCode: 65 };
  for (let i = 0; i < KETUKAN; i++) {
    await sesi.send("Input.dispatchKeyEvent", { type: "keyDown", text: "a", ...tombol });
    await sesi.send("Input.dispatchKeyEvent", { type: "keyUp", ...tombol });
    await halaman.waitForTimeout(JEDA_KETUKAN_MS);
  }
  return halaman.evaluate(() => window.ketukan.splice(0));
}

declare global {
  interface Window {
    ketukan: Ketukan[];
  }
}

/** Runs in the page: notes of each key how long its letter takes until it is on the screen. */
function amatiKetukan(): void {
  const kirim = window.fetch;
  let simpanan = 0;
  window.ketukan = [];
  window.fetch = async (alamat, pilihan) => {
    const simpan = String(alamat).includes("/device/upload?");
    if (simpan) simpanan++;
    try {
      return await kirim(alamat, pilihan);
    } finally {
      if (simpan) simpanan--;
    }
  };
  const padaTombol = ({ timeStamp }: KeyboardEvent) => {
    const saatSimpan = simpanan > 0;
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => {
        window.ketukan.push({ lama: performance.now() - timeStamp, saatSimpan });
      };
      port2.postMessage(null);
    });
  };
  window.addEventListener("keydown", padaTombol, { capture: true });
}

/** As a program does it that unpacks an archive: some at a time, while others have their turn. */
async function tulisBerkas(folder: string): Promise<void> {
  mkdirSync(folder);
  for (let i = 0; i < JUMLAH_BERKAS; i++) {
    writeFileSync(join(folder, `berkas${i}.md`), `# ${i}\n`);
    if (i % BERKAS_SEKALIGUS === 0) await new Promise((lanjut) => setTimeout(lanjut, 100));
  }
}

function rata(ketukan: readonly Ketukan[]): number {
  return ketukan.reduce((jumlah, { lama }) => jumlah + lama, 0) / ketukan.length;
}

function tengah(angka: readonly number[]): number {
  return angka.toSorted((a, b) => a - b)[angka.length >> 1] ?? 0;
}
