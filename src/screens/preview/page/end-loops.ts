/**
 * Ends client blocks that never pause. In many browsers a loop without an end would hold up the whole app
 * together with the page. The engine has put a tick into each of their loops and functions; past a limit every
 * tick fails, so that the page's client blocks stand still until it is loaded anew.
 */
import { beratVariabel } from "../../../engine/eksekusi/berat.ts";
import { JamProgram } from "../../../engine/eksekusi/jam-program.ts";
import { type LetakDetak, PelacakPerulangan } from "../../../engine/eksekusi/pelacak.ts";
import { NAMA_DETAK, NAMA_TIMBANG } from "../../../engine/kompilasi/detak.ts";
import { buildPageMessage } from "../page-message.ts";

interface Place extends LetakDetak {
  /** Of a library; the page's own file has none. */
  file?: string;
}

const TIME_LIMIT_MS = 1000;
const MEMORY_LIMIT_MB = 256;
/** Put in by one task. The browser needs far longer to lay them out, and to clear them away. */
const MAX_NEW_ELEMENTS = 100_000;
/** Weighing takes at most a small part of the time. */
const WEIGHING_PAUSE_MS = 50;
const WEIGHING_SHARE = 5;

/** Taken before the page's own scripts, which may put others in their place. */
const { setTimeout, clearTimeout } = window;
const { now } = Date;

export function endLoops(send: (text: string) => void): void {
  /** When the task began that runs now. */
  let taskStart: number | null = null;
  /** In the page, when they were first counted in this task. */
  let elements: number | null = null;
  let weighAt = 0;
  let line = 0;
  let file: string | undefined;
  /** What the loop does that is being looked for. */
  let fault = "";
  let tracer: PelacakPerulangan<Place> | null = null;
  let end: Error | null = null;

  const clock = new JamProgram({ batasWaktuMs: 0, batasTotalMs: 0 }, (time) => {
    if (end) throw end;
    if (taskStart === null) {
      taskStart = time;
      // Behind the timers that are due, and behind all promises: an endless chain of them is one task.
      setTimeout(() => {
        taskStart = null;
        elements = null;
      });
    }
    if (!tracer) {
      if (time - taskStart > TIME_LIMIT_MS) trace(time, "tidak kunjung selesai");
      else if (time >= weighAt) return countElements();
      return false;
    }
    const depth = new Error().stack?.split("\n").length ?? 0;
    const place = tracer.catat(time, { dalam: depth, baris: line, file });
    if (!place) return false;
    end = new Error(describe(place, fault));
    clearTimers();
    send(buildPageMessage("loop", {}));
    send(buildPageMessage("page-error", { message: end.message }));
    throw end;
  });

  /** Returns whether the variables are to be weighed, too. */
  function countElements(): boolean {
    const start = now();
    const count = document.getElementsByTagName("*").length;
    elements ??= count;
    restFrom(start);
    if (count - elements <= MAX_NEW_ELEMENTS) return true;
    trace(start, "terus menambah elemen ke halaman");
    return false;
  }

  function restFrom(start: number): void {
    const time = now();
    weighAt = time + Math.max(WEIGHING_PAUSE_MS, (time - start) * WEIGHING_SHARE);
  }

  function trace(time: number, what: string): void {
    fault = what;
    tracer = new PelacakPerulangan(time);
    clock.tiapDetak = true;
  }

  Object.assign(window, {
    [NAMA_DETAK](tickLine: number, tickFile?: string): boolean {
      line = tickLine;
      file = tickFile;
      return clock.detak();
    },
    [NAMA_TIMBANG](values: readonly unknown[], ...others: (() => unknown)[]): void {
      const start = now();
      const weight = beratVariabel(values, others);
      restFrom(start);
      if (weight > MEMORY_LIMIT_MB * 1024 * 1024) {
        trace(now(), `terus menambah data sampai lebih dari ${MEMORY_LIMIT_MB} MB`);
      }
    },
  });

  // It has been told once, and every later tick would tell it again.
  for (const type of ["error", "unhandledrejection"] as const) {
    window.addEventListener(type, (event) => {
      const error = event instanceof ErrorEvent ? event.error : event.reason;
      if (!end || error !== end) return;
      event.stopImmediatePropagation();
      event.preventDefault();
    });
  }
}

/** A function that starts itself twice by `setTimeout` leaves so many that it would take long until each has failed. */
function clearTimers(): void {
  for (let id = setTimeout(() => {}); id > 0; id--) clearTimeout(id);
}

function describe({ baris, file }: Place, fault: string): string {
  const place = file === undefined ? `baris ${baris}` : `${file} baris ${baris}`;
  return `Skrip dihentikan di ${place}: perulangan atau fungsi ini ${fault}. Apakah syaratnya pernah salah, atau "i += 1;" lupa ditulis?`;
}
