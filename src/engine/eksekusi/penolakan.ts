/** Promises that a program leaves rejected without a handler. */

interface PeristiwaPenolakan {
  promise: unknown;
  reason: unknown;
  preventDefault(): void;
}

/** What of a browser's global object is used here. */
interface RuangPeramban {
  addEventListener(jenis: string, pendengar: (peristiwa: PeristiwaPenolakan) => void): void;
}

/**
 * The reasons by promise, in the order in which they were reported. It loses what the program handles
 * later after all: it may start several tasks and only then wait for each.
 */
export function catatPenolakan(): ReadonlyMap<unknown, unknown> {
  const alasan = new Map<unknown, unknown>();
  const lupakan = (janji: unknown) => void alasan.delete(janji);
  const ruang: object = globalThis;
  if (adalahPeramban(ruang)) {
    ruang.addEventListener("unhandledrejection", (peristiwa) => {
      peristiwa.preventDefault();
      alasan.set(peristiwa.promise, peristiwa.reason);
    });
    ruang.addEventListener("rejectionhandled", ({ promise }) => lupakan(promise));
  } else {
    process.on("unhandledRejection", (sebab, janji) => void alasan.set(janji, sebab));
    process.on("rejectionHandled", lupakan);
  }
  return alasan;
}

function adalahPeramban(objek: object): objek is RuangPeramban {
  return "addEventListener" in objek;
}
