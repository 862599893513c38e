/**
 * The user's app-wide preferences: one record in memory, replaced on every change and kept as one
 * JSON text. A choice made before the stored record has arrived wins over the stored one. Failing
 * to read or write never blocks the app; the settings screen shows the message.
 */
import { reasonOf } from "../platform/failure.ts";
import { parseObject } from "../platform/json.ts";
import { keyValue } from "../platform/key-value.ts";
import { createStore, useStore } from "../platform/store.ts";

export type ThemePreference = "gelap" | "terang" | "sistem";

export interface Setting<Value> {
  /** In the stored record. */
  name: string;
  values: readonly Value[];
  /** Until the user chooses. */
  initial: Value;
}

/** One that the settings screen shows as a switch. */
export interface Switch extends Setting<boolean> {
  label: string;
  hint: string;
}

type SettingsRecord = Readonly<Record<string, unknown>>;

interface SettingsState {
  settings: SettingsRecord;
  loaded: boolean;
  /** Why the choices shown may not be the stored ones. */
  persistError: string | null;
}

const THEME_PREFERENCES: readonly ThemePreference[] = ["gelap", "terang", "sistem"];
const OFF_AT_FIRST = { values: [false, true], initial: false };

/** All there are. A new one takes a row here; with a label and a hint it also has its switch on the screen. */
export const SETTINGS = {
  editorFontSize: { name: "editorFontSize", values: [11, 12, 13, 14, 16, 18], initial: 14 },
  largeTargets: {
    name: "largeTargets",
    ...OFF_AT_FIRST,
    label: "Target sentuh besar",
    hint: "Memperbesar tombol editor, Konsol, dan Terminal sistem (min 48 dp).",
  },
  theme: { name: "themePreference", values: THEME_PREFERENCES, initial: "gelap" as const },
  onboardingSeen: { name: "onboardingSeen", ...OFF_AT_FIRST },
  /** Switched in the terminal itself, by a button for those who can't see the output. */
  terminalReadAloud: { name: "terminalReadAloud", ...OFF_AT_FIRST },
} satisfies Record<string, Setting<unknown> | Switch>;

const ALL: readonly Setting<unknown>[] = Object.values(SETTINGS);
export const SWITCHES = ALL.filter(isSwitch);

const STORAGE_KEY = "kawung-ide.settings.v1";
const LOAD_ATTEMPTS = 3;
const RETRY_DELAY_MS = 400;

const state = createStore<SettingsState>({
  settings: parseSettings(null),
  loaded: false,
  persistError: null,
});
/** Names of what was chosen before the stored record arrived. */
const pending = new Set<string>();
let writeCounter = 0;

export function useSetting<Value>(setting: Setting<Value>): Value {
  return useStore(state, ({ settings }) => valueIn(settings, setting));
}

export function changeSetting<Value>({ name }: Setting<Value>, value: NoInfer<Value>): void {
  const { settings, loaded } = state.get();
  if (settings[name] === value) return;
  update({ settings: { ...settings, [name]: value } });
  if (loaded) persist();
  else pending.add(name);
}

export const useSettingsLoaded = () => useStore(state, ({ loaded }) => loaded);
export const useSettingsPersistError = () => useStore(state, ({ persistError }) => persistError);
export const useShowOnboarding = () =>
  useStore(state, ({ loaded, settings }) => loaded && !valueIn(settings, SETTINGS.onboardingSeen));

function isSwitch(setting: Setting<unknown>): setting is Switch {
  return "label" in setting;
}

function valueIn<Value>(record: SettingsRecord, { name, values, initial }: Setting<Value>): Value {
  return values.find((value) => value === record[name]) ?? initial;
}

/** Takes each value that is valid and the initial one for every other; never fails. */
function parseSettings(text: string | null): SettingsRecord {
  const stored = parseObject(text ?? "") ?? {};
  return Object.fromEntries(ALL.map((setting) => [setting.name, valueIn(stored, setting)]));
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
  const chosen = Object.entries(state.get().settings).filter(([name]) => pending.has(name));
  const settings = { ...parseSettings(text), ...Object.fromEntries(chosen) };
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
