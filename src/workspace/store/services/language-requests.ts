/**
 * What the editor asks the language server. Lines and characters count from 0. Files that it does not
 * know, and large ones, get the empty answer; a refusal of the server rejects with its message.
 */
import type {
  AksiKode,
  Hover,
  ItemLengkapi,
  Lipatan,
  Lokasi,
  NamaTersiap,
  SimbolDokumen,
  Sorotan,
  SuntinganRuangKerja,
} from "../../../engine/lsp/protokol.ts";
import type { SesiLsp } from "../../../host/engine-facade.ts";
import { isKawungPath } from "../../model/language-packs.ts";
import { isLargeFileText } from "../../model/large-file.ts";
import { absPath } from "../project/project.ts";
import { getState } from "../state.ts";
import { handOverEdits } from "../texts/editor-flushers.ts";
import {
  flushLspChanges,
  isDocumentOpen,
  lspSession,
  syncDocument,
} from "../texts/language-documents.ts";
import { getText } from "../texts/texts.ts";
import { servicesReady } from "./services.ts";

export interface SemanticTokens {
  data: readonly number[];
  legend: readonly string[];
}

const MAX_COMPLETIONS = 1000;
/** A character behind the end of every line. */
const LINE_END = Number.MAX_SAFE_INTEGER;

export function complete(path: string, line: number, char: number): Promise<ItemLengkapi[]> {
  return ask(path, [], async (session, file) => {
    const answer = await session.lengkapi(file, line, char);
    return (Array.isArray(answer) ? answer : (answer?.items ?? [])).slice(0, MAX_COMPLETIONS);
  });
}

export function lspHover(path: string, line: number, char: number): Promise<Hover | null> {
  return ask(path, null, (session, file) => session.hover(file, line, char));
}

export function lspDefinition(path: string, line: number, char: number): Promise<Lokasi | null> {
  return ask(path, null, (session, file) => session.definisi(file, line, char));
}

export function lspReferences(path: string, line: number, char: number): Promise<Lokasi[]> {
  return ask(path, [], (session, file) => session.rujukan(file, line, char));
}

export function lspHighlights(path: string, line: number, char: number): Promise<Sorotan[]> {
  return ask(path, [], (session, file) => session.sorotan(file, line, char));
}

export function lspPrepareRename(
  path: string,
  line: number,
  char: number,
): Promise<NamaTersiap | null> {
  return ask(path, null, (session, file) => session.siapkanRename(file, line, char));
}

export function lspRename(
  path: string,
  line: number,
  char: number,
  name: string,
): Promise<SuntinganRuangKerja | null> {
  return ask(path, null, (session, file) => session.ubahNama(file, line, char, name));
}

export function lspSymbols(path: string): Promise<SimbolDokumen[]> {
  return ask(path, [], (session, file) => session.simbol(file));
}

export function lspFolding(path: string): Promise<Lipatan[]> {
  return ask(path, [], (session, file) => session.lipatan(file));
}

/** Colours follow the typing by themselves: this never makes the editors hand over their text. */
export async function lspSemanticTokens(path: string): Promise<SemanticTokens | null> {
  const session = await readySession(path);
  const legend = session?.kemampuan?.semanticTokensProvider?.legend?.tokenTypes;
  if (!session || !legend) return null;
  const answer = await session.tokenSemantik(absPath(path));
  return Array.isArray(answer?.data) ? { data: answer.data, legend } : null;
}

export function lspQuickFixes(path: string, line: number): Promise<AksiKode[]> {
  return ask(path, [], (session, file) => {
    const here = (getState().diagnostics.get(path) ?? []).filter(
      ({ range }) => range.start.line <= line && line <= range.end.line,
    );
    // All of the line: its first problem may have no cure, and what was just typed is not in the list yet.
    const range = { start: { line, character: 0 }, end: { line, character: LINE_END } };
    return session.aksi(file, range, here);
  });
}

/** Typed text reaches the server before the question. An answer of null is the empty one. */
async function ask<Answer>(
  path: string,
  empty: Answer,
  question: (session: SesiLsp, file: string) => Promise<Answer | null>,
): Promise<Answer> {
  if (isKawungPath(path)) handOverEdits();
  const session = await readySession(path);
  return session === null ? empty : ((await question(session, absPath(path))) ?? empty);
}

/** The server with the file's latest text, or null for what it doesn't get. */
async function readySession(path: string): Promise<SesiLsp | null> {
  if (!isKawungPath(path)) return null;
  const session = await currentSession();
  if (session === null) return null;
  flushLspChanges();
  const text = getText(path);
  if (isDocumentOpen(path) && !isLargeFileText(text)) return session;
  return syncDocument(path, text) ? session : null;
}

/** Ready to answer. Another engine or project may have put a new server in place of one that was waited for. */
async function currentSession(): Promise<SesiLsp | null> {
  for (;;) {
    await servicesReady();
    const session = lspSession();
    await session?.siap;
    if (session === lspSession()) return session;
  }
}
