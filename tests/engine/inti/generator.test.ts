// @test stateless
import { describe, expect, test } from "vitest";
import type { OpsiGenerator, ProfilNama } from "../../../src/engine/inti/generator.ts";
import { generate } from "../../../src/engine/inti/generator.ts";
import { parse, parseToleran } from "../../../src/engine/inti/parser.ts";
import { bangunTabelSimbol } from "../../../src/engine/inti/simbol.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { kompilasi } from "../../bantuan/kompilasi.ts";

/** Source and JavaScript, one statement each. */
type Kasus = [sumber: string, js: string][];

/**
 * Declares the three variables so that they count as the program's own. Other names in the cases,
 * such as `f`, stay undeclared and come out as written.
 */
const DEKLARASI_ABC = "ubah a = 1; ubah b = 2; ubah c = 3;\n";

/** The JavaScript of an expression over the variables a, b and c. */
function ekspresi(sumber: string, opsi?: OpsiGenerator): string {
  const kode = kompilasi(`${DEKLARASI_ABC}ubah x = ${sumber};`, opsi);
  // Searches for the declaration because a line such as `let __kwg_q1;` may come before it. The -1
  // drops the closing semicolon: code that ends in `let x = a + b;` gives `a + b`.
  return kode.slice(kode.indexOf("let x = ") + "let x = ".length, -1);
}

