/**
 * Reads back what outlives the page. A record that is damaged may still hold texts of the user: it is kept
 * under another name before a new one takes its place, and whoever tells the user hears of it.
 */
import { keyValue } from "./key-value.ts";
import { createStore, type ReadableStore } from "./store.ts";

export interface DamagedRecord {
  /** As the user knows it. */
  readonly title: string;
  /** The name under which it is kept. */
  readonly key: string;
}

const damaged = createStore<readonly DamagedRecord[]>([]);

/** Those that this page has come upon. */
export const damagedRecords: ReadableStore<readonly DamagedRecord[]> = damaged;

/** `parse` gives null for a damaged text. Null without a sound record; rejects when nobody can tell. */
export async function readKeptRecord<Value>(
  key: string,
  title: string,
  parse: (text: string) => Value | null,
): Promise<Value | null> {
  const text = await keyValue.get(key);
  const value = text === null ? null : parse(text);
  if (text !== null && value === null) await setDamagedAside(key, title);
  return value;
}

export async function setDamagedAside(key: string, title: string): Promise<void> {
  const aside = `${key}.rusak-${Date.now()}`;
  await keyValue.setAside(key, aside);
  damaged.set([...damaged.get(), { title, key: aside }]);
}
