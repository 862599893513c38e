import { beforeEach, describe, expect, it, vi } from "vitest";
import { ConsoleInput } from "../../../src/screens/console/console-input.ts";
import type { InputLine } from "../../../src/screens/console/line-editing.ts";

let line: InputLine;
let history: string[];
let running: boolean;
let choices: { dari: number; sampai: number; pilihan: string[] };
const runCommand = vi.fn(async (): Promise<number | null> => 0);
const stopRun = vi.fn();
const clearConsole = vi.fn();
const pushInfo = vi.fn();
let input: ConsoleInput;

beforeEach(() => {
  vi.clearAllMocks();
  line = { text: "", start: 0, end: 0 };
  history = ["ls", "kwg versi"];
  running = false;
  const field = {
    read: () => line,
    write: (next: InputLine) => {
      line = { text: next.text, start: next.start, end: next.end };
    },
  };
  input = new ConsoleInput(field, {
    runCommand,
    stopRun,
    clearConsole,
    pushInfo,
    completeLine: () => choices,
    historyOf: () => history,
    isRunning: () => running,
  });
});

/** The field after the soft keyboard has changed it; "|" is the cursor, "[ ]" a selection before it. */
function change(from: string, to: string): string {
  const start = from.search(/[[|]/);
  const end = from.includes("|") ? start : from.indexOf("]") - 1;
  line = { text: from.replace(/[[\]|]/g, ""), start, end };
  input.hasMoved();
  line = { text: to, start: to.length, end: to.length };
  input.hasChanged();
  return show();
}

const show = () => `${line.text.slice(0, line.start)}|${line.text.slice(line.end)}`;

describe("typing under a modifier", () => {
  it.each([
    ["ctrl", "kwg lisensi periksa|", "kwg lisensi periksaw", "kwg lisensi |"],
    ["ctrl", "kwg |versi", "kwg Aversi", "|kwg versi"],
    ["ctrl", "aaa|a", "aaaaa", "|aaaa"],
    ["ctrl", "a[bc]d", "akd", "a|"],
    ["ctrl", "abc|", "abcx", "abc|"],
    ["ctrl", "cat halaman/a.indo|", "cat halaman/a.ind", "cat |"],
    ["alt", "a b| c", "a  c", "a | c"],
    ["ctrl", "ls |", "ls sebuah tempelan", "ls sebuah tempelan|"],
    ["ctrl", "lsa|", "ls -la", "ls -la|"],
    ["alt", "abcdef|", "ab", "ab|"],
  ] as const)("%s: %s to %s", (modifier, from, to, expected) => {
    input.toggle(modifier);
    expect(change(from, to)).toBe(expected);
    expect(input.modifiers.get()).toEqual({ ctrl: false, alt: false });
  });

  it("stops the run and keeps the line, or drops the line", () => {
    running = true;
    input.toggle("ctrl");
    expect(change("abc|", "abcc")).toBe("abc|");
    running = false;
    input.toggle("ctrl");
    expect(change("abc|", "abcC")).toBe("|");
    expect([stopRun.mock.calls.length, pushInfo.mock.calls]).toEqual([1, [["^C"], ["^C"]]]);
    input.toggle("ctrl");
    expect(change("abc|", "abcl")).toBe("abc|");
    expect(clearConsole).toHaveBeenCalledOnce();
  });

  it("has one modifier at a time; arrows then go by words", () => {
    line = { text: "kwg run a/b.indo", start: 16, end: 16 };
    input.toggle("alt");
    input.toggle("ctrl");
    expect(input.modifiers.get()).toEqual({ ctrl: true, alt: false });
    input.move("left");
    expect(show()).toBe("kwg run |a/b.indo");
    input.move("left");
    expect(show()).toBe("kwg run| a/b.indo");
    input.toggle("ctrl");
    input.toggle("ctrl");
    input.insert("/");
    expect([show(), input.modifiers.get().ctrl]).toEqual(["kwg run/| a/b.indo", false]);
  });
});

describe("sending", () => {
  it("keeps a blank line, and any line while a command runs", () => {
    change("|", "  ");
    input.submit();
    change("|", "ls ");
    running = true;
    input.submit();
    expect([runCommand.mock.calls, pushInfo.mock.calls.length, line.text]).toEqual([[], 1, "ls "]);
    running = false;
    input.submit();
    expect([runCommand.mock.calls, line.text]).toEqual([[["ls "]], ""]);
  });
});

describe("a refused line", () => {
  it("comes back, but not over the next one", async () => {
    runCommand.mockResolvedValueOnce(null).mockResolvedValueOnce(null);
    change("|", "kwg run a.indo");
    input.submit();
    expect(show()).toBe("|");
    await vi.waitFor(() => expect(show()).toBe("kwg run a.indo|"));
    input.submit();
    change("|", "l");
    await Promise.resolve();
    expect(show()).toBe("l|");
  });
});

describe("history", () => {
  it("goes to the oldest and back to the draft", () => {
    input.browse(1);
    change("|", "dra");
    const seen = [-1, -1, -1, 1, 1, 1].map((direction) => {
      input.browse(direction === 1 ? 1 : -1);
      return show();
    });
    expect(seen).toEqual(["kwg versi|", "ls|", "ls|", "kwg versi|", "dra|", "dra|"]);
    history = [];
    input.browse(-1);
    expect(show()).toBe("dra|");
  });

  it("keeps what was typed into an entry until a line is sent", () => {
    input.browse(-1);
    change("kwg versi|", "kwg versi x");
    input.browse(-1);
    input.browse(1);
    expect(show()).toBe("kwg versi x|");
    input.submit();
    input.browse(-1);
    expect(show()).toBe("kwg versi|");
  });
});

describe("Tab", () => {
  it.each([
    ["cat ha|", [4, 6, "halaman/"], "cat halaman/|"],
    ["he|", [0, 2, "help"], "help |"],
    ["he| x", [0, 2, "help"], "help| x"],
    ['cat "a|', [4, 6, '"a b.txt"'], 'cat "a b.txt" |'],
    ["kwg bua|", [4, 7, "buat-proyek", "buat-berkas"], "kwg buat-|"],
    ["x |", [2, 2], "x |"],
  ])("on %s", (from, [dari, sampai, ...pilihan], expected) => {
    choices = { dari: Number(dari), sampai: Number(sampai), pilihan: pilihan.map(String) };
    const start = from.indexOf("|");
    line = { text: from.replace("|", ""), start, end: start };
    input.complete();
    expect(show()).toBe(expected);
  });

  it("lists the choices when there is nothing left to add", () => {
    choices = { dari: 0, sampai: 1, pilihan: ["help", "head"] };
    line = { text: "he", start: 2, end: 2 };
    input.complete();
    expect([show(), pushInfo.mock.calls]).toEqual(["he|", [["help  head"]]]);
  });
});
