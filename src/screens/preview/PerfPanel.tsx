/*
 * Draws a panel of buttons, a status line and a list of measured rows from its props alone. A
 * press leaves through a callback, and its effect comes back as new props, such as another status
 * or a longer report. The buttons for reloading and clearing stay in place and are disabled while
 * they have nothing to do, but the one for cancelling exists only during a measurement. What can't
 * be used on this file or device is also explained in a note.
 */
import { useAnnouncement } from "../../platform/announcer.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { PerfMode, PerfReportRow } from "./performance.ts";

/**
 * The caller works out the conditions, and the panel doesn't check them against each other.
 */
interface PerfPanelProps {
  report: readonly PerfReportRow[];
  /**
   * Null leaves the line out. The check is for null alone, so an empty text would still draw an
   * empty paragraph.
   */
  status: string | null;
  /**
   * Adds the button for cancelling and nothing more. The two reload buttons look at canMeasure
   * only, so the caller must make that false while a measurement runs.
   */
  measuring: boolean;
  /** A measurement may start now. */
  canMeasure: boolean;
  /** The file shown is a web page. */
  isWeb: boolean;
  /** Whoever shows the page can clear its cache. */
  cacheAvailable: boolean;
  /**
   * False disables the button that clears the samples.
   */
  hasSamples: boolean;
  /** Loads the page anew and measures it. */
  onReload: (mode: PerfMode) => void;
  /**
   * Can be called only while measuring is true, since its button isn't drawn otherwise.
   */
  onCancel: () => void;
  onClearCache: () => void;
  onClearSamples: () => void;
}

/** Measures how long the previewed page takes, and shows the report. Keeps no state of its own. */
export function PerfPanel({
  report,
  status,
  measuring,
  canMeasure,
  isWeb,
  cacheAvailable,
  hasSamples,
  onReload,
  onCancel,
  onClearCache,
  onClearSamples,
}: PerfPanelProps) {
  const { styles } = useIdeStyles(createStyles);
  // Stands outside the condition on the status line because a hook has to run in each render, so
  // it gets null as well.
  useAnnouncement(status);
  // Report rows use their label as React key, so two rows of one report must not share a label.
  return (
    <section style={styles.panel}>
      <h2 style={styles.title}>Analisis performa Pratinjau (ms)</h2>
      <p style={styles.note}>
        Angka mulai dihitung saat halaman disusun, jeda ketik tidak termasuk; fase-fase tumpang
        tindih, jadi jangan dijumlahkan. Dingin berarti tanpa cache dan hangat dengan cache aktif;
        karena aset proyek disisipkan langsung, selisihnya bisa kecil.
      </p>
      {isWeb ? null : (
        <p style={styles.note}>Berkas ini bukan halaman web, jadi tidak ada yang diukur.</p>
      )}
      <div style={styles.buttons}>
        <Button
          label="Muat ulang dingin tanpa cache dan ukur"
          disabled={!canMeasure}
          onPress={() => onReload("cold")}
        >
          Muat ulang dingin (cold)
        </Button>
        <Button
          label="Muat ulang hangat dengan cache dan ukur"
          disabled={!canMeasure}
          onPress={() => onReload("warm")}
        >
          Muat ulang hangat (warm)
        </Button>
        {measuring ? (
          <Button label="Batalkan pengukuran" onPress={onCancel}>
            Batalkan
          </Button>
        ) : null}
      </div>
      <div style={styles.buttons}>
        <Button disabled={!cacheAvailable} onPress={onClearCache}>
          Bersihkan cache WebView
        </Button>
        <Button label="Hapus semua sampel" disabled={!hasSamples} onPress={onClearSamples}>
          Hapus sampel
        </Button>
      </div>
      {cacheAvailable ? null : (
        <p style={styles.note}>Pembersihan cache tidak tersedia di perangkat ini.</p>
      )}
      {status === null ? null : (
        <p className="selectable" style={styles.status}>
          {status}
        </p>
      )}
      {report.map(({ label, value, note }) => (
        <div key={label}>
          <div style={styles.row}>
            <span style={styles.label}>{label}</span>
            <span style={{ ...styles.value, fontFamily: monoFamily() }}>{value}</span>
          </div>
          <p style={styles.note}>{note}</p>
        </div>
      ))}
    </section>
  );
}

/**
 * The panel doesn't shrink in the pane's column. It grows with the report up to 45% of the height,
 * padding included, and then scrolls within itself, which leaves the rest to the page.
 */
const createStyles = styleFactory((colors) => ({
  panel: {
    display: "flex",
    flex: "none",
    flexDirection: "column",
    gap: 10,
    boxSizing: "border-box",
    maxHeight: "45%",
    padding: 12,
    overflowY: "auto",
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
  },
  title: { fontSize: 14, fontWeight: 800, color: colors.text },
  note: { fontSize: 12, lineHeight: 1.45, color: colors.muted },
  buttons: { display: "flex", flexWrap: "wrap", gap: 8 },
  status: { fontSize: 13, lineHeight: 1.45, color: colors.accent, overflowWrap: "anywhere" },
  row: { display: "flex", flexWrap: "wrap", justifyContent: "space-between", gap: "2px 12px" },
  label: { fontSize: 13, fontWeight: 700, color: colors.text },
  value: { fontSize: 12, color: colors.text },
}));
