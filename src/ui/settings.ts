/**
 * The user's app-wide preferences: one record in memory, replaced on every change and kept as one
 * JSON text. A choice made before the stored record has arrived wins over the stored one. Failing
 * to read or write never blocks the app; the settings screen shows the message.
 */
import { reasonOf } from "../platform/failure.ts";
import { keyValue } from "../platform/key-value.ts";
import { createStore, useStore } from "../platform/store.ts";

export type ThemePreference = "gelap" | "terang" | "sistem";

export interface Settings {
  editorFontSize: number;
  largeTargets: boolean;
  themePreference: ThemePreference;
  onboardingSeen: boolean;
}

interface SettingsState {
  settings: Settings;
  loaded: boolean;
  /** Why the choices shown may not be the stored ones. */
  persistError: string | null;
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

const state = createStore<SettingsState>({
  settings: DEFAULT_SETTINGS,
  loaded: false,
  persistError: null,
});
/** Fields that a setter changed before the stored record arrived. */
const pending = new Set<Field>();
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

export const useEditorFontSize = () => useStore(state, ({ settings }) => settings.editorFontSize);
export const useLargeTargets = () => useStore(state, ({ settings }) => settings.largeTargets);
export const useThemePreference = () => useStore(state, ({ settings }) => settings.themePreference);
export const useSettingsLoaded = () => useStore(state, ({ loaded }) => loaded);
export const useSettingsPersistError = () => useStore(state, ({ persistError }) => persistError);
export const useShowOnboarding = () =>
  useStore(state, ({ loaded, settings }) => loaded && !settings.onboardingSeen);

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
  const { settings, loaded } = state.get();
  if (settings[field] === value) return;
  update({ settings: { ...settings, [field]: value } });
  if (loaded) persist();
  else pending.add(field);
}

function update(fields: Partial<SettingsState>): void {
  state.set({ ...state.get(), ...fields });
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
  const settings = mergeLoadedSettings(parseSettings(text), state.get().settings, pending);
  pending.clear();
  update({ settings, loaded: true });
  if (changedEarly || (text !== null && text !== JSON.stringify(settings))) persist();
}

function giveUpLoading(error: unknown): void {
  const changedEarly = pending.size > 0;
  pending.clear();
  update({
    loaded: true,
    persistError: `Preferensi tersimpan gagal dibaca (${reasonOf(error)}). Pilihan yang tampil mungkin bukan pilihan tersimpanmu.`,
  });
  if (changedEarly) persist();
}

function persist(): void {
  const text = JSON.stringify(state.get().settings);
  const number = ++writeCounter;
  keyValue.set(STORAGE_KEY, text).then(
    () => reportWrite(number, null),
    (error: unknown) =>
      reportWrite(
        number,
        `Preferensi belum tersimpan (${reasonOf(error)}). Pilihan berlaku sesi ini. Ubah lagi untuk menyimpan ulang.`,
      ),
  );
}

/** Only the outcome of the latest write counts. */
function reportWrite(number: number, message: string | null): void {
  if (number === writeCounter) update({ persistError: message });
}

void loadSettings();