describe("statements", () => {
  // Cases worth knowing before a change: `ekspor` leaves no trace in the output. `tetap` in a
  // counting loop becomes `let`, since `i++` on a `const` would throw, but it stays `const` in
  // `for...of`, where each round has a new binding. A loop head cannot hold a bare `in`, so an
  // initialiser with one inside is put in parentheses. Holes in array patterns must survive, as
  // `[, a, ,]` without its first comma would bind another element.
  const kasus: Kasus = [
    ["", ""],
    ["tetap a = 1;", "const a = 1;"],
    ["ekspor tetap a = 1;", "const a = 1;"],
    ["ubah [a, , b = 1, ...c] = x;", "let [a, , b = 1, ...c] = x;"],
    ["ubah [, a,,] = x;", "let [, a, ,] = x;"],
    ["ubah [,] = x;", "let [,] = x;"],
    [
      'tetap { a, b = 1, jika: c, "d e": f, 10: g, [k]: h, ...i } = x;',
      'const { a, b = 1, jika: c, "d e": f, "10": g, [k]: h, ...i } = x;',
    ],
    ["tetap {} = x;", "const {} = x;"],
    ["({ a, b: c.d = 1 } = x);", "({ a, b: c.d = 1 } = x);"],
    ["[a, b[0]] = x;", "[a, b[0]] = x;"],
    ["a.b **= 2;", "a.b **= 2;"],
    ["a atau= b;", "a ||= b;"],
    ["a dan= b;", "a &&= b;"],
    ["a bila_kosong= b;", "a ??= b;"],
    ["a[0]--;", "a[0]--;"],
    ["__js_asli_0__;", "__js_asli_0__;"],
    ["jika (a) { b; }", "if (a) {\n    b;\n}"],
    [
      "jika (a) { } atau_jika (b) { x; } melainkan { y; }",
      "if (a) {\n\n} else if (b) {\n    x;\n} else {\n    y;\n}",
    ],
    ["untuk (tetap i = 0; i < 3; i++) { }", "for (let i = 0; i < 3; i++) {\n\n}"],
    [
      "untuk (ubah [i, j] = x; i < 3; i **= j + 1) { }",
      "for (let [i, j] = x; i < 3; i = i ** (j + 1)) {\n\n}",
    ],
    [
      "untuk (ubah i = fungsi () { kembalikan a dalam b; }; i; i = 0) { }",
      "for (let i = (function () {\n    return a in b;\n}); i; i = 0) {\n\n}",
    ],
    ["untuk (tetap a dari b) { c; }", "for (const a of b) {\n    c;\n}"],
    ["untuk (ubah [a] dalam b) { }", "for (let [a] in b) {\n\n}"],
    [
      "asinkron fungsi f() { untuk tunggu (tetap a dari b) { } }",
      "async function f() {\n    for await (const a of b) {\n\n    }\n}",
    ],
    ["selama (a) { berhenti; }", "while (a) {\n    break;\n}"],
    ["lakukan { lanjut; } selama (a);", "do {\n    continue;\n} while (a);"],
    [
      "k: untuk (tetap a dari b) { selama (a) { lanjut k; } berhenti k; }",
      "k: for (const a of b) {\n    while (a) {\n        continue k;\n    }\n    break k;\n}",
    ],
    [
      "pilih (a) { kasus 1: kasus 2: b; berhenti; bawaan: c; }",
      "switch (a) {\n    case 1:\n    case 2:\n        b;\n        break;\n    default:\n        c;\n}",
    ],
    ["pilih (a) { }", "switch (a) {\n}"],
    [
      "coba { lempar a; } tangkap { b; } akhirnya { c; }",
      "try {\n    throw a;\n} catch {\n    b;\n} finally {\n    c;\n}",
    ],
    ["coba { } tangkap (e) { }", "try {\n\n} catch (e) {\n\n}"],
    ["coba { } tangkap ({ e }) { }", "try {\n\n} catch ({ e }) {\n\n}"],
    ["awakutu;", "debugger;"],
    [
      "asinkron pembangkit fungsi f(a, { b } = {}, ...c) { hasilkan; hasilkan_dari c; kembalikan; }",
      "async function* f(a, { b } = {}, ...c) {\n    yield;\n    yield* c;\n    return;\n}",
    ],
  ];
  test.each(kasus)("%s", (sumber, js) => {
    // The whole output is compared, so indentation and the empty line inside an empty block are
    // part of what is fixed here.
    expect(kompilasi(sumber)).toBe(js);
  });

  // `extends` takes no bare `a || b`, hence the parentheses round the parent. `induk` becomes
  // `super` both as a call in the constructor and as an object in the static setter. A class
  // without members is written on one line, unlike an empty method body.
  test("a class with every kind of member", () => {
    const sumber = `kelas A turunan (a atau b) {
      #p = 1; statis s; "t u" = 2; [a] = 3;
      statis { b; }
      konstruktor(x) { induk(x); }
      ambil g() { kembalikan #p dalam ini; }
      statis atur h(v) { induk.h = v; }
      asinkron pembangkit i() { }
    }
    kelas B { }`;
    expect(kompilasi(sumber)).toBe(`class A extends (a || b) {
    #p = 1;
    static s;
    "t u" = 2;
    [a] = 3;
    static {
        b;
    }
    constructor(x) {
        super(x);
    }
    get g() {
        return #p in this;
    }
    static set h(v) {
        super.h = v;
    }
    async *i() {

    }
}
class B {}`);
  });

  // JavaScript takes `{`, `function` or `class` at the start of a statement for a block or a
  // declaration. The parentheses go round the whole expression and not just its first operand, as
  // in `({ a: 1 }.b = 2);`. A function that is called at once differs: it has its own pair, and
  // the call stands outside. A text that starts with `async` is wrapped as well, even the plain
  // call `async(1)`. The last case already starts with a parenthesis and gets no second pair.
  test("a text that would read as a block or a declaration is put in parentheses", () => {
    const kasus: Kasus = [
      ["({ a: 1 }).b;", "({ a: 1 }.b);"],
      ["({ a: 1 }).b = 2;", "({ a: 1 }.b = 2);"],
      ["({ a: 1 }).b++;", "({ a: 1 }.b++);"],
      ["fungsi () { };", "(function () {\n\n});"],
      ["fungsi () { }();", "(function () {\n\n})();"],
      ["fungsi () { } + 1;", "(function () {\n\n} + 1);"],
      ["asinkron () => 1;", "(async () => 1);"],
      ["async(1);", "(async(1));"],
      ["(kelas { }).nama;", "(class {}.nama);"],
      ["(kelas A { });", "(class A {});"],
      ["(a, b) => a;", "(a, b) => a;"],
    ];
    for (const [sumber, js] of kasus) expect(kompilasi(sumber), sumber).toBe(js);
  });
});

