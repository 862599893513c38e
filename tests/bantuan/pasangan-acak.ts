// Random programs that run, each in Kawung and in JavaScript. Both print the same, or the Kawung one is not
// understood as it reads. It breaks its lines between any two tokens, which JavaScript could not bear.

import { OBJEK_BAWAAN, terjemahkanAksesBawaan } from "../../src/engine/bahasa/bawaan.ts";
import { terjemahkanNamaAnggota } from "../../src/engine/bahasa/metode.ts";
import { Acak } from "./acak.ts";

export interface Pasangan {
  kawung: string;
  js: string;
}

/** The same seed gives the same pair. */
export function pasanganAcak(benih: number): Pasangan {
  return new Penulis(benih).pasangan();
}

type Jenis = "angka" | "teks" | "larik" | "objek" | "fungsi" | "lain";
interface Variabel {
  nama: string;
  jenis: Jenis;
  tetap: boolean;
}

/** Before a variable: in JavaScript it gets a name that nothing else there has. */
const VARIABEL = "\uE002";
const TOKEN =
  /"[^"]*"|`a \$\{|\} b\$\{|\}`|(?:atau|dan|bila_kosong)=|[\uE002#]?\w+(?:\.\d+)?|\.\.\.|\?\.|=>|\+\+|--|\*\*|[-+]=|\S/g;
const SELA = ["\n", "\n\n  ", " // catatan\n", " /* a\n b */ ", "\n/* c */"];

/** What a variable may be called although something else is: built-ins, JavaScript's globals and soft words. */
const NAMA_RAWAN =
  `json tanggal angka objek larik matematika tunda segera jaringan Peta Himpunan Janji Object Array JSON Map
  Promise Symbol Math Number String Error undefined NaN async get set of pakai impor nama panjang`.split(
    /\s+/,
  );

const KATA = new Map(
  `tetap const ubah let fungsi function jika if melainkan else kembalikan return hasilkan yield untuk for dari of
  selama while lakukan do berhenti break lanjut continue pilih switch kasus case bawaan default lempar throw
  coba try tangkap catch akhirnya finally baru new asinkron async tunggu await kelas class turunan extends
  statis static ambil get ini this induk super benar true salah false kosong null bila_kosong ?? dan && atau ||
  sama_dengan === jenis_dari typeof hapus delete Galat Error Himpunan Set`
    .match(/\S+\s+\S+/g)
    ?.map((pasangan) => pasangan.split(/\s+/) as [string, string]),
);

class Penulis extends Acak {
  private variabel: Variabel[] = [];
  /** Each is declared at most once, so that every use of it has one meaning. */
  private readonly rawan = new Set(NAMA_RAWAN.filter(() => this.mungkin(0.2)));
  private readonly belumDipakai = new Set(this.rawan);
  /** The name whose value is being written: there it still means what it has meant before. */
  private dinilai: string | null = null;

  pasangan(): Pasangan {
    const kode = Array.from({ length: 3 + this.bulat(8) }, () => this.pernyataan(3)).join("\n");
    const peluang = this.satu([0, 0.03, 0.15, 0.5]);
    const terpecah = kode.replace(TOKEN, (token) =>
      this.mungkin(peluang) ? token + this.satu(SELA) : token,
    );
    return { kawung: terpecah.replaceAll(VARIABEL, ""), js: keJs(kode) };
  }

  // Names

  private namaVariabel(): string {
    const bebas = [...this.belumDipakai];
    if (bebas.length === 0 || this.mungkin(0.5)) return `n${++this.nomor}`;
    const nama = this.satu(bebas);
    this.belumDipakai.delete(nama);
    return nama;
  }

  private catat(nama: string, jenis: Jenis, tetap = true): string {
    this.variabel.push({ nama, jenis, tetap });
    return VARIABEL + nama;
  }

  private pakai(jenis: Jenis, ditulis = false): string | null {
    const cocok = this.variabel.filter((v) => v.jenis === jenis && !(ditulis && v.tetap));
    return cocok.length > 0 ? VARIABEL + this.satu(cocok).nama : null;
  }

  private nilaiUntuk(nama: string | null, tulis: () => string): string {
    const luar = this.dinilai;
    this.dinilai = nama;
    const kode = tulis();
    this.dinilai = luar;
    return kode;
  }

