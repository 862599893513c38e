/*
 * Drives a TerminalPane from both sides, with a faked page and a faked native shell, and checks
 * the state of its tabs and what it sends either way. stage() builds a pane whose page has
 * reported ready but whose tab runs nothing yet. Page messages then go in through receive and
 * type, shell events through print and exit, and the effects are read from tab(), sizes, running,
 * written() and takeSent(). The clock is fake, so a test has to advance it before delayed work
 * shows.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { type KeptTabs, parseKeptTabs } from "../../../src/screens/terminal/kept-tabs.ts";
import { TerminalPane } from "../../../src/screens/terminal/terminal-pane.ts";
import { IDE_DARK, IDE_LIGHT } from "../../../src/ui/theme/palettes.ts";
import type { TerminalListeners, TerminalSize } from "../../../src/workspace/disk/native-bridge.ts";

beforeEach(() => {
  // Resizes and the request for a prompt wait on timers, which pass only as far as a test moves
  // the clock.
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The page's messages carry text as base64, while the native side hands over raw bytes.
 */
const encode = (text: string) => Buffer.from(text).toString("base64");
const bytes = (text: string) => new Uint8Array(Buffer.from(text));

function stage() {
  // Keyed by session id, so print and exit reach one session's listener and do nothing once it has
  // been removed.
  const listeners = new Map<string, TerminalListeners>();
  // Starts and resizes share one list, written as columns×rows, so a test sees their order as
  // well.
  const sizes: string[] = [];
  const running: boolean[] = [];
  const note = (what: string, { rows, cols }: TerminalSize) =>
    sizes.push(`${what} ${cols}×${rows}`);
  // Ids count up within one stage: the first shell is s1, the next s2. A start that a test makes
  // fail uses up no number.
  let sessions = 0;
  const services = {
    native: {
      isTerminalAvailable: () => true,
      recallTerminal: vi.fn(async (_session: string) => ({
        output: bytes("dahulu "),
        exitCode: null as number | null,
      })),
      startTerminal: vi.fn(async (size: TerminalSize) => {
        note("start", size);
        return `s${++sessions}`;
      }),
      terminalReachable: vi.fn(async () => {}),
      stopTerminal: vi.fn(async (_session: string) => {}),
      resizeTerminal: async (_session: string, size: TerminalSize) => {
        note("resize", size);
      },
      writeTerminal: vi.fn(async (_session: string, text: string) => text.length),
      subscribeTerminal: (session: string, told: TerminalListeners) => {
        listeners.set(session, told);
        return { remove: () => listeners.delete(session) };
      },
    },
    clipboard: {
      readText: vi.fn(async () => "tempelan"),
      writeText: vi.fn(async (_text: string) => {}),
    },
    confirm: vi.fn(async () => true),
    workspaceDiskPath: () => "/proyek",
    setTerminalSessionRunning: (flag: boolean) => running.push(flag),
    keepTabs: vi.fn((_tabs: KeptTabs | null) => {}),
  };
  const pane = new TerminalPane(services, {
    fontSize: 14,
    theme: IDE_DARK.terminal,
    isReadAloud: false,
  });
  // takeSent empties this array in place, so a reference to it that a test holds stays valid.
  const sent: { type: string; seq: number; data?: string; enabled?: boolean }[] = [];
  pane.store.sendToPage = (text) => sent.push(JSON.parse(text));
  const receive = (message: object) => pane.receive(JSON.stringify(message));
  pane.checkAvailability();
  // The size reported here is the one that a later start passes to startTerminal.
  receive({ type: "ready", rows: 20, cols: 50 });
  return {
    pane,
    ...services,
    sizes,
    running,
    receive,
    tab: () => pane.store.activeTab,
    titles: () => pane.store.state.tabs.map(({ title }) => title),
    type: (text: string) => receive({ type: "input", data: encode(text) }),
    print: (session: string, text: string) => listeners.get(session)?.onOutput?.(bytes(text)),
    exit: (session: string, code: number) => listeners.get(session)?.onExit?.(code),
    written: () => services.native.writeTerminal.mock.calls.map(([, text]) => text),
    /** What the page was sent since the last call, without its theme. */
    takeSent: () =>
      sent.splice(0).map(({ type, data, enabled }) => {
        // Fields other than data and enabled are left out, so a config message shows up as plain
        // "config".
        const text = data === undefined ? "" : ` ${Buffer.from(data, "base64")}`;
        return `${type}${text}${enabled === undefined ? "" : ` ${enabled}`}`;
      }),
    sent,
    // The default is worked out at each call, so it means the tab that is active then, not the one
    // that was active when the stage was built.
    start: async (id = pane.store.state.activeId) => {
      await pane.sessions.startSession(id);
    },
  };
}

