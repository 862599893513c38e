/** What the app can do and with what. */
import { deviceInformation } from "../../platform/device.ts";
import { Section } from "../../ui/controls/Section.tsx";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { APP_NAME, APP_VERSION } from "../../workspace/model/app-constants.ts";
import { type LanguagePack, languagePacks } from "../../workspace/model/language-packs.ts";
import { Card, Row } from "./controls.tsx";

/**
 * Draws one line for each entry of `languagePacks`, in the order of that list. The pack's `id`
 * serves as the React key, so two packs must not share one.
 */
export function LanguageSection() {
  return (
    <Section title="Mode bahasa">
      {languagePacks.map((pack) => (
        <LanguageLine key={pack.id} pack={pack} />
      ))}
    </Section>
  );
}

/**
 * The pack whose id is "kawung" gets the sentence about full language features; every other pack
 * is described as having basic colouring, so a new pack falls under that text until the condition
 * here is widened.
 */
function LanguageLine({ pack }: { pack: LanguagePack }) {
  const { name, styles } = useIdeStyles(createStyles);
  // The theme named "terang" takes the pack's `accentLight`, any other theme name its `accent`.
  // The colour differs from pack to pack, so it is laid over `styles.dot` inline instead of
  // standing in the style factory, which is given theme colours only.
  const dot = name === "terang" ? pack.accentLight : pack.accent;
  return (
    <div style={styles.language}>
      <span aria-hidden="true" style={{ ...styles.dot, backgroundColor: dot }} />
      <div>
        <p style={styles.name}>
          {pack.displayName} <span style={styles.small}>{pack.extensions.join(" ")}</span>
        </p>
        <p style={styles.small}>
          {pack.id === "kawung"
            ? "Diagnostik, saran kode, fitur bahasa lengkap."
            : "Pewarnaan dasar."}
        </p>
      </div>
    </div>
  );
}

export function AboutSection() {
  const { node, processor } = deviceInformation();
  return (
    <Section title="Tentang">
      <Card>
        <Row label="Aplikasi" value={`${APP_NAME} ${APP_VERSION}`} />
        <Row label="Terminal" value={`Node ${node}, kwg, npm, git, curl, alat — ${processor}`} />
        <Row
          label="Jaringan"
          value="fitur inti offline; izin untuk server lokal kwg dan terminal"
        />
      </Card>
    </Section>
  );
}

/**
 * `flex: "none"` keeps the dot 10 by 10 beside a long text. `small` sets its own weight of 400
 * because the extensions stand inside `name` and would otherwise inherit 800.
 */
const createStyles = styleFactory((colors) => ({
  language: { display: "flex", gap: 10 },
  dot: { flex: "none", width: 10, height: 10, marginTop: 4, borderRadius: RADIUS.mark },
  name: { fontSize: 13, fontWeight: 800, color: colors.text },
  small: { fontSize: 11, lineHeight: "16px", fontWeight: 400, color: colors.muted },
}));
