/**
 * Follows the texts that visitors can choose, such as `permintaan.query.nama`, through a page in the order in which it
 * runs, to where they become HTML. What the page looks up on the way it knows: behind
 * `jika (!menu.termasuk(nama)) { kembalikan … }` the name is one of its own. Whatever isn't understood here counts as such
 * a check, too, so that some unsafe pages go unnoticed, but no sound one is accused.
 */
import type { TabelSimbol } from "../../inti/simbol.ts";
import type {
  Biner,
  DeklarasiFungsi,
  Ekspresi,
  FungsiEkspresi,
  Panggilan,
  Posisi,
  Simpul,
} from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import { tulisanPendek } from "./tulisan.ts";

/** A visitor's text as it is written where it is used. */
interface TeksAsing {
  asal: Ekspresi;
  /** What puts it together with the page's own texts. */
  rangkaian: Ekspresi | null;
}

/** Where texts come from: "permintaan.query.nama". */
type Sumber = ReadonlySet<string>;

/** What is known of a value. */
interface Nilai {
  /** The visitors' texts in it, by where they come from. */
  teks: Map<string, TeksAsing>;
  /** The texts that the page knows once the value proves true: `menu.termasuk(nama)`. */
  benar: Sumber;
  /** Those that it knows once the value proves false. */
  salah: Sumber;
  fungsi?: DeklarasiFungsi | FungsiEkspresi;
}

/** Statements, and the texts that the page knows where they begin. */
type Cabang = readonly [Sumber, readonly Simpul[]];

const TANPA: Sumber = new Set();
const POLOS: Nilai = { teks: new Map(), benar: TANPA, salah: TANPA };

/** What a visitor can put into an address, or a page of his into a form, for somebody else. */
const ISI_PERMINTAAN = new Set("query queryDaftar params form formDaftar json teks".split(" "));
/** These are texts. All others can be an object or a list, which is answered as JSON. */
const PASTI_TEKS = /^permintaan\.(?:teks$|(?:query|params|form)\.)/;
const UKURAN = new Set(["panjang", "length"]);
/** Methods whose result holds the text that they belong to. */
const PENERUS =
  /^(?:huruf_besar|huruf_kecil|pangkas|potong|gabung|trim|toUpperCase|toLowerCase|slice|join)$/;
/** They look for a text among those that the page knows. */
const PENCARI = new Set("termasuk includes punya has temukan find saring filter".split(" "));
/** `ada sama_dengan kosong` and the like: what it says is the opposite of `ada`. */
const KOSONG = new Set(["NilaiKosong", '""', "0"]);
/** Functions can call each other in very many ways, and themselves. Whatever comes later goes unnoticed. */
const PANGGILAN_TERBANYAK = 200;

export class PenelusurHalaman {
  private readonly tabel: TabelSimbol;
  private readonly sebagaiHtml = new Map<Ekspresi, Ekspresi[]>();
  /** What names hold, by the place of their declaration. */
  private readonly nama = new Map<string, Nilai>();
  /** The texts that the page knows where it has come to. */
  private dikenal = TANPA;
  /** Nothing runs on here, behind `kembalikan`. */
  private selesai = false;
  /** What the innermost function, or the page, has given back. */
  private kembali: { nilai: Nilai; dikenal: Sumber }[] = [];
  private sisaPanggilan = PANGGILAN_TERBANYAK;

  constructor(tabel: TabelSimbol) {
    this.tabel = tabel;
    // They can be called above their declaration.
    for (const fungsi of simpulBerjenis(tabel.ast, "DeklarasiFungsi")) {
      this.beri(fungsi, fungsi.nama, { ...POLOS, fungsi });
    }
  }

  /** What the page sends as HTML, each with the visitors' texts in it. */
  dikirim(): ReadonlyMap<Ekspresi, readonly Ekspresi[]> {
    this.jalankan(this.tabel.ast.badan);
    for (const { nilai } of this.kembali) this.kirim(nilai);
    return this.sebagaiHtml;
  }

  private kirim({ teks }: Nilai): Nilai {
    for (const [sumber, { asal, rangkaian }] of teks) {
      const di = rangkaian ?? (PASTI_TEKS.test(sumber) ? asal : null);
      if (di) this.sebagaiHtml.set(di, [...(this.sebagaiHtml.get(di) ?? []), asal]);
    }
    return POLOS;
  }

