/** Forms whose browser does not say itself where they come from, as they arrive behind a proxy. */
import { expect, test } from "vitest";
import { asalSendiri, kekeliruanProxy } from "../../../src/engine/server/asal.ts";

test.each([
  ["warung.example", "https://warung.example", true],
  ["warung.example:8080", "http://warung.example:8080", true],
  ["warung.example:80", "http://warung.example", true],
  ["warung.example:443", "https://warung.example", true],
  ["warung.example:80", "https://warung.example", false],
  ["warung.example", "http://warung.example:8080", false],
  ["app.internal", "https://warung.example", false],
  ["127.0.0.1:3000", "https://warung.example", false],
])("formulir untuk %s dari %s diterima: %s", (host, origin, diterima) => {
  expect(asalSendiri("POST", { host, origin })).toBe(diterima);
  if (diterima) return;
  const alamat = origin.replace(/^https?:\/\//, "");
  expect(kekeliruanProxy({ host, origin })).toContain(`Formulir dari ${alamat} ditolak`);
  expect(kekeliruanProxy({ host, origin, "sec-fetch-site": "cross-site" })).toBeNull();
});