  /** A call of a built-in, or another value where the program has a variable in its way. */
  private bawaan(objek: string, anggota: string, argumen: string, lain: string): string {
    const [js] = terjemahkanAksesBawaan(objek, anggota).split(".");
    const tertutup = this.rawan.has(js) || (this.rawan.has(objek) && this.dinilai !== objek);
    return tertutup ? lain : `${objek}.${anggota}(${argumen})`;
  }

  private lingkup(tulis: () => string): string {
    const semula = [...this.variabel];
    const kode = tulis();
    this.variabel = semula;
    return kode;
  }

  private badan(sisa: number, awal = "", akhir = ""): string {
    return this.lingkup(() => {
      const isi = Array.from({ length: this.bulat(3) }, () => this.pernyataan(sisa - 1));
      return `{\n${[awal, ...isi, akhir].join("\n")}\n}`;
    });
  }

  // Statements

  private pernyataan(sisa: number): string {
    const sederhana = [
      () => this.deklarasi(sisa),
      () => this.deklarasi(sisa),
      () => `konsol.catat(${this.nilai(sisa)}, ${this.nilai(sisa)});`,
      () => this.perubahan(sisa),
      () => this.lompatan(sisa),
    ];
    const bersusun = [
      () => this.fungsi(sisa),
      () => this.kelas(sisa),
      () => this.perulangan(sisa),
      () => `jika (${this.syarat(sisa)}) ${this.badan(sisa)} melainkan ${this.badan(sisa)}`,
      () => this.coba(sisa),
      () => this.pilih(sisa),
      () => this.pola(sisa),
    ];
    return this.satu(sisa > 0 ? [...sederhana, ...bersusun] : sederhana)();
  }

  private deklarasi(sisa: number): string {
    const jenis = this.satu(["angka", "teks", "larik", "objek", "fungsi"] as const);
    const tetap = this.mungkin(0.5);
    const nama = this.namaVariabel();
    const nilai = this.nilaiUntuk(nama, () =>
      jenis === "fungsi" ? this.panah(sisa, this.bulat(3)) : this[jenis](sisa),
    );
    return `${tetap ? "tetap" : "ubah"} ${this.catat(nama, jenis, tetap)} = ${nilai};`;
  }

  private pola(sisa: number): string {
    const [a, b] = [this.namaVariabel(), this.namaVariabel()];
    const [awalA, awalB] = [this.angka(sisa), this.angka(sisa)];
    const [larik, objek] = [this.larik(sisa), this.objek(sisa)];
    const [x, y] = [this.catat(a, "angka"), this.catat(b, "angka")];
    return this.mungkin(0.5)
      ? `tetap [${x} = ${awalA}, , ${y} = ${awalB}] = ${larik};`
      : `tetap { harga: ${x} = ${awalA}, jumlah: ${y} = ${awalB} } = ${objek};`;
  }

  private perubahan(sisa: number): string {
    const angka = this.pakai("angka", true);
    const larik = this.pakai("larik");
    const objek = this.pakai("objek");
    const pilihan = [
      () => `[${this.angka(sisa)}].untuk_setiap(${this.panah(sisa, 1)});`,
      () => `(${this.panah(sisa, 1)})(${this.angka(sisa)});`,
      () => `${this.templat(sisa)}.bagi("");`,
    ];
    if (angka) {
      pilihan.push(
        () => `${angka} ${this.satu(["=", "+=", "-="])} ${this.angka(sisa)};`,
        () => `${angka}${this.satu(["++", "--"])};`,
        () => `({ harga: ${angka} = 1 } = ${this.objek(sisa)});`,
        () => `[${angka}] = ${this.larik(sisa)};`,
      );
    }
    if (larik) {
      pilihan.push(
        () => `${larik}.tambah(${this.angka(sisa)});`,
        () => `${larik}[${this.bulat(3)}] = ${this.angka(sisa)};`,
      );
    }
    if (objek) {
      pilihan.push(
        () => `${objek}.jumlah++;`,
        () => `${objek}?.anak?.isi.tambah(${this.angka(sisa)});`,
        () => `${objek}.anak ${this.satu(["bila_kosong", "atau", "dan"])}= kosong;`,
        () => `hapus ${objek}.jumlah;`,
      );
    }
    return this.satu(pilihan)();
  }

