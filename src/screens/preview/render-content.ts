/** What the preview shows for a file: a web page, a list of texts, or why there is nothing to see. */
import {
  explainMessage,
  type KueriBasisData,
  loadEngine,
  type RekamanPermintaan,
  renderPage,
} from "../../host/engine-facade.ts";
import { languageOf } from "../../workspace/model/language-packs.ts";
import { absPath, getState, getText } from "../../workspace/store.ts";
import { handlerLines } from "./handler-lines.ts";
import { findRouteProjectRoot } from "./navigation.ts";
import { injectClientScript } from "./preview-document.ts";
import { responsBodyHtml, responsNote } from "./response.ts";
import { buildPreviewModel, type TextPreview } from "./text-preview.ts";

export type PreviewContent =
  | WebContent
  | ({ kind: "text" } & TextPreview)
  | { kind: "error"; message: string; place: SourcePlace | null };

export interface WebContent {
  kind: "web";
  html: string;
  /** Of a page that the engine has rendered. */
  compileMs?: number;
  /** What to know about the page's response. */
  note: string | null;
  /** The local address to which the response sends the browser. */
  redirect?: string;
  /** The response wanted to set cookies, which the preview doesn't keep. */
  hasCookies: boolean;
}

export interface SourcePlace {
  /** In the workspace. */
  path: string;
  line: number;
  column?: number;
}

/** How a page's program runs. */
export interface ProgramRun {
  request?: RekamanPermintaan;
  query: KueriBasisData;
  signal?: AbortSignal;
}

const WEB_LANGUAGES = new Set(["HTML", "CSS", "JavaScript"]);

/** Never rejects. */
export async function renderContent(path: string, run: ProgramRun): Promise<PreviewContent> {
  const isPage = /\.indo$/i.test(path);
  if (isPage && !getState().trusted) {
    const message =
      "Workspace imporan belum dipercaya. Halaman .indo tidak dirender. Percayai workspace dari banner editor atau Setelan.";
    return { kind: "error", message, place: null };
  }
  try {
    // Also for a plain file: the engine finds where its links lead.
    await loadEngine();
    return isPage ? await runPage(path, run) : showFile(path);
  } catch (error) {
    return { kind: "error", message: messageOf(error), place: placeOf(error, path) };
  }
}

async function runPage(path: string, { request, query, signal }: ProgramRun): Promise<WebContent> {
  const start = performance.now();
  const { respons, nilai, klien } = await renderPage(absPath(path), request, query, signal);
  const html = responsBodyHtml(respons, nilai);
  return {
    kind: "web",
    compileMs: performance.now() - start,
    html: injectClientScript(html, klien, handlerLines(html, getText(path))),
    note: responsNote(respons),
    redirect: respons?.lokasi,
    hasCookies: (respons?.kuki.length ?? 0) > 0,
  };
}

/** Only what a program raised can be in the browser's words. */
function messageOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { message, pesanAsli }: Error & { pesanAsli?: unknown } = error;
  return typeof pesanAsli === "string" ? explainMessage(message, pesanAsli) : message;
}

function showFile(path: string): PreviewContent {
  const text = getText(path);
  const language = languageOf(path);
  if (WEB_LANGUAGES.has(language)) {
    return { kind: "web", html: text, note: null, hasCookies: false };
  }
  const name = path.slice(path.lastIndexOf("/") + 1);
  return { kind: "text", ...buildPreviewModel({ name, language }, text) };
}

/**
 * The engine names files from the project's root, and none when it means the page itself. Of a library
 * that doesn't compile only the cause knows the place.
 */
function placeOf(error: unknown, page: string): SourcePlace | null {
  if (!(error instanceof Error)) return null;
  const located: Error & { baris?: unknown; kolom?: unknown; berkas?: unknown } = error;
  const { baris: line, kolom, berkas } = located;
  if (typeof line !== "number") return placeOf(error.cause, page);
  const { files } = getState();
  const root = findRouteProjectRoot(files, page) ?? "";
  const path = berkas ? `${root}${berkas}` : page;
  if (!files.includes(path)) return null;
  return { path, line, column: typeof kolom === "number" ? kolom : undefined };
}
