/** Shows what "Ganti semua" would write, before anything is written. */
import { Modal } from "../../platform/modal.tsx";
import type { DiffBlock, PlannedFile, ReplacePlan } from "../../search/replace-plan.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { WideCard } from "../../ui/dialog/WideCard.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { FileHeading, SkippedList } from "./PanelControls.tsx";

interface ReplacePreviewProps {
  plan: ReplacePlan | null;
  /** Why the plan could not be carried out. */
  error: string | null;
  busy: boolean;
  onClose: () => void;
  onConfirm: () => void;
}

const MAX_PREVIEW_FILES = 50;

export function ReplacePreview({ plan, onClose, ...rest }: ReplacePreviewProps) {
  return (
    <Modal visible={plan !== null} fade onBack={onClose}>
      {plan ? <PreviewCard plan={plan} onClose={onClose} {...rest} /> : null}
    </Modal>
  );
}

function PreviewCard({
  plan,
  error,
  busy,
  onClose,
  onConfirm,
}: ReplacePreviewProps & { plan: ReplacePlan }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { perFile, totalCount, changedFileCount, skipped } = plan;
  const skippedText = skipped.length > 0 ? ` · ${skipped.length} berkas dilewati` : "";
  const confirm = confirmTexts(plan, error, busy);
  return (
    <WideCard label="Pratinjau Ganti Semua">
      <header style={styles.header}>
        <Icon name="difference" size={20} color={colors.accent} />
        <h2 style={styles.title}>Pratinjau Ganti Semua</h2>
        <Button icon="close" label="Batalkan ganti semua" disabled={busy} onPress={onClose} />
      </header>
      <div style={styles.body}>
        <p style={styles.summary}>
          {totalCount} hasil di {changedFileCount} berkas akan diganti{skippedText}. Belum ada yang
          diubah.
        </p>
        {error === null ? null : (
          <p role="alert" style={styles.error}>
            {error}
          </p>
        )}
        {perFile.slice(0, MAX_PREVIEW_FILES).map((file) => (
          <FilePreview key={file.path} file={file} />
        ))}
        {changedFileCount > MAX_PREVIEW_FILES ? (
          <p style={styles.rest}>
            {`Pratinjau menampilkan ${MAX_PREVIEW_FILES} berkas pertama dari ${changedFileCount}; tombol Terapkan tetap mengganti semua ${totalCount} hasil di ${changedFileCount} berkas.`}
          </p>
        ) : null}
        <SkippedList skipped={skipped} />
      </div>
      <div style={styles.buttons}>
        <Button
          once
          keepFocus
          label="Batal, jangan ganti apa pun"
          kind="cancel"
          disabled={busy}
          style={{ flex: 1 }}
          onPress={onClose}
        >
          Batal
        </Button>
        <Button
          once
          keepFocus
          kind="primary"
          label={confirm.label}
          onPress={onConfirm}
          style={{ flex: 1 }}
        >
          {confirm.text}
        </Button>
      </div>
    </WideCard>
  );
}

function confirmTexts(
  { totalCount, changedFileCount }: ReplacePlan,
  error: string | null,
  busy: boolean,
): { text: string; label?: string } {
  if (busy) return { text: "Menerapkan…" };
  if (error !== null) {
    return { text: "Perbarui pratinjau", label: "Buat pratinjau ulang dari isi terkini" };
  }
  const label = `Terapkan penggantian ${totalCount} hasil di ${changedFileCount} berkas`;
  return { text: "Terapkan", label };
}

function FilePreview({ file }: { file: PlannedFile }) {
  const { styles } = useIdeStyles(createStyles);
  const { path, count, diffPreview, diffTruncated, totalDiffLines } = file;
  return (
    <section style={styles.file}>
      <FileHeading path={path} count={count} />
      {diffPreview.map((block) => (
        <Block key={block.line} block={block} />
      ))}
      {diffTruncated ? (
        <p style={styles.rest}>
          …dan {totalDiffLines - diffPreview.length} kelompok baris berubah lainnya di berkas ini.
        </p>
      ) : null}
    </section>
  );
}

function Block({ block: { line, before, after } }: { block: DiffBlock }) {
  const { styles } = useIdeStyles(createStyles);
  const font = { fontFamily: `${monoFamily()}, monospace` };
  return (
    <div style={styles.block}>
      <span style={styles.line}>Baris {line}</span>
      <span style={{ ...styles.removed, ...font }}>− {before}</span>
      <span style={{ ...styles.added, ...font }}>+ {after}</span>
    </div>
  );
}

const createStyles = styleFactory((colors) => {
  const code = {
    padding: "2px 8px",
    fontSize: 12,
    lineHeight: "18px",
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
  } as const;
  return {
    header: {
      display: "flex",
      alignItems: "center",
      flex: "none",
      gap: 10,
      padding: "4px 4px 4px 14px",
      borderBottom: `1px solid ${colors.line}`,
    },
    title: { flex: 1, fontSize: 15, fontWeight: 800, color: colors.text },
    body: { flex: 1, minHeight: 0, padding: "12px 14px", overflowY: "auto" },
    summary: { fontSize: 13, lineHeight: "19px", color: colors.text },
    error: { marginTop: 8, fontSize: 13, lineHeight: "19px", color: colors.coral },
    file: {
      contentVisibility: "auto",
      containIntrinsicHeight: "auto 160px",
      marginTop: 14,
    },
    block: { display: "flex", flexDirection: "column", marginTop: 6 },
    line: { padding: "2px 0", fontSize: 11, color: colors.muted },
    removed: { ...code, color: colors.diffDel, backgroundColor: colors.coralSoft },
    added: { ...code, color: colors.diffAdd, backgroundColor: colors.accentSoft },
    rest: { marginTop: 8, fontSize: 12, lineHeight: "17px", color: colors.muted },
    buttons: {
      display: "flex",
      flex: "none",
      gap: 10,
      padding: 12,
      borderTop: `1px solid ${colors.line}`,
    },
  };
});
