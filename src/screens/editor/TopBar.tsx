import { stepThroughEdits } from "../../editor/undo-steps.ts";
import { useInsets } from "../../platform/insets.ts";
import { useWindowSize } from "../../platform/window.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { barLabelSize, hasLabelRoom } from "../../ui/layout/bar-labels.ts";
import { BARS } from "../../ui/layout/room.ts";
import { styleFactory, useBarTouch, useIdeStyles } from "../../ui/theme/theme.ts";
import { baseName, parentPath } from "../../workspace/model/path-name.ts";
import { failureOf, getState, saveStatusOf, useWorkspace } from "../../workspace/store.ts";
import { openPalette, openSearch, show, showNotice } from "./editor-view.ts";

/** CSS pixels. */
const BAR_MARGIN = 2;
const TITLES_MARGIN = 4;
/** With less beside the buttons nobody could read which file it is. */
const LEAST_TITLES = 68;
const ALL_BUTTONS = 6;
/** `width` is a multiple of the text's size. */
const SAVE_STATUS = {
  error: { text: "gagal menyimpan", width: 9.4 },
  saving: { text: "menyimpan…", width: 7.1 },
  saved: { text: "tersimpan di perangkat", width: 11.9 },
  savedInShort: { text: "tersimpan", width: 5.2 },
};
/** The file's name above the status belongs to it. */
const REASON_SLOP = { top: 22, bottom: 8, left: 4, right: 12 };
/** Of as much of the file's folder as is of use before the status. */
const PLACE_WIDTH = 8;

export function TopBar({ height }: { height: number }) {
  const { styles } = useIdeStyles(createStyles);
  const { activePath, workspaceName, saving, canUndo, canRedo } = useWorkspace((state) => ({
    activePath: state.activePath,
    workspaceName: state.workspaceName,
    saving: saveStatusOf(state.activePath),
    canUndo: state.canUndo,
    canRedo: state.canRedo,
  }));
  const insets = useInsets();
  const touch = useBarTouch();
  const width = useWindowSize().width - insets.left - insets.right - 2 * BAR_MARGIN;
  // The palette has this command, too.
  const hasReplace = width - ALL_BUTTONS * touch >= LEAST_TITLES;
  const buttons = hasReplace ? ALL_BUTTONS : ALL_BUTTONS - 1;
  const titles = width - buttons * touch - 2 * TITLES_MARGIN;
  const longest = SAVE_STATUS.saved.width;
  const isShort = saving === "saved" && !hasLabelRoom(titles, longest);
  const status = SAVE_STATUS[isShort ? "savedInShort" : saving];
  const fontSize = barLabelSize(titles, status.width);
  const place = activePath === null ? workspaceName : parentPath(activePath);
  const hasPlace = place !== "" && hasLabelRoom(titles, longest + PLACE_WIDTH);
  return (
    <header style={{ ...styles.bar, height }}>
      <Button icon="menu" label="Buka daftar berkas" onPress={() => show({ drawer: true })} />
      <div style={height < BARS.normal.top ? { ...styles.titles, ...styles.close } : styles.titles}>
        <h1 style={styles.title}>
          {activePath === null ? "Tidak ada berkas" : baseName(activePath)}
        </h1>
        <p style={styles.subtitle}>
          {hasPlace ? (
            <>
              <span style={styles.place}>{place}</span>
              <span style={styles.status}>{"\u00a0·\u00a0"}</span>
            </>
          ) : null}
          {saving === "error" ? (
            <Pressable
              onPress={tellWhyNotSaved}
              keepFocus
              hitSlop={REASON_SLOP}
              style={{ ...styles.status, ...styles.failure, fontSize }}
            >
              {status.text}
            </Pressable>
          ) : (
            <span style={{ ...styles.status, fontSize }}>{status.text}</span>
          )}
        </p>
      </div>
      <Button
        icon="search"
        label="Pencarian cepat berkas dan perintah"
        onPress={() => openPalette("")}
      />
      {hasReplace ? (
        <Button icon="find-replace" label="Cari dan ganti teks" onPress={openSearch} />
      ) : null}
      <Button
        icon="undo"
        label="Urungkan perubahan"
        disabled={!canUndo}
        keepFocus
        onPress={() => stepThroughEdits("undo")}
      />
      <Button
        icon="redo"
        label="Ulangi perubahan"
        disabled={!canRedo}
        keepFocus
        onPress={() => stepThroughEdits("redo")}
      />
      <Button icon="more-vert" label="Menu lainnya" onPress={() => show({ menu: true })} />
    </header>
  );
}

/** The notice that said so is gone by the time that somebody asks. */
function tellWhyNotSaved(): void {
  const { activePath, save } = getState();
  const reason = activePath === null ? null : failureOf(activePath);
  showNotice(reason ?? (save.status === "error" ? save.message : "Sudah tersimpan."));
}

const createStyles = styleFactory((colors) => {
  const oneLine = { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" } as const;
  return {
    bar: {
      display: "flex",
      alignItems: "center",
      flex: "none",
      boxSizing: "border-box",
      padding: `0 ${BAR_MARGIN}px`,
      borderBottom: `1px solid ${colors.line}`,
      backgroundColor: colors.bar,
    },
    titles: { flex: 1, minWidth: 0, padding: `0 ${TITLES_MARGIN}px`, lineHeight: 1.3 },
    // So both lines find room in the low bar with large text, too.
    close: { lineHeight: 1.12 },
    title: { ...oneLine, fontSize: 15, fontWeight: 800, color: colors.text },
    subtitle: { display: "flex", fontSize: 11, color: colors.muted },
    place: { ...oneLine, flex: "0 1 auto" },
    status: { flex: "none", whiteSpace: "nowrap" },
    failure: { color: colors.coral, textDecoration: "underline" },
  };
});
