/** Thousands of large forms at once: a site reads as many as its memory has room for, and goes on for everybody else. */
import { once } from "node:events";
import { type ClientRequest, request } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, test } from "vitest";
import { PencocokRute } from "../../../src/engine/rute/matcher.ts";
import { buatServer } from "../../../src/engine/server/layanan.ts";

const BERSAMAAN = 64;

test("formulir besar menunggu tempat, yang lain tidak", async () => {
  let dibaca = 0;
  let lanjutkan = () => {};
  const lega = new Promise<void>((lanjut) => (lanjutkan = lanjut));
  const server = buatServer({
    header: {},
    dahulukan: () => null,
    rute: () => new PencocokRute([{ metode: "POST", path: "/:ukuran", target: "a.indo" }]),
    async jalankan(_target, rekam) {
      const { url } = await rekam(false);
      if (url === "/kecil") return { status: 201 };
      dibaca++;
      await lega;
      return { status: 200 };
    },
    berkas: async () => null,
    jawabGagal: () => ({ status: 500 }),
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const kirim = (path: string, panjang: number) => {
    const dikirim = request({ host: "127.0.0.1", port, path, method: "POST", agent: false });
    dikirim.on("error", () => {}).end("a".repeat(panjang));
    return dikirim;
  };
  const status = async (dikirim: ClientRequest) => {
    const [balasan] = await once(dikirim, "response");
    balasan.resume();
    return balasan.statusCode;
  };
  const kirimBesar = () => kirim("/besar", 100_000);
  const pertama = Array.from({ length: BERSAMAAN }, () => status(kirimBesar()));
  await expect.poll(() => dibaca).toBe(BERSAMAAN);
  const ditinggalkan = kirimBesar();
  const terakhir = status(kirimBesar());
  expect(await status(kirim("/kecil", 100))).toBe(201);
  expect(dibaca).toBe(BERSAMAAN);
  ditinggalkan.destroy();
  lanjutkan();
  expect(new Set(await Promise.all([...pertama, terakhir]))).toEqual(new Set([200]));
  server.close();
});
