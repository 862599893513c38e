/**
 * A visitor who closes a page or loads it anew before it has come. Nobody will see what it finds, so its queries
 * end with that; but what has begun to change something is done to its end.
 */
import type { ServerResponse } from "node:http";

export class Kepergian {
  /** Made when somebody asks for it: most pages are done before. */
  private penghenti: AbortController | undefined;
  private pergi = false;
  private diabaikan = false;

  constructor(tujuan: ServerResponse) {
    tujuan.on("close", () => {
      if (tujuan.writableEnded || this.diabaikan) return;
      this.pergi = true;
      this.penghenti?.abort();
    });
  }

  get signal(): AbortSignal {
    this.penghenti ??= new AbortController();
    if (this.pergi) this.penghenti.abort();
    return this.penghenti.signal;
  }

  /** The page is about to do something that others notice. */
  abaikan(): void {
    this.diabaikan = true;
  }
}
