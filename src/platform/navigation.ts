/** Which screen is shown. Five tabs lie side by side; the settings are pushed over them. */
import { useEffect, useRef } from "react";
import { pageMemory } from "./page-memory.ts";
import { createStore, useStore } from "./store.ts";

const TABS = ["/", "/projects", "/console", "/terminal", "/docs"] as const;

export type TabPath = (typeof TABS)[number];
export type PushedPath = "/settings";
export type RouteParams = Readonly<Record<string, string>>;

export interface Navigation {
  tab: TabPath;
  /** The tab whose screen led to this one; null after a press on the tab bar. */
  from: TabPath | null;
  /** The parameters that each tab was last opened with. */
  params: Readonly<Partial<Record<TabPath, RouteParams>>>;
  pushed: PushedPath | null;
}

const INITIAL_TAB: TabPath = "/";
const NO_PARAMS: RouteParams = {};

const START: Navigation = { tab: INITIAL_TAB, from: null, params: {}, pushed: null };

const MEMORY = "navigation";
const navigation = createStore(readLast());
navigation.subscribe(() => pageMemory.set(MEMORY, navigation.get()));

/** The tab bar's way to a tab. */
export function selectTab(tab: TabPath): void {
  navigation.set({ ...navigation.get(), tab, from: null });
}

/**
 * A screen's way to a tab, from which back returns to that screen. Closes what lies over the tabs.
 * Without parameters the tab keeps its last ones.
 */
export function navigate(tab: TabPath, params?: RouteParams): void {
  const { tab: current, from, params: last } = navigation.get();
  navigation.set({
    tab,
    from: tab === current ? from : current,
    params: params ? { ...last, [tab]: params } : last,
    pushed: null,
  });
}

export function push(path: PushedPath): void {
  navigation.set({ ...navigation.get(), pushed: path });
}

/** Whether back leads from this tab to another one, and not out of the app. */
export function hasTabBehind({ tab, from }: Navigation): boolean {
  return from !== null || tab !== INITIAL_TAB;
}

/** Closes the pushed screen, or leads to the tab behind this one. */
export function goBack(): void {
  const current = navigation.get();
  if (current.pushed) navigation.set({ ...current, pushed: null });
  else selectTab(current.from ?? INITIAL_TAB);
}

/** For the next time that the screens are made anew. */
export function resetNavigation(): void {
  navigation.set(START);
}

/** The one that the user sees. */
export function currentScreen(): TabPath | PushedPath {
  const { tab, pushed } = navigation.get();
  return pushed ?? tab;
}

export function isInFront(tab: TabPath): boolean {
  return currentScreen() === tab;
}

export function useNavigation(): Navigation {
  return useStore(navigation, (current) => current);
}

export function useRouteParams(tab: TabPath): RouteParams {
  return useStore(navigation, ({ params }) => params[tab] ?? NO_PARAMS);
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
    const check = () => follow(isInFront(tab));
    check();
    const unsubscribe = navigation.subscribe(check);
    return () => {
      unsubscribe();
      follow(false);
    };
  }, [tab]);
}

/** Where the last load of the page was. Parameters ask a screen for something once, so they are gone. */
function readLast(): Navigation {
  const last = pageMemory.get(MEMORY);
  if (typeof last !== "object" || last === null) return START;
  const tab = TABS.find((path) => "tab" in last && path === last.tab);
  if (tab === undefined) return START;
  const isPushed = "pushed" in last && last.pushed === "/settings";
  return { tab, from: null, params: {}, pushed: isPushed ? "/settings" : null };
}
