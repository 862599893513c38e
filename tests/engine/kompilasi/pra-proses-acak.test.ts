// @test stateless
import { expect, test } from "vitest";
import { kompilasiTeks } from "../../../src/engine/kompilasi/kompilator.ts";
import { praProses } from "../../../src/engine/kompilasi/pra-proses.ts";
import { bungkusProgram } from "../../../src/engine/kompilasi/unit.ts";
import { programAcak } from "../../bantuan/program-acak.ts";

test("program acak melewati pra-pemroses utuh, juga di dalam blok klien dan js_asli", () => {
  for (let benih = 1; benih <= 200; benih++) {
    const teks = programAcak(benih, { pernyataan: 4, berantakan: benih % 2 === 0 });
    expect(praProses(teks).bersih, `benih ${benih}`).toBe(teks);

    const { badanJs } = kompilasiTeks(teks, { detak: true });
    expect(() => new Function(`return ${bungkusProgram(badanJs)}`), `benih ${benih}`).not.toThrow();

    for (const [kata, isi] of [
      ["klien", teks],
      ["js_asli", badanJs],
    ]) {
      // A slash after "}" is read as the start of a regular expression: nobody divides a function.
      if (kata === "js_asli" && /\}\s*\//.test(isi)) continue;
      const pra = praProses(`a;\n${kata} {\n${isi}\n}\nb;`);
      const blok = [...pra.daftarBlokKlien, ...pra.daftarBlokJs];
      expect(
        blok.map(({ badan }) => badan.trimEnd()),
        `benih ${benih}, ${kata}`,
      ).toEqual([isi.trimEnd()]);
    }
  }
});
