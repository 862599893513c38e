import { isHeavyDir } from "./heavy-dirs.ts";

/** Characters. */
export const MAX_PROJECT_NAME = 48;
/** Device names of other systems, to which a project may be copied. */
const DEVICE_NAME = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])$/i;

/**
 * The name may name a project: a folder that every system takes, that the editor lists, and that
 * needs no quotes on a command line.
 */
export function validProjectName(name: string): boolean {
  return (
    name.length <= MAX_PROJECT_NAME &&
    /^[A-Za-z0-9][A-Za-z0-9._-]*$/.test(name) &&
    !name.endsWith(".") &&
    !DEVICE_NAME.test(name) &&
    !isHeavyDir(name)
  );
}

/** The nearest plain name: "Kafé Ibu" becomes "Kafe-Ibu". Null when nothing is left that may name a project. */
export function toProjectName(text: string): string | null {
  const name = toPlainName(text);
  return validProjectName(name) ? name : null;
}

/** Without accents, spaces and all else that a system or a command line might trip over. "" when nothing is left. */
export function toPlainName(text: string): string {
  return text
    .normalize("NFKD")
    .replace(/\p{M}/gu, "")
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^[.-]+/, "")
    .slice(0, MAX_PROJECT_NAME)
    .replace(/[.-]+$/, "");
}
