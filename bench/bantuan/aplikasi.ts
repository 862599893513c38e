/** The built app in Chromium, with the device host and a project behind it. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { chromium, type Page } from "playwright-core";
import { cariPeramban } from "../../scripts/peramban.mjs";
import { Host } from "../../tests/device/host.ts";

export interface Aplikasi {
  halaman: Page;
  tutup(): Promise<void>;
}

/** `isi` fills the project's folder before the app starts. */
export async function bukaAplikasi(isi: (folder: string) => void): Promise<Aplikasi> {
  const data = mkdtempSync(join(tmpdir(), "kawung-ukur-"));
  // Nothing has created this folder yet, only `data` above it, so `isi` must make it before
  // writing there.
  isi(join(data, "documents", "kawung-ide", "workspace"));
  const host = await Host.start(resolve("dist/device"), data);
  const peramban = await chromium.launch({ executablePath: cariPeramban() ?? "" });
  const konteks = await peramban.newContext({
    viewport: { width: 412, height: 915 },
    isMobile: true,
    hasTouch: true,
  });
  const halaman = await konteks.newPage();
  await halaman.goto(`${host.origin}/?kunci=${host.secret}`);
  // Loading the address alone doesn't prove that the app has drawn itself, so the caller gets the
  // page only once this tab list is visible.
  await halaman.getByRole("tablist", { name: "Layar" }).waitFor();
  return {
    halaman,
    // The reverse order of the start: the page goes before the host that serves it, and the folder
    // last, when the host no longer needs it.
    async tutup() {
      await peramban.close();
      await host.stop();
      rmSync(data, { recursive: true, force: true });
    },
  };
}
