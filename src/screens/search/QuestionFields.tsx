/** What is searched and what takes its place. */
import { Button } from "../../ui/controls/Button.tsx";
import { TextField } from "../../ui/controls/TextField.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import type { SearchPanelState } from "./panel-state.ts";
import type { SearchSession } from "./search-session.ts";

interface QuestionFieldsProps {
  session: SearchSession;
  state: SearchPanelState;
}

const FIELDS = { display: "flex", flexDirection: "column", flex: "none", gap: 8 } as const;
const ROW = { display: "flex", gap: 2 } as const;

export function QuestionFields({ session, state }: QuestionFieldsProps) {
  const { fields, replacement, preserveCase } = state;
  return (
    <div style={FIELDS}>
      <div style={ROW}>
        <TextField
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
      </div>
      <div style={ROW}>
        <TextField
          mono
          label="Teks pengganti, boleh kosong untuk menghapus hasil"
          placeholder={fields.regex ? "Ganti dengan… ($1 untuk grup)" : "Ganti dengan…"}
          value={replacement}
          onChange={(replacement) => session.set({ replacement })}
        />
        <Toggle
          glyph="AB"
          label="Pertahankan pola huruf hasil"
          on={preserveCase}
          onPress={() => session.set({ preserveCase: !preserveCase })}
        />
      </div>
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
