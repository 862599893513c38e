// @test stateless
import { describe, expect, test } from "vitest";
import { PencocokRute } from "../../../src/engine/rute/matcher.ts";
import { parseRuteDariSource } from "../../../src/engine/rute/parser.ts";

const RUTE = `// alamat
rute.halaman("/", "beranda.indo");
rute.halaman("/kopi/:id", "kopi.indo");
rute.halaman("/kopi/baru", "baru.indo");
rute.kirim("/kopi/:nama", "simpan.indo");
rute.halaman("/:a/b", "ab.indo");
rute.halaman("/teh manis", "teh.indo");
`;

describe("pencocok rute", () => {
  const pencocok = new PencocokRute(parseRuteDariSource(RUTE));
  test.each<[string, string, object | undefined]>([
    ["GET", "/", { rute: { target: "beranda.indo" } }],
    ["GET", "/?a=/x", { rute: { target: "beranda.indo" } }],
    ["GET", "/kopi/baru/", { rute: { target: "baru.indo" } }],
    ["GET", "/kopi/b%20c", { rute: { target: "kopi.indo", params: { id: "b c" } } }],
    ["GET", "/kopi/b", { rute: { target: "kopi.indo" } }],
    ["POST", "/kopi/baru", { rute: { target: "simpan.indo", params: { nama: "baru" } } }],
    ["HEAD", "/", { rute: { target: "beranda.indo" }, kepala: true }],
    ["OPTIONS", "/kopi/x", { opsi: true, allow: ["GET", "HEAD", "OPTIONS", "POST"] }],
    ["OPTIONS", "/kopi/baru", { opsi: true, allow: ["GET", "HEAD", "OPTIONS", "POST"] }],
    ["GET", "/teh%20manis", { rute: { target: "teh.indo" } }],
    ["GET", "/100%", undefined],
    ["POST", "/", { metodeTak: ["GET", "HEAD", "OPTIONS"] }],
    ["GET", "/kopi/", undefined],
    ["GET", "/x", undefined],
  ])("%s %s", (metode, jalur, harapan) => {
    const hasil = pencocok.selidiki(metode, jalur);
    if (harapan) expect(hasil).toMatchObject(harapan);
    else expect(hasil).toBeUndefined();
  });

  test.each(["/kopi/%", "/kopi/%00"])("alamat %s ditolak", (jalur) => {
    expect(() => pencocok.selidiki("GET", jalur)).toThrow(
      expect.objectContaining({ name: "KesalahanURI" }),
    );
  });

  test("dua rute yang sama ditolak, juga bila nama parameternya berbeda", () => {
    const ganda = parseRuteDariSource(
      'rute.halaman("/:a", "a.indo"); rute.halaman("/:b", "b.indo");',
    );
    expect(() => new PencocokRute(ganda)).toThrow('Rute GET "/:b" sama dengan rute "/:a"');
  });
});
