// Random Kawung programs that are valid: every name is declared before its use, the text parses and
// its JavaScript compiles. The same seed gives the same program. They are not meant to be run.

import { Acak, type JenisNama, type Konteks, menjorok } from "./acak.ts";

export { programPanjang } from "./program-panjang.ts";

export type PilihanProgram = {
  /** Statements at the top level. */
  pernyataan?: number;
  /** How deep statements and expressions nest. */
  kedalaman?: number;
  /** Breaks lines, leaves blanks and puts comments between any two tokens. */
  berantakan?: boolean;
  /** Exports some declarations, which makes the program a library. */
  ekspor?: boolean;
};

export function programAcak(benih: number, pilihan: PilihanProgram = {}): string {
  return new Penulis(benih).program(pilihan);
}

/** A place that takes an expression of this level or a tighter one. */
const PENUH = 0;
const PANGKAT = 12;
const UNARY = 13;
const POSTFIX = 14;

const OPERATOR_BINER: [operator: string, tingkat: number][] = [
  ["bila_kosong", 1],
  ["atau", 2],
  ["dan", 3],
  ["bit_atau", 4],
  ["bit_xor", 5],
  ["bit_dan", 6],
  ["sama_dengan", 7],
  ["beda_dengan", 7],
  ["<", 8],
  [">", 8],
  ["<=", 8],
  [">=", 8],
  ["dalam", 8],
  ["instans_dari", 8],
  ["geser_kiri", 9],
  ["geser_kanan", 9],
  ["geser_kanan_tanpa_tanda", 9],
  ["+", 10],
  ["-", 10],
  ["*", 11],
  ["/", 11],
  ["%", 11],
];

const ANGKA = "0 7 42 1_000 3.14 .5 2e3 1.5e-7 0xFF 0b101 0o17 12n 0x1Fn".split(" ");
const TEKS = [
  '"halo"',
  "'dunia'",
  '""',
  '"baris\\nbaru\\t\\"kutip\\""',
  "'\\u0041\\x42\\u{1F600}'",
  '"émoji 🙂 漢字"',
  '"</script> ${bukan} `ini`"',
  '"// bukan komentar"',
];
const REGEX = ["/[a-z]+/gi", "/^\\d{2,4}$/", "/[/\\]]\\//u", '/"{{`/', "/(?<kata>\\w+) \\k<kata>/"];
const TEMPLAT = ["", "teks ", "\\n\\`\\${", "$ dolar ", "dua\nbaris ", "é🙂 ", "{kurung} "];
const HTML = ["<p>", "</p>", "<b>tebal</b> ", "<br>\n    ", "&amp; ", "<i>{ 1 }</i>"];
const ANGGOTA = "nama harga panjang tanggal jumlah jika benar html then kunci".split(" ");
const METODE = "tambah petakan saring gabung toString hitung potong ambil catat".split(" ");
const KUNCI = "nama harga jika benar dan ambil atur statis kelas kosong".split(" ");
const BAWAAN = [
  "matematika.pi",
  "matematika.acak()",
  "matematika.maks(1, 2)",
  'json.dari_teks("[1]")',
  "objek.kunci({ a: 1 })",
  "larik.dari([1, 2])",
  "angka.maks_aman",
  "tanggal.sekarang()",
  "Janji.selesaikan(1)",
  "Janji.withResolvers",
  "baru Tanggal()",
  "baru Peta([[1, 2]])",
  "baru Himpunan().ukuran",
  "konsol.catat",
  "tunda",
];

class Penulis extends Acak {
  program(pilihan: PilihanProgram): string {
    const { pernyataan = 12, kedalaman = 4, berantakan, ekspor } = pilihan;
    const baris: string[] = [];
    for (let i = 0; i < pernyataan; i++) {
      const deklarasi = ekspor && this.mungkin(0.3);
      baris.push(deklarasi ? `ekspor ${this.terekspor(kedalaman)}` : this.pernyataan(kedalaman));
    }
    return this.tata(`${baris.join("\n")}\n`, berantakan);
  }

  // Statements

  private badan(sisa: number, maks = 3): string[] {
    return Array.from({ length: this.bulat(maks + 1) }, () => this.pernyataan(sisa - 1));
  }

  private terekspor(sisa: number): string {
    const pilihan = this.bulat(3);
    if (pilihan === 0) return this.kelas(sisa);
    if (pilihan === 1) return this.fungsi(sisa);
    return this.deklarasi(sisa, "tetap");
  }

