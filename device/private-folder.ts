/**
 * The folder that pages may reach, and the only way from a path in a request to a path on disk.
 *
 * Invariant: what `entry` and `content` return lies inside the folder once every symbolic link on
 * the way has been followed.
 */
import { existsSync, lstatSync, mkdirSync, realpathSync, statSync } from "node:fs";
import { basename, join } from "node:path";
import { RequestError, systemCode } from "./request-error.ts";

export class PrivateFolder {
  /** Absolute and free of links. */
  readonly path: string;

  constructor(path: string) {
    mkdirSync(path, { recursive: true, mode: 0o700 });
    this.path = realpathSync(path);
  }

  /** For making, replacing, moving or removing an entry: a link in the last place is not followed. */
  entry(path: string): string {
    const names = this.namesOf(path);
    const last = names.pop();
    if (last === undefined) throw outside(path);
    return join(this.realFolder(names, path), last);
  }

  /** For reading: follows links to the end. Throws with the code "ENOENT" when nothing is there. */
  content(path: string): string {
    const place = join(this.path, ...this.namesOf(path));
    let real: string;
    try {
      real = realpathSync(place);
    } catch (error) {
      this.checkPresence();
      throw error;
    }
    if (!this.holds(real)) throw outside(path);
    return real;
  }

  /** Like `content`, for what is in a file. Opening a pipe would wait for whoever writes into it. */
  file(path: string): string {
    const real = this.content(path);
    if (statSync(real).isFile()) return real;
    throw new RequestError("NOT_A_FILE", `${basename(path)}: bukan berkas biasa.`);
  }

  holds(realPath: string): boolean {
    return realPath === this.path || realPath.startsWith(`${this.path}/`);
  }

  /** Without the folder itself, "not found" would say that the user's projects don't exist. */
  private checkPresence(): void {
    if (existsSync(this.path)) return;
    throw new RequestError("GONE", `Folder data Kawung IDE tidak ada lagi: ${this.path}`);
  }

  private namesOf(path: string): string[] {
    if (path === this.path) return [];
    if (!path.startsWith(`${this.path}/`) || path.includes("\0")) throw outside(path);
    const names = path.slice(this.path.length + 1).split("/");
    if (names.some((name) => name === "" || name === "." || name === "..")) throw outside(path);
    return names;
  }

  /** The folder's real place; names at the end that don't exist yet are kept as they are. */
  private realFolder(names: string[], path: string): string {
    this.checkPresence();
    for (let known = names.length; known >= 0; known--) {
      const candidate = join(this.path, ...names.slice(0, known));
      let real: string;
      try {
        real = realpathSync(candidate);
      } catch (error) {
        if (systemCode(error) !== "ENOENT") throw error;
        // A link without a target: whoever creates something through it would create it outside.
        if (lstatSync(candidate, { throwIfNoEntry: false })) throw outside(path);
        continue;
      }
      if (!this.holds(real)) throw outside(path);
      return join(real, ...names.slice(known));
    }
    throw outside(path);
  }
}

function outside(path: string): RequestError {
  return new RequestError("OUTSIDE", `Jalur berada di luar folder aplikasi: ${path}`);
}
