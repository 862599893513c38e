// @test stateless
/** What becomes of carts and logins when answers get lost, taps come twice, and floods arrive. */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { kenaliPengirim } from "../../../src/engine/server/permintaan.ts";
import {
  DaftarPengunjung,
  type Kedatangan,
  KirimSekaliLagi,
} from "../../../src/engine/server/sesi.ts";

const MENIT = 60_000;
const PENCURI = { tempat: "jauh" };
let daftar: DaftarPengunjung;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  daftar = new DaftarPengunjung();
});
afterEach(() => {
  vi.useRealTimers();
});

type Lain = Partial<Kedatangan>;

/** Opens a page that does nothing but look, and gives what it finds. */
async function lihat(nama: string, lain: Lain = {}): Promise<string | null> {
  let isi: string | null = null;
  await daftar.layani({ nama, tahap: "", tempat: "rumah", ...lain }, async (buka) => {
    isi = (await buka(false)).data;
    return { status: 200 };
  });
  return isi;
}

/** Opens a page that saves `ubah` of what it finds; null logs out. Gives the name that comes with its answer. */
async function simpan(
  nama: string,
  ubah: string | null | ((data: string) => string),
  lain: Lain = {},
): Promise<string> {
  const { sesi } = await daftar.layani(
    { nama, tahap: "", tempat: "rumah", ...lain },
    async (buka) => {
      const { data } = await buka(true);
      await Promise.resolve();
      const baru = typeof ubah === "function" ? ubah(data ?? "") : ubah;
      return { status: 200, perubahan: { kuki: [], sesi: baru } };
    },
  );
  return sesi ?? "tanpa nama baru";
}

const tambah = (barang: string) => (data: string) => `${data}${barang} `;

/** A visitor who has seen a form and saved nothing yet. */
async function tamu(): Promise<{ nama: string; token: string }> {
  let token = "";
  const { sesi } = await daftar.layani({ tahap: "", tempat: "rumah" }, async (buka) => {
    token = daftar.token(await buka(false));
    return { status: 200, perubahan: { kuki: [], csrf: true } };
  });
  return { nama: sesi ?? "", token };
}

describe("nama lama sesudah data disimpan", () => {
  test("membuka data terbaru sampai nama barunya kembali", async () => {
    const lama = await simpan((await tamu()).nama, "1");
    const baru = await simpan(lama, "2");
    vi.advanceTimersByTime(23 * 60 * MENIT);
    expect(await lihat(lama)).toBe("2");
    expect([await lihat(baru), await lihat(lama)]).toEqual(["2", "2"]);
    vi.advanceTimersByTime(MENIT);
    expect([await lihat(baru), await lihat(lama)]).toEqual(["2", null]);
  });

  test("tidak membuka apa yang disimpan orang yang diberi nama itu", async () => {
    for (const titipan of [(await tamu()).nama, await simpan("", "penyerang")]) {
      const sebelum = await lihat(titipan, PENCURI);
      const pemilik = await simpan(titipan, "pemilik");
      expect(await lihat(titipan, PENCURI)).toBe(sebelum);
      const cabang = await simpan(titipan, tambah("jahat"), PENCURI);
      expect([await lihat(cabang, PENCURI), await lihat(pemilik)]).toEqual([
        `${sebelum ?? ""}jahat `,
        "pemilik",
      ]);
    }
  });
});

test("semua yang dibeli sebelum dijawab ada di keranjang, dengan nama mana pun", async () => {
  const { nama } = await tamu();
  const semua = await Promise.all(["kopi", "teh", "gula"].map((n) => simpan(nama, tambah(n))));
  for (const satu of [nama, ...semua]) expect(await lihat(satu)).toBe("kopi teh gula ");
  // Was on its way when the first answer had arrived already.
  expect(await simpan(nama, tambah("susu"))).toBe("tanpa nama baru");
  for (const satu of [nama, ...semua]) expect(await lihat(satu)).toBe("kopi teh gula susu ");
});

test("halaman yang gagal mengakhiri gilirannya", async () => {
  const { nama } = await tamu();
  const gagal = daftar.layani({ nama, tahap: "", tempat: "rumah" }, async (buka) => {
    await buka(true);
    throw new Error("gagal");
  });
  const berikut = simpan(nama, tambah("kopi"));
  await expect(gagal).rejects.toThrow("gagal");
  expect(await lihat(await berikut)).toBe("kopi ");
});

