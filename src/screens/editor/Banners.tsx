/** What the user should know before going on: untrusted code, first steps, files in conflict. */
import { type ReactNode, useEffect, useState } from "react";
import { createRevealTarget } from "../../editor/reveal-target.ts";
import { useAnnouncement } from "../../platform/announcer.ts";
import { subscribeAppState } from "../../platform/app-state.ts";
import { hasOwnKeys } from "../../platform/input-devices.ts";
import { useFocusEffect } from "../../platform/navigation.ts";
import { isKeyboardShown, mayBeEditing } from "../../platform/window.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { confirmAppDialog } from "../../ui/dialog/queue.ts";
import { BARS } from "../../ui/layout/room.ts";
import { measureHeight, useOpenPart } from "../../ui/layout/use-room.ts";
import { changeSetting, SETTINGS, useShowOnboarding } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import {
  getState,
  hideSlowWork,
  otherPlaceFor,
  resolveExternalConflict,
  saveEditorVersionAs,
  useWorkspace,
} from "../../workspace/store.ts";
import { confirmTrust } from "../workspace-questions.ts";
import { openIdeHelp } from "./commands.ts";
import { getEditorView, hideNoticeSoon, show, showNotice, useEditorView } from "./editor-view.ts";

type Tone = "plain" | "warning" | "error";

const MEASURED = { question: measureHeight("question"), card: measureHeight("card") };

const UNTRUSTED =
  "Workspace imporan belum dipercaya. Mengedit boleh. Menjalankan kode (Jalankan, kwg, Pratinjau .indo) ditahan.";
const FIRST_STEPS =
  "Berkas contoh sudah terbuka. Ketuk Jalankan untuk keluarannya, Pratinjau untuk halamannya. Buat/impor proyek dari tab Proyek.";

/**
 * Lies over the open files' tabs, so that nothing moves and no question is hidden. A tap there reaches what lies below,
 * see `hideNotice`. Where the keyboard leaves no room for any bar it is only spoken.
 */
export function Notice() {
  const { styles } = useIdeStyles(createStyles);
  const notice = useEditorView((view) => view.notice);
  useFocusEffect("/", () => {
    hideNoticeSoon();
  });
  useEffect(() => subscribeAppState(hideNoticeSoon), []);
  const slowWork = useWorkspace((state) => state.slowWork);
  const text = slowWork ?? notice;
  if (text === null) return null;
  return (
    <div style={styles.noticePlace}>
      <p key={text} ref={coverWhole} style={styles.notice}>
        {text}
      </p>
    </div>
  );
}

/** For a tap on the bars that it covers. */
export function hideNotice(): void {
  if (getEditorView().notice !== null) show({ notice: null });
  if (getState().slowWork !== null) hideSlowWork();
}

/** Where the bar above the tabs would be seen in part, the notice takes its place, too. */
function coverWhole(notice: HTMLElement | null): void {
  const above = (notice?.parentElement?.clientHeight ?? 0) - (notice?.offsetHeight ?? 0);
  if (notice && above < BARS.compact.top) notice.style.minHeight = "100%";
}

/** What can wait until there is room for it. */
export function Cards({ isShown }: { isShown: boolean }) {
  const trusted = useWorkspace((state) => state.trusted);
  const hasPanel = useEditorView(({ panel }) => panel !== null);
  const isNewUser = useShowOnboarding();
  const isFirstUse = isNewUser && !hasPanel;
  // Once, however often the card makes room for something else.
  useAnnouncement(trusted ? (isNewUser ? FIRST_STEPS : null) : UNTRUSTED);
  useOpenPart("card", trusted && !isFirstUse ? null : trusted);
  if (!isShown) return null;
  return trusted ? <FirstUseCard /> : <TrustBanner />;
}

function TrustBanner() {
  return (
    <Banner part="card" tone="warning" text={UNTRUSTED}>
      <BannerButton label="Percayai workspace ini" onPress={() => void confirmTrust()}>
        Percayai workspace
      </BannerButton>
    </Banner>
  );
}

function FirstUseCard() {
  return (
    <Banner part="card" tone="plain" title="Mulai di Kawung IDE" text={FIRST_STEPS}>
      <BannerButton label="Buka Bantuan IDE, Mulai cepat" onPress={openIdeHelp}>
        Buka Bantuan IDE
      </BannerButton>
      <BannerButton
        label="Tutup pengenalan pertama kali"
        onPress={() => changeSetting(SETTINGS.onboardingSeen, true)}
      >
        Mengerti
      </BannerButton>
    </Banner>
  );
}

/** One file at a time, that of the editor first, so that the question is in view whole. */
export function ConflictQuestion() {
  const { conflicts, activePath } = useWorkspace((state) => ({
    conflicts: state.externalConflicts,
    activePath: state.activePath,
  }));
  const path =
    activePath !== null && conflicts.has(activePath) ? activePath : [...conflicts.keys()][0];
  useOpenPart("question", path ?? null);
  return path === undefined ? null : <ConflictBanner key={path} path={path} />;
}