describe("sessions", () => {
  test("a session starts in the project's folder, and input opens with it", async () => {
    const { start, takeSent, tab, native, running } = stage();
    // Throws away what the ready message brought about, so that only the messages of the start are
    // compared below.
    takeSent();
    await start();
    expect(native.startTerminal).toHaveBeenCalledWith({ rows: 20, cols: 50 }, "/proyek");
    // Input is shut while the shell starts and opens only once there is a session to take it.
    expect(takeSent()).toEqual(["stdin false", "stdin true", "focus"]);
    expect(tab()).toMatchObject({ status: "running", message: null });
    expect(running.at(-1)).toBe(true);
  });

  test("a size that changed while the shell started is sent at once", async () => {
    const { start, receive, sizes } = stage();
    // Not awaited, so that the resize arrives while startTerminal is still busy with the old size.
    const started = start();
    receive({ type: "resize", rows: 10, cols: 50 });
    await started;
    expect(sizes).toEqual(["start 50×20", "resize 50×10"]);
    // The delayed resize would be due by now; it must not send the same size a second time.
    vi.advanceTimersByTime(150);
    expect(sizes).toHaveLength(2);
  });

  test("a burst of sizes leads to one", async () => {
    const { start, receive, sizes } = stage();
    await start();
    // Each gap of 100 ms is shorter than the delay of 150 ms, so every new size starts the wait
    // again. The last 100 ms of the loop and the 50 ms after it complete the wait for 11 rows.
    for (const rows of [19, 15, 11]) {
      receive({ type: "resize", rows, cols: 50 });
      vi.advanceTimersByTime(100);
    }
    vi.advanceTimersByTime(50);
    expect(sizes).toEqual(["start 50×20", "resize 50×11"]);
  });

  test("only a silent shell is asked for its prompt, once", async () => {
    const { start, pane, print, written } = stage();
    await start();
    await vi.advanceTimersByTimeAsync(2000);
    expect(written()).toEqual(["\r"]);
    pane.addTerminalTab();
    // Advancing by zero lets pending promises settle, so that work begun by the new tab can finish
    // before s2 prints.
    await vi.advanceTimersByTimeAsync(0);
    print("s2", "$ ");
    await vi.advanceTimersByTimeAsync(2000);
    // Still one carriage return: s2 has spoken, and s1 isn't asked again although it stays silent.
    expect(written()).toEqual(["\r"]);
  });

  test("a failed start says why, and the tab can start again", async () => {
    const { start, native, tab } = stage();
    // Only the first start fails. The error carries a bare code as its message, which the pane has
    // to turn into a sentence.
    native.startTerminal.mockRejectedValueOnce(new Error("ERR_TERMINAL_LIMIT"));
    await start();
    expect(tab()).toMatchObject({
      status: "error",
      message:
        "Terlalu banyak sesi terminal yang berjalan. Akhiri salah satu sesi, lalu coba lagi.",
    });
    await start();
    expect(tab()?.status).toBe("running");
  });

  test("the end stands in the history, and the next session follows it", async () => {
    const { start, print, exit, tab, takeSent, pane } = stage();
    await start();
    print("s1", "halo");
    exit("s1", 0);
    expect(tab()).toMatchObject({ status: "exited", message: "Sesi berakhir (kode keluar 0)." });
    await start();
    print("s2", "lagi");
    takeSent();
    // Another ready message stands for a fresh page, which has to be given the whole history of
    // the tab. The replay is the third message, after two that don't matter here.
    pane.receive(JSON.stringify({ type: "ready", rows: 20, cols: 50 }));
    const [, , replay] = takeSent();
    // The s flag lets the pattern run across the line breaks around the notice that parts the two
    // sessions.
    expect(replay).toMatch(/^replay halo.*— sesi berakhir —.*lagi$/s);
  });

  test.each(["ERR_TERMINAL_SESSION", "ERR_TERMINAL_CLOSED"])(
    "a stop that fails with %s finds the session over",
    async (code) => {
      const { start, pane, native, tab } = stage();
      await start();
      // The code stands in the error's code property here, while other tests pass it as the
      // message; the pane has to recognise both.
      native.stopTerminal.mockRejectedValueOnce(Object.assign(new Error("x"), { code }));
      expect(await pane.sessions.requestStop(1)).toBe(true);
      expect(tab()).toMatchObject({ status: "exited", message: "Sesi dihentikan." });
    },
  );

  test("a stop that fails otherwise leaves the session running and closes no tab", async () => {
    const { start, pane, native, tab, titles } = stage();
    await start();
    // Rejects every time rather than once, since the closing of the tab below has to fail as well.
    // Its confirmation succeeds by default, so it is the failed stop that keeps the tab.
    native.stopTerminal.mockRejectedValue(new Error("Sibuk."));
    expect(await pane.sessions.stopAllTerminalSessions()).toBe(false);
    await pane.closeTerminalTab(1);
    expect(titles()).toEqual(["Sesi 1"]);
    expect(tab()).toMatchObject({
      status: "running",
      message: "Gagal menghentikan sesi: Sibuk. Sesi dianggap masih berjalan.",
    });
  });

  test("all who stop a tab share one stop, also while it still starts", async () => {
    const { start, pane, native } = stage();
    const started = start();
    // startTerminal hasn't given its id yet, so neither request can stop anything until the start
    // is through. Both then have to settle on one native call.
    const stops = Promise.all([pane.sessions.requestStop(1), pane.sessions.requestStop(1)]);
    await started;
    await vi.advanceTimersByTimeAsync(100);
    expect(await stops).toEqual([true, true]);
    expect(native.stopTerminal).toHaveBeenCalledTimes(1);
  });

  test("a session that comes after the pane's end is stopped", async () => {
    const { start, pane, native, running } = stage();
    const started = start();
    // The pane ends before the id s1 arrives. If the late session weren't stopped, a shell would
    // go on that no tab shows.
    pane.dispose();
    await started;
    expect(native.stopTerminal).toHaveBeenCalledWith("s1");
    expect(running.at(-1)).toBe(false);
  });
});