describe("masuk", () => {
  let keranjang: string;
  let pemilik: string;
  beforeEach(async () => {
    keranjang = await simpan((await tamu()).nama, "kopi ");
    pemilik = await simpan(keranjang, "pemilik", { rahasia: true });
  });

  test("tidak membuka apa pun bagi yang tahu nama sebelumnya, dari mana pun", async () => {
    expect([await lihat(keranjang), await lihat(keranjang, PENCURI)]).toEqual(["kopi ", "kopi "]);
  });

  test("tidak dibatalkan oleh halaman yang masih di jalan", async () => {
    expect(await simpan(keranjang, tambah("teh"))).toBe("tanpa nama baru");
    // The answer to his password was lost, and he goes on without.
    vi.advanceTimersByTime(MENIT);
    expect(await lihat(await simpan(keranjang, tambah("gula")))).toBe("kopi teh gula ");
    expect(await lihat(pemilik)).toBe("pemilik");
  });

  test("tidak dibatalkan oleh jawaban yang hilang, lalu diulang", async () => {
    const { nama } = await tamu();
    const beli = () => simpan(nama, tambah("kopi"), { formulir: "kopi" });
    await beli();
    await simpan(nama, "pemilik", { rahasia: true });
    expect(await beli()).toBe("tanpa nama baru");
  });

  test.each([
    ["?kata_kunci=kopi", "", "", false],
    ["?kunci=kopi", "", "", true],
    ["", "application/json", '{"barang": ["Kunci Inggris", "Pin"], "pesan": "kata sandi"}', false],
    ["", "application/json", '{"kata_sandi": "kopi"}', true],
    ["", "text/plain", "sandi=kopi", true],
  ])("dikenal dari nama isiannya: %s %s %s", (kueri, tipe, teks, rahasia) => {
    const isi = { badan: { tipe, teks }, token: undefined };
    const alamat = { jalur: "/", kueri };
    expect(kenaliPengirim({ method: "POST" }, alamat, isi, true)).toMatchObject({ rahasia });
  });

  test("meminta lagi formulir yang dikirim sebelum jawabannya sampai", async () => {
    const formulir = { formulir: "teh" };
    // It can be quicker than that answer, also the second time.
    for (let i = 0; i < 2; i++) {
      await expect(simpan(keranjang, tambah("teh"), formulir)).rejects.toThrow(KirimSekaliLagi);
    }
    expect(await lihat(await simpan(pemilik, tambah(" teh"), formulir))).toBe("pemilik teh ");
    // The answer to his password was lost.
    const gula = () => simpan(keranjang, tambah("gula"), { formulir: "gula" });
    for (let i = 0; i < 5; i++) await expect(gula()).rejects.toThrow(KirimSekaliLagi);
    await gula();
    expect(await lihat(keranjang)).toBe("kopi gula ");
  });

  test.each([
    ["lama tidak mengakhiri yang baru", () => keranjang, [null, "pemilik"]],
    ["baru mengakhiri keduanya", () => pemilik, [null, null]],
  ])("keluar dengan nama %s", async (_nama, nama, sisa) => {
    await simpan(nama(), null);
    expect([await lihat(keranjang), await lihat(pemilik)]).toEqual(sisa);
  });
});

test("data bertahan selama pengunjungnya datang setiap hari", async () => {
  const nama = await simpan("", "pemilik");
  for (const jam of [20, 20, 25]) {
    expect(await lihat(nama)).toBe("pemilik");
    vi.advanceTimersByTime(jam * 60 * MENIT);
  }
  expect(await lihat(nama)).toBe(null);
});

test("keluar dengan salah satu nama mengakhiri semuanya, kecuali formulir yang terbuka", async () => {
  const { nama } = await tamu();
  const pertama = await simpan(nama, "1");
  const kedua = await simpan(pertama, "2");
  expect(await simpan(pertama, null)).toBe(nama);
  expect([await lihat(pertama), await lihat(kedua)]).toEqual([null, null]);
});

