/**
 * A previewed page can store nothing, reaches no network and opens no message boxes. The browser would say so in
 * words that don't tell where the page can be tried instead, or not at all.
 */

const NO_STORAGE = "Pratinjau tidak menyimpan data di browser: coba dengan kwg run";
const NO_NETWORK = "Pratinjau tidak memakai jaringan: coba dengan kwg run";

export function nameMissingServices(tell: (message: string) => void): void {
  let isTold = false;
  const refuse = (): never => {
    const error = Object.assign(new Error(NO_STORAGE), { name: "SecurityError" });
    // Pages often go on without what they have stored, and their author would look for the fault there.
    if (!isTold) tellUnlessThrown(error, tell);
    isTold = true;
    throw error;
  };
  for (const [owner, name] of [
    [window, "localStorage"],
    [window, "sessionStorage"],
    [document, "cookie"],
  ] as const) {
    Object.defineProperty(owner, name, { configurable: true, get: refuse, set: refuse });
  }
  window.fetch = () => Promise.reject(new TypeError(NO_NETWORK));
  const sayInstead = (text: unknown = "") =>
    tell(`Kotak pesan "${text}" tidak tampil di Pratinjau: coba dengan kwg run`);
  window.alert = sayInstead;
  window.confirm = (text) => {
    sayInstead(text);
    return false;
  };
  window.prompt = (text) => {
    sayInstead(text);
    return null;
  };
  window.addEventListener("error", nameMissingPhoto, true);
}

/** Beside the browser's torn picture, which looks as if the page were wrong. */
function nameMissingPhoto({ target }: Event): void {
  if (target instanceof HTMLImageElement) target.alt ||= "Foto tidak tampil di Pratinjau";
}

/** An error that nobody catches is told anyway, with its line. */
function tellUnlessThrown(error: Error, tell: (message: string) => void): void {
  const notice = setTimeout(() => tell(error.message));
  window.addEventListener("error", ({ error: thrown }) => {
    if (thrown === error) clearTimeout(notice);
  });
}
