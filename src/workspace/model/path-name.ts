/** The parts of a workspace path, which separates its folders by "/". */

export function baseName(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** "" for a path at the top level. */
export function parentPath(path: string): string {
  return path.slice(0, Math.max(0, path.lastIndexOf("/")));
}

/** The folders above a path, the outermost first. */
export function* foldersAbove(path: string): Generator<string> {
  for (let end = path.indexOf("/"); end >= 0; end = path.indexOf("/", end + 1)) {
    yield path.slice(0, end);
  }
}

/** A path as somebody has typed it. */
export function trimSlashes(input: string): string {
  return input.trim().replace(/^\/+|\/+$/g, "");
}
