import { expect, test, vi } from "vitest";
import { buatRegistriPustaka } from "../../../src/engine/eksekusi/registri-pustaka.ts";

test("registri menjalankan pustaka sekali dan mengulang kegagalannya", () => {
  const { tetapkanPustaka, pakai } = buatRegistriPustaka();
  const gagal = new Error("rusak");
  const pabrik = vi.fn(() => ({}));
  const pabrikGagal = vi.fn(() => {
    throw gagal;
  });
  tetapkanPustaka("a", pabrik);
  tetapkanPustaka("b", pabrikGagal);
  tetapkanPustaka("c", () => pakai("c"));
  expect(pakai("a")).toBe(pakai("a"));
  for (let i = 0; i < 2; i++) expect(() => pakai("b")).toThrow(gagal);
  expect([pabrik.mock.calls.length, pabrikGagal.mock.calls.length]).toEqual([1, 1]);
  expect(() => pakai("c")).toThrow("Impor melingkar terdeteksi saat mengevaluasi pustaka c");
  expect(() => pakai("d")).toThrow("Pustaka d tidak tertaut ke program ini");
  expect(() => tetapkanPustaka("a", pabrik)).toThrow("Pustaka a sudah terdaftar");
  expect(() => Reflect.apply(tetapkanPustaka, null, ["e", 1])).toThrow(
    new TypeError("Pendaftaran pustaka tidak valid"),
  );
});
