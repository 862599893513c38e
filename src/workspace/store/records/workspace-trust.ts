/**
 * Whether the code of a workspace may run. A workspace that came from outside may hold programs that
 * nobody has read, so it is untrusted until the user says otherwise.
 */
import { TRUST_RECORD } from "../../../platform/device-protocol.ts";
import { parseObject } from "../../../platform/json.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { SAMPLE_WORKSPACE_NAME, UNNAMED_WORKSPACE } from "../../model/app-constants.ts";

export interface TrustDecision {
  /** The workspace that it is about. */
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
  /** There may be a record, or one is damaged: nobody knows what the user has decided. */
  readFailed: boolean;
}

const STORAGE_KEY = "kawung-ide.workspace-trust.v1";

/** The example is the app's own code. A workspace without a decision was made here. */
export function isTrusted(record: TrustRecord | null, name: string): boolean {
  if (name === SAMPLE_WORKSPACE_NAME) return true;
  const decisions = [record, record?.replaces];
  const decision = decisions.find((other) => other?.name === name);
  // One that has lost its name may be the one that the record speaks of.
  return (decision ?? (name === UNNAMED_WORKSPACE ? record : null))?.trusted ?? true;
}

export async function loadTrustRecordState(): Promise<StoredTrust> {
  try {
    const text = await keyValue.get(STORAGE_KEY);
    const record = text === null ? null : parseTrustRecord(text);
    // A damaged one stays until the user decides anew: without any, the workspace would be trusted.
    return { record, readFailed: text !== null && record === null };
  } catch {
    return { record: null, readFailed: true };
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
export function saveTrustRecord(record: TrustRecord): void {
  keyValue.set(STORAGE_KEY, JSON.stringify(record)).catch(() => {});
}

/**
 * To be called before a workspace from outside takes the place of the current one, so that no crash
 * can leave it there trusted. Rejects when the mark cannot be stored: then nothing may be replaced.
 * Returns the way back, for when the current workspace stays after all.
 */
export async function markImported(
  name: string,
  current: TrustDecision,
): Promise<() => Promise<void>> {
  const store = async (record: TrustRecord) => {
    await keyValue.set(STORAGE_KEY, JSON.stringify(record));
    await keyValue.set(TRUST_RECORD, String(record.trusted));
  };
  const at = Date.now();
  const trusted = name === SAMPLE_WORKSPACE_NAME;
  await store({ name, trusted, at, replaces: current });
  return async () => {
    try {
      await store({ ...current, at });
    } catch {
      // The mark speaks of the current workspace too.
    }
  };
}

function readDecision(value: unknown): TrustDecision | null {
  if (typeof value !== "object" || value === null) return null;
  if (!("name" in value && "trusted" in value)) return null;
  const { name, trusted } = value;
  return typeof name === "string" && typeof trusted === "boolean" ? { name, trusted } : null;
}
