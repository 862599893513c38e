/**
 * Hands queries to the process that runs them, and ends it when one takes too long. Queries that only
 * read are sent ahead of each other's answers. One that may write is under way alone: so it is known,
 * should the process die, that nothing else has been written, and nothing is ever written twice.
 */
import { type ChildProcess, type ForkOptions, fork } from "node:child_process";
import type { KueriBasisData } from "../eksekusi/basis-data.ts";
import { bacaJawaban, type PermintaanKueri, susunMuatan } from "./pesan.ts";
import { sifatKueri } from "./sql.ts";

export type KueriTeks = (...kueri: Parameters<KueriBasisData>) => Promise<string>;

interface KueriMenunggu {
  permintaan: PermintaanKueri;
  /** Changes nothing, so it may run again. */
  membaca: boolean;
  /** A process has died that may have been at work on it. */
  dicurigai?: boolean;
  /** Nobody waits for the answer any more. */
  ditarik?: boolean;
  /** Gets JSON text. */
  jawab: (jawaban: string) => void;
  /** It could not be asked. */
  tolak: (galat: unknown) => void;
}

/** Longer than a page may take to render, so that the page ends first. */
const BATAS_MS = 5000;
/** Enough that the process never waits for its next query. */
const MAKS_DIKIRIM = 32;
const TERLALU_LAMA = JSON.stringify({
  ok: false,
  galat: `Kueri melewati batas waktu ${BATAS_MS / 1000} detik dan dihentikan`,
});
/** As every answer begins that `bacaJawaban` throws. */
const AWAL_GAGAL = '{"ok":false';
const DITARIK = JSON.stringify({ ok: false, galat: "Kueri basis data dibatalkan" });
const BERAKHIR = JSON.stringify({
  ok: false,
  galat: "Proses basis data berakhir sebelum menjawab",
});

export class AntreanKueri {
  private readonly program: string;
  private readonly opsi: ForkOptions;
  private readonly argumen: readonly string[];
  private proses: ChildProcess | null = null;
  private menunggu: KueriMenunggu[] = [];
  /** In the order in which they will be answered. */
  private dikirim: KueriMenunggu[] = [];
  private batas: ReturnType<typeof setTimeout> | undefined;
  private berakhir = false;

  /** `program` ends in `layaniKueri`. */
  constructor(program: string, opsi: ForkOptions, argumen: readonly string[] = []) {
    this.program = program;
    this.opsi = opsi;
    this.argumen = argumen;
  }

  /** For the programs of this process. Fails as the query does. */
  readonly kueri: KueriBasisData = async (...kueri) =>
    bacaJawaban(await this.tanya(...kueri)).hasil;

  /** For those who hand the answer on, which `bacaJawaban` reads at its destination. */
  readonly tanya: KueriTeks = async (folder, connection, action, sql, parameter, signal) => {
    const payload = susunMuatan(sql, parameter);
    const permintaan = { folder, connection, action, payload, ukur: true };
    const jawaban = await this.antrekan(permintaan, sifatKueri(sql).membaca, signal);
    if (jawaban.startsWith(AWAL_GAGAL)) bacaJawaban(jawaban);
    return jawaban;
  };

  /** For queries that were put together elsewhere. */
  jalankan(permintaan: PermintaanKueri, signal?: AbortSignal): Promise<string> {
    return this.antrekan(permintaan, false, signal);
  }

  /** Also queries that still wait for their turn. */
  akhiri(): void {
    this.berakhir = true;
    this.proses?.kill("SIGKILL");
    for (const { jawab } of [...this.lepas(), ...this.menunggu.splice(0)]) jawab(BERAKHIR);
  }

  private async antrekan(
    permintaan: PermintaanKueri,
    membaca: boolean,
    signal?: AbortSignal,
  ): Promise<string> {
    if (this.berakhir) return BERAKHIR;
    if (signal?.aborted) return DITARIK;
    let tarik = () => {};
    try {
      return await new Promise((jawab, tolak) => {
        const satu = { permintaan, membaca, jawab, tolak };
        tarik = () => this.tarik(satu);
        signal?.addEventListener("abort", tarik);
        this.menunggu.push(satu);
        this.kirim();
      });
    } finally {
      signal?.removeEventListener("abort", tarik);
    }
  }

