// @test stateless
import { expect, test } from "vitest";
import {
  buatFetch,
  type PermintaanJaringan,
} from "../../../src/engine/eksekusi/jaringan-program.ts";

async function kirim(opsi?: unknown): Promise<PermintaanJaringan> {
  const terkirim: PermintaanJaringan[] = [];
  const ambil = buatFetch(async (permintaan) => {
    terkirim.push(permintaan);
    const { url } = permintaan;
    return {
      url,
      dialihkan: false,
      status: 204,
      teksStatus: "",
      header: [],
      badan: new Uint8Array(),
    };
  });
  await Reflect.apply(ambil, undefined, ["https://a.id/", opsi]);
  return terkirim[0];
}

test.each([
  { metode: "post", badan: "isi", header: { "x-kunci": "a" } },
  { method: "POST", body: "isi", headers: { "x-kunci": "a" } },
])("%j dikirim seperti yang ditulis", async (opsi) => {
  const { metode, badan, header } = await kirim(opsi);
  expect([metode, new TextDecoder().decode(badan)]).toEqual(["POST", "isi"]);
  expect(header).toContainEqual(["x-kunci", "a"]);
});

test.each<[unknown, RegExp]>([
  [{ cara: "POST" }, /Tidak ada pilihan bernama "cara" di sini.*metode: "POST"/],
  ["POST", /ditulis sebagai objek: jaringan\.ambil\(alamat, \{ metode/],
  [{ badan: "isi" }, /metode: "POST", badan/],
  [{ metode: "POST", badan: { a: 1 } }, /json\.ke_teks\(data\)/],
])("%j ditolak", async (opsi, pesan) => {
  await expect(kirim(opsi)).rejects.toThrow(pesan);
});