describe("expressions", () => {
  // Parentheses are rebuilt from precedence, so those that change nothing are dropped and the
  // others stay. With a = 1, b = 2 and c = 3, `a - (b - c) - a` is 1 - (-1) - 1 = 1; without them
  // it would be 1 - 2 - 3 - 1 = -5. `- -a` keeps its space, because `--a` would be a decrement.
  // Numbers are written by value, so `0xFF` becomes 255 and the key `1.50` becomes "1.5". In
  // `html` the text list is one longer than the value list, and in these cases the context list
  // appears only when a context differs from "teks".
  const kasus: Kasus = [
    ["0xFF + 1_000 + 12n", "255 + 1000 + 12n"],
    ['"a\\"\\n\\u0007é🙂\\uD800"', '"a\\"\\n\\u0007é🙂\\ud800"'],
    ["/[/]x/gi.test(a)", "/[/]x/gi.test(a)"],
    ["[benar, salah, kosong, tak_terdefinisi, ...a]", "[true, false, null, void 0, ...a]"],
    ["tak_terdefinisi.x + 1.5.x", "(void 0).x + (1.5).x"],
    ["a - (b - c) - a", "a - (b - c) - a"],
    ["(a + b) * c", "(a + b) * c"],
    ["(a ** b) ** c ** a", "(a ** b) ** c ** a"],
    ["(-a) ** -b", "(-a) ** -b"],
    ["a bila_kosong (b atau c)", "a ?? (b || c)"],
    ["(a bila_kosong b) dan c", "(a ?? b) && c"],
    ["a atau b dan c sama_dengan a", "a || b && c === a"],
    ["- -a", "- -a"],
    ["!(a + b)", "!(a + b)"],
    ["jenis_dari (a + b) + jenis_dari a", "typeof (a + b) + typeof a"],
    ["bit_bukan a geser_kanan_tanpa_tanda b", "~a >>> b"],
    ["hapus a.b", "delete a.b"],
    ["(a ? b : c) ? a : b ? c : a", "(a ? b : c) ? a : b ? c : a"],
    ["a bila_kosong (x => x)", "a ?? ((x) => x)"],
    ["!(x => x)", "!((x) => x)"],
    ["(x => x) ? a : b", "((x) => x) ? a : b"],
    ["(asinkron x => x) instans_dari a", "(async (x) => x) instanceof a"],
    ["k => ({ a: 1 })", "(k) => ({ a: 1 })"],
    ["k => ({ a: 1 })[k]", "(k) => ({ a: 1 }[k])"],
    ["k => ({ a: 1 }) ? b : c", "(k) => ({ a: 1 } ? b : c)"],
    ["k => ({ a: k => ({}).b })", "(k) => ({ a: (k) => ({}.b) })"],
    ["(x = 1, [y], ...z) => { kembalikan x; }", "(x = 1, [y], ...z) => {\n    return x;\n}"],
    ["(fungsi () { })()", "(function () {\n\n})()"],
    ["baru a.b(1, ...c).d", "new a.b(1, ...c).d"],
    ["f(1)(x: a, jika_: b + c)", "f(1)({ x: a, jika_: b + c })"],
    [
      '{ a, b: 1, "c": 2, 1.50: 3, [a]: 4, ...b, jika: 5, kelas: 6 }',
      '{ a: a, b: 1, "c": 2, "1.5": 3, [a]: 4, ...b, jika: 5, kelas: 6 }',
    ],
    [
      "{ m() { kembalikan induk.m(ini); }, ambil g() { } }",
      "{ m() {\n    return super.m(this);\n}, get g() {\n\n} }",
    ],
    ["`a${b}\\`\\\\\\${$}\nc${`d`}`", "`a${b}\\`\\\\\\${$}\\nc${`d`}`"],
    ["`$${a}`", "`$${a}`"],
    ["html { <p>a</p> }", '__kwg.html(["<p>a</p>"], [])'],
    ["html { {{ a }}{{ b }} }", '__kwg.html(["","",""], [a, b])'],
    [
      'html { <a href="{{ a }}">{{ b }}</a> }',
      '__kwg.html(["<a href=\\"","\\">","</a>"], [a, b], ["url","teks"])',
    ],
  ];
  test.each(kasus)("%s", (sumber, js) => {
    // The cases are compared as text and not run, so `-a` or `f(1)` needs no fitting value.
    expect(ekspresi(sumber)).toBe(js);
  });
});