describe("formulir yang datang dua kali", () => {
  let nama: string;
  let token: string;
  let dibeli: number;
  beforeEach(async () => {
    ({ nama, token } = await tamu());
    dibeli = 0;
  });
  const beli = (oleh: string, lain: Lain = {}, status = 200) =>
    daftar.layani(
      { nama: oleh, tahap: "", tempat: "rumah", token, formulir: "kopi", ...lain },
      async (buka) => {
        const { data } = await buka(true);
        dibeli++;
        const perubahan = { kuki: [], sesi: `${data ?? ""}kopi ` };
        return { status, badan: `${dibeli}`, perubahan };
      },
    );

  test("dikerjakan sekali sampai jawabannya terlihat", async () => {
    const [satu, dua] = await Promise.all([beli(nama), beli(nama)]);
    expect(dua.sesi).toBe(satu.sesi);
    // The answer was lost, and the browser sends its request again.
    vi.advanceTimersByTime(300 * MENIT);
    expect(await beli(nama)).toMatchObject({ jawaban: { badan: "1" }, sesi: satu.sesi });
    // He comes with his new name: a request that was on its way for long gives it to nobody any more.
    await lihat(satu.sesi ?? "");
    expect(await beli(nama)).toMatchObject({ jawaban: { badan: "1" }, sesi: null });
    expect(dibeli).toBe(1);
    await beli(satu.sesi ?? "", { tahap: "terlihat" });
    expect(dibeli).toBe(2);
  });

  test("dikerjakan sekali juga bila halamannya menyimpan sesi sementara ia menunggu", async () => {
    const pertama = beli(nama);
    const kabar = await simpan(nama, tambah("dilihat"));
    await pertama;
    expect((await beli(kabar)).jawaban.badan).toBe("1");
    expect(await lihat(kabar)).toBe("kopi dilihat ");
  });

  test("dikerjakan sekali juga bila formulir lain dijawab sementara ia menunggu", async () => {
    const semua = await Promise.all([beli(nama), beli(nama, { tahap: "lain" })]);
    expect(semua.map(({ jawaban }) => jawaban.badan)).toEqual(["1", "1"]);
  });

  test("tanpa kuki dikerjakan sekali sampai dijawab", async () => {
    const semua = await Promise.all([beli(""), beli("")]);
    expect(semua.map(({ jawaban }) => jawaban.badan)).toEqual(["1", "1"]);
    expect((await beli("")).jawaban.badan).toBe("2");
  });

  test("dan ditolak atau gagal dapat dicoba lagi", async () => {
    await beli(nama, {}, 409);
    await beli(nama, {}, 409);
    expect(dibeli).toBe(2);
  });
});

test("token formulir berlaku dengan semua nama, juga sesudah situsnya dimulai lagi", async () => {
  const { nama, token } = await tamu();
  const kedua = await simpan(nama, "1");
  const masuk = await simpan(kedua, "2", { rahasia: true });
  const sah = async (oleh: string) => {
    let hasil = false;
    await daftar.layani({ nama: oleh, tahap: "", tempat: "" }, async (buka) => {
      hasil = daftar.tokenSah(await buka(false), token);
      return { status: 200 };
    });
    return hasil;
  };
  for (const mulaiLagi of [false, true]) {
    if (mulaiLagi) daftar = new DaftarPengunjung();
    for (const satu of [nama, kedua, masuk]) expect(await sah(satu)).toBe(true);
    expect(await sah((await tamu()).nama)).toBe(false);
  }
});

test("banjir formulir tidak mengeluarkan yang datang paling lama dan paling sering", async () => {
  const besar = "a".repeat(16_000);
  /** Strangers who come back once, right after their form. */
  const banjir = async (jumlah: number) => {
    for (let i = 0; i < jumlah; i++) await lihat(await simpan("", besar));
  };
  const pemilik = await simpan((await tamu()).nama, "pemilik");
  await lihat(pemilik);
  await banjir(3000);
  const pembeli = await simpan((await tamu()).nama, "pembeli");
  for (let i = 0; i < 5; i++) await lihat(pembeli);
  await banjir(3000);
  expect([await lihat(pemilik), await lihat(pembeli)]).toEqual(["pemilik", "pembeli"]);
  // Many quick visits are worth less than a few over a long time.
  vi.advanceTimersByTime(MENIT);
  await lihat(pemilik);
  for (let i = 0; i < 1200; i++) {
    const asing = await simpan("", besar);
    for (let kali = 0; kali < 20; kali++) await lihat(asing);
  }
  expect(await lihat(pemilik)).toBe("pemilik");
  // Whoever is new finds a place as well.
  const baru = await simpan((await tamu()).nama, "baru");
  await banjir(100);
  expect(await lihat(baru)).toBe("baru");
});
