import { memo, useEffect, useLayoutEffect, useState } from "react";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";
import type { Diagnostic } from "../workspace/model/problems.ts";
import { EditorCore, type OnNavigate } from "./editor-core.ts";
import type { RevealTarget } from "./reveal-target.ts";
import { EditingSurface } from "./surface/EditingSurface.tsx";

export interface CodeEditorProps {
  path: string;
  /** Display name of the file's language. */
  language: string;
  /** The text as the workspace has it. */
  value: string;
  /** The workspace's counter of text changes. */
  textVersion: number;
  fontSize: number;
  diagnostics: readonly Diagnostic[];
  readOnly?: boolean;
  /** The window is low and the soft keyboard takes its part of it. */
  compact: boolean;
  /** A place to go to; a new nonce asks anew. */
  reveal: RevealTarget | null;
  /** Hands over the whole text. False when it was not written. */
  onChange: (text: string) => boolean;
  /** A place in another file was chosen. */
  onNavigate?: OnNavigate;
}

/** A file in the editor, with everything that a phone's keyboard lacks for writing code. */
export const CodeEditor = memo(function CodeEditor(props: CodeEditorProps) {
  return <OpenFile key={props.path} {...props} />;
});

function OpenFile({
  path,
  language,
  value,
  textVersion,
  fontSize,
  diagnostics,
  readOnly = false,
  compact,
  reveal,
  onChange,
  onNavigate,
}: CodeEditorProps) {
  const { styles } = useIdeStyles(createStyles);
  const [editor] = useState(
    () => new EditorCore({ path, language, readOnly, onChange, onNavigate }, value),
  );
  useLayoutEffect(() => {
    editor.file = { path, language, readOnly, onChange, onNavigate };
  }, [editor, path, language, readOnly, onChange, onNavigate]);
  useEffect(() => editor.open(), [editor]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version tells of a text that came back
  useLayoutEffect(() => editor.adopt(value), [editor, value, textVersion]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new nonce is a new wish
  useLayoutEffect(() => {
    if (reveal) editor.reveal(reveal);
  }, [editor, reveal?.nonce]);

  return (
    <div style={{ ...styles.editor, minHeight: compact ? 0 : 140 }}>
      <EditingSurface
        editor={editor}
        fontSize={fontSize}
        diagnostics={diagnostics}
        spansByLine={null}
      />
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  editor: {
    display: "flex",
    flexDirection: "column",
    flex: 1,
    backgroundColor: colors.editor,
  },
}));
