/** When the preview renders, and what a render may do. The engine answers as each test says. */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import {
  type HasilProgram,
  loadEngine,
  type RekamanPermintaan,
} from "../../../src/host/engine-facade.ts";
import { PreviewSession } from "../../../src/screens/preview/preview-session.ts";
import type { Render } from "../../../src/screens/preview/preview-store.ts";

type Answer = Partial<HasilProgram["respons"]> & { nilai?: string };

const ROUTES = `rute.halaman("/", "beranda.indo");
rute.halaman("/a", "a.indo");
rute.halaman("/kirim", "a.indo");
rute.kirim("/kirim", "kirim.indo");
`;
const TEXTS: Record<string, string> = {
  "rute.kwg": ROUTES,
  "beranda.indo": "",
  "a.indo": 'pakai { harga } dari "pustaka/harga.indo";',
  "kirim.indo": "",
  "gaya.css": "",
  "pustaka/harga.indo": "",
  "pustaka/baru.indo": "",
};

/** By page: what it answers, at once or when the test lets it. */
let pages: Record<string, () => Answer | Promise<Answer>>;
/** What the engine was asked for: the page, the name in the form, and whether its writes are kept. */
let runs: string[];
let signals: (AbortSignal | undefined)[];

const KEPT = async () => [];

vi.mock("../../../src/host/engine-facade.ts", async (original) => ({
  ...(await original<object>()),
  async renderPage(
    path: string,
    request: RekamanPermintaan | undefined,
    query: () => unknown,
    signal?: AbortSignal,
  ) {
    const page = path.slice("/workspace/".length, -".indo".length);
    const { teks = "" } = (request?.badan ?? {}) as { teks?: string };
    runs.push(`${page}${teks && ` ${teks}`}${query === KEPT ? "" : " (uji)"}`);
    signals.push(signal);
    await query();
    const { nilai = page, ...respons } = (await pages[page]?.()) ?? {};
    const hasResponse = Object.keys(respons).length > 0;
    return {
      nilai,
      peringatan: [],
      respons: hasResponse ? { kuki: [], ...respons } : undefined,
    } satisfies HasilProgram;
  },
}));
vi.mock("../../../src/workspace/disk/database-bridge.ts", () => ({
  basisDataQueryAt: () => KEPT,
  trialDatabaseAt: () => {
    let hasWritten = false;
    const query = async () => {
      hasWritten = true;
    };
    return { query, hasWritten: () => hasWritten };
  },
}));
vi.mock("../../../src/workspace/store.ts", () => ({
  absPath: (path: string) => `/workspace/${path}`,
  editsSaved: async () => {},
  getState: () => ({ files: Object.keys(TEXTS), trusted: true }),
  getText: (path: string) => TEXTS[path] ?? "",
  handOverEdits: () => typed?.(),
  workspaceDiskPath: () => "/proyek",
}));

const ORIGIN = "https://pratinjau.invalid";
const EDIT_PAUSE_MS = 350;

/** What the editor still holds for itself. */
let typed: (() => void) | undefined;
let session: PreviewSession;
let close: () => void;
let revision = 0;

beforeAll(loadEngine);
beforeEach(async () => {
  vi.useFakeTimers();
  pages = {};
  runs = [];
  signals = [];
  session = new PreviewSession("beranda.indo", String(revision));
  close = session.open();
  await settle();
  runs = [];
});
afterEach(() => {
  close();
  vi.useRealTimers();
});

const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const type = () => session.edit("beranda.indo", String(++revision));
const state = () => session.store.get();
const shown = () => {
  const content = state().render?.content;
  return content?.kind === "web" ? [content.html, content.note] : content;
};
async function follow(path: string): Promise<void> {
  session.trail.follow({ address: ORIGIN + path }, true);
  await settle();
}
async function send(nama: string, action = "/kirim"): Promise<void> {
  const form = { metode: "POST", action: ORIGIN + action, entries: [["nama", nama]] } as const;
  const enctype = "application/x-www-form-urlencoded";
  session.trail.submit({ ...form, entries: [["nama", nama]], enctype, berkas: false }, true);
  await settle();
}
async function back(): Promise<void> {
  session.trail.back();
  await settle(EDIT_PAUSE_MS);
}

test("says what a program's English error means", async () => {
  const pesanAsli = "a.hurufBesar is not a function";
  pages.beranda = () => {
    throw Object.assign(new Error(`TypeError: ${pesanAsli} (baris 2)`), { pesanAsli });
  };
  session.reload();
  await settle();
  expect(shown()).toMatchObject({
    message: `TypeError: ${pesanAsli} (baris 2). Arti: a.hurufBesar bukan fungsi. Maksud Anda "huruf_besar"?`,
  });
});

test.each([
  ["rute.kwg", "beranda"],
  ["pustaka/harga.indo", "a"],
  ["pustaka/baru.indo", "pustaka/baru"],
])("%s is seen on the page %s", async (file, page) => {
  session.edit(file, String(++revision));
  await settle();
  expect(runs).toEqual([page]);
});

