/**
 * Whether the code of a workspace may run. A workspace that came from outside may hold programs that
 * nobody has read, so it is untrusted until the user says otherwise. He decides about the files that he sees:
 * another project of the same name is not meant.
 */
import { TRUST_RECORD } from "../../../platform/device-protocol.ts";
import { parseObject } from "../../../platform/json.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { SAMPLE_WORKSPACE_NAME, UNNAMED_WORKSPACE } from "../../model/app-constants.ts";

export interface TrustDecision {
  /** The id of the workspace's tree. */
  tree: string;
  trusted: boolean;
}

export interface EarlierDecision {
  name: string;
  trusted: boolean;
}

/** The one decision that is stored. */
export interface TrustRecord extends TrustDecision {
  /** Milliseconds since 1970. */
  at: number;
  /** The workspace that an import was about to replace: after a crash it may still be there. */
  replaces?: TrustDecision;
}

export interface StoredTrust {
  record: TrustRecord | null;
  /** Without one: what a version has decided that told workspaces by their names. */
  earlier: readonly EarlierDecision[];
  /** There may be a record, or one is damaged: nobody knows what the user has decided. */
  readFailed: boolean;
}

const STORAGE_KEY = "kawung-ide.tree-trust.v1";
const EARLIER_KEY = "kawung-ide.workspace-trust.v1";

/**
 * Before the first decision nothing has come from outside. A tree that none speaks of, though there are some, has
 * lost its id, unless it is the example that a reset has put there: that one is the app's own code.
 */
export function isTrusted(
  { record, earlier }: Pick<StoredTrust, "record" | "earlier">,
  tree: string,
  name: string,
): boolean {
  const decision = [record, record?.replaces].find((other) => other?.tree === tree);
  if (decision) return decision.trusted;
  return name === SAMPLE_WORKSPACE_NAME || (record === null && isTrustedByName(earlier, name));
}

/** One that has lost its name may be the one that was decided about. */
function isTrustedByName(earlier: readonly EarlierDecision[], name: string): boolean {
  const decision = earlier.find((other) => other.name === name);
  return (decision ?? (name === UNNAMED_WORKSPACE ? earlier[0] : undefined))?.trusted ?? true;
}

export async function loadTrustRecordState(): Promise<StoredTrust> {
  try {
    const text = await keyValue.get(STORAGE_KEY);
    const record = text === null ? null : parseTrustRecord(text);
    const past = text === null ? await keyValue.get(EARLIER_KEY) : null;
    const earlier = past === null ? [] : parseEarlier(past);
    // A damaged one stays until the user decides anew: without any, the workspace would be trusted.
    const isDamaged = (text !== null && record === null) || earlier === null;
    return { record, earlier: earlier ?? [], readFailed: isDamaged };
  } catch {
    return { record: null, earlier: [], readFailed: true };
  }
}

export function parseTrustRecord(text: string): TrustRecord | null {
  const stored = parseObject(text);
  const decision = readDecision(stored);
  if (!stored || !decision || typeof stored.at !== "number") return null;
  const { at, replaces } = stored;
  const replaced = readDecision(replaces);
  return { ...decision, at, ...(replaced && { replaces: replaced }) };
}

/** In the background. When it fails, the decision holds until the app is opened again. */
export function saveTrustRecord(record: TrustRecord, name: string): void {
  store(record, { name, trusted: record.trusted }).catch(() => {});
}

/**
 * Also as the version reads it that tells workspaces by their names: whoever goes back to it finds his own project
 * trusted, and one from outside still refused. Without a record it trusts all.
 */
async function store(
  record: TrustRecord,
  byName: EarlierDecision & { replaces?: EarlierDecision },
): Promise<void> {
  await keyValue.set(STORAGE_KEY, JSON.stringify(record));
  await keyValue.set(EARLIER_KEY, JSON.stringify({ ...byName, at: record.at }));
  await keyValue.set(TRUST_RECORD, String(record.trusted));
}

/**
 * To be called before a workspace from outside takes the place of the current one, so that no crash
 * can leave it there trusted. Rejects when the mark cannot be stored: then nothing may be replaced.
 * Returns the way back, for when the current workspace stays after all.
 */
export async function markImported(
  imported: { tree: string; name: string },
  current: TrustDecision & EarlierDecision,
): Promise<() => Promise<void>> {
  const { tree, name, trusted } = current;
  const at = Date.now();
  await store(
    { tree: imported.tree, trusted: false, at, replaces: { tree, trusted } },
    { name: imported.name, trusted: false, replaces: { name, trusted } },
  );
  return async () => {
    try {
      await store({ tree, trusted, at }, { name, trusted });
    } catch {
      // The mark speaks of the current workspace too.
    }
  };
}

/** Null for a damaged one. */
function parseEarlier(text: string): EarlierDecision[] | null {
  const stored = parseObject(text);
  const decisions = [stored, stored?.replaces].flatMap((value) => {
    const { name, trusted }: { name?: unknown; trusted?: unknown } = Object(value);
    return typeof name === "string" && typeof trusted === "boolean" ? [{ name, trusted }] : [];
  });
  return decisions.length > 0 ? decisions : null;
}

function readDecision(value: unknown): TrustDecision | null {
  if (typeof value !== "object" || value === null) return null;
  if (!("tree" in value && "trusted" in value)) return null;
  const { tree, trusted } = value;
  return typeof tree === "string" && typeof trusted === "boolean" ? { tree, trusted } : null;
}
