/**
 * Runs the engine's own command-line tool inside the app. The tool's text is evaluated with a
 * process, a console and a module loader made here, so its commands work on the in-memory files.
 */
import { mintaBantuan } from "../engine/cli/bantuan.ts";
import type { jalankanPerintah } from "../engine/cli/perintah.ts";
import type { KueriBasisData } from "../engine/eksekusi/basis-data.ts";
import { BATAS_PERINTAH } from "../engine/eksekusi/batas.ts";
import type { OpsiJalankan } from "../engine/eksekusi/jalankan.ts";
import { pesanGalat } from "../engine/kesalahan.ts";
import type { OpsiPerintahFormat } from "../engine/pemformat/cli.ts";
import type { SuntingTeks } from "../engine/util/berkas-teks.ts";
import type { Bertahap } from "../engine/util/bertahap.ts";
import { modul } from "./engine-modules.ts";
import { binSource, loadEngine, M } from "./engine-registry.ts";
import { Giliran, PerintahDihentikan } from "./giliran.ts";
import { akarProyek, jalankanProgram, pasangTeksBuild, WORKSPACE_ROOT } from "./program-host.ts";
import * as path from "./shims/path.ts";
import { fsProxy, getActiveVfs } from "./vfs.ts";

type Keluaran = (teks: string) => void;

/** Gives the exit code; may throw, with a message for the user. */
export type PelaksanaKwgDb = (
  argumen: readonly string[],
  folder: string,
  out: Keluaran,
  err: Keluaran,
  signal?: AbortSignal,
) => Promise<number>;

export interface OpsiKwg {
  cwd?: string;
  out?: Keluaran;
  err?: Keluaran;
  signal?: AbortSignal;
  basisDataQuery?: KueriBasisData;
  /** Runs `kwg db` beside the app, where SQLite is. */
  kwgDbRunner?: PelaksanaKwgDb;
}

const BATAS_MAKS_MS = 600_000;

/** The tool may go on in promises. It has ended when nothing runs and nothing is written so long. */
const PUTARAN_MS = 15;
const PUTARAN_SEPI = 10;

const KODE_DIHENTIKAN = 130;
const DIHENTIKAN = "\n■ Dihentikan.\n";

/** Ends the tool's code where it asked to exit. */
class Keluar extends Error {}

/** What the IDE does not offer; the message says where it is to be had. */
export class KesalahanFiturIDE extends Error {
  override readonly name = "KesalahanFiturIDE";
}

/** `argumen` are the words behind `kwg`. Never rejects; gives the exit code. */
export async function jalankanKwg(argumen: readonly string[], opsi: OpsiKwg = {}): Promise<number> {
  const { cwd = WORKSPACE_ROOT, out = diam, err = diam } = opsi;
  try {
    await loadEngine();
    if (argumen[0] === "build") await pasangTeksBuild();
  } catch (galat) {
    err(`✖ ${pesanGalat(galat)}`);
    return 1;
  }
  if (argumen[0] === "db" && !mintaBantuan("db", argumen.slice(1))) {
    return jalankanDb(argumen, akarProyek(cwd), { ...opsi, out, err });
  }
  path.setCwd(cwd);
  return new JalanKwg(argumen, cwd, out, err, opsi).jalankan();
}

async function jalankanDb(
  argumen: readonly string[],
  proyek: string,
  { out, err, signal, kwgDbRunner }: OpsiKwg & { out: Keluaran; err: Keluaran },
): Promise<number> {
  if (!kwgDbRunner) {
    err("✖ kwg db tidak tersedia di konsol IDE ini. Jalankan di tab Terminal.");
    return 1;
  }
  try {
    const kode = await kwgDbRunner(argumen, proyek, out, err, signal);
    if (kode === 0 || !signal?.aborted) return kode;
    err(DIHENTIKAN);
    return KODE_DIHENTIKAN;
  } catch (galat) {
    err(`✖ ${pesanGalat(galat)}`);
    return 1;
  }
}

/** One run of the tool. */
class JalanKwg {
  private readonly argumen: readonly string[];
  private readonly cwd: string;
  private readonly opsi: OpsiKwg;
  private readonly out: Keluaran;
  private readonly err: Keluaran;
  private kode = 0;
  /** From here on nothing is written: what the tool left behind has no reader. */
  private selesai = false;
  private programBerjalan = 0;
  private tulisan = 0;

  constructor(
    argumen: readonly string[],
    cwd: string,
    out: Keluaran,
    err: Keluaran,
    opsi: OpsiKwg,
  ) {
    this.argumen = argumen;
    this.cwd = cwd;
    this.opsi = opsi;
    const penulis = (tujuan: Keluaran) => (teks: string) => {
      if (this.selesai) return;
      this.tulisan++;
      tujuan(teks);
    };
    this.out = penulis(out);
    this.err = penulis(err);
  }

