/**
 * One page at a time: two loads of the app that write the same project would undo each other's
 * work. The page that holds the lease is served; another one may take it over when the user says so.
 */
import type { IncomingMessage } from "node:http";
import { setTimeout as sleep } from "node:timers/promises";
import {
  CLOSED_BY_HOST,
  CLOSED_BY_OTHER_PAGE,
  OTHER_PAGE,
  OTHER_PAGE_TEXT,
} from "../src/platform/device-protocol.ts";
import { Page, type PageWork } from "./page.ts";
import { RequestError } from "./request-error.ts";

const PAGE_ID = /^[0-9a-f]{32}$/;
/** So long the next page waits for one before that is silent, and for its requests that are still arriving. */
const ARRIVAL_MS = 2000;

export class Lease {
  private holder: Page | null = null;
  /** Requests of the holder that have begun to arrive and are not carried out yet. */
  private readonly orders = new Map<IncomingMessage, Promise<unknown>>();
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
      // What was typed last is on its way when a page is left, and the next one reads the files.
      if (previous) await Promise.race([previous.announceEnd(), sleep(ARRIVAL_MS)]);
      await this.ordersEnd(ARRIVAL_MS);
      this.holder = null;
      await this.ordersEnd(0);
      this.orders.clear();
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

  /**
   * Carries out what the page asks for, if it holds the lease. The next page's turn begins when all that has
   * arrived is done; `checkPlace` throws for what arrives later.
   */
  carryOut<Result>(
    id: string,
    request: IncomingMessage,
    work: (checkPlace: () => void) => Promise<Result>,
  ): Promise<Result> {
    this.pageOf(id);
    const result = work(() => {
      if (!this.orders.has(request)) throw new RequestError(OTHER_PAGE, OTHER_PAGE_TEXT);
    });
    this.orders.set(request, result);
    return result.finally(() => this.orders.delete(request));
  }

  async end(): Promise<void> {
    await this.change;
    await this.ordersEnd(0);
    await this.holder?.end(CLOSED_BY_HOST);
  }

  /** However long the disk takes for what has arrived; `patience` is for what has not, in milliseconds. */
  private async ordersEnd(patience: number): Promise<void> {
    const ends = Array.from(this.orders, async ([request, result]) => {
      const end = result.catch(() => {});
      await Promise.race([end, sleep(patience)]);
      if (request.complete) await end;
    });
    await Promise.all(ends);
  }
}
