/** The code editor on the active file of a real workspace, which tests reach through `window.stage`. */
import "../../../src/ui/base.css";
import { createRoot } from "react-dom/client";
import { CodeEditor } from "../../../src/editor/CodeEditor.tsx";
import {
  createRevealTarget,
  type RevealPlace,
  type RevealTarget,
} from "../../../src/editor/reveal-target.ts";
import { createStore, useStore } from "../../../src/platform/store.ts";
import { useAppFonts } from "../../../src/ui/layout/fonts.ts";
import { useIdeTheme } from "../../../src/ui/theme/theme.ts";
import { languageOf } from "../../../src/workspace/model/language-packs.ts";
import type { Diagnostic } from "../../../src/workspace/model/problems.ts";
import * as workspace from "../../../src/workspace/store.ts";
import { leaveScreens } from "../begin-anew.ts";

interface View {
  reveal: RevealTarget | null;
  /** What the soft keyboard takes of the window, in CSS pixels. */
  keyboard: number;
}

const NO_DIAGNOSTICS: readonly Diagnostic[] = [];
const START: View = { reveal: null, keyboard: 0 };
const view = createStore(START);

const stage = {
  workspace,
  set: (fields: Partial<View>) => view.set({ ...view.get(), ...fields }),
  reveal: (path: string, place: RevealPlace) =>
    stage.set({ reveal: createRevealTarget(path, place) }),
  /** Opens the only file of a new workspace. */
  async beginAnew(path: string, text: string) {
    await leaveScreens();
    view.set(START);
    await workspace.replaceWorkspace({ [path]: text }, "toko");
  },
};
declare global {
  interface Window {
    editorStage: typeof stage;
  }
}
window.editorStage = stage;

function Stage() {
  const { activePath: path, ...state } = workspace.useWorkspace();
  const { reveal, keyboard } = useStore(view);
  const { colors } = useIdeTheme();
  const hasFonts = useAppFonts();
  document.documentElement.style.setProperty("--selection", colors.selection);
  if (!hasFonts || !state.ready || path === null) return null;
  return (
    <div
      style={{
        position: "fixed",
        inset: `0 0 ${keyboard}px`,
        display: "flex",
        flexDirection: "column",
        color: colors.text,
      }}
    >
      <CodeEditor
        path={path}
        language={languageOf(path)}
        readText={() => workspace.getText(path)}
        textVersion={state.textVersion}
        fontSize={14}
        diagnostics={state.diagnostics.get(path) ?? NO_DIAGNOSTICS}
        reveal={reveal?.path === path ? reveal : null}
        onChange={(text) => workspace.setContent(path, text)}
        onNavigate={async (target, line, column, endColumn) => {
          await workspace.openFile(target);
          stage.reveal(target, { line, column, endColumn });
        }}
      />
    </div>
  );
}

const container = document.getElementById("app");
if (container) createRoot(container).render(<Stage />);
void workspace.initWorkspace();
