/** Which engine runs, and the ways to another one. */
import { useState } from "react";
import { reasonOf } from "../../platform/failure.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { ResultLine } from "../../ui/controls/ResultLine.tsx";
import { Section } from "../../ui/controls/Section.tsx";
import { Spinner } from "../../ui/controls/Spinner.tsx";
import { confirmAppDialog } from "../../ui/dialog/queue.ts";
import { useIdeTheme } from "../../ui/theme/theme.ts";
import {
  type EngineResult,
  type EngineState,
  importEngineFromPicker,
  retryKeptEngine,
  switchToBundledEngine,
  useEngineState,
} from "../../workspace/store.ts";
import { Card, Hint, Row } from "./controls.tsx";

/**
 * Which buttons appear follows from the engine state in the store, not from the outcome of the
 * last operation. The local state holds only what belongs to this visit: whether an operation runs
 * and what the last one reported. All operations pass through `run`, so they share one busy flag
 * and one result line.
 */
export function EngineSection() {
  const engine = useEngineState();
  const [busy, setBusy] = useState(false);
  const [result, setResult] = useState<EngineResult | null>(null);

  // Operations report in two ways: by returning a result with its own message, or by throwing, and
  // then `failure` is put before the reason. Both end in `result`. Since what the operation throws
  // is caught here, callers may drop the promise.
  async function run(operation: () => Promise<EngineResult>, failure: string): Promise<void> {
    setBusy(true);
    try {
      const ended = await operation();
      // A cancelled operation leaves no line at all, neither success nor failure, and an earlier
      // outcome that was still on view goes too.
      setResult(ended.cancelled ? null : ended);
    } catch (error) {
      // The two texts are joined without a separator, so each `failure` must bring its own colon
      // and blank, as in "Impor engine gagal: ".
      setResult({ ok: false, message: failure + reasonOf(error) });
    }
    // Reached after success, cancelling and failure alike, because the catch above doesn't
    // rethrow. Without it every button of the section would stay disabled.
    setBusy(false);
  }

  function importPackage(): void {
    // The old outcome goes before the import starts, so that it can't be taken for the new one.
    // The other operations leave it in place until they end.
    setResult(null);
    void run(importEngineFromPicker, "Impor engine gagal: ");
  }

  // Serves two buttons, the return to the bundled engine and the removal of a kept package. Both
  // run `switchToBundledEngine`; only the title and the confirming word of the dialog differ.
  async function dropPackage(title: string, confirmText: string): Promise<void> {
    const message = "Paket hasil impor dilepas. Berkas proyek tidak berubah.";
    // A refusal returns before `run`, so the busy flag and the last result stay as they were.
    if (!(await confirmAppDialog({ title, message, confirmText }))) return;
    await run(switchToBundledEngine, "Gagal kembali ke engine bawaan: ");
  }

  // The return button depends on `source`, the retry and delete buttons on `unused`. The two
  // conditions are tested separately, so neither rules the other out here.
  return (
    <Section title="Engine Kawung">
      <EngineCard {...engine} />
      <ImportButton busy={busy} onPress={importPackage} />
      {engine.source === "impor" ? (
        <Button
          disabled={busy}
          onPress={() => dropPackage("Kembali ke engine bawaan?", "Kembalikan")}
        >
          Kembali ke engine bawaan
        </Button>
      ) : null}
      {engine.unused ? (
        <>
          <Button disabled={busy} onPress={() => run(retryKeptEngine, "Paket gagal dimulai: ")}>
            Coba lagi paket tersimpan
          </Button>
          <Button disabled={busy} onPress={() => dropPackage("Hapus paket tersimpan?", "Hapus")}>
            Hapus paket tersimpan
          </Button>
        </>
      ) : null}
      {result ? <ResultLine {...result} /> : null}
      <Hint text="Paket diperiksa dan diuji dulu. Gagal: engine sebelumnya tetap aktif. Dokumentasi dalam ZIP tidak dimuat." />
    </Section>
  );
}

/**
 * Takes the engine state spread into props. The package rows need `meta`, the last row needs
 * `unused`; source and version are shown in every case.
 */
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

/**
 * `busy` is the section's shared flag, not one of this button's own. While it is set, the spinner
 * takes the place of the icon.
 */
function ImportButton({ busy, onPress }: { busy: boolean; onPress: () => void }) {
  const { colors } = useIdeTheme();
  return (
    <Button
      kind="primary"
      icon={busy ? undefined : "upload-file"}
      disabled={busy}
      onPress={onPress}
    >
      {busy ? <Spinner color={colors.onAccent} size={20} /> : null}
      {busy ? "Memeriksa paket…" : "Impor paket engine (.zip)"}
    </Button>
  );
}
