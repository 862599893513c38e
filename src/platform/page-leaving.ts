/** Until the returned function is called, the browser asks before the page closes. */
export function askBeforeLeaving(): () => void {
  const ask = (event: BeforeUnloadEvent) => event.preventDefault();
  window.addEventListener("beforeunload", ask);
  return () => window.removeEventListener("beforeunload", ask);
}

/**
 * Tells before the browser has even asked for the next page. What is sent from here on still arrives, while of
 * what a page sends at its very end browsers see only some kilobytes through.
 */
export function subscribePageLeaving(listener: () => void): void {
  window.addEventListener("beforeunload", listener);
}
