/**
 * A small workspace in memory, used as readers use theirs: lines typed into the app's console, pages
 * opened in its preview. Works on Node.js and in a page alike.
 */
import type { KueriBasisData } from "../../src/engine/eksekusi/basis-data.ts";
import { kompilasiTeks } from "../../src/engine/kompilasi/kompilator.ts";
import { BERKAS_RUTE } from "../../src/engine/rute/akar-proyek.ts";
import {
  bootVfs,
  createShell,
  loadEngine,
  matchRoute,
  renderPage,
  WORKSPACE_ROOT,
} from "../../src/host/engine-facade.ts";
import { setActiveVfs } from "../../src/host/vfs.ts";
import { PREVIEW_ORIGIN } from "../../src/screens/preview/navigation.ts";
import { requestOfForm, requestOfLink } from "../../src/screens/preview/page-request.ts";

export interface Hasil {
  /** What the console shows. */
  teks: string;
  /** An error or a warning is among it. */
  dilaporkan: boolean;
}

export interface Jawaban {
  status: number;
  badan: string;
  /** Where the answer sends the visitor. */
  lokasi?: string;
}

const TIPE_FORMULIR = "application/x-www-form-urlencoded";
const tanpaBasisData = () => Promise.reject(new Error("Contoh ini berjalan tanpa basis data"));

// Whoever imports this module for a moment only can load nothing later.
await loadEngine();

export class Proyek {
  private readonly vfs = bootVfs({ contoh: false });
  private readonly kueri: KueriBasisData;
  private layar: string[] = [];
  /** What the pages have saved of their visitor, who is always the same. */
  private sesi: unknown;
  private readonly shell = createShell({
    onKeluaran: ({ kind, text }) => {
      if (kind !== "cmd") this.layar.push(text);
    },
  });

  /** `basisData` gets a name of this project in place of its folder. */
  constructor(
    berkas: Readonly<Record<string, string>>,
    basisData: KueriBasisData = tanpaBasisData,
  ) {
    const nama = crypto.randomUUID();
    this.kueri = (_folder, ...kueri) => basisData(nama, ...kueri);
    for (const [nama, isi] of Object.entries(berkas)) this.tulis(nama, isi);
  }

  tulis(nama: string, isi: string): void {
    this.vfs.writeText(`${WORKSPACE_ROOT}/${nama}`, `${isi}\n`);
  }

  hapus(nama: string): void {
    this.vfs.remove(`${WORKSPACE_ROOT}/${nama}`);
  }

  ada(nama: string): boolean {
    return this.vfs.exists(`${WORKSPACE_ROOT}/${nama}`);
  }

  baca(nama: string): string {
    return this.vfs.readText(`${WORKSPACE_ROOT}/${nama}`);
  }

  async ketik(perintah: string): Promise<Hasil> {
    this.pakai();
    this.layar = [];
    const kode = await this.shell.jalankan(perintah);
    const teks = this.layar.join("\n").trim();
    return {
      teks,
      dilaporkan: kode !== 0 || /^⚠ Peringatan: |^\S+:\d+:\d+ {2}peringatan /m.test(teks),
    };
  }

  /** "GET /kopi?jenis=susu" or "POST /pesan nama=Sari&jumlah=2". */
  async minta(permintaan: string): Promise<Jawaban> {
    this.pakai();
    const [metode, alamat = "", isian = ""] = permintaan.split(" ");
    if ((metode !== "GET" && metode !== "POST") || !alamat.startsWith("/")) {
      throw new Error(`Permintaan berbentuk "GET /alamat", bukan "${permintaan}"`);
    }
    const action = PREVIEW_ORIGIN + alamat;
    const entries = [...new URLSearchParams(isian)];
    const diminta =
      metode === "GET"
        ? requestOfLink(action)
        : requestOfForm({ metode, action, enctype: TIPE_FORMULIR, entries, berkas: false }, null);
    if (diminta === null || "refusal" in diminta) throw new Error(diminta?.refusal);
    if (!this.ada(BERKAS_RUTE)) throw new Error("Dokumen ini tidak punya rute.kwg");
    const rute = matchRoute(this.baca(BERKAS_RUTE), diminta.jalur, metode);
    if (rute === null) return { status: 404, badan: "" };
    if ("metodeTak" in rute) return { status: 405, badan: "" };
    const server = { sesi: this.sesi, tokenCsrf: "token", csrfSah: true, aman: true };
    const { nilai, respons } = await renderPage(
      `${WORKSPACE_ROOT}/${rute.target}`,
      { ...diminta, params: rute.params, server },
      this.kueri,
    );
    if (respons?.sesi !== undefined) this.sesi = JSON.parse(respons.sesi ?? "null") ?? undefined;
    const badan = typeof nilai === "string" ? nilai : JSON.stringify(nilai ?? "");
    if (badan.startsWith("<") && !badan.includes('name="viewport"')) {
      throw new Error(
        `${permintaan}: tanpa baris viewport huruf halaman ini tidak terbaca di ponsel`,
      );
    }
    return { status: respons?.status ?? 200, badan: badan.trim(), lokasi: respons?.lokasi };
  }

  /** The engine works on one file system at a time. */
  private pakai(): void {
    setActiveVfs(this.vfs);
  }
}

export function keJavaScript(sumber: string): string {
  return kompilasiTeks(sumber).badanJs.trim();
}
