/**
 * Every screen of the app. A new screen takes the place of its line here; its module offers the
 * component as default export and loads when the screen is first shown.
 */
import * as EditorScreen from "../screens/editor/EditorScreen.tsx";
import * as RootLayout from "./RootLayout.tsx";
import { createRouteTable } from "./router.tsx";
import * as TabLayout from "./TabLayout.tsx";

export const ctx = createRouteTable({
  "(tabs)/_layout": () => TabLayout,
  "(tabs)/console": () => import("../screens/console/ConsoleScreen.tsx"),
  "(tabs)/docs": () => import("../screens/docs/DocsScreen.tsx"),
  "(tabs)/index": () => EditorScreen,
  "(tabs)/projects": () => import("../screens/projects/ProjectsScreen.tsx"),
  "(tabs)/terminal": () => import("../screens/terminal/TerminalScreen.tsx"),
  _layout: () => RootLayout,
  settings: () => import("../screens/settings/SettingsScreen.tsx"),
});