  private lompatan(sisa: number): string {
    const { fungsi, pembangkit, label } = this.konteks;
    const pilihan: string[] = [];
    if (fungsi) pilihan.push(`kembalikan ${this.angka(sisa)};`);
    if (pembangkit) pilihan.push(`hasilkan ${this.angka(sisa)};`);
    for (const { nama } of label) {
      const kata = this.satu(["berhenti", "lanjut"]);
      pilihan.push(`${kata} ${VARIABEL}${nama};`, `${kata};`);
    }
    if (pilihan.length === 0) return "";
    return `jika (${this.syarat(sisa)}) {\n${this.satu(pilihan)}\n}`;
  }

  private perulangan(sisa: number): string {
    const label = { nama: `l${++this.nomor}`, loop: true };
    const awal = `${VARIABEL}${label.nama}: `;
    const nama = this.namaVariabel();
    const larik = this.nilaiUntuk(nama, () => this.larik(sisa));
    return this.dengan({ label: [...this.konteks.label, label] }, () =>
      this.lingkup(() => {
        const i = this.catat(nama, "angka");
        const syarat = `${i} < ${1 + this.bulat(4)}`;
        const isi = this.badan(sisa);
        const naik = this.badan(sisa, `${i}++;`);
        return this.satu([
          `${awal}untuk (ubah ${i} = 0; ${syarat}; ${i}${this.satu(["++", " += 2"])}) ${isi}`,
          `${awal}untuk (tetap ${i} dari ${larik}.potong(0, 4)) ${isi}`,
          `jika (benar) {\nubah ${i} = 0;\n${awal}selama (${syarat}) ${naik}\n}`,
          `jika (benar) {\nubah ${i} = 0;\n${awal}lakukan ${naik} selama (${syarat});\n}`,
        ]);
      }),
    );
  }

  private pilih(sisa: number): string {
    const isi = () => `jika (benar) ${this.badan(sisa)}${this.mungkin(0.6) ? "\nberhenti;" : ""}`;
    const kasus = `kasus 0:\n${isi()}\nkasus ${this.angka(1)}:\n${isi()}`;
    return `pilih (${this.angka(sisa)}) {\n${kasus}\nbawaan:\n${isi()}\n}`;
  }

  private coba(sisa: number): string {
    const lempar = this.rawan.has("Error") ? "" : `lempar baru Galat(${this.teks(sisa)});`;
    const badan = this.badan(sisa, "", this.mungkin(0.5) ? lempar : "");
    const tangkap = this.lingkup(() => {
      const galat = this.catat(this.namaVariabel(), "lain");
      return `(${galat}) ${this.badan(sisa, `konsol.catat(${galat}?.pesan);`)}`;
    });
    return `coba ${badan} tangkap ${tangkap} akhirnya ${this.badan(sisa)}`;
  }

  // Functions and classes

  /** Parameters are numbers, and every one has a default. */
  private isiFungsi(
    sisa: number,
    sifat: { pembangkit?: boolean; asinkron?: boolean } = {},
  ): string {
    const luar = { fungsi: false, pembangkit: false, asinkron: false, label: [] };
    const parameter = () => {
      const nama = this.namaVariabel();
      const awal = this.nilaiUntuk(nama, () => this.angka(sisa));
      if (this.mungkin(0.8)) return `${this.catat(nama, "angka", false)} = ${awal}`;
      const objek = this.objek(sisa);
      return `{ harga: ${this.catat(nama, "angka", false)} = ${awal} } = ${objek}`;
    };
    return this.lingkup(() => {
      const daftar = this.dengan(luar, () => this.beberapa(2, parameter));
      const badan = () => this.badan(sisa, "", `kembalikan ${this.angka(sisa)};`);
      const dalam = { ...luar, ...sifat, fungsi: true };
      return `(${daftar}) ${this.nilaiUntuk(null, () => this.dengan(dalam, badan))}`;
    });
  }

  private fungsi(sisa: number): string {
    const f = `${VARIABEL}f${++this.nomor}`;
    return this.satu([
      () => {
        const isi = this.isiFungsi(sisa - 1, { pembangkit: true });
        return `pembangkit fungsi ${f}${isi}\nkonsol.catat([...${f}()].potong(0, 9));`;
      },
      () => {
        const isi = this.isiFungsi(sisa - 1, { asinkron: true });
        return `asinkron fungsi ${f}${isi}\n${f}().then(${f}x => konsol.catat(${f}x));`;
      },
      () => {
        const nama = this.namaVariabel();
        const isi = this.isiFungsi(sisa - 1);
        return `fungsi ${this.catat(nama, "fungsi")}${isi}`;
      },
    ])();
  }

