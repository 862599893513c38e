/*
 * Draws a bordered square tile in one of two sizes, which a screen reader meets as one labelled
 * image, because the picture inside has an empty `alt`.
 */
import { RADIUS, useIdeTheme } from "../theme/theme.ts";
import mark from "./kwg-mark.png";

interface IdeMarkProps {
  compact?: boolean;
}

/** The logo on its tile, which is dark in both themes. */
export function IdeMark({ compact = false }: IdeMarkProps) {
  const { colors } = useIdeTheme();
  // With `border-box` the border counts into this size: 38 leaves 36 px inside, so the 26 px image
  // has 5 px around it; compact, it has 4.
  const tile = compact ? 30 : 38;
  const image = compact ? 20 : 26;
  return (
    <div
      role="img"
      aria-label="Logo KWG"
      style={{
        display: "flex",
        alignItems: "center",
        justifyContent: "center",
        flex: "none",
        boxSizing: "border-box",
        width: tile,
        height: tile,
        borderRadius: RADIUS.control,
        border: `1px solid ${colors.line}`,
        backgroundColor: colors.markBackground,
        forcedColorAdjust: "none",
      }}
    >
      <img
        src={mark}
        alt=""
        draggable={false}
        style={{ width: image, height: image, objectFit: "contain" }}
      />
    </div>
  );
}
