/** The Editor tab: the active file, and around it everything that is done with the project's code. */
import { useEffect, useMemo, useState } from "react";
import { useInsets } from "../../platform/insets.ts";
import { push } from "../../platform/navigation.ts";
import { useWindowSize } from "../../platform/window.ts";
import { OverflowMenu, type OverflowMenuItem } from "../../ui/dialog/OverflowMenu.tsx";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import {
  hasRoomForTwoPanels,
  isCompactHeight,
  isSidePanelLayout,
  sidePanelWidth,
} from "../../ui/layout/metrics.ts";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { useRoom } from "../../ui/layout/use-room.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { problemCounts } from "../../workspace/model/problems.ts";
import { pruneRecentFiles, touchRecent, useWorkspace } from "../../workspace/store.ts";
import { ActionBar } from "./ActionBar.tsx";
import { Cards, ConflictQuestion, hideNotice, Notice } from "./Banners.tsx";
import { EditorArea } from "./EditorArea.tsx";
import { enterPanel, show, useEditorView } from "./editor-view.ts";
import { FileDrawer } from "./FileDrawer.tsx";
import { FileTabs } from "./FileTabs.tsx";
import { FolderSheet } from "./FolderSheet.tsx";
import { Palette } from "./Palette.tsx";
import { PanelHost } from "./PanelHost.tsx";
import { PathPrompt } from "./PathPrompt.tsx";
import { SearchHost } from "./SearchHost.tsx";
import { TopBar } from "./TopBar.tsx";

const MENU: readonly OverflowMenuItem[] = [
  {
    icon: "account-tree",
    label: "Panel Git",
    hint: "Status, diff, stage, commit, clone HTTPS",
    onPress: () => enterPanel("git"),
  },
  {
    icon: "folder-open",
    label: "Folder & penyimpanan",
    hint: "Workspace aktif dan akses folder",
    onPress: () => show({ folders: true }),
  },
  {
    icon: "settings",
    label: "Setelan",
    hint: "Engine Kawung, editor, penyimpanan",
    onPress: () => push("/settings"),
  },
];

export default function EditorScreen() {
  const { styles } = useIdeStyles(createStyles);
  const { panel, menu, search, newest } = useEditorView((view) => ({
    panel: view.panel,
    menu: view.menu,
    search: view.search,
    newest: view.newest,
  }));
  const { width, height } = useWindowSize();
  const keyboard = useKeyboardHeight(useInsets().bottom);
  const room = useRoom();
  const isSide = isSidePanelLayout(width, height);
  const problems = useProblemCount();
  const [dock, setDock] = useState<HTMLElement | null>(null);
  const isSearchBeside = isSide && !isCompactHeight(height);
  const isOneAway = search && panel !== null && isSearchBeside && !hasRoomForTwoPanels(width);
  const panelWidth = isOneAway && newest === "search" ? 0 : sidePanelWidth(width);
  return (
    <SafeArea style={styles.screen}>
      <RecentFiles />
      <SearchHost dock={isSearchBeside ? dock : null} />
      {room.top > 0 ? (
        <div style={styles.head} onPointerDown={hideNotice}>
          <TopBar height={room.top} />
          {room.tabs > 0 ? <FileTabs /> : null}
          {/* Anew with other bars below it, whose height it takes. */}
          <Notice key={room.tabs} />
        </div>
      ) : null}
      <Cards isShown={room.card > 0} />
      <ConflictQuestion />
      <div className="work" style={{ ...styles.work, flexDirection: isSide ? "row" : "column" }}>
        <EditorArea />
        <div
          ref={setDock}
          hidden={isOneAway && newest === "panel"}
          style={{ display: "contents" }}
        />
        {panel === null ? null : (
          <PanelHost
            panel={panel}
            problems={problems}
            isSide={isSide}
            size={isSide ? panelWidth : room.panel}
          />
        )}
      </div>
      {room.actions > 0 ? (
        <ActionBar
          height={room.actions}
          problems={problems}
          isPanelHidden={!isSide && room.panel === 0}
        />
      ) : null}
      <div style={{ flex: "none", height: keyboard }} />
      <FileDrawer />
      <PathPrompt />
      <OverflowMenu visible={menu} items={MENU} onClose={() => show({ menu: false })} />
      <FolderSheet />
      <Palette />
    </SafeArea>
  );
}

/** Errors and warnings of all files. */
function useProblemCount(): number {
  const diagnostics = useWorkspace((state) => state.diagnostics);
  return useMemo(() => {
    const counts = problemCounts(diagnostics);
    return counts[1] + counts[2];
  }, [diagnostics]);
}

/** Remembers which files are looked at. Shows nothing, so that another file draws no screen anew. */
function RecentFiles() {
  const { ready, workspaceName, activePath, files } = useWorkspace((state) => ({
    ready: state.ready,
    workspaceName: state.workspaceName,
    activePath: state.activePath,
    files: state.files,
  }));
  useEffect(() => {
    // To remember a file takes a request, and the file is to be seen first.
    if (ready && activePath !== null) setTimeout(() => touchRecent(activePath, workspaceName));
  }, [ready, workspaceName, activePath]);
  useEffect(() => {
    if (ready) pruneRecentFiles(files, workspaceName);
  }, [ready, workspaceName, files]);
  return null;
}

const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  head: { position: "relative", flex: "none" },
  work: { position: "relative", display: "flex", flex: 1, minHeight: 0 },
}));