describe("names and members", () => {
  // An alias such as `panjang` may also be a property of the program's own object, so that one is
  // tried first. For `[7, 8]` it is undefined and `length` gives 2; for an object with `panjang:
  // 5` the result is 5. An object that is more than a name is stored in `__kwg_o`, so `f()` runs
  // once. A method is picked by a computed name on the object itself, which keeps the object as
  // `this` in the call.
  const kasus: Kasus = [
    ["matematika.akar(matematika.pi)", "Math.sqrt(Math.PI)"],
    ["Janji.withResolvers", "Promise.withResolvers"],
    ["baru Tanggal()", "new Date()"],
    ["tunda", "setTimeout"],
    ["jaringan.ambil(a)", "fetch(a)"],
    ["a.panjang", "((__kwg_t = a.panjang) !== undefined ? __kwg_t : a.length)"],
    ["a.petakan(b)", 'a[a.petakan !== undefined ? "petakan" : "map"](b)'],
    [
      "f().panjang",
      "((__kwg_o = f()), (__kwg_t = __kwg_o.panjang) !== undefined ? __kwg_t : __kwg_o.length)",
    ],
    ["f().tambah(1)", '(__kwg_o = f())[__kwg_o.tambah !== undefined ? "tambah" : "push"](1)'],
    [
      "hapus a.panjang",
      'delete a[a.panjang !== undefined ? "panjang" : a.length !== undefined ? "length" : "panjang"]',
    ],
    ["permintaan.params.tanggal", "permintaan.params.tanggal"],
    ["ini", "ini"],
    ["(() => ini)()", "(() => ini)()"],
  ];
  test.each(kasus)("%s", (sumber, js) => {
    expect(ekspresi(sumber)).toBe(js);
  });

  test("a declaration of the program hides the built-in of its name", () => {
    // With `konsol` declared by the program, neither the object nor its member `catat` is
    // translated.
    expect(kompilasi("tetap konsol = x; konsol.catat(1);")).toBe(
      "const konsol = x;\nkonsol.catat(1);",
    );
    // Two outcomes in one statement: `tunda` refers to the `tetap` further down and does not
    // become `setTimeout`, while `konsol` is still translated although an `ubah` of that name
    // follows.
    expect(kompilasi("konsol.catat(tunda); tetap tunda = 1; ubah konsol = 2;")).toContain(
      "console.log(tunda);",
    );
    // The undeclared `permintaan` has its parameters read as written, as in the `tanggal` case
    // above. Once the program declares the name, it is an ordinary object and `kode` gets its
    // fallback `code`.
    expect(kompilasi("tetap permintaan = x; permintaan.params.kode;")).toContain("__kwg_o.code");
  });

  test("the client has its own built-ins and candidates", () => {
    // `as const` keeps the type at the literal "klien"; a plain `string` would not fit the option.
    const klien = { lingkungan: "klien" } as const;
    expect(ekspresi("dokumen.cari(a)", klien)).toBe("document.querySelector(a)");
    // The candidates are tested in order and the last one needs no test: an object with none of
    // the first three is called with "add".
    expect(ekspresi("a.tambah(b)", klien)).toBe(
      'a[a.tambah !== undefined ? "tambah" : a.push !== undefined ? "push" : a.append !== undefined ? "append" : "add"](b)',
    );
    // On the page's body the property `text` is a colour.
    expect(kompilasi("a.teks = b;", klien)).toMatch(/textContent.* a\.text /);
    // The order is reversed for a call: `text` is tried before `textContent`, whereas the
    // assignment above tries `textContent` first.
    expect(ekspresi("a.teks()", klien)).toMatch(/ a\.text .*textContent/);
    // This built-in has no single counterpart, so a whole arrow function is written in place and
    // called with the arguments.
    expect(ekspresi("penyimpanan_lokal.ambil_json(a, b)", klien)).toMatch(
      /^\(\(__k, __d\) => .*\)\(a, b\)$/,
    );
    expect(kompilasi('dokumen.judul = "a";', klien)).toBe('document.title = "a";');
    // Old browsers know no `??=`.
    expect(kompilasi("a.b bila_kosong= c;", klien)).toBe("a.b ?? (a.b = c);");
  });

  test("optional chains", () => {
    // Each `?.` stores what stands before it in a numbered temporary and compares it with `==
    // null`, which holds for null and undefined. The rest of the chain stands in the other branch,
    // so with `a` null in `a?.b?.c` the result is `void 0` and `b` is not read. A method behind
    // `?.()` needs two temporaries, one for the object and one for the function, and `.call`
    // passes the object on as `this`. Built-ins such as `konsol.catat` get no test.
    const kasus: Kasus = [
      [
        "a?.b?.c",
        "((__kwg_q1 = a) == null ? void 0 : (__kwg_q2 = __kwg_q1.b) == null ? void 0 : __kwg_q2.c)",
      ],
      ["a?.[b].c(1)", "((__kwg_q1 = a) == null ? void 0 : __kwg_q1[b].c(1))"],
      ["a?.(b).c", "((__kwg_q1 = a) == null ? void 0 : (__kwg_q1(b)).c)"],
      [
        "a.b?.()",
        "((__kwg_q1 = a, __kwg_q2 = __kwg_q1.b) == null ? void 0 : __kwg_q2.call(__kwg_q1))",
      ],
      [
        "a[b]?.(x: c)",
        "((__kwg_q1 = a, __kwg_q2 = __kwg_q1[b]) == null ? void 0 : __kwg_q2.call(__kwg_q1, { x: c }))",
      ],
      ["konsol?.catat(a)", "(console.log(a))"],
      ["konsol.catat?.(a)", "(console.log(a))"],
      [
        "permintaan?.params?.kunci",
        "((__kwg_q1 = permintaan) == null ? void 0 : (__kwg_q2 = __kwg_q1.params) == null ? void 0 : __kwg_q2.kunci)",
      ],
      ["Janji?.semua?.(a)?.b", "((__kwg_q1 = Promise.all(a)) == null ? void 0 : __kwg_q1.b)"],
    ];
    for (const [sumber, js] of kasus) expect(ekspresi(sumber), sumber).toBe(js);
  });

  // `super` is not a value and cannot be stored, so the temporary holds the member and `this` is
  // passed by hand. For the same reason `induk?.m` loses its test and becomes a plain `super.m`
  // call.
  test("an optional call through induk reads the member first and keeps ini", () => {
    const js = (induk: string) => `(__kwg_q1 = ${induk}) == null ? void 0 : __kwg_q1.call(this, 1)`;
    expect(kompilasi("kelas A { m() { induk.m?.(1); } }")).toContain(js("super.m"));
    expect(kompilasi("({ m() { induk[x]?.(1); } });")).toContain(js("super[x]"));
    expect(kompilasi("({ m() { induk?.m(1); } });")).toContain("(super.m(1))");
  });
});