  private kelas(sisa: number): string {
    const k = `${VARIABEL}K${++this.nomor}`;
    const [a, b, c] = this.dengan({ fungsi: false, pembangkit: false, asinkron: false }, () =>
      [0, 1, 2].map(() => this.angka(sisa)),
    );
    return `kelas ${k} {
#r = ${a};
harga = ${b};
statis jumlah = ${c};
hitung${this.isiFungsi(sisa - 1)}
ambil dua() {
kembalikan ini.#r + ini?.harga;
}
}
kelas ${k}a turunan ${k} {
hitung() {
kembalikan induk.hitung() + ini.harga;
}
}
konsol.catat(baru ${k}().hitung(), baru ${k}a()?.hitung(), baru ${k}a().dua, ${k}.jumlah);`;
  }

  private panah(sisa: number, jumlah: number): string {
    const dalam = { fungsi: true, pembangkit: false, asinkron: false, label: [] };
    return this.lingkup(() => {
      const nama = Array.from({ length: jumlah }, () =>
        this.catat(`n${++this.nomor}`, "angka", false),
      );
      const awal = jumlah === 1 && this.mungkin(0.5) ? nama[0] : `(${nama.join(", ")})`;
      const nilai = () => this.angka(sisa - 1);
      const badan = () =>
        this.mungkin(0.7) ? nilai() : this.badan(Math.min(sisa, 1), "", `kembalikan ${nilai()};`);
      return `${awal} => ${this.nilaiUntuk(null, () => this.dengan(dalam, badan))}`;
    });
  }

  // Values

  private nilai(sisa: number): string {
    return this.satu([
      () => this.angka(sisa),
      () => this.teks(sisa),
      () => this.larik(sisa),
      () => `(${this.syarat(sisa)})`,
      () => `${this.objek(sisa)}?.anak?.harga`,
    ])();
  }

  private syarat(sisa: number): string {
    if (sisa <= 0) return this.satu(["benar", "salah"]);
    const lebih = sisa - 1;
    return this.satu([
      () => `${this.angka(lebih)} < ${this.angka(lebih)}`,
      () => `${this.angka(lebih)} sama_dengan ${this.angka(lebih)}`,
      () => `!(${this.syarat(lebih)})`,
      () => `(${this.syarat(lebih)}) ${this.satu(["dan", "atau"])} (${this.syarat(lebih)})`,
      () => `${this.larik(lebih)}.termasuk(${this.angka(0)})`,
      () => `${this.teks(lebih)}?.mulai_dengan("a")`,
    ])();
  }

  private angka(sisa: number): string {
    const polos = () => this.pakai("angka") ?? String(this.bulat(9));
    if (sisa <= 0) return this.mungkin(0.3) ? String(this.bulat(2000) / 8) : polos();
    const lebih = sisa - 1;
    const bila = (kode: string) => `(${kode} bila_kosong ${this.angka(lebih)})`;
    const { asinkron, pembangkit } = this.konteks;
    return this.satu([
      polos,
      () => `(${this.angka(lebih)} ${this.satu(["+", "-", "*"])} ${this.angka(lebih)})`,
      () => `(- -(${this.angka(lebih)}) - -(${this.angka(lebih)}))`,
      () => `((${this.angka(lebih)}) ** 2 % 100)`,
      () => `(${this.syarat(lebih)} ? ${this.angka(lebih)} : ${this.angka(lebih)})`,
      () => `${this.teks(lebih)}.panjang`,
      () => `${this.larik(lebih)}?.panjang`,
      () => bila(`${this.objek(lebih)}?.anak?.isi?.panjang`),
      () => bila(`${this.objek(lebih)}.anak?.isi.gabung("").panjang`),
      () => bila(`${this.objek(lebih)}.hitung?.(${this.angka(lebih)})`),
      () => `(${this.objek(lebih)}?.hitung)(...${this.larik(lebih)})`,
      () => bila(`${this.larik(lebih)}[${this.angka(0)}]`),
      () => bila(`${this.larik(lebih)}?.[${this.bulat(3)}]`),
      () => bila(`${this.larik(lebih)}.temukan(${this.panah(lebih, 1)})`),
      () => `${this.larik(lebih)}.kurangi(${this.panah(lebih, 2)}, ${this.angka(lebih)})`,
      () => this.bawaan("angka", "urai_bulat", `${this.angka(lebih)} % 1000`, "7"),
      () => this.bawaan("matematika", "maks", `${bila(this.angka(lebih))} bila_kosong 1, 5`, "8"),
      () => `${this.bawaan("objek", "kunci", this.objek(lebih), "[]")}.panjang`,
      () => this.panggilan(lebih),
      () => this.panggilan(lebih),
      () => `(${this.panah(lebih, 1)})(${this.angka(lebih)})`,
      () => (asinkron ? `(tunggu ${this.angka(lebih)})` : polos()),
      () => (pembangkit ? bila(`(hasilkan ${this.angka(lebih)})`) : polos()),
    ])();
  }

