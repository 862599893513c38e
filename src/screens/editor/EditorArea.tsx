/** The active file in the code editor, or what can be done without one. */
import { useCallback, useEffect } from "react";
import { CodeEditor } from "../../editor/CodeEditor.tsx";
import { navigate } from "../../platform/navigation.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { SETTINGS, useSetting } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { languageOf } from "../../workspace/model/language-packs.ts";
import { getText, typeText, useWorkspace } from "../../workspace/store.ts";
import { askName, forgetReveal, jumpTo, show, useEditorView } from "./editor-view.ts";

export function EditorArea() {
  const { styles } = useIdeStyles(createStyles);
  const activePath = useWorkspace((state) => state.activePath);
  useEffect(() => forgetReveal(activePath), [activePath]);
  return (
    <div className="code-area" style={styles.area}>
      {activePath === null ? <NoFile /> : <OpenFile path={activePath} />}
    </div>
  );
}

function OpenFile({ path }: { path: string }) {
  const { textVersion, diagnostics } = useWorkspace((state) => ({
    textVersion: state.textVersion,
    diagnostics: state.diagnostics.get(path),
  }));
  const reveal = useEditorView((view) => (view.reveal?.path === path ? view.reveal : null));
  const fontSize = useSetting(SETTINGS.editorFontSize);
  const readText = useCallback(() => getText(path), [path]);
  const change = useCallback(
    (text: string, isOngoing: boolean, seen: number) => typeText(path, text, isOngoing, seen),
    [path],
  );
  return (
    <CodeEditor
      path={path}
      language={languageOf(path)}
      readText={readText}
      textVersion={textVersion}
      fontSize={fontSize}
      diagnostics={diagnostics}
      reveal={reveal}
      onChange={change}
      onNavigate={navigateTo}
    />
  );
}

function navigateTo(path: string, line: number, column: number, endColumn?: number | null): void {
  jumpTo(path, { line, column, endColumn });
}

function NoFile() {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <div className="box-of-lines" style={styles.empty}>
      <span className="spare-picture">
        <Icon name="description" size={40} color={colors.line} />
      </span>
      <h2 style={styles.title}>Tidak ada berkas terbuka</h2>
      <p className="spare-hint" style={styles.text}>
        Buka berkas, buat berkas baru, atau impor proyek dari tab Proyek.
      </p>
      <div className="buttons-in-row" style={styles.buttons}>
        <Button once keepFocus kind="primary" onPress={() => show({ drawer: true })}>
          Buka berkas
        </Button>
        <Button once keepFocus kind="choice" onPress={() => askName({ kind: "file", initial: "" })}>
          Berkas baru
        </Button>
        <Button once keepFocus kind="choice" onPress={() => navigate("/projects")}>
          Tab Proyek
        </Button>
      </div>
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  area: {
    position: "relative",
    display: "flex",
    flexDirection: "column",
    flex: 1,
    minWidth: 0,
    minHeight: 0,
    overflow: "hidden",
  },
  // On a low window all of it can be scrolled to.
  empty: {
    display: "flex",
    flexDirection: "column",
    alignItems: "center",
    justifyContent: "safe center",
    flex: 1,
    gap: 10,
    minHeight: 0,
    padding: 24,
    overflowY: "auto",
    backgroundColor: colors.editor,
  },
  title: { fontSize: 16, fontWeight: 800, color: colors.text },
  text: { maxWidth: 300, textAlign: "center", lineHeight: 1.5, color: colors.muted },
  buttons: {
    display: "flex",
    flexDirection: "column",
    gap: 10,
    width: "100%",
    maxWidth: 280,
    marginTop: 8,
  },
}));
