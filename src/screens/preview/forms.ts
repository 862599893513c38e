/** Forms that a previewed page sends: their limits, their check, their encoding. */
import type { BadanPermintaan } from "../../engine/runtime/permintaan-lingkungan.ts";
import { type FieldValues, nilaiDaftar } from "./form-values.ts";
import { parsePageMessage } from "./page-message.ts";

type FormEntry = readonly [name: string, value: string];

export interface FormSubmission {
  metode: "GET" | "POST";
  /** An absolute address, or "" when the form names none. */
  action: string;
  enctype: string;
  entries: FormEntry[];
  /** The form had files, which were left out. */
  berkas: boolean;
}

export interface FormQuery {
  /** With its "?", or "". */
  search: string;
  query: FieldValues["nilai"];
  queryDaftar: FieldValues["daftar"];
}

/** Lengths count UTF-16 units. The page cuts what is too long, and the app refuses it. */
export const MAX_FORM_ENTRIES = 200;
export const MAX_FORM_NAME_CHARS = 200;
export const MAX_FORM_VALUE_CHARS = 20_000;
/** Names and values together. */
export const MAX_FORM_TOTAL_CHARS = 200_000;
const MAX_MESSAGE_CHARS = 202_000;
const MAX_ACTION_CHARS = 2000;
const MAX_ENCTYPE_CHARS = 100;
const URL_ENCODED = "application/x-www-form-urlencoded";

/** Null when the message is no form or breaks a limit. */
export function parseFormMessage(message: unknown): FormSubmission | null {
  const fields = parsePageMessage(message, "form-submit", MAX_MESSAGE_CHARS);
  if (!fields) return null;
  const { metode, action, enctype, berkas } = fields;
  if (metode !== "GET" && metode !== "POST") return null;
  if (typeof action !== "string" || action.length > MAX_ACTION_CHARS) return null;
  const entries = readEntries(fields.entries);
  if (!entries) return null;
  const isEnctype = typeof enctype === "string" && enctype.length <= MAX_ENCTYPE_CHARS;
  return {
    metode,
    action,
    enctype: isEnctype ? enctype : URL_ENCODED,
    entries,
    berkas: berkas === true,
  };
}

/** The body of a POST request. */
export function formBadan(entries: readonly FormEntry[]): BadanPermintaan {
  return { tipe: URL_ENCODED, teks: encode(entries), form: nilaiDaftar(entries) };
}

/** The query of a GET request. */
export function formQuery(entries: readonly FormEntry[]): FormQuery {
  const text = encode(entries);
  const { nilai, daftar } = nilaiDaftar(entries);
  return { search: text === "" ? "" : `?${text}`, query: nilai, queryDaftar: daftar };
}

function encode(entries: readonly FormEntry[]): string {
  const parameters = new URLSearchParams();
  for (const [name, value] of entries) parameters.append(name, value);
  return parameters.toString();
}

function readEntries(value: unknown): FormEntry[] | null {
  if (!Array.isArray(value) || value.length > MAX_FORM_ENTRIES) return null;
  const entries: FormEntry[] = [];
  let total = 0;
  for (const item of value) {
    if (!Array.isArray(item) || item.length !== 2) return null;
    const [name, text]: unknown[] = item;
    if (typeof name !== "string" || name.length > MAX_FORM_NAME_CHARS) return null;
    if (typeof text !== "string" || text.length > MAX_FORM_VALUE_CHARS) return null;
    total += name.length + text.length;
    if (total > MAX_FORM_TOTAL_CHARS) return null;
    entries.push([name, text]);
  }
  return entries;
}
