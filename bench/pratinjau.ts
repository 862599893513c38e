import type { Page } from "playwright-core";
import { bukaAplikasi } from "./bantuan/aplikasi.ts";
import type { Baris } from "./baris.ts";

const PEMANASAN = 4;
const PUTARAN = 15;
/** The preview waits so long for a pause in typing. */
const JEDA_KETIK_MS = 350;
/** Programs run in a frame of their own. */
const BINGKAI = "iframe[title='Halaman Pratinjau']";

/** From a key in the example's page to the changed page on screen, against the mere load of that page. */
export async function ukurPratinjau(): Promise<Baris[]> {
  const { halaman, tutup } = await bukaAplikasi(() => {});
  /** The page that the frame got last, without what the preview itself puts in front of it. */
  let jadi = "";
  halaman.on("request", (permintaan) => {
    if (!permintaan.url().endsWith("/frame.show")) return;
    jadi = String(permintaan.postDataJSON().page).replace(/<script [^>]*><\/script>/, "");
  });
  try {
    await halaman.getByRole("button", { name: "Pratinjau" }).tap();
    await halaman.locator(BINGKAI).waitFor();
    await halaman.getByRole("textbox", { name: /^Editor / }).evaluate((editor) => {
      if (!(editor instanceof HTMLTextAreaElement)) return;
      const tempat = editor.value.indexOf("Warung Kawung", editor.value.indexOf("<h1>"));
      editor.focus();
      editor.setSelectionRange(tempat, tempat);
    });
    const rasio: number[] = [];
    for (let putaran = -PEMANASAN; putaran < PUTARAN; putaran++) {
      const ketikan = (await ukurKetikan(halaman)) - JEDA_KETIK_MS;
      const muatan = await ukurMuatan(halaman, jadi);
      if (putaran >= 0) rasio.push(ketikan / muatan);
    }
    return [
      {
        nama: "Halaman contoh berubah di layar sesudah diketik",
        nilai: rasio.sort((a, b) => a - b)[PUTARAN >> 1],
        batas: 3,
        satuan: `× waktu muat HTML jadinya, tanpa jeda ketik ${JEDA_KETIK_MS} ms`,
      },
    ];
  } finally {
    await tutup();
  }
}

/** Milliseconds until the new page is the only one that is shown. */
async function ukurKetikan(halaman: Page): Promise<number> {
  // The key must not come before somebody listens for it.
  const catatan = await halaman.evaluateHandle((pilihan) => {
    const lama = document.querySelector(pilihan);
    const selesai = new Promise<number>((lanjut) => {
      const tunggu = (mulai: number) => {
        const [baru, ...lain] = document.querySelectorAll(pilihan);
        if (baru !== lama && lain.length === 0) lanjut(performance.now() - mulai);
        else requestAnimationFrame(() => tunggu(mulai));
      };
      addEventListener("keydown", () => tunggu(performance.now()), { once: true, capture: true });
    });
    return { selesai };
  }, BINGKAI);
  await halaman.keyboard.type("x");
  return catatan.evaluate(({ selesai }) => selesai);
}

/** The same finished page in a frame of the same size, until it is painted. */
function ukurMuatan(halaman: Page, jadi: string): Promise<number> {
  return halaman.evaluate(
    ([pilihan, jadi]) =>
      new Promise<number>((lanjut) => {
        const contoh = document.querySelector<HTMLIFrameElement>(pilihan);
        const bingkai = document.createElement("iframe");
        bingkai.setAttribute("sandbox", "allow-scripts allow-forms");
        bingkai.style.cssText = `position:fixed;inset:0;width:${contoh?.clientWidth}px;height:${contoh?.clientHeight}px`;
        bingkai.srcdoc = jadi;
        const mulai = performance.now();
        bingkai.onload = () =>
          requestAnimationFrame(() =>
            requestAnimationFrame(() => {
              const lama = performance.now() - mulai;
              bingkai.remove();
              lanjut(lama);
            }),
          );
        document.body.append(bingkai);
      }),
    [BINGKAI, jadi] as const,
  );
}
