/** Which screen is shown. Five tabs lie side by side; the settings are pushed over them. */
import { useEffect, useRef, useSyncExternalStore } from "react";

export type TabPath = "/" | "/projects" | "/console" | "/terminal" | "/docs";
export type PushedPath = "/settings";
export type RouteParams = Readonly<Record<string, string>>;

export interface Navigation {
  tab: TabPath;
  /** The parameters that each tab was last opened with. */
  params: Readonly<Partial<Record<TabPath, RouteParams>>>;
  pushed: PushedPath | null;
}

export const INITIAL_TAB: TabPath = "/";
const NO_PARAMS: RouteParams = {};

const START: Navigation = { tab: INITIAL_TAB, params: {}, pushed: null };

let current = START;
const listeners = new Set<() => void>();

/** Shows a tab and closes what lies over the tabs. Without parameters the tab keeps its last ones. */
export function navigate(tab: TabPath, params?: RouteParams): void {
  const next = params ? { ...current.params, [tab]: params } : current.params;
  set({ tab, params: next, pushed: null });
}

export function push(path: PushedPath): void {
  set({ ...current, pushed: path });
}

/** Closes the pushed screen; from another tab it leads to the first one. */
export function goBack(): void {
  if (current.pushed) set({ ...current, pushed: null });
  else if (current.tab !== INITIAL_TAB) set({ ...current, tab: INITIAL_TAB });
}

/** For the next time that the screens are made anew. */
export function resetNavigation(): void {
  set(START);
}

export function useNavigation(): Navigation {
  return useSyncExternalStore(subscribe, () => current);
}

export function useRouteParams(tab: TabPath): RouteParams {
  return useSyncExternalStore(subscribe, () => current.params[tab] ?? NO_PARAMS);
}

/**
 * Runs `effect` each time the tab comes to the front and its clean-up when another screen covers it.
 * This works for a hidden tab too, which does not render.
 */
export function useFocusEffect(tab: TabPath, effect: () => undefined | (() => void)): void {
  const latest = useRef(effect);
  useEffect(() => {
    latest.current = effect;
  });
  useEffect(() => {
    let focused = false;
    let cleanUp: undefined | (() => void);
    const follow = (now: boolean) => {
      if (now === focused) return;
      focused = now;
      if (now) cleanUp = latest.current();
      else cleanUp?.();
    };
    const check = () => follow(current.tab === tab && current.pushed === null);
    check();
    const unsubscribe = subscribe(check);
    return () => {
      unsubscribe();
      follow(false);
    };
  }, [tab]);
}

function set(next: Navigation): void {
  if (
    next.tab === current.tab &&
    next.params === current.params &&
    next.pushed === current.pushed
  ) {
    return;
  }
  current = next;
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
