import { type CSSProperties, type ReactNode, useRef } from "react";
import { type Insets, useInsets } from "../../platform/insets.ts";
import { useBeginAtHeading } from "./use-begin-at-heading.ts";

interface SafeAreaProps {
  /** The edges to keep clear of the device's bars; the tab bar covers the lower one. */
  edges?: readonly (keyof Insets)[];
  style?: CSSProperties;
  children: ReactNode;
}

const ABOVE_TAB_BAR = ["top", "left", "right"] as const;

/** The ground of a screen: fills its place, lays its children out in a column. */
export function SafeArea({ edges = ABOVE_TAB_BAR, style, children }: SafeAreaProps) {
  const insets = useInsets();
  const ground = useRef<HTMLDivElement>(null);
  useBeginAtHeading(ground);
  const at = (edge: keyof Insets) => (edges.includes(edge) ? insets[edge] : 0);
  return (
    <div
      ref={ground}
      style={{
        position: "absolute",
        inset: 0,
        boxSizing: "border-box",
        display: "flex",
        flexDirection: "column",
        padding: `${at("top")}px ${at("right")}px ${at("bottom")}px ${at("left")}px`,
        ...style,
      }}
    >
      {children}
    </div>
  );
}