  /** Runs statements up to where they leave the function, or the page. Gives what the last one does. */
  private jalankan(isi: readonly Simpul[]): Nilai {
    let hasil = POLOS;
    for (const satu of isi) if (!this.selesai) hasil = this.nilai(satu);
    return hasil;
  }

  /** Takes each way from here, knowing its texts. Behind them counts what any has found out: the page may remember it. */
  private bercabang(...cabang: readonly Cabang[]): Nilai {
    const dicari = satukan(...cabang.map(([sumber]) => sumber));
    // What was put together before is checked with it.
    for (const { teks } of this.nama.values()) {
      for (const [sumber, { rangkaian }] of teks) {
        if (rangkaian && apakahDikenal(sumber, dicari)) teks.delete(sumber);
      }
    }
    const awal = this.dikenal;
    const hasil: Nilai[] = [];
    const akhir: Sumber[] = [];
    for (const [sumber, isi] of cabang) {
      this.dikenal = satukan(awal, sumber);
      hasil.push(this.jalankan(isi));
      if (!this.selesai) akhir.push(this.dikenal);
      this.selesai = false;
    }
    this.selesai = akhir.length === 0;
    this.dikenal = satukan(...akhir);
    return salahSatu(...hasil);
  }

  /** What an expression gives, or a statement does. */
  private nilai(simpul: Simpul): Nilai {
    switch (simpul.tipe) {
      case "Identifier": {
        const info = this.tabel.deklarasiDari(simpul);
        if (info) return this.tertulis(this.nama.get(kunci(info, info.nama)) ?? POLOS, simpul);
        if (simpul.nama !== "permintaan") return POLOS;
        return { ...POLOS, teks: new Map([[simpul.nama, { asal: simpul, rangkaian: null }]]) };
      }
      case "AksesAnggota":
        return this.tertulis(this.nilai(simpul.objek), simpul, simpul.properti);
      case "AksesIndeks": {
        const objek = this.nilai(simpul.objek);
        if (objek.teks.size > 0) return this.tertulis(objek, simpul, "[]");
        return dicari(objek, this.nilai(simpul.indeks));
      }
      case "Panggilan":
        return this.panggilan(simpul);
      case "Deklarasi":
        return this.beri(simpul, simpul.nama, this.nilai(simpul.nilai));
      case "DeklarasiPola": {
        const nilai = this.nilai(simpul.nilai);
        telusuri(simpul.pola, (satu) => {
          if (satu.tipe !== "PolaNama") return;
          this.beri(simpul, satu.nama, this.tertulis(nilai, simpul.nilai, satu.nama));
        });
        return POLOS;
      }
      case "Assignment":
        return "target" in simpul ? this.ganti(simpul.target, this.nilai(simpul.nilai)) : POLOS;
      case "AssignmentGabungan": {
        const jumlah = this.rangkai(simpul.nilai, [simpul.target, simpul.nilai]);
        return this.ganti(simpul.target, simpul.operator === "+=" ? jumlah : diuji(jumlah));
      }
      case "Pembaruan":
        return this.ganti(simpul.target, diuji(this.nilai(simpul.target)));
      case "Biner":
        return this.biner(simpul);
      case "TemplateLiteral":
        return this.rangkai(simpul, simpul.bagian);
      case "Kondisional": {
        const { benar, salah } = this.nilai(simpul.kondisi);
        return this.bercabang([benar, [simpul.jikaBenar]], [salah, [simpul.jikaSalah]]);
      }
      case "Jika": {
        const { benar, salah } = this.nilai(simpul.kondisi);
        const lain = simpul.cabangLain ? [simpul.cabangLain] : [];
        return this.bercabang([benar, simpul.badanJika], [salah, lain]);
      }
      case "Pilih": {
        const dikenal = { kasus: semua(this.nilai(simpul.diskriminan)), bawaan: TANPA };
        // `pilih (benar) { kasus n > 10: … }`
        this.kenali(...simpul.klausa.map((k) => ("nilai" in k ? this.nilai(k.nilai) : POLOS)));
        const cabang = simpul.klausa.map((k) => [dikenal[k.jenis], k.badan] as const);
        return this.bercabang(...cabang, [TANPA, []]);
      }
      case "Coba":
      case "Untuk":
      case "UntukDari":
      case "UntukDalam":
      case "Selama":
      case "LakukanSelama":
        return this.bercabang([TANPA, simpul.badan], [TANPA, []]);
      case "Blok":
        return this.jalankan(simpul.badan);
      case "Kembalikan":
      case "Lempar": {
        const nilai = simpul.nilai ? this.nilai(simpul.nilai) : POLOS;
        if (simpul.tipe === "Kembalikan") this.kembali.push({ nilai, dikenal: this.dikenal });
        this.selesai = true;
        return POLOS;
      }
      case "Unary": {
        const nilai = this.nilai(simpul.operand);
        if (simpul.operator === "await") return nilai;
        return simpul.operator === "!" ? balik(nilai) : diuji(nilai);
      }
      case "RantaiOpsional":
      case "TemplateEkspresi":
        return this.nilai(simpul.ekspresi);
      case "FungsiEkspresi":
      case "DeklarasiFungsi":
        return { ...POLOS, fungsi: simpul };
      default: {
        const isi: Nilai[] = [];
        kunjungiAnak(simpul, (anak) => void isi.push(this.nilai(anak)));
        return diuji(...isi);
      }
    }
  }

