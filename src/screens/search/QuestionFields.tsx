/** What is searched and what takes its place. */
import { useLayoutEffect, useRef } from "react";
import { Button } from "../../ui/controls/Button.tsx";
import { TextField } from "../../ui/controls/TextField.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import type { SearchPanelState } from "./panel-state.ts";
import { replaceCurrent } from "./replace-actions.ts";
import type { SearchSession } from "./search-session.ts";

interface QuestionFieldsProps {
  session: SearchSession;
  state: SearchPanelState;
}

/** The fields stand first for the Tab key, and their switches beside them. */
const FIELDS = {
  display: "grid",
  gridTemplateColumns: "minmax(0, 1fr) auto auto auto",
  flex: "none",
  gap: "8px 2px",
} as const;
const REPLACEMENT = { gridArea: "2 / 1 / auto / span 3" } as const;

export function QuestionFields({ session, state }: QuestionFieldsProps) {
  const { fields, replacement, preserveCase } = state;
  const query = useRef<HTMLInputElement>(null);
  // What is typed next is another question.
  useLayoutEffect(() => query.current?.select(), []);
  return (
    <div style={FIELDS}>
      <TextField
        ref={query}
        autoFocus
        mono
        label="Kata atau pola yang dicari"
        placeholder="Cari…"
        enterKeyHint="search"
        value={fields.query}
        onChange={(query) => session.edit({ query })}
        onSubmit={() => void session.submit()}
        onSubmitBack={() => void session.submit(-1)}
      />
      <div style={REPLACEMENT}>
        <TextField
          mono
          label="Teks pengganti, boleh kosong untuk menghapus hasil"
          placeholder={fields.regex ? "Ganti dengan… ($1 untuk grup)" : "Ganti dengan…"}
          value={replacement}
          enterKeyHint="go"
          onChange={(replacement) => session.set({ replacement })}
          onSubmit={() => void replaceCurrent(session)}
        />
      </div>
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
      <Toggle
        glyph="AB"
        label="Pertahankan pola huruf hasil"
        on={preserveCase}
        onPress={() => session.set({ preserveCase: !preserveCase })}
      />
    </div>
  );
}

interface ToggleProps {
  glyph: string;
  label: string;
  on: boolean;
  onPress: () => void;
}

/** Stands beside a field; the keyboard stays as it is. */
function Toggle({ glyph, on, ...rest }: ToggleProps) {
  return (
    <Button
      {...rest}
      kind="quiet"
      inBar
      keepFocus
      selected={on}
      style={{ padding: 0, fontFamily: `${monoFamily()}, monospace` }}
    >
      {glyph}
    </Button>
  );
}
