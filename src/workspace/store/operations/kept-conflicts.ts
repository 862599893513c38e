/**
 * Keeps the user's versions of files in conflict for the next load of the page, however long they are: until he
 * has chosen, they are in no file.
 */
import { parseObject } from "../../../platform/json.ts";
import { readKeptRecord, setDamagedAside } from "../../../platform/kept-record.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { tryTo } from "../../disk/disk-layout.ts";
import { fileExists, fileText, readAhead } from "../project/project.ts";
import { type ExternalConflict, getState } from "../state.ts";
import { noteConflict } from "../texts/conflicts.ts";

/** By path. */
type Versions = ReadonlyMap<string, Pick<ExternalConflict, "editorText">>;

export interface KeptConflicts {
  readonly workspaceName: string;
  readonly versions: Versions;
}

const KEY = "kawung-ide.conflicts.v1";
const TITLE = "Tulisan Anda di berkas yang konflik";

/** What the record tells; null when nobody can say. */
let told: Versions | null = new Map();

/** Null without any. */
export async function loadConflicts(): Promise<KeptConflicts | null> {
  try {
    return await readKeptRecord(KEY, TITLE, parse);
  } catch {
    // The next conflict must not take its place.
    await setDamagedAside(KEY, TITLE).catch(() => {});
    return null;
  }
}

/** Each question stands again as it did, unless the file has the user's version by now. */
export async function restoreConflicts(
  kept: KeptConflicts | null,
  workspaceName: string,
): Promise<void> {
  told = kept?.versions ?? new Map();
  if (kept?.workspaceName !== workspaceName) return;
  const { versions } = kept;
  await readAhead([...versions.keys()]);
  for (const [path, { editorText }] of versions) {
    if (!fileExists(path) || fileText(path) !== editorText) noteConflict(path, editorText);
  }
}

/** At once, and nothing when the record tells it already. */
export function storeConflicts(): void {
  const { externalConflicts } = getState();
  if (told === externalConflicts) return;
  const isNews = told === null || !haveSameVersions(told, externalConflicts);
  told = externalConflicts;
  if (!isNews) return;
  const stored = told.size > 0 ? keyValue.set(KEY, serialize()) : keyValue.remove(KEY);
  stored.catch(() => {
    told = null;
  });
}

export function clearConflicts(): void {
  told = new Map();
  keyValue.remove(KEY).catch(() => {});
}

/** For a page that ends at once: the one that takes its place reads the record next. */
export function storeLastConflicts(): void {
  if (getState().externalConflicts.size > 0) tryTo(() => keyValue.setSync(KEY, serialize()));
}

function haveSameVersions(one: Versions, other: Versions): boolean {
  return (
    one.size === other.size &&
    [...one].every(([path, { editorText }]) => other.get(path)?.editorText === editorText)
  );
}

function serialize(): string {
  const { workspaceName, externalConflicts } = getState();
  const versions = Array.from(externalConflicts, ([path, { editorText }]) => [path, editorText]);
  return JSON.stringify({ workspaceName, versions });
}

function parse(text: string): KeptConflicts | null {
  const { workspaceName, versions } = parseObject(text) ?? {};
  if (typeof workspaceName !== "string" || !Array.isArray(versions)) return null;
  return {
    workspaceName,
    versions: new Map(versions.map(([path, text]) => [String(path), { editorText: String(text) }])),
  };
}
