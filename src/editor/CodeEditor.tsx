import { memo, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useMouseAlone } from "../platform/input-devices.ts";
import { keepFocus } from "../platform/modal.tsx";
import { formatCount } from "../platform/numbers.ts";
import { useStore } from "../platform/store.ts";
import { isKeyboardShown } from "../platform/window.ts";
import { measureHeight, tellOfTyping, useRoom } from "../ui/layout/use-room.ts";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";
import type { Diagnostic } from "../workspace/model/problems.ts";
import { offerCompletions } from "./completion/completion-requests.ts";
import { FloatingCompletions } from "./controls/Completions.tsx";
import { FindBar } from "./controls/FindBar.tsx";
import { KeyRow } from "./controls/KeyRow.tsx";
import { ToolStrip, type ToolStripProps } from "./controls/ToolStrip.tsx";
import { EditorCore, type EditorFile, type OnNavigate } from "./editor-core.ts";
import { LanguagePanel } from "./language/LanguagePanel.tsx";
import { LanguageTools } from "./language/language-tools.ts";
import { type OpenedFile, tellOpened } from "./opened-file.ts";
import type { RevealTarget } from "./reveal-target.ts";
import { EditingSurface } from "./surface/EditingSurface.tsx";

export interface CodeEditorProps {
  path: string;
  /** Display name of the file's language. */
  language: string;
  readText: EditorFile["readText"];
  /** The workspace's counter of text changes. */
  textVersion: number;
  fontSize: number;
  /** Absent until the text has been checked. */
  diagnostics?: readonly Diagnostic[];
  readOnly?: boolean;
  /** A place to go to; a new nonce asks anew. */
  reveal: RevealTarget | null;
  /** Gets the whole text. */
  onChange: EditorFile["onChange"];
  /** A place in another file was chosen. */
  onNavigate?: OnNavigate;
}

/** The same list each time, so that a text without problems need not be drawn again. */
const NO_DIAGNOSTICS: readonly Diagnostic[] = [];

const MEASURED = {
  find: measureHeight("find"),
  tools: measureHeight("tools"),
  keys: measureHeight("keys"),
};

interface EditedFile extends OpenedFile {
  /** The keyboard was open for a field of the editor, which may go with the file before. */
  readonly isTypedInto: boolean;
}

/**
 * A file in the editor, with everything that a phone's keyboard lacks for writing code. Another path is
 * another text in the same editor: its many keys and its text fields stay, and so does the keyboard.
 */
export const CodeEditor = memo(function CodeEditor({
  path,
  language,
  readText,
  textVersion,
  fontSize,
  diagnostics,
  readOnly = false,
  reveal,
  onChange,
  onNavigate,
}: CodeEditorProps) {
  const { styles } = useIdeStyles(createStyles);
  const place = useRef<HTMLDivElement>(null);
  const open = (): EditedFile => {
    const editor = new EditorCore({ path, language, readOnly, readText, onChange, onNavigate });
    const isTyping = isKeyboardShown() && place.current?.contains(document.activeElement) === true;
    return { editor, tools: new LanguageTools(editor), isTypedInto: isTyping };
  };
  const [last, setOpened] = useState(open);
  let opened = last;
  if (opened.editor.file.path !== path) {
    opened = open();
    setOpened(opened);
  }
  const { editor, tools, isTypedInto } = opened;
  useLayoutEffect(() => {
    editor.file = { path, language, readOnly, readText, onChange, onNavigate };
  }, [editor, path, language, readOnly, readText, onChange, onNavigate]);
  useEffect(() => editor.open(), [editor]);
  useEffect(() => tellOpened({ editor, tools }), [editor, tools]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version tells of a text to take
  useLayoutEffect(() => editor.adopt(), [editor, textVersion]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new nonce is a new wish
  useLayoutEffect(() => {
    if (reveal) editor.reveal(reveal);
  }, [editor, reveal?.nonce]);

  useLayoutEffect(() => {
    if (isTypedInto) editor.focus();
  }, [editor, isTypedInto]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the keyboard open
    <div ref={place} style={styles.editor} onMouseDown={keepFocus}>
      <LargeFileBanner editor={editor} />
      <div {...tellOfTyping("code")} style={styles.text}>
        <EditingSurface
          editor={editor}
          fontSize={fontSize}
          diagnostics={diagnostics ?? NO_DIAGNOSTICS}
          textVersion={textVersion}
        />
      </div>
      <Bars editor={editor} tools={tools} diagnostics={diagnostics} />
    </div>
  );
});

/** What stands below the text. Hidden parts stay as they are until there is room for them. */
function Bars({ editor, tools, diagnostics }: ToolStripProps) {
  const room = useRoom();
  const { path } = editor.file;
  const isFinding = useStore(editor.state, ({ find }) => find.open);
  const hasSnippet = useStore(editor.state, ({ snippet }) => snippet !== null);
  const isAtDesk = useMouseAlone();
  useEffect(() => offerCompletions(editor), [editor]);
  return (
    <>
      {isAtDesk ? <FloatingCompletions editor={editor} /> : null}
      {room.tools > 0 || hasSnippet ? (
        <div ref={MEASURED.tools}>
          <ToolStrip editor={editor} tools={tools} diagnostics={diagnostics} />
        </div>
      ) : null}
      <LanguagePanel key={`answer:${path}`} editor={editor} tools={tools} height={room.answer} />
      {isFinding ? (
        <div ref={MEASURED.find}>
          <FindBar key={`find:${path}`} editor={editor} isShown={room.find > 0} />
        </div>
      ) : null}
      {isAtDesk ? null : (
        <div ref={MEASURED.keys}>
          <KeyRow editor={editor} isShown={room.keys > 0} />
        </div>
      )}
    </>
  );
}

function LargeFileBanner({ editor }: { editor: EditorCore }) {
  const { styles } = useIdeStyles(createStyles);
  const lineCount = useStore(editor.state, ({ isLarge, extent }) => isLarge && extent.lineCount);
  if (lineCount === false) return null;
  return (
    <p style={styles.banner}>
      Berkas besar ({formatCount(lineCount)} baris): pewarnaan, saran, fitur bahasa, dan diagnostik
      dimatikan agar tetap lancar. Mengetik dan menyimpan tetap bisa.
    </p>
  );
}

const createStyles = styleFactory((colors) => ({
  editor: {
    display: "flex",
    flexDirection: "column",
    flex: 1,
    minHeight: 0,
    backgroundColor: colors.editor,
  },
  text: { display: "flex", flex: 1, minHeight: 0 },
  banner: {
    flex: "none",
    padding: "6px 12px",
    backgroundColor: colors.amberSoft,
    color: colors.amber,
    fontSize: 11,
  },
}));
