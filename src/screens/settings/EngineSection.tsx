/** Which engine runs, and the ways to another one. */
import { useState } from "react";
import { reasonOf } from "../../platform/failure.ts";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { ResultLine } from "../../ui/controls/ResultLine.tsx";
import { Section } from "../../ui/controls/Section.tsx";
import { Spinner } from "../../ui/controls/Spinner.tsx";
import { confirmAppDialog } from "../../ui/dialog/queue.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import {
  type EngineResult,
  type EngineState,
  importEngineFromPicker,
  switchToBundledEngine,
  useEngineState,
} from "../../workspace/store.ts";
import { Action, Card, Hint, Row } from "./controls.tsx";

export function EngineSection() {
  const engine = useEngineState();
  const [busy, setBusy] = useState(false);
  const [result, setResult] = useState<EngineResult | null>(null);

  async function run(operation: () => Promise<EngineResult>, failure: string): Promise<void> {
    setBusy(true);
    try {
      const ended = await operation();
      setResult(ended.cancelled ? null : ended);
    } catch (error) {
      setResult({ ok: false, message: failure + reasonOf(error) });
    }
    setBusy(false);
  }

  function importPackage(): void {
    setResult(null);
    void run(importEngineFromPicker, "Impor engine gagal: ");
  }

  async function dropPackage(title: string, confirmText: string): Promise<void> {
    const message = "Paket hasil impor dilepas. Berkas proyek tidak berubah.";
    if (!(await confirmAppDialog({ title, message, confirmText }))) return;
    await run(switchToBundledEngine, "Gagal kembali ke engine bawaan: ");
  }

  return (
    <Section title="Engine Kawung">
      <EngineCard {...engine} />
      <ImportButton busy={busy} onPress={importPackage} />
      {engine.source === "impor" ? (
        <Action
          text="Kembali ke engine bawaan"
          disabled={busy}
          onPress={() => dropPackage("Kembali ke engine bawaan?", "Kembalikan")}
        />
      ) : null}
      {engine.unused ? (
        <Action
          text="Hapus paket tersimpan"
          disabled={busy}
          onPress={() => dropPackage("Hapus paket tersimpan?", "Hapus")}
        />
      ) : null}
      {result ? <ResultLine {...result} /> : null}
      <Hint text="Paket diperiksa dan diuji dulu. Gagal: engine sebelumnya tetap aktif. Dokumentasi dalam ZIP tidak dimuat." />
    </Section>
  );
}

function EngineCard({ source, version, meta, unused }: EngineState) {
  return (
    <Card>
      <Row label="Aktif" value={source === "impor" ? "Paket hasil impor" : "Bawaan aplikasi"} />
      <Row label="Versi" value={version} />
      {meta ? (
        <>
          <Row label="Paket" value={`${meta.packageName} ${meta.version}`} />
          <Row label="Arsip" value={meta.namaArsip} />
          <Row
            label="Berkas engine"
            value={`${meta.fileCount} (${meta.ignoredCount} berkas lain diabaikan)`}
          />
          <Row
            label="Disimpan"
            value={
              meta.persisted ? "ya, tetap aktif setelah dibuka ulang" : "tidak: hanya sesi ini"
            }
          />
        </>
      ) : null}
      {unused ? (
        <Row label="Tersimpan, tidak dipakai" value={`${unused.name}. ${unused.reason}`} />
      ) : null}
    </Card>
  );
}

function ImportButton({ busy, onPress }: { busy: boolean; onPress: () => void }) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      disabled={busy}
      onPress={onPress}
      pressedOpacity={0.6}
      style={busy ? { ...styles.primary, opacity: 0.6 } : styles.primary}
    >
      {busy ? (
        <Spinner color={colors.onAccent} size={20} />
      ) : (
        <Icon name="upload-file" size={20} color={colors.onAccent} />
      )}
      {busy ? "Memeriksa paket…" : "Impor paket engine (.zip)"}
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => ({
  primary: {
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    boxSizing: "border-box",
    minHeight: 52,
    padding: "8px 12px",
    borderRadius: 12,
    backgroundColor: colors.accent,
    color: colors.onAccent,
    fontSize: 14,
    fontWeight: 900,
  },
}));
