/** The root of the screens: splash, theme of the window, start of the workspace, dialogs. */
import { useEffect, useLayoutEffect } from "react";
import { hideSplash } from "../platform/splash.ts";
import { setStatusBarContent, setWindowBackground } from "../platform/system-bars.ts";
import { AppDialogHost } from "../ui/dialog/AppDialogHost.tsx";
import { useAppFonts } from "../ui/layout/fonts.ts";
import { useSettingsLoaded } from "../ui/settings.ts";
import { useIdeTheme } from "../ui/theme/theme.ts";
import { BootView } from "./BootView.tsx";
import { Stack } from "./Stack.tsx";
import { startWorkspace, useStartUp } from "./start-up.ts";

/** The splash screen never waits longer for the settings. */
const SPLASH_LIMIT_MS = 2000;

export default function RootLayout() {
  const { name, colors } = useIdeTheme();
  const { ready, initError } = useStartUp();
  const fontsUsable = useAppFonts();
  const settingsLoaded = useSettingsLoaded();

  useEffect(() => {
    if (settingsLoaded) {
      hideSplash();
      return;
    }
    const timer = setTimeout(hideSplash, SPLASH_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [settingsLoaded]);

  useLayoutEffect(() => {
    setStatusBarContent(name === "terang" ? "dark" : "light");
    setWindowBackground(colors.canvas);
    const { style } = document.documentElement;
    style.setProperty("--selection", colors.selection);
    style.setProperty("--focus", colors.blue);
  }, [name, colors]);

  useEffect(startWorkspace, []);

  return (
    <>
      {ready && fontsUsable ? (
        <Stack />
      ) : (
        <BootView error={ready ? null : initError} onRetry={startWorkspace} />
      )}
      <AppDialogHost />
    </>
  );
}