  private beri(di: Posisi, nama: string, nilai: Nilai): Nilai {
    this.nama.set(kunci(di, nama), nilai);
    return POLOS;
  }

  private ganti(target: Ekspresi, nilai: Nilai): Nilai {
    const info = this.tabel.deklarasiDari(target);
    // `isian.nama = aman(isian.nama);`
    if (!info) return this.kenali(this.nilai(target));
    const lama = this.nama.get(kunci(info, info.nama)) ?? POLOS;
    // `n = angka.urai_bulat(n);` replaces the text, `jika (!n) { n = "Tamu"; }` leaves it where there is one.
    const diolah = semua(nilai);
    const teks = new Map([...lama.teks].filter(([sumber]) => !diolah.has(sumber)));
    return this.beri(info, info.nama, salahSatu({ ...lama, teks }, nilai));
  }

  /** For what may check texts and stop the page. */
  private kenali(...nilai: readonly Nilai[]): Nilai {
    const hasil = diuji(...nilai);
    this.dikenal = satukan(this.dikenal, hasil.benar);
    return hasil;
  }

  /** A value as it is written here, or a member of it, without the texts that the page knows by now. */
  private tertulis(nilai: Nilai, di: Ekspresi, anggota = ""): Nilai {
    const teks = new Map<string, TeksAsing>();
    for (const [sumber, satu] of nilai.teks) {
      const { rangkaian } = satu;
      if (anggota && (rangkaian || !apakahIsi(sumber, anggota))) continue;
      const dari = anggota ? `${sumber}.${anggota}` : sumber;
      if (rangkaian) teks.set(dari, satu);
      else if (!apakahDikenal(dari, this.dikenal)) teks.set(dari, { asal: di, rangkaian });
    }
    return { ...nilai, teks };
  }

  private biner(simpul: Biner): Nilai {
    const { operator } = simpul;
    if (operator === "+") return this.rangkai(simpul, [simpul.kiri, simpul.kanan]);
    if (operator === "!==") return balik(this.biner({ ...simpul, operator: "===" }));
    const [kiri, kanan] = [this.nilai(simpul.kiri), this.nilai(simpul.kanan)];
    const hasil = salahSatu(kiri, kanan);
    if (operator === "&&") return { ...hasil, teks: kanan.teks };
    if (operator === "||" || operator === "??") return hasil;
    if (operator !== "===" && operator !== "in") return diuji(hasil);
    if (KOSONG.has(tulisanPendek(simpul.kanan) ?? simpul.kanan.tipe)) return balik(kiri);
    return hasil.teks.size > 0 ? dicari(hasil) : diuji(hasil);
  }

  /** Puts texts together, `a + b + c` as one. What consists of visitors' texts alone is no HTML of the page yet. */
  private rangkai(di: Ekspresi, bagian: readonly Simpul[]): Nilai {
    const isi = bagian.map((satu) => this.nilai(satu));
    const hasil = salahSatu(...isi);
    const sendiri = [...hasil.teks.values()].some(({ rangkaian }) => rangkaian);
    if (!sendiri && isi.every(({ teks }) => teks.size > 0)) return hasil;
    for (const [sumber, { asal, rangkaian }] of hasil.teks) {
      const utuh = rangkaian && !bagian.includes(rangkaian);
      hasil.teks.set(sumber, { asal, rangkaian: utuh ? rangkaian : di });
    }
    return hasil;
  }

