import { useEffect, useRef } from "react";
import { useBackLayer } from "../../platform/back.ts";
import { hasOwnKeys } from "../../platform/input-devices.ts";
import { useStore } from "../../platform/store.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { useFocusBack } from "../../ui/layout/use-focus-back.ts";
import { tellOfTyping, useOpenPart } from "../../ui/layout/use-room.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { subscribeEditorEdits } from "../../workspace/store.ts";
import type { EditorCore } from "../editor-core.ts";
import { DiffBody, FixesBody, HistoryBody, RenameBody } from "./ChangeBodies.tsx";
import type { LanguageTools } from "./language-tools.ts";
import { DefinitionsBody, OccurrencesBody, ReferencesBody, SymbolsBody } from "./PlaceLists.tsx";
import { type LanguagePanelState, panelTitle } from "./panel-state.ts";

interface LanguagePanelProps {
  editor: EditorCore;
  tools: LanguageTools;
  /** At most; 0 while there is no room. */
  height: number;
}

interface AnswerProps extends LanguagePanelProps {
  panel: LanguagePanelState;
}

/** The answer to what the user asked last; it stays until he closes it or follows it, mere news until he types on. */
export function LanguagePanel(props: LanguagePanelProps) {
  const { tools } = props;
  const { panel } = useStore(tools.state);
  useBackLayer(panel !== null, () => tools.close());
  useOpenPart("answer", panel);
  const isNews = panel?.kind === "pesan" && panel.isNews;
  useEffect(
    () => (isNews ? subscribeEditorEdits(() => tools.close()) : undefined),
    [isNews, tools],
  );
  return panel && <Answer panel={panel} {...props} />;
}

function Answer({ panel, editor, tools, height }: AnswerProps) {
  const { styles } = useIdeStyles(createStyles);
  const part = useFocusBack<HTMLElement>();
  const body = useRef<HTMLDivElement>(null);
  const isShown = height > 0;
  /** Whose turn to take the focus is over. */
  const seen = useRef<LanguagePanelState>(null);
  useEffect(() => {
    if (!isShown || seen.current === panel) return;
    seen.current = panel;
    if (!isAskedByKeys(editor, panel)) return;
    const choice = body.current?.querySelector<HTMLElement>("button:not(:disabled), input");
    (choice ?? part.current?.querySelector("button"))?.focus();
  }, [editor, panel, isShown, part]);
  return (
    <section
      ref={part}
      {...tellOfTyping("answer")}
      hidden={height === 0}
      style={{ ...styles.panel, maxHeight: height }}
    >
      <div style={styles.head}>
        <h3 style={styles.title}>{panelTitle(panel)}</h3>
        <Button
          icon="close"
          label="Tutup panel fitur bahasa"
          keepFocus
          onPress={() => tools.close()}
        />
      </div>
      <div ref={body} style={styles.body}>
        <PanelBody editor={editor} tools={tools} panel={panel} />
      </div>
    </section>
  );
}

/** By a key on the question's own button. Out of the text, where F12 asks, only a choice leads. */
function isAskedByKeys(editor: EditorCore, { kind }: LanguagePanelState): boolean {
  if (!hasOwnKeys()) return false;
  if (editor.state.get().focused) return kind === "definisi";
  return document.activeElement?.closest("[role=toolbar]") != null;
}

function PanelBody({ panel, ...rest }: Omit<AnswerProps, "height">) {
  const { styles } = useIdeStyles(createStyles);
  const isStale = useStore(
    rest.editor.state,
    ({ text }) => "text" in panel && panel.kind !== "pesan" && panel.text !== text,
  );
  switch (panel.kind) {
    case "pesan":
      return (
        <p className="selectable" style={styles.message}>
          {panel.text}
        </p>
      );
    case "definisi":
      return <DefinitionsBody {...rest} panel={panel} isStale={isStale} />;
    case "rujukan":
      return <ReferencesBody {...rest} panel={panel} isStale={isStale} />;
    case "sorotan":
      return <OccurrencesBody {...rest} panel={panel} isStale={isStale} />;
    case "simbol":
      return <SymbolsBody {...rest} panel={panel} isStale={isStale} />;
    case "perbaikan":
      return <FixesBody {...rest} panel={panel} isStale={isStale} />;
    case "rename-input":
      return <RenameBody {...rest} isStale={isStale} />;
    case "riwayat":
      return <HistoryBody {...rest} panel={panel} />;
    case "diff":
      return <DiffBody {...rest} panel={panel} />;
  }
}

const createStyles = styleFactory((colors) => ({
  panel: {
    flex: "none",
    boxSizing: "border-box",
    display: "flex",
    flexDirection: "column",
    overflow: "hidden auto",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
  },
  head: { display: "flex", alignItems: "center", flex: "none", paddingLeft: 12 },
  title: {
    flex: 1,
    minWidth: 0,
    color: colors.text,
    fontSize: 13,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  body: { minHeight: 28, padding: "0 6px 6px", overflowY: "auto", overscrollBehavior: "contain" },
  message: {
    margin: "2px 6px",
    fontSize: 13,
    lineHeight: 1.45,
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
  },
}));
