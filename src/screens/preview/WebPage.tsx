import { useEffect, useRef, useState } from "react";
import { useStore } from "../../platform/store.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { PageStage } from "./page-stage.ts";
import type { PreviewSession } from "./preview-session.ts";
import type { Render } from "./preview-store.ts";

export interface PageSize {
  /** The page's own, in CSS pixels. */
  width: number;
  height: number;
  /** How much smaller it is shown. */
  scale: number;
}

interface WebPageProps {
  session: PreviewSession;
  render: Render;
  size: PageSize;
  /** Another page is on its way. */
  isStale: boolean;
  isHidden: boolean;
}

/** A web page at the width of its device, made smaller until it fits. */
export function WebPage(props: WebPageProps) {
  const { styles } = useIdeStyles(createStyles);
  const { analysis } = props.session;
  const { isMeasuring } = useStore(analysis.store);
  if (isMeasuring && !analysis.isActive(props.render.run)) {
    return <p style={styles.measuring}>Mengukur… menyusun halaman, lalu memuat WebView.</p>;
  }
  return <LoadedPage {...props} />;
}

function LoadedPage({
  session,
  render,
  size: { width, height, scale },
  isStale,
  isHidden,
}: WebPageProps) {
  const { styles } = useIdeStyles(createStyles);
  const container = useRef<HTMLDivElement>(null);
  const [stage, setStage] = useState<PageStage | null>(null);
  useEffect(() => {
    if (!container.current) return;
    const opened = new PageStage(container.current, session);
    setStage(opened);
    return () => opened.clear();
  }, [session]);
  useEffect(() => stage?.show(render, width), [stage, render, width]);
  return (
    <div
      style={{
        ...styles.frame,
        width: width * scale,
        height: height * scale,
        visibility: isHidden ? "hidden" : undefined,
      }}
    >
      <div
        ref={container}
        style={{
          ...styles.page,
          ...(isStale && styles.stale),
          width,
          height,
          transform: `scale(${scale})`,
        }}
      />
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  measuring: { fontSize: 12, color: colors.muted },
  frame: {
    margin: "0 auto",
    overflow: "hidden",
    borderRadius: RADIUS.mark,
    backgroundColor: "#fff",
  },
  page: { position: "relative", transformOrigin: "0 0" },
  // A page that comes at once takes the place of one that never faded.
  stale: { opacity: 0.4, pointerEvents: "none", transition: "opacity 0.2s 0.4s" },
}));
