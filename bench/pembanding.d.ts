/** What the measurements use of the tools that they compare with, which are only there while these run. */
declare module "@babel/core" {
  // The options are an open record, so the type checker accepts a misspelt name here without
  // complaint.
  export function transformSync(
    code: string,
    options: Readonly<Record<string, unknown>>,
  ): { code: string; map: unknown };
}

declare module "meriyah" {
  // The tree comes back as unknown: it can be built and timed, but not read without a cast.
  export function parseScript(code: string, options: Readonly<Record<string, boolean>>): unknown;
}

declare module "prettier" {
  // The work ends with the promise, so a clock may stop only after the await, as in
  // bench/pemformat.ts.
  export function format(code: string, options: { parser: string }): Promise<string>;
}

declare module "fuzzysort" {
  interface Prepared {
    target: string;
  }
  const fuzzysort: {
    /**
     * By these types go takes no plain strings, so each target has to pass through prepare first.
     */
    prepare(target: string): Prepared;
    go(
      search: string,
      targets: readonly Prepared[],
      options: { limit: number; threshold: number },
    ): unknown;
  };
  export default fuzzysort;
}

/**
 * The import stands inside the block. At the top level it would turn the file into a module, and
 * the blocks would extend existing modules instead of declaring them.
 */
declare module "@lezer/javascript" {
  import type { Tree } from "@lezer/highlight";
  export const parser: { parse(code: string): Tree };
}

declare module "@lezer/highlight" {
  export interface Tree {
    length: number;
  }
  export interface Highlighter {
    style(tags: readonly unknown[]): string | null;
  }
  export const classHighlighter: Highlighter;
  export function highlightTree(
    tree: Tree,
    highlighter: Highlighter,
    putStyle: (from: number, to: number, classes: string) => void,
  ): void;
}

declare module "codemirror" {
  export interface Extension {
    extension: Extension | readonly Extension[];
  }
  export const basicSetup: Extension;
  export class EditorView {
    static theme(rules: Record<string, Record<string, string>>): Extension;
    constructor(options: { doc: string; extensions: readonly Extension[]; parent: HTMLElement });
    destroy(): void;
  }
}

declare module "@codemirror/lang-javascript" {
  import type { Extension } from "codemirror";
  export function javascript(): Extension;
}

declare module "typescript5" {
  namespace ts {
    interface TextChangeRange {
      span: { start: number; length: number };
      newLength: number;
    }
    interface ScriptSnapshot {
      getText(start: number, end: number): string;
      getLength(): number;
      /**
       * Undefined says that the change is not known, and the service then parses the whole text
       * again.
       */
      getChangeRange(before: ScriptSnapshot): TextChangeRange | undefined;
    }
    interface LanguageServiceHost {
      getCompilationSettings(): { allowJs: boolean; target: ScriptTarget; types: string[] };
      getScriptFileNames(): string[];
      /**
       * The service compares this string to notice an edit: a new text under an old version is not
       * picked up.
       */
      getScriptVersion(file: string): string;
      getScriptSnapshot(file: string): ScriptSnapshot | undefined;
      getCurrentDirectory(): string;
      getDefaultLibFileName(settings: object): string;
      fileExists(file: string): boolean;
      readFile(file: string): string | undefined;
    }
    interface LanguageService {
      getCompletionsAtPosition(
        file: string,
        position: number,
        options: undefined,
      ): { entries: unknown[] } | undefined;
      getSyntacticDiagnostics(file: string): unknown[];
      getSemanticDiagnostics(file: string): unknown[];
    }
    // An ambient member without a value does not count as 0; its number comes from the library at
    // run time.
    enum ScriptTarget {
      ES2022,
    }
    const sys: Pick<LanguageServiceHost, "fileExists" | "readFile">;
    function createLanguageService(host: LanguageServiceHost): LanguageService;
    function getDefaultLibFilePath(settings: object): string;
  }
  export default ts;
}
