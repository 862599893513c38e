import type { CSSProperties, ReactNode } from "react";

const scroll: CSSProperties = { flex: 1, minHeight: 0, overflowY: "auto" };
const column: CSSProperties = {
  display: "flex",
  flexDirection: "column",
  gap: 24,
  boxSizing: "border-box",
  maxWidth: 840,
  margin: "0 auto",
  padding: "16px 16px 40px",
};

/** The sections of a screen, one below the other; on a wide window they stay in its middle. */
export function ScrollColumn({ children }: { children: ReactNode }) {
  return (
    <div style={scroll}>
      <div style={column}>{children}</div>
    </div>
  );
}
