/**
 * "Cari & Ganti": a card over the top of the editor, which stays usable below it. Hidden, it keeps what
 * was typed and chosen.
 */
import { type CSSProperties, useEffect, useLayoutEffect, useState } from "react";
import { createPortal } from "react-dom";
import { openedFile } from "../../editor/opened-file.ts";
import { useBackLayer } from "../../platform/back.ts";
import { hasOwnKeys } from "../../platform/input-devices.ts";
import { useInsets } from "../../platform/insets.ts";
import { useStore } from "../../platform/store.ts";
import { useWindowSize } from "../../platform/window.ts";
import { SearchThread } from "../../search/search-thread.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { isCompactHeight, sidePanelWidth } from "../../ui/layout/metrics.ts";
import { useFocusBack } from "../../ui/layout/use-focus-back.ts";
import { tellOfTyping, useOpenPart, useRoom } from "../../ui/layout/use-room.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { OperationResult } from "../../workspace/store.ts";
import type { SearchPanelState } from "./panel-state.ts";
import { QuestionFields } from "./QuestionFields.tsx";
import { ReplacePreview } from "./ReplacePreview.tsx";
import { ResultSteps } from "./ResultSteps.tsx";
import { closePreview, confirmPreview } from "./replace-actions.ts";
import { ScopeFields } from "./ScopeFields.tsx";
import { SearchResults } from "./SearchResults.tsx";
import { type SearchPanelOwner, SearchSession, type SearchStart } from "./search-session.ts";

interface SearchReplacePanelProps extends SearchPanelOwner, SearchStart {
  onClose: () => void;
  /** Takes back what was replaced last. Null when there is nothing that the panel has replaced. */
  onUndo: (() => Promise<OperationResult>) | null;
  /** A place beside the code, where the window is wide enough for one. */
  dock: HTMLElement | null;
  /** Rises each time that the panel is asked for. */
  asked: number;
}

export function SearchReplacePanel(props: SearchReplacePanelProps) {
  const { visible, onClose, dock } = props;
  const [session] = useState(() => new SearchSession(props, props, new SearchThread()));
  useLayoutEffect(() => session.follow(props));
  useEffect(() => () => session.close(), [session]);
  useBackLayer(visible, onClose);
  if (!visible) return null;
  const card = <PanelCard {...props} session={session} />;
  return dock ? createPortal(card, dock) : card;
}

/** In CSS pixels. Lower, the fields and buttons alone would fill the card. */
const LEAST_HEIGHT = 380;
/** The same for the whole window, where the card stands between the app's bars. */
const LEAST_DOCKED_HEIGHT = 640;

function PanelCard({
  session,
  onClose,
  onUndo,
  dock,
  asked,
  ...owner
}: SearchReplacePanelProps & { session: SearchSession }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const state = useStore(session.store);
  const { plan, planError, busy, error, results, place } = state;
  const { layer, scrollsWhole, isBeside } = usePlace(place !== null, dock !== null);
  const card = dock ? { ...styles.card, ...styles.docked } : styles.card;
  const part = useFocusBack<HTMLDivElement>();
  const hint = hintText(state, owner.activePath);
  return (
    <div
      ref={part}
      {...tellOfTyping("search")}
      className={isBeside ? "takes-right-half" : undefined}
      style={{ ...styles.layer, ...layer }}
    >
      <section
        aria-label="Cari & Ganti"
        style={scrollsWhole ? { ...card, overflowY: "auto" } : card}
      >
        <header style={styles.header}>
          <Icon name="find-replace" size={20} color={colors.accent} />
          <h2 style={styles.title}>Cari & Ganti</h2>
          <Button
            icon="undo"
            label="Urungkan perubahan"
            disabled={onUndo === null}
            keepFocus
            onPress={async () => {
              session.set({ status: null });
              const result = await onUndo?.();
              if (result?.ok === false) {
                session.set({ status: { kind: "error", text: result.message } });
              }
            }}
          />
          <Button
            icon="close"
            label="Tutup panel Cari dan Ganti"
            onPress={() => {
              // Keys alone lead back to where they came from, and a mouse to the text that was searched.
              const isLedByKeys = document.activeElement?.matches(":focus-visible") === true;
              onClose();
              if (!isLedByKeys && hasOwnKeys()) openedFile()?.editor.focus();
            }}
          />
        </header>
        <QuestionFields key={asked} session={session} state={state} />
        <ResultSteps session={session} state={state} />
        <div style={scrollsWhole ? styles.body : { ...styles.body, ...styles.scrolling }}>
          {error === null ? null : (
            <p role="alert" style={styles.error}>
              {error}
            </p>
          )}
          <ScopeFields session={session} state={state} owner={owner} />
          {hint === null ? null : <p style={styles.hint}>{hint}</p>}
          <SearchResults
            results={results}
            place={place}
            follows={!scrollsWhole}
            onPress={session.show}
          />
        </div>
      </section>
      <ReplacePreview
        plan={plan}
        error={planError}
        busy={busy}
        onClose={() => closePreview(session)}
        onConfirm={() => void confirmPreview(session)}
      />
    </div>
  );
}

