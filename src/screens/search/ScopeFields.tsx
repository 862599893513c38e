/** Which files are searched. */
import { Button } from "../../ui/controls/Button.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { TextField } from "../../ui/controls/TextField.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { SearchPanelState } from "./panel-state.ts";
import {
  MAX_LISTED_FILES,
  SEARCH_SCOPE_LABELS,
  type SearchScope,
  toggleSelectedPath,
} from "./search-panel-model.ts";
import type { SearchPanelOwner, SearchSession } from "./search-session.ts";

interface ScopeFieldsProps {
  session: SearchSession;
  state: SearchPanelState;
  owner: SearchPanelOwner;
}

const SCOPES: readonly SearchScope[] = ["aktif", "dipilih", "workspace"];

export function ScopeFields({ session, state, owner }: ScopeFieldsProps) {
  const { styles } = useIdeStyles(createStyles);
  const { scope, fields } = state;
  return (
    <div style={styles.fields}>
      <div role="radiogroup" aria-label="Cakupan pencarian" style={styles.scopes}>
        {SCOPES.map((key) => (
          <Button
            key={key}
            kind="toggle"
            inBar
            role="radio"
            selected={key === scope}
            label={`Cakupan ${SEARCH_SCOPE_LABELS[key]}`}
            onPress={() => session.choose({ scope: key })}
            keepFocus
            style={styles.scope}
          >
            {SEARCH_SCOPE_LABELS[key]}
          </Button>
        ))}
      </div>
      <div style={styles.filters}>
        <FilterInput
          title="Ekstensi (kosong = semua)"
          label="Filter ekstensi, pisahkan koma; kosong = semua"
          placeholder="indo, ts, md"
          value={fields.extensions}
          onChange={(extensions) => session.edit({ extensions })}
        />
        <FilterInput
          title="Abaikan folder"
          label="Folder tambahan yang diabaikan, pisahkan dengan koma"
          placeholder="build, generated"
          value={fields.excludedDirs}
          onChange={(excludedDirs) => session.edit({ excludedDirs })}
        />
      </div>
      {scope === "dipilih" ? <FileChecklist session={session} state={state} owner={owner} /> : null}
    </div>
  );
}

interface FilterInputProps {
  title: string;
  label: string;
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
}

function FilterInput({ title, label, placeholder, value, onChange }: FilterInputProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div style={styles.filter}>
      <span style={styles.filterTitle}>{title}</span>
      <TextField inBar label={label} placeholder={placeholder} value={value} onChange={onChange} />
    </div>
  );
}

function FileChecklist({ session, state, owner }: ScopeFieldsProps) {
  const { styles } = useIdeStyles(createStyles);
  const { files, activePath } = owner;
  const selected = new Set(state.selectedPaths);
  const selectedCount = files.filter(({ path }) => selected.has(path)).length;
  const select = (selectedPaths: readonly string[]) => session.choose({ selectedPaths });
  return (
    <section>
      <div style={styles.listHeader}>
        <h3 style={styles.listTitle}>
          Berkas dipilih ({selectedCount} dari {files.length})
        </h3>
        <Button
          kind="quiet"
          inBar
          keepFocus
          label="Centang semua berkas"
          onPress={() => select(files.map(({ path }) => path))}
        >
          Semua
        </Button>
        <Button
          kind="quiet"
          inBar
          keepFocus
          label="Hapus semua centang berkas"
          onPress={() => select([])}
        >
          Bersihkan
        </Button>
      </div>
      {files.slice(0, MAX_LISTED_FILES).map(({ path }) => (
        <FileCheck
          key={path}
          path={path}
          checked={selected.has(path)}
          active={path === activePath}
          onPress={() => select(toggleSelectedPath(state.selectedPaths, path))}
        />
      ))}
      {files.length > MAX_LISTED_FILES ? (
        <p style={styles.rest}>
          {`Menampilkan ${MAX_LISTED_FILES} berkas pertama dari ${files.length}; pencarian tetap mencakup semua yang dicentang.`}
        </p>
      ) : null}
    </section>
  );
}

interface FileCheckProps {
  path: string;
  checked: boolean;
  active: boolean;
  onPress: () => void;
}

function FileCheck({ path, checked, active, onPress }: FileCheckProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      aria-label={`Sertakan berkas ${path}`}
      onPress={onPress}
      keepFocus
      style={styles.check}
    >
      <Icon
        name={checked ? "check-box" : "check-box-outline-blank"}
        size={20}
        color={checked ? colors.accent : colors.muted}
      />
      <span style={styles.checkPath}>
        {path}
        {active ? "  · aktif" : ""}
      </span>
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => ({
  fields: { display: "flex", flexDirection: "column", gap: 8 },
  scopes: { display: "flex", flexWrap: "wrap", gap: 6 },
  scope: { flex: "1 1 auto", padding: "0 6px", fontSize: 12, overflowWrap: "normal" },
  filters: { display: "flex", alignItems: "end", gap: 8 },
  filter: { display: "flex", flexDirection: "column", flex: 1, gap: 4, minWidth: 0 },
  filterTitle: { fontSize: 11, color: colors.muted },
  listHeader: { display: "flex", alignItems: "center" },
  listTitle: { flex: 1, fontSize: 12, fontWeight: 800, color: colors.text },
  check: {
    display: "flex",
    alignItems: "center",
    gap: 10,
    width: "100%",
    minHeight: 44,
    contentVisibility: "auto",
    containIntrinsicHeight: "auto 44px",
  },
  checkPath: {
    flex: 1,
    minWidth: 0,
    fontSize: 13,
    color: colors.text,
    overflowWrap: "anywhere",
    whiteSpace: "pre-wrap",
  },
  rest: { padding: "6px 0", fontSize: 12, lineHeight: "17px", color: colors.muted },
}));