  private pernyataan(sisa: number): string {
    const sederhana = [
      () => this.deklarasi(sisa, this.satu(["tetap", "ubah"] as const)),
      () => this.deklarasi(sisa, "ubah"),
      () => this.penugasan(sisa),
      () => this.penugasan(sisa),
      () => `${this.awalPernyataan(sisa)};`,
      () => this.lompatan(sisa),
    ];
    const bersarang = [
      () => this.fungsi(sisa),
      () => this.kelas(sisa),
      () => this.jika(sisa),
      () => this.perulangan(sisa),
      () => this.berlabel(sisa),
      () => this.pilih(sisa),
      () => this.coba(sisa),
    ];
    return this.satu(sisa > 0 ? [...sederhana, ...bersarang] : sederhana)();
  }

  private deklarasi(sisa: number, kata: "tetap" | "ubah"): string {
    const nilai = this.ekspresi(PENUH, sisa);
    const sasaran = this.mungkin(0.25)
      ? this.pola(sisa, kata)
      : this.daftarkan(this.namaBaru(), kata);
    return `${kata} ${sasaran} = ${nilai};`;
  }

  /** A statement must not begin like a declaration, a block or a pattern. */
  private awalPernyataan(sisa: number): string {
    const [objek, anggota] = [this.dasar(), this.satu(METODE)];
    if (this.konteks.pembangkit && this.mungkin(0.4)) {
      return this.mungkin(0.3)
        ? `hasilkan_dari [${this.argumen(sisa)}]`
        : `hasilkan ${this.sesudahKata(PENUH, sisa)}`;
    }
    return this.satu([
      () => `${objek}.${anggota}(${this.argumen(sisa)})`,
      () => `konsol.catat(${this.argumen(sisa)})`,
      () => `(${this.ekspresi(PENUH, sisa)}).${anggota}`,
      () => `(${this.ekspresi(PENUH, sisa)})(${this.argumen(sisa)})`,
      () => `${objek}?.${anggota}?.(${this.argumen(sisa)})`,
      () => `fungsi${this.isiFungsi(sisa, {})}`,
      () =>
        `hapus ${this.cari("ubah", "tetap", "parameter") ?? "permintaan"}.${this.satu(ANGGOTA)}`,
    ])();
  }

  private sasaran(sisa: number): string {
    const nama = this.cari("ubah", "parameter");
    if (nama && this.mungkin(0.5)) return nama;
    const objek = this.dasar();
    return this.mungkin(0.6)
      ? `${objek}.${this.satu(ANGGOTA)}`
      : `${objek}[${this.ekspresi(PENUH, sisa - 1)}]`;
  }

  private penugasan(sisa: number): string {
    const operator = this.satu([
      "=",
      "=",
      "+=",
      "-=",
      "*=",
      "/=",
      "%=",
      "**=",
      "atau=",
      "dan=",
      "bila_kosong=",
    ]);
    return this.satu([
      () => `${this.sasaran(sisa)} ${operator} ${this.ekspresi(PENUH, sisa)};`,
      () => `${this.sasaran(sisa)}${this.satu(["++", "--"])};`,
      () => `[${this.sasaran(0)}, , ...${this.sasaran(0)}] = ${this.ekspresi(PENUH, sisa)};`,
      () =>
        `({ ${this.satu(KUNCI)}: ${this.sasaran(0)} = ${this.ekspresi(PENUH, 0)}, ...${this.sasaran(0)} } = ${this.dasar()});`,
    ])();
  }

  private lompatan(sisa: number): string {
    const { fungsi, loop, pilih, label, induk } = this.konteks;
    const mungkin = [() => `lempar ${this.ekspresi(PENUH, sisa)};`, () => "awakutu;"];
    if (fungsi)
      mungkin.push(
        () => `kembalikan ${this.ekspresi(PENUH, sisa)};`,
        () => "kembalikan;",
      );
    if (loop || pilih) mungkin.push(() => "berhenti;");
    if (loop) mungkin.push(() => "lanjut;");
    for (const satu of label) {
      mungkin.push(() => `berhenti ${satu.nama};`);
      if (satu.loop) mungkin.push(() => `lanjut ${satu.nama};`);
    }
    if (induk) mungkin.push(() => `induk.${this.satu(METODE)}(${this.argumen(sisa)});`);
    return this.satu(mungkin)();
  }

