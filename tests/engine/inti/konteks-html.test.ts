// @test stateless
import { describe, expect, it } from "vitest";
import {
  analisisKonteksHtml,
  type BagianKonteks,
  KesalahanKonteksHtml,
} from "../../../src/engine/inti/konteks-html.ts";

/** The parts of a markup text; "{{x}}" inserts a value, "{{slot}}" finished markup. */
function bagian(markup: string): BagianKonteks[] {
  // The group in the pattern makes `split` keep the insertions as items of their own. Empty texts
  // are dropped, so the indexes count real parts: `<a href="{{u}}{{v}}">` gives four, and `{{v}}`
  // has index 2, as the refusal below expects.
  return markup
    .split(/(\{\{\w+\}\})/)
    .filter((teks) => teks !== "")
    .map((teks) =>
      teks.startsWith("{{")
        ? { tipe: "ekspresi", markup: teks === "{{slot}}" }
        : { tipe: "teks", nilai: teks },
    );
}

it.each([
  ["", []],
  ["<p>{{a}}</p>", ["teks"]],
  ["1 < 2 {{a}}", ["teks"]],
  ["<textarea>{{a}}</textarea><title>{{b}}</title>", ["teks", "teks"]],
  ["<div title='{{x}}' data-a=\"1{{x}}2{{x}}\">", ["atribut", "atribut", "atribut"]],
  ['<a href="{{u}}">', ["url"]],
  ['<a href="{{u}}" title="{{x}}">', ["url", "atribut"]],
  ['<a href="/p/{{a}}/{{b}}">', ["atribut", "atribut"]],
  ['<A HREF = " \thttps://{{h}}">', ["atribut"]],
  ['<a href="?q={{a}}"><a href="MAILTO:{{a}}">', ["atribut", "atribut"]],
  ["<input type='a'CHECKED = \"{{x}}{{x}}\" title='open=\"{{x}}\"'>", ["ya", "atribut", "atribut"]],
  ["<!-- <a --><!--->{{a}}<!----!>{{b}}</>{{c}}", ["teks", "teks", "teks"]],
  ["<script>a < b</script >{{a}}<style></style/>{{b}}<xmp></XMP>{{c}}", ["teks", "teks", "teks"]],
  ["<p>{{slot}}</p>", ["teks"]],
  ["<svg/><svg a='b' /><svg></svg/><textarea>a<b{{a}}</textarea>", ["teks"]],
  ["<svg><style><![CDATA[.a{}]]><!-- --></style></svg>{{a}}", ["teks"]],
  ["<svg><title>{{a}}</title></svg><textarea><b>{{b}}</b></textarea>", ["teks", "teks"]],
])("%s → %j", (markup, konteks) => {
  expect(analisisKonteksHtml(bagian(markup))).toEqual(konteks);
});

describe("refused positions", () => {
  // The number is the index of the part at fault; markup that ends too early is a single text, so
  // it is 0. A start like `java` is refused because the value could still complete the scheme. The
  // line break inside `java\nscript:` does not hide the scheme, which the message shows joined.
  // Without quotes, a space in the value would end the attribute.
  it.each<[string, number | null, string]>([
    ["<script>{{a}}</script>", 1, "di dalam <script> ditolak: isi elemen ini bukan HTML"],
    ["<style>{{a}}</style>", 1, "Gunakan kelas CSS atau atribut data-*"],
    ["<script/>{{a}}", 1, "di dalam <script>"],
    ["<script></scripts>{{a}}", 1, "di dalam <script>"],
    ["<script>/*<!--*/</script>{{a}}", 1, 'blok ini memuat "<!--" di dalam <script>'],
    ["<svg><script><![CDATA[ // </script>\n ]]> ;{{a}} </script></svg>", 1, "<script> di dalam"],
    ["<svg><style><!-- </style> --> {{a}} </style></svg>", 1, "<style> di dalam"],
    ["<svg><title><b title={{a}}></b></title></svg>", 1, "<title> di dalam <svg> atau <math>"],
    ["<math><svg></svg><style><b></style>{{a}}", 1, "<style> di dalam <svg> atau <math>"],
    ["<{{a}}", 1, 'Interpolasi {{ }} tepat setelah "<" ditolak.'],
    ["<div {{a}}>", 1, "di dalam tag (di luar nilai atribut) ditolak"],
    ["<input {{a}}>", 1, 'ditulis checked="{{ lunas }}"'],
    ["<a href={{a}}>", 1, "sebagai nilai atribut TANPA kutip ditolak"],
    ["<!-- {{a}} -->", 1, "di dalam komentar HTML ditolak"],
    ['<a href="{{u}}/x">', 1, "harus menjadi SELURUH nilai atribut"],
    ['<a href="{{u}}{{v}}">', 2, "harus menjadi SELURUH nilai atribut"],
    ['<a href="java{{x}}">', 1, 'awalan statis "java" belum menetapkan skema atau jalur'],
    ['<a href=" java\nscript:{{x}}">', 1, 'skema "javascript:" tidak ada dalam daftar izin'],
    ['<a href="&#106;avascript:{{x}}">', 1, 'entitas HTML ("&") di awal URL'],
    ['<base href="/{{x}}">', 1, 'atribut "href" pada <base> ditolak'],
    ['<script src="/{{x}}"></script>', 1, 'atribut "src" pada <script> ditolak'],
    ['<div onClick="{{x}}">', 1, 'atribut "onclick" ditolak: nilai atribut on*'],
    ['<div style="{{x}}">', 1, "isinya diperlakukan sebagai CSS"],
    ['<img srcset="{{x}}">', 1, "isinya diperlakukan sebagai daftar URL"],
    ["<title>{{slot}}</title>", 1, "bukan di dalam <title>"],
    ['<p title="{{slot}}">', 1, "bukan di dalam atribut"],
    ["<p", 0, "berakhir pada nama tag (tag/komentar belum selesai)"],
    ['<p title="', 0, "berakhir di dalam tag (tag/komentar belum selesai)"],
    ["<style>a{}", 0, "berakhir elemen <style> yang belum ditutup"],
  ])("%s", (markup, indeksBagian, pesan) => {
    // Stays undefined when the markup is accepted, and then the class check below fails.
    let galat: unknown;
    try {
      analisisKonteksHtml(bagian(markup));
    } catch (kesalahan) {
      galat = kesalahan;
    }
    expect(galat).toBeInstanceOf(KesalahanKonteksHtml);
    expect(galat).toMatchObject({ indeksBagian, message: expect.stringContaining(pesan) });
  });
});

it("reads markup that is cut into parts anywhere like one text", () => {
  const markup = '<script>a<b</script ><!-- a --!><textarea a="/">b</textarea><a href="/x">';
  // Cuts at each inner position, so the state has to carry over from part to part, even in the
  // middle of `</script >` or `--!>`.
  for (let i = 1; i < markup.length; i++) {
    const potongan = [markup.slice(0, i), markup.slice(i)];
    // Two texts in a row do not come out of `bagian`, so the parts are built by hand. The value at
    // the end must be plain text wherever the cut lies.
    const teks = potongan.map((nilai): BagianKonteks => ({ tipe: "teks", nilai }));
    expect(analisisKonteksHtml([...teks, { tipe: "ekspresi" }]), potongan[0]).toEqual(["teks"]);
  }
});
