/** How the app looks and how large its letters and buttons are. */
import { fontScale } from "../../platform/font-scale.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Section } from "../../ui/controls/Section.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import {
  changeSetting,
  SETTINGS,
  SWITCHES,
  type Switch,
  type ThemePreference,
  useSetting,
} from "../../ui/settings.ts";
import { useIdeTheme } from "../../ui/theme/theme.ts";
import { Caption, Card, Choice, Hint, Row } from "./controls.tsx";

/**
 * The `Record` type demands a name for each `ThemePreference`, so a preference added to that type
 * won't compile until it is named here.
 */
const THEME_NAMES: Record<ThemePreference, string> = {
  gelap: "Gelap",
  terang: "Terang",
  sistem: "Sistem",
};
/**
 * Multiplied by the font size and rounded to whole pixels: a size of 14 gives 20.3 and so 20px, a
 * size of 16 gives 23.2 and so 23px.
 */
const PREVIEW_LINE_HEIGHT = 1.45;

/**
 * The section keeps no copy of the choice: `changeSetting` writes it and `useSetting` brings it
 * back. The hook is called among the props, but on every render and under no condition, as React
 * requires.
 */
export function ThemeSection() {
  return (
    <Section title="Tampilan">
      <Card>
        <Choice
          label="Tema"
          values={SETTINGS.theme.values}
          selected={useSetting(SETTINGS.theme)}
          nameOf={(preference) => THEME_NAMES[preference]}
          onSelect={(preference) => changeSetting(SETTINGS.theme, preference)}
        />
        <Hint text="Untuk editor dan terminal. Tersimpan di perangkat. Sistem mengikuti perangkat." />
      </Card>
    </Section>
  );
}

export function EditorSection() {
  const { colors } = useIdeTheme();
  // One value marks the chosen size, sets the sample's letters and line height, and is named in
  // the sample's text, so the three can't disagree.
  const size = useSetting(SETTINGS.editorFontSize);
  return (
    <Section title="Editor">
      <Card>
        <Row label="Font" value="JetBrains Mono (SIL OFL 1.1)" />
        <Choice
          label="Ukuran huruf"
          values={SETTINGS.editorFontSize.values}
          selected={size}
          nameOf={String}
          onSelect={(chosen) => changeSetting(SETTINGS.editorFontSize, chosen)}
        />
        <p
          style={{
            fontFamily: monoFamily(),
            fontSize: size,
            lineHeight: `${Math.round(size * PREVIEW_LINE_HEIGHT)}px`,
            overflowWrap: "anywhere",
            color: colors.text,
          }}
        >
          {`Contoh huruf editor ${size} — fungsi halo() { konsol.catat("halo") }`}
        </p>
        <Hint text={`${followedScale()}Editor dan Terminal ikut membesar.`} />
        <Caption text="Aksesibilitas" />
        {SWITCHES.map((setting) => (
          <SettingSwitch key={setting.name} setting={setting} />
        ))}
      </Card>
    </Section>
  );
}

/**
 * A component of its own for each switch lets `useSetting` be called once per component. Called
 * inside the loop over `SWITCHES`, the number of hooks would hang on the length of that list.
 */
function SettingSwitch({ setting }: { setting: Switch }) {
  const { label, hint } = setting;
  // A press writes the opposite of the value drawn last.
  const isOn = useSetting(setting);
  return (
    <>
      <Button
        label={label}
        role="switch"
        selected={isOn}
        onPress={() => changeSetting(setting, !isOn)}
      >{`${label}: ${isOn ? "aktif" : "mati"}`}</Button>
      <Hint text={hint} />
    </>
  );
}

/** Many browsers hide the device's scale, and then the letters cannot follow it. */
function followedScale(): string {
  // The sentence ends in a blank because the caller puts its own text right behind it. At a scale
  // of exactly 1 the hint starts with "Editor dan Terminal"; at 1.3, for example, this sentence
  // comes first.
  return fontScale() === 1 ? "" : "Mengikuti skala huruf Android. ";
}
