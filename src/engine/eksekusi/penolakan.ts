/**
 * Promises that a program leaves rejected without a handler. The host reports them in one place
 * for all runs, so each goes to the run whose code is in its stack, else to the youngest one going.
 */

import { namaDiStack } from "./evaluasi.ts";

interface Penerima {
  /** The name that stacks give to the run's code. */
  sumber: string;
  /** By promise, in the order in which they were reported. */
  alasan: Map<unknown, unknown>;
  berakhir: boolean;
}

interface PeristiwaPenolakan {
  promise: unknown;
  reason: unknown;
  preventDefault(): void;
}

/** What of a browser's window is used here. */
interface Halaman {
  addEventListener(jenis: string, pendengar: (peristiwa: PeristiwaPenolakan) => void): void;
  removeEventListener(jenis: string, pendengar: (peristiwa: PeristiwaPenolakan) => void): void;
}

/** Hosts report a promise only some time after the code that left it rejected. */
const JEDA_LAPORAN_MS = 10;

const penerima: Penerima[] = [];
let lepasPendengar: (() => void) | null = null;

/**
 * Begins to collect; `lepas` must be called when the run ends. `alasan` loses what the program
 * handles later after all: it may start several tasks and only then wait for each.
 */
export function catatPenolakan(sumber: string): {
  alasan: ReadonlyMap<unknown, unknown>;
  lepas: () => void;
} {
  const satu: Penerima = { sumber: namaDiStack(sumber), alasan: new Map(), berakhir: false };
  penerima.push(satu);
  lepasPendengar ??= dengarkan();
  return {
    alasan: satu.alasan,
    lepas() {
      satu.berakhir = true;
      // Without a listener what the run's last code rejected would end the whole process.
      setTimeout(() => {
        penerima.splice(penerima.indexOf(satu), 1);
        if (penerima.length > 0) return;
        lepasPendengar?.();
        lepasPendengar = null;
      }, JEDA_LAPORAN_MS);
    },
  };
}

function terima(alasan: unknown, janji: unknown): void {
  const stack = alasan instanceof Error ? (alasan.stack ?? "") : "";
  const pemilik = penerima.findLast(({ sumber }) => stack.includes(`${sumber}:`));
  (pemilik ?? penerima.findLast(({ berakhir }) => !berakhir))?.alasan.set(janji, alasan);
}

function lupakan(janji: unknown): void {
  for (const { alasan } of penerima) alasan.delete(janji);
}

function dengarkan(): () => void {
  if (typeof process === "object" && typeof process.on === "function") {
    process.on("unhandledRejection", terima);
    process.on("rejectionHandled", lupakan);
    return () => {
      process.off("unhandledRejection", terima);
      process.off("rejectionHandled", lupakan);
    };
  }
  const halaman: object = globalThis;
  if (!adalahHalaman(halaman)) return () => {};
  const ditolak = (peristiwa: PeristiwaPenolakan) => {
    peristiwa.preventDefault();
    terima(peristiwa.reason, peristiwa.promise);
  };
  const ditangani = ({ promise }: PeristiwaPenolakan) => lupakan(promise);
  halaman.addEventListener("unhandledrejection", ditolak);
  halaman.addEventListener("rejectionhandled", ditangani);
  return () => {
    halaman.removeEventListener("unhandledrejection", ditolak);
    halaman.removeEventListener("rejectionhandled", ditangani);
  };
}

function adalahHalaman(objek: object): objek is Halaman {
  return "addEventListener" in objek && "removeEventListener" in objek;
}
