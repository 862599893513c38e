import type { ReactNode } from "react";
import { SectionLabel } from "./SectionLabel.tsx";

/** A part of a screen under its heading. */
export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} style={{ display: "flex", flexDirection: "column", gap: 12 }}>
      <SectionLabel title={title} />
      {children}
    </section>
  );
}
