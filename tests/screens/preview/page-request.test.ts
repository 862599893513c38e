import { describe, expect, test } from "vitest";
import { PREVIEW_ORIGIN } from "../../../src/screens/preview/navigation.ts";
import { requestOfForm } from "../../../src/screens/preview/page-request.ts";

describe("what a form asks for", () => {
  const form = {
    metode: "GET",
    action: `${PREVIEW_ORIGIN}/cari?lama=1`,
    enctype: "application/x-www-form-urlencoded",
    entries: [["q", "a b"]],
    berkas: false,
  } as const;
  const ask = (changes: object, url: string | null = null) =>
    requestOfForm({ ...form, entries: [...form.entries], ...changes }, url);

  test("its fields are the query of a GET request and the body of a POST request", () => {
    expect(ask({ enctype: "multipart/form-data" })).toMatchObject({
      url: "/cari?q=a+b",
      query: { q: "a b" },
    });
    expect(ask({ metode: "POST" })).toMatchObject({
      url: "/cari?lama=1",
      query: { lama: "1" },
      badan: { teks: "q=a+b" },
    });
    expect(ask({ metode: "POST", action: "" }, "/kirim?x=1")).toMatchObject({ url: "/kirim?x=1" });
  });

  test.each([
    [
      { metode: "POST", enctype: "multipart/form-data" },
      /^Formulir multipart\/form-data tidak dikirim/,
    ],
    [{ action: "" }, /^Formulir tanpa action/],
    [{ action: "https://luar.id/a?b" }, /^Formulir ke luar\.id\/a tidak dikirim/],
    [{ metode: "POST", entries: [["q", "é".repeat(50_000)]] }, /^Isian formulir terlalu panjang/],
  ])("%o is refused", (changes, refusal) => {
    expect(ask(changes)).toEqual({ refusal: expect.stringMatching(refusal) });
  });
});
