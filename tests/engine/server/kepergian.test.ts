/** Visitors who close a page before it has come, while its query runs. */
import { once } from "node:events";
import { request } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { afterAll, expect, onTestFinished, test } from "vitest";
import type { KueriBasisData } from "../../../src/engine/eksekusi/basis-data.ts";
import { buatServer } from "../../../src/engine/server/layanan.ts";
import { SitusTerbangun } from "../../../src/engine/situs/situs-terbangun.ts";
import { bangun } from "../situs/dist.ts";
import { Situs } from "./situs.ts";

const situs = new Situs({
  "rute.kwg": `rute.halaman("/baca", "baca.indo");
rute.kirim("/baca", "baca.indo");
rute.halaman("/ubah", "ubah.indo");`,
  "baca.indo": 'kembalikan basisData.buka("utama").tanya("SELECT 1");',
  "ubah.indo": `asinkron fungsi isi() {
  tetap data = basisData.buka("utama");
  tunggu data.tanya("INSERT INTO t VALUES (1) RETURNING a");
  kembalikan tunggu data.tanya("SELECT 1");
}
kembalikan isi();`,
});
afterAll(() => situs.akhiri());

async function mulaiTerbangun(kueri: KueriBasisData): Promise<void> {
  expect(bangun(situs.akar)).toMatchObject({ status: 0 });
  const terbangun = new SitusTerbangun({
    folder: join(situs.akar, "dist"),
    milik: situs.akar,
    env: {},
    tampilan: situs.tampilan,
    kueri: async ({ koneksi, jenis, sql, parameter }, signal) =>
      JSON.stringify({ ok: true, hasil: await kueri("", koneksi, jenis, sql, parameter, signal) }),
    ambil: () => Promise.reject(new Error()),
  });
  await terbangun.siap();
  const server = buatServer(terbangun).listen(0, "127.0.0.1");
  onTestFinished(() => {
    server.close();
    terbangun.tutup();
  });
  await once(server, "listening");
  situs.port = (server.address() as AddressInfo).port;
}

test.each<[string, (kueri: KueriBasisData) => Promise<void>]>([
  ["kwg run", (basisDataQuery) => situs.mulai({ basisDataQuery })],
  ["situs yang dibangun", mulaiTerbangun],
])(
  "%s: kueri halaman yang ditinggalkan berakhir, kecuali halamannya mengubah sesuatu",
  async (_nama, mulai) => {
    let saatMembaca = (_signal?: AbortSignal) => {};
    await mulai((_root, _koneksi, _jenis, sql, _parameter, signal) => {
      if (sql.startsWith("INSERT")) return [];
      saatMembaca(signal);
      return new Promise((_, tolak) => signal?.addEventListener("abort", () => tolak(new Error())));
    });
    const tinggalkan = async (method: string, path: string) => {
      const membaca = new Promise<AbortSignal | undefined>((lanjut) => {
        saatMembaca = lanjut;
      });
      const { port } = situs;
      const permintaan = request({ host: "localhost", port, method, path, agent: false });
      permintaan.on("error", () => {}).end();
      const signal = await membaca;
      permintaan.destroy();
      return signal;
    };
    const tetap = [await tinggalkan("POST", "/baca"), await tinggalkan("GET", "/ubah")];
    const berakhir = await tinggalkan("GET", "/baca");
    await expect.poll(() => berakhir?.aborted).toBe(true);
    expect(tetap.map((signal) => signal?.aborted)).toEqual([false, false]);
    expect(situs.cetakan.join("\n")).not.toContain("✖");
  },
);
