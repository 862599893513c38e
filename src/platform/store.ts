/**
 * One piece of state with one owner. The value is replaced, never changed in place; whoever shows it
 * subscribes, whoever changes it calls the owner.
 */
import { useMemo, useSyncExternalStore } from "react";

export interface ReadableStore<T> {
  /** The same object until the next change. */
  get(): T;
  /** Listeners run within the change, in the order in which they came. Returns the function that ends it. */
  subscribe(listener: () => void): () => void;
}

export interface Store<T> extends ReadableStore<T> {
  /** Setting the value that is already there tells nobody. */
  set(next: T): void;
}

export function createStore<T>(initial: T): Store<T> {
  let current = initial;
  const listeners = new Set<() => void>();
  return {
    get: () => current,
    set(next) {
      if (Object.is(next, current)) return;
      current = next;
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

/** For a React component: the whole value, or the part of it that `select` picks. */
export function useStore<T>(store: ReadableStore<T>): T;
/** Renders again only when the part changes; of a picked record, when one of its fields does. */
export function useStore<T, Part>(store: ReadableStore<T>, select: (value: T) => Part): Part;
export function useStore<T, Part>(store: ReadableStore<T>, select?: (value: T) => Part): T | Part {
  const read = useMemo<() => T | Part>(
    () => (select ? remember(store, select) : store.get),
    [store, select],
  );
  return useSyncExternalStore(store.subscribe, read);
}

/** Gives the part that was picked last for as long as the new one says the same. */
function remember<T, Part>(store: ReadableStore<T>, select: (value: T) => Part): () => Part {
  let last: { value: T; part: Part } | null = null;
  return () => {
    const value = store.get();
    if (last && Object.is(last.value, value)) return last.part;
    const part = select(value);
    last = { value, part: last && sameFields(last.part, part) ? last.part : part };
    return last.part;
  };
}

function sameFields(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!isPlainRecord(a) || !isPlainRecord(b)) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && Object.is(a[key], b[key]))
  );
}

function isPlainRecord(value: unknown): value is Record<string, unknown> {
  return (
    typeof value === "object" && value !== null && Object.getPrototypeOf(value) === Object.prototype
  );
}