  private jika(sisa: number): string {
    let kode = `jika (${this.ekspresi(PENUH, sisa)}) ${this.blok(() => this.badan(sisa))}`;
    while (this.mungkin(0.3)) {
      kode += ` atau_jika (${this.ekspresi(PENUH, sisa)}) ${this.blok(() => this.badan(sisa))}`;
    }
    return this.mungkin(0.5) ? `${kode} melainkan ${this.blok(() => this.badan(sisa))}` : kode;
  }

  private perulangan(sisa: number): string {
    const badan = () => this.dengan({ loop: true }, () => this.blok(() => this.badan(sisa)));
    const semula = this.terlihat.length;
    const kata = this.satu(["tetap", "ubah"] as const);
    const kode = this.satu([
      () => `selama (${this.ekspresi(PENUH, sisa)}) ${badan()}`,
      () => `lakukan ${badan()} selama (${this.ekspresi(PENUH, sisa)});`,
      () => {
        const awal = this.ekspresi(PENUH, sisa);
        const i = this.daftarkan(this.namaBaru(), "tetap");
        const langkah = this.satu(["++", "--", " += 2", " **= 2", ` = ${i} * 2`]);
        return `untuk (${kata} ${i} = ${awal}; ${i} < ${this.ekspresi(9, sisa)}; ${i}${langkah}) ${badan()}`;
      },
      () => {
        const sumber = this.sesudahKata(PENUH, sisa);
        const sasaran = this.mungkin(0.3)
          ? this.pola(sisa, kata)
          : this.daftarkan(this.namaBaru(), kata);
        const tunggu = this.konteks.asinkron && this.mungkin(0.5);
        const hubung = !tunggu && this.mungkin(0.4) ? "dalam" : "dari";
        return `untuk ${tunggu ? "tunggu " : ""}(${kata} ${sasaran} ${hubung} ${sumber}) ${badan()}`;
      },
    ])();
    this.terlihat.length = semula;
    return kode;
  }

  private berlabel(sisa: number): string {
    const nama = this.namaBaru();
    const loop = this.mungkin(0.7);
    const label = [...this.konteks.label, { nama, loop }];
    return `${nama}: ${this.dengan({ label }, () => (loop ? this.perulangan(sisa) : this.pilih(sisa)))}`;
  }

  private pilih(sisa: number): string {
    const kepala = `pilih (${this.ekspresi(PENUH, sisa)})`;
    const klausa = (awal: string) => {
      const baris = this.dengan({ pilih: true }, () => this.badan(sisa, 2));
      return [`${awal}:`, ...baris.map((satu) => menjorok([satu]))];
    };
    return `${kepala} ${this.blok(() => [
      ...klausa(`kasus ${this.sesudahKata(PENUH, sisa)}`),
      ...(this.mungkin(0.5) ? klausa("bawaan") : []),
      ...klausa(`kasus ${this.mentah(this.satu(TEKS))}`),
    ])}`;
  }

  private coba(sisa: number): string {
    let kode = `coba ${this.blok(() => this.badan(sisa))}`;
    const tangkap = this.mungkin(0.8);
    if (tangkap) {
      const semula = this.terlihat.length;
      const ikatan = this.satu([
        () => "",
        () => `(${this.namaPenutup()}) `,
        () => `(${this.pola(sisa, "parameter")}) `,
      ])();
      kode += ` tangkap ${ikatan}${this.blok(() => this.badan(sisa))}`;
      this.terlihat.length = semula;
    }
    return tangkap && this.mungkin(0.6)
      ? kode
      : `${kode} akhirnya ${this.blok(() => this.badan(sisa))}`;
  }

  // Patterns, functions and classes

  private pola(sisa: number, jenis: JenisNama): string {
    const nama: string[] = [];
    const buat = () => nama[nama.push(this.namaBaru()) - 1];
    const awal = () => (this.mungkin(0.3) ? ` = ${this.ekspresi(PENUH, sisa - 1)}` : "");
    const pola = this.satu([
      () => `[${buat()}${awal()}, , ${buat()}]`,
      () => `[{ ${buat()}${awal()} }, ...${buat()}]`,
      () => `{ ${buat()}${awal()}, ${this.satu(KUNCI)}: ${buat()}${awal()}, ...${buat()} }`,
      () =>
        `{ [${this.ekspresi(PENUH, sisa - 1)}]: ${buat()}, "kunci teks": [${buat()}], 10: ${buat()} }`,
    ])();
    for (const satu of nama) this.daftarkan(satu, jenis);
    return pola;
  }