function ConflictBanner({ path }: { path: string }) {
  const isDeleted = useWorkspace((state) => state.externalConflicts.get(path)?.isDeleted === true);
  const [isChoosing, setIsChoosing] = useState(false);
  const words = isDeleted ? deletedWords(path) : changedWords(path);
  useAnnouncement(words.question);
  const choose = async (choice: "disk" | "editor") => {
    const result = await resolveExternalConflict(path, choice);
    showNotice(result.ok ? words[choice].done : result.message);
  };
  const keepMine = async () => {
    const place = await otherPlaceFor(path);
    if (place === null) return choose("editor");
    const isWanted = await confirmAppDialog({
      title: `Nama ${path} sudah dipakai`,
      message: `Simpan versi editor sebagai ${place}?`,
      confirmText: "Simpan",
    });
    if (!isWanted) return;
    const result = await saveEditorVersionAs(path, place);
    showNotice(result.ok ? `Versi editor disimpan sebagai ${place}.` : result.message);
  };
  // Until the device has answered, another tap would find no question any more. Then the next key belongs to the text:
  // another file's question may stand where this one stood.
  const answer = (work: () => Promise<void>) => async () => {
    const isTyping = hasOwnKeys() || isKeyboardShown();
    setIsChoosing(true);
    await work().finally(() => setIsChoosing(false));
    const { activePath } = getState();
    if (isTyping && activePath !== null && !mayBeEditing(document.activeElement)) {
      show({ reveal: createRevealTarget(activePath) });
    }
  };
  return (
    <Banner part="question" tone="error" text={words.question}>
      <BannerButton
        label={words.disk.label}
        disabled={isChoosing}
        onPress={answer(() => choose("disk"))}
      >
        {words.disk.button}
      </BannerButton>
      <BannerButton label={words.editor.label} disabled={isChoosing} onPress={answer(keepMine)}>
        {words.editor.button}
      </BannerButton>
    </Banner>
  );
}

interface Choice {
  button: string;
  label: string;
  /** When it has been carried out. */
  done: string;
}

type ConflictWords = Record<"disk" | "editor", Choice> & { question: string };

function changedWords(path: string): ConflictWords {
  const choice = (one: string, other: string) => ({
    button: `Pakai versi ${one}`,
    label: `Pakai versi ${one} untuk ${path}`,
    done: `Versi ${one} dipakai untuk ${path}. Versi ${other} masuk Riwayat lokal bila muat.`,
  });
  return {
    question: `Konflik: ${path} berubah di disk dan di editor. Belum ada yang ditimpa. Pilih versi yang dipertahankan: yang lain masuk Riwayat lokal bila muat.`,
    disk: choice("disk", "editor"),
    editor: choice("editor", "disk"),
  };
}

function deletedWords(path: string): ConflictWords {
  return {
    question: `${path} dihapus di luar editor, misalnya di Terminal. Tulisan Anda masih ada di sini.`,
    disk: {
      button: "Tutup berkas",
      label: `Tutup ${path} tanpa menyimpannya lagi`,
      done: `${path} ditutup. Tulisan Anda masuk Riwayat lokal bila muat: buat lagi berkasnya untuk melihatnya.`,
    },
    editor: {
      button: "Simpan lagi",
      label: `Simpan lagi ${path}`,
      done: `${path} disimpan lagi.`,
    },
  };
}

interface BannerProps {
  part: keyof typeof MEASURED;
  tone: Tone;
  title?: string;
  text: string;
  children: ReactNode;
}

function Banner({ part, tone, title, text, children }: BannerProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <section ref={MEASURED[part]} className="unasked" style={{ ...styles.banner, ...styles[tone] }}>
      <div style={styles.words}>
        {title ? <h2 style={styles.title}>{title}</h2> : null}
        <p style={styles.text}>{text}</p>
      </div>
      <div style={styles.buttons}>{children}</div>
    </section>
  );
}

interface BannerButtonProps {
  label: string;
  disabled?: boolean;
  onPress: () => void;
  children: string;
}

function BannerButton({ label, disabled, onPress, children }: BannerButtonProps) {
  return (
    <Button
      kind="outline"
      inBar
      once
      label={label}
      disabled={disabled}
      onPress={onPress}
      style={{ padding: "6px 8px" }}
    >
      {children}
    </Button>
  );
}

const createStyles = styleFactory((colors) => ({
  // The bars at the top. Even the longest notice begins within the screen.
  noticePlace: {
    position: "absolute",
    zIndex: 2,
    inset: 0,
    display: "flex",
    flexDirection: "column",
    pointerEvents: "none",
  },
  notice: {
    display: "grid",
    alignContent: "center",
    flex: "none",
    boxSizing: "border-box",
    minHeight: BARS.normal.tabs,
    marginTop: "auto",
    padding: "4px 12px",
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.panelRaised,
    color: colors.amber,
    fontSize: 12,
    lineHeight: "17px",
    overflowWrap: "anywhere",
  },
  // Where the window is wide the buttons stand beside the text: it is then mostly low, too.
  banner: {
    display: "flex",
    flexWrap: "wrap",
    alignItems: "center",
    flex: "none",
    gap: "8px 12px",
    padding: "10px 12px",
    borderBottom: `1px solid ${colors.line}`,
  },
  plain: { backgroundColor: colors.panel, color: colors.text },
  warning: { backgroundColor: colors.warningBg, color: colors.amber },
  error: {
    background: `linear-gradient(${colors.coralSoft}, ${colors.coralSoft}), ${colors.panel}`,
    color: colors.coral,
  },
  words: { display: "grid", flex: "1 1 220px", gap: 6 },
  title: { fontSize: 14, fontWeight: 800, color: colors.text },
  text: { fontSize: 12, lineHeight: "17px", overflowWrap: "anywhere" },
  buttons: { display: "flex", flexWrap: "wrap", gap: 8 },
}));
