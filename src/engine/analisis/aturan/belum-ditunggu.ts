import { punyaAnggota } from "../../bahasa/anggota-nilai.ts";
import type { TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Panggilan, Posisi } from "../../inti/simpul.ts";
import { sisipSebelum } from "../../inti/sunting.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { fungsiAsinkron, jenisNilai, nilaiTetap } from "../util/jenis-nilai.ts";
import { awalTulisan, tulisanPendek } from "../util/tulisan.ts";

export const id = "belum-ditunggu";
export const bolehDiabaikan = false;

/** They calculate or compare; "===" also tells whether two promises are the same one. */
const HITUNGAN = new Set(["+", "-", "*", "/", "%", "**", "<", ">", "<=", ">="]);
const KESAMAAN = new Set(["===", "!=="]);
const LITERAL: ReadonlySet<string> = new Set(["Angka", "String", "Boolean", "TemplateLiteral"]);
/** All that their functions are given they calculate with, or write as a text. */
const PENGOLAH: ReadonlySet<string> = new Set(["matematika", "angka", "json"]);
/** A constant may be initialised with another one, and so on. */
const RANTAI_TERPANJANG = 20;
const PUSTAKA_BAWAAN = "bawaan:";
const PETAKAN: ReadonlySet<string> = new Set(["petakan", "map"]);
const GABUNG: ReadonlySet<string> = new Set(["gabung", "join"]);

/** Calls whose result has to be waited for, with what to write instead. */
type Janji = ReadonlyMap<Ekspresi, Temuan>;

/** The result of an asynchronous function that is used before anybody has waited for it. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast, tabel } = konteks;
  // Of most programs nothing is left then, and the rest of the search falls away.
  const selesai = new Set<Ekspresi | null>([
    ...simpulBerjenis(ast, "EkspresiStatement").map(({ ekspresi }) => ekspresi),
    ...simpulBerjenis(ast, "Kembalikan").map(({ nilai }) => nilai),
    ...simpulBerjenis(ast, "Unary").flatMap((s) => (s.operator === "await" ? [s.operand] : [])),
    ...simpulBerjenis(ast, "AksesAnggota").flatMap((s) =>
      s.objek.tipe === "Panggilan" && punyaAnggota("janji", s.properti) ? [s.objek] : [],
    ),
  ]);
  const panggilan = simpulBerjenis(ast, "Panggilan").filter((n) => !selesai.has(n));
  const janji = new Map(
    panggilan.filter((n) => jenisNilai(n, tabel) === "janji").map((n) => [n, belumDitunggu(n)]),
  );
  const daftar = new Map(
    panggilan.filter((n) => adalahDaftarJanji(n, tabel)).map((n) => [n, daftarJanji(n)]),
  );
  if (janji.size + daftar.size === 0) return [];
  const semua = new Map([...janji, ...daftar]);
  const dihitung = nilaiDiolah(konteks);
  const temuan = new Set([
    ...temuanDari(dibuka(konteks), janji, tabel),
    ...temuanDari(dihitung, semua, tabel),
    ...temuanDari(diserahkan(konteks, dihitung, semua), semua, tabel),
  ]);
  // A value that nobody waited for is told of once, however often it is used.
  return [...temuan];
}

function temuanDari(nilai: readonly Ekspresi[], janji: Janji, tabel: TabelSimbol): Temuan[] {
  const temuan = nilai.map((satu) => janji.get(asal(satu, tabel)));
  return temuan.filter((satu) => satu !== undefined);
}

/** What a name always stands for; any other expression itself. */
function asal(simpul: Ekspresi, tabel: TabelSimbol): Ekspresi {
  let nilai = simpul;
  for (let n = 0; n < RANTAI_TERPANJANG && nilai.tipe === "Identifier"; n++) {
    const info = tabel.deklarasiDari(nilai);
    const tetap = info ? nilaiTetap(info, tabel) : undefined;
    if (!tetap) return nilai;
    nilai = tetap;
  }
  return nilai;
}

/** What is calculated or compared with, or becomes part of a text or a page. */
function nilaiDiolah({ ast }: KonteksAnalisis): Ekspresi[] {
  return nilaiMungkin([
    ...simpulBerjenis(ast, "HtmlEkspresi").map(({ ekspresi }) => ekspresi),
    ...simpulBerjenis(ast, "TemplateEkspresi").map(({ ekspresi }) => ekspresi),
    ...simpulBerjenis(ast, "Biner")
      .filter(({ operator, kiri, kanan }) => {
        const sama = KESAMAAN.has(operator) && (LITERAL.has(kiri.tipe) || LITERAL.has(kanan.tipe));
        return sama || HITUNGAN.has(operator);
      })
      .flatMap(({ kiri, kanan }) => [kiri, kanan]),
    ...simpulBerjenis(ast, "AksesAnggota")
      .filter(({ properti }) => GABUNG.has(properti))
      .map(({ objek }) => objek),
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
    ...simpulBerjenis(ast, "AksesAnggota")
      .filter((akses) => !diisi.has(akses) && !punyaAnggota("janji", akses.properti))
      .map(({ objek }) => objek),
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
function diserahkan(
  { ast, tabel }: KonteksAnalisis,
  diolah: readonly Ekspresi[],
  janji: Janji,
): Ekspresi[] {
  const menyerahkan = simpulBerjenis(ast, "Panggilan").filter(({ argumen }) =>
    argumen.some((satu) => satu.tipe !== "Sebar" && janji.has(asal(satu, tabel))),
  );
  if (menyerahkan.length === 0) return [];
  const kunci = ({ baris, kolom }: Posisi, nama = "") => `${baris}:${kolom}:${nama}`;
  const parameter = (semua: readonly Ekspresi[]) =>
    semua.flatMap((satu) => {
      const milik = tabel.deklarasiDari(satu);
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

  return menyerahkan.flatMap((panggilan) => {
    const { pemanggil, argumen } = panggilan;
    const semua = argumen.flatMap((satu) => (satu.tipe === "Sebar" ? [] : [satu]));
    if (pemanggil.tipe === "AksesAnggota") {
      const { objek } = pemanggil;
      const bawaan =
        objek.tipe === "Identifier" && PENGOLAH.has(objek.nama) && !tabel.deklarasiDari(objek);
      return bawaan ? semua : [];
    }
    const milik = tabel.deklarasiDari(pemanggil);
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
function belumDitunggu(janji: Panggilan): Temuan {
  const panggilan = tulisanPanggilan(janji);
  return temuan(janji, panggilan, `tunggu ${panggilan}`, true);
}

/** `daftar.petakan(ambil)` is a list of such results. */
function adalahDaftarJanji(nilai: Panggilan, tabel: TabelSimbol): boolean {
  const { pemanggil } = nilai;
  if (pemanggil.tipe !== "AksesAnggota" || !PETAKAN.has(pemanggil.properti)) return false;
  const fungsi = argumenKe(nilai, 0);
  if (fungsi?.tipe === "FungsiEkspresi") return fungsi.asinkron === true && !fungsi.pembangkit;
  return fungsi !== null && fungsiAsinkron(fungsi, tabel) !== null;
}

function daftarJanji(nilai: Panggilan): Temuan {
  const panggilan = tulisanPanggilan(nilai);
  return temuan(nilai, panggilan, `tunggu Janji.semua(${panggilan})`, false);
}

function temuan(nilai: Panggilan, panggilan: string, hasil: string, pasti: boolean): Temuan {
  const awal = awalTulisan(nilai);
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
