/** The root of the screens: splash, theme of the window, start of the workspace, dialogs. */
import { useEffect, useLayoutEffect } from "react";
import { prepareProgram } from "../host/engine-facade.ts";
import { devicePlace, isPageKnown } from "../platform/device.ts";
import { subscribeDeviceLoss } from "../platform/device-channel.ts";
import { hideSplash } from "../platform/splash.ts";
import { useStore } from "../platform/store.ts";
import { setStatusBarContent, setWindowBackground } from "../platform/system-bars.ts";
import { followActiveFileNews } from "../screens/editor/active-file-news.ts";
import { followProblemNews } from "../screens/editor/problem-news.ts";
import { followShortcuts } from "../screens/editor/shortcuts.ts";
import { guardKeptSessions } from "../screens/terminal/kept-sessions.ts";
import { confirmReset } from "../screens/workspace-questions.ts";
import { AppDialogHost } from "../ui/dialog/AppDialogHost.tsx";
import { noticeAppDialog } from "../ui/dialog/queue.ts";
import { useAppFonts } from "../ui/layout/fonts.ts";
import { useSettingsLoaded } from "../ui/settings.ts";
import { useIdeTheme } from "../ui/theme/theme.ts";
import { initWorkspace, useWorkspace } from "../workspace/store.ts";
import { BootView } from "./BootView.tsx";
import { ElsewhereView } from "./ElsewhereView.tsx";
import { Stack } from "./Stack.tsx";
import { sayWhyNothingLoads } from "./silent-reload.ts";
import { tellWorkspaceNews } from "./workspace-news.ts";

/** The splash screen never waits longer for the settings. */
const SPLASH_LIMIT_MS = 2000;
/** By then the first screen is drawn, and nobody has started a program yet. */
const PROGRAM_DELAY_MS = 1000;

export default function RootLayout() {
  const { name, colors } = useIdeTheme();
  const { ready, initError } = useWorkspace(({ ready, initError }) => ({ ready, initError }));
  const fontsUsable = useAppFonts();
  const settingsLoaded = useSettingsLoaded();
  const place = useStore(devicePlace);

  useEffect(() => {
    if (settingsLoaded) {
      hideSplash();
      return;
    }
    const timer = setTimeout(hideSplash, SPLASH_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [settingsLoaded]);

  useLayoutEffect(() => {
    const { style } = document.documentElement;
    style.setProperty("--text", colors.text);
    style.setProperty("--muted", colors.muted);
    style.setProperty("--selection", colors.selection);
    style.setProperty("--focus", colors.blue);
  }, [colors]);

  // The browser's bars keep their colours until the theme is known, or they would flash.
  useLayoutEffect(() => {
    if (!settingsLoaded) return;
    setStatusBarContent(name === "terang" ? "dark" : "light");
    setWindowBackground(colors.canvas);
  }, [settingsLoaded, name, colors]);

  useEffect(followShortcuts, []);

  useEffect(tellWorkspaceNews, []);

  useEffect(followActiveFileNews, []);
  useEffect(followProblemNews, []);

  useEffect(() => {
    // A device that doesn't answer has no sessions, and the workspace says so.
    guardKeptSessions().catch(() => {});
    void initWorkspace();
  }, []);

  useEffect(() => {
    if (!ready) return;
    // Whoever starts a program hears why it can't run.
    const timer = setTimeout(() => prepareProgram().catch(() => {}), PROGRAM_DELAY_MS);
    return () => clearTimeout(timer);
  }, [ready]);

  // What is on the screen stays there: a text that was not saved yet can still be copied.
  useEffect(() => {
    if (!ready) return;
    return subscribeDeviceLoss(() => {
      noticeAppDialog(
        "Kawung IDE sudah berhenti",
        "Salin teks yang belum tersimpan, jalankan lagi «npm start», lalu buka alamat barunya.",
      );
    });
  }, [ready]);

  useEffect(() => {
    let takeBack = () => {};
    return isPageKnown.subscribe(() => {
      takeBack();
      if (isPageKnown.get()) return;
      takeBack = noticeAppDialog(
        "Data browser terhapus",
        "Kawung IDE tidak lagi mengenali browser ini, dan teks terbaru belum tersimpan. Biarkan halaman ini terbuka, jalankan «npm start» di terminal, lalu buka alamat barunya di tab lain: teks Anda tersimpan dengan sendirinya.",
      );
    });
  }, []);

  useEffect(sayWhyNothingLoads, []);

  return (
    <>
      {place === "elsewhere" ? (
        <ElsewhereView />
      ) : ready && fontsUsable ? (
        <Stack />
      ) : (
        <BootView error={ready ? null : initError} onRetry={initWorkspace} onReset={askReset} />
      )}
      <AppDialogHost />
    </>
  );
}

function askReset(): void {
  void confirmReset(
    "Workspace saat ini terhapus permanen dan diganti proyek contoh. Gunakan hanya bila Coba lagi tetap gagal; tindakan ini tidak bisa diurungkan.",
  );
}
