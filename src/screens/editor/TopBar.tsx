import { Button } from "../../ui/controls/Button.tsx";
import { BARS } from "../../ui/layout/room.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { baseName } from "../../workspace/model/path-name.ts";
import { redoContent, undoContent, useWorkspace } from "../../workspace/store.ts";
import { openPalette, openSearch, show } from "./editor-view.ts";

export function TopBar({ height }: { height: number }) {
  const { styles } = useIdeStyles(createStyles);
  const { activePath, workspaceName, isUnsaved, canUndo, canRedo } = useWorkspace((state) => ({
    activePath: state.activePath,
    workspaceName: state.workspaceName,
    isUnsaved: state.save.status === "error",
    canUndo: state.canUndo,
    canRedo: state.canRedo,
  }));
  return (
    <header style={{ ...styles.bar, height }}>
      <Button icon="menu" label="Buka daftar berkas" onPress={() => show({ drawer: true })} />
      <div style={height < BARS.normal.top ? { ...styles.titles, ...styles.close } : styles.titles}>
        <h1 style={styles.title}>
          {activePath === null ? "Tidak ada berkas" : baseName(activePath)}
        </h1>
        <p style={styles.subtitle}>
          <span style={styles.place}>{activePath ?? workspaceName}</span>
          {isUnsaved ? (
            <>
              <span style={styles.saved}>{"\u00a0·\u00a0"}</span>
              <span style={styles.unsaved}>gagal menyimpan</span>
            </>
          ) : (
            <span style={styles.saved}>{"\u00a0· tersimpan di perangkat"}</span>
          )}
        </p>
      </div>
      <Button
        icon="search"
        label="Pencarian cepat berkas dan perintah"
        onPress={() => openPalette("")}
      />
      <Button icon="find-replace" label="Cari dan ganti teks" onPress={openSearch} />
      <Button
        icon="undo"
        label="Urungkan perubahan"
        disabled={!canUndo}
        keepFocus
        onPress={() => undoContent()}
      />
      <Button
        icon="redo"
        label="Ulangi perubahan"
        disabled={!canRedo}
        keepFocus
        onPress={() => redoContent()}
      />
      <Button icon="more-vert" label="Menu lainnya" onPress={() => show({ menu: true })} />
    </header>
  );
}

const createStyles = styleFactory((colors) => {
  const oneLine = { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" } as const;
  return {
    bar: {
      display: "flex",
      alignItems: "center",
      flex: "none",
      boxSizing: "border-box",
      padding: "0 2px",
      borderBottom: `1px solid ${colors.line}`,
      backgroundColor: colors.bar,
    },
    titles: { flex: 1, minWidth: 0, padding: "0 4px", lineHeight: 1.3 },
    // So both lines find room in the low bar with large text, too.
    close: { lineHeight: 1.12 },
    title: { ...oneLine, fontSize: 15, fontWeight: 800, color: colors.text },
    // Where there is no room for all of it, a failure is what has to be seen, and no success.
    subtitle: { display: "flex", overflow: "hidden", fontSize: 11, color: colors.muted },
    place: { ...oneLine, flex: "0 1 auto" },
    saved: { ...oneLine, flex: "0 9999 auto" },
    unsaved: { flex: "none", whiteSpace: "nowrap", color: colors.coral },
  };
});
