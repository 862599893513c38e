/** A glyph of the Material Icons set. The font draws a glyph for its name, so the text is the name. */
import type { MaterialIcon } from "material-icons";
import type { CSSProperties } from "react";

type Dashed<Name extends string> = Name extends `${infer Head}_${infer Rest}`
  ? `${Head}-${Dashed<Rest>}`
  : Name;

/** Older names that the font still draws and the package's list leaves out. */
type UnlistedIcon = "info_outline" | "lightbulb_outline";

/** Names are written with dashes: "arrow-back". */
export type IconName = Dashed<MaterialIcon | UnlistedIcon>;

interface IconProps {
  name: IconName;
  size: number;
  color: string;
  style?: CSSProperties;
}

export function Icon({ name, size, color, style }: IconProps) {
  return (
    <span
      aria-hidden="true"
      className="icon"
      translate="no"
      style={{ width: size, height: size, fontSize: size, color, ...style }}
    >
      {name.replaceAll("-", "_")}
    </span>
  );
}
