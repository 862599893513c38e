import { punyaAnggota } from "../../bahasa/anggota-nilai.ts";
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Panggilan } from "../../inti/simpul.ts";
import { sisipSebelum } from "../../inti/sunting.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { fungsiAsinkron, jenisNilai } from "../util/jenis-nilai.ts";
import { tulisanPendek } from "../util/tulisan.ts";

export const id = "belum-ditunggu";
export const bolehDiabaikan = false;

/** They calculate or compare; "===" also tells whether two promises are the same one. */
const HITUNGAN = new Set(["+", "-", "*", "/", "%", "**", "<", ">", "<=", ">="]);
const KESAMAAN = new Set(["===", "!=="]);
const LITERAL: ReadonlySet<string> = new Set(["Angka", "String", "Boolean", "TemplateLiteral"]);
/** All that their functions are given they calculate with, or write as a text. */
const PENGOLAH: ReadonlySet<string> = new Set(["matematika", "angka", "json"]);
const PUSTAKA_BAWAAN = "bawaan:";
const PETAKAN: ReadonlySet<string> = new Set(["petakan", "map"]);
const GABUNG: ReadonlySet<string> = new Set(["gabung", "join"]);

/** The result of an asynchronous function that is used before anybody has waited for it. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { tabel } = konteks;
  const dihitung = nilaiDiolah(konteks);
  const diolah = [...dihitung, ...diserahkan(konteks, dihitung)];
  const janji = [...dibuka(konteks), ...diolah].filter((n) => jenisNilai(n, tabel) === "janji");
  const temuan = [
    ...janji.flatMap((nilai) => belumDitunggu(nilaiAwal(nilai, tabel))),
    ...diolah.flatMap((nilai) => daftarJanji(nilaiAwal(nilai, tabel), tabel)),
  ];
  // A value that nobody waited for is told of once, however often it is used.
  return [...new Map(temuan.map((satu) => [`${satu.baris}:${satu.kolom}`, satu])).values()];
}

/** What is calculated or compared with, or becomes part of a text or a page. */
function nilaiDiolah({ ast }: KonteksAnalisis): Ekspresi[] {
  return nilaiMungkin([
    ...simpulBerjenis(ast, "HtmlEkspresi").map(({ ekspresi }) => ekspresi),
    ...simpulBerjenis(ast, "TemplateEkspresi").map(({ ekspresi }) => ekspresi),
    ...simpulBerjenis(ast, "Biner").flatMap(({ operator, kiri, kanan }) => {
      const sama = KESAMAAN.has(operator) && (LITERAL.has(kiri.tipe) || LITERAL.has(kanan.tipe));
      return sama || HITUNGAN.has(operator) ? [kiri, kanan] : [];
    }),
    ...simpulBerjenis(ast, "AksesAnggota").flatMap((s) =>
      GABUNG.has(s.properti) ? [s.objek] : [],
    ),
  ]);
}

/** What is asked for its parts, or whether it is true: a promise has none, and always is. */
function dibuka({ ast }: KonteksAnalisis): Ekspresi[] {
  const diisi = new Set<Ekspresi>(
    simpulBerjenis(ast, "Assignment").flatMap((s) => ("target" in s ? [s.target] : [])),
  );
  return nilaiMungkin([
    ...simpulBerjenis(ast, "DeklarasiPola").map(({ nilai }) => nilai),
    ...simpulBerjenis(ast, "AksesIndeks").map(({ objek }) => objek),
    ...simpulBerjenis(ast, "UntukDari").flatMap((s) => (s.tunggu ? [] : [s.sumber])),
    ...simpulBerjenis(ast, "AksesAnggota").flatMap((akses) =>
      diisi.has(akses) || punyaAnggota("janji", akses.properti) ? [] : [akses.objek],
    ),
    ...simpulBerjenis(ast, "Jika").map(({ kondisi }) => kondisi),
    ...simpulBerjenis(ast, "Selama").map(({ kondisi }) => kondisi),
    ...simpulBerjenis(ast, "Kondisional").map(({ kondisi }) => kondisi),
    ...simpulBerjenis(ast, "Unary").flatMap((s) => (s.operator === "!" ? [s.operand] : [])),
  ]);
}

/** The values with those that they may stand for: `ada ? ambil() : 0`. */
function nilaiMungkin(semua: Ekspresi[]): Ekspresi[] {
  for (const nilai of semua) {
    if (nilai.tipe === "Kondisional") semua.push(nilai.jikaBenar, nilai.jikaSalah);
    else if (nilai.tipe === "Biner" && ["&&", "||", "??"].includes(nilai.operator)) {
      semua.push(nilai.kiri, nilai.kanan);
    }
  }
  return semua;
}

