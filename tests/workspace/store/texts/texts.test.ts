// @test long
import { existsSync, lstatSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { setVisible } from "../../../platform/page-globals.ts";
import { type OpenStore, Phone } from "../open-store.ts";

const phone = new Phone();
const { terminal } = phone;
let store: OpenStore;

beforeEach(async () => {
  vi.useRealTimers();
  store = await phone.install({ "a.indo": "A", "d/b.md": "B", "c.md": "C" });
  await store.openFile("a.indo");
});

const history = async (path: string) => {
  const { listHistory } = await import("../../../../src/workspace/store/records/local-history.ts");
  return (await listHistory("Workspace", path)).map(({ text }) => text);
};

/** Another page takes this one's place. Before its channel is open, a page would not hear of that. */
async function loadAnother(): Promise<OpenStore> {
  await store.getDiskWorkspace()?.root.flush();
  return phone.load();
}

/** The editor that the user types into, without its screen. */
async function openEditor(path: string) {
  const { EditorCore } = await import("../../../../src/editor/editor-core.ts");
  const onChange = (text: string, isOngoing: boolean, seen: number) =>
    store.typeText(path, text, isOngoing, seen);
  const readText = () => store.getText(path);
  const editor = new EditorCore({ path, language: "Kawung", readOnly: false, readText, onChange });
  editor.open();
  return editor;
}

it("keeps a file's byte-order mark in front of whatever is written at its start", async () => {
  await store.setContent("a.indo", "\ufeffA");
  const editor = await openEditor("a.indo");
  expect(editor.text).toBe("A");
  for (const text of ["baris\nA", "", "b"]) {
    editor.applyLocalText(text);
    editor.flushCommit();
    editor.adopt();
    expect([editor.text, store.getText("a.indo")]).toEqual([text, `\ufeff${text}`]);
  }
});

describe("an edit", () => {
  it("is on disk at once, and one undo takes back what was typed together", async () => {
    vi.useFakeTimers();
    for (const text of ["Ax", "Axy", "Axyz"]) {
      expect(await store.setContent("a.indo", text)).toBe(true);
      vi.advanceTimersByTime(100);
    }
    vi.advanceTimersByTime(800);
    await store.setContent("a.indo", "Axyz!");
    expect(terminal.read("a.indo")).toBe("Axyz!");
    vi.useRealTimers();
    const steps = [];
    for (const step of [
      store.undoContent,
      store.undoContent,
      store.undoContent,
      store.redoContent,
    ]) {
      await step();
      const { canUndo, canRedo } = store.getState();
      steps.push([terminal.read("a.indo"), canUndo, canRedo]);
    }
    expect(steps).toEqual([
      ["Axyz", true, true],
      ["A", false, true],
      ["A", false, true],
      ["Axyz", true, true],
    ]);
  });

  it("asks the editors for their text first, and changes nothing when there is nothing new", async () => {
    const unregister = store.registerEditorFlusher("a.indo", async () => {
      unregister();
      await store.setContent("a.indo", "diketik");
    });
    await store.undoContent();
    expect(terminal.read("a.indo")).toBe("A");
    const { textVersion } = store.getState();
    expect(await store.setContent("a.indo", "A")).toBe(true);
    expect(store.getState().textVersion).toBe(textVersion);
  });
});

it("a long text that is being typed is written now and then, and at once for whoever needs the file", async () => {
  const long = "baris yang panjang\n".repeat(3000);
  terminal.write("panjang.md", long);
  await store.refreshFromDisk();
  const request = vi.spyOn(globalThis, "fetch");
  const saves = () => request.mock.calls.filter(([to]) => String(to).includes("/upload?")).length;
  const type = (word: string) => store.typeText("panjang.md", long + word);
  const isWritten = (word: string) =>
    vi.waitFor(() => expect(terminal.read("panjang.md")).toBe(long + word), 30_000);
  vi.useFakeTimers({ toFake: ["performance"] });
  type("satu");
  await isWritten("satu");
  await store.editsSaved();
  const before = saves();
  type("satu dua");
  // Whatever is sent at once is sent by then, and no timer has come up.
  for (let i = 0; i < 100; i++) await null;
  expect(saves()).toBe(before);
  await store.editsSaved();
  expect(terminal.read("panjang.md")).toBe(`${long}satu dua`);
  type("satu dua tiga");
  await isWritten("satu dua tiga");
});

it("what an editor still holds is in its file when another page takes this one's place", async () => {
  const editor = await openEditor("a.indo");
  editor.applyLocalText("kata terakhir");
  store = await loadAnother();
  expect(store.getText("a.indo")).toBe("kata terakhir");
});

describe("a file that the terminal has changed", () => {
  const conflict = () => store.getState().externalConflicts.get("a.indo");

  beforeEach(async () => {
    terminal.write("a.indo", "T");
    expect(await store.setContent("a.indo", "U")).toBe(false);
  });

  it("keeps both versions, shows the user's, and says so until the user has chosen", async () => {
    expect(conflict()).toEqual({ diskText: "T", editorText: "U" });
    expect([terminal.read("a.indo"), store.getText("a.indo")]).toEqual(["T", "U"]);
    await store.setContent("a.indo", "A");
    terminal.write("a.indo", "T2");
    await store.refreshFromDisk();
    expect(conflict()).toEqual({ diskText: "T2", editorText: "A" });
    expect(await store.setContent("d/b.md", "B2")).toBe(true);
    expect(store.getState()).toMatchObject({
      canUndo: true,
      save: { status: "error", message: expect.stringContaining("Konflik: a.indo") },
    });
    expect(["a.indo", "d/b.md", null].map(store.saveStatusOf)).toEqual(["error", "saved", "error"]);
    setVisible(false);
    await vi.waitFor(async () => expect(await history("a.indo")).toEqual(["A"]), 30_000);
  });

  it("leaves the user's typing to undo and redo, and the disk as it is", async () => {
    await store.setContent("a.indo", "U\nbaris");
    await store.undoContent();
    expect(conflict()).toEqual({ diskText: "T", editorText: "U" });
    await store.redoContent();
    expect(conflict()).toEqual({ diskText: "T", editorText: "U\nbaris" });
    expect(terminal.read("a.indo")).toBe("T");
  });

  it.each([
    ["disk", "T", "U2"],
    ["editor", "U2", "T"],
  ] as const)(
    "has the version of the %s once that is chosen, and one undo brings the other",
    async (choice, chosen, other) => {
      const editor = await openEditor("a.indo");
      // Typed a moment before the tap: it neither gets lost nor comes back over the choice.
      editor.applyLocalText("U2");
      expect(await store.resolveExternalConflict("a.indo", choice)).toEqual({ ok: true });
      editor.adopt();
      await store.editsSaved();
      expect([terminal.read("a.indo"), editor.text]).toEqual([chosen, chosen]);
      expect(store.getState().save.status).toBe("saved");
      await store.undoContent();
      expect(terminal.read("a.indo")).toBe(other);
      expect(await store.resolveExternalConflict("a.indo", choice)).toMatchObject({ ok: false });
    },
  );

  it("keeps what was typed last when another page takes this one's place", async () => {
    const editor = await openEditor("a.indo");
    editor.applyLocalText("kata terakhir");
    store = await loadAnother();
    expect(conflict()).toEqual({ diskText: "T", editorText: "kata terakhir" });
  });

  it("asks nothing any more when the terminal has written the user's version", async () => {
    terminal.write("a.indo", "U");
    await store.refreshFromDisk();
    expect(store.getState()).toMatchObject({
      externalConflicts: new Map(),
      save: { status: "saved" },
    });
    expect(await store.setContent("a.indo", "U2")).toBe(true);
  });

  it("is copied as the user sees it", async () => {
    expect(await store.duplicatePath("a.indo")).toMatchObject({ ok: true });
    expect(terminal.read("a salinan.indo")).toBe("U");
  });

  it("may be gone: the user's text is still shown, and can be written again", async () => {
    terminal.delete("a.indo");
    await store.refreshFromDisk();
    expect(conflict()).toEqual({ diskText: null, isDeleted: true, editorText: "U" });
    expect(store.getState().openTabs).toContain("a.indo");
    expect(await store.resolveExternalConflict("a.indo", "editor")).toEqual({ ok: true });
    expect(terminal.read("a.indo")).toBe("U");
    expect(store.getState().files).toContain("a.indo");
  });

  it.each([
    ["a folder", "a.indo/x.md"],
    ["called otherwise but for its capital letters", "A.indo"],
  ])("may be %s: the user's text finds another place", async (_what, path) => {
    expect(await store.otherPlaceFor("a.indo")).toBeNull();
    terminal.delete("a.indo");
    terminal.write(path, "x");
    const place = (await store.otherPlaceFor("a.indo")) ?? "";
    expect(await store.saveEditorVersionAs("a.indo", place)).toEqual({ ok: true });
    expect(terminal.read("a salinan.indo")).toBe("U");
    expect(store.getState()).toMatchObject({
      activePath: "a salinan.indo",
      openTabs: ["a salinan.indo"],
      externalConflicts: new Map(),
      save: { status: "saved" },
    });
  });

  it("may be gone for good: its tab closes, and the local history has the user's text", async () => {
    terminal.delete("a.indo");
    expect(await store.resolveExternalConflict("a.indo", "disk")).toEqual({ ok: true });
    expect(store.getState()).toMatchObject({ openTabs: [], externalConflicts: new Map() });
    await vi.waitFor(async () => expect(await history("a.indo")).toContain("U"), 30_000);
  });
});

it("goes through a link to the file that it names", async () => {
  symlinkSync("d/b.md", join(terminal.root, "tautan.md"));
  await store.refreshFromDisk();
  await store.openFile("tautan.md");
  store.typeText("tautan.md", "B2");
  await store.editsSaved();
  await store.setContent("tautan.md", "B3");
  expect(lstatSync(join(terminal.root, "tautan.md")).isSymbolicLink()).toBe(true);
  expect(terminal.read("d/b.md")).toBe("B3");
  expect(store.getState().externalConflicts).toEqual(new Map());
});

it("changes a link and the file that it names as one", async () => {
  symlinkSync("d/b.md", join(terminal.root, "tautan.md"));
  await store.refreshFromDisk();
  const changes = (before: string, after: string) =>
    ["tautan.md", "c.md", "d/b.md"].map((path) => ({ path, before, after }));
  terminal.write("c.md", "B");
  expect(await store.applyTextChanges(changes("B", "B2"))).toEqual({ ok: true });
  expect(await store.applyTextChanges(changes("B2", "B3").slice(0, 1))).toEqual({ ok: true });
  expect(lstatSync(join(terminal.root, "tautan.md")).isSymbolicLink()).toBe(true);
  expect([terminal.read("d/b.md"), terminal.read("c.md")]).toEqual(["B3", "B2"]);
});

it("does not make a folder anew that the terminal has deleted with its file", async () => {
  await store.openFile("d/b.md");
  terminal.delete("d");
  store.typeText("d/b.md", "diketik");
  await store.editsSaved();
  expect(existsSync(join(terminal.root, "d"))).toBe(false);
  const conflict = { diskText: null, isDeleted: true, editorText: "diketik" };
  expect(store.getState().externalConflicts.get("d/b.md")).toEqual(conflict);
  expect(await store.resolveExternalConflict("d/b.md", "editor")).toEqual({ ok: true });
  expect(terminal.read("d/b.md")).toBe("diketik");
});

it("saves what is typed into a tool's folder, of which no list is kept, as often as any other file", async () => {
  const path = "node_modules/alat/a.js";
  terminal.write(path, "1");
  await store.refreshFromDisk();
  await store.openFile(path);
  for (const text of ["12", "123"]) {
    expect(await store.setContent(path, text)).toBe(true);
    expect(terminal.read(path)).toBe(text);
  }
});

it("takes the same change on both sides for no conflict", async () => {
  terminal.write("a.indo", "sama");
  expect(await store.setContent("a.indo", "sama")).toBe(true);
});

it("shows the language server the same text as the user", async () => {
  const names = async () => (await store.lspSymbols("a.indo")).map(({ name }) => name);
  await store.setContent("a.indo", "fungsi satu() {}");
  expect(await names()).toEqual(["satu"]);
  terminal.write("a.indo", "fungsi terminal() {}");
  await store.setContent("a.indo", "fungsi dua() {}");
  expect(await names()).toEqual(["dua"]);
  await store.resolveExternalConflict("a.indo", "disk");
  expect(await names()).toEqual(["terminal"]);
  phone.fail({ call: "renameSync", code: "ENOSPC", path: "workspace/" });
  await store.setContent("a.indo", "fungsi tiga() {}");
  expect(await names()).toEqual(["tiga"]);
  await store.undoContent();
  expect(await names()).toEqual(["terminal"]);
});

describe("a disk that refuses a text", () => {
  it("gets it again later; until then the file is untouched and the text is shown", async () => {
    phone.fail({ call: "renameSync", code: "ENOSPC", path: "workspace/" });
    expect(await store.setContent("a.indo", "A2")).toBe(false);
    expect([terminal.read("a.indo"), store.getText("a.indo")]).toEqual(["A", "A2"]);
    expect(store.getState().save).toEqual({
      status: "error",
      message: expect.stringMatching(/^Gagal menyimpan a\.indo ke disk: .*habis\.$/),
    });
    await store.closeTab("a.indo");
    await store.openFile("a.indo");
    phone.heal();
    await store.editsSaved();
    expect(terminal.read("a.indo")).toBe("A2");
    expect(store.getState()).toMatchObject({ canUndo: true, save: { status: "saved" } });
  });

  it("does not keep a text that can never be written: undo leads back to the file", async () => {
    const long = "baris\n".repeat(400_000);
    await store.setContent("a.indo", "A2");
    expect(await store.setContent("a.indo", long)).toBe(false);
    await store.undoContent();
    expect([store.getText("a.indo"), store.getState().save.status]).toEqual(["A2", "saved"]);
    await store.redoContent();
    expect(store.getState().save.status).toBe("error");
    await store.undoContent();
    await store.undoContent();
    expect(terminal.read("a.indo")).toBe("A");
  });
});

describe("what is typed without a pause", () => {
  const isSaved = (text: string) =>
    vi.waitFor(() => expect(terminal.read("a.indo")).toBe(text), { timeout: 30_000 });

  it("is saved again and again, and one undo takes it all back", async () => {
    const editor = await openEditor("a.indo");
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    const type = (letters: string) => {
      for (const letter of letters) {
        editor.applyLocalText(editor.text + letter);
        vi.advanceTimersByTime(100);
      }
    };
    type("1234567890");
    expect(store.getText("a.indo")).toBe("A1234567890");
    type("1234567890x");
    vi.advanceTimersByTime(1000);
    type("besok");
    vi.useRealTimers();
    await store.editsSaved();
    expect(terminal.read("a.indo")).toBe("A12345678901234567890xbesok");
    for (const text of ["A12345678901234567890x", "A"]) {
      await store.undoContent();
      expect(terminal.read("a.indo")).toBe(text);
    }
  });

  it("is taken back line by line", async () => {
    const editor = await openEditor("a.indo");
    const lines = ["A satu", "dua", "", "  tiga empat"];
    for (const letter of lines.join("\n").slice(1)) editor.applyLocalText(editor.text + letter);
    for (const count of [3, 2, 1]) {
      await store.undoContent();
      expect(terminal.read("a.indo")).toBe(lines.slice(0, count).join("\n"));
    }
    await store.undoContent();
    expect(terminal.read("a.indo")).toBe("A");
  });

  it("never replaces what a program writes while it is on its way to the disk", async () => {
    phone.fail({ call: "chmodSync", append: join(terminal.root, "a.indo") });
    store.typeText("a.indo", "B");
    await store.editsSaved();
    expect(terminal.read("a.indo")).toBe("A+");
    expect(store.getState().externalConflicts.get("a.indo")).toEqual({
      diskText: "A+",
      editorText: "B",
    });
  });

  it("is saved by itself as soon as the disk has room again, and every file with it", async () => {
    phone.fail({ call: "renameSync", code: "ENOSPC", path: "workspace/" });
    expect(await store.setContent("a.indo", "A2")).toBe(false);
    expect(await store.setContent("c.md", "C2")).toBe(false);
    phone.heal();
    await isSaved("A2");
    await vi.waitFor(() => expect(store.getState().save.status).toBe("saved"), 30_000);
    expect(terminal.read("c.md")).toBe("C2");
  });
});

describe("a change of several files", () => {
  it("leaves what a program writes while the new texts go to the disk", async () => {
    phone.fail({ call: "fsyncSync", append: join(terminal.root, "d/b.md") });
    const result = await store.applyTextChanges([change("a.indo", "A"), change("d/b.md", "B")]);
    expect(result.ok).toBe(false);
    expect(all()).toBe("A,B+,C");
  });

  const change = (path: string, before: string) => ({ path, before, after: `${before}!` });
  const all = () => ["a.indo", "d/b.md", "c.md"].map((path) => terminal.read(path)).join();

  it("happens in all of them, each with one step back", async () => {
    expect(await store.applyTextChanges([change("a.indo", "A"), change("d/b.md", "B")])).toEqual({
      ok: true,
    });
    expect(all()).toBe("A!,B!,C");
    await store.undoContent("d/b.md");
    expect(all()).toBe("A!,B,C");
  });

  it.each([
    [
      "a path that comes twice",
      [change("d/b.md", "B"), change("d/b.md", "B")],
      "Perubahan ganda untuk d/b.md.",
    ],
    ["a missing file", [change("d/b.md", "B"), change("x.md", "")], "x.md sudah tidak ada."],
    ["another text", [change("d/b.md", "B"), change("c.md", "x")], "c.md berubah sejak pencarian."],
  ])("happens nowhere with %s", async (_name, changes, message) => {
    const result = await store.applyTextChanges(changes);
    expect(result).toEqual({ ok: false, message: expect.stringContaining(message) });
    expect(all()).toBe("A,B,C");
  });

  it("happens nowhere when the terminal was faster, or the disk refuses one of them", async () => {
    terminal.write("d/b.md", "T");
    const changes = [change("a.indo", "A"), change("d/b.md", "B"), change("c.md", "C")];
    expect(await store.applyTextChanges(changes)).toMatchObject({ ok: false });
    changes[1] = change("d/b.md", "T");
    phone.fail({ call: "renameSync", code: "EACCES", path: "workspace/d/" });
    expect(await store.applyTextChanges(changes)).toEqual({
      ok: false,
      message: "Gagal menulis d/b.md; perubahan lain dikembalikan.",
    });
    expect(all()).toBe("A,T,C");
  });
});

it("a replacement in many files is taken back whole, however long they are, but where somebody has written since", async () => {
  const long = "baris yang panjang\n".repeat(100_000);
  const paths = ["1.md", "2.md", "3.md", "4.md", "5.md"];
  for (const path of paths) terminal.write(path, long);
  await store.refreshFromDisk();
  const changes = paths.map((path) => ({ path, before: long, after: `${long}ganti\n` }));
  expect(await store.applyTextChanges(changes)).toEqual({ ok: true });
  terminal.write("3.md", "dari terminal");
  expect(await store.undoChanges(changes)).toEqual({
    ok: false,
    message: "3.md tidak diurungkan, karena sudah berubah.",
  });
  expect(paths.map((path) => terminal.read(path) === long)).toEqual([
    true,
    true,
    false,
    true,
    true,
  ]);
  expect(terminal.read("3.md")).toBe("dari terminal");
  await store.redoContent("5.md");
  expect(terminal.read("5.md")).toBe(`${long}ganti\n`);
});

describe("while several files change", () => {
  const changes = [
    { path: "a.indo", before: "A", after: "A!" },
    { path: "d/b.md", before: "B", after: "B!" },
  ];

  function openDisk() {
    const disk = store.getDiskWorkspace();
    if (disk === null) throw new Error("The project is not open.");
    return { replace: disk.replaceTexts.bind(disk), spy: vi.spyOn(disk, "replaceTexts") };
  }

  it("the user is asked who types on in one from the text before", async () => {
    const { replace, spy } = openDisk();
    const editor = await openEditor("a.indo");
    spy.mockImplementationOnce(async (group) => {
      editor.applyLocalText("A diketik");
      return replace(group);
    });
    expect(await store.applyTextChanges(changes)).toEqual({ ok: true });
    await store.editsSaved();
    expect([terminal.read("a.indo"), terminal.read("d/b.md")]).toEqual(["A!", "B!"]);
    const conflict = { editorText: "A diketik", diskText: "A!" };
    expect(store.getState().externalConflicts).toEqual(new Map([["a.indo", conflict]]));
  });

  it("a disk that breaks keeps new texts, whose files are named and get a step back", async () => {
    const { replace, spy } = openDisk();
    const broken = new Error("disk penuh");
    spy.mockRejectedValue(broken).mockRejectedValueOnce(broken).mockImplementationOnce(replace);
    expect(await store.applyTextChanges(changes)).toEqual({
      ok: false,
      message: expect.stringContaining("teks baru tetap ada di a.indo."),
    });
    vi.restoreAllMocks();
    expect([terminal.read("a.indo"), terminal.read("d/b.md")]).toEqual(["A!", "B"]);
    await store.undoContent("a.indo");
    expect(terminal.read("a.indo")).toBe("A");
  });
});

describe("a new name for something in the code", () => {
  it("is not put into a text that was typed while the server thought about it", async () => {
    const code = "tetap harga = 1;\nkonsol.catat(harga);\n";
    await store.setContent("a.indo", code);
    const editor = await openEditor("a.indo");
    const { LanguageTools } = await import("../../../../src/editor/language/language-tools.ts");
    const tools = new LanguageTools(editor);
    editor.setCaretAt(code.lastIndexOf("harga"));
    await tools.rename();
    tools.publish({ newName: "biaya" });
    const preview = tools.previewRename();
    editor.applyLocalText(`\n${code}`);
    await preview;
    expect(tools.state.get().panel).toMatchObject({
      kind: "pesan",
      text: expect.stringContaining("Berkas berubah sejak pemeriksaan ganti nama."),
    });
    expect(store.getText("a.indo")).toBe(`\n${code}`);
  });
});

describe("formatting", () => {
  it("is one step, and none when there is nothing to do", async () => {
    await store.setContent("a.indo", "tetap   a=1;");
    expect(await store.formatActive()).toEqual({ ok: true, changed: true });
    expect(terminal.read("a.indo")).toBe("tetap a = 1;\n");
    expect(await store.formatActive()).toEqual({ ok: true, changed: false });
    await store.undoContent();
    expect(terminal.read("a.indo")).toBe("tetap   a=1;");
  });

  it("is done once more on what was typed meanwhile", async () => {
    await store.setContent("a.indo", "tetap   a=1;");
    const outcome = store.formatActive();
    await store.setContent("a.indo", "tetap   a=12;");
    expect(await outcome).toEqual({ ok: true, changed: true });
    expect(terminal.read("a.indo")).toBe("tetap a = 12;\n");
  });

  it("is shown also when the keyboard has taken up a word meanwhile", async () => {
    await store.setContent("a.indo", "tetap   a=1;");
    const editor = await openEditor("a.indo");
    store.subscribeWorkspace(() => editor.adopt());
    const outcome = store.formatActive();
    const finishComposition = () => {
      editor.input = null;
    };
    editor.input = { isComposing: true, finishComposition, show() {}, focus() {} };
    expect(await outcome).toEqual({ ok: true, changed: true });
    expect([editor.text, terminal.read("a.indo")]).toEqual(["tetap a = 1;\n", "tetap a = 1;\n"]);
  });

  it("says why it changes nothing", async () => {
    await store.openFile("d/b.md");
    expect(await store.formatActive()).toMatchObject({
      message: expect.stringContaining("hanya merapikan"),
    });
    await store.openFile("a.indo");
    await store.setContent("a.indo", "tetap a = ;");
    expect(await store.formatActive()).toMatchObject({ ok: false });
    terminal.write("a.indo", "T");
    await store.setContent("a.indo", "U");
    expect(await store.formatActive()).toMatchObject({
      message: expect.stringContaining("konflik"),
    });
  });
});

it("no text that the editor comes to have holds a line that keeps it from being opened again", async () => {
  const { currentAppDialog, dismissAppDialog } = await import("../../../../src/ui/dialog/queue.ts");
  const told = () => {
    const title = currentAppDialog()?.title;
    dismissAppDialog();
    return title;
  };
  const half = "x".repeat(200_000);
  const editor = await openEditor("a.indo");
  editor.applyLocalText(half + half);
  expect([editor.text, told()]).toEqual(["A", "Baris terlalu panjang"]);
  editor.applyLocalText(`${half}\n${half}`);
  editor.applyLocalText(half + half);
  expect([editor.text.length, told()]).toEqual([400_001, "Baris terlalu panjang"]);
  await store.editsSaved();

  const joined = { path: "a.indo", before: editor.text, after: half + half };
  expect(await store.applyTextChanges([joined])).toMatchObject({ ok: false });
  for (const text of [half + half, "dari terminal"]) {
    terminal.write("a.indo", text);
    await store.refreshFromDisk();
  }
  await store.undoContent("a.indo");
  expect(terminal.read("a.indo")).toBe(`${half}\n${half}`);
});
