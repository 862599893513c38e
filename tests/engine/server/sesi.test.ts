// @test stateless
/** What becomes of carts and logins when answers get lost, taps come twice, and floods arrive. */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { KUKI_SESI } from "../../../src/engine/runtime/permintaan-lingkungan.ts";
import type { JawabanHalaman } from "../../../src/engine/server/jawaban.ts";
import { DaftarPengunjung, type Kedatangan } from "../../../src/engine/server/sesi.ts";

const MENIT = 60_000;
let daftar: DaftarPengunjung;
/** What forms have ordered, in the order in which their pages ran. */
let dikerjakan: string[];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  daftar = new DaftarPengunjung();
  dikerjakan = [];
});
afterEach(() => {
  vi.useRealTimers();
});

const kenali = (nama: string) => daftar.kenali({ [KUKI_SESI]: nama });
const simpan = (nama: string, data: string) =>
  daftar.terapkan(kenali(nama), { sesi: data })?.nama ?? "";
/** A visitor who has seen a form and saved nothing yet. */
const tamu = () => daftar.terapkan(daftar.kenali({}), { csrf: true })?.nama ?? "";

/** A request of who is known by this name, and sees a page in his browser. */
const datang = (nama: string, lain: Partial<Kedatangan>): Kedatangan => ({
  kuki: { [KUKI_SESI]: nama },
  target: "beli.indo",
  alamat: "/beli",
  cara: "text/html",
  ...lain,
});

/** Sends a form whose page adds `barang` to what is saved, or saves nothing when there is none. */
async function kirim(nama: string, token: string, barang: string, lain: Partial<Kedatangan> = {}) {
  const formulir = datang(nama, { token, formulir: barang, ...lain });
  const { jawaban, sesi } = await daftar.layani(formulir, async ({ data }) => {
    await Promise.resolve();
    dikerjakan.push(barang);
    const perubahan = { kuki: [], sesi: barang === "" ? undefined : `${data ?? ""}${barang} ` };
    return { status: 200, badan: `${dikerjakan.length}`, perubahan };
  });
  return { badan: jawaban.badan, nama: sesi?.nama };
}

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
    const lihat = () => daftar.terapkan(kenali(lama), {});
    expect(lihat()).toBeNull();
    vi.advanceTimersByTime(MENIT);
    const pengganti = lihat()?.nama ?? "";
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