describe("after a reload of the page", () => {
  // One tab for each case of a restore: a session that may still run, one that ended with a
  // message of its own, and a tab without a session.
  const kept: KeptTabs = {
    tabs: [
      { title: "Sesi 1", session: "s7", end: null },
      { title: "Sesi 3", session: "s8", end: "Sesi dihentikan." },
      { title: "Sesi 4", session: null, end: null },
    ],
    active: 0,
  };

  test("running and ended sessions are back in their tabs, and no key is sent to them", async () => {
    const { pane, native, takeSent, written, running, print, keepTabs } = stage();
    // Code 129 alone would be told as signal 1, but the end kept for s8 takes precedence, so its
    // tab still says "Sesi dihentikan."
    native.recallTerminal.mockImplementation(async (session) => ({
      output: bytes(`kata ${session}`),
      exitCode: session === "s7" ? null : 129,
    }));
    takeSent();
    const restored = pane.restoreTabs(kept);
    // Looked at before the await: a kept session counts as running from the start, not only once
    // recallTerminal has answered.
    expect(running.at(-1)).toBe(true);
    await restored;
    expect(pane.store.state.tabs).toMatchObject([
      { title: "Sesi 1", status: "running", hasHistory: true },
      { title: "Sesi 3", status: "exited", message: "Sesi dihentikan." },
      { title: "Sesi 4", status: "idle" },
    ]);
    // Only s7 is replayed, as its tab is the active one. The view is reset first and input opens
    // last, behind the old output.
    expect(takeSent().slice(-4)).toEqual(["reset-view", "replay kata s7", "stdin true", "focus"]);
    print("s7", " dan seterusnya");
    // A fresh shell that stays silent gets a carriage return within this time. In a restored
    // session the key would land in whatever is running there.
    await vi.advanceTimersByTimeAsync(2000);
    expect(written()).toEqual([]);
    // What is stored afterwards equals what was read, so a further reload finds the same tabs.
    expect(keepTabs).toHaveBeenLastCalledWith(kept);
  });

  test("a session that can't be reached counts as running, and is back once it can", async () => {
    const { pane, native, tab, running } = stage();
    const unreachable = Object.assign(new Error("Sambungan ditolak."), { code: "NO_CHANNEL" });
    native.recallTerminal.mockRejectedValueOnce(unreachable);
    // The promise below puts its resolve function in here, so the test decides when the device can
    // be reached again.
    let connect = () => {};
    native.terminalReachable.mockReturnValueOnce(
      new Promise((resolve) => {
        connect = resolve;
      }),
    );
    const restored = pane.restoreTabs(kept);
    // vi.waitFor moves the fake clock on by itself between its tries, so this can't hang on a
    // timer.
    await vi.waitFor(() => expect(tab()?.message).toBe("Sambungan ditolak."));
    // Being out of reach proves no end, so the tab is still starting while the pane already
    // reports a running session.
    expect([tab()?.status, running.at(-1)]).toEqual(["starting", true]);
    connect();
    await restored;
    // Only the first recall was made to fail; the one after connect() gets the default answer and
    // clears the message.
    expect(tab()).toMatchObject({ status: "running", message: null, hasHistory: true });
  });

  test("a session that the device no longer knows has ended", async () => {
    const { pane, native, tab } = stage();
    // Unlike a lost connection, this error settles the matter. There is no exit code to be had, so
    // the message says that it is unknown.
    native.recallTerminal.mockRejectedValue(new Error("ERR_TERMINAL_SESSION"));
    await pane.restoreTabs(kept);
    expect(tab()).toMatchObject({
      status: "exited",
      message: "Sesi berakhir (kode keluar tidak diketahui).",
    });
  });

  // Stored data may be absent or have any shape. A missing list, an empty one or a title that
  // isn't a string gives null, not half a result.
  test.each([null, {}, { tabs: [] }, { tabs: [{ title: 1 }], active: 0 }])(
    "%j is no memory of tabs",
    (value) => {
      expect(parseKeptTabs(value)).toBeNull();
    },
  );
});