/** The arguments of functions that need the value itself. */
function diserahkan(konteks: KonteksAnalisis, diolah: readonly Ekspresi[]): Ekspresi[] {
  const { ast, tabel } = konteks;
  const info = (simpul: Ekspresi): InfoDeklarasi | null => {
    const resolusi = simpul.tipe === "Identifier" ? tabel.resolusi.get(simpul) : undefined;
    return resolusi?.asal === "user" ? resolusi.info : null;
  };
  const kunci = ({ baris, kolom }: { baris: number; kolom: number }, nama = "") =>
    `${baris}:${kolom}:${nama}`;
  const parameter = (semua: readonly Ekspresi[]) =>
    semua.flatMap((satu) => {
      const milik = info(satu);
      return milik?.jenis === "parameter" ? [kunci(milik, milik.nama)] : [];
    });
  const perlu = new Set(parameter(diolah));
  // Whoever waits for it himself, or gives it another value, takes a promise as well.
  const ditunggu = simpulBerjenis(ast, "Unary").filter(({ operator }) => operator === "await");
  const diganti = simpulBerjenis(ast, "Assignment").flatMap((s) =>
    "target" in s ? [s.target] : [],
  );
  for (const satu of parameter([...ditunggu.map(({ operand }) => operand), ...diganti])) {
    perlu.delete(satu);
  }
  const fungsi = new Map(simpulBerjenis(ast, "DeklarasiFungsi").map((satu) => [kunci(satu), satu]));
  // `pakai { rupiah } dari "bawaan:angka";`
  const pustaka = new Set(
    simpulBerjenis(ast, "DeklarasiPola").flatMap((satu) => {
      const sumber = satu.nilai.tipe === "Panggilan" ? argumenKe(satu.nilai, 0) : null;
      return sumber?.tipe === "String" && sumber.nilai.startsWith(PUSTAKA_BAWAAN)
        ? [kunci(satu)]
        : [];
    }),
  );

  return simpulBerjenis(ast, "Panggilan").flatMap((panggilan) => {
    const { pemanggil, argumen } = panggilan;
    const semua = argumen.flatMap((satu) => (satu.tipe === "Sebar" ? [] : [satu]));
    if (pemanggil.tipe === "AksesAnggota") {
      const { objek } = pemanggil;
      const bawaan = objek.tipe === "Identifier" && PENGOLAH.has(objek.nama) && !info(objek);
      return bawaan ? semua : [];
    }
    if (pemanggil.tipe !== "Identifier") return [];
    const milik = info(pemanggil);
    if (!milik) return [];
    if (pustaka.has(kunci(milik))) return semua;
    const dipanggil = milik.jenis === "fungsi" ? fungsi.get(kunci(milik)) : undefined;
    return (dipanggil?.parameter ?? []).flatMap((nama, i) => {
      const nilai = dipanggil && perlu.has(kunci(dipanggil, nama)) ? argumenKe(panggilan, i) : null;
      return nilai ? [nilai] : [];
    });
  });
}

/** `permintaan.form().nama`: what will be there later has no parts yet. */
function belumDitunggu(janji: Ekspresi): Temuan[] {
  if (janji.tipe !== "Panggilan") return [];
  const panggilan = tulisanPanggilan(janji);
  return [temuan(janji, panggilan, `tunggu ${panggilan}`, true)];
}

/** `daftar.petakan(ambil)` is a list of such results. */
function daftarJanji(nilai: Ekspresi, tabel: TabelSimbol): Temuan[] {
  if (nilai.tipe !== "Panggilan" || nilai.pemanggil.tipe !== "AksesAnggota") return [];
  const fungsi = PETAKAN.has(nilai.pemanggil.properti) ? argumenKe(nilai, 0) : null;
  if (!fungsi) return [];
  const langsung = fungsi.tipe === "FungsiEkspresi" && fungsi.asinkron && !fungsi.pembangkit;
  if (!langsung && !fungsiAsinkron(fungsi, tabel)) return [];
  const panggilan = tulisanPanggilan(nilai);
  return [temuan(nilai, panggilan, `tunggu Janji.semua(${panggilan})`, false)];
}

function temuan(nilai: Panggilan, panggilan: string, hasil: string, pasti: boolean): Temuan {
  const awal = awalRantai(nilai);
  const { baris, kolom } = awal;
  const { pemanggil } = nilai;
  const nama = pemanggil.tipe === "AksesAnggota" ? pemanggil.properti : tulisanPendek(pemanggil);
  const pesan = `Hasil ${panggilan} belum ditunggu, jadi isinya belum ada. Di dalam fungsi asinkron tulis: ${hasil}`;
  const perbaikan = pasti ? [sisipSebelum(awal, "tunggu ")] : undefined;
  return { jenis: id, nama: nama ?? "", pesan, baris, kolom, saran: null, perbaikan };
}

function tulisanPanggilan({ pemanggil, argumen }: Panggilan): string {
  const anggota = pemanggil.tipe === "AksesAnggota" ? `….${pemanggil.properti}` : "…";
  const [satu] = argumen;
  const isi = argumen.length === 1 && satu.tipe === "Identifier" ? satu.nama : "…";
  return `${tulisanPendek(pemanggil) ?? anggota}(${argumen.length > 0 ? isi : ""})`;
}

/** Calls and member accesses have the place of a later sign. */
function awalRantai(simpul: Ekspresi): Ekspresi {
  if (simpul.tipe === "Panggilan") return awalRantai(simpul.pemanggil);
  return simpul.tipe === "AksesAnggota" ? awalRantai(simpul.objek) : simpul;
}

/** What a name was declared with; any other expression itself. */
function nilaiAwal(simpul: Ekspresi, tabel: TabelSimbol): Ekspresi {
  const resolusi = simpul.tipe === "Identifier" ? tabel.resolusi.get(simpul) : undefined;
  return (resolusi?.asal === "user" && resolusi.info.nodeNilai) || simpul;
}
