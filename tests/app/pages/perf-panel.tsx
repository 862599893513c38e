/** The analysis panel in a pane of 600 pixels. The page's address says in which state it is. */
import "../../../src/ui/base.css";
import { createRoot } from "react-dom/client";
import { PerfPanel } from "../../../src/screens/preview/PerfPanel.tsx";
import { buildPerfReport } from "../../../src/screens/preview/performance.ts";

const isMeasuring = location.hash === "#mengukur";
const pressed: string[] = [];
const note = (text: string) => () => {
  pressed.push(text);
  document.title = pressed.join(" ");
};

createRoot(document.body).render(
  <div style={{ display: "flex", flexDirection: "column", height: 600 }}>
    <PerfPanel
      report={buildPerfReport([{ mode: "cold", totalMs: 1234, timestamp: 0 }])}
      status={isMeasuring ? "Mengukur…" : null}
      measuring={isMeasuring}
      canMeasure={!isMeasuring}
      isWeb={!isMeasuring}
      cacheAvailable={!isMeasuring}
      hasSamples={!isMeasuring}
      onReload={(mode) => note(mode)()}
      onCancel={note("batal")}
      onClearCache={note("cache")}
      onClearSamples={note("sampel")}
    />
  </div>,
);
