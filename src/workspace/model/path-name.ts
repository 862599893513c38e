/** The two halves of a workspace path, which separates its folders by "/". */

export function baseName(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** "" for a path at the top level. */
export function parentPath(path: string): string {
  return path.slice(0, Math.max(0, path.lastIndexOf("/")));
}