  /** Its program has ended. A change that is under way is undone with the process. A reading one goes on. */
  private tarik(satu: KueriMenunggu): void {
    if (this.dikirim[0] === satu && !satu.membaca) {
      this.hentikan(satu, DITARIK);
      return;
    }
    satu.ditarik = true;
    satu.jawab(DITARIK);
  }

  private kirim(): void {
    if (this.menunggu.length === 0) return;
    try {
      this.proses ??= this.mulai();
    } catch (galat) {
      // What keeps a process from starting, such as a lack of memory, concerns no later query.
      for (const { tolak } of this.menunggu.splice(0)) tolak(galat);
      return;
    }
    while (this.menunggu.length > 0 && this.dikirim.length < MAKS_DIKIRIM) {
      const [berikut] = this.menunggu;
      if (berikut.ditarik) {
        this.menunggu.shift();
        continue;
      }
      const bersama = berikut.membaca && this.dikirim.every(({ membaca }) => membaca);
      if (this.dikirim.length > 0 && !bersama) return;
      this.menunggu.shift();
      this.dikirim.push(berikut);
      if (this.dikirim.length === 1) this.awasi();
      // Without a number it could not be started, which an event is about to tell.
      if (this.proses.pid !== undefined) this.proses.send(berikut.permintaan);
    }
  }

  private terima(jawaban: string): void {
    this.dikirim.shift()?.jawab(jawaban);
    this.awasi();
    this.kirim();
  }

  /** The first query that was sent is the one that runs. */
  private awasi(): void {
    clearTimeout(this.batas);
    const [pertama] = this.dikirim;
    if (pertama === undefined) return;
    this.batas = setTimeout(() => {
      // After a sleep of the device its answer may lie there, and be read just after this.
      setImmediate(() => {
        if (this.dikirim[0] === pertama) this.hentikan(pertama, TERLALU_LAMA);
      });
    }, BATAS_MS);
  }

  /**
   * A killed process takes a moment to end, in which nobody may be sent there any more. It may have come to the
   * end of this query just before: what it has changed then stays, and its answer is still on the way.
   */
  private hentikan(satu: KueriMenunggu, sebab: string): void {
    const { proses } = this;
    if (proses === null) return;
    const [, ...lain] = this.lepas();
    this.menunggu.unshift(...lain);
    proses.on("message", (jawaban) => satu.jawab(String(jawaban)));
    proses.on("disconnect", () => {
      satu.jawab(sebab);
      this.kirim();
    });
    proses.channel?.ref();
    proses.kill("SIGKILL");
  }

  private mulai(): ChildProcess {
    const proses = fork(this.program, [...this.argumen, String(process.pid)], {
      ...this.opsi,
      // Texts travel as they are, and not as texts within a text.
      serialization: "advanced",
      stdio: ["ignore", "ignore", "inherit", "ipc"],
    });
    proses.on("message", (jawaban) => {
      if (this.proses === proses) this.terima(String(jawaban));
    });
    // Comes after the last answer, which the end of the process may overtake.
    proses.on("disconnect", () => this.gantikan(proses));
    proses.on("error", () => this.gantikan(proses));
    // It must not keep a program from ending that has nothing more to ask.
    proses.unref();
    proses.channel?.unref();
    return proses;
  }

  /** What the process has left behind goes to the next one, but for what it may have died of, or written. */
  private gantikan(proses: ChildProcess): void {
    if (this.proses !== proses) return;
    const [pertama, ...lain] = this.lepas();
    if (pertama?.membaca && !pertama.dicurigai && proses.pid !== undefined) {
      pertama.dicurigai = true;
      this.menunggu.unshift(pertama, ...lain);
    } else {
      this.menunggu.unshift(...lain);
      pertama?.jawab(BERAKHIR);
    }
    this.kirim();
  }

  private lepas(): KueriMenunggu[] {
    clearTimeout(this.batas);
    this.proses = null;
    return this.dikirim.splice(0);
  }
}
