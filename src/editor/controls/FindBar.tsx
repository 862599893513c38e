import { useEffect, useMemo, useRef } from "react";
import { useBackLayer } from "../../platform/back.ts";
import { useStore } from "../../platform/store.ts";
import { TextField } from "../../ui/controls/TextField.tsx";
import { tellOfTyping, useOpenPart } from "../../ui/layout/use-room.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { EditorCore } from "../editor-core.ts";
import { editorFind, type FindResult } from "../text/editor-find.ts";
import { EditorKey } from "./EditorKey.tsx";
import { changeFind, closeFind, MAX_FIND_QUERY, stepFind } from "./find-actions.ts";

interface FindBarProps {
  editor: EditorCore;
  isShown: boolean;
}

export function FindBar({ editor, isShown }: FindBarProps) {
  const { styles } = useIdeStyles(createStyles);
  useBackLayer(true, () => closeFind(editor));
  const { text, selection, find } = useStore(editor.state);
  const { query, caseSensitive, asked } = find;
  useOpenPart("find", asked);
  const result = useMemo(
    () => editorFind(text, query, caseSensitive, selection),
    [text, query, caseSensitive, selection],
  );
  const isEmpty = result.total === 0;
  const field = useRef<HTMLInputElement>(null);
  /** The last wish that has been met. */
  const met = useRef<number>(null);
  // What is typed first takes the place of the word that the bar has opened with.
  useEffect(() => {
    // Something else may have had its place: then it comes with the next drawing.
    if (!isShown || met.current === asked) return;
    met.current = asked;
    field.current?.focus();
    field.current?.select();
  }, [asked, isShown]);
  return (
    <search {...tellOfTyping("find")} hidden={!isShown} style={styles.bar}>
      <TextField
        ref={field}
        autoFocus
        mono
        inBar
        label="Cari teks di berkas ini"
        placeholder="Cari di berkas ini…"
        enterKeyHint="search"
        maxLength={MAX_FIND_QUERY}
        value={query}
        onChange={(query) => changeFind(editor, { query })}
        onSubmit={() => stepFind(editor, "next")}
        onSubmitBack={() => stepFind(editor, "prev")}
      />
      <span role="status" style={styles.count}>
        {query === "" ? "" : countText(result)}
      </span>
      <EditorKey
        label="Peka huruf besar kecil"
        selected={caseSensitive}
        onPress={() => changeFind(editor, { caseSensitive: !caseSensitive })}
      >
        Aa
      </EditorKey>
      <EditorKey
        label="Hasil pencarian sebelumnya"
        disabled={isEmpty}
        onPress={() => stepFind(editor, "prev")}
      >
        ‹
      </EditorKey>
      <EditorKey
        label="Hasil pencarian berikutnya"
        disabled={isEmpty}
        onPress={() => stepFind(editor, "next")}
      >
        ›
      </EditorKey>
      <EditorKey label="Tutup pencarian berkas" onPress={() => closeFind(editor)}>
        ✕
      </EditorKey>
    </search>
  );
}

function countText({ total, currentIndex }: FindResult): string {
  return currentIndex < 0 ? `${total} hasil` : `${currentIndex + 1}/${total}`;
}

const createStyles = styleFactory((colors) => ({
  bar: {
    display: "flex",
    alignItems: "center",
    gap: 2,
    padding: "4px 6px",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.sunken,
    overflow: "hidden",
  },
  count: { flex: "none", padding: "0 4px", color: colors.muted, fontSize: 12 },
}));
