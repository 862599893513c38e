// @test stateless
/** What becomes of carts and logins when a visitor does several things at once, and taps come twice. */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  jawabanDilihat,
  sesudahFormulir,
  sesudahHalaman,
} from "../../../src/engine/server/ketukan.ts";
import { kenaliFormulir } from "../../../src/engine/server/permintaan.ts";
import {
  buatToken,
  DaftarPengunjung,
  type Kedatangan,
  tokenSah,
} from "../../../src/engine/server/sesi.ts";

const MENIT = 60_000;
let daftar: DaftarPengunjung;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  daftar = new DaftarPengunjung();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Opens a page that does nothing but look, and gives what it finds. */
async function lihat(nama: string): Promise<string | null> {
  let isi: string | null = null;
  await daftar.layani({ nama }, async (buka) => {
    isi = (await buka(false)).data;
    return { status: 200 };
  });
  return isi;
}

/** Opens a page that saves `ubah` of what it finds; null logs out. Gives the visitor's name from then on. */
async function simpan(
  nama: string,
  ubah: string | null | ((data: string) => string),
  lain: Kedatangan = {},
): Promise<string> {
  const { sesi } = await daftar.layani({ nama, ...lain }, async (buka) => {
    const { data } = await buka(true);
    await Promise.resolve();
    const baru = typeof ubah === "function" ? ubah(data ?? "") : ubah;
    return { status: 200, perubahan: { kuki: [], sesi: baru } };
  });
  return sesi ?? nama;
}

const tambah = (barang: string) => (data: string) => `${data}${barang} `;

/** A visitor who has seen a form and saved nothing yet. */
async function tamu(): Promise<{ nama: string; token: string }> {
  let token = "";
  const { sesi } = await daftar.layani({}, async (buka) => {
    token = buatToken(await buka(false));
    return { status: 200, perubahan: { kuki: [], csrf: true } };
  });
  return { nama: sesi ?? "", token };
}

test("semua yang dibeli sebelum dijawab ada di keranjang", async () => {
  const { nama } = await tamu();
  const semua = await Promise.all(["kopi", "teh", "gula"].map((n) => simpan(nama, tambah(n))));
  expect(semua).toEqual([nama, nama, nama]);
  expect(await lihat(nama)).toBe("kopi teh gula ");
});

test("halaman yang gagal mengakhiri gilirannya", async () => {
  const { nama } = await tamu();
  const gagal = daftar.layani({ nama }, async (buka) => {
    await buka(true);
    throw new Error("gagal");
  });
  const berikut = simpan(nama, tambah("kopi"));
  await expect(gagal).rejects.toThrow("gagal");
  expect(await lihat(await berikut)).toBe("kopi ");
});

test("masuk memberi nama baru, dan yang lama hanya membuka keranjang dari sebelumnya", async () => {
  const keranjang = await simpan((await tamu()).nama, "kopi ");
  const pemilik = await simpan(keranjang, tambah("pemilik"), { rahasia: true });
  expect([await lihat(keranjang), await lihat(pemilik)]).toEqual(["kopi ", "kopi pemilik "]);
  await simpan(keranjang, null);
  expect([await lihat(keranjang), await lihat(pemilik)]).toEqual([null, "kopi pemilik "]);
  await simpan(pemilik, null);
  expect(await lihat(pemilik)).toBe(null);
});

test.each([
  ["?kata_kunci=kopi", "", "", false],
  ["?kode_akses=kopi", "", "", true],
  ["?pin_admin=1234", "", "", true],
  ["", "application/json", '{"barang": ["Kunci Inggris", "Pin"], "pesan": "kata sandi"}', false],
  ["", "application/json", '{"kata_sandi": "kopi"}', true],
])("masuk dikenal dari nama isiannya: %s %s %s", (kueri, tipe, teks, rahasia) => {
  const permintaan = { method: "POST", headers: {} };
  const hasil = kenaliFormulir(permintaan, { jalur: "/", kueri }, { tipe, teks });
  expect(hasil).toMatchObject({ rahasia });
});

test("data bertahan selama pengunjungnya datang setiap hari", async () => {
  const nama = await simpan("", "pemilik");
  for (const jam of [20, 20, 25]) {
    expect(await lihat(nama)).toBe("pemilik");
    vi.advanceTimersByTime(jam * 60 * MENIT);
  }
  expect(await lihat(nama)).toBe(null);
});

