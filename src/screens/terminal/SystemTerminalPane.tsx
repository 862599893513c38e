/** The terminal with its tabs, its keys and the page that draws it. */
import { useEffect, useRef, useState } from "react";
import { clipboard } from "../../platform/clipboard.ts";
import { deviceInformation } from "../../platform/device.ts";
import { useFocusEffect } from "../../platform/navigation.ts";
import { pageMemory } from "../../platform/page-memory.ts";
import { useStore } from "../../platform/store.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { confirmAppDialog } from "../../ui/dialog/queue.ts";
import { SETTINGS, useSetting } from "../../ui/settings.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import * as native from "../../workspace/disk/native-bridge.ts";
import {
  editsSaved,
  filesInMotion,
  refreshFromDisk,
  registerTerminalSessionStopper,
  setTerminalSessionRunning,
  workspaceDiskPath,
} from "../../workspace/store.ts";
import { endUnseenSessions } from "./kept-sessions.ts";
import { type KeptTabs, parseKeptTabs } from "./kept-tabs.ts";
import { TerminalSearchBar } from "./TerminalSearchBar.tsx";
import { TerminalStatusRow } from "./TerminalStatusRow.tsx";
import { TerminalTabBar } from "./TerminalTabBar.tsx";
import { TerminalToolbar } from "./TerminalToolbar.tsx";
import { MAX_TERMINAL_TABS, terminalStatusCountsAsRunning } from "./tab-rules.ts";
import { buildTerminalDocument } from "./terminal-document.ts";
import { openTerminalFrame } from "./terminal-frame.ts";
import { TerminalPane } from "./terminal-pane.ts";
import type { TerminalLook } from "./web-messages.ts";

interface SystemTerminalPaneProps {
  /** CSS pixels. */
  fontSize: number;
  compact?: boolean;
  /** No room for long texts above a terminal that is used. */
  isLow?: boolean;
  /** The soft keyboard leaves room for the terminal, one line above it and one row of keys. */
  compactKeyboard?: boolean;
}

const MEMORY = "terminal";
const WARNING =
  "⚠ Perintah berjalan sebagai aplikasi ini (bukan root) dan dapat membaca/mengubah berkas proyek.";

export function SystemTerminalPane({
  fontSize,
  compact = false,
  isLow = false,
  compactKeyboard = false,
}: SystemTerminalPaneProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const theme = colors.terminal;
  const isReadAloud = useSetting(SETTINGS.terminalReadAloud);
  const [pane] = useState(() => createPane({ fontSize, theme, isReadAloud }));
  // Later changes of look reach the page as messages.
  const [page] = useState(() => buildTerminalDocument(theme, fontSize));
  const state = useStore(pane.store.published);
  const tab = pane.store.activeTab;

  useEffect(() => {
    const kept = parseKeptTabs(pageMemory.get(MEMORY));
    const endUnseen = () => endUnseenSessions(kept?.tabs.map(({ session }) => session) ?? []);
    registerTerminalSessionStopper(async () => {
      const ends = [endUnseen(), pane.sessions.stopAllTerminalSessions()];
      return (await Promise.all(ends)).every(Boolean);
    });
    if (kept) void pane.restoreTabs(kept);
    void endUnseen();
    return () => {
      pane.dispose();
      registerTerminalSessionStopper(null);
    };
  }, [pane]);
  useEffect(
    () => pane.setLook({ fontSize, theme, isReadAloud }),
    [pane, fontSize, theme, isReadAloud],
  );
  useFocusEffect("/terminal", () => {
    pane.checkAvailability();
    // Its programs read the files.
    void editsSaved();
    void refreshFromDisk();
    // What was done here is in the editor when the user gets there.
    return () => void refreshFromDisk();
  });

  if (state.available === false) return <TerminalMissing />;
  if (!tab) return null;
  const inUse = tab.hasHistory || terminalStatusCountsAsRunning(tab.status);
  return (
    <div style={styles.pane}>
      {compact ? null : (
        <p style={styles.warning}>{isLow && inUse ? WARNING : `${WARNING} ${usageText()}`}</p>
      )}
      {compactKeyboard ? null : <TerminalTabBar pane={pane} state={state} />}
      <TerminalStatusRow pane={pane} state={state} tab={tab} compact={compact} />
      <div style={styles.page}>
        <TerminalPage key={state.pageGeneration} pane={pane} page={page} />
        {state.pageReady ? null : (
          <p role="status" style={styles.loading}>
            Memuat terminal…
          </p>
        )}
        {state.pageReady && state.linesFromBottom > 0 ? (
          <JumpButton lines={state.linesFromBottom} onPress={() => pane.jumpToBottom()} />
        ) : null}
      </div>
      {state.search.open ? <TerminalSearchBar pane={pane} search={state.search} /> : null}
      {compactKeyboard && state.search.open ? null : <TerminalToolbar pane={pane} state={state} />}
    </div>
  );
}

