// @test stateless
import { describe, expect, test } from "vitest";
import { bingkai, PenguraiPesan } from "../../../src/engine/lsp/transport.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

/**
 * Tests the framing of messages on a byte stream: bingkai puts a length header before the JSON,
 * and PenguraiPesan takes pieces of any size and reports messages and errors through two
 * callbacks. `baca` feeds the pieces to a new parser and collects both kinds in order of arrival.
 * A valid message often follows broken input, to prove that reading resumes.
 */
const byte = (teks: string) => new TextEncoder().encode(teks);
const SATU = bingkai({ id: 1, teks: "é😀" });

/** Everything that came out of a stream, errors as "code message". */
function baca(potongan: Iterable<Uint8Array>, maksBadan?: number): unknown[] {
  const hasil: unknown[] = [];
  const pengurai = new PenguraiPesan(
    (pesan) => hasil.push(pesan),
    (kode, pesan) => hasil.push(`${kode} ${pesan}`),
    { maksBadan },
  );
  // The list is returned right after this loop, so the parser has to call back while it is being
  // fed.
  for (const satu of potongan) pengurai.masuk(satu);
  return hasil;
}

function gabung(...bagian: Uint8Array[]): Uint8Array {
  return Uint8Array.from(bagian.flatMap((b) => [...b]));
}

test("panjang dihitung dalam byte UTF-8", () => {
  // The body has 9 characters, but `é` takes two bytes, hence 10.
  expect(new TextDecoder().decode(bingkai({ a: "é" }))).toBe('Content-Length: 10\r\n\r\n{"a":"é"}');
});

describe("pesan utuh, bagaimanapun byte-nya datang", () => {
  const isi = { id: 1, teks: "é😀" };
  // The last case cuts within the name `Content-Length` of the second message, after nine bytes.
  test.each<[string, Uint8Array[]]>([
    ["dua pesan dalam satu potongan", [gabung(SATU, SATU)]],
    ["byte demi byte", [...gabung(SATU, SATU)].map((b) => Uint8Array.of(b))],
    ["terpotong di dalam header kedua", [gabung(SATU, SATU.slice(0, 9)), SATU.slice(9)]],
  ])("%s", (_, potongan) => expect(baca(potongan)).toEqual([isi, isi]));
});

describe("header", () => {
  test.each<[string, string, unknown[]]>([
    ["huruf kecil, spasi, baris lain", "Content-Type: x\r\n content-length :  2 \r\n\r\n{}", [{}]],
    [
      "baris panjang yang terakhir berlaku",
      "Content-Length: 9\r\nContent-Length: 2\r\n\r\n{}",
      [{}],
    ],
    ["bukan angka", "Content-Length: 0x2\r\n\r\n", ["-32600 Content-Length tidak valid"]],
    ["13 angka", "Content-Length: 0000000000002\r\n\r\n", ["-32600 Content-Length tidak valid"]],
    ["tanpa panjang", "A: 1\r\n\r\n", ["-32600 Header Content-Length tidak ada"]],
    ["kosong", "\r\n\r\n", ["-32600 Baris header LSP tidak valid"]],
    ["badan kosong", "Content-Length: 0\r\n\r\n", ["-32700 JSON tidak valid"]],
    ["badan rusak", "Content-Length: 2\r\n\r\n{{", ["-32700 JSON tidak valid"]],
  ])("%s", (_, teks, hasil) => {
    expect(baca([byte(teks), SATU])).toEqual([...hasil, { id: 1, teks: "é😀" }]);
  });

  test("8192 byte boleh menunggu akhir header, lebih dari itu dibuang", () => {
    // Without an empty line the header never ends: 9003 bytes exceed the limit and are dropped,
    // while 8003 bytes wait for the rest.
    const panjang = (n: number) => byte(`X: ${"x".repeat(n)}`);
    expect(baca([panjang(9000), SATU])).toEqual([
      "-32600 Header LSP terlalu panjang atau tanpa pemisah; dibuang",
      { id: 1, teks: "é😀" },
    ]);
    expect(baca([panjang(8000), byte("\r\nContent-Length: 2\r\n\r\n{}")])).toEqual([{}]);
  });
});

test("badan yang terlalu panjang dibuang selagi datang, yang tepat sebatas diterima", () => {
  // The two quotes belong to the body, so `n - 2` letters make exactly `n` bytes; a limit of 1000
  // lets 998 letters through.
  const badan = (n: number) => byte(`Content-Length: ${n}\r\n\r\n"${"a".repeat(n - 2)}"`);
  const besar = badan(1001);
  const hasil = baca([besar.slice(0, 500), besar.slice(500), gabung(badan(1000), SATU)], 1000);
  expect(hasil).toEqual([
    "-32600 Pesan LSP melebihi batas 1000 byte; dibuang",
    "a".repeat(998),
    { id: 1, teks: "é😀" },
  ]);
});

test("badan dalam ribuan potongan dibaca dalam waktu sebanding panjangnya", () => {
  harapkanLinear(500, (n) => {
    const semua = bingkai("x".repeat(n * 1000));
    // For n = 500 the frame has 500,028 bytes, and 500 pieces of 1001 bytes cover it, the last one
    // being shorter.
    const potongan = Array.from({ length: n }, (_, i) => semua.slice(i * 1001, (i + 1) * 1001));
    expect(baca(potongan)).toHaveLength(1);
  });
});
