import {
  anggotaNilai,
  apakahMetode,
  type JenisNilai,
  punyaAnggota,
} from "../../bahasa/anggota-nilai.ts";
import { apakahAksesBawaan, OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { ALIAS_ANGGOTA, ejaanMetode } from "../../bahasa/metode.ts";
import { SEBUTAN_ANGGOTA } from "../../bahasa/sebutan.ts";
import type { AksesAnggota, Ekspresi } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { Suntingan } from "../../kesalahan.ts";
import { cariSaran } from "../../util/jarak-edit.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { apakahTertutup, mungkinBerkunciLain } from "../util/bentuk-nilai.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";

export const id = "anggota-nilai";
export const bolehDiabaikan = false;

interface Maksud {
  pesan: string;
  perbaikan?: readonly Suntingan[];
}

const SEBUTAN: ReadonlyMap<JenisNilai, string> = new Map([
  ["teks", "Teks"],
  ["angka", "Angka"],
  ["larik", "Daftar"],
  ["tanggal", "Tanggal"],
  ["peta", "Peta"],
  ["himpunan", "Himpunan"],
]);

const PERNYATAAN_SEKATA: ReadonlySet<string> = new Set(["berhenti", "lanjut"]);

/** What has no member of its own. */
const HAPUS_ISI = "Isi dihapus dengan saring, mis. daftar = daftar.saring(x => x beda_dengan 1);";
const PETUNJUK: ReadonlyMap<string, string> = new Map([
  ...["hapus", "buang", "remove", "delete", "keluarkan"].map((nama): [string, string] => [
    `larik ${nama}`,
    HAPUS_ISI,
  ]),
  ...["equals", "sama", "sama_dengan", "equal"].map((nama): [string, string] => [
    `teks ${nama}`,
    'Dua teks dibandingkan dengan kata "sama_dengan", mis. a sama_dengan b.',
  ]),
  ...["terakhir", "last", "akhir"].map((nama): [string, string] => [
    `larik ${nama}`,
    "Isi terakhir ditulis daftar[daftar.panjang - 1].",
  ]),
  ...["pertama", "first", "awal"].map((nama): [string, string] => [
    `larik ${nama}`,
    "Isi pertama ditulis daftar[0].",
  ]),
  ...["jumlah", "total", "sum", "jumlahkan"].map((nama): [string, string] => [
    `larik ${nama}`,
    'Jumlahnya dihitung dengan jumlahkan(daftar) dari pustaka "bawaan:larik".',
  ]),
]);

/** A member that a value of a known kind does not have, or that is called though it is none to call. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast, tabel, blokJsAsli } = konteks;
  // Raw JavaScript may give a value members of its own.
  if (blokJsAsli.length > 0) return [];
  const dipanggil = new Set(simpulBerjenis(ast, "Panggilan").map(({ pemanggil }) => pemanggil));
  const diisi = new Set(
    simpulBerjenis(ast, "Assignment").flatMap((simpul) =>
      "target" in simpul && simpul.target.tipe === "AksesAnggota" ? [simpul.target.properti] : [],
    ),
  );
  let bolehTiada: ReadonlySet<Ekspresi> | undefined;
  return simpulBerjenis(ast, "AksesAnggota").flatMap((akses): Temuan[] => {
    const { objek, properti, baris, kolom } = akses;
    const titik = titikPenutup(akses, konteks);
    if (titik) return [titik];
    if (diisi.has(properti)) return [];
    const kunci = kunciSalahEja(akses, konteks);
    if (kunci) bolehTiada ??= nilaiDiperiksa(ast);
    if (kunci && !bolehTiada?.has(akses)) return [kunci];
    if (!dipanggil.has(akses) && kunciLain(objek, konteks)) return [];
    const jenis = jenisNilai(objek, tabel);
    if (jenis === null || !SEBUTAN.has(jenis)) return [];
    const maksud = punyaAnggota(jenis, properti)
      ? dipanggil.has(akses) && !apakahMetode(jenis, properti)
        ? bukanMetode(akses, konteks)
        : null
      : tidakPunya(akses, jenis, konteks);
    if (!maksud) return [];
    return [{ jenis: id, nama: properti, baris, kolom, saran: null, ...maksud }];
  });
}

/** What the program itself takes for possibly missing: `jika (o.warna)`, `o.warna bila_kosong "biru"`. */
function nilaiDiperiksa(ast: KonteksAnalisis["ast"]): ReadonlySet<Ekspresi> {
  return new Set([
    ...simpulBerjenis(ast, "Jika").map(({ kondisi }) => kondisi),
    ...simpulBerjenis(ast, "Kondisional").map(({ kondisi }) => kondisi),
    ...simpulBerjenis(ast, "Unary").map(({ operand }) => operand),
    ...simpulBerjenis(ast, "Biner").flatMap(({ operator, kiri, kanan }) =>
      ["&&", "||", "??"].includes(operator) || kanan.tipe === "NilaiKosong" ? [kiri, kanan] : [],
    ),
    ...simpulBerjenis(ast, "AksesAnggota").flatMap((s) => (s.opsional ? [s.objek] : [])),
  ]);
}

/** `hitung[kata] = 1;` on a list: it may have any key since. */
function kunciLain(objek: Ekspresi, { tabel }: KonteksAnalisis): boolean {
  const info = tabel.deklarasiDari(objek);
  return info !== null && mungkinBerkunciLain(info, tabel);
}

/** `buku.Judul`, where the object is written out, has a `judul`, and nobody else can add anything. */
function kunciSalahEja(
  { objek, properti, baris, kolom }: AksesAnggota,
  { tabel }: KonteksAnalisis,
): Temuan | null {
  const info = tabel.deklarasiDari(objek);
  const isi = info?.nilaiAwal;
  if (!info || isi?.tipe !== "Objek" || !apakahTertutup(info, tabel)) return null;
  const kunci: string[] = [];
  for (const satu of isi.properti) {
    // What is not written here may have any name.
    if (!("kunci" in satu) || typeof satu.kunci !== "string") return null;
    if (satu.kunci === properti) return null;
    kunci.push(satu.kunci);
  }
  const saran = properti in {} ? null : cariSaran(properti, kunci);
  if (saran === null) return null;
  const pesan = `Objek ini tidak punya "${properti}". Maksud Anda "${saran}"?`;
  const perbaikan = [gantiSepanjang({ baris, kolom }, properti.length, saran)];
  return { jenis: id, nama: properti, pesan, baris, kolom, saran: null, perbaikan };
}

/**
 * `sapa(). konsol.catat(1)`: phones make a full stop of two blanks, and the next statement is taken for
 * a member of this one.
 */
export function titikPenutup(
  { objek, properti, baris, kolom }: AksesAnggota,
  { anggotaSendiri, dideklarasikan, sisaBaris }: KonteksAnalisis,
): Temuan | null {
  // A variable may well have a part that is called like another variable.
  const bernama = objek.tipe === "Identifier" || objek.tipe === "AksesAnggota";
  const pernyataan =
    OBJEK_BAWAAN.has(properti) ||
    PERNYATAAN_SEKATA.has(properti) ||
    (!bernama && dideklarasikan(properti));
  if (!pernyataan || ALIAS_ANGGOTA.has(properti) || anggotaSendiri().has(properti)) return null;
  const sebelum = sisaBaris({ baris, kolom: 1 }).slice(0, kolom - 1);
  const diAtas = sebelum.trim() === "" && baris > 1;
  const barisTitik = diAtas ? baris - 1 : baris;
  const isi = diAtas ? sisaBaris({ baris: barisTitik, kolom: 1 }) : sebelum;
  const titik = /[\w)\]"'](\.)\s*$/.exec(isi);
  if (!titik || (!diAtas && !/\s$/.test(isi))) return null;
  const letak = { baris: barisTitik, kolom: titik.index + 2 };
  const pesan = 'Pernyataan diakhiri titik koma, bukan titik: tulis ";"';
  const perbaikan = [gantiSepanjang(letak, 1, ";")];
  return { jenis: id, nama: properti, pesan, ...letak, saran: null, perbaikan };
}

