/** Which page of the project answers a request from inside the preview, or why none does. */

import { saranNamaBerkas, saranRute } from "../../engine/rute/saran.ts";
import { listRoutes, matchRoute, type RekamanPermintaan } from "../../host/engine-facade.ts";
import { reasonOf } from "../../platform/failure.ts";
import { findRouteProjectRoot } from "../../workspace/model/project-root.ts";
import { PREVIEW_ORIGIN, resolveRouteTarget } from "./navigation.ts";
import { type PageRequest, type Refusal, requestOfLink } from "./page-request.ts";

/** One visit to a page of the project. A form that is sent twice makes two visits. */
export interface Route {
  readonly metode: "GET" | "POST";
  /** The path with its query. */
  readonly url: string;
  /** The page's file in the workspace. */
  readonly target: string;
  readonly permintaan: RekamanPermintaan;
}

/** The project as routes see it. */
export interface RoutedProject {
  files: readonly string[];
  trusted: boolean;
  getText: (path: string) => string;
}

const MAX_REASON_CHARS = 200;

/** `from` is the previewed file, whose project's routes count. */
export function findRoute(
  { metode, jalur, url, query, queryDaftar, badan, subjek }: PageRequest,
  from: string,
  { files, trusted, getText }: RoutedProject,
): Route | Refusal {
  const root = findRouteProjectRoot(files, from);
  if (root === null) {
    return refuse(
      `${subjek} ${jalur} tidak dibuka: tidak ada rute.kwg di folder berkas ini atau leluhurnya.`,
    );
  }
  const routeFile = `${root}rute.kwg`;
  let match: ReturnType<typeof matchRoute>;
  try {
    match = matchRoute(getText(routeFile), jalur, metode);
  } catch (error) {
    const reason = shorten(reasonOf(error));
    return refuse(`${subjek} ${jalur} tidak dibuka: ${routeFile} tidak sah — ${reason}`);
  }
  if (match === null) {
    const fileHint = saranNamaBerkas(jalur, readRoutes(getText(routeFile)));
    return refuse(fileHint ?? saranRute(metode, jalur, root.slice(0, -1)));
  }
  if ("metodeTak" in match) {
    const allowed = match.metodeTak.filter((name) => name !== "OPTIONS").join("/") || "metode lain";
    return refuse(
      `Rute ${jalur} hanya terdaftar untuk ${allowed}; ${
        metode === "POST"
          ? "formulir POST perlu rute.kirim di rute.kwg, jadi tidak dikirim."
          : "tautan GET tidak membuka rute.kirim — kirim lewat formulir POST."
      }`,
    );
  }
  const target = resolveRouteTarget(root, match.target);
  if (target === null || !files.includes(target)) {
    return refuse(
      `Rute ${match.pola} menunjuk ${match.target} yang tidak ditemukan di workspace, jadi tidak dibuka.`,
    );
  }
  if (!trusted) {
    return refuse(
      `${subjek} ${jalur} tidak dibuka: workspace hasil impor belum dipercaya, jadi halaman .indo tidak dirender.`,
    );
  }
  const { params } = match;
  const permintaan = { metode, jalur, url, params, query, queryDaftar, badan };
  return { metode, url, target, permintaan };
}

/** A visit to a page at its own address: the first without parameters. Null when it has none. */
export function ownRoute(page: string, project: RoutedProject): Route | null {
  return firstVisit(page, project, (target) => target === page);
}

/** A visit to the first page that imports the library. Null when none does. */
export function routeOfUser(library: string, project: RoutedProject): Route | null {
  return firstVisit(library, project, (target, root) =>
    project.getText(target).includes(`dari "${library.slice(root.length)}"`),
  );
}

/** A visit to the address in the project of the file `from`; null when no page answers. */
export function routeAt(address: string, from: string, project: RoutedProject): Route | null {
  const request = requestOfLink(PREVIEW_ORIGIN + address);
  if (request === null || "refusal" in request) return null;
  const route = findRoute(request, from, project);
  return "refusal" in route ? null : route;
}

/** To a page of the project of the file `from` that opens without parameters. */
function firstVisit(
  from: string,
  project: RoutedProject,
  isWanted: (page: string, root: string) => boolean,
): Route | null {
  const root = findRouteProjectRoot(project.files, from);
  if (root === null) return null;
  const found = readRoutes(project.getText(`${root}rute.kwg`)).find(({ metode, path, target }) => {
    const page = resolveRouteTarget(root, target);
    return metode === "GET" && !path.includes("/:") && page !== null && isWanted(page, root);
  });
  return found ? routeAt(found.path, from, project) : null;
}

/** None from a file that is being written. */
function readRoutes(text: string): ReturnType<typeof listRoutes> {
  try {
    return listRoutes(text);
  } catch {
    return [];
  }
}

function refuse(refusal: string): Refusal {
  return { refusal };
}

function shorten(reason: string): string {
  return reason.length > MAX_REASON_CHARS ? `${reason.slice(0, MAX_REASON_CHARS - 1)}…` : reason;
}