describe("temporaries are declared where they are used", () => {
  // The `let` goes to the top of the function that uses the names, or of the program. Two uses in
  // one function can share `__kwg_o`, because the first value is finished with before the second
  // is stored. A parameter default cannot see variables of the body, so it gets an arrow function
  // of its own that is called at once. An arrow with a bare expression as body becomes a block, to
  // have room for the `let`.
  const kasus: Kasus = [
    ["a?.b;", "let __kwg_q1;\n((__kwg_q1 = a) == null ? void 0 : __kwg_q1.b);"],
    [
      "fungsi f() { kembalikan a().panjang + b().panjang; }",
      `function f() {
    let __kwg_o, __kwg_t;
    return ((__kwg_o = a()), (__kwg_t = __kwg_o.panjang) !== undefined ? __kwg_t : __kwg_o.length) + ((__kwg_o = b()), (__kwg_t = __kwg_o.panjang) !== undefined ? __kwg_t : __kwg_o.length);
}`,
    ],
    [
      "tetap f = (a = b?.c) => a?.d;",
      `const f = (a = (() => { let __kwg_q1; return ((__kwg_q1 = b) == null ? void 0 : __kwg_q1.c); })()) => {
    let __kwg_q1;
    return ((__kwg_q1 = a) == null ? void 0 : __kwg_q1.d);
};`,
    ],
  ];
  test.each(kasus)("%s", (sumber, js) => {
    expect(kompilasi(sumber)).toBe(js);
  });
});