  /** The only parameter of its scope, which may hide a variable outside. */
  private namaPenutup(): string {
    const luar = this.mungkin(0.3) ? this.cari("ubah", "tetap", "parameter") : null;
    return this.daftarkan(luar ?? this.namaBaru(), "parameter");
  }

  private parameter(sisa: number): string {
    const daftar = Array.from({ length: this.bulat(3) }, () => {
      if (this.mungkin(0.15)) return this.pola(sisa, "parameter");
      const awal = this.mungkin(0.3) ? ` = ${this.ekspresi(PENUH, sisa - 1)}` : "";
      return this.daftarkan(this.namaBaru(), "parameter") + awal;
    });
    if (this.mungkin(0.2)) daftar.push(`...${this.daftarkan(this.namaBaru(), "parameter")}`);
    return `(${daftar.join(", ")})`;
  }

  /** Parameters never see `tunggu`, `hasilkan` or a label, and a body sees none from outside. */
  private badanFungsi(sisa: number, sendiri: Partial<Konteks>): string {
    const luar = {
      asinkron: false,
      pembangkit: false,
      loop: false,
      pilih: false,
      label: [],
      fungsi: true,
    };
    return this.dengan({ ...luar, ...sendiri }, () => this.blok(() => this.badan(sisa)));
  }

  private isiFungsi(sisa: number, sendiri: Partial<Konteks>): string {
    const semula = this.terlihat.length;
    const { ini = true, induk = false, panggilInduk = false } = sendiri;
    const parameter = this.dengan(
      { asinkron: false, pembangkit: false, ini, induk, panggilInduk: false },
      () => this.parameter(sisa),
    );
    const kode = `${parameter} ${this.badanFungsi(sisa, { ini, induk, panggilInduk, ...sendiri })}`;
    this.terlihat.length = semula;
    return kode;
  }

  private fungsi(sisa: number): string {
    const nama = this.daftarkan(this.namaBaru(), "fungsi");
    const [asinkron, pembangkit] = [this.mungkin(0.3), this.mungkin(0.3)];
    const kata = `${asinkron ? "asinkron " : ""}${pembangkit ? "pembangkit " : ""}fungsi`;
    return `${kata} ${nama}${this.isiFungsi(sisa - 1, { asinkron, pembangkit })}`;
  }

  private kelas(sisa: number): string {
    const nama = this.namaBaru();
    const kode = `kelas ${nama}${this.badanKelas(sisa)}`;
    this.daftarkan(nama, "kelas");
    return kode;
  }

  private badanKelas(sisa: number): string {
    const turunan = this.mungkin(0.4);
    const dasar = turunan ? ` turunan ${this.cari("kelas") ?? "Galat"}` : "";
    const privat = `#rahasia${++this.nomor}`;
    const lingkup = {
      privat: [...this.konteks.privat, privat],
      label: [],
      loop: false,
      pilih: false,
    };
    const anggota = this.dengan(lingkup, () => {
      const nilai = () =>
        this.dengan(
          {
            asinkron: false,
            pembangkit: false,
            ini: true,
            induk: true,
            panggilInduk: false,
            fungsi: false,
          },
          () => this.ekspresi(PENUH, sisa - 1),
        );
      const metode = (sendiri: Partial<Konteks>) =>
        this.isiFungsi(sisa - 1, { induk: true, ...sendiri });
      const pilihan = [
        () => `${this.namaBaru()} = ${nilai()};`,
        () => `statis ${this.namaBaru()};`,
        () =>
          `statis ${this.badanFungsi(sisa - 1, { ini: true, induk: true, panggilInduk: false, fungsi: false })}`,
        () => `${this.namaBaru()}${metode({})}`,
        () => `statis asinkron ${this.namaBaru()}${metode({ asinkron: true })}`,
        () => `pembangkit ${this.namaBaru()}${metode({ pembangkit: true })}`,
        () =>
          `ambil ${this.namaBaru()}() ${this.badanFungsi(sisa - 1, { ini: true, induk: true, panggilInduk: false })}`,
        () => `"kunci ${++this.nomor}"${metode({})}`,
        () => `[${this.mentah(this.satu(TEKS))}]${metode({})}`,
      ];
      const daftar = Array.from({ length: this.bulat(4) }, () => this.satu(pilihan)());
      if (this.mungkin(0.5)) {
        const isi = this.isiFungsi(sisa - 1, { induk: true, panggilInduk: turunan });
        daftar.push(`konstruktor${isi}`);
      }
      return [`${privat} = ${nilai()};`, ...daftar];
    });
    return `${dasar} ${this.blok(() => anggota)}`;
  }