  private panggilan(simpul: Panggilan): Nilai {
    const { pemanggil, argumen } = simpul;
    const isi = argumen.map((satu) => this.nilai(satu));
    if (pemanggil.tipe !== "AksesAnggota") {
      const { fungsi } = this.nilai(pemanggil);
      // `wajib_ada(nama);` of a library may throw.
      if (!fungsi) return this.kenali(...isi);
      const hasil = this.panggil(fungsi, isi);
      // Its own names say nothing here.
      return fungsi.asinkron ? hasil : this.tertulis(hasil, simpul);
    }
    const { objek, properti } = pemanggil;
    const milik = this.nilai(objek);
    const diberi = isi.map((satu) => (satu.fungsi ? this.panggil(satu.fungsi, [milik]) : satu));
    if (milik.teks.has("permintaan")) return this.tertulis(this.nilai(pemanggil), simpul);
    const [pertama = POLOS] = diberi;
    if (tulisanPendek(pemanggil) === "respons.html") return this.kirim(pertama);
    if (properti === "petakan" || properti === "map") return pertama;
    if (PENERUS.test(properti)) {
      // `nama.potong(0, 1)`
      if (argumen[1]?.tipe === "Angka" && argumen[1].nilai.length === 1) return POLOS;
      return objek.tipe === "Array" ? this.rangkai(simpul, objek.elemen) : milik;
    }
    const mencari = PENCARI.has(properti) && milik.teks.size === 0;
    return mencari ? dicari(milik, ...diberi) : diuji(milik, ...diberi);
  }

  private panggil(fungsi: NonNullable<Nilai["fungsi"]>, diberi: readonly Nilai[]): Nilai {
    if (this.sisaPanggilan-- <= 0) {
      return this.kenali({ ...POLOS, benar: new Set(["permintaan"]) });
    }
    const luar = this.kembali;
    this.kembali = [];
    fungsi.parameter.forEach((nama, i) => void this.beri(fungsi, nama, diberi[i] ?? POLOS));
    this.jalankan(fungsi.badan);
    this.selesai = false;
    this.dikenal = satukan(this.dikenal, ...this.kembali.map(({ dikenal }) => dikenal));
    const hasil = salahSatu(...this.kembali.map(({ nilai }) => nilai));
    this.kembali = luar;
    return hasil;
  }
}

/** Nobody can tell what the result says about these texts: so they count as known, whatever it is. */
function diuji(...nilai: readonly Nilai[]): Nilai {
  const sumber = semua(...nilai);
  return { ...POLOS, benar: sumber, salah: sumber };
}

/** `menu[nama]`, `menu.termasuk(nama)`: what is found is known. */
function dicari(di: Nilai, ...dengan: readonly Nilai[]): Nilai {
  return { ...POLOS, benar: semua(di, ...dengan), salah: di.salah };
}

function balik({ benar, salah }: Nilai): Nilai {
  return { ...POLOS, benar: salah, salah: benar };
}

/** One of these values, or all of them together. */
function salahSatu(...nilai: readonly Nilai[]): Nilai {
  return {
    teks: new Map(nilai.flatMap(({ teks }) => [...teks])),
    benar: satukan(...nilai.map(({ benar }) => benar)),
    salah: satukan(...nilai.map(({ salah }) => salah)),
  };
}

/** The texts that values hold, or tell something of. */
function semua(...nilai: readonly Nilai[]): Sumber {
  const { teks, benar, salah } = salahSatu(...nilai);
  return satukan(new Set(teks.keys()), benar, salah);
}

function satukan(...sumber: readonly Sumber[]): Sumber {
  return new Set(sumber.flatMap((satu) => [...satu]));
}

/** A text itself has only its length and single letters. */
function apakahIsi(sumber: string, anggota: string): boolean {
  if (sumber === "permintaan") return ISI_PERMINTAAN.has(anggota);
  return !UKURAN.has(anggota) && !PASTI_TEKS.test(sumber);
}

/** Whoever knows "permintaan.form" knows "permintaan.form.nama". */
function apakahDikenal(sumber: string, dikenal: Sumber): boolean {
  const titik = sumber.lastIndexOf(".");
  return dikenal.has(sumber) || (titik > 0 && apakahDikenal(sumber.slice(0, titik), dikenal));
}

function kunci({ baris, kolom }: Posisi, nama: string): string {
  return `${baris}:${kolom}:${nama}`;
}
