/**
 * The app's own frame, workspace and panels around a plain text field, so that tests of a panel need
 * nothing of the editor. The address says which panel is open.
 */
import "../../src/ui/base.css";
import * as RootLayout from "../../src/app/RootLayout.tsx";
import { createRouteTable, startRouter } from "../../src/app/router.tsx";
import * as TabLayout from "../../src/app/TabLayout.tsx";
import { GitPane } from "../../src/git/GitPane.tsx";
import { PreviewPane } from "../../src/preview/PreviewPane.tsx";
import { useIdeTheme } from "../../src/ui/theme/theme.ts";
import * as workspace from "../../src/workspace/store.ts";

declare global {
  interface Window {
    workspace: typeof workspace;
  }
}
window.workspace = workspace;

const { getText, openFile, setContent, useWorkspace } = workspace;

function Workbench() {
  const { colors } = useIdeTheme();
  const { activePath, textVersion } = useWorkspace();
  if (activePath === null) return null;
  return (
    <div style={{ display: "flex", flexDirection: "column", height: "100%" }}>
      <textarea
        aria-label="kode"
        data-version={textVersion}
        style={{ flex: 1, color: colors.text, background: colors.editor, fontSize: 13 }}
        value={getText(activePath)}
        onChange={(event) => setContent(activePath, event.target.value)}
      />
      <section
        aria-label="Panel"
        style={{ display: "flex", flexDirection: "column", flex: "none", height: 322 }}
      >
        {location.hash === "#git" ? (
          <GitPane onOpenFile={openFile} />
        ) : (
          <PreviewPane
            path={activePath}
            textVersion={textVersion}
            onJump={(...place) => {
              document.title = place.join(":");
            }}
          />
        )}
      </section>
    </div>
  );
}

const none = () => ({ default: () => null });
const container = document.getElementById("app");
if (container) {
  const table = createRouteTable({
    _layout: () => RootLayout,
    "(tabs)/_layout": () => TabLayout,
    "(tabs)/index": () => ({ default: Workbench }),
    "(tabs)/projects": none,
    "(tabs)/console": none,
    "(tabs)/terminal": () => import("../../src/terminal/TerminalScreen.tsx"),
    "(tabs)/docs": none,
    settings: none,
  });
  startRouter(table, container);
}