test("line markers name the line of each statement and of its parts", () => {
  const sumber = `jika (a) {
  b
    .c();
} atau_jika (d) {
  k: selama (a) { }
} melainkan { x = 1; }`;
  expect(kompilasi(sumber, { penandaBaris: true })).toBe(`/*@kwg-baris:1*/if (a) {
/*@kwg-baris:2*/    b
/*@kwg-baris:3*/.c();
}
/*@kwg-baris:4*/else if (d) {
/*@kwg-baris:5*/    k: /*@kwg-baris:5*/    while (a) {

    }
} else {
/*@kwg-baris:6*/    x = 1;
}`);
});

describe("refusals", () => {
  const kasus: [sumber: string, pesan: string, opsi?: OpsiGenerator][] = [
    [
      "x = json;",
      '"json" adalah objek bawaan dan hanya bisa dipakai lewat anggotanya: json.ke_teks, json.dari_teks. (baris 1, kolom 5)',
    ],
    [
      "json.baca(x);",
      '"json" tidak punya anggota "baca". Anggota yang tersedia: ke_teks, dari_teks. (baris 1, kolom 6)',
    ],
    [
      "json.baca?.(x);",
      '"json" tidak punya anggota "baca". Anggota yang tersedia: ke_teks, dari_teks. (baris 1, kolom 6)',
    ],
    [
      "segera(f);",
      '"segera" hanya tersedia di server (browser tidak punya setImmediate/clearImmediate): di blok klien { } pakai "tunda(fungsi, 0)" (baris 1, kolom 1)',
      { lingkungan: "klien" },
    ],
    [
      "dokumen.judul;",
      '"dokumen" hanya tersedia di browser: pakai di dalam blok klien { ... } (Web Storage dan DOM hanya ada di browser; server tidak punya objek ini) (baris 1, kolom 1)',
    ],
    [
      "penyimpanan_lokal.ambil = 1;",
      'Anggota "penyimpanan_lokal.ambil" tidak dapat ditugaskan atau dihapus. Untuk menulis item pakai penyimpanan_lokal.simpan(kunci, nilai) (baris 1, kolom 19)',
      { lingkungan: "klien" },
    ],
    [
      "tetap JSON = json.ke_teks(x);",
      '"json.ke_teks" memakai "JSON" milik JavaScript, tetapi di sini nama itu tertutup oleh "JSON" yang dideklarasikan di baris 1. Ganti nama deklarasi itu. (baris 1, kolom 14)',
    ],
    [
      "fungsi f() { kembalikan baru Tanggal(); }\nkelas Date { }",
      '"Tanggal" memakai "Date" milik JavaScript, tetapi di sini nama itu tertutup oleh "Date" yang dideklarasikan di baris 2. Ganti nama deklarasi itu. (baris 1, kolom 30)',
    ],
    [
      "fungsi f(JSON) { penyimpanan_lokal.ambil_json(x); }",
      '"penyimpanan_lokal.ambil_json" memakai "JSON" milik JavaScript, tetapi di sini nama itu tertutup oleh "JSON" yang dideklarasikan di baris 1. Ganti nama deklarasi itu. (baris 1, kolom 18)',
      { lingkungan: "klien" },
    ],
  ];
  test.each(kasus)("%s", (sumber, pesan, opsi) => {
    // Cases without a third entry pass `opsi` as undefined. The error is matched by its name and
    // its full message.
    expect(() => kompilasi(sumber, opsi)).toThrow(
      expect.objectContaining({ name: "KesalahanGenerator", message: pesan }),
    );
  });

  test("a broken tree", () => {
    // The tolerant parser does not throw for the missing value but leaves a "Galat" node in the
    // tree. The generator has to stop there and must not print half a program.
    const { program } = parseToleran(tokenisasi("\n tetap a = ;"));
    expect(() => generate(program)).toThrow(
      /^Jenis node AST tidak dikenal oleh generator: "Galat"/,
    );
  });
});

