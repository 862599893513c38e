/**
 * Promises that a program leaves rejected without a handler. The host reports them in one place
 * for all runs, so each goes to the run whose code is in its stack, else to the youngest.
 */

interface Penerima {
  /** The name under which the run's code is evaluated. */
  sumber: string;
  alasan: unknown[];
}

const penerima: Penerima[] = [];
let lepasPendengar: (() => void) | null = null;

/** Begins to collect; `lepas` must be called when the run ends. */
export function catatPenolakan(sumber: string): { alasan: unknown[]; lepas: () => void } {
  const satu: Penerima = { sumber, alasan: [] };
  penerima.push(satu);
  lepasPendengar ??= dengarkan();
  return {
    alasan: satu.alasan,
    lepas() {
      penerima.splice(penerima.indexOf(satu), 1);
      if (penerima.length > 0) return;
      lepasPendengar?.();
      lepasPendengar = null;
    },
  };
}

function terima(alasan: unknown): void {
  const stack = alasan instanceof Error ? (alasan.stack ?? "") : "";
  const pemilik = penerima.findLast(({ sumber }) => stack.includes(`${sumber}:`));
  (pemilik ?? penerima.at(-1))?.alasan.push(alasan);
}

function dengarkan(): () => void {
  if (typeof process === "object" && typeof process.on === "function") {
    const pendengar = (alasan: unknown, janji: Promise<unknown>) => {
      janji.catch(() => {});
      terima(alasan);
    };
    process.on("unhandledRejection", pendengar);
    return () => process.off("unhandledRejection", pendengar);
  }
  if (!("addEventListener" in globalThis)) return () => {};
  const pendengar = (peristiwa: Event) => {
    peristiwa.preventDefault();
    terima("reason" in peristiwa ? peristiwa.reason : undefined);
  };
  globalThis.addEventListener("unhandledrejection", pendengar);
  return () => globalThis.removeEventListener("unhandledrejection", pendengar);
}