/**
 * While results are looked for, the card may cover the whole screen. Once one is shown in the editor, it
 * pushes the screen below it, or there would be nothing to see. In a low and wide window the two stand
 * beside each other, and in a large one the card has a place of its own. With little height all of it scrolls.
 */
function usePlace(
  isResultShown: boolean,
  isDocked: boolean,
): {
  layer: CSSProperties;
  scrollsWhole: boolean;
  isBeside: boolean;
} {
  const insets = useInsets();
  const keyboard = useKeyboardHeight(insets.bottom);
  const { width, height } = useWindowSize();
  const room = useRoom();
  const isBeside = isCompactHeight(height) && width > height;
  const isAbove = isResultShown && !isBeside && !isDocked;
  useOpenPart("search", isAbove ? true : null);
  if (isDocked) {
    const layer = { flex: "none", width: sidePanelWidth(width), padding: 0 };
    return { layer, scrollsWhole: height - keyboard < LEAST_DOCKED_HEIGHT, isBeside };
  }
  if (isAbove) {
    const layer = { position: "relative", flex: "none", height: room.search } as const;
    return { layer, scrollsWhole: room.search < LEAST_HEIGHT, isBeside };
  }
  const over = { position: "absolute", inset: 0, top: insets.top, bottom: keyboard } as const;
  return {
    layer: isBeside ? { ...over, left: "50%" } : over,
    scrollsWhole: height - insets.top - keyboard < LEAST_HEIGHT,
    isBeside,
  };
}

function hintText(
  { scope, selectedPaths, settled, searching, error, results }: SearchPanelState,
  activePath: string | null,
): string | null {
  if (scope === "aktif" && activePath === null) {
    return "Tidak ada berkas aktif. Buka berkas atau pilih cakupan Workspace.";
  }
  if (scope === "dipilih" && selectedPaths.length === 0) {
    return "Belum ada berkas dicentang. Centang berkas yang ingin dicari.";
  }
  if (settled.query === "") {
    return "Ketik kata yang dicari. Enter/panah: hasil berikut/sebelumnya.";
  }
  const isEmpty = !searching && error === null && results.totalCount === 0;
  return isEmpty ? "Tidak ada hasil pada cakupan ini." : null;
}

const createStyles = styleFactory((colors) => ({
  layer: {
    zIndex: 5,
    display: "flex",
    alignItems: "flex-start",
    justifyContent: "center",
    boxSizing: "border-box",
    padding: 8,
    // Touches beside the card belong to the screen below.
    pointerEvents: "none",
  },
  card: {
    display: "flex",
    flexDirection: "column",
    boxSizing: "border-box",
    width: "100%",
    maxWidth: 640,
    maxHeight: "100%",
    padding: "2px 12px 0",
    borderRadius: RADIUS.card,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    boxShadow: "0 8px 24px rgba(0,0,0,0.3)",
    scrollbarWidth: "none",
    pointerEvents: "auto",
  },
  docked: {
    height: "100%",
    borderWidth: "0 0 0 1px",
    borderRadius: 0,
    boxShadow: "none",
  },
  header: { display: "flex", alignItems: "center", flex: "none", gap: 10 },
  title: { flex: 1, fontSize: 15, fontWeight: 800, color: colors.text },
  body: { padding: "8px 0 12px" },
  scrolling: { flex: 1, minHeight: 0, overflowY: "auto", scrollbarWidth: "none" },
  error: { paddingBottom: 8, fontSize: 13, lineHeight: "19px", color: colors.coral },
  hint: { padding: "12px 0 4px", fontSize: 13, lineHeight: "19px", color: colors.muted },
}));