describe("typing", () => {
  test("renders once at its end, keeps no writes, and says so once", async () => {
    for (let i = 0; i < 3; i++) {
      type();
      await settle(EDIT_PAUSE_MS - 1);
    }
    expect(runs).toEqual([]);
    await settle(1);
    expect(runs).toEqual(["beranda (uji)"]);
    expect(state().areWritesHeld).toBe(true);
    session.reload();
    await settle();
    expect(runs).toEqual(["beranda (uji)", "beranda"]);
    expect(state().areWritesHeld).toBe(false);
    type();
    await settle(EDIT_PAUSE_MS);
    expect(state().areWritesHeld).toBe(false);
  });

  test("is left alone for longer beside a loop that had to be ended", async () => {
    session.receive('{"__kwgPreview":1,"kind":"loop"}', false, null);
    type();
    await settle(1499);
    expect(runs).toEqual([]);
    await settle(1);
    expect(runs).toEqual(["beranda (uji)"]);
    type();
    await settle(EDIT_PAUSE_MS);
    expect(runs).toHaveLength(2);
  });

  test("counts its pause from the last key, however long the editor keeps the text", async () => {
    typed = type;
    session.noteTyping();
    await settle(EDIT_PAUSE_MS + 1);
    typed = undefined;
    expect(runs).toEqual(["beranda (uji)"]);
  });

  test("that goes on while its text is saved is not looked at before its end", async () => {
    session.noteTyping();
    type();
    await settle(EDIT_PAUSE_MS - 1);
    session.noteTyping();
    await settle(EDIT_PAUSE_MS - 1);
    expect(runs).toEqual([]);
    await settle(1);
    expect(runs).toEqual(["beranda (uji)"]);
  });

  test("breaks off what it has started itself, not what the user wanted", async () => {
    pages.beranda = () => new Promise(() => {});
    type();
    await settle(EDIT_PAUSE_MS);
    session.reload();
    await settle();
    type();
    await settle(EDIT_PAUSE_MS);
    expect(runs).toEqual(["beranda (uji)", "beranda", "beranda (uji)"]);
    expect(signals.slice(1).map((signal) => signal?.aborted)).toEqual([true, undefined, false]);
  });

  test("leaves a page that nobody has touched no way to write", async () => {
    session.trail.follow({ address: `${ORIGIN}/a` }, false);
    await settle();
    expect(runs).toEqual(["a (uji)"]);
  });
});

describe("a form", () => {
  test("is sent once, whatever is typed while it is on its way and after", async () => {
    let answer = (_: Answer) => {};
    pages.kirim = () =>
      new Promise((resolve) => {
        answer = resolve;
      });
    await send("Ayu");
    type();
    await settle(EDIT_PAUSE_MS);
    expect(state()).toMatchObject({ isBusy: true, path: "kirim.indo" });
    answer({ nilai: "tersimpan" });
    await settle();
    expect(shown()).toEqual(["tersimpan", null]);
    type();
    await settle(EDIT_PAUSE_MS);
    expect(runs).toEqual(["kirim nama=Ayu"]);
  });

  test("is not sent again on the way back, only by loading its page anew", async () => {
    let count = 0;
    pages.kirim = () => ({ nilai: `kiriman ${++count}` });
    await send("Ayu");
    await send("Budi");
    await follow("/a");
    await back();
    expect(shown()).toEqual(["kiriman 2", null]);
    await back();
    expect(shown()).toEqual(["kiriman 1", null]);
    expect(runs).toEqual(["kirim nama=Ayu", "kirim nama=Budi", "a"]);
    session.reload();
    await settle();
    expect(shown()).toEqual(["kiriman 3", null]);
    session.measure("cold");
    await settle();
    expect(count).toBe(3);
    expect(session.analysis.store.get().status).toContain("tidak mengirim ulang formulir POST");
  });
});

test("a form that a script sends twice at once is sent once, and not on the way back", async () => {
  await Promise.all([send("Ayu"), send("Budi")]);
  await back();
  expect(state().route).toBeNull();
  expect(runs).toEqual(["kirim nama=Budi", "beranda"]);
});

