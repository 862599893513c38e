/** What writers get told about a document, and what becomes of a sound one. */
import { expect, test } from "vitest";
import { muatPerkakas } from "../../scripts/dokumentasi.mjs";

const { perbaruiContoh, susunDokumentasi } = await muatPerkakas();

const page = (body: string, order = 1, category = "A") =>
  `---\njudul: J\nringkas: R\nkategori: ${category}\nurutan: ${order}\n---\n\n${body}\n`;
const fence = (info: string, text: string) => `\`\`\`${info}\n${text}\n\`\`\`\n\n`;

test("blocks and spans", () => {
  const { halaman, salah } = susunDokumentasi({
    a: page(`## B \`k\` & c

<!-- dicari: d, e -->

Dua
baris, **tebal**, \\* [\`x\`](b#b-k-c).

- satu
- dua

<!-- catatan penulis -->

> Ingat

| A | B |
|---|---|
| \`a\\|b\` | |

${fence("kawung ilustratif", "a;\n\nb;")}`),
    b: page("## B `k` & c", 2),
  });
  expect(salah).toEqual([]);
  const x = (text: string) => ({ t: "x", x: text });
  expect(halaman[0].blok).toEqual([
    { k: "h", l: 2, s: [x("B "), { t: "c", x: "k" }, x(" & c")], dicari: "d, e" },
    {
      k: "p",
      s: [
        x("Dua baris, "),
        { t: "b", x: "tebal" },
        x(", * "),
        { t: "a", x: "x", h: "b#b-k-c" },
        x("."),
      ],
    },
    { k: "ul", i: [[x("satu")], [x("dua")]] },
    { k: "cat", s: [x("Ingat")] },
    { k: "tbl", h: [[x("A")], [x("B")]], r: [[[{ t: "c", x: "a|b" }], []]] },
    { k: "kode", x: "a;\n\nb;", b: "", run: "ilustratif" },
  ]);
});

test.each([
  ["[x](tiada)", 'a.md:8: Tidak ada dokumen "tiada"'],
  ["x\n\n[x](a#tiada)", 'a.md:10: "a" tidak punya bagian "#tiada"'],
  ["## S\n\n## s!", "a.md:10: Judul ini sama dengan judul lain di dokumen ini: #s"],
  ["x\n\n<!-- dicari: y -->", 'a.md:10: "dicari" ditulis tepat di bawah sebuah judul'],
  ["### S", 'a.md:8: Bagian "###" harus berada di dalam bagian "##"'],
  ["# S", 'a.md:8: Judul bagian ditulis dengan "##" atau "###"'],
  ["x <b>y</b>", "a.md:8: Di dalam kalimat hanya ada"],
  ["Lihat https://contoh.id/a", "a.md:8: Alamat web ditulis sebagai kode"],
  ["- a\n  - b", "a.md:8: Butir daftar hanya berisi satu paragraf"],
  [fence("kawung", "a"), 'a.md:8: Blok kode "kawung" tidak dikenal'],
  [fence("json", "\ta"), "a.md:8: Kode tidak diawali"],
  [fence("json", "a\n".repeat(25)), "a.md:8: Kode tidak diawali"],
  [fence("tabel objek", "kunci: a\ntiada: b"), 'a.md:8: Tabel "objek" tidak punya: tiada'],
  [fence("tabel json", "ke_teks: a\ndari_teks"), 'a.md:8: Tabel "json" belum menyebut arti: d'],
  [fence("tabel json", "ke_teks: a"), 'a.md:8: Tabel "json" belum memuat: dari_teks'],
  [fence("tabel json", "") + fence("tabel json", "ke_teks: a"), 'a.md:12: "ke_teks" sudah ada'],
  [fence("tabel json", "ke_teks `json`: a"), 'a.md:8: Contoh untuk "ke_teks" tidak memakainya'],
  [fence("tabel json", "ke_teks: a → `1`"), "a.md:8: Baris tabel berbentuk"],
])("refused: %j", (body, message) => {
  expect(susunDokumentasi({ a: page(body) }).salah).toContainEqual(
    expect.stringContaining(message),
  );
});

test("documents of one category stand together, each at its own place", () => {
  const sources = { a: page("x", 1), b: page("x", 2, "B"), c: page("x", 3), d: page("x", 3) };
  expect(susunDokumentasi(sources).salah).toEqual([
    'c.md:1: Dokumen "A" harus berurutan, tetapi b.md di antaranya',
    "d.md:1: Urutan 3 sudah dipakai c.md",
  ]);
});

/** The document's text once its results are filled in. */
async function filled(body: string) {
  const sources = { a: page(body) };
  const [one] = susunDokumentasi(sources).halaman;
  const { teks, salah } = await perbaruiContoh(sources.a, one);
  return { results: teks.slice(teks.indexOf("```")), salah };
}