test("a hidden JavaScript name in another scope harms no built-in", () => {
  // The parameter `Math` is visible inside `f` alone, so the use outside still reaches the global
  // object.
  expect(kompilasi("fungsi f(Math) { } matematika.pi;")).toContain("Math.PI");
  // Here `undefined` is a parameter and may hold anything, so the alias test has to compare with
  // `void 0`.
  expect(kompilasi("fungsi f(undefined) { kembalikan undefined.panjang; }")).toContain(
    "!== void 0 ?",
  );
});

test("an imported component is called and not the built-in of its name", () => {
  // Builds the symbol table by hand, because the component names are given to it and do not come
  // from the source.
  const js = (sumber: string, nama: string) => {
    const ast = parse(tokenisasi(sumber));
    return generate(ast, bangunTabelSimbol(ast, { komponen: [{ nama, baris: 1 }] }));
  };
  // The named argument arrives as one object, and `Tanggal` does not turn into `Date`.
  expect(js("Tanggal(hari: 1);", "Tanggal")).toBe("Tanggal({ hari: 1 });");
  expect(() => js("\nbaru Peta();", "Map")).toThrow(
    'tertutup oleh "Map" yang dideklarasikan di baris 1',
  );
});

test("a name profile renames and refuses global names", () => {
  const profilNama: ProfilNama = {
    // `json` counts as a name of the program here, so `json.panjang` gets the alias test and is
    // not refused as an unknown member.
    lokal: ({ nama }) => nama === "json",
    // A text refuses the name and null lets it pass. `bawaan` goes into the message to show that
    // `eval` arrives as no built-in, hence "dilarang false".
    alasan: (_, nama, bawaan) => (nama === "eval" ? `dilarang ${bawaan}` : null),
    // Undefined leaves the name as it is, which is why `x` stays `x` while `console` and `layanan`
    // get the prefix.
    target: (_, nama, bawaan) => (bawaan || nama === "layanan" ? `__kwgL.${nama}` : undefined),
  };
  const js = (sumber: string) => kompilasi(sumber, { profilNama });
  expect(js("konsol.catat(layanan, x, json.panjang);")).toContain(
    "__kwgL.console.log(__kwgL.layanan, x, ((__kwg_t = json.",
  );
  expect(() => js("eval(1);")).toThrow("dilarang false (baris 1, kolom 1)");
  expect(js("untuk (ubah i = 0; i < 1; i++) { }")).toContain("i++");
  // A renamed name may be read but not assigned. Column 27 is where `layanan` starts in the loop
  // head; the loop variable `i` in the case above is untouched.
  expect(() => js("untuk (ubah i = 0; i < 1; layanan++) { }")).toThrow(
    'Layanan "layanan" tidak dapat ditugaskan. (baris 1, kolom 27)',
  );
});
