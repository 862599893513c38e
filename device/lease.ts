/**
 * One page at a time: two loads of the app that write the same project would undo each other's
 * work. The page that holds the lease is served; another one may take it over when the user says so.
 */
import {
  CLOSED_BY_HOST,
  CLOSED_BY_OTHER_PAGE,
  OTHER_PAGE,
  OTHER_PAGE_TEXT,
} from "../src/platform/device-protocol.ts";
import { Page, type PageWork } from "./page.ts";
import { RequestError } from "./request-error.ts";

const PAGE_ID = /^[0-9a-f]{32}$/;

export class Lease {
  private holder: Page | null = null;
  private readonly createWork: (page: Page) => PageWork;
  private readonly hostsBefore: number;
  /** Changes of the holder run one after the other. */
  private change: Promise<unknown> = Promise.resolve();

  constructor(createWork: (page: Page) => PageWork, hostsBefore = 0) {
    this.createWork = createWork;
    this.hostsBefore = hostsBefore;
  }

  /** Goes on with the page that the host before this one has served. */
  resume(id: string): void {
    this.holder = new Page(id, this.createWork, this.hostsBefore);
    this.holder.resume();
  }

  /**
   * True when the page holds the lease now. What the page before it has started has ended by then,
   * so that nothing of it still writes. Only terminal sessions go on: phones discard a page while its
   * user looks elsewhere, and load it anew when he comes back.
   */
  take(id: string, force: boolean): Promise<boolean> {
    const taken = this.change.then(async () => {
      if (!PAGE_ID.test(id)) throw new RequestError("BAD_REQUEST", "Halaman tidak dikenal.");
      if (this.holder?.id === id) return true;
      if (this.holder?.isPresent && !force) return false;
      const previous = this.holder;
      this.holder = null;
      await previous?.end(CLOSED_BY_OTHER_PAGE);
      this.holder = new Page(id, this.createWork, this.hostsBefore);
      return true;
    });
    this.change = taken.catch(() => undefined);
    return taken;
  }

  pageOf(id: string): Page {
    if (this.holder === null || this.holder.id !== id) {
      throw new RequestError(OTHER_PAGE, OTHER_PAGE_TEXT);
    }
    return this.holder;
  }

  async end(): Promise<void> {
    await this.change;
    await this.holder?.end(CLOSED_BY_HOST);
  }
}