  private panggilan(sisa: number): string {
    const fungsi = this.pakai("fungsi");
    if (!fungsi) return this.angka(0);
    return `${fungsi}${this.mungkin(0.3) ? "?." : ""}(${this.beberapa(2, () => this.angka(sisa))})`;
  }

  private teks(sisa: number): string {
    const polos = () => this.pakai("teks") ?? this.satu(['"abc"', '"a,b"', '""', '"Sari 1"']);
    if (sisa <= 0) return polos();
    const lebih = sisa - 1;
    return this.satu([
      polos,
      () => `(${this.teks(lebih)} + ${this.angka(lebih)})`,
      () => `${this.teks(lebih)}.huruf_besar()`,
      () => `${this.teks(lebih)}?.potong(${this.bulat(2)})`,
      () => `${this.larik(lebih)}.gabung(${this.teks(0)})`,
      () => `${this.teks(lebih)}.ganti("a", ${this.teks(lebih)})`,
      () => `(jenis_dari ${this.nilai(lebih)})`,
      () => this.bawaan("json", "ke_teks", this.larik(lebih), '"json"'),
      () => this.templat(lebih),
    ])();
  }

  private templat(sisa: number): string {
    return `\`a \${${this.angka(sisa)}} b\${${this.larik(sisa)}}\``;
  }

  private larik(sisa: number): string {
    const lebih = sisa - 1;
    const polos = () => this.pakai("larik") ?? `[${this.beberapa(3, () => this.angka(lebih))}]`;
    if (sisa <= 0) return polos();
    return this.satu([
      polos,
      () => `[...${this.larik(lebih)}, ${this.angka(lebih)}]`,
      () => `${this.larik(lebih)}.petakan(${this.panah(lebih, 1)})`,
      () => `${this.larik(lebih)}?.saring(${this.panah(lebih, 1)})`,
      () => `${this.larik(lebih)}.potong(0, 3).balik()`,
      () => `${this.objek(lebih)}.isi`,
    ])();
  }

  private objek(sisa: number): string {
    const variabel = this.pakai("objek");
    if (variabel && this.mungkin(0.6)) return variabel;
    const lebih = sisa - 1;
    const anak = sisa > 0 && this.mungkin(0.5) ? this.objek(lebih) : "kosong";
    const hitung = this.mungkin(0.3)
      ? this.isiFungsi(Math.min(lebih, 1))
      : "() {\nkembalikan ini?.harga + ini.isi?.panjang;\n}";
    return `({ harga: ${this.angka(lebih)}, jumlah: ${this.angka(0)}, isi: ${this.larik(lebih)}, anak: ${anak}, hitung${hitung} })`;
  }
}

/** Word by word: built-in objects with their member, everything else by itself. */
function keJs(kode: string): string {
  return kode
    .replace(/pembangkit fungsi/g, "function*")
    .replace(/konsol\.catat/g, "console.log")
    .replace(/(?<!\uE002)\bangka\.urai_bulat/g, "Math.trunc")
    .replace(
      /"[^"]*"|(?<!\uE002)\b([a-z]+)\.(\w+)|\uE002(\w+)|\w+/g,
      (asli, objek, anggota, nama) => {
        if (asli.startsWith('"')) return asli;
        if (nama !== undefined) return `${nama}$`;
        const js = OBJEK_BAWAAN.get(objek)?.get(anggota);
        return js ?? asli.replace(/\w+/g, (kata) => KATA.get(kata) ?? terjemahkanNamaAnggota(kata));
      },
    );
}