test("banjir formulir besar hanya mengeluarkan yang juga besar dan lama tidak datang", async () => {
  const besar = "a".repeat(16_000);
  const pemilik = await simpan("", "pemilik");
  const [lama, setia] = [await simpan("", besar), await simpan("", besar)];
  for (let i = 0; i < 1200; i++) {
    await simpan("", besar);
    expect(await lihat(setia)).toBe(besar);
  }
  expect([await lihat(lama), await lihat(pemilik)]).toEqual([null, "pemilik"]);
});

test("situs yang penuh catatan robot tetap mengingat siapa yang baru masuk", async () => {
  const robot = "a".repeat(8000);
  for (let i = 0; i < 2500; i++) await simpan("", robot);
  const pemilik = await simpan("", `${robot}pemilik`);
  await simpan("", robot);
  expect(await lihat(pemilik)).toContain("pemilik");
});

describe("formulir yang datang dua kali", () => {
  let nama: string;
  let dibeli: number;
  beforeEach(async () => {
    ({ nama } = await tamu());
    dibeli = 0;
  });
  const beli = async (lain: Kedatangan = {}, status = 303, sisa = "") => {
    const { jawaban } = await daftar.layani({ nama, formulir: "kopi", ...lain }, async (buka) => {
      await buka(true);
      return { status, badan: `${++dibeli}${sisa}` };
    });
    return jawaban.badan;
  };

  test("dikerjakan sekali, juga bila jawabannya hilang di jalan", async () => {
    expect(await Promise.all([beli(), beli({ formulir: "teh" }), beli()])).toEqual(["1", "2", "1"]);
    vi.advanceTimersByTime(2 * MENIT);
    expect(await beli()).toBe("1");
  });

  test("dikerjakan sekali juga bila jawabannya panjang, sampai terlalu banyak yang panjang", async () => {
    const panjang = async (formulir: string) =>
      Number.parseInt(String(await beli({ formulir }, 200, " ".repeat(100_000))), 10);
    expect([await beli(), await panjang("teh"), await panjang("teh")]).toEqual(["1", 2, 2]);
    for (let i = 3; i <= 200; i++) expect(await panjang(`${i}`)).toBe(i);
    expect([await beli(), await panjang("teh")]).toEqual(["1", 201]);
  });

  test("dikerjakan lagi bila pembelinya sudah melihat jawabannya", async () => {
    expect([await beli(), await beli({ dilihat: 1 })]).toEqual(["1", "2"]);
  });

  test("dikerjakan sekali selagi halaman berikutnya belum tampak, kecuali yang diketuk di halaman itu sendiri", () => {
    const dialihkan = sesudahFormulir("5", { status: 303, header: { location: "/selesai" } });
    const selesai = sesudahHalaman(dialihkan, false) ?? "";
    expect(jawabanDilihat(selesai)).toBe(5);
    vi.advanceTimersByTime(1000);
    expect(jawabanDilihat(selesai)).toBeGreaterThan(5);
    for (const kuki of [sesudahHalaman(selesai, false), sesudahHalaman(dialihkan, true)]) {
      expect(jawabanDilihat(kuki ?? "")).toBe(Date.now());
    }
  });

  test("dikerjakan lagi untuk siapa yang hanya tahu nama pembelinya sebelum ia masuk", async () => {
    const masuk = await simpan(nama, "pemilik", { rahasia: true });
    expect([await beli({ nama: masuk }), await beli()]).toEqual(["1", "2"]);
  });

  test("dikerjakan lagi bila ditolak, atau bila sebuah skrip sudah melihat jawabannya", async () => {
    expect([await beli({}, 409), await beli({}, 409)]).toEqual(["1", "2"]);
    const skrip = () => beli({ formulir: "tambah", dariSkrip: true });
    expect([...(await Promise.all([skrip(), skrip()])), await skrip()]).toEqual(["3", "3", "4"]);
  });
});

test("token formulir berlaku juga sesudah masuk, dan sesudah situsnya dimulai lagi", async () => {
  const { nama, token } = await tamu();
  const masuk = await simpan(nama, "2", { rahasia: true });
  const sah = async (oleh: string) => {
    let hasil = false;
    await daftar.layani({ nama: oleh }, async (buka) => {
      hasil = tokenSah(await buka(false), token);
      return { status: 200 };
    });
    return hasil;
  };
  for (const mulaiLagi of [false, true]) {
    if (mulaiLagi) daftar = new DaftarPengunjung();
    for (const satu of [nama, masuk]) expect(await sah(satu)).toBe(true);
    expect(await sah((await tamu()).nama)).toBe(false);
  }
});
