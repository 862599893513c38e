/** What is searched and what takes its place. */
import type { ReactNode } from "react";
import { PLAIN_INPUT } from "../../ui/controls/plain-input.ts";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, TOUCH, useIdeStyles } from "../../ui/theme/theme.ts";
import { Toggle } from "./PanelControls.tsx";
import type { SearchPanelState } from "./panel-state.ts";
import type { SearchSession } from "./search-session.ts";

interface QuestionFieldsProps {
  session: SearchSession;
  state: SearchPanelState;
}

export function QuestionFields({ session, state }: QuestionFieldsProps) {
  const { styles } = useIdeStyles(createStyles);
  const { fields, replacement, preserveCase } = state;
  const input = { ...styles.input, fontFamily: `${monoFamily()}, monospace` };
  return (
    <div style={styles.fields}>
      <FieldRow onSubmit={() => void session.submit()}>
        <input
          // biome-ignore lint/a11y/noAutofocus: the panel is opened to type into it
          autoFocus
          {...PLAIN_INPUT}
          aria-label="Kata atau pola yang dicari"
          placeholder="Cari…"
          enterKeyHint="search"
          value={fields.query}
          onChange={(event) => session.edit({ query: event.target.value })}
          style={input}
        />
        <Toggle
          glyph="Aa"
          label="Peka huruf besar dan kecil"
          on={fields.caseSensitive}
          onPress={() => session.edit({ caseSensitive: !fields.caseSensitive })}
        />
        <Toggle
          glyph="W"
          label="Kata utuh saja"
          on={fields.wholeWord}
          onPress={() => session.edit({ wholeWord: !fields.wholeWord })}
        />
        <Toggle
          glyph=".*"
          label="Ekspresi reguler (regex)"
          on={fields.regex}
          onPress={() => session.edit({ regex: !fields.regex })}
        />
      </FieldRow>
      <FieldRow>
        <input
          {...PLAIN_INPUT}
          aria-label="Teks pengganti, boleh kosong untuk menghapus hasil"
          placeholder={fields.regex ? "Ganti dengan… ($1 untuk grup)" : "Ganti dengan…"}
          enterKeyHint="done"
          value={replacement}
          onChange={(event) => session.set({ replacement: event.target.value })}
          style={input}
        />
        <Toggle
          glyph="AB"
          label="Pertahankan pola huruf hasil"
          on={preserveCase}
          onPress={() => session.set({ preserveCase: !preserveCase })}
        />
      </FieldRow>
    </div>
  );
}

/** The keyboard's own submit key arrives as the form's submission. */
function FieldRow({ onSubmit, children }: { onSubmit?: () => void; children: ReactNode }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <form
      style={styles.row}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit?.();
      }}
    >
      {children}
    </form>
  );
}

const createStyles = styleFactory((colors) => ({
  fields: { display: "flex", flexDirection: "column", flex: "none", gap: 8 },
  row: { display: "flex", gap: 2 },
  input: {
    flex: 1,
    minWidth: 0,
    boxSizing: "border-box",
    minHeight: TOUCH,
    padding: "0 12px",
    borderRadius: 9,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.canvas,
    color: colors.text,
    fontSize: 14,
  },
}));