  async jalankan(): Promise<number> {
    const modul: { exports: object } = { exports: {} };
    const naskah = binSource().replace(/^#!.*/, "");
    try {
      new Function("require", "process", "console", "module", "exports", naskah)(
        (nama: string) => this.muat(nama),
        this.buatProses(),
        this.buatKonsol(),
        modul,
        modul.exports,
      );
      if (adalahBertahap(modul.exports)) await this.ambilLangkah(modul.exports);
      else if (modul.exports instanceof Promise) await modul.exports;
      else await this.tungguSepi();
    } catch (galat) {
      if (!(galat instanceof Keluar) && !this.selesai) {
        const internal = galat instanceof KesalahanFiturIDE ? "" : "Galat internal: ";
        this.err(`✖ ${internal}${pesanGalat(galat)}`);
        this.kode = 1;
      }
    }
    this.selesai = true;
    return this.kode;
  }

  /** Work that the tool has left in steps, which end with the exit code. */
  private async ambilLangkah(kerja: Bertahap<number>): Promise<void> {
    const giliran = new Giliran(this.opsi.signal ?? new AbortController().signal);
    try {
      this.akhiri(await giliran.selesaikan(kerja));
    } catch (galat) {
      if (!(galat instanceof PerintahDihentikan)) throw galat;
      kerja.return(KODE_DIHENTIKAN);
      this.hentikan();
    }
  }

  private async tungguSepi(): Promise<void> {
    for (let sepi = 0; sepi < PUTARAN_SEPI && !this.selesai; ) {
      const tulisan = this.tulisan;
      await new Promise((lanjut) => setTimeout(lanjut, PUTARAN_MS));
      if (this.programBerjalan === 0 && this.opsi.signal?.aborted) return;
      sepi = this.programBerjalan > 0 || this.tulisan !== tulisan ? 0 : sepi + 1;
    }
  }

  private buatKonsol(): object {
    const keluar = (...nilai: unknown[]) => this.out(gabungkan(nilai));
    const galat = (...nilai: unknown[]) => this.err(gabungkan(nilai));
    return {
      ...samakan(["log", "info", "debug", "table", "dir"], keluar),
      ...samakan(["warn", "error", "trace"], galat),
      ...samakan(["group", "groupEnd", "time", "timeEnd"], diam),
    };
  }

  private buatProses(): object {
    const jalan = this;
    const tanpaPeristiwa = samakan(
      ["on", "once", "off", "removeListener"],
      function (this: object) {
        return this;
      },
    );
    const aliran = (tulis: Keluaran) => ({
      ...tanpaPeristiwa,
      isTTY: false,
      columns: 80,
      write(teks: unknown) {
        tulis(String(teks).replace(/\n$/, ""));
        return true;
      },
    });
    return {
      ...tanpaPeristiwa,
      argv: ["node", "kwg", ...this.argumen],
      env: { KWG_RUANG_KERJA: WORKSPACE_ROOT },
      platform: "ide",
      pid: 0,
      versions: {},
      stdout: aliran(this.out),
      stderr: aliran(this.err),
      cwd: () => this.cwd,
      exit: (kode?: number) => this.akhiri(kode),
      get exitCode(): number {
        return jalan.kode;
      },
      set exitCode(kode: number) {
        if (!jalan.selesai) jalan.kode = kode;
      },
      nextTick: (fungsi: (...argumen: unknown[]) => void, ...argumen: unknown[]) =>
        queueMicrotask(() => fungsi(...argumen)),
    };
  }

  private hentikan(): never {
    this.err(DIHENTIKAN);
    return this.akhiri(KODE_DIHENTIKAN);
  }

  private akhiri(kode = this.kode): never {
    if (!this.selesai) this.kode = kode;
    this.selesai = true;
    throw new Keluar();
  }

  private muat(nama: string): unknown {
    if (nama.startsWith("../src/")) return this.muatEngine(nama.slice("../src/".length));
    const modulNode = nama.replace(/^node:/, "");
    switch (modulNode) {
      case "fs":
        return fsProxy;
      case "path":
        return path;
      case "util":
        return { inspect: inspeksiUtil, format: (...nilai: unknown[]) => gabungkan(nilai) };
      default:
        throw new Error(`Modul Node '${modulNode}' tidak tersedia di IDE`);
    }
  }

  /** Modules that need a process of their own get a replacement; the engine's own stay as they are. */
  private muatEngine(jalur: string): unknown {
    switch (jalur) {
      case "eksekusi/jalankan":
        return {
          ...M(jalur),
          pasangPenangananPenolakan: () => diam,
          jalankanFileTargetAsinkron: (
            berkas: string,
            _konteks: unknown,
            root: string | null,
            opsi?: OpsiJalankan,
          ) => this.jalankanBerkas(berkas, root, opsi),
        };
      case "cli/perintah":
        return { ...M(jalur), jalankanPerintah: perintahDiAplikasi };
      case "pemformat/cli":
        return { ...M(jalur), formatBertahap: formatDiAplikasi };
      case "lsp/server":
        return {
          ...M(jalur),
          jalankanDiStdio: () =>
            this.out(
              "Server bahasa Kawung (LSP) tidak memakai stdio di IDE: ia berjalan di dalam aplikasi dan melayani editor secara langsung.",
            ),
        };
      case "server/server":
        return { PORT_DEFAULT: 3000, HOST_DEFAULT: "127.0.0.1", ServerKawung };
      case "server/produksi":
        return { ServerProduksi };
      default:
        return M(jalur);
    }
  }

  private async jalankanBerkas(
    berkas: string,
    root: string | null,
    { ketat, batasWaktuMs, batasTotalMs, onPeringatan }: OpsiJalankan = {},
  ): Promise<unknown> {
    this.programBerjalan++;
    try {
      periksaBatas("--batas-waktu", batasWaktuMs);
      periksaBatas("--batas-total", batasTotalMs);
      const {
        nilai,
        tampilan = nilai,
        respons,
      } = await jalankanProgram(berkas, {
        root: root ?? akarProyek(path.dirname(berkas)),
        ketat,
        signal: this.opsi.signal,
        basisDataQuery: this.opsi.basisDataQuery,
        batasWaktuMs: batasWaktuMs ?? BATAS_PERINTAH.batasWaktuMs,
        batasTotalMs: batasTotalMs ?? BATAS_PERINTAH.batasTotalMs,
        onKonsol: (jenis, teks) =>
          jenis === "error" || jenis === "warn" ? this.err(teks) : this.out(teks),
        onPeringatan,
      });
      if (respons?.lokasi) {
        this.out(
          `↪ Respons ${respons.status ?? 303} mengalihkan ke ${respons.lokasi} (tidak diikuti di Konsol; buka halamannya di Pratinjau untuk menavigasi rute)`,
        );
      }
      return tampilan;
    } catch (galat) {
      if (!dihentikan(galat)) throw galat;
      return this.hentikan();
    } finally {
      this.programBerjalan--;
    }
  }
}

/** The user may be typing in a file that a command adds to. */
const suntingTeks: SuntingTeks = (berkas, sunting) => getActiveVfs().editText(berkas, sunting);

const perintahDiAplikasi: typeof jalankanPerintah = (argumen, konteks) =>
  modul("cli/perintah").jalankanPerintah(argumen, { ...konteks, suntingTeks });

/** A long file takes a phone a tenth of a second to read or write: the app goes on meanwhile. */
function formatDiAplikasi(argumen: readonly string[], opsi: OpsiPerintahFormat): Bertahap<number> {
  const vfs = getActiveVfs();
  return modul("pemformat/cli").formatBertahap(argumen, {
    ...opsi,
    async bacaTeks(berkas) {
      const [isi] = await vfs.texts([berkas]);
      return "text" in isi ? isi.text : null;
    },
    suntingTeks,
  });
}

class ServerKawung {
  constructor() {
    throw new KesalahanFiturIDE(
      'Server pengembangan tidak tersedia di Konsol IDE (lingkungan virtual tanpa soket). Jalankan "kwg run" di Terminal sistem, satu halaman dengan "kwg run halaman/<nama>.indo", atau buka panel Pratinjau.',
    );
  }

