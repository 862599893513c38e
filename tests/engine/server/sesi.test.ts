// @test stateless
/** What becomes of carts and logins when answers get lost, taps come twice, and floods arrive. */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { KUKI_SESI } from "../../../src/engine/runtime/permintaan-lingkungan.ts";
import { DaftarPengunjung } from "../../../src/engine/server/sesi.ts";

const MENIT = 60_000;
let daftar: DaftarPengunjung;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  daftar = new DaftarPengunjung();
});
afterEach(() => {
  vi.useRealTimers();
});

const kenali = (nama: string) => daftar.kenali({ [KUKI_SESI]: nama });
const namaDari = (kuki: string | null) => /^kwg_sesi=([^;]*)/.exec(kuki ?? "")?.[1] ?? "";
const simpan = (nama: string, data: string) =>
  namaDari(daftar.terapkan(kenali(nama), { sesi: data }, true));
/** A visitor who has seen a form and saved nothing yet. */
const tamu = () => namaDari(daftar.terapkan(daftar.kenali({}), { csrf: true }, true));

describe("nama lama sesudah data disimpan", () => {
  test("tetap membuka data yang disimpan dengannya, selama beberapa menit", () => {
    const lama = simpan(tamu(), "1");
    const baru = simpan(lama, "2");
    vi.advanceTimersByTime(4 * MENIT);
    expect([kenali(lama).data, kenali(baru).data]).toEqual(["1", "2"]);
    vi.advanceTimersByTime(2 * MENIT);
    expect([kenali(lama).data, kenali(baru).data]).toEqual([null, "2"]);
  });

  test("diganti lagi bila jawaban dengan nama baru tidak pernah sampai", () => {
    const lama = simpan(tamu(), "1");
    simpan(lama, "2");
    const lihat = () => daftar.terapkan(kenali(lama), {}, true);
    expect(lihat()).toBeNull();
    vi.advanceTimersByTime(MENIT);
    const pengganti = namaDari(lihat());
    vi.advanceTimersByTime(60 * MENIT);
    expect(kenali(pengganti).data).toBe("1");
  });

  test("tidak membuka apa yang disimpan orang yang diberi nama itu", () => {
    for (const titipan of [tamu(), simpan(tamu(), "penyerang")]) {
      const sebelum = kenali(titipan).data;
      simpan(titipan, "pemilik");
      expect(kenali(titipan).data).toBe(sebelum);
    }
  });
});

test("yang dibeli dari satu halaman sebelum dijawab ada semuanya, tetapi hanya bagi halaman itu", async () => {
  const nama = tamu();
  const beli = (token: string, barang: string) =>
    daftar.layani({ [KUKI_SESI]: nama }, token, async (pengunjung) => {
      await Promise.resolve();
      const data = `${pengunjung.data ?? ""}${barang} `;
      return namaDari(daftar.terapkan(pengunjung, { sesi: data }, true));
    });
  const token = daftar.token(kenali(nama));
  const tokenPenitip = daftar.token(kenali(nama));
  const semua = [beli(token, "kopi"), beli(token, "teh"), beli(tokenPenitip, "jahat")];
  const [, kedua, penitip] = await Promise.all(semua);
  expect([kenali(kedua).data, kenali(penitip).data]).toEqual(["kopi teh ", "jahat "]);
  expect(kenali(await beli(token, "gula")).data).toBe("kopi teh gula ");
  vi.advanceTimersByTime(6 * MENIT);
  expect(kenali(await beli(token, "susu")).data).toBe("susu ");
});

test("token formulir berlaku dari sebelum data pertama sampai keluar", () => {
  const nama = tamu();
  const token = daftar.token(kenali(nama));
  const [ketukan, ketukanKedua] = [simpan(nama, "1"), simpan(nama, "1")];
  const berikut = simpan(ketukan, "2");
  for (const satu of [nama, ketukan, ketukanKedua, berikut]) {
    expect(daftar.tokenSah(kenali(satu), token)).toBe(true);
  }
  expect(daftar.tokenSah(kenali(tamu()), token)).toBe(false);
});

test("keluar dengan salah satu nama mengakhiri semuanya, juga untuk halaman yang masih dibuat", () => {
  const pertama = simpan(tamu(), "1");
  const kedua = simpan(pertama, "2");
  const masihDibuat = kenali(kedua);
  expect(daftar.terapkan(kenali(pertama), { sesi: null }, true)).toContain("Max-Age=0");
  expect(daftar.terapkan(masihDibuat, { sesi: "3" }, true)).toBeNull();
  expect([kenali(pertama).data, kenali(kedua).data]).toEqual([null, null]);
});

test("banjir formulir tidak mengeluarkan siapa pun yang pernah kembali", () => {
  const pemilik = simpan(tamu(), "pemilik");
  kenali(pemilik);
  const besar = "a".repeat(16_000);
  for (let i = 0; i < 3000; i++) simpan("", besar);
  const pembeli = simpan(tamu(), "pembeli");
  for (let i = 0; i < 100; i++) simpan("", besar);
  expect([kenali(pemilik).data, kenali(pembeli).data]).toEqual(["pemilik", "pembeli"]);
  // Whoever is new also finds a place once all have come back.
  for (let i = 0; i < 2000; i++) kenali(simpan("", besar));
  const baru = simpan(tamu(), "baru");
  simpan("", besar);
  expect(kenali(baru).data).toBe("baru");
});
