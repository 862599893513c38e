/** What an opened preview shows: one record, which only its session and the session's parts replace. */
import { createStore, type ReadableStore } from "../../platform/store.ts";
import type { LoadRun } from "./load-analysis.ts";
import type { PreviewPreset } from "./presets.ts";
import type { PreviewContent } from "./render-content.ts";
import type { Route } from "./routes.ts";

export interface PreviewState {
  readonly preset: PreviewPreset;
  readonly view: "tampilan" | "html";
  readonly isFullScreen: boolean;
  readonly editorPath: string;
  /** The previewed file: the editor's own, or that of the route. */
  readonly path: string;
  /** The page that the user went to inside the preview; null for the editor's file. */
  readonly route: Route | null;
  /** The latest finished one. It may still be that of an earlier page. */
  readonly render: Render | null;
  /** The latest render that is a web page. It waits behind an error, to be there again without it. */
  readonly page: Render | null;
  /** The render whose page stopped answering and was taken away. */
  readonly gone: Render | null;
  readonly isBusy: boolean;
  /** What came of the user's last step, if it is worth a word. */
  readonly notice: string | null;
  /** The notice belongs to a page that has not begun to load. */
  readonly isNoticeNew: boolean;
  /** A database kept nothing of what the page shown has written, and the user doesn't know yet. */
  readonly areWritesHeld: boolean;
}

export interface Render {
  readonly path: string;
  readonly route: Route | null;
  readonly content: PreviewContent;
  /** On the clock of `performance.now()`. */
  readonly startedAt: number;
  /** Rises whenever the user wants to see a page. The same visit keeps its page while that stays the same. */
  readonly visit: number;
  /** Measures this render. */
  readonly run: LoadRun | null;
}

export interface PreviewStore extends ReadableStore<PreviewState> {
  update(changes: Partial<PreviewState>): void;
  /** Says something about the page that is there. */
  tell(notice: string): void;
}

export function createPreviewStore(editorPath: string): PreviewStore {
  const store = createStore<PreviewState>({
    preset: "Ponsel",
    view: "tampilan",
    isFullScreen: false,
    editorPath,
    path: editorPath,
    route: null,
    render: null,
    page: null,
    gone: null,
    isBusy: false,
    notice: null,
    isNoticeNew: false,
    areWritesHeld: false,
  });
  const update = (changes: Partial<PreviewState>) => store.set({ ...store.get(), ...changes });
  return {
    get: store.get,
    subscribe: store.subscribe,
    update,
    tell: (notice) => update({ notice, isNoticeNew: false }),
  };
}
