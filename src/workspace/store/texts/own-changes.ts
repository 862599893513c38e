/**
 * The file system in memory tells of every change inside the changing call. The store's own changes are
 * no news to it: it brings its records in line by itself.
 */

let depth = 0;

export function asOwnChange<Result>(work: () => Result): Result {
  depth++;
  try {
    return work();
  } finally {
    depth--;
  }
}

export function isOwnChange(): boolean {
  return depth > 0;
}
