/** Hands queries to the process that runs them, one at a time, and ends it when one takes too long. */
import { type ChildProcess, type ForkOptions, fork } from "node:child_process";
import type { KueriBasisData } from "../eksekusi/basis-data.ts";
import { bacaJawaban, type PermintaanKueri, susunMuatan } from "./pesan.ts";

/** Longer than a page may take to render, so that the page ends first. */
const BATAS_MS = 5000;
const TERLALU_LAMA = JSON.stringify({
  ok: false,
  galat: `Kueri melewati batas waktu ${BATAS_MS / 1000} detik dan dihentikan`,
});
const BERAKHIR = JSON.stringify({
  ok: false,
  galat: "Proses basis data berakhir sebelum menjawab",
});

export class AntreanKueri {
  private readonly program: string;
  private readonly opsi: ForkOptions;
  private readonly argumen: readonly string[];
  private proses: ChildProcess | null = null;
  private giliran: Promise<unknown> = Promise.resolve();
  private berakhir = false;

  /** `program` ends in `layaniKueri`. */
  constructor(program: string, opsi: ForkOptions, argumen: readonly string[] = []) {
    this.program = program;
    this.opsi = opsi;
    this.argumen = argumen;
  }

  /** For the programs of this process. */
  readonly kueri: KueriBasisData = async (folder, connection, action, sql, parameter) => {
    const payload = susunMuatan(sql, parameter);
    return bacaJawaban(await this.jalankan({ folder, connection, action, payload })).hasil;
  };

  /** The answer is JSON text, also for a failure of the query. */
  jalankan(permintaan: PermintaanKueri): Promise<string> {
    const jawaban = this.giliran.then(() => this.tanyakan(permintaan));
    // Whatever kept this one from being asked, such as a lack of memory, concerns no later one.
    this.giliran = jawaban.catch(() => undefined);
    return jawaban;
  }

  /** Also queries that still wait for their turn. */
  akhiri(): void {
    this.berakhir = true;
    this.proses?.kill("SIGKILL");
    this.proses = null;
  }

  private tanyakan(permintaan: PermintaanKueri): Promise<string> {
    if (this.berakhir) return Promise.resolve(BERAKHIR);
    const proses = this.proses ?? this.mulai();
    return new Promise((lanjut) => {
      const selesai = (jawaban: string) => {
        clearTimeout(batas);
        proses.off("message", saatJawaban);
        proses.off("exit", saatBerakhir);
        proses.off("error", saatBerakhir);
        lanjut(jawaban);
      };
      const saatJawaban = (jawaban: unknown) => selesai(String(jawaban));
      const saatBerakhir = () => selesai(BERAKHIR);
      const batas = setTimeout(() => {
        proses.kill("SIGKILL");
        this.proses = null;
        selesai(TERLALU_LAMA);
      }, BATAS_MS);
      proses.on("message", saatJawaban);
      proses.on("exit", saatBerakhir);
      proses.on("error", saatBerakhir);
      // Without a number it could not be started, which the error is about to tell.
      if (proses.pid !== undefined) proses.send({ ...permintaan });
    });
  }

  private mulai(): ChildProcess {
    const proses = fork(this.program, [...this.argumen, String(process.pid)], {
      ...this.opsi,
      stdio: ["ignore", "ignore", "inherit", "ipc"],
    });
    const lupakan = () => {
      if (this.proses === proses) this.proses = null;
    };
    proses.on("exit", lupakan);
    proses.on("error", lupakan);
    // It must not keep a program from ending that has nothing more to ask.
    proses.unref();
    proses.channel?.unref();
    this.proses = proses;
    return proses;
  }
}
