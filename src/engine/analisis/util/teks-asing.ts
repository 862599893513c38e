/**
 * Follows the texts that visitors can choose, such as `permintaan.query.nama`, through a page in the order in which it
 * runs, to where they become HTML. What is known of each value on its way, in the words of `Nilai`:
 *
 *     tetap nama = permintaan.query.nama;   // teks: it holds the name
 *     tetap isi = "<b>" + nama;             // teks: the name, put together with the page's own texts
 *     tetap ada = menu.termasuk(nama);      // benar: where this is true, the page has checked the name
 *     jika (!ada) { kembalikan isi; }       // salah: where this is false. In here it isn't checked, which is found …
 *     kembalikan isi;                       // … and it is down here
 *
 * Whatever isn't understood here counts as a check, too: some unsafe pages go unnoticed, but no sound one is accused.
 */
import type { TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Panggilan, Posisi, Simpul, TemplateTeks } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import { tulisanPendek } from "./tulisan.ts";

/** A visitor's text as it is written where it is used. */
interface TeksAsing {
  asal: Ekspresi;
  /** What puts it together with the page's own texts, and after how many checks: only later ones hold for it. */
  rangkaian: Ekspresi | null;
  sejak: number;
}

type Fungsi = Extract<Simpul, { parameter: unknown }>;

/** What is known of a value. Never changed, so that names, branches and calls can share it. */
interface Nilai {
  /** The visitors' texts in it, by where they come from: "permintaan.query.nama". */
  teks: ReadonlyMap<string, TeksAsing>;
  /** The texts that are checked once the value proves true: `menu.termasuk(nama)`. */
  benar: ReadonlySet<string>;
  /** Those that are checked once it proves false. */
  salah: ReadonlySet<string>;
  fungsi?: Fungsi;
}

/** What a branch changes, until the branches meet again. Its records inherit from those outside. */
class Cabang {
  /** What names hold, by the place of their declaration. */
  readonly nama: Record<string, Nilai | undefined>;
  /** The texts that are checked, each with the number of its last check. */
  readonly diperiksa: Record<string, number | undefined>;
  /** Nothing runs on here, behind `kembalikan`. */
  selesai = false;

  constructor(luar: Cabang | null) {
    this.nama = Object.create(luar?.nama ?? null);
    this.diperiksa = Object.create(luar?.diperiksa ?? null);
  }
}

const POLOS: Nilai = { teks: new Map(), benar: new Set(), salah: new Set() };

/** What a visitor can put into an address, or a page of his into a form, for somebody else. */
const ISIAN =
  /^permintaan\.(?:teks|(?:query|params|form)(?:\.[^.]+)?|(?:queryDaftar|formDaftar|json)(?:\.(?!panjang$|length$)[^.]+)*)$/;
