/** Everything that the user chooses once for the whole app, and what there is to know about it. */
import { goBack } from "../../platform/navigation.ts";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { ResultLine } from "../../ui/controls/ResultLine.tsx";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { ScrollColumn } from "../../ui/layout/ScrollColumn.tsx";
import { useSettingsPersistError } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { AboutSection, LanguageSection } from "./AboutSections.tsx";

import { EngineSection } from "./EngineSection.tsx";
import { EditorSection, ThemeSection } from "./LookSections.tsx";
import { StorageSection, TrustSection } from "./WorkspaceSections.tsx";

/**
 * The sections take no props; each gets its own data from hooks or modules, so this screen passes
 * nothing between them and their order is a matter of layout. The header stands outside
 * `ScrollColumn` and therefore stays in place while the sections scroll.
 */
export default function SettingsScreen() {
  const { colors, styles } = useIdeStyles(createStyles);
  // Null means that there is nothing to report. Any other value is drawn as a failed result above
  // all sections, because it concerns the settings as a whole and not one section.
  const persistError = useSettingsPersistError();
  return (
    <SafeArea edges={["top", "right", "bottom", "left"]} style={styles.screen}>
      <header style={styles.bar}>
        <Pressable
          aria-label="Kembali"
          onPress={goBack}
          pressedBackground={colors.panelRaised}
          style={styles.back}
        >
          <Icon name="arrow-back" size={22} color={colors.text} />
        </Pressable>
        <h1 style={styles.title}>Setelan</h1>
      </header>
      <ScrollColumn>
        {persistError === null ? null : <ResultLine ok={false} message={persistError} />}
        <EngineSection />
        <ThemeSection />
        <EditorSection />
        <TrustSection />
        <StorageSection />
        <LanguageSection />
        <AboutSection />
      </ScrollColumn>
    </SafeArea>
  );
}

/**
 * With `border-box` the bar's 52 pixels include its bottom line, and `flex: "none"` keeps a long
 * column of sections from squeezing it. The back button is 52 wide as well, which gives the 22
 * pixel icon a much larger area to press.
 */
const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  bar: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    boxSizing: "border-box",
    height: 52,
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  back: {
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    width: 52,
    height: 52,
  },
  title: { fontSize: 17, fontWeight: 900, color: colors.text },
}));
