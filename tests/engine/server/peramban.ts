/** A browser with its cookies. Like any other it sends them to every port of the device. */
import type { Balasan, Situs } from "./situs.ts";

export class Peramban {
  private readonly kuki = new Map<string, string>();
  private readonly proxy: () => Record<string, string>;

  /** `proxy` gives what those between it and the site add to a request. */
  constructor(proxy: () => Record<string, string> = () => ({})) {
    this.proxy = proxy;
  }

  /** What it sends now, also to be sent later: by then another answer may have changed it. */
  get cookie(): string {
    return Array.from(this.kuki, ([nama, nilai]) => `${nama}=${nilai}`).join("; ");
  }

  async buka(situs: Situs, jalur: string, badan?: string, cookie = this.cookie): Promise<Balasan> {
    const header: Record<string, string> = {
      cookie,
      "sec-fetch-site": "same-origin",
      ...this.proxy(),
    };
    if (badan !== undefined) header["content-type"] = "application/x-www-form-urlencoded";
    const metode = badan === undefined ? "GET" : "POST";
    const balasan = await situs.minta(jalur, { metode, header, badan });
    for (const satu of balasan.header["set-cookie"] ?? []) {
      const [, nama, nilai] = /^([^=]*)=([^;]*)/.exec(satu) ?? [];
      if (satu.includes("Max-Age=0")) this.kuki.delete(nama);
      else this.kuki.set(nama, nilai);
    }
    return balasan;
  }
}