/** These are texts. All others can be an object or a list, which is answered as JSON. */
const PASTI_TEKS = /^permintaan\.(?:teks$|(?:query|params|form)\.)/;
/** Methods whose result holds the text that they belong to. `nama.potong(0, 1)` and `nama.potong(i, i + 1)` are letters. */
const PENERUS =
  /^(?:(?:huruf_besar|huruf_kecil|pangkas|gabung|trim|toUpperCase|toLowerCase|join)\(|(?:potong|slice)\(\d+(?:,\d\d+)?\))/;
/** They look for a text among the page's own. */
const PENCARI = new Set("termasuk includes punya has temukan find saring filter".split(" "));
/** `ada sama_dengan kosong` and the like: what it says is the opposite of `ada`. */
const KOSONG = new Set(["NilaiKosong", '""', "0"]);

export class PenelusurHalaman {
  /** What the page sends as HTML, each with the visitors' texts in it. */
  readonly dikirim = new Map<Ekspresi, Ekspresi[]>();
  private readonly tabel: TabelSimbol;
  private cabang = new Cabang(null);
  private banyakPemeriksaan = 0;
  private readonly berjalan = new Set<Fungsi>();
  /** What the running function has given back. It tells something of each text that was checked for it. */
  private kembali = POLOS;
  private readonly hasilPanggilan = new Map<string, Nilai>();

  constructor(tabel: TabelSimbol) {
    this.tabel = tabel;
    // They can be called above their declaration.
    for (const fungsi of simpulBerjenis(tabel.ast, "DeklarasiFungsi")) {
      this.beri(fungsi, fungsi.nama, { ...POLOS, fungsi });
    }
    this.jalankan(tabel.ast.badan);
  }

  private kirim({ teks }: Nilai): Nilai {
    for (const [sumber, { asal, rangkaian }] of teks) {
      const di = rangkaian ?? (PASTI_TEKS.test(sumber) ? asal : null);
      if (di) this.dikirim.set(di, [...(this.dikirim.get(di) ?? []), asal]);
    }
    return POLOS;
  }

  /** Runs statements up to where they leave the function, or the page. */
  private jalankan(isi: readonly Simpul[]): Nilai {
    return gabungan(...isi.map((satu) => (this.cabang.selesai ? POLOS : this.nilai(satu))));
  }

  /** Takes both ways from here. Behind them counts what was checked on either: the page may remember it. */
  private bercabang(syarat: Nilai, ya: readonly Simpul[], tidak?: readonly Simpul[]): Nilai {
    const luar = this.cabang;
    const nomor = ++this.banyakPemeriksaan;
    const akhir: Cabang[] = [];
    const jalankan = (sumber: ReadonlySet<string>, isi: readonly Simpul[]) => {
      this.cabang = new Cabang(luar);
      this.periksa(sumber, nomor);
      const hasil = this.jalankan(isi);
      if (!this.cabang.selesai) akhir.push(this.cabang);
      return hasil;
    };
    const hasil = [jalankan(syarat.benar, ya)];
    if (tidak) hasil.push(jalankan(syarat.salah, tidak));
    this.cabang = luar;
    luar.selesai = akhir.length === 0;
    for (const nama of akhir.flatMap((satu) => Object.keys(satu.nama))) {
      luar.nama[nama] = gabungan(...akhir.map((satu) => satu.nama[nama] ?? POLOS));
    }
    Object.assign(luar.diperiksa, ...akhir.map(({ diperiksa }) => diperiksa));
    return gabungan(...hasil);
  }

  /** What an expression gives, or a statement does. */
  private nilai(simpul: Simpul): Nilai {
    switch (simpul.tipe) {
      case "Identifier": {
        const info = this.tabel.deklarasiDari(simpul);
        if (info) return this.tertulis(this.cabang.nama[kunci(info, info.nama)] ?? POLOS, simpul);
        if (simpul.nama !== "permintaan") return POLOS;
        const teks = new Map([[simpul.nama, { asal: simpul, rangkaian: null, sejak: 0 }]]);
        return { ...POLOS, teks };
      }
      case "AksesAnggota":
        return this.tertulis(this.nilai(simpul.objek), simpul, simpul.properti);
      case "AksesIndeks": {
        const objek = this.nilai(simpul.objek);
        if (objek.teks.size > 0) return this.tertulis(objek, simpul, "[]");
        return ditemukan(objek, this.nilai(simpul.indeks));
      }
      case "Panggilan":
        return this.panggilan(simpul);
      case "EkspresiStatement": {
        const { ekspresi } = simpul;
        const nilai = this.nilai(ekspresi);
        // `wajib_ada(nama);` may stop the page. `tunggu simpan(nama);` keeps the text as it is.
        const memeriksa = ekspresi.tipe === "Panggilan" && ekspresi.pemanggil.tipe === "Identifier";
        return memeriksa ? this.periksa(nilai.benar) : POLOS;
      }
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
      case "Pembaruan":
      case "AssignmentGabungan": {
        const lama = this.nilai(simpul.target);
        if (simpul.operator !== "+=") return this.ganti(simpul.target, tentang(lama));
        // A visitor's text stays his: `nama += "!";`
        const jumlah = gabungan(this.rangkai(simpul.nilai, [simpul.target, simpul.nilai]), lama);
        return this.ganti(simpul.target, jumlah);
      }
      case "Biner":
        return this.biner(simpul);
      case "TemplateLiteral":
        return this.rangkai(simpul, rangkaian(simpul));
      case "Kondisional":
        return this.bercabang(this.nilai(simpul.kondisi), [simpul.jikaBenar], [simpul.jikaSalah]);
      case "Jika": {
        const lain = simpul.cabangLain ? [simpul.cabangLain] : [];
        return this.bercabang(this.nilai(simpul.kondisi), simpul.badanJika, lain);
      }
      case "Untuk":
      case "Selama":
      case "LakukanSelama":
        return this.bercabang(this.nilai(simpul.kondisi), simpul.badan, []);
      case "UntukDari":
      case "UntukDalam": {
        const { nama = "", sumber, badan } = simpul;
        this.beri(simpul, nama, this.tertulis(this.nilai(sumber), sumber, "[]"));
        return this.bercabang(POLOS, badan, []);
      }
      case "Pilih": {
        const kasus = tentang(this.nilai(simpul.diskriminan));
        // `pilih (benar) { kasus n > 10: … }`
        const syarat = simpul.klausa.map((k) => ("nilai" in k ? this.nilai(k.nilai) : POLOS));
        this.periksa(tentang(...syarat).benar);
        // `bawaan` stands last, and must not know what the others do.
        for (const { jenis, badan } of [...simpul.klausa].reverse()) {
          this.bercabang(jenis === "kasus" ? kasus : POLOS, badan, []);
        }
        return POLOS;
      }
      case "Coba":
        return this.bercabang(POLOS, simpul.badan, simpul.tangkap?.badan ?? []);
      case "Kembalikan":
      case "Lempar": {
        const nilai =
          simpul.tipe === "Kembalikan" && simpul.nilai ? this.nilai(simpul.nilai) : POLOS;
        this.cabang.selesai = true;
        if (this.berjalan.size === 0) return this.kirim(nilai);
        this.kembali = gabungan(this.kembali, nilai);
        return POLOS;
      }
      case "Unary":
        if (simpul.operator === "await") return this.nilai(simpul.operand);
        if (simpul.operator === "!") return kebalikan(this.nilai(simpul.operand));
        return tentang(this.nilai(simpul.operand));
      case "RantaiOpsional":
        return this.nilai(simpul.ekspresi);
      case "FungsiEkspresi":
      case "DeklarasiFungsi":
        return { ...POLOS, fungsi: simpul };
      default: {
        const isi: Nilai[] = [];
        kunjungiAnak(simpul, (anak) => void isi.push(this.nilai(anak)));
        return tentang(...isi);
      }
    }
  }

  private beri(di: Posisi, nama: string, nilai: Nilai): Nilai {
    this.cabang.nama[kunci(di, nama)] = nilai;
    return POLOS;
  }

  private ganti(target: Ekspresi, nilai: Nilai): Nilai {
    const info = this.tabel.deklarasiDari(target);
    if (info) return this.beri(info, info.nama, nilai);
    // `isian.nama = aman(isian.nama);`, `isian[k] = aman(isian[k]);`
    const diganti = target.tipe === "AksesIndeks" ? target.objek : target;
    return this.periksa(tentang(this.nilai(diganti)).benar);
  }

  private periksa(sumber: ReadonlySet<string>, nomor = ++this.banyakPemeriksaan): Nilai {
    // One of a list, or `isian[kunci]`, stands for them all.
    for (const satu of sumber) this.cabang.diperiksa[satu.replace(/\.\[\]$/, "")] = nomor;
    if (this.berjalan.size > 0) {
      this.kembali = gabungan(this.kembali, { ...POLOS, benar: sumber, salah: sumber });
    }
    return POLOS;
  }

  /** Whoever has checked "permintaan.form" has checked "permintaan.form.nama". */
  private apakahDiperiksa(sumber: string, sejak: number): boolean {
    if ((this.cabang.diperiksa[sumber] ?? 0) > sejak) return true;
    const titik = sumber.lastIndexOf(".");
    return titik > 0 && this.apakahDiperiksa(sumber.slice(0, titik), sejak);
  }

  /** A value as it is written here, or a member of it, without the texts that are checked by now. */
  private tertulis(nilai: Nilai, di: Ekspresi, anggota = ""): Nilai {
    const teks = new Map<string, TeksAsing>();
    for (const [sumber, satu] of nilai.teks) {
      const dari = anggota ? `${sumber}.${anggota}` : sumber;
      if (anggota && (satu.rangkaian || !ISIAN.test(dari))) continue;
      if (this.apakahDiperiksa(dari, satu.sejak)) continue;
      teks.set(dari, satu.rangkaian ? satu : { ...satu, asal: di });
    }
    // To check each letter is to check the text.
    if (anggota === "[]" && teks.size === 0) return tentang(nilai);
    return { ...nilai, teks };
  }

  private biner(simpul: Extract<Simpul, { tipe: "Biner" }>): Nilai {
    const { operator } = simpul;
    if (operator === "+") return this.rangkai(simpul, rangkaian(simpul));
    if (operator === "!==") return kebalikan(this.biner({ ...simpul, operator: "===" }));
    const [kiri, kanan] = [this.nilai(simpul.kiri), this.nilai(simpul.kanan)];
    const hasil = gabungan(kiri, kanan);
    if (operator === "&&") return { ...hasil, teks: kanan.teks };
    if (operator === "||" || operator === "??") return hasil;
    // `umur < 17` is wrong for "<b>", too: only where it holds is the text a number.
    if (/^[<>]=?$/.test(operator) && hasil.teks.size > 0) {
      return { ...POLOS, benar: tentang(hasil).benar };
    }
    if (operator !== "===" && operator !== "in") return tentang(hasil);
    if (KOSONG.has(tulisanPendek(simpul.kanan) ?? simpul.kanan.tipe)) return kebalikan(kiri);
    return hasil.teks.size > 0 ? ditemukan(hasil) : tentang(hasil);
  }

  /** Puts texts together. What consists of visitors' texts alone is no HTML of the page yet. */
  private rangkai(di: Ekspresi, bagian: readonly Simpul[]): Nilai {
    const isi = bagian.map((satu) => this.nilai(satu));
    const teks = new Map(gabungan(...isi).teks);
    for (const [sumber, satu] of teks) {
      if (satu.rangkaian || isi.every((lain) => lain.teks.size > 0)) continue;
      teks.set(sumber, { ...satu, rangkaian: di, sejak: this.banyakPemeriksaan });
    }
    return teks.size > 0 ? { ...POLOS, teks } : POLOS;
  }

  private panggilan(simpul: Panggilan): Nilai {
    const { pemanggil, argumen } = simpul;
    const isi = argumen.map((satu) => this.nilai(satu));
    if (pemanggil.tipe !== "AksesAnggota") {
      const { fungsi } = this.nilai(pemanggil);
      if (!fungsi) return tentang(...isi);
      // Its own names say nothing here. What is still awaited can only be made safe in there.
      const hasil = this.panggil(fungsi, isi);
      return fungsi.asinkron ? hasil : this.tertulis(hasil, simpul);
    }
    // `angka.urai_bulat("12<script>")` is 12: whoever has checked the number has not checked the text.
    if (tulisanPendek(pemanggil)?.startsWith("angka.urai_")) return POLOS;
    const { objek, properti } = pemanggil;
    const milik = this.nilai(objek);
    if (milik.teks.has("permintaan")) return this.tertulis(milik, simpul, properti);
    const diberi = isi.map((satu) => (satu.fungsi ? this.panggil(satu.fungsi, [milik]) : satu));
    const [pertama = POLOS] = diberi;
    if (tulisanPendek(pemanggil) === "respons.html") return this.kirim(pertama);
    if (/^(?:petakan|map|then)$/.test(properti)) return pertama;
    if (PENERUS.test(`${properti}(${argumen.map(tulisanPendek)})`)) {
      return objek.tipe === "Array" ? this.rangkai(simpul, objek.elemen) : milik;
    }
    const mencari = PENCARI.has(properti) && milik.teks.size === 0;
    return mencari ? ditemukan(milik, ...diberi) : tentang(milik, ...diberi);
  }

  /** Runs a function, once for the same texts: functions can call each other in very many ways, and themselves. */
  private panggil(fungsi: Fungsi, diberi: readonly Nilai[]): Nilai {
    const isi = diberi.map(({ teks, benar, salah }) => [[...teks.keys()], [...benar], [...salah]]);
    const sidik = JSON.stringify([kunci(fungsi, ""), isi]);
    const ada = this.hasilPanggilan.get(sidik);
    if (ada || this.berjalan.has(fungsi)) return ada ?? tentang(...diberi);
    const luar = this.kembali;
    this.kembali = POLOS;
    this.berjalan.add(fungsi);
    fungsi.parameter.forEach((nama, i) => void this.beri(fungsi, nama, diberi[i] ?? POLOS));
    this.bercabang(POLOS, fungsi.badan);
    this.cabang.selesai = false;
    this.berjalan.delete(fungsi);
    const hasil = this.kembali;
    this.kembali = luar;
    this.hasilPanggilan.set(sidik, hasil);
    return hasil;
  }
}

/** One of these values, or all of them together. */
function gabungan(...nilai: readonly Nilai[]): Nilai {
  return nilai.reduce((satu, lain) => {
    if (satu === POLOS || lain === POLOS) return satu === POLOS ? lain : satu;
    return {
      teks: lain.teks.size > 0 ? new Map([...satu.teks, ...lain.teks]) : satu.teks,
      benar: new Set([...satu.benar, ...lain.benar]),
      salah: new Set([...satu.salah, ...lain.salah]),
    };
  }, POLOS);
}

/** What tells something of these values: whatever it proves to be, their texts are checked. */
function tentang(...nilai: readonly Nilai[]): Nilai {
  const { teks, benar, salah } = gabungan(...nilai);
  const sumber = new Set([...teks.keys(), ...benar, ...salah]);
  return sumber.size > 0 ? { ...POLOS, benar: sumber, salah: sumber } : POLOS;
}

/** `menu[nama]`, `menu.termasuk(nama)`: what is found is one of the page's own texts. */
function ditemukan(di: Nilai, ...dicari: readonly Nilai[]): Nilai {
  return { ...POLOS, benar: tentang(di, ...dicari).benar, salah: di.salah };
}

function kebalikan({ benar, salah }: Nilai): Nilai {
  return { ...POLOS, benar: salah, salah: benar };
}

/** The pieces of a text. `harga + ongkos` is one: `{{ harga }}{{ ongkos }}` would show both. */
export function rangkaian(nilai: Ekspresi | TemplateTeks): (Ekspresi | TemplateTeks)[] {
  let bagian: (Ekspresi | TemplateTeks)[] = [];
  if (nilai.tipe === "TemplateLiteral") {
    bagian = nilai.bagian.map((satu) => ("ekspresi" in satu ? satu.ekspresi : satu));
  } else if (nilai.tipe === "Biner" && nilai.operator === "+") bagian = [nilai.kiri, nilai.kanan];
  else return [nilai];
  return bagian.flatMap((satu) => {
    const isi = rangkaian(satu);
    return isi.some(({ tipe }) => tipe === "String" || tipe === "TemplateTeks") ? isi : [satu];
  });
}

function kunci({ baris, kolom }: Posisi, nama: string): string {
  return `${baris}:${kolom}:${nama}`;
}