/** Not while another project takes the folder's place: the shell would be left in a deleted one. */
async function startInPlace(
  ...place: Parameters<typeof native.startTerminal>
): ReturnType<typeof native.startTerminal> {
  while (filesInMotion()) await filesInMotion();
  return native.startTerminal(...place);
}

function createPane(look: TerminalLook): TerminalPane {
  const services = {
    native: { ...native, startTerminal: startInPlace },
    clipboard,
    confirm: confirmAppDialog,
    workspaceDiskPath,
    setTerminalSessionRunning,
    keepTabs: (tabs: KeptTabs | null) => pageMemory.set(MEMORY, tabs),
  };
  return new TerminalPane(services, look);
}

/** One load of the page. It lives as long as this component, also while it is hidden. */
function TerminalPage({ pane, page }: { pane: TerminalPane; page: string }) {
  const { styles } = useIdeStyles(createStyles);
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!place.current) return;
    const frame = openTerminalFrame(place.current, page, {
      onMessage: (text) => pane.receive(text),
      onGone: () => pane.loseWeb(),
    });
    pane.store.sendToPage = frame.post;
    return () => {
      pane.store.sendToPage = null;
      frame.remove();
    };
  }, [pane, page]);
  return <div ref={place} style={styles.frame} />;
}

function JumpButton({ lines, onPress }: { lines: number; onPress: () => void }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <Button
      inBar
      label={`Kembali ke keluaran terbaru, ${lines} baris di bawah`}
      onPress={onPress}
      keepFocus
      className="unasked"
      style={styles.jump}
    >
      ↓ {lines} baris
    </Button>
  );
}

function TerminalMissing() {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div style={styles.missing}>
      <h2 style={styles.missingTitle}>Terminal sistem tidak tersedia di build ini</h2>
      <p style={styles.missingText}>
        Terminal sistem hanya tersedia di aplikasi Android Kawung IDE. Tab Konsol tetap bisa
        dipakai.
      </p>
    </div>
  );
}

function usageText(): string {
  const { node, processor } = deviceInformation();
  return `Node.js ${node}, kwg, npm/npx, git, dan curl tersedia di ${processor}. Tiap tab sesi sendiri (maks ${MAX_TERMINAL_TABS}); sesi latar dan pindah tab aplikasi tidak menghentikannya. Mengakhiri sesi tidak menghapus riwayat tab; clear membersihkan layar, riwayat tetap bisa digulir ke atas. Geser layar untuk melihat riwayat, tekan lama untuk memilih teks.`;
}

const createStyles = styleFactory((colors) => ({
  pane: { display: "flex", flexDirection: "column", flex: 1, minHeight: 0 },
  warning: {
    flex: "none",
    padding: "6px 12px",
    backgroundColor: colors.warningBg,
    color: colors.amber,
    fontSize: 11,
    lineHeight: "15px",
  },
  page: {
    position: "relative",
    flex: 1,
    minHeight: 0,
    overflow: "hidden",
    backgroundColor: colors.terminal.background,
  },
  frame: { position: "absolute", inset: 0 },
  loading: {
    position: "absolute",
    inset: 0,
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    color: colors.muted,
    pointerEvents: "none",
  },
  jump: { position: "absolute", right: 12, bottom: 12, borderRadius: RADIUS.round },
  missing: {
    display: "flex",
    flexDirection: "column",
    justifyContent: "center",
    flex: 1,
    gap: 8,
    padding: 24,
    textAlign: "center",
  },
  missingTitle: { fontSize: 16, color: colors.text },
  missingText: { lineHeight: 1.5, color: colors.muted },
}));