describe("tabs", () => {
  test("there are four at most; numbers are given again, ids never", async () => {
    const { pane, titles, tab } = stage();
    // One tab is there from the beginning, so the fourth call is the one that is refused.
    for (let i = 0; i < 4; i++) pane.addTerminalTab();
    expect(titles()).toEqual(["Sesi 1", "Sesi 2", "Sesi 3", "Sesi 4"]);
    expect(tab()?.message).toBe(
      "Maksimal 4 tab terminal. Tutup salah satu tab untuk menambah sesi.",
    );
    await pane.closeTerminalTab(2);
    pane.addTerminalTab();
    // Closing tab 2 frees its number but not its id. Ids 1 to 4 were given and the refused tab
    // took none, so this one gets 5.
    expect(tab()).toMatchObject({ id: 5, title: "Sesi 2" });
    // Closing the last tab doesn't leave the pane empty: a new idle one takes its place, with the
    // next id.
    for (const id of [1, 3, 4, 5]) await pane.closeTerminalTab(id);
    expect(pane.store.state.tabs).toMatchObject([{ id: 6, title: "Sesi 1", status: "idle" }]);
    expect(tab()?.id).toBe(6);
  });

  test("closing asks only while a session runs", async () => {
    const { pane, start, confirm, titles } = stage();
    pane.addTerminalTab();
    // Nothing was awaited since the tab was added, so no session can be running in it yet.
    await pane.closeTerminalTab(2);
    expect(confirm).not.toHaveBeenCalled();
    await start();
    // Refuses this one time only; both the tab and its session have to survive.
    confirm.mockResolvedValueOnce(false);
    await pane.closeTerminalTab(1);
    expect(titles()).toEqual(["Sesi 1"]);
    expect(pane.store.tab(1)?.status).toBe("running");
  });

  test("a hidden tab gathers its output and shows it when it is opened", async () => {
    const { pane, start, print, takeSent } = stage();
    await start();
    pane.addTerminalTab();
    await vi.advanceTimersByTimeAsync(0);
    takeSent();
    print("s1", "kabar");
    // Output of a hidden tab isn't posted, because the page shows the active tab alone. It goes
    // into the history and marks the tab as unseen.
    expect(takeSent()).toEqual([]);
    expect(pane.store.tab(1)).toMatchObject({ unseen: true, hasHistory: true });
    pane.activateTab(1);
    // The reset has to come before the replay, or the text of the other tab would stay above it.
    expect(takeSent()).toEqual(["reset-view", "replay kabar", "stdin true", "focus"]);
    expect(pane.store.tab(1)?.unseen).toBe(false);
  });

  test("history is only cleared when no session runs", async () => {
    const { pane, start, print, exit, tab } = stage();
    await start();
    print("s1", "halo");
    pane.clearTabHistory();
    expect(tab()?.hasHistory).toBe(true);
    exit("s1", 1);
    pane.clearTabHistory();
    expect(tab()).toMatchObject({ hasHistory: false, message: "Riwayat tab ini dihapus." });
  });
});

