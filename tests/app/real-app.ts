/** The whole app in Chromium, with a real device host and a data folder of its own behind it. */
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { Browser, Page } from "playwright-core";
import { buildHost, Host, temporaryFolder } from "../device/host.ts";
import { openContext, sharedBrowser } from "./browser.ts";

export interface RealApp {
  page: Page;
  host: Host;
  /** Where the workspace lies on this device. */
  root: string;
  /** What is written here goes wrong on the device, see tests/device/faults.mjs. */
  faults: string;
  /** Ends the host at once, as the system does when memory is short, and opens the app anew. */
  restart(): Promise<void>;
  close(): Promise<void>;
}

export async function openRealApp(prepare?: () => void, browser?: Browser): Promise<RealApp> {
  const built = await buildHost("tests/app/whole-app.html");
  const data = temporaryFolder();
  const faults = join(data, "faults.json");
  const preload = fileURLToPath(new URL("../device/faults.mjs", import.meta.url));
  const context = await openContext(browser ?? (await sharedBrowser()), {
    viewport: { width: 412, height: 915 },
    isMobile: true,
    hasTouch: true,
  });
  if (prepare) await context.addInitScript(prepare);
  const start = async () => {
    const host = await Host.start(built.programs, data, {
      preload,
      environment: { FAULTS: faults },
    });
    const page = await context.newPage();
    await page.goto(`${host.origin}/?kunci=${host.secret}`);
    await page.getByRole("tablist", { name: "Layar" }).waitFor();
    return { host, page };
  };
  const app: RealApp = {
    ...(await start()),
    root: join(data, "documents", "kawung-ide", "workspace"),
    faults,
    async restart() {
      await app.host.stop("SIGKILL");
      await app.page.close();
      Object.assign(app, await start());
    },
    async close() {
      await context.close();
      await app.host.stop();
      built.remove();
    },
  };
  return app;
}
