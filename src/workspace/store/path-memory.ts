/**
 * Whatever the store remembers of a file goes with it when it moves, and away when its user deletes it.
 * Each module registers here what it keeps by path, right where it keeps it.
 */

/** Gives each path its new one; the path itself where nothing changed. */
export type PathMap = (path: string) => string;
export type PathTest = (path: string) => boolean;

interface PathMemory {
  forget: (isGone: PathTest) => void;
  move: (newPath: PathMap) => void;
  /** Kept under its project's name, for when that is opened again. */
  outlivesProject?: true;
}

const memories: PathMemory[] = [];

export function rememberByPath(memory: PathMemory): void {
  memories.push(memory);
}

/** A table by path that follows its files. */
export function pathTable<Value>(): Map<string, Value> {
  const table = new Map<string, Value>();
  rememberByPath({
    forget(isGone) {
      for (const path of [...table.keys()]) if (isGone(path)) table.delete(path);
    },
    move(newPath) {
      const moved = moveKeys(table, newPath);
      table.clear();
      for (const [path, value] of moved) table.set(path, value);
    },
  });
  return table;
}

export function forgetPaths(isGone: PathTest): void {
  for (const { forget } of memories) forget(isGone);
}

/** For a project that takes another's place. */
export function forgetAllPaths(): void {
  for (const { forget, outlivesProject } of memories) if (!outlivesProject) forget(() => true);
}

export function movePaths(newPath: PathMap): void {
  for (const { move } of memories) move(newPath);
}

export function moveKeys<Value>(
  table: ReadonlyMap<string, Value>,
  newPath: PathMap,
): Map<string, Value> {
  return new Map([...table].map(([path, value]) => [newPath(path), value]));
}

/** The same table when there is nothing to leave out. */
export function keysWithout<Value>(
  table: ReadonlyMap<string, Value>,
  isGone: PathTest,
): ReadonlyMap<string, Value> {
  const kept = new Map([...table].filter(([path]) => !isGone(path)));
  return kept.size < table.size ? kept : table;
}