test("results come from the console, from the compiler, and from the pages of a section", async () => {
  const route =
    'rute.halaman("/kopi/:id", "halaman/a.indo");\nrute.kirim("/pesan", "halaman/b.indo");';
  const library = 'ekspor fungsi harga(n) {\n  kembalikan "Rp" + n;\n}';
  const show =
    'pakai { harga } dari "pustaka/h.indo";\nkembalikan html { <meta name="viewport"><main><b>{{ harga(permintaan.params.id) }}</b></main> };';
  const order =
    'asinkron fungsi utama() {\n  tetap { nama } = tunggu permintaan.form();\n  kembalikan nama ? respons.json({ nama }) : respons.alihkan("/kopi/1");\n}\nkembalikan utama();';
  const files =
    fence("rute.kwg", route) +
    fence("halaman/a.indo", show) +
    fence("halaman/b.indo", order) +
    fence("pustaka/h.indo", library);
  const body = (results: readonly string[]) =>
    fence("kawung jalan", "konsol.catat(1);") +
    fence("Keluaran", results[0]) +
    fence("js", results[1]) +
    fence("kawung galat", "lempar 1;") +
    fence("Galat", results[2]) +
    `## Web\n\n${files}` +
    fence("Respons GET /kopi/5", results[3]) +
    fence("Respons", results[4]) +
    fence("kawung ilustratif", "kwg buat-proyek toko\ncd toko\nkwg buat-komponen Kartu") +
    fence("Keluaran", results[5]);
  const requests = ["GET /kopi/1", "POST /pesan nama=Sari", "POST /pesan", "GET /", "GET /pesan"];
  const { results, salah } = await filled(body(["", "", "lama\n", "", requests.join("\n"), ""]));
  expect(salah).toEqual([]);
  const error = expect.stringMatching(/^⚠ Peringatan: lempar-literal\nFile : coba\/a-4\.indo\n/);
  const blocks = results.split(/^```.*\n/m).filter((_, i) => i % 2 === 1);
  expect(blocks.map((text) => text.trimEnd())).toEqual([
    "konsol.catat(1);",
    "1",
    "console.log(1);",
    "lempar 1;",
    error,
    route,
    show,
    order,
    library,
    "<b>Rp5</b>",
    [200, 200, "303 ke /kopi/1", 404, 405]
      .map((status, i) => `${requests[i]} → ${status}`)
      .join("\n"),
    expect.any(String),
    expect.stringMatching(/^dibuat: toko\/[\s\S]*dibuat: komponen\/kartu\.kwg/),
  ]);
});

test("a reader who follows a document to its end has every page that it made", async () => {
  const section = (name: string, info: string) =>
    `## ${name}\n\n` +
    fence(info, `rute.halaman("/${name}", "halaman/${name}.indo");`) +
    fence(`halaman/${name}.indo`, "kembalikan 1;");
  const whole = section("a", "rute.kwg");
  expect((await filled(whole + section("b", "rute.kwg tambah"))).salah).toEqual([]);
  expect((await filled(whole + section("b", "rute.kwg"))).salah).toEqual([
    "a.md:10: Di akhir dokumen GET /a dijawab 404, bukan 200",
  ]);
});

test("examples in a table use the names of the last sentence above it that gives them a value", async () => {
  const above = "`tetap n = 1;`\n\nSekarang `tetap n = [2];`\n\n`n`\n\n";
  const table = (result: string) =>
    fence("tabel json", `dari_teks: b\nke_teks \`json.ke_teks(n)\`: c → ${result}`);
  const { results, salah } = await filled(above + table(""));
  expect(salah).toEqual([]);
  expect(results.trim()).toBe(table("`[2]`").trim());
});

test.each([
  [fence("kawung jalan", "lempar 1;"), 'a.md:8: Contoh "jalan" ini mendapat laporan'],
  [fence("kawung galat", "konsol.catat(1);"), 'a.md:8: Contoh "galat" ini berjalan tanpa laporan'],
  [fence("Keluaran", ""), 'a.md:8: Tidak ada contoh yang dijalankan sebelum "Keluaran" ini'],
  [fence("halaman/a.indo", "kembalikan tiada;"), "a.md:8: Halaman ini mendapat laporan"],
  [
    fence("rute.kwg", 'rute.halaman("/", "halaman/a.indo");') +
      fence("halaman/a.indo", "kembalikan html { <p>Kopi</p> };"),
    "GET /: tanpa baris viewport",
  ],
])("an example that is not what it says: %j", async (body, message) => {
  expect((await filled(body)).salah).toEqual([expect.stringContaining(message)]);
});
