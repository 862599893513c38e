import { fieldOf, textOf } from "./protocol-values.ts";

export const HOVER_MAX_CHARS = 6000;

/** What the server tells of a name, without the marks of its Markdown. */
export function hoverText(contents: unknown): string {
  const raw = Array.isArray(contents)
    ? contents.map(hoverText).filter(Boolean).join("\n\n")
    : (textOf(contents) ?? textOf(fieldOf(contents, "value")) ?? "");
  const plain = raw
    .replace(/^```.*$/gm, "")
    .replace(/\[([^\]]+)\]\([^)]*\)/g, "$1")
    .replace(/\*\*([^\s*](?:[^*]*[^\s*])?)\*\*/g, "$1")
    .replace(/`([^`\n]+)`/g, "$1")
    .replace(/^#{1,6}(?!#)\s+/gm, "")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
  if (plain.length <= HOVER_MAX_CHARS) return plain;
  const note = `… (info dipotong pada ${HOVER_MAX_CHARS} karakter)`;
  return `${plain.slice(0, HOVER_MAX_CHARS).trimEnd()}\n\n${note}`;
}
