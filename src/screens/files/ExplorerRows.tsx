/** The rows of the file list. What they show changes seldom, so each renders only for itself. */
import { memo, type ReactNode } from "react";
import { formatCount } from "../../platform/numbers.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { useLongPress } from "../../ui/controls/long-press.ts";
import { Pressable, type PressableProps } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { isLink, type SkippedEntry } from "../../workspace/disk/disk-scan.ts";
import { baseName } from "../../workspace/model/path-name.ts";
import { MAX_RENDERED_SKIPPED } from "./explorer-rows.ts";
import { fileIcon } from "./file-icon.ts";

/** Below the name of a folder, in CSS pixels. */
const INDENT = 30;
/** Of all rows but those of files that the editor leaves alone. */
export const ROW_HEIGHT = 44;

/**
 * `isDir` decides which options are offered, so a row must tell it rightly.
 */
type AskOptions = (path: string, isDir: boolean) => void;

/**
 * The callbacks take the path as an argument. One function can thus serve all rows; a new closure
 * for each row would defeat `memo`, which compares props by identity.
 */
interface DirRowProps {
  dir: string;
  /**
   * At 0 the number is not drawn, but the label for screen readers still says it.
   */
  fileCount: number;
  collapsed: boolean;
  onToggle: (dir: string) => void;
  onOptions: AskOptions;
}

interface FileRowProps {
  file: string;
  active: boolean;
  onSelect: (path: string) => void;
  onOptions: AskOptions;
}

export function RootRow({ name }: { name: string }) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <div style={styles.root}>
      <Icon name="folder-open" size={20} color={colors.accent} />
      <h3 style={styles.rootName}>{name}</h3>
    </div>
  );
}

export const DirRow = memo(function DirRow({
  dir,
  fileCount,
  collapsed,
  onToggle,
  onOptions,
}: DirRowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  // `bdi` isolates the path from the direction of the text around it, so that a name written from
  // right to left does not disturb the row.
  return (
    <Row
      aria-label={`Folder ${dir}, ${fileCount} berkas`}
      aria-description={`Ketuk untuk ${collapsed ? "membuka" : "melipat"} folder, tekan lama atau tombol titik tiga untuk opsi folder`}
      aria-expanded={!collapsed}
      once
      onPress={() => onToggle(dir)}
      optionsLabel={`Opsi folder ${dir}`}
      onOptions={() => onOptions(dir, true)}
    >
      <Icon name={collapsed ? "chevron-right" : "expand-more"} size={18} color={colors.muted} />
      <span className="path-line" style={styles.dir}>
        <bdi>{dir}/</bdi>
      </span>
      {fileCount > 0 ? <span style={styles.count}>{formatCount(fileCount)}</span> : null}
    </Row>
  );
});

/**
 * When another file becomes active, `active` changes for the old and the new one. The other rows
 * keep their props and are not rendered again, as long as the callbacks stay the same functions.
 */
export const FileRow = memo(function FileRow({ file, active, onSelect, onOptions }: FileRowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  // There is one level of indent however deep the file lies: "src/a.ts" and "src/ui/a.ts" both get
  // it, "a.ts" does not. Only the last part of the path is drawn, so the labels carry the whole
  // path to tell files of the same name apart.
  return (
    <Row
      aria-label={`Buka ${file}`}
      aria-description="Tekan lama atau tombol titik tiga untuk opsi berkas"
      aria-current={active ? "page" : undefined}
      highlighted={active}
      indented={file.includes("/")}
      onPress={() => onSelect(file)}
      optionsLabel={`Opsi berkas ${file}`}
      onOptions={() => onOptions(file, false)}
    >
      <Icon name={fileIcon(file)} size={18} color={active ? colors.accent : colors.muted} />
      <span style={active ? styles.activeFile : styles.file}>{baseName(file)}</span>
    </Row>
  );
});

/** A folder whose content the IDE leaves alone has no size, and gets a folder's options. */
export const SkippedRow = memo(function SkippedRow({
  item,
  onOptions,
}: {
  item: SkippedEntry;
  onOptions: AskOptions;
}) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { path, reason, size } = item;
  // A link may lack a size as well, and must not pass for a folder: it gets a file's options. An
  // entry with a size is always a file here.
  const isDir = size === undefined && !isLink(item);
  const kind = isDir ? "folder" : "berkas";
  // A tap asks for the options too, as the editor does not open such an item.
  const ask = () => onOptions(path, isDir);
  // The size is compared with undefined and not tested for truth, so an empty file still shows "0
  // byte".
  return (
    <Row
      aria-label={`${path}: ${reason}`}
      aria-description={`Ketuk atau tekan lama untuk opsi ${kind}`}
      warning
      onPress={ask}
      optionsLabel={`Opsi ${kind} ${path}`}
      onOptions={ask}
    >
      <Icon name="block" size={18} color={colors.amber} />
      <span style={styles.texts}>
        <span style={{ ...styles.skippedPath, fontFamily: `${monoFamily()}, monospace` }}>
          {path}
        </span>
        <span style={styles.reason}>
          {reason}
          {size === undefined ? "" : ` · ${formatCount(size)} byte`}
        </span>
      </span>
    </Row>
  );
});

