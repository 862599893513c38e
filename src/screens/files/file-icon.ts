import type { IconName } from "../../ui/controls/Icon.tsx";

const ICONS: readonly [RegExp, IconName][] = [
  [/\.(indo|kwg)$/i, "data-object"],
  [/\.css$/i, "palette"],
  [/\.(md|txt)$/i, "description"],
  [/\.(js|json)$/i, "code"],
  [/\.html?$/i, "language"],
];

/** By the end of the path. */
export function fileIcon(path: string): IconName {
  return ICONS.find(([ending]) => ending.test(path))?.[1] ?? "insert-drive-file";
}
