/**
 * What a path of the workspace is, judged by its name alone. Only text is loaded into memory and
 * opened in the editor.
 */
import { isHeavyDir } from "./heavy-dirs.ts";
import { baseName } from "./path-name.ts";

export type FileClass = "text" | "binary" | "other";
export type PathClass = FileClass | "heavy-dir";

const TEXT_FILE_NAMES = new Set([
  "Dockerfile",
  "Makefile",
  "LICENSE",
  "LICENCE",
  "README",
  "CHANGELOG",
  ".gitignore",
  ".gitattributes",
  ".editorconfig",
  ".npmrc",
  ".nvmrc",
  "gradlew",
  "Podfile",
  "Gemfile",
  "Rakefile",
  "CMakeLists.txt",
]);

/** The last three are those of "jaringan.izin", and of what a server reads to run a published site. */
const TEXT_EXTENSIONS = wordSet(`
  indo kwg ts tsx js jsx mjs cjs mts cts json jsonc json5 md markdown txt text html htm css scss sass
  less xml svg yml yaml toml ini cfg conf properties env sh bash zsh fish ps1 bat cmd py rb go rs java
  kt kts swift c h cpp hpp cc cs php pl lua sql graphql gql proto csv tsv log diff patch gitignore
  gitattributes editorconfig lock gradle cmake mk izin service caddy`);

const BINARY_EXTENSIONS = wordSet(`
  png jpg jpeg gif webp ico bmp avif tiff mp3 wav ogg flac m4a mp4 webm mov avi mkv pdf zip tar gz bz2
  xz 7z rar zst exe dll so dylib apk aab ipa class jar war wasm bin dat db sqlite sqlite3 ttf otf woff
  woff2 eot psd ai sketch fig blend glb gltf`);

export function classifyPath(path: string, kind: "dir"): "heavy-dir" | "other";
export function classifyPath(path: string, kind?: "file"): FileClass;
export function classifyPath(path: string, kind?: "file" | "dir"): PathClass;
export function classifyPath(path: string, kind?: "file" | "dir"): PathClass {
  if (kind === "dir") return isHeavyDir(path) ? "heavy-dir" : "other";
  const name = baseName(path);
  if (TEXT_FILE_NAMES.has(name) || name.startsWith(".env")) return "text";
  const dot = name.lastIndexOf(".");
  if (dot <= 0) return "other";
  const extension = name.slice(dot + 1).toLowerCase();
  if (TEXT_EXTENSIONS.has(extension)) return "text";
  return BINARY_EXTENSIONS.has(extension) ? "binary" : "other";
}

function wordSet(words: string): ReadonlySet<string> {
  return new Set(words.trim().split(/\s+/));
}
