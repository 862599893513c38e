/** What the IDE knows of the project that is open: trust, figures, and the way back to the example. */
import { useMemo } from "react";
import { formatBytes, formatCount } from "../../platform/numbers.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Section } from "../../ui/controls/Section.tsx";
import { saveText, storageStats, useWorkspace } from "../../workspace/store.ts";
import { confirmReset, confirmTrust } from "../workspace-questions.ts";
import { Card, Row } from "./controls.tsx";

/**
 * Trust can be given here but not taken back: the button is drawn only while `trusted` is false.
 * Pressing it calls `confirmTrust`, and the new state arrives through `useWorkspace`, not through
 * a return value.
 */
export function TrustSection() {
  const { workspaceName, trusted } = useWorkspace(({ workspaceName, trusted }) => ({
    workspaceName,
    trusted,
  }));
  return (
    <Section title="Kepercayaan workspace">
      <Card>
        <Row label="Workspace" value={workspaceName} />
        <Row
          label="Status"
          value={
            trusted
              ? "dipercaya — kode boleh dijalankan"
              : "belum dipercaya — Jalankan, kwg, dan Pratinjau ditahan"
          }
        />
        {trusted ? null : <Button onPress={confirmTrust}>Percayai workspace ini</Button>}
      </Card>
    </Section>
  );
}

/**
 * The figures come from `storageStats`, which gets no arguments, so nothing in the call shows what
 * they depend on; the dependency list has to say it. React compares those entries by identity:
 * files changed inside the same array or object would leave the old figures on view.
 */
export function StorageSection() {
  // `files` and `skippedFiles` are picked although they are never drawn: they tell `useMemo` when
  // to count again. `save` is drawn but isn't a dependency, so a change of the save state alone
  // redraws the status row without a new count.
  const { files, skippedFiles, workspaceName, save } = useWorkspace(
    ({ files, skippedFiles, workspaceName, save }) => ({
      files,
      skippedFiles,
      workspaceName,
      save,
    }),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the figures follow these three
  const stats = useMemo(storageStats, [files, skippedFiles, workspaceName]);
  // The status row falls back to "gagal" when `saveText` gives an empty text, hence `||` and not
  // `??`. The reset button only hands its warning to `confirmReset`; nothing is deleted in this
  // component itself.
  return (
    <Section title="Penyimpanan">
      <Card>
        <Row
          label="Berkas terindeks"
          value={`${formatCount(stats.indexedFiles)} berkas · ${formatBytes(stats.indexedBytes)} di luar folder dilipat`}
        />
        <Row label="Dibuka editor" value={`${formatCount(stats.editorFiles)} berkas`} />
        <Row
          label="Tidak dibuka editor"
          value={`${formatCount(stats.skippedEntries)} entri (biner/besar/folder dilipat; isinya tetap di disk)`}
        />
        <Row label="Lokasi" value="penyimpanan lokal aplikasi" />
        <Row label="Status" value={saveText(save, "tersimpan") || "gagal"} />
      </Card>
      <Button
        kind="destructiveChoice"
        onPress={() =>
          confirmReset(
            "Semua berkas workspace aktif terhapus permanen dan diganti dengan proyek contoh. Tindakan ini tidak bisa diurungkan.",
          )
        }
      >
        Reset workspace ke proyek contoh
      </Button>
    </Section>
  );
}
