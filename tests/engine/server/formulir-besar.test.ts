/** Thousands of large forms at once: a site reads as many as its memory has room for, and goes on for everybody else. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { type ClientRequest, request } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { PencocokRute } from "../../../src/engine/rute/matcher.ts";
import { buatServer } from "../../../src/engine/server/layanan.ts";
import { bangun, portDari } from "../situs/dist.ts";
import { Situs } from "./situs.ts";

const BERSAMAAN = 64;
/** Runs a program on one core, where the system can do that. */
const SATU_INTI = 'taskset -c 0 true && exec taskset -c 0 "$@"; exec "$@"';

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

test("situs di server dengan satu inti menjawab semua yang datang sekaligus", async () => {
  const situs = new Situs({
    "rute.kwg": 'rute.kirim("/", "terima.indo");',
    "terima.indo": "kembalikan permintaan.form().then(({ nama }) => nama.panjang);",
  });
  expect(bangun(situs.akar)).toMatchObject({ status: 0 });
  const proses = spawn("sh", ["-c", SATU_INTI, "sh", process.execPath, "server.js"], {
    cwd: join(situs.akar, "dist"),
    env: { ...process.env, PORT: "0", HOST: "127.0.0.1" },
  });
  onTestFinished(() => {
    proses.kill("SIGKILL");
    situs.akhiri();
  });
  situs.port = await portDari(proses);
  const formulir = {
    metode: "POST",
    header: { "content-type": "application/x-www-form-urlencoded" },
    badan: `nama=${'"'.repeat(250_000)}`,
  };
  const semua = Array.from({ length: BERSAMAAN }, () => situs.minta("/", formulir));
  for (const { status } of await Promise.all(semua)) expect(status).toBe(200);
});