describe("typing", () => {
  test("an armed modifier changes one input, and a focus report leaves it armed", async () => {
    const { pane, start, type, written } = stage();
    await start();
    pane.toggleModifier("ctrl");
    // A focus report comes from the emulator and not from a finger, so it goes out unchanged and
    // Ctrl waits for the first "c".
    type("\x1b[I");
    type("c");
    type("c");
    pane.toggleModifier("alt");
    // A key from sendKey goes out as it is but still uses up the armed Alt, so the "x" after it is
    // plain.
    pane.sendKey("\x03");
    type("x");
    await vi.advanceTimersByTimeAsync(0);
    expect(written()).toEqual(["\x1b[I", "\x03", "c", "\x03", "x"]);
  });

  test("nothing reaches a session that doesn't run", async () => {
    const { pane, start, type, exit, written } = stage();
    // Typed before there is a session, this is dropped rather than kept for the shell that starts
    // next.
    type("a");
    await start();
    exit("s1", 0);
    pane.toggleModifier("ctrl");
    // Dropped too, yet it uses up the armed Ctrl, which would otherwise change the first key of a
    // later session.
    type("b");
    await vi.advanceTimersByTimeAsync(0);
    expect(written()).toEqual([]);
    expect(pane.store.state.modifiers.ctrl).toBe(false);
  });

  test("Ctrl-C waits for no answer to the keys before it: that comes behind all output", async () => {
    const { pane, start, type, native, written } = stage();
    await start();
    // This answer never comes. If writes waited for one another, the interrupt would be stuck
    // behind "a".
    native.writeTerminal.mockReturnValueOnce(new Promise(() => {}));
    type("a");
    pane.sendKey("\x03");
    expect(written()).toEqual(["a", "\x03"]);
  });

  test("a failed write is told, and the next one goes on", async () => {
    const { start, type, native, tab, written } = stage();
    await start();
    // Only the write of "a" fails; "b" has to go out all the same, and must not clear the message.
    native.writeTerminal.mockRejectedValueOnce(new Error("ERR_TERMINAL_WRITE"));
    type("a");
    type("b");
    await vi.advanceTimersByTimeAsync(0);
    expect(written()).toEqual(["a", "b"]);
    expect(tab()?.message).toBe("Gagal mengirim input: Sesi terminal tidak menerima input.");
  });
});

