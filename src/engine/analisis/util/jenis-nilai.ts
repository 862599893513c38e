/** Of which kind a value is, as far as the source tells. */
import { hasilAnggota, type JenisNilai } from "../../bahasa/anggota-nilai.ts";
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Posisi } from "../../inti/simpul.ts";
import { simpulBerjenis, telusuri } from "../../inti/telusur.ts";

const KELAS: ReadonlyMap<string, JenisNilai> = new Map([
  ["Tanggal", "tanggal"],
  ["Peta", "peta"],
  ["Himpunan", "himpunan"],
  ["Larik", "larik"],
  ["Regex", "regex"],
  ["Galat", "galat"],
  ["Janji", "janji"],
]);

/** What the functions of the built-in objects give; those of `matematika` give numbers. */
const HASIL_BAWAAN: ReadonlyMap<string, JenisNilai> = new Map([
  ["objek.kunci", "larik"],
  ["objek.nilai", "larik"],
  ["objek.entri", "larik"],
  ["larik.dari", "larik"],
  ["larik.dari_nilai", "larik"],
  ["json.ke_teks", "teks"],
  ["angka.urai_bulat", "angka"],
  ["angka.urai_desimal", "angka"],
  ...["teks", "json", "form", "formDaftar", "bita"].map((nama): [string, JenisNilai] => [
    `permintaan.${nama}`,
    "janji",
  ]),
]);

/** What a database is asked. */
const KUERI: ReadonlySet<string> = new Set(["tanya", "jalankan"]);

/** A constant may be initialised with another one, and so on. */
const RANTAI_TERPANJANG = 20;

const berubahDi = new WeakMap<TabelSimbol, ReadonlySet<string>>();
/** The places of the `asinkron` functions that a program declares. */
const asinkron = new WeakMap<TabelSimbol, ReadonlySet<string>>();

/** Null when it is not known, or may change. */
export function jenisNilai(
  simpul: Ekspresi,
  tabel: TabelSimbol,
  sisa = RANTAI_TERPANJANG,
): JenisNilai | null {
  if (sisa === 0) return null;
  switch (simpul.tipe) {
    case "Array":
      return "larik";
    case "String":
    case "TemplateLiteral":
      return "teks";
    case "Angka":
      return "angka";
    case "LiteralRegex":
      return "regex";
    case "Baru": {
      const { pemanggil } = simpul;
      const bawaan =
        pemanggil.tipe === "Identifier" && tabel.resolusi.get(pemanggil)?.asal === "bawaan";
      return bawaan ? (KELAS.get(pemanggil.nama) ?? null) : null;
    }
    case "Identifier": {
      const info = tabel.deklarasiDari(simpul);
      const nilai = info && nilaiTetap(info, tabel);
      return nilai ? jenisNilai(nilai, tabel, sisa - 1) : null;
    }
    case "Panggilan":
      if (simpul.pemanggil.tipe === "AksesAnggota") {
        return jenisHasil(simpul.pemanggil, tabel, sisa);
      }
      return fungsiAsinkron(simpul.pemanggil, tabel) ? "janji" : null;
    default:
      return null;
  }
}

function jenisHasil(
  { objek, properti }: Extract<Ekspresi, { tipe: "AksesAnggota" }>,
  tabel: TabelSimbol,
  sisa: number,
): JenisNilai | null {
  if (objek.tipe === "Identifier" && !tabel.deklarasiDari(objek)) {
    if (objek.nama === "matematika") return "angka";
    return HASIL_BAWAAN.get(`${objek.nama}.${properti}`) ?? null;
  }
  if (KUERI.has(properti) && adalahKoneksi(objek, tabel)) return "janji";
  const jenis = jenisNilai(objek, tabel, sisa - 1);
  return jenis && hasilAnggota(jenis, properti);
}

/** The declaration of the program's own `asinkron` function that an expression names, or null. */
export function fungsiAsinkron(simpul: Ekspresi, tabel: TabelSimbol): InfoDeklarasi | null {
  const info = tabel.deklarasiDari(simpul);
  if (!info) return null;
  const nilai = info.nilaiAwal?.tipe === "FungsiEkspresi" ? info.nilaiAwal : undefined;
  const asinkron = nilai ? nilai.asinkron && !nilai.pembangkit : asinkronDi(tabel).has(letak(info));
  return asinkron ? info : null;
}

function asinkronDi(tabel: TabelSimbol): ReadonlySet<string> {
  const ada = asinkron.get(tabel);
  if (ada) return ada;
  const hasil = new Set(
    simpulBerjenis(tabel.ast, "DeklarasiFungsi")
      .filter((fungsi) => fungsi.asinkron && !fungsi.pembangkit)
      .map(letak),
  );
  asinkron.set(tabel, hasil);
  return hasil;
}

function letak({ baris, kolom }: Posisi): string {
  return `${baris}:${kolom}`;
}

/** `basisData.buka("utama")`, or a constant with that value. */
function adalahKoneksi(simpul: Ekspresi, tabel: TabelSimbol): boolean {
  const info = tabel.deklarasiDari(simpul);
  const nilai = info ? info.nilaiAwal : simpul;
  if (nilai?.tipe !== "Panggilan" || nilai.pemanggil.tipe !== "AksesAnggota") return false;
  const { objek, properti } = nilai.pemanggil;
  return objek.tipe === "Identifier" && objek.nama === "basisData" && properti === "buka";
}

/** What a name always stands for. */
export function nilaiTetap(info: InfoDeklarasi, tabel: TabelSimbol): Ekspresi | undefined {
  return info.nilaiAwal ?? (namaBerubah(tabel).has(info.nama) ? undefined : info.nodeNilai);
}

/** The names that get another value somewhere. */
function namaBerubah(tabel: TabelSimbol): ReadonlySet<string> {
  const ada = berubahDi.get(tabel);
  if (ada) return ada;
  const { ast } = tabel;
  const berubah = new Set<string>();
  const penugasan = [
    ...simpulBerjenis(ast, "Assignment"),
    ...simpulBerjenis(ast, "AssignmentGabungan"),
    ...simpulBerjenis(ast, "Pembaruan"),
  ];
  for (const simpul of penugasan) {
    if (!("target" in simpul)) berubah.add(simpul.nama);
    else if (simpul.target.tipe === "Identifier") berubah.add(simpul.target.nama);
  }
  for (const { pola } of simpulBerjenis(ast, "AssignmentPola")) {
    telusuri(pola, (simpul) => {
      if (simpul.tipe === "Identifier") berubah.add(simpul.nama);
    });
  }
  berubahDi.set(tabel, berubah);
  return berubah;
}
