/**
 * Where the text is shown and typed: line numbers, the coloured text and, under it, the phone's own text
 * fields with their caret, handles and menus. All of them scroll as one. Another file is another text in
 * the same fields, so that the keyboard stays open.
 */
import { type CSSProperties, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { fontScale } from "../../platform/font-scale.ts";
import { useStore } from "../../platform/store.ts";
import { PLAIN_INPUT } from "../../ui/controls/plain-input.ts";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { noteHeight } from "../../ui/layout/use-room.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { Diagnostic } from "../../workspace/model/problems.ts";
import { getText, noteDrawing } from "../../workspace/store.ts";
import type { EditorCore, EditorState } from "../editor-core.ts";
import { editorMetrics, gutterWidthFor } from "../editor-metrics.ts";
import { useSemanticAnswer } from "../highlight/semantic-colors.ts";
import { inputOwner } from "../input-owner.ts";
import type { Caret } from "../text/caret.ts";
import { editorText } from "../text/line-ends.ts";
import { columnsBefore, TAB_SIZE } from "../text/text-extent.ts";
import { checkedLines } from "./diagnostic-lines.ts";
import { Gutter } from "./Gutter.tsx";
import { InputFields } from "./input-fields.ts";
import { SelectionMark } from "./SelectionMark.tsx";
import { TextLayer } from "./text-layer.ts";
import { type CaretPlace, SIDE_PADDING, TOP_PADDING, Viewport } from "./viewport.ts";

interface EditingSurfaceProps {
  editor: EditorCore;
  fontSize: number;
  diagnostics: readonly Diagnostic[];
  textVersion: number;
}

interface SurfaceStyle extends CSSProperties {
  "--line-height": string;
}

/** Room below the last line, in lines. */
const LINES_BELOW = 3;
/** Room behind the longest line, in characters: a field that is too narrow scrolls by itself. */
const COLUMNS_BEHIND = 8;
const COLUMN_STEP = 16;

export function EditingSurface({
  editor,
  fontSize,
  diagnostics,
  textVersion,
}: EditingSurfaceProps) {
  const { name: theme, styles } = useIdeStyles(createStyles);
  const [scale] = useState(fontScale);
  const metrics = useMemo(() => editorMetrics(fontSize, scale), [fontSize, scale]);
  const [viewport] = useState(() => new Viewport(metrics));
  const scroller = useRef<HTMLDivElement>(null);
  const fieldPlace = useRef<HTMLDivElement>(null);
  const textPlace = useRef<HTMLDivElement>(null);
  const fields = useRef<InputFields>(null);
  const wayOut = useId();
  const [textLayer] = useState(() => new TextLayer(viewport));
  const { lineCount, columns } = useStore(editor.state, pickSize);
  useLayoutEffect(() => noteHeight("line", metrics.layoutLineHeight), [metrics]);
  const checked = useMemo(
    () => checkedLines(diagnostics, editorText(getText(editor.file.path))),
    [editor, diagnostics],
  );
  const semantic = useSemanticAnswer(editor, textVersion);
  const gutterWidth = gutterWidthFor(lineCount, metrics);

  useLayoutEffect(() => {
    if (scroller.current) return viewport.attach(scroller.current);
  }, [viewport]);
  useLayoutEffect(() => {
    if (textPlace.current) return textLayer.attach(textPlace.current);
  }, [textLayer]);
  useLayoutEffect(() => noteDrawing(editor.file.path), [editor]);
  useLayoutEffect(() => textLayer.open(editor), [textLayer, editor]);
  useLayoutEffect(() => {
    viewport.setLook(metrics, gutterWidth);
  }, [viewport, metrics, gutterWidth]);

  useLayoutEffect(() => {
    viewport.open(placeOf(editor.caret, editor.text));
  }, [viewport, editor]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each editor's text waits for its look
  useLayoutEffect(() => {
    textLayer.setLook({ theme, checked, semantic });
  }, [textLayer, editor, theme, checked, semantic]);

  useLayoutEffect(() => {
    if (!fieldPlace.current) return;
    const owner = inputOwner(editor);
    fields.current ??= new InputFields(fieldPlace.current, owner, viewport);
    const input = fields.current;
    viewport.onRest = () => input.arrange();
    viewport.onScroll = () => input.followScroll();
    viewport.onHeight = () => viewport.showCaret(placeOf(editor.caret, editor.text), false, 0);
    input.open(owner, editor.text);
    editor.input = input;
    editor.showCaret = (caret, isJump, columns) =>
      viewport.showCaret(placeOf(caret, editor.text), isJump, columns);
    return () => {
      // Before the fields get another text: what was typed last belongs to this one.
      editor.finishTyping();
      editor.input = null;
      editor.showCaret = null;
    };
  }, [editor, viewport]);
  useLayoutEffect(() => fields.current?.listen(), []);

  const surface: SurfaceStyle = {
    ...styles.surface,
    "--line-height": `${metrics.layoutLineHeight}px`,
    fontFamily: `${monoFamily()}, monospace`,
    fontSize: metrics.styleFontSize,
    lineHeight: `${metrics.styleLineHeight}px`,
  };
  const width =
    gutterWidth + 2 * SIDE_PADDING + Math.ceil((columns + COLUMNS_BEHIND) * metrics.charWidth);
  return (
    <div ref={scroller} style={surface}>
      <div
        style={{
          ...styles.row,
          width,
          height: `calc(var(--line-height) * ${lineCount + LINES_BELOW})`,
        }}
      >
        <Gutter editor={editor} viewport={viewport} width={gutterWidth} checked={checked} />
        <div style={styles.column}>
          <div aria-hidden="true" style={styles.marks}>
            <SelectionMark editor={editor} viewport={viewport} />
          </div>
          <div ref={fieldPlace} style={styles.fields}>
            <TextField editor={editor} wayOut={wayOut} />
            <TextField editor={editor} wayOut={wayOut} />
            <span id={wayOut} hidden>
              Esc, lalu Tab: keluar dari teks
            </span>
          </div>
          <div ref={textPlace} aria-hidden="true" translate="no" style={styles.text} />
        </div>
      </div>
    </div>
  );
}

/** What it holds is written by `InputFields`, never by a drawing. */
function TextField({ editor, wayOut }: { editor: EditorCore; wayOut: string }) {
  return (
    <textarea
      aria-label={`Editor ${editor.file.path}`}
      aria-describedby={wayOut}
      readOnly={editor.file.readOnly}
      {...PLAIN_INPUT}
      translate="no"
      className="code-field"
    />
  );
}

function placeOf(caret: Caret, text: string): CaretPlace {
  return { line: caret.line, columns: columnsBefore(text, caret) };
}

/** The width changes in steps, or every letter on the longest line would lay out the whole surface. */
function pickSize({ extent }: EditorState) {
  const { lineCount, columns } = extent;
  return { lineCount, columns: Math.ceil(columns / COLUMN_STEP) * COLUMN_STEP };
}

const createStyles = styleFactory((colors) => ({
  // A line of text is in view, whatever else is open: what is between text and keys gives way.
  surface: {
    flex: 1,
    minHeight: `calc(var(--line-height) + ${TOP_PADDING}px)`,
    overflow: "auto",
    overflowAnchor: "none",
    overscrollBehavior: "contain",
    scrollbarWidth: "thin",
    fontKerning: "none",
    letterSpacing: 0,
    tabSize: TAB_SIZE,
  },
  row: { display: "flex", minWidth: "100%", minHeight: "100%" },
  column: { position: "relative", flex: 1, minWidth: 0, whiteSpace: "pre" },
  marks: {
    position: "absolute",
    inset: `${TOP_PADDING}px ${SIDE_PADDING}px 0`,
    color: "transparent",
    pointerEvents: "none",
  },
  fields: {
    isolation: "isolate",
    position: "absolute",
    inset: `${TOP_PADDING}px 0 0`,
    color: colors.inputText,
    caretColor: colors.accent,
  },
  // No higher than its lines: it is a layer of its own, over the caret, and would cost its size in memory.
  text: {
    position: "absolute",
    inset: `${TOP_PADDING}px ${SIDE_PADDING}px auto`,
    color: colors.text,
    pointerEvents: "none",
  },
}));
