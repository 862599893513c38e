/** Where a previewed page wants to go, and which page of the project answers. */
import { type FieldValues, nilaiDaftar } from "./form-values.ts";

export type PreviewNavigation =
  /** Inside the current page. */
  | { kind: "anchor" }
  /** Outside the workspace; the label names it to the user. */
  | { kind: "blocked"; label: string }
  | {
      kind: "route";
      /** The path as URLs normalise it. */
      jalur: string;
      /** The path with its query. */
      url: string;
      query: FieldValues["nilai"];
      queryDaftar: FieldValues["daftar"];
    };

/** Previewed pages seem to come from here. No real site can have a name that ends in ".invalid". */
export const PREVIEW_ORIGIN = "https://pratinjau.invalid";

const MAX_LABEL_CHARS = 80;

export function parsePreviewNavigation(address: string): PreviewNavigation {
  if (address === "about:blank") return { kind: "anchor" };
  const url = parseUrl(address);
  if (url?.origin !== PREVIEW_ORIGIN) {
    return { kind: "blocked", label: blockedNavigationLabel(address) };
  }
  const { pathname, search, hash, searchParams } = url;
  if (pathname === "/" && search === "" && hash !== "") return { kind: "anchor" };
  const { nilai, daftar } = nilaiDaftar(searchParams);
  return {
    kind: "route",
    jalur: pathname,
    url: pathname + search,
    query: nilai,
    queryDaftar: daftar,
  };
}

/** Never shows user names, passwords, queries or fragments. */
export function blockedNavigationLabel(address: string): string {
  const text = address.replace(/[\x00-\x1f\x7f]/g, "").trim();
  const label = describeUrl(parseUrl(text)) ?? text;
  return label.length > MAX_LABEL_CHARS ? `${label.slice(0, MAX_LABEL_CHARS - 1)}…` : label;
}

/** The page file of a route, or null when it would lie outside the project or is no page. */
export function resolveRouteTarget(projectRoot: string, target: string): string | null {
  if (target.startsWith("/") || target.includes("\\") || !/\.indo$/i.test(target)) return null;
  const segments: string[] = [];
  for (const segment of target.split("/")) {
    if (segment === "" || segment === ".") continue;
    if (segment !== "..") segments.push(segment);
    else if (segments.pop() === undefined) return null;
  }
  return segments.length === 0 ? null : projectRoot + segments.join("/");
}

function parseUrl(address: string): URL | null {
  try {
    return new URL(address);
  } catch {
    return null;
  }
}

function describeUrl(url: URL | null): string | null {
  if (!url) return null;
  const { protocol, host, pathname } = url;
  if (protocol !== "http:" && protocol !== "https:") return `${protocol}//${host}${pathname}`;
  return host + (pathname === "/" ? "" : pathname);
}
