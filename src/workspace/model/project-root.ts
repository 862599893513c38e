/** Which of the workspace's projects a file belongs to. */
import { BERKAS_RUTE, cariAkarProyek } from "../../engine/rute/akar-proyek.ts";

/**
 * The nearest folder with a route file, from the file's folder upwards: "" for the
 * workspace's root, else with a "/" at its end. Null when no folder has one.
 */
export function findRouteProjectRoot(files: readonly string[], path: string): string | null {
  const routeFiles = new Set(files.filter((file) => file.endsWith(BERKAS_RUTE)));
  const root = cariAkarProyek(`/${path}/..`, (file) => routeFiles.has(file.slice(1)));
  if (root === null) return null;
  return root === "/" ? "" : `${root.slice(1)}/`;
}