describe("clipboard", () => {
  test("a paste that took until another tab was opened reaches no shell", async () => {
    const { pane, start, takeSent, clipboard } = stage();
    await start();
    let answer = (_text: string) => {};
    clipboard.readText.mockReturnValueOnce(
      new Promise((resolve) => {
        answer = resolve;
      }),
    );
    // The clipboard is made to answer only after the switch. The text was meant for the first
    // shell, and in another one it could run as a command.
    const pasted = pane.paste();
    pane.addTerminalTab();
    await vi.advanceTimersByTimeAsync(0);
    answer("rm -r .");
    await pasted;
    expect(takeSent().filter((text) => text.startsWith("paste"))).toEqual([]);
    // The switch dropped the pending paste only; a new one goes to the tab that is open now.
    await pane.paste();
    expect(takeSent()).toEqual(["paste tempelan"]);
  });

  test("a paste that brings nothing, or a part, is explained until somebody types", async () => {
    const { pane, clipboard, tab, start, type, receive } = stage();
    clipboard.readText.mockResolvedValueOnce("");
    await pane.paste();
    expect(tab()?.message).toBe("Clipboard kosong; tidak ada yang ditempel.");
    await start();
    // The text comes before the notice that it was cut, since input clears the message and would
    // otherwise wipe the notice at once.
    type("tempelan");
    receive({ type: "paste-cut" });
    expect(tab()?.message).toBe("Tempelan dipotong ke batas aman 32.768 karakter.");
    type("a");
    expect(tab()?.message).toBeNull();
  });

  test.each([
    [
      { text: "" },
      "Tidak ada teks terpilih. Tekan lama teks di terminal untuk memilihnya, lalu seret untuk memperluas.",
    ],
    [{ text: "ab" }, "Teks terpilih disalin."],
    [
      { text: "ab", truncated: true },
      "Teks terpilih disalin sebagian (dipotong ke 65.536 karakter pertama).",
    ],
  ])("copying is explained (%j)", async (selection, message) => {
    const { receive, tab, clipboard } = stage();
    receive({ type: "selection", ...selection });
    await vi.advanceTimersByTimeAsync(0);
    expect(tab()?.message).toBe(message);
    // An empty selection writes nothing, so the clipboard keeps what it held.
    expect(clipboard.writeText.mock.calls).toEqual(selection.text === "" ? [] : [["ab"]]);
  });
});

test("a page that was lost is loaded again, and hears higher numbers than before", async () => {
  const { pane, receive, sent, takeSent, tab } = stage();
  const last = sent.at(-1)?.seq ?? 0;
  pane.loseWeb();
  expect(tab()?.message).toMatch(/^Tampilan terminal berhenti/);
  takeSent();
  // With the page gone the new look can't be posted. It is kept, and the config after the next
  // ready message carries it.
  pane.setLook({ fontSize: 16, theme: IDE_LIGHT.terminal, isReadAloud: false });
  expect(sent).toEqual([]);
  pane.reloadWeb();
  expect(pane.store.state).toMatchObject({ pageReady: false, pageGeneration: 1 });
  receive({ type: "ready", rows: 20, cols: 50 });
  expect(sent[0]).toMatchObject({ type: "config", fontSize: 16 });
  // The numbering goes on across the reload instead of starting again, so no number is used for
  // two messages.
  expect(sent[0]?.seq).toBeGreaterThan(last);
});

test("output drops the result of a search, since its lines have moved", async () => {
  const { pane, start, receive, print, takeSent } = stage();
  await start();
  pane.toggleSearch();
  pane.search(1);
  // The edit cuts the query to 200 characters and withdraws the old search before the new one is
  // sent.
  pane.editQuery("x".repeat(300));
  pane.search(-1);
  expect(takeSent().slice(-2)).toEqual(["search-invalidate", "search"]);
  expect(pane.store.state.search.query).toHaveLength(200);
  receive({ type: "search-result", index: 2, total: 12, capped: false });
  expect(pane.store.state.search.result?.total).toBe(12);
  print("s1", "baru");
  expect(pane.store.state.search.result).toBeNull();
});
