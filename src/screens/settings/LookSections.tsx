/** How the app looks and how large its letters and buttons are. */
import { fontScale } from "../../platform/font-scale.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Section } from "../../ui/controls/Section.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import {
  FONT_SIZES,
  setEditorFontSize,
  setLargeTargets,
  setThemePreference,
  THEME_PREFERENCES,
  type ThemePreference,
  useEditorFontSize,
  useLargeTargets,
  useThemePreference,
} from "../../ui/settings.ts";
import { useIdeTheme } from "../../ui/theme/theme.ts";
import { Caption, Card, Choice, Hint, Row } from "./controls.tsx";

const THEME_NAMES: Record<ThemePreference, string> = {
  gelap: "Gelap",
  terang: "Terang",
  sistem: "Sistem",
};
const PREVIEW_LINE_HEIGHT = 1.45;

export function ThemeSection() {
  return (
    <Section title="Tampilan">
      <Card>
        <Choice
          label="Tema"
          values={THEME_PREFERENCES}
          selected={useThemePreference()}
          nameOf={(preference) => THEME_NAMES[preference]}
          onSelect={setThemePreference}
        />
        <Hint text="Untuk editor dan terminal. Tersimpan di perangkat. Sistem mengikuti perangkat." />
      </Card>
    </Section>
  );
}

export function EditorSection() {
  const { colors } = useIdeTheme();
  const size = useEditorFontSize();
  const largeTargets = useLargeTargets();
  return (
    <Section title="Editor">
      <Card>
        <Row label="Font" value="JetBrains Mono (SIL OFL 1.1)" />
        <Choice
          label="Ukuran huruf"
          values={FONT_SIZES}
          selected={size}
          nameOf={String}
          onSelect={setEditorFontSize}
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
        <Button
          label="Target sentuh besar"
          role="switch"
          selected={largeTargets}
          onPress={() => setLargeTargets(!largeTargets)}
        >{`Target sentuh besar: ${largeTargets ? "aktif" : "mati"}`}</Button>
        <Hint text="Memperbesar tombol editor, Konsol, dan Terminal sistem (min 48 dp)." />
      </Card>
    </Section>
  );
}

/** Many browsers hide the device's scale, and then the letters cannot follow it. */
function followedScale(): string {
  return fontScale() === 1 ? "" : "Mengikuti skala huruf Android. ";
}
