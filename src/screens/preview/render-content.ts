/** What the preview shows for a file: a web page, a list of texts, or why there is nothing to see. */
import { BERKAS_RUTE } from "../../engine/rute/akar-proyek.ts";
import {
  explainMessage,
  type KueriBasisData,
  loadEngine,
  renderPage,
} from "../../host/engine-facade.ts";
import { languageOf } from "../../workspace/model/language-packs.ts";
import { baseName } from "../../workspace/model/path-name.ts";
import { findRouteProjectRoot } from "../../workspace/model/project-root.ts";
import { absPath, getState, getText } from "../../workspace/store.ts";
import { handlerLines } from "./handler-lines.ts";
import { injectClientScript } from "./preview-document.ts";
import { responsBodyHtml, responsNote } from "./response.ts";
import { ownRoute, type Route, type RoutedProject, routeAt, routeOfUser } from "./routes.ts";
import { buildPreviewModel, type TextPreview } from "./text-preview.ts";

export type PreviewContent =
  | WebContent
  | ({ kind: "text" } & TextPreview)
  | { kind: "error"; message: string; place: SourcePlace | null };

export interface WebContent {
  kind: "web";
  html: string;
  /** The file that the page was made of, from which its references lead. */
  path: string;
  /** The path with its query under which the page's project shows it; null when no route leads to it. */
  url: string | null;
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
  /** Null for a file of the editor, which is visited at its own address. */
  route: Route | null;
  query: KueriBasisData;
  signal?: AbortSignal;
}

const WEB_LANGUAGES = new Set(["HTML", "CSS", "JavaScript"]);

/** Never rejects. */
export async function renderContent(file: string, run: ProgramRun): Promise<PreviewContent> {
  const { files, trusted } = getState();
  let path = file;
  try {
    // Also for a plain file: the engine finds where its links lead.
    await loadEngine();
    const route = run.route ?? routeToSee(file, { files, trusted, getText });
    path = route?.target ?? file;
    if (!/\.indo$/i.test(path)) return showFile(path);
    if (!trusted) {
      const message =
        "Workspace imporan belum dipercaya. Halaman .indo tidak dirender. Percayai workspace dari banner editor atau Setelan.";
      return { kind: "error", message, place: null };
    }
    return await runPage(path, { ...run, route });
  } catch (error) {
    return { kind: "error", message: messageOf(error), place: placeOf(error, path) };
  }
}

/**
 * The page on which the editor's file is seen. Whoever changes a price in a library wants to see it, so a
 * library stands for a page that uses it, and a route file for the home page.
 */
function routeToSee(file: string, project: RoutedProject): Route | null {
  if (baseName(file) === BERKAS_RUTE) return routeAt("/", file, project);
  if (!/\.indo$/i.test(file)) return null;
  return ownRoute(file, project) ?? routeOfUser(file, project);
}

async function runPage(path: string, { route, query, signal }: ProgramRun): Promise<WebContent> {
  const start = performance.now();
  const { respons, nilai, klien } = await renderPage(
    absPath(path),
    route?.permintaan,
    query,
    signal,
  );
  const html = responsBodyHtml(respons, nilai);
  return {
    kind: "web",
    path,
    url: route?.url ?? null,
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
    return { kind: "web", path, url: null, html: text, note: null, hasCookies: false };
  }
  return { kind: "text", ...buildPreviewModel({ name: baseName(path), language }, text) };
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