describe("redirects", () => {
  test("are followed five times in a row", async () => {
    let count = 0;
    const pingPong = (lokasi: string) => () => ({ status: 302, badan: "", lokasi, n: count++ });
    pages.a = pingPong("/");
    pages.beranda = pingPong("/a");
    await follow("/a");
    await settle(10);
    expect(count).toBe(6);
    expect(shown()).toEqual([
      "",
      "Respons 302 mengalihkan ke /a. Alihan tidak diikuti lagi: rantai alihan melebihi 5 kali atau menunjuk halaman ini sendiri.",
    ]);
  });

  test("lead from a sent form to the page at the same address", async () => {
    pages.kirim = () => ({ status: 303, badan: "", lokasi: "/kirim" });
    await send("Ayu");
    await settle(10);
    expect(shown()).toEqual(["a", null]);
  });

  test("are no stop on the way back, and tell why a login doesn't last", async () => {
    pages.kirim = () => ({ status: 303, badan: "", lokasi: "/a", kuki: ["sesi=1; Path=/"] });
    await follow("/");
    await send("Ayu");
    expect(state().path).toBe("a.indo");
    expect(state().notice).toContain("1 kuki dipasang halaman (sesi) tetapi tidak disimpan");
    await back();
    expect(state()).toMatchObject({ path: "beranda.indo", route: { url: "/" } });
    // A page that sends on only since it was left.
    await follow("/a");
    await follow("/kirim");
    pages.a = () => ({ status: 302, badan: "", lokasi: "/" });
    await back();
    expect(state()).toMatchObject({ path: "beranda.indo", route: { url: "/" } });
  });
});

describe("notices", () => {
  const load = () => session.beginLoad(state().render as Render, 0)();

  test("that came with a page stay until it loads again", async () => {
    const enctype = "application/x-www-form-urlencoded";
    const form = { metode: "GET", action: `${ORIGIN}/a`, entries: [], enctype } as const;
    session.trail.submit({ ...form, entries: [], berkas: true }, true);
    await settle();
    load();
    expect(state().notice).toContain("Input berkas tidak ikut terkirim.");
    load();
    expect(state().notice).toBeNull();
  });

  test("of a refusal leave the page as it is, and go with the next edit", async () => {
    const { render } = state();
    await follow("/tidak-ada");
    expect(state()).toMatchObject({
      notice:
        'Proyek ini belum punya alamat /tidak-ada. Tambahkan baris ini di rute.kwg: rute.halaman("/tidak-ada", "halaman/tidak-ada.indo");',
      render,
      route: null,
    });
    type();
    expect(state().notice).toBeNull();
  });
});

describe("a measurement", () => {
  const times = '{"type":"kwg-preview-perf","loadMs":5}';

  test("ends with a sample, also when the page's own times never come", async () => {
    for (const message of [times, null]) {
      session.measure("warm");
      await settle();
      const render = state().render as Render;
      const finish = session.beginLoad(render, 2);
      await settle(30);
      finish();
      if (message) session.receive(message, false, render.run);
      await settle(7000);
    }
    const { samples, status, isMeasuring } = session.analysis.store.get();
    expect(samples.map(({ totalMs, loadMs }) => [totalMs, loadMs])).toEqual([
      [30, 5],
      [30, undefined],
    ]);
    expect(status).toContain("metrik halaman tidak tiba");
    expect(isMeasuring).toBe(false);
  });

  test.each([
    ["something is typed", () => type(), "berkas berubah di tengah muatan analisis."],
    ["its page fails", () => session.noteFailure("HTTP 500"), "WebView gagal memuat (HTTP 500)."],
  ])("ends with the reason when %s", async (_, happen, reason) => {
    session.measure("cold");
    await settle();
    happen();
    const status = `Pengukuran dibatalkan: ${reason}`;
    expect(session.analysis.store.get()).toMatchObject({ isMeasuring: false, status });
  });
});

test("a load is timed from the start of its render, unless something comes between", async () => {
  const loadMs = () => session.analysis.store.get().loadMs;
  const load = async (meanwhile = () => {}) => {
    session.reload();
    await settle();
    const finish = session.beginLoad(state().render as Render, 0);
    await settle(30);
    meanwhile();
    finish();
  };
  await load(() => session.toggleFullScreen());
  expect(loadMs()).toBeNull();
  await load();
  expect(loadMs()).toBe(30);
  session.edit("a.indo", String(revision));
  expect(loadMs()).toBeNull();
});

test("errors of a page stay in view until the next one has loaded", async () => {
  const errors = () => session.errors.store.get().items.map(({ message }) => message);
  const load = () => session.beginLoad(state().render as Render, 0);
  const report = async (message: string) => {
    const text = JSON.stringify({ __kwgPreview: 1, kind: "page-error", message });
    session.receive(text, false, null);
    await settle(20);
  };
  load()();
  await report("lama");
  const finish = load();
  await report("baru");
  expect(errors()).toEqual(["lama"]);
  finish();
  expect(errors()).toEqual(["baru"]);
});

test("another file in the editor is a page that the user asks for", async () => {
  session.edit("a.indo", String(++revision));
  await settle();
  expect(runs).toEqual(["a"]);
});

test("another file in the editor ends the way through the pages", async () => {
  await follow("/a");
  session.edit("gaya.css", String(revision));
  await settle(EDIT_PAUSE_MS);
  expect(state()).toMatchObject({ route: null, path: "gaya.css", render: { path: "gaya.css" } });
  await back();
  expect(state().path).toBe("gaya.css");
});
