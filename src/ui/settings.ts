/**
 * The user's app-wide preferences: one record in memory, replaced on every change and kept as one
 * JSON text. A choice made before the stored record has arrived wins over the stored one. Failing
 * to read or write never blocks the app; the settings screen shows the message.
 */
import { useSyncExternalStore } from "react";
import { keyValue } from "../platform/key-value.ts";

export type ThemePreference = "gelap" | "terang" | "sistem";

export interface Settings {
  editorFontSize: number;
  largeTargets: boolean;
  themePreference: ThemePreference;
  onboardingSeen: boolean;
}

type Field = keyof Settings;

export const FONT_SIZES: readonly number[] = [11, 12, 13, 14, 16, 18];
export const THEME_PREFERENCES: readonly ThemePreference[] = ["gelap", "terang", "sistem"];
export const DEFAULT_SETTINGS: Readonly<Settings> = {
  editorFontSize: 14,
  largeTargets: false,
  themePreference: "gelap",
  onboardingSeen: false,
};

const STORAGE_KEY = "kawung-ide.settings.v1";
const LOAD_ATTEMPTS = 3;
const RETRY_DELAY_MS = 400;

let current: Settings = { ...DEFAULT_SETTINGS };
let loaded = false;
let persistError: string | null = null;
/** Fields that a setter changed before the stored record arrived. */
const pending = new Set<Field>();
const listeners = new Set<() => void>();
let writeChain: Promise<void> = Promise.resolve();
let writeCounter = 0;

export function setEditorFontSize(size: number): void {
  change("editorFontSize", size);
}

export function setLargeTargets(flag: boolean): void {
  change("largeTargets", flag);
}

export function setThemePreference(preference: ThemePreference): void {
  change("themePreference", preference);
}

export function markOnboardingSeen(): void {
  change("onboardingSeen", true);
}

export const useEditorFontSize = (): number => useValue(() => current.editorFontSize);
export const useLargeTargets = (): boolean => useValue(() => current.largeTargets);
export const useThemePreference = (): ThemePreference => useValue(() => current.themePreference);
export const useSettingsLoaded = (): boolean => useValue(() => loaded);
export const useSettingsPersistError = (): string | null => useValue(() => persistError);
export const useShowOnboarding = (): boolean => useValue(() => loaded && !current.onboardingSeen);

/** Takes each field that is valid and the default for every other; never fails. */
export function parseSettings(text: string | null): Settings {
  const stored = parseRecord(text);
  const { editorFontSize, largeTargets, themePreference, onboardingSeen } = stored;
  return {
    editorFontSize:
      FONT_SIZES.find((size) => size === editorFontSize) ?? DEFAULT_SETTINGS.editorFontSize,
    largeTargets: typeof largeTargets === "boolean" ? largeTargets : DEFAULT_SETTINGS.largeTargets,
    themePreference:
      THEME_PREFERENCES.find((name) => name === themePreference) ??
      DEFAULT_SETTINGS.themePreference,
    onboardingSeen:
      typeof onboardingSeen === "boolean" ? onboardingSeen : DEFAULT_SETTINGS.onboardingSeen,
  };
}

/** The loaded record, with the fields named in `changed` taken from the current one. */
export function mergeLoadedSettings(
  loadedSettings: Settings,
  currentSettings: Settings,
  changed: ReadonlySet<Field>,
): Settings {
  const merged = { ...loadedSettings };
  for (const field of changed) copyField(field, currentSettings, merged);
  return merged;
}

function copyField<F extends Field>(field: F, from: Settings, to: Settings): void {
  to[field] = from[field];
}

function parseRecord(text: string | null): Partial<Record<Field, unknown>> {
  if (!text) return {};
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === "object" && value !== null && !Array.isArray(value) ? value : {};
  } catch {
    return {};
  }
}

function change<F extends Field>(field: F, value: Settings[F]): void {
  if (current[field] === value) return;
  current = { ...current, [field]: value };
  notify();
  if (loaded) persist();
  else pending.add(field);
}

function useValue<T>(read: () => T): T {
  return useSyncExternalStore(subscribe, read);
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function notify(): void {
  for (const listener of [...listeners]) listener();
}

async function loadSettings(): Promise<void> {
  for (let attempt = 0; ; attempt++) {
    try {
      finishLoading(await keyValue.get(STORAGE_KEY));
      return;
    } catch (error) {
      if (attempt === LOAD_ATTEMPTS - 1) {
        giveUpLoading(error);
        return;
      }
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS * (attempt + 1)));
    }
  }
}

function finishLoading(text: string | null): void {
  const changedEarly = pending.size > 0;
  current = mergeLoadedSettings(parseSettings(text), current, pending);
  loaded = true;
  pending.clear();
  if (changedEarly || (text !== null && text !== JSON.stringify(current))) persist();
  notify();
}

function giveUpLoading(error: unknown): void {
  const changedEarly = pending.size > 0;
  loaded = true;
  pending.clear();
  persistError = `Preferensi tersimpan gagal dibaca (${detail(error)}). Pilihan yang tampil mungkin bukan pilihan tersimpanmu.`;
  notify();
  if (changedEarly) persist();
}

/** Writes the record as it is now, after all writes that were asked for earlier. */
function persist(): void {
  const text = JSON.stringify(current);
  const number = ++writeCounter;
  writeChain = writeChain
    .then(() => keyValue.set(STORAGE_KEY, text))
    .then(
      () => reportWrite(number, null),
      (error: unknown) =>
        reportWrite(
          number,
          `Preferensi belum tersimpan (${detail(error)}). Pilihan berlaku sesi ini. Ubah lagi untuk menyimpan ulang.`,
        ),
    );
}

/** Only the outcome of the latest write counts. */
function reportWrite(number: number, message: string | null): void {
  if (number !== writeCounter || (message === null && persistError === null)) return;
  persistError = message;
  notify();
}

function detail(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

void loadSettings();
