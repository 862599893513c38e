/**
 * Builds the tree of screens from a route table. The app knows a screen by its path alone; only the
 * table's keys also tell how the screens are nested. A key in parentheses is a group that adds nothing
 * to the path, and a key that ends in "_layout" lays its folder out.
 */
import {
  type ComponentType,
  createContext,
  type ReactNode,
  Suspense,
  use,
  useCallback,
  useContext,
  useEffect,
  useState,
} from "react";
import { createRoot } from "react-dom/client";
import { startAnnouncer } from "../platform/announcer.ts";
import { startBackButton } from "../platform/back.ts";
import { followFocus } from "../platform/focus-place.ts";
import type { PushedPath, TabPath } from "../platform/navigation.ts";
import { CrashGuard } from "./CrashGuard.tsx";
import { ScreenMissing } from "./ScreenMissing.tsx";
import { Waiting } from "./Waiting.tsx";

export interface ScreenModule {
  default: ComponentType;
}

type Load = () => ScreenModule | Promise<ScreenModule>;

const KEYS = {
  "/": "(tabs)/index",
  "/projects": "(tabs)/projects",
  "/console": "(tabs)/console",
  "/terminal": "(tabs)/terminal",
  "/docs": "(tabs)/docs",
  "/settings": "settings",
} as const satisfies Record<TabPath | PushedPath, string>;
const ROOT_LAYOUT = "_layout";
const TAB_LAYOUT = "(tabs)/_layout";

export type Routes = Record<
  (typeof KEYS)[keyof typeof KEYS] | typeof ROOT_LAYOUT | typeof TAB_LAYOUT,
  Load
>;

export interface RouteTable {
  /** Loads the screen's module at the first call; later calls give the same module. */
  (key: string): ScreenModule | Promise<ScreenModule>;
  keys(): string[];
  resolve(key: string): never;
}

/** So long after the start the other screens load, when nothing else is to be done. */
const OTHERS_MS = 5000;
const SILENT_MS = 3000;

/** What a frozen screen waits for. */
const NEVER = new Promise<never>(() => {});

const RouteTableContext = createContext<RouteTable | null>(null);

export function createRouteTable(routes: Routes): RouteTable {
  const loaders = new Map<string, Load>(Object.entries(routes));
  const loaded = new Map<string, ScreenModule>();
  const lookUp = (key: string) => {
    const known = loaded.get(key);
    if (known) return known;
    const module = loaders.get(key)?.();
    if (!module) throw new Error(`Rute "${key}" tidak ada.`);
    if (!(module instanceof Promise)) {
      loaded.set(key, module);
      return module;
    }
    return module.then((ready) => {
      loaded.set(key, ready);
      return ready;
    });
  };
  return Object.assign(lookUp, {
    keys: () => [...loaders.keys()],
    resolve: (key: string): never => {
      throw new Error(`Rute "${key}" tidak punya pengenal modul.`);
    },
  });
}

export function startRouter(table: RouteTable, container: HTMLElement): void {
  startBackButton();
  startAnnouncer();
  followFocus();
  createRoot(container).render(
    <CrashGuard>
      <RouteTableContext value={table}>
        <RouteView route={ROOT_LAYOUT} />
      </RouteTableContext>
    </CrashGuard>,
  );
}

export function Screen({ path }: { path: keyof typeof KEYS }) {
  return <RouteView route={KEYS[path]} />;
}

export function Tabs() {
  return <RouteView route={TAB_LAYOUT} />;
}

/**
 * Loads all screens, one after the other: when the user first wants one, the system may have frozen the device
 * host.
 */
export function useAllScreens(): void {
  const table = useContext(RouteTableContext);
  useEffect(() => {
    const keys = table?.keys() ?? [];
    const loadNext = () => {
      const key = keys.shift();
      if (table === null || key === undefined) return;
      const next = () => requestIdleCallback(loadNext);
      Promise.resolve(table(key)).then(next, next);
    };
    const timer = setTimeout(() => requestIdleCallback(loadNext), OTHERS_MS);
    return () => clearTimeout(timer);
  }, [table]);
}

/** The screen or layout of one route. */
function RouteView({ route }: { route: keyof Routes }) {
  const table = useContext(RouteTableContext);
  if (!table) throw new Error("Router belum dimulai.");
  const [module, setModule] = useState(() => table(route));
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    if (!(module instanceof Promise)) return;
    let shown = true;
    module.then(
      (ready) => shown && setModule(ready),
      () => shown && setFailed(true),
    );
    return () => {
      shown = false;
    };
  }, [module]);

  const retry = useCallback(() => {
    setFailed(false);
    setModule(table(route));
  }, [table, route]);

  if (failed) return <ScreenMissing onRetry={retry} />;
  if (module instanceof Promise) {
    return <Waiting text="Memuat layar…" late="Perangkat belum menjawab." lateMs={SILENT_MS} />;
  }
  return <module.default />;
}

/**
 * Keeps a screen alive but hidden. While frozen it does not render, whatever changes in the stores that
 * it reads; its effects go on, so what it has started keeps running.
 */
export function Freezable({ frozen, children }: { frozen: boolean; children: ReactNode }) {
  return (
    <Suspense fallback={null}>
      <Hold held={frozen}>{children}</Hold>
    </Suspense>
  );
}

function Hold({ held, children }: { held: boolean; children: ReactNode }) {
  if (held) use(NEVER);
  return children;
}