  static resolusiCsp<T>(csp: T): T {
    return csp;
  }
}

class ServerProduksi {
  constructor() {
    ServerProduksi.muat();
  }

  static muat(): never {
    throw new KesalahanFiturIDE(
      'kwg preview tidak tersedia di Konsol IDE (lingkungan virtual tanpa soket). Jalankan "kwg preview" di Terminal sistem, atau pakai panel Pratinjau untuk render halaman di aplikasi.',
    );
  }
}

function adalahBertahap(ekspor: object): ekspor is Bertahap<number> {
  return Symbol.iterator in ekspor && "next" in ekspor;
}

/** Nobody may notice a forgotten program, which would go on until the battery is empty. */
function periksaBatas(opsi: string, ms = 1): void {
  if (ms > 0 && ms <= BATAS_MAKS_MS) return;
  const { KesalahanEksekusi } = modul("eksekusi/jalankan");
  throw new KesalahanEksekusi(
    ms === 0
      ? `${opsi}=0 (tanpa batas) tidak diizinkan di IDE: program berjalan di utas aplikasi dan tanpa batas dapat membekukannya. Pakai nilai 1–${BATAS_MAKS_MS} ms.`
      : `${opsi} maksimum di IDE adalah ${BATAS_MAKS_MS} ms.`,
  );
}

function dihentikan(galat: unknown): boolean {
  return galat instanceof Error && Reflect.get(galat, "dihentikan") === true;
}

function gabungkan(nilai: readonly unknown[]): string {
  return nilai
    .map((satu) =>
      typeof satu === "string" ? satu : modul("eksekusi/pemformat-nilai").inspeksi(satu, 4),
    )
    .join(" ");
}

function inspeksiUtil(nilai: unknown, { depth = 2 }: { depth?: number | null } = {}): string {
  return modul("eksekusi/pemformat-nilai").inspeksi(nilai, depth ?? 12);
}

function samakan<Nama extends string, Fungsi>(
  nama: readonly Nama[],
  fungsi: Fungsi,
): Record<Nama, Fungsi> {
  return Object.fromEntries(nama.map((satu) => [satu, fungsi])) as Record<Nama, Fungsi>;
}

function diam(): void {}
