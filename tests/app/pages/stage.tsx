/**
 * The app's own frame around screens that exist only for the tests: they open prompts and menus and
 * count how often they render. Tests reach into the page through `window.stage`.
 */
import "../../../src/ui/base.css";
import { useEffect, useState } from "react";
import * as RootLayout from "../../../src/app/RootLayout.tsx";
import { createRouteTable, startRouter } from "../../../src/app/router.tsx";
import * as TabLayout from "../../../src/app/TabLayout.tsx";
import { getInsets } from "../../../src/platform/insets.ts";
import * as navigation from "../../../src/platform/navigation.ts";
import { createStore, useStore } from "../../../src/platform/store.ts";
import { Button } from "../../../src/ui/controls/Button.tsx";
import { IdeMark } from "../../../src/ui/controls/IdeMark.tsx";
import { SectionLabel } from "../../../src/ui/controls/SectionLabel.tsx";
import { NamePrompt } from "../../../src/ui/dialog/NamePrompt.tsx";
import { OverflowMenu } from "../../../src/ui/dialog/OverflowMenu.tsx";
import * as dialogs from "../../../src/ui/dialog/queue.ts";
import { SafeArea } from "../../../src/ui/layout/SafeArea.tsx";
import { leaveScreens, returnToScreens } from "../begin-anew.ts";

const log: string[] = [];
const note = (text: string) => () => {
  log.push(text);
};

const ticks = createStore(0);

const stage = {
  ...dialogs,
  ...navigation,
  getInsets,
  log,
  note,
  /** While set, the documentation's program does not arrive. */
  offline: false,
  /** Changes a store that every test screen reads. */
  tick() {
    ticks.set(ticks.get() + 1);
  },
  async beginAnew() {
    await leaveScreens();
    log.length = 0;
    ticks.set(0);
    returnToScreens();
  },
};
declare global {
  interface Window {
    stage: typeof stage;
  }
}
window.stage = stage;

function Probe({ tab }: { tab: navigation.TabPath }) {
  const seen = useStore(ticks);
  const params = navigation.useRouteParams(tab);
  log.push(`render ${tab} ${seen}`);
  useEffect(() => {
    log.push(`mount ${tab}`);
    return note(`unmount ${tab}`);
  }, [tab]);
  navigation.useFocusEffect(tab, () => {
    log.push(`focus ${tab}`);
    return note(`blur ${tab}`);
  });
  return (
    <>
      <input aria-label={`isi ${tab}`} />
      <output>{`${seen} ${JSON.stringify(params)}`}</output>
    </>
  );
}

function Editor() {
  const [open, setOpen] = useState<"prompt" | "menu" | null>(null);
  const [error, setError] = useState<string | null>(null);
  const close = (name: string) => () => {
    log.push(`close ${name}`);
    setOpen(null);
  };
  return (
    <>
      <button type="button" onClick={() => setOpen("prompt")}>
        tanya
      </button>
      <button type="button" onClick={() => setOpen("menu")}>
        menu
      </button>
      <textarea aria-label="kode" />
      <NamePrompt
        visible={open === "prompt"}
        title="Berkas baru"
        hint="Jalur dari akar proyek."
        initial="utama.indo"
        error={error}
        onSubmit={(text) => {
          log.push(`submit ${text}`);
          setError("Sudah ada.");
        }}
        onClose={close("prompt")}
      />
      <OverflowMenu
        visible={open === "menu"}
        onClose={close("menu")}
        items={[
          { icon: "settings", label: "Setelan", onPress: () => navigation.push("/settings") },
          {
            icon: "delete",
            label: "Hapus",
            hint: "Tidak bisa diurungkan",
            onPress: () => {
              log.push("hapus");
              dialogs.noticeAppDialog("Terhapus");
            },
          },
        ]}
      />
    </>
  );
}

function Settings() {
  return (
    <SafeArea style={{ padding: 16, gap: 16 }}>
      <h1>Setelan</h1>
      <IdeMark />
      <SectionLabel eyebrow="Bagian" title="Tampilan" action="Ubah" onAction={note("ubah")} />
      <SectionLabel title="Polos" />
      <div style={{ display: "flex" }}>
        <Button icon="refresh" label="Segarkan" onPress={note("segarkan")} />
        <Button icon="delete" label="Buang" onPress={note("buang")} disabled />
      </div>
    </SafeArea>
  );
}

const ctx = createRouteTable({
  _layout: () => RootLayout,
  "(tabs)/_layout": () => TabLayout,
  "(tabs)/index": () => ({ default: Editor }),
  "(tabs)/projects": () => ({ default: () => <Probe tab="/projects" /> }),
  "(tabs)/console": () => ({ default: () => <Probe tab="/console" /> }),
  "(tabs)/terminal": () => ({ default: () => <Probe tab="/terminal" /> }),
  "(tabs)/docs": async () => {
    if (stage.offline) throw new Error("offline");
    return { default: () => <Probe tab="/docs" /> };
  },
  settings: () => ({ default: Settings }),
});
const container = document.getElementById("app");
if (container) startRouter(ctx, container);