export function SkippedHeader({ count }: { count: number }) {
  const { styles } = useIdeStyles(createStyles);
  // Only words the limit; the rows themselves are not cut here. Exactly MAX_RENDERED_SKIPPED items
  // give no hint, one more does, and the title keeps the full count.
  const cut =
    count > MAX_RENDERED_SKIPPED
      ? ` Menampilkan ${MAX_RENDERED_SKIPPED} pertama; gunakan pencarian untuk mempersempit.`
      : "";
  return (
    <div style={styles.skippedHeader}>
      <h3 style={styles.skippedTitle}>Tidak dibuka editor ({count})</h3>
      <p style={styles.hint}>
        Berkas berikut tetap ada di disk dan dapat dikelola lewat Terminal sistem.{cut}
      </p>
    </div>
  );
}

export function NoteRow({ text }: { text: string }) {
  const { styles } = useIdeStyles(createStyles);
  return <p style={styles.note}>{text}</p>;
}

/**
 * What is not named here, such as `onPress` and the aria attributes, goes through to the Pressable
 * and so describes the main part of the row, not its button.
 */
interface RowProps extends PressableProps {
  highlighted?: boolean;
  warning?: boolean;
  /** Belongs to the folder above it. */
  indented?: boolean;
  /**
   * Required, because the button shows nothing but an icon and each row needs a name of its own
   * for it.
   */
  optionsLabel: string;
  onOptions: () => void;
  children: ReactNode;
}

/** A tap, a long press, and a button for those who know of no long press. */
function Row({
  highlighted,
  warning,
  indented,
  optionsLabel,
  onOptions,
  children,
  ...rest
}: RowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  // Highlighting wins where a row has both.
  const look = highlighted ? styles.highlighted : warning ? styles.warning : undefined;
  // Bound to the part around the Pressable alone: the button beside it already opens the same
  // options with a tap.
  const longPress = useLongPress(onOptions);
  return (
    <div style={{ ...styles.row, ...look }}>
      <div {...longPress} style={styles.held}>
        <Pressable
          {...rest}
          style={indented ? { ...styles.main, paddingLeft: INDENT } : styles.main}
        >
          {children}
        </Pressable>
      </div>
      <Button
        icon="more-vert"
        label={optionsLabel}
        onPress={onOptions}
        style={{ color: colors.muted }}
      />
    </div>
  );
}

const createStyles = styleFactory((colors) => {
  // For names that end in an ellipsis. This needs the hidden overflow and the single line
  // together, and `minWidth: 0` lets the flex item become narrower than its text. `as const` keeps
  // the values as literal types for the style objects that spread it.
  const oneLine = {
    flex: 1,
    minWidth: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  } as const;
  // The 44 in `row` appears as its least height and as the height assumed for a row not drawn yet;
  // both repeat ROW_HEIGHT and have to change with it, or the scroll position jumps as rows come
  // into view. "auto" lets the browser remember the real height once a row was drawn, which
  // matters for skipped rows, whose reason may wrap. `held` allows scrolling and pinching but no
  // zoom by double tap.
  return {
    root: { display: "flex", alignItems: "center", gap: 10, minHeight: ROW_HEIGHT, paddingLeft: 2 },
    rootName: { ...oneLine, fontSize: 14, fontWeight: 800, color: colors.text },
    // Rows outside the view cost nothing until they are scrolled to.
    row: {
      display: "flex",
      alignItems: "center",
      minHeight: 44,
      borderRadius: RADIUS.control,
      contentVisibility: "auto",
      containIntrinsicHeight: "auto 44px",
    },
    highlighted: { backgroundColor: colors.panelRaised },
    warning: { marginBottom: 6, backgroundColor: colors.amberSoft },
    held: { display: "flex", flex: 1, minWidth: 0, touchAction: "manipulation" },
    main: {
      display: "flex",
      alignItems: "center",
      flex: 1,
      gap: 10,
      minWidth: 0,
      minHeight: 44,
      paddingLeft: 8,
    },
    dir: { flex: 1, minWidth: 0, fontSize: 14, fontWeight: 700, color: colors.text },
    count: { flex: "none", fontSize: 12, color: colors.muted },
    file: { ...oneLine, fontSize: 14, color: colors.muted },
    activeFile: { ...oneLine, fontSize: 14, fontWeight: 700, color: colors.text },
    texts: { display: "flex", flexDirection: "column", flex: 1, minWidth: 0, padding: "6px 0" },
    skippedPath: { ...oneLine, fontSize: 12, color: colors.text },
    reason: { fontSize: 11, lineHeight: "15px", color: colors.muted, overflowWrap: "anywhere" },
    skippedHeader: {
      margin: "12px 0 8px",
      paddingTop: 12,
      borderTop: `1px solid ${colors.line}`,
    },
    skippedTitle: { fontSize: 13, fontWeight: 800, color: colors.amber },
    hint: { marginTop: 4, fontSize: 12, lineHeight: "17px", color: colors.muted },
    note: { padding: "12px 2px", fontSize: 12, lineHeight: "17px", color: colors.muted },
  };
});
