/** Whether the user sees the app and works in it. */
export type AppState = "active" | "inactive" | "background";

/**
 * "background" while the page is hidden, "inactive" while it is visible but another window has the
 * focus. A focused frame inside the page counts as the page's own focus.
 */
export function appState(): AppState {
  if (document.visibilityState === "hidden") return "background";
  return document.hasFocus() ? "active" : "inactive";
}

/** Tells every change; the browser may end a hidden page without a further word. */
export function subscribeAppState(listener: (state: AppState) => void): () => void {
  let last = appState();
  const check = () => {
    const state = appState();
    if (state === last) return;
    last = state;
    listener(state);
  };
  document.addEventListener("visibilitychange", check);
  window.addEventListener("focus", check);
  window.addEventListener("blur", check);
  return () => {
    document.removeEventListener("visibilitychange", check);
    window.removeEventListener("focus", check);
    window.removeEventListener("blur", check);
  };
}
