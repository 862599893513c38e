/** What a preview shows below its toolbar: the page, and in front of it what there is to know. */
import { useEffect, useRef, useState } from "react";
import { useStore } from "../../platform/store.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { Failure, GonePage, Message, PageErrorList, PlaceLine, RouteBar } from "./messages.tsx";
import { fitPreviewHeight, fitScale, PREVIEW_PRESETS } from "./presets.ts";
import type { PreviewSession } from "./preview-session.ts";
import type { SourcePlace } from "./render-content.ts";
import { SourceView } from "./SourceView.tsx";
import { TextPage } from "./TextPage.tsx";
import { WebPage } from "./WebPage.tsx";

/**
 * Also the props of the pane around the viewport, which passes both on.
 */
export interface ViewportProps {
  session: PreviewSession;
  onJump?: (place: SourcePlace) => void;
}

const MARGIN = 8;

/**
 * Works with two results at once. The messages, the HTML and the text come from render, the latest
 * result, and count only while it isn't stale. The web page comes from page, which can be an older
 * one, so it stays in view, faded, while its successor is being made.
 */
export function Viewport({ session, onJump }: ViewportProps) {
  const { styles } = useIdeStyles(createStyles);
  const state = useStore(session.store);
  const { preset, view, render, page, gone, isBusy, notice, areWritesHeld } = state;
  const pageErrors = useStore(session.errors.store);
  // The room is 0 by 0 in the first render and is corrected once the area has been measured.
  const [area, room] = useSize();
  const { width, height } = PREVIEW_PRESETS[preset];
  // Fitted to the width alone. The height is adapted afterwards, and only for web pages, as a text
  // page keeps the height of its preset.
  const scale = fitScale(width, room.width);
  const isStale = render === null || session.isStale(render);
  const content = render?.content;
  const isWeb = content?.kind === "web";
  // In the page's own pixels, since WebPage multiplies it by the scale again.
  const pageHeight = fitPreviewHeight(height, room.height, scale);
  // Differences of up to one pixel don't count. With a preset height of 800, a page of 799 still
  // reads as 800px, and one of 798 as following the panel.
  const isFitted = view === "html" || (isWeb && pageHeight < height - 1);
  // An error of a stale render is dropped, so it vanishes once the user types on.
  const error = !isStale && content?.kind === "error" ? content : null;
  // Both can be null, which would make them equal without any page, hence the first check.
  const isGone = page !== null && page === gone;
  // Compiled, but with neither HTML nor a note. A note has its own message, and then this hint is
  // left out.
  const isProgramOnly =
    !isStale && isWeb && content.compileMs !== undefined && !content.html && !content.note;
  // In the page view an error only hides the web page and doesn't unmount it, so the page needn't
  // be set up anew when the error is gone.
  return (
    <div className="box-of-lines" style={styles.viewport}>
      <PlaceLine
        session={session}
        scale={scale}
        heightText={isFitted ? "tinggi mengikuti panel" : `tinggi ${height}px`}
      />
      <RouteBar session={session} />
      <Message icon="block" text={notice} />
      <Message
        icon="block"
        text={areWritesHeld ? "Perubahan basis data dari pratinjau ketikan tidak disimpan." : null}
      />
      <Message icon="shortcut" text={!isStale && isWeb ? content.note : null} />
      <Message
        icon="terminal"
        text={
          isProgramOnly
            ? "Program ini tidak mengembalikan halaman. Ketuk Jalankan untuk melihat keluarannya di Konsol. Seharusnya ada halaman? Tulis kembalikan di depan html { … }."
            : null
        }
      />
      <PageErrorList errors={pageErrors} />
      {error ? <Failure {...error} onJump={onJump} /> : null}
      <div ref={area} style={styles.area}>
        {view === "html" && !isStale && !error ? (
          <SourceView html={isWeb ? content.html : "(tidak ada HTML untuk berkas ini)"} />
        ) : null}
        {view === "tampilan" && page?.content.kind === "web" && page.content.html && !isGone ? (
          <WebPage
            session={session}
            render={page}
            size={{ width, height: pageHeight, scale }}
            isStale={isStale}
            isHidden={error !== null}
          />
        ) : null}
        {view === "tampilan" && isGone && !isStale && !error ? (
          <GonePage onReload={() => session.reload()} />
        ) : null}
        {view === "tampilan" && !isStale && content?.kind === "text" ? (
          <TextPage items={content.items} note={content.note} size={{ width, height, scale }} />
        ) : null}
        {(isBusy || isStale) && !error ? (
          <p className="appear-late" style={styles.busy}>
            Merender…
          </p>
        ) : null}
      </div>
    </div>
  );
}

/** Follows the size of an element, which is 0 until it is known. */
function useSize() {
  const element = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState({ width: 0, height: 0 });
  // Runs once per mount, which is enough because the ref stays on the same element. The cleanup
  // ends the observation with the component.
  useEffect(() => {
    if (!element.current) return;
    // An observer also reports once when it starts to observe, and that gives the first real size.
    const observer = new ResizeObserver(([entry]) => {
      if (entry) setSize({ width: entry.contentRect.width, height: entry.contentRect.height });
    });
    observer.observe(element.current);
    return () => observer.disconnect();
  }, []);
  // The const assertion makes this a pair with fixed places and not an array of either type.
  return [element, size] as const;
}

/**
 * The area is positioned so that the busy label is placed against its corner. The label ignores
 * the pointer, so touches reach what lies under it.
 */
const createStyles = styleFactory((colors) => ({
  viewport: {
    display: "flex",
    flexDirection: "column",
    flex: 1,
    gap: MARGIN,
    minHeight: 0,
    padding: MARGIN,
    // Sets off a white page in the light theme, too.
    backgroundColor: colors.sunken,
  },
  area: { position: "relative", flex: 1, minHeight: 0, overflow: "hidden" },
  // Over the page, which would otherwise move at each pause in typing.
  busy: {
    position: "absolute",
    top: 6,
    right: 6,
    padding: "3px 10px",
    borderRadius: RADIUS.control,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    color: colors.muted,
    fontSize: 12,
    pointerEvents: "none",
  },
}));
