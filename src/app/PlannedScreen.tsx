import { goBack, useNavigation } from "../platform/navigation.ts";
import { HeaderIconButton } from "../ui/controls/HeaderIconButton.tsx";
import { Icon, type IconName } from "../ui/controls/Icon.tsx";
import { IdeMark } from "../ui/controls/IdeMark.tsx";
import { SafeArea } from "../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";
import type { ScreenModule } from "./router.tsx";

/** A screen that is still to be built: says in one line what it will hold. */
export function plannedScreen(title: string, icon: IconName, text: string): ScreenModule {
  // The arrow is a new component type for each call. Call this where the module is kept, as in a
  // route's loader; called while rendering, it would make React mount the screen anew each time.
  return { default: () => <PlannedScreen title={title} icon={icon} text={text} /> };
}

function PlannedScreen({ title, icon, text }: { title: string; icon: IconName; text: string }) {
  const { colors, styles } = useIdeStyles(createStyles);
  // While a path is pushed, the header offers the way back; with null it shows the mark instead.
  const { pushed } = useNavigation();
  return (
    <SafeArea style={styles.screen}>
      <header style={styles.bar}>
        {pushed ? (
          <HeaderIconButton icon="arrow-back" label="Kembali" onPress={goBack} />
        ) : (
          <IdeMark compact />
        )}
        <h1 style={styles.title}>{title}</h1>
      </header>
      <div style={styles.middle}>
        <Icon name={icon} size={40} color={colors.line} />
        <p style={styles.text}>{text}</p>
      </div>
    </SafeArea>
  );
}

const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  bar: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    gap: 12,
    height: 52,
    padding: "0 12px",
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  title: { fontSize: 17, fontWeight: 900, color: colors.text },
  middle: {
    display: "flex",
    flexDirection: "column",
    alignItems: "center",
    justifyContent: "center",
    flex: 1,
    gap: 14,
    padding: 24,
  },
  text: { maxWidth: 280, textAlign: "center", lineHeight: 1.5, color: colors.muted },
}));
