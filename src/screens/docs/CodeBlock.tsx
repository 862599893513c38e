/** An example, or what it gives, with a button to copy it and one to try it. */
import { useEffect, useState } from "react";
import { announce } from "../../platform/announcer.ts";
import { clipboard } from "../../platform/clipboard.ts";
import { Button } from "../../ui/controls/Button.tsx";
import type { IconName } from "../../ui/controls/Icon.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { RADIUS, styleFactory, useIdeStyles, useIdeTheme } from "../../ui/theme/theme.ts";
import type { DocCode, RunTag } from "./document.ts";
import { tryExample } from "./try-example.ts";

interface CodeBlockProps {
  block: DocCode;
  docId: string;
  /** Among the document's code blocks, from 1. */
  number: number;
}

type CopyState = "idle" | "copied" | "failed";

const RUN_LABELS: Record<RunTag, string> = {
  jalan: "dapat dijalankan",
  galat: "galat disengaja",
  ilustratif: "ilustratif",
};
const COPY_LOOKS: Record<CopyState, { icon: IconName; label: string }> = {
  idle: { icon: "content-copy", label: "Salin kode" },
  copied: { icon: "check", label: "Kode tersalin" },
  failed: { icon: "error-outline", label: "Gagal menyalin kode" },
};
const COPY_NOTICE_MS = 1500;
/** Its sentences are to be read, so they are wrapped as in the console. */
const REPORT = "Galat";
const ADDED = "tambahkan di bawah";

export function CodeBlock({ block, docId, number }: CodeBlockProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { x: code, b: label, run, tambah } = block;
  const isRunnable = run === "jalan";
  const hint = tambah ? ADDED : run && RUN_LABELS[run];
  return (
    <figure style={styles.block}>
      <figcaption style={styles.header}>
        <span style={styles.labels}>
          <span style={styles.label}>{label || "Kawung"}</span>
          {hint ? (
            <span style={{ ...styles.hint, color: isRunnable ? colors.accent : colors.muted }}>
              {hint}
            </span>
          ) : null}
        </span>
        <CopyButton code={code} />
        {isRunnable ? (
          <Button
            kind="primary"
            icon="play-arrow"
            label="Coba di editor"
            onPress={() => void tryExample(docId, number, code)}
            once
            hitSlop={{ top: 6, bottom: 6 }}
            style={styles.try}
          >
            Coba
          </Button>
        ) : null}
      </figcaption>
      <pre
        className="selectable"
        style={{ ...styles.code, ...(label === REPORT && styles.report), fontFamily: monoFamily() }}
      >
        {code}
      </pre>
    </figure>
  );
}

function CopyButton({ code }: { code: string }) {
  const { colors } = useIdeTheme();
  const [state, setState] = useState<CopyState>("idle");
  const { icon, label } = COPY_LOOKS[state];

  useEffect(() => {
    if (state === "idle") return;
    const timer = setTimeout(() => setState("idle"), COPY_NOTICE_MS);
    return () => clearTimeout(timer);
  }, [state]);

  const tell = (outcome: CopyState) => {
    setState(outcome);
    announce(COPY_LOOKS[outcome].label);
  };
  const copy = () =>
    clipboard.writeText(code).then(
      () => tell("copied"),
      () => tell("failed"),
    );
  return (
    <Button
      icon={icon}
      label={label}
      onPress={copy}
      style={{ color: state === "failed" ? colors.amber : colors.muted }}
    />
  );
}

const createStyles = styleFactory((colors) => ({
  // Wider than the text around it: most lines of the examples fit a phone then.
  block: {
    margin: "0 -14px",
    overflow: "hidden",
    border: `1px solid ${colors.line}`,
    borderRadius: RADIUS.card,
    backgroundColor: colors.editor,
  },
  header: {
    display: "flex",
    alignItems: "center",
    gap: 8,
    minHeight: 44,
    padding: "0 6px 0 14px",
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
  },
  // On a narrow phone they stand below each other.
  labels: {
    display: "flex",
    flexWrap: "wrap",
    alignItems: "baseline",
    flex: 1,
    columnGap: 8,
    minWidth: 0,
  },
  label: {
    minWidth: 0,
    overflowWrap: "anywhere",
    fontSize: 13,
    fontWeight: 700,
    color: colors.text,
  },
  hint: { fontSize: 12 },
  try: { minHeight: 32, padding: "0 12px 0 8px", borderRadius: RADIUS.round },
  code: {
    margin: 0,
    padding: "12px 6px",
    overflowX: "auto",
    // Where a line goes on, the edge is lit; what scrolls along with the code covers it at the code's end.
    backgroundImage: [
      `linear-gradient(to left, ${colors.editor} 40%, transparent)`,
      `linear-gradient(to left, ${colors.muted}, transparent)`,
    ].join(),
    // Higher than the code: a line of its own height would shine through where pixels are divided.
    backgroundSize: "40px calc(100% + 4px), 10px 100%",
    backgroundPosition: "right center",
    backgroundRepeat: "no-repeat",
    backgroundAttachment: "local, scroll",
    fontSize: 12,
    lineHeight: 1.6,
    whiteSpace: "pre",
    color: colors.text,
  },
  report: { whiteSpace: "pre-wrap", overflowWrap: "anywhere" },
}));
