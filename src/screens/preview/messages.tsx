/** The lines in front of a previewed page. */
import { explainMessage } from "../../host/engine-facade.ts";
import { useAnnouncement } from "../../platform/announcer.ts";
import { useStore } from "../../platform/store.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon, type IconName } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { perfModeName } from "./load-analysis.ts";
import type { PageError, PageErrors } from "./page-errors.ts";
import { formatMs } from "./performance.ts";
import { PREVIEW_PRESETS } from "./presets.ts";
import type { PreviewSession } from "./preview-session.ts";
import type { SourcePlace } from "./render-content.ts";

interface PlaceLineProps {
  session: PreviewSession;
  scale: number;
  heightText: string;
}

/** How wide the page is, how much it is made smaller, and how long it took. */
export function PlaceLine({ session, scale, heightText }: PlaceLineProps) {
  const { styles } = useIdeStyles(createStyles);
  const { preset, render } = useStore(session.store);
  const { isOpen, mode, loadMs } = useStore(session.analysis.store);
  const isWeb = render?.content.kind === "web" && !session.isStale(render);
  const loaded = isWeb && loadMs !== null ? formatMs(loadMs) : null;
  const percent = Math.round(scale * 100);
  const { width } = PREVIEW_PRESETS[preset];
  return (
    <p
      role="note"
      className="spare-line"
      aria-label={`${preset}, lebar ${width} piksel CSS, ${heightText}. Skala ${percent} persen. Muat terakhir: ${loaded ?? "belum ada pengukuran"}, dari mulai menyusun halaman setelah jeda edit sampai WebView selesai dimuat.`}
      style={{ ...styles.place, fontFamily: monoFamily() }}
    >
      {`${preset} lebar ${width}px · ${heightText} · skala ${percent}% · muat: ${loaded ?? "—"}`}
      {isOpen ? ` · analisis ${perfModeName(mode)}` : null}
    </p>
  );
}

/** Only while the preview shows another page than the editor's file. */
export function RouteBar({ session }: { session: PreviewSession }) {
  const { styles } = useIdeStyles(createStyles);
  const { route } = useStore(session.store);
  const address = route?.metode === "POST" ? `POST ${route.url}` : route?.url;
  useAnnouncement(address === undefined ? null : `Rute ${address}`);
  if (route === null) return null;
  return (
    <div style={styles.routeBar}>
      <p style={{ ...styles.route, fontFamily: monoFamily() }}>
        <span style={styles.address}>{`Rute ${address}`}</span>
        <span style={styles.target}>
          <bdi>{` → ${route.target}`}</bdi>
        </span>
      </p>
      <Button
        kind="quiet"
        inBar
        icon="arrow-back"
        label="Kembali ke halaman Pratinjau sebelumnya"
        onPress={() => session.trail.back()}
      >
        Kembali
      </Button>
    </div>
  );
}

/** The icon stands for a sign that many fonts lack. */
export function Message({ icon, text }: { icon: IconName; text: string | null }) {
  const { colors, styles } = useIdeStyles(createStyles);
  useAnnouncement(text);
  if (text === null) return null;
  return (
    <div style={styles.message}>
      <Icon name={icon} size={15} color={colors.muted} />
      <p>{text}</p>
    </div>
  );
}

/** What the page's own scripts complained about. */
export function PageErrorList({ errors: { items, suppressed } }: { errors: PageErrors }) {
  const { styles } = useIdeStyles(createStyles);
  const newest = items.at(-1);
  useAnnouncement(newest ? `Galat halaman: ${explainMessage(newest.message)}` : null);
  if (items.length === 0) return null;
  return (
    <section
      aria-label="Galat halaman"
      className="selectable"
      style={{ ...styles.errors, ...styles.pageErrors, fontFamily: monoFamily() }}
    >
      {items.map((error, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list only grows at its end
        <p key={index}>{describeError(error)}</p>
      ))}
      {suppressed > 0 ? <p>{`… dan ${suppressed} galat halaman lain tidak ditampilkan.`}</p> : null}
    </section>
  );
}

function describeError({ message, count }: PageError): string {
  return `✖ Galat halaman: ${explainMessage(message)}${count > 1 ? ` (×${count})` : ""}`;
}

interface FailureProps {
  message: string;
  place: SourcePlace | null;
  onJump?: (place: SourcePlace) => void;
}

/** Why there is no page. A tap leads to the line that is to blame. */
export function Failure({ message, place, onJump }: FailureProps) {
  const { styles } = useIdeStyles(createStyles);
  const jump = place && onJump ? () => onJump(place) : undefined;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the button below does the same
    <div
      role="alert"
      className="selectable"
      // Whoever marks the text to copy it wants to stay here.
      onClick={() => getSelection()?.isCollapsed && jump?.()}
      style={{ ...styles.errors, fontFamily: monoFamily() }}
    >
      <p>{`✖ ${message}`}</p>
      {place && jump ? (
        <Pressable style={styles.jump}>{`Buka ${place.path} baris ${place.line}`}</Pressable>
      ) : null}
    </div>
  );
}

/** In the place of a page that stopped answering. */
export function GonePage({ onReload }: { onReload: () => void }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div role="alert" style={styles.gone}>
      <p>
        Halaman berhenti menjawab, jadi ditutup. Mungkin ada perulangan tanpa akhir di skripnya,
        atau memori ponsel habis.
      </p>
      <Button icon="refresh" onPress={onReload}>
        Muat ulang
      </Button>
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  place: { flex: "none", fontSize: 11, lineHeight: "15px", color: colors.muted },
  routeBar: { display: "flex", alignItems: "center", flex: "none", gap: 8 },
  route: {
    display: "flex",
    flex: 1,
    minWidth: 0,
    whiteSpace: "pre",
    fontSize: 12,
    color: colors.text,
  },
  // Too long, both parts lose their ends, so that the middle of the line gives way first.
  address: { overflow: "hidden", textOverflow: "ellipsis" },
  target: { overflow: "hidden", textOverflow: "ellipsis", direction: "rtl" },
  gone: {
    display: "flex",
    flexDirection: "column",
    alignItems: "flex-start",
    gap: 8,
    maxHeight: "100%",
    overflowY: "auto",
    fontSize: 13,
    lineHeight: 1.45,
    color: colors.text,
  },
  message: {
    display: "flex",
    flex: "none",
    gap: 6,
    fontSize: 12,
    lineHeight: 1.45,
    color: colors.muted,
    overflowWrap: "anywhere",
  },
  errors: {
    flex: "0 1 auto",
    minHeight: 36,
    overflowY: "auto",
    fontSize: 12,
    lineHeight: 1.5,
    color: colors.coral,
    overflowWrap: "anywhere",
  },
  // The page below them stays in view. Half a line at their end shows that there are more.
  pageErrors: { flexShrink: 0, maxHeight: "min(64px, 40%)" },
  jump: {
    minHeight: 44,
    color: colors.blue,
    fontFamily: "system-ui, Roboto, sans-serif",
    fontSize: 13,
    fontWeight: 700,
  },
}));