  // Expressions

  /** Any name with a value, else a literal: an operand that may be followed by a point. */
  private dasar(): string {
    return (
      this.cari("ubah", "tetap", "parameter", "fungsi", "kelas") ?? this.mentah(this.satu(TEKS))
    );
  }

  private argumen(sisa: number): string {
    return this.beberapa(2, () => {
      if (this.mungkin(0.1)) return this.mentah(this.satu(REGEX));
      const nilai = this.ekspresi(PENUH, sisa - 1);
      return this.mungkin(0.1) ? `...${nilai}` : nilai;
    });
  }

  private ekspresi(tingkat: number, sisa: number): string {
    const [bentuk, kode] = sisa > 0 ? this.bersusun(sisa - 1) : [POSTFIX, this.sederhana()];
    return bentuk < tingkat ? `(${kode})` : kode;
  }

  /** Behind a name, "{ } /" reads as a block and a regular expression, and ".5" as a member. */
  private sesudahKata(tingkat: number, sisa: number): string {
    const kode = this.ekspresi(tingkat, sisa);
    return /^[{.]/.test(kode) ? `(${kode})` : kode;
  }

  private sederhana(): string {
    const { ini, privat } = this.konteks;
    return this.satu([
      () => this.satu(ANGKA),
      () => this.mentah(this.satu(TEKS)),
      () => this.satu(["benar", "salah", "kosong", "tak_terdefinisi"]),
      () => this.satu(BAWAAN),
      () => this.dasar(),
      () => this.dasar(),
      () => (ini ? "ini" : this.dasar()),
      () => (ini && privat.length > 0 ? `ini.${this.satu(privat)}` : this.dasar()),
    ])();
  }

  /** An expression and its level. */
  private bersusun(sisa: number): [tingkat: number, kode: string] {
    const { asinkron, pembangkit, induk, panggilInduk, privat } = this.konteks;
    const pilihan: (() => [number, string])[] = [
      () => [POSTFIX, this.sederhana()],
      () => this.biner(sisa),
      () => this.biner(sisa),
      () => [PANGKAT, `${this.ekspresi(POSTFIX, sisa)} ** ${this.ekspresi(PANGKAT, sisa)}`],
      () => [
        UNARY,
        `${this.satu(["!", "-", "+", "bit_bukan ", "jenis_dari "])}${this.operan(sisa)}`,
      ],
      () => [
        PENUH,
        `${this.ekspresi(1, sisa)} ? ${this.ekspresi(PENUH, sisa)} : ${this.ekspresi(PENUH, sisa)}`,
      ],
      () => [PENUH, this.panah(sisa)],
      () => [POSTFIX, `[${this.argumen(sisa)}]`],
      () => [POSTFIX, this.objek(sisa)],
      () => [PENUH, `fungsi${this.isiFungsi(sisa, {})}`],
      () => [
        PENUH,
        `kelas${this.mungkin(0.5) ? ` ${this.namaBaru()}` : ""}${this.badanKelas(sisa)}`,
      ],
      () => [POSTFIX, this.templat(sisa)],
      () => [POSTFIX, this.html(sisa)],
      () => [POSTFIX, this.rantai(sisa)],
      () => [POSTFIX, this.rantai(sisa)],
      () => [POSTFIX, `baru ${this.cari("kelas") ?? "Larik"}(${this.argumen(sisa)})`],
    ];
    if (asinkron) pilihan.push(() => [UNARY, `tunggu ${this.operan(sisa)}`]);
    if (pembangkit) pilihan.push(() => [PENUH, `hasilkan ${this.sesudahKata(PENUH, sisa)}`]);
    if (induk) pilihan.push(() => [POSTFIX, `induk.${this.satu(ANGGOTA)}`]);
    if (panggilInduk) pilihan.push(() => [POSTFIX, `induk(${this.argumen(sisa)})`]);
    if (privat.length > 0) {
      pilihan.push(() => [8, `${this.satu(privat)} dalam ${this.sesudahKata(9, sisa)}`]);
    }
    return this.satu(pilihan)();
  }

  /** Two signs side by side would read as one operator. */
  private operan(sisa: number): string {
    const kode = this.ekspresi(UNARY, sisa);
    return /^[-+]/.test(kode) ? `(${kode})` : kode;
  }

  private biner(sisa: number): [number, string] {
    const [operator, tingkat] = this.satu(OPERATOR_BINER);
    const kanan =
      operator === "dalam" ? this.sesudahKata(tingkat + 1, sisa) : this.ekspresi(tingkat + 1, sisa);
    return [tingkat, `${this.ekspresi(tingkat, sisa)} ${operator} ${kanan}`];
  }

  private panah(sisa: number): string {
    const semula = this.terlihat.length;
    const asinkron = this.mungkin(0.3);
    const awal = asinkron ? "asinkron " : "";
    const parameter = this.mungkin(0.5)
      ? this.namaPenutup()
      : this.dengan({ asinkron: false, pembangkit: false }, () => this.parameter(sisa));
    const badan = this.mungkin(0.4)
      ? this.badanFungsi(sisa, { asinkron })
      : this.dengan({ asinkron, pembangkit: false, label: [] }, () => {
          const kode = this.ekspresi(PENUH, sisa);
          return kode.startsWith("{") ? `(${kode})` : kode;
        });
    this.terlihat.length = semula;
    return `${awal}${parameter} => ${badan}`;
  }

  private objek(sisa: number): string {
    const metode = (sendiri: Partial<Konteks>) => this.isiFungsi(sisa, { induk: true, ...sendiri });
    const isi = this.beberapa(4, () =>
      this.satu([
        () => `${this.satu(KUNCI)}: ${this.ekspresi(PENUH, sisa)}`,
        () => `${this.mentah(this.satu(TEKS))}: ${this.ekspresi(PENUH, sisa)}`,
        () => `10: ${this.ekspresi(PENUH, sisa)}`,
        () => `[${this.ekspresi(PENUH, sisa)}]: ${this.ekspresi(PENUH, sisa)}`,
        () => this.cari("ubah", "tetap", "parameter") ?? "...[]",
        () => `...${this.ekspresi(PENUH, sisa)}`,
        () => `${this.satu(METODE)}${metode({})}`,
        () =>
          `asinkron pembangkit ${this.namaBaru()}${metode({ asinkron: true, pembangkit: true })}`,
        () =>
          `atur ${this.namaBaru()}(isi) ${this.badanFungsi(sisa, { ini: true, induk: true, panggilInduk: false })}`,
      ])(),
    );
    return isi ? `{ ${isi} }` : "{}";
  }

  private templat(sisa: number): string {
    let isi = this.satu(TEMPLAT);
    while (this.mungkin(0.5)) isi += `\${${this.sesudahKata(PENUH, sisa)}}${this.satu(TEMPLAT)}`;
    return this.mentah(`\`${isi}\``);
  }

  private html(sisa: number): string {
    const nilai = () => `{{ ${this.sesudahKata(PENUH, sisa)} }}`;
    let isi = this.satu(HTML);
    while (this.mungkin(0.5)) {
      isi += this.mungkin(0.3) ? `<a href="${nilai()}" title="x ${nilai()}">y</a>` : nilai();
      isi += this.satu(HTML);
    }
    // A block is a whole operand: nothing may follow it like a receiver.
    return `(${this.mentah(`html { ${isi} }`)})`;
  }

  /** Members, indexes and calls, some behind "?.". */
  private rantai(sisa: number): string {
    let kode = this.mungkin(0.8) ? this.dasar() : `(${this.ekspresi(PENUH, sisa)})`;
    do {
      const tanya = this.mungkin(0.25);
      kode += this.satu([
        () => `${tanya ? "?." : "."}${this.satu(ANGGOTA)}`,
        () => `${tanya ? "?." : "."}${this.satu(METODE)}(${this.argumen(sisa)})`,
        () => `${tanya ? "?." : ""}[${this.ekspresi(PENUH, sisa)}]`,
        () => `${tanya ? "?." : ""}(${this.argumen(sisa)})`,
        () =>
          `.${this.satu(METODE)}(${this.satu(ANGGOTA.slice(0, 5))}: ${this.ekspresi(PENUH, sisa)})`,
      ])();
    } while (this.mungkin(0.5));
    return kode;
  }
}
