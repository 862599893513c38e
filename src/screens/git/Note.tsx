import type { ReactNode } from "react";
import { useIdeTheme } from "../../ui/theme/theme.ts";

/** What the user should know about the fields beside it. */
export function Note({ children }: { children: ReactNode }) {
  const { colors } = useIdeTheme();
  return (
    <p style={{ fontSize: 12, lineHeight: 1.45, color: colors.muted, overflowWrap: "anywhere" }}>
      {children}
    </p>
  );
}
