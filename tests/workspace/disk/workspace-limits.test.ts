import { expect, it } from "vitest";
import { decodeUtf8Strict, utf8ByteLength } from "../../../src/platform/utf8.ts";
import {
  validateRelPath,
  validateWorkspaceData,
} from "../../../src/workspace/disk/workspace-limits.ts";

const deep = (segments: number) => Array(segments).fill("a").join("/");

it.each([
  ["a/b.txt", null],
  ["a//b", "Jalur tidak valid: a//b"],
  ["./a", "Jalur tidak valid: ./a"],
  ["a/..", "Jalur tidak valid: a/.."],
  ["/a", "Jalur tidak valid: /a"],
  ["a\\b", "Jalur tidak valid: a\\b"],
  ["", "Jalur tidak valid: "],
  [deep(128), null],
  [deep(129), `Jalur terlalu dalam (batas 128 tingkat): ${deep(129)}`],
  ["é".repeat(127), null],
  ["é".repeat(128), `Nama terlalu panjang (batas 255 byte): ${"é".repeat(128)}`],
])("the path %j gives %j", (path, message) => {
  expect(validateRelPath(path)).toBe(message);
});

const many = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`${index}`, ""]));
const big = "x".repeat(2 * 1024 * 1024);

it.each<[string, Record<string, string>, string[], string | null]>([
  ["2000 files", many(2000), [], null],
  ["2001 files", many(2001), [], "Workspace berisi lebih dari 2000 berkas."],
  ["a file of 2 MB", { a: big }, [], null],
  ["a larger file", { a: `${big}x` }, [], "Berkas a melewati batas 2 MB per berkas."],
  [
    "more than 32 MB",
    Object.fromEntries(Object.keys(many(17)).map((name) => [name, big])),
    [],
    "Workspace melewati batas total 32 MB.",
  ],
  ["case twins", { "a.txt": "", "A.txt": "" }, [], "Jalur duplikat (tidak peka huruf): A.txt"],
  [
    "a file as a folder",
    { a: "", "a/b": "" },
    [],
    "a adalah berkas, bukan folder, jadi a/b tidak bisa berada di dalamnya.",
  ],
  [
    "two spellings of a folder",
    { "Src/a": "", "src/b": "" },
    [],
    "Folder hanya berbeda huruf besar/kecil: Src dan src.",
  ],
  [
    "a folder spelt otherwise by a file",
    { "src/b": "" },
    ["Src"],
    "Folder hanya berbeda huruf besar/kecil: Src dan src.",
  ],
])("an image with %s", (_name, files, dirs, message) => {
  expect(validateWorkspaceData({ files, dirs })).toBe(message);
});

it.each([
  ["é", 2],
  ["€", 3],
  ["😀", 4],
  ["a\ud83d", 4],
  ["\ud83dé", 5],
])("%j takes as many bytes as it is written with: %i", (text, bytes) => {
  expect(utf8ByteLength(text)).toBe(bytes);
  expect(Buffer.from(text).length).toBe(bytes);
});

it.each([
  [[0xc0, 0x80], null],
  [[0xed, 0xa0, 0x80], null],
  [[0xf4, 0x90, 0x80, 0x80], null],
  [[0x61, 0], null],
  [[0xe2, 0x82], null],
  [[0xef, 0xbb, 0xbf, 0x61], "\ufeffa"],
  [[], ""],
])("the bytes %j are %j", (bytes, text) => {
  expect(decodeUtf8Strict(Uint8Array.from(bytes))).toBe(text);
});
