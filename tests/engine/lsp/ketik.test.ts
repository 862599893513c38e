// @test stateless
// Programs typed letter by letter. A message may stand on the line that is being typed, or on one that is
// not yet as it will be, but not on a line that is correct.

import { expect, test } from "vitest";
import { diagnostikDokumen } from "../../../src/engine/lsp/diagnostik.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";

/**
 * Each program has to be free of findings when complete, because the test below uses the finished
 * text as the measure of what a correct line is.
 */
const PROGRAM = [
  `tetap menu = [
  { nama: "Kopi", harga: 5000 },
  { nama: "Teh", harga: 3000 },
];
ubah total = 0;
untuk (tetap satu dari menu) {
  jika (satu.harga > 4000) {
    total += satu.harga;
  } melainkan {
    konsol.catat("Murah:", satu.nama);
  }
}
pilih (total) {
  kasus 0:
    konsol.catat("Kosong");
    berhenti;
  bawaan:
    konsol.catat(
      "Total",
      total
    );
}
`,
  `kelas Rekening {
  konstruktor(saldo) {
    ini.saldo = saldo;
  }
  tarik(jumlah) {
    jika (jumlah > ini.saldo) {
      lempar baru Galat("Saldo kurang");
    }
    ini.saldo -= jumlah;
  }
}
tetap rekening = baru Rekening(50000);
coba {
  rekening.tarik(70000);
} tangkap (galat) {
  konsol.catat(galat.pesan);
}
`,
  `klien {
  ubah klik = 0;
  tetap tombol = dokumen.ambil("#hitung");
  tombol.dengar("click", () => {
    klik += 1;
  });
}
tetap barang = ["Kopi", "Teh"];
kembalikan html {
  <h1 class="judul">Warung</h1>
  <ul>
    {{ barang.petakan(b => html { <li>{{ b }}</li> }) }}
  </ul>
  <button id="hitung">Hitung</button>
};
`,
];
const PENUTUP = new Map([
  ["(", ")"],
  ["[", "]"],
  ["{", "}"],
]);

/** What an editor has put behind the cursor: the partner of each open bracket and quote. */
function pasangan(teks: string): string {
  // Closers are kept in the order in which they must follow the cursor, innermost first, so an
  // opening bracket adds to the front and a closing one takes from the front.
  let penutup = "";
  let kutip = "";
  for (const [i, huruf] of Array.from(teks).entries()) {
    // Inside a string brackets are plain text; nothing but the same quote ends this state.
    if (kutip) {
      if (huruf === kutip) kutip = "";
    } else if (huruf === '"') {
      kutip = huruf;
    } else if (PENUTUP.has(huruf)) {
      // With no newline before the bracket lastIndexOf gives -1, so the line start becomes 0.
      const awal = teks.lastIndexOf("\n", i) + 1;
      const dibawah = teks.includes("\n", i);
      const indentasi = /^ */.exec(teks.slice(awal))?.[0];
      // If the text already continues below the bracket, its partner goes on a line of its own,
      // indented like the line that opened it; otherwise it follows directly. After a block opened
      // with "{" and a newline, then f("x, the result is a quote, ")", a newline and "}".
      penutup = (dibawah ? `\n${indentasi}` : "") + PENUTUP.get(huruf) + penutup;
    } else if (huruf === ")" || huruf === "]" || huruf === "}") {
      // A typed closer uses up the waiting one along with the newline and indentation in front of
      // it. Its kind is not compared, so brackets are expected to close in order.
      penutup = penutup.replace(/^\n? */, "").slice(1);
    }
  }
  // The open quote is the innermost of the pending pairs and must be closed before the brackets.
  return kutip + penutup;
}

test.each([
  ["as they stand", () => ""],
  ["with closing brackets from the editor", pasangan],
])("at most one half-typed text in a hundred accuses a correct line: %s", (_, sisa) => {
  const salah: string[] = [];
  let jumlah = 0;
  const periksa = (teks: string) =>
    diagnostikDokumen(new Dokumen("file:///a.indo", "indo", 1, teks));
  for (const program of PROGRAM) {
    expect(periksa(program)).toEqual([]);
    const baris = program.split("\n");
    for (let i = 1; i <= program.length; i++) {
      const teks = program.slice(0, i) + sisa(program.slice(0, i));
      // Counts the newlines typed so far, which is the index of the line with the cursor. Straight
      // after a newline the previous line already counts as finished.
      const kini = program.slice(0, i).split("\n").length - 1;
      // Only lines above the cursor can be wrongly accused, and a line that is blank in the
      // finished program has nothing to defend. At most one accusation is taken from a text, so
      // the limit counts texts, not messages.
      const tuduhan = periksa(teks).find(
        ({ range: { start } }) => start.line < kini && baris[start.line].trim() !== "",
      );
      jumlah++;
      if (tuduhan) salah.push(`${tuduhan.range.start.line + 1}: ${tuduhan.message}\n${teks}`);
    }
  }
  // The second argument is the failure message, with three samples to keep it readable.
  expect(salah.length, salah.slice(0, 3).join("\n\n")).toBeLessThanOrEqual(jumlah / 100);
});

/**
 * Kept out of PROGRAM because it has a template literal with brackets, and it therefore takes part
 * only in the line-by-line test.
 */
const PRIVAT = `kelas Dompet {
  #saldo = 0;
  #pemilik = "Sari";
  isi(jumlah) {
    ini.#saldo += jumlah;
  }
  salam() {
    kembalikan \`Halo \${ini.#pemilik}\`;
  }
}
tetap dompet = baru Dompet();
dompet.isi(5000);
konsol.catat(dompet.salam());
`;

test("at most one half-typed line in fifty makes a sound line look wrong", () => {
  const salah: string[] = [];
  let jumlah = 0;
  for (const program of [...PROGRAM, PRIVAT]) {
    const baris = program.split("\n");
    for (const [nomor, utuh] of baris.entries()) {
      const awal = utuh.length - utuh.trimStart().length;
      // Starts after the first visible character and stops one short of the full line. "  #saldo =
      // 0;" has 13 characters, 2 of them indentation, so lengths 3 to 12 are tried; a bare "}"
      // gives no round at all.
      for (let i = awal + 1; i < utuh.length; i++) {
        // with() returns a copy, so the other lines stay complete and the next round starts from
        // the untouched program.
        const teks = baris.with(nomor, utuh.slice(0, i)).join("\n");
        const temuan = diagnostikDokumen(new Dokumen("file:///a.indo", "indo", 1, teks));
        // Here lines below the edit count as well, since the rest of the program is already in
        // place.
        const tuduhan = temuan.find(({ range: { start } }) => start.line !== nomor);
        jumlah++;
        if (tuduhan) salah.push(`${utuh.slice(0, i)} → ${tuduhan.message}`);
      }
    }
  }
  expect(salah.length, salah.join("\n")).toBeLessThanOrEqual(jumlah / 50);
});
