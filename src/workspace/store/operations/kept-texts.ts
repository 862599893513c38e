/**
 * Keeps for the next load of the page, however long they are, the texts that the user has written and no file has: his
 * versions of files in conflict until he has chosen, and what a full device has refused until there is room.
 */
import { TEXTS_RECORD } from "../../../platform/device-protocol.ts";
import { parseObject } from "../../../platform/json.ts";
import { readKeptRecord, setDamagedAside } from "../../../platform/kept-record.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { tryTo } from "../../disk/disk-layout.ts";
import { absPath, currentProject, fileExists, fileText, readAhead } from "../project/project.ts";
import { getState } from "../state.ts";
import { noteConflict } from "../texts/conflicts.ts";
import { noteText } from "../texts/known-texts.ts";
import { showText } from "../texts/texts.ts";
import { refusedPaths, unsavedText } from "../texts/unsaved-texts.ts";

interface KeptText {
  readonly text: string;
  /** Of a refused one: what the file was like. Should it still be so, nobody need be asked. */
  readonly fileWas?: string;
}

/** By path. */
type Texts = ReadonlyMap<string, KeptText>;

export interface KeptTexts {
  readonly workspaceName: string;
  readonly texts: Texts;
}

const TITLE = "Tulisan Anda yang belum ada di berkasnya";

/** What the record tells; null when nobody can say. */
let told: Texts | null = new Map();

/** Null without any. */
export async function loadTexts(): Promise<KeptTexts | null> {
  try {
    return await readKeptRecord(TEXTS_RECORD, TITLE, parse);
  } catch {
    // The next text must not take their place.
    await setDamagedAside(TEXTS_RECORD, TITLE).catch(() => {});
    return null;
  }
}

/** Each question stands again as it did, and what was refused is on its way again, unless the file has it by now. */
export async function restoreTexts(kept: KeptTexts | null, workspaceName: string): Promise<void> {
  told = kept?.texts ?? new Map();
  if (kept?.workspaceName !== workspaceName) return;
  const { texts } = kept;
  await readAhead([...texts.keys()]);
  for (const [path, { text, fileWas }] of texts) {
    if (fileExists(path) && fileText(path) === text) continue;
    if (fileWas === undefined || fileWas !== fileIs(path)) {
      noteConflict(path, text);
      continue;
    }
    // He has seen what the file says: it is no news when he deletes others to make room.
    noteText(path, fileText(path));
    void showText(path, text);
  }
}

/** At once, and nothing when the record tells it already. */
export function storeTexts(): void {
  const texts = textsInNoFile();
  if (told !== null && areSame(told, texts)) return;
  told = texts;
  const stored =
    texts.size > 0 ? keyValue.set(TEXTS_RECORD, serialize(texts)) : keyValue.remove(TEXTS_RECORD);
  stored.catch(() => {
    told = null;
  });
}

export function clearTexts(): void {
  told = new Map();
  keyValue.remove(TEXTS_RECORD).catch(() => {});
}

/** For a page that ends at once: the one that takes its place reads the record next. */
export function storeLastTexts(): void {
  const texts = textsInNoFile();
  if (texts.size > 0) tryTo(() => keyValue.setSync(TEXTS_RECORD, serialize(texts)));
}

function textsInNoFile(): Texts {
  const texts = new Map<string, KeptText>();
  for (const [path, { editorText }] of getState().externalConflicts) {
    texts.set(path, { text: editorText });
  }
  for (const path of refusedPaths()) {
    const text = unsavedText(path);
    if (text !== undefined) texts.set(path, { text, fileWas: fileIs(path) });
  }
  return texts;
}

function fileIs(path: string): string | undefined {
  return currentProject()?.memory.seen(absPath(path))[0];
}

function areSame(one: Texts, other: Texts): boolean {
  return (
    one.size === other.size && [...one].every(([path, { text }]) => other.get(path)?.text === text)
  );
}

function serialize(texts: Texts): string {
  const versions = Array.from(texts, ([path, { text, fileWas }]) => [path, text, fileWas]);
  return JSON.stringify({ workspaceName: getState().workspaceName, versions });
}

function parse(record: string): KeptTexts | null {
  const { workspaceName, versions } = parseObject(record) ?? {};
  if (typeof workspaceName !== "string" || !Array.isArray(versions)) return null;
  const texts = versions.map(([path, text, fileWas]) => {
    const kept: KeptText = { text: String(text), ...(fileWas && { fileWas: String(fileWas) }) };
    return [String(path), kept] as const;
  });
  return { workspaceName, texts: new Map(texts) };
}