/** `daftar.panjang()` */
function bukanMetode({ properti, baris, kolom }: AksesAnggota, { sisaBaris }: KonteksAnalisis) {
  const letak = { baris, kolom };
  const kosong = sisaBaris(letak).startsWith(`${properti}()`);
  const perbaikan = kosong ? [gantiSepanjang(letak, properti.length + 2, properti)] : undefined;
  return { pesan: `"${properti}" bukan fungsi: tulis tanpa kurung, .${properti}`, perbaikan };
}

function tidakPunya(
  { objek, properti, baris, kolom }: AksesAnggota,
  jenis: JenisNilai,
  { dideklarasikan, sisaBaris }: KonteksAnalisis,
): Maksud | null {
  if (objek.tipe === "Identifier" && apakahAksesBawaan(objek.nama, properti)) {
    return {
      pesan: `"${objek.nama}" di sini nama buatan program ini, bukan yang bawaan Kawung. Beri nilai itu nama lain.`,
    };
  }
  // Another rule knows names that are only spelled another way.
  if (ejaanMetode(properti) !== null) return null;
  const letak = { baris, kolom };
  if (jenis === "teks" && dideklarasikan(properti)) {
    const sebelum = sisaBaris({ baris, kolom: 1 }).slice(0, kolom - 1);
    const titik = /\s*\.\s*$/.exec(sebelum);
    const perbaikan = titik
      ? [gantiSepanjang({ baris, kolom: titik.index + 1 }, titik[0].length, " + ")]
      : undefined;
    return { pesan: `Teks disambung dengan "+", bukan dengan titik: … + ${properti}`, perbaikan };
  }
  const petunjuk = PETUNJUK.get(`${jenis} ${properti.toLowerCase()}`);
  if (petunjuk) return { pesan: `${SEBUTAN.get(jenis)} tidak punya "${properti}". ${petunjuk}` };
  const anggota = anggotaNilai(jenis);
  const saran =
    SEBUTAN_ANGGOTA.get(properti.toLowerCase())?.find((nama) => anggota.has(nama)) ??
    cariSaran(properti, anggota) ??
    salahEjaJs(properti, anggota);
  const pesan = `${SEBUTAN.get(jenis)} tidak punya "${properti}".`;
  if (saran === null) return { pesan };
  const perbaikan = [gantiSepanjang(letak, properti.length, saran)];
  return { pesan: `${pesan} Maksud Anda "${saran}"?`, perbaikan };
}

/** `nama.lenght`: nearly the JavaScript name. */
function salahEjaJs(properti: string, anggota: ReadonlySet<string>): string | null {
  const js = new Map([...anggota].map((nama) => [ALIAS_ANGGOTA.get(nama) ?? nama, nama]));
  const mirip = cariSaran(properti, [...js.keys()]);
  return mirip === null ? null : (js.get(mirip) ?? null);
}
