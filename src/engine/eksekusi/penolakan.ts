/**
 * Promises that a program leaves rejected without a handler. The host reports them in one place
 * for all runs, so each goes to the run whose code is in its stack, else to the youngest one going.
 */

import { namaDiStack } from "./evaluasi.ts";

interface Penerima {
  /** The name that stacks give to the run's code. */
  sumber: string;
  alasan: unknown[];
  berakhir: boolean;
}

interface PeristiwaPenolakan {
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

/** Begins to collect; `lepas` must be called when the run ends. */
export function catatPenolakan(sumber: string): { alasan: unknown[]; lepas: () => void } {
  const satu: Penerima = { sumber: namaDiStack(sumber), alasan: [], berakhir: false };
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

function terima(alasan: unknown): void {
  const stack = alasan instanceof Error ? (alasan.stack ?? "") : "";
  const pemilik = penerima.findLast(({ sumber }) => stack.includes(`${sumber}:`));
  (pemilik ?? penerima.findLast(({ berakhir }) => !berakhir))?.alasan.push(alasan);
}

function dengarkan(): () => void {
  if (typeof process === "object" && typeof process.on === "function") {
    process.on("unhandledRejection", terima);
    return () => process.off("unhandledRejection", terima);
  }
  const halaman: object = globalThis;
  if (!adalahHalaman(halaman)) return () => {};
  const pendengar = (peristiwa: PeristiwaPenolakan) => {
    peristiwa.preventDefault();
    terima(peristiwa.reason);
  };
  halaman.addEventListener("unhandledrejection", pendengar);
  return () => halaman.removeEventListener("unhandledrejection", pendengar);
}

function adalahHalaman(objek: object): objek is Halaman {
  return "addEventListener" in objek && "removeEventListener" in objek;
}