describe("formulir dari satu halaman", () => {
  let nama: string;
  let token: string;
  beforeEach(() => {
    nama = tamu();
    token = daftar.token(kenali(nama));
  });

  test("yang dibeli sebelum dijawab ada semuanya, tetapi hanya sampai nama barunya kembali", async () => {
    const tokenPenitip = daftar.token(kenali(nama));
    const semua = [kirim(nama, token, "kopi"), kirim(nama, token, "teh")];
    const [, { nama: kedua = "" }] = await Promise.all(semua);
    const { nama: penitip = "" } = await kirim(nama, tokenPenitip, "jahat");
    const { nama: ketiga = "" } = await kirim(nama, token, "gula");
    expect([kenali(penitip).data, kenali(ketiga).data]).toEqual(["jahat ", "kopi teh gula "]);
    expect(kenali(kedua).data).toBe("kopi teh ");
    const { nama: terlambat = "" } = await kirim(nama, token, "susu");
    expect(kenali(terlambat).data).toBe("susu ");
  });

  test.each<[string, Partial<Kedatangan>, Partial<Kedatangan>]>([
    ["formulir dengan kata sandi", { rahasia: true }, {}],
    ["halaman lain", { target: "masuk.indo" }, {}],
    ["formulir yang tidak menyimpan apa pun", { rahasia: true }, { formulir: "" }],
  ])("yang tahu nama dan token lama tidak masuk lewat %s", async (_cara, masuk, pencuri) => {
    const { nama: pemilik = "" } = await kirim(nama, token, "pemilik", masuk);
    const { nama: dicuri = nama } = await kirim(nama, token, pencuri.formulir ?? "x", pencuri);
    expect(kenali(dicuri).data ?? "").not.toContain("pemilik");
    daftar.terapkan(kenali(nama), { sesi: null });
    expect(kenali(pemilik).data).toBe("pemilik ");
  });

  test.each(["kopi", ""])("isi %j yang datang lagi dengan nama lama sudah dijawab", async (isi) => {
    const [satu, dua] = await Promise.all([kirim(nama, token, isi), kirim(nama, token, isi)]);
    expect(dua).toEqual(satu);
    // The answer was lost, and the browser sends its request again.
    vi.advanceTimersByTime(4 * MENIT);
    expect(await kirim(nama, token, isi)).toEqual(satu);
    // He comes with his new name: a request that was on its way for long gives it to nobody any more.
    kenali(satu.nama ?? "");
    expect(await kirim(nama, token, isi)).toEqual({ badan: "1", nama: undefined });
    expect((await kirim(satu.nama ?? "", token, isi)).badan).toBe("2");
  });

  describe.each([
    ["tidak menyimpan apa pun", undefined],
    ["menyimpan sesi", "kopi"],
  ])("yang %s, lalu mengalihkan", (_nama, sesi) => {
    /** What the browser has as its cookie. */
    let kini: string;
    let dibeli: number;
    beforeEach(() => {
      kini = nama;
      dibeli = 0;
    });
    const minta = async (lain: Partial<Kedatangan>, jawaban: JawabanHalaman) => {
      const hasil = await daftar.layani(datang(kini, lain), async () => {
        if (lain.formulir) dibeli++;
        return jawaban;
      });
      return hasil.sesi?.nama ?? kini;
    };
    const beli = () => {
      const header = { location: "/terima kasih?a=1#b" };
      return minta(
        { token, formulir: "kopi" },
        { status: 303, header, perubahan: { kuki: [], sesi } },
      );
    };
    const lihat = (alamat: string, lain: Partial<Kedatangan> = {}) =>
      minta({ target: "b.indo", alamat, ...lain }, { status: 200 });

    test("membeli sekali sampai halaman berikutnya tiba, apa pun yang diminta sementara itu", async () => {
      const teralih = await beli();
      // The answer was lost. He opens another page, after a while as well, and sends the form again.
      kini = await lihat("/");
      vi.advanceTimersByTime(MENIT);
      kini = await lihat("/");
      await beli();
      // It arrives, but not the page to which it leads, while the old one goes on asking for news.
      kini = teralih;
      await lihat("/terima%20kasih?a=1");
      kini = await lihat("/stok", { cara: "*/*" });
      kini = await lihat("/terima%20kasih?a=1", { cara: "*/*" });
      kini = await beli();
      expect(dibeli).toBe(1);
      kini = await lihat("/terima%20kasih?a=1");
      await beli();
      expect(dibeli).toBe(2);
    });
  });

  test("membeli sekali juga bila halamannya menyimpan sesi sementara ia menunggu", async () => {
    const pertama = kirim(nama, token, "kopi");
    const kabar = simpan(nama, "dilihat");
    expect(await kirim(kabar, token, "kopi")).toMatchObject({ badan: (await pertama).badan });
    expect(dikerjakan).toEqual(["kopi"]);
  });

  test("dari sebelum situsnya dimulai lagi dibeli sekali, dan sekali lagi dengan nama baru", async () => {
    daftar = new DaftarPengunjung();
    const [satu, dua] = await Promise.all([kirim(nama, token, "kopi"), kirim(nama, token, "kopi")]);
    expect([dua, await kirim(nama, token, "kopi")]).toEqual([satu, satu]);
    await kirim(satu.nama ?? "", token, "kopi");
    expect(dikerjakan).toEqual(["kopi", "kopi"]);
  });

  test("yang ditolak atau gagal dapat dicoba lagi", async () => {
    const formulir = datang(nama, { token, formulir: "kopi" });
    const habis = vi.fn(async () => ({ status: 409 }));
    const gagal = vi.fn(() => Promise.reject(new Error("gagal")));
    for (let i = 0; i < 2; i++) {
      await daftar.layani(formulir, habis);
      await expect(daftar.layani(formulir, gagal)).rejects.toThrow("gagal");
    }
    expect([habis, gagal].map(({ mock }) => mock.calls.length)).toEqual([2, 2]);
  });

  test("yang hanya menulis ke basis data tidak mengembalikan isi sesi yang lama", async () => {
    const keranjang = simpan(nama, "kopi ");
    const tanpaSimpan = kirim(keranjang, token, "");
    const terbaru = simpan(keranjang, "kopi teh ");
    expect((await tanpaSimpan).nama).toBeUndefined();
    expect(kenali(terbaru).data).toBe("kopi teh ");
  });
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
  expect(daftar.terapkan(kenali(pertama), { sesi: null })).toEqual({ nama: "", umur: 0 });
  expect(daftar.terapkan(masihDibuat, { sesi: "3" })).toBeNull();
  expect([kenali(pertama).data, kenali(kedua).data]).toEqual([null, null]);
});

describe.each([undefined, "token"])("masuk dengan token %s", (token) => {
  let keranjang: string;
  let pemilik: string;
  beforeEach(async () => {
    keranjang = simpan(tamu(), "kopi");
    const perubahan = { kuki: [], sesi: "pemilik" };
    const masuk = datang(keranjang, { token, rahasia: true });
    const { sesi } = await daftar.layani(masuk, async () => ({ status: 200, perubahan }));
    pemilik = sesi?.nama ?? "";
  });

  test.each([
    ["lama tidak mengakhiri yang baru", () => keranjang, [null, "pemilik"]],
    ["baru mengakhiri keduanya", () => pemilik, [null, null]],
  ])("keluar dengan nama %s", (_nama, nama, sisa) => {
    expect([kenali(keranjang).data, kenali(pemilik).data]).toEqual(["kopi", "pemilik"]);
    daftar.terapkan(kenali(nama()), { sesi: null });
    expect([kenali(keranjang).data, kenali(pemilik).data]).toEqual(sisa);
  });
});

test("banjir formulir tidak mengeluarkan yang datang paling lama dan paling sering", () => {
  const besar = "a".repeat(16_000);
  /** Strangers who come back once, right after their form. */
  const banjir = (jumlah: number) => {
    for (let i = 0; i < jumlah; i++) kenali(simpan("", besar));
  };
  const pemilik = simpan(tamu(), "pemilik");
  kenali(pemilik);
  banjir(3000);
  const pembeli = simpan(tamu(), "pembeli");
  for (let i = 0; i < 5; i++) kenali(pembeli);
  banjir(3000);
  expect([kenali(pemilik).data, kenali(pembeli).data]).toEqual(["pemilik", "pembeli"]);
  // Many quick visits are worth less than a few over a long time.
  vi.advanceTimersByTime(MENIT);
  kenali(pemilik);
  for (let i = 0; i < 1200; i++) {
    const asing = simpan("", besar);
    for (let kali = 0; kali < 20; kali++) kenali(asing);
  }
  expect(kenali(pemilik).data).toBe("pemilik");
  // Whoever is new finds a place as well.
  const baru = simpan(tamu(), "baru");
  banjir(100);
  expect(kenali(baru).data).toBe("baru");
});
