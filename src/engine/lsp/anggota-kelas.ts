/**
 * Classes and their members: what `ini.`, `induk.` and "#" reach from a place, and where a member is
 * declared and used. Positions count from 1.
 */

import { rentangBlok } from "../inti/parser.ts";
import type {
  AnggotaKelas,
  DeklarasiKelas,
  KelasEkspresi,
  Pernyataan,
  Posisi,
} from "../inti/simpul.ts";
import { simpulBerjenis, telusuri } from "../inti/telusur.ts";
import { apakahTitikAkses, type Token, type TokenTeks } from "../inti/token.ts";
import { banding, jumlahSampai, kunciPosisi } from "./model/posisi.ts";
import { dalamRentang, type ModelDokumen } from "./model.ts";
import { GalatNavigasi } from "./navigasi/galat.ts";

export interface KelasDokumen {
  node: DeklarasiKelas | KelasEkspresi;
  /** The braces of the body. */
  rentang: { awal: Posisi; akhir: Posisi };
  /** The class in whose body this one stands. */
  luar: KelasDokumen | null;
}

/** A member whose name is written as such, not computed. */
export type AnggotaBernama = Extract<
  AnggotaKelas,
  { jenis: "field" | "metode" | "ambil" | "atur" }
> & {
  kunci: string;
};

export interface AnggotaDitemukan {
  kelas: KelasDokumen;
  anggota: AnggotaBernama;
}

/** What stands at a position, as far as classes are concerned. */
export type Konteks =
  /** `nama` includes the "#"; without `resolusi` no class around declares it. */
  | { jenis: "privat"; token: TokenTeks; nama: string; resolusi: AnggotaDitemukan | null }
  | { jenis: "induk"; token: TokenTeks; kelas: KelasDokumen }
  | {
      jenis: "publik";
      token: TokenTeks;
      nama: string;
      resolusi: AnggotaDitemukan;
      deklarasi: boolean;
    };

export interface RujukanAnggota extends Posisi {
  panjang: number;
  deklarasi: boolean;
}

export interface SuntinganAnggota extends Posisi {
  panjang: number;
  teks: string;
}

interface TokenPrivat {
  token: TokenTeks;
  /** The classes around it, innermost first. */
  rantai: KelasDokumen[];
}

const SEBUTAN = {
  field: "field",
  metode: "metode",
  ambil: "getter (ambil)",
  atur: "setter (atur)",
};

/** A member that ends in one of these is still being typed. */
const BELUM_SELESAI: ReadonlySet<Token["tipe"]> = new Set<Token["tipe"]>([
  "OPERATOR",
  "OPERATOR_KATA",
  "KATA_KUNCI",
  "TITIK",
  "TANYA_TITIK",
  "TANYA",
  "TITIK_DUA",
  "KOMA",
  "SPREAD",
  "LPAREN",
  "LBRACKET",
  "LBRACE",
]);

const SEMUA_KELAS = new WeakMap<ModelDokumen, KelasDokumen[]>();

/** The classes whose bodies are closed, in the order of the text. */
export function semuaKelas(model: ModelDokumen): readonly KelasDokumen[] {
  const lama = SEMUA_KELAS.get(model);
  if (lama) return lama;
  const baru = susunKelas([
    ...simpulBerjenis(model.program, "DeklarasiKelas"),
    ...simpulBerjenis(model.program, "KelasEkspresi"),
  ]);
  SEMUA_KELAS.set(model, baru);
  return baru;
}

/** The classes whose bodies hold a position, innermost first. */
export function rantaiKelas(model: ModelDokumen, posisi: Posisi): KelasDokumen[] {
  return yangMemuat(semuaKelas(model), posisi);
}

/** The class to which a new member could be added at a position. */
export function posisiAnggota(model: ModelDokumen, posisi: Posisi): KelasDokumen | null {
  const kelas = yangMemuat(kelasSekitar(model, posisi), posisi)[0];
  if (!kelas) return null;
  const sebelum = { baris: posisi.baris, kolom: posisi.kolom - 1 };
  const token = model.tokens[model.jumlahTokenSampai(sebelum) - 1];
  if (!token) return null;
  if (banding(token, kelas.rentang.awal) === 0) return kelas;
  if (BELUM_SELESAI.has(token.tipe)) return null;
  const sesudahAnggota = kelas.node.anggota.some(
    ({ akhirBaris, akhirKolom }) => akhirBaris === token.baris && akhirKolom === token.kolom,
  );
  return sesudahAnggota ? kelas : null;
}

/** The class and those it descends from, as far as this text declares them. */
export function keluarga(model: ModelDokumen, kelas: KelasDokumen): KelasDokumen[] {
  const hasil: KelasDokumen[] = [];
  let satu: KelasDokumen | undefined = kelas;
  while (satu && !hasil.includes(satu)) {
    hasil.push(satu);
    const nama = namaInduk(satu);
    satu = nama === null ? undefined : semuaKelas(model).find((lain) => lain.node.nama === nama);
  }
  return hasil;
}

export function konteks(model: ModelDokumen, posisi: Posisi): Konteks | null {
  const indeks = indeksMeliputi(model, posisi);
  const token = model.semuaToken[indeks];
  if (token?.tipe === "PRIVAT") {
    const nama = token.nilai;
    const resolusi = cariPrivat(rantaiKelas(model, token), nama);
    return { jenis: "privat", token, nama, resolusi };
  }
  if (token?.tipe !== "IDENTIFIER") return null;
  const rantai = rantaiKelas(model, token);
  if (rantai.length === 0) return null;
  const nama = token.nilai;
  if (nama === "induk" && model.posisiKataKontekstual.has(kunciPosisi(token.baris, token.kolom))) {
    return { jenis: "induk", token, kelas: rantai[0] };
  }
  const penerima = penerimaAkses(model.semuaToken, indeks);
  if (penerima) {
    const resolusi = cariPublik(model, rantai[0], penerima, nama);
    return resolusi && { jenis: "publik", token, nama, resolusi, deklarasi: false };
  }
  for (const kelas of rantai) {
    const anggota = kelas.node.anggota.find(
      (satu): satu is AnggotaBernama =>
        apakahBernama(satu, "nama") && banding(letakKunci(satu), token) === 0,
    );
    if (anggota) {
      return { jenis: "publik", token, nama, resolusi: { kelas, anggota }, deklarasi: true };
    }
  }
  return null;
}

export function hover(konteks: Konteks): { kode: string; ket: string } {
  if (konteks.jenis === "induk") {
    const nama = namaInduk(konteks.kelas);
    const awal = nama === null ? "Kelas induk (super)." : `Kelas induk: \`${nama}\`.`;
    const akhir = nama === null ? "" : " (nama JS apa adanya)";
    return {
      kode: "induk",
      ket: `${awal} \`induk(...)\` memanggil konstruktornya; \`induk.nama\` mengakses anggotanya${akhir}.`,
    };
  }
  const { nama: kode, resolusi } = konteks;
  if (!resolusi) {
    return { kode, ket: "Nama privat yang tidak dideklarasikan di kelas mana pun." };
  }
  const { anggota, kelas } = resolusi;
  const dari = kelas.node.nama === null ? "(kelas anonim)" : `\`${kelas.node.nama}\``;
  const sebutan = `${anggota.statis ? "statis " : ""}${SEBUTAN[anggota.jenis]} dari kelas ${dari}`;
  return {
    kode,
    ket:
      konteks.jenis === "privat"
        ? `Anggota privat: ${sebutan}. Hanya dapat diakses dari dalam badan kelas.`
        : `Anggota ${sebutan}.`,
  };
}

export function definisi(konteks: Konteks): (Posisi & { panjang: number }) | null {
  if (konteks.jenis === "induk" || !konteks.resolusi) return null;
  return { ...letakKunci(konteks.resolusi.anggota), panjang: konteks.nama.length };
}

export function rujukan(model: ModelDokumen, konteks: Konteks): RujukanAnggota[] {
  if (konteks.jenis === "induk" || !konteks.resolusi) return [];
  const { nama, resolusi } = konteks;
  const panjang = nama.length;
  if (konteks.jenis === "privat") {
    const { kelas } = resolusi;
    const kunci = new Set(kelas.node.anggota.map(teksLetakKunci));
    return tokenPrivat(model, kelas, nama)
      .filter(({ rantai }) => cariPrivat(rantai, nama)?.kelas === kelas)
      .map(({ token: { baris, kolom } }) => {
        return { baris, kolom, panjang, deklarasi: kunci.has(kunciPosisi(baris, kolom)) };
      });
  }
  const token = model.semuaToken;
  const hasil: RujukanAnggota[] = [{ ...letakKunci(resolusi.anggota), panjang, deklarasi: true }];
  for (const [i, satu] of token.entries()) {
    if (satu.tipe !== "IDENTIFIER" || satu.nilai !== nama) continue;
    const penerima = penerimaAkses(token, i);
    const kelas = penerima && rantaiKelas(model, satu)[0];
    if (!kelas || cariPublik(model, kelas, penerima, nama)?.anggota !== resolusi.anggota) continue;
    hasil.push({ baris: satu.baris, kolom: satu.kolom, panjang, deklarasi: false });
  }
  return hasil;
}

/** The edits that give a private member another name. Everything else is refused. */
export function rencanaRename(
  model: ModelDokumen,
  konteks: Konteks,
  namaBaru: string,
  periksa: (nama: string) => void,
): SuntinganAnggota[] {
  if (konteks.jenis !== "privat") {
    const nama = konteks.token.nilai;
    throw new GalatNavigasi(
      `Mengganti nama anggota publik "${nama}" tidak didukung: tipe penerima (\`objek.${nama}\`) tidak diketahui editor, sehingga mengganti hanya sebagian pemakaian akan merusak program secara diam-diam. Pakai Cari-Ganti terarah, atau jadikan anggotanya privat (#${nama}) agar dapat di-rename dengan aman.`,
    );
  }
  const { nama, resolusi } = konteks;
  if (!resolusi) {
    throw new GalatNavigasi(
      `Nama privat "${nama}" tidak dideklarasikan di kelas mana pun, jadi tidak dapat diganti namanya.`,
    );
  }
  const polos = namaBaru.startsWith("#") ? namaBaru.slice(1) : namaBaru;
  periksa(polos);
  const baru = `#${polos}`;
  if (baru === nama) return [];
  const { kelas } = resolusi;
  if (punyaPrivat(kelas, baru)) {
    throw new GalatNavigasi(`"${baru}" sudah dideklarasikan di kelas ini.`);
  }
  if (model.dipakaiDiJsAsli(nama)) {
    throw new GalatNavigasi(
      `"${nama}" juga muncul di dalam blok js_asli (JavaScript mentah yang tidak dianalisis). Ganti namanya di sana secara manual, atau ubah nama yang dipakai blok itu, lalu ulangi.`,
    );
  }
  const pemakaian = tokenPrivat(model, kelas, nama).filter(
    ({ rantai }) => cariPrivat(rantai, nama)?.kelas === kelas,
  );
  for (const { token, rantai } of pemakaian) {
    if (rantai.slice(0, rantai.indexOf(kelas)).some((dalam) => punyaPrivat(dalam, baru))) {
      throw new GalatNavigasi(
        `Di baris ${token.baris}, "${baru}" sudah dideklarasikan di kelas bersarang yang lebih dalam dan akan menutupi rujukan ini; rename dibatalkan.`,
      );
    }
  }
  for (const { token, rantai } of tokenPrivat(model, kelas, baru)) {
    if (rantai.slice(0, rantai.indexOf(kelas)).some((dalam) => punyaPrivat(dalam, baru))) continue;
    throw new GalatNavigasi(
      `"${baru}" sudah dipakai di baris ${token.baris} (merujuk ke kelas pembungkus) dan akan berubah artinya setelah rename; rename dibatalkan.`,
    );
  }
  return pemakaian.map(({ token: { baris, kolom } }) => {
    return { baris, kolom, panjang: nama.length, teks: baru };
  });
}

/** In the order of the text; bodies that were never closed are left out. */
function susunKelas(daftar: readonly KelasDokumen["node"][]): KelasDokumen[] {
  const hasil: KelasDokumen[] = [];
  for (const node of daftar) {
    const { awal, akhir } = rentangBlok(node.anggota) ?? {};
    if (awal && akhir) hasil.push({ node, rentang: { awal, akhir }, luar: null });
  }
  hasil.sort((a, b) => banding(a.rentang.awal, b.rentang.awal));
  let luar: KelasDokumen | null = null;
  for (const kelas of hasil) {
    while (luar && !dalamRentang(luar.rentang, kelas.rentang.awal)) luar = luar.luar;
    kelas.luar = luar;
    luar = kelas;
  }
  return hasil;
}

function yangMemuat(kelas: readonly KelasDokumen[], posisi: Posisi): KelasDokumen[] {
  const hasil: KelasDokumen[] = [];
  const terakhir = jumlahSampai(kelas, posisi, ({ rentang }) => rentang.awal) - 1;
  for (let satu: KelasDokumen | null = kelas[terakhir] ?? null; satu; satu = satu.luar) {
    if (dalamRentang(satu.rentang, posisi)) hasil.push(satu);
  }
  return hasil;
}

/** Looks only into the top-level statement at the position: completion asks after every key. */
function kelasSekitar(model: ModelDokumen, posisi: Posisi): KelasDokumen[] {
  const { badan } = model.program;
  let indeks = badan.length - 1;
  while (indeks > 0 && barisAwal(badan[indeks]) > posisi.baris) indeks--;
  const hasil: KelasDokumen["node"][] = [];
  // Several statements may share the line on which the last of them begins.
  for (let i = indeks; i >= 0; i--) {
    telusuri(badan[i], (simpul) => {
      if (simpul.tipe === "DeklarasiKelas" || simpul.tipe === "KelasEkspresi") hasil.push(simpul);
    });
    if (barisAwal(badan[i]) < posisi.baris) break;
  }
  return susunKelas(hasil);
}

function barisAwal(pernyataan: Pernyataan): number {
  return "barisAwal" in pernyataan ? pernyataan.barisAwal : pernyataan.baris;
}

function namaInduk({ node }: KelasDokumen): string | null {
  return node.turunan?.tipe === "Identifier" ? node.turunan.nama : null;
}

/**
 * The name that covers a position, else whatever token does; the place behind a token counts. Its index
 * in `semuaToken`, -1 when there is none.
 */
function indeksMeliputi({ semuaToken }: ModelDokumen, { baris, kolom }: Posisi): number {
  const sampai = jumlahSampai(semuaToken, { baris, kolom }, (token) => token);
  let hasil = -1;
  for (let i = sampai - 1; i >= 0 && semuaToken[i].baris === baris; i--) {
    const token = semuaToken[i];
    if (token.tipe === "TEMPLATE" || token.tipe === "HTML_BLOK") continue;
    if (token.akhirBaris === baris && token.akhirKolom < kolom) break;
    hasil = i;
    if (token.tipe === "IDENTIFIER" || token.tipe === "PRIVAT") break;
  }
  return hasil;
}

/** `ini` or `induk` when the token is a member of it. */
function penerimaAkses(token: readonly Token[], i: number): "ini" | "induk" | null {
  const [penerima, titik] = [token[i - 2], token[i - 1]];
  if (!penerima || !apakahTitikAkses(titik.tipe) || penerima.tipe !== "IDENTIFIER") return null;
  const { nilai } = penerima;
  return nilai === "ini" || nilai === "induk" ? nilai : null;
}

function cariPrivat(rantai: readonly KelasDokumen[], nama: string): AnggotaDitemukan | null {
  for (const kelas of rantai) {
    const anggota = kelas.node.anggota.find(
      (satu): satu is AnggotaBernama => apakahBernama(satu, "privat") && satu.kunci === nama,
    );
    if (anggota) return { kelas, anggota };
  }
  return null;
}

function cariPublik(
  model: ModelDokumen,
  kelas: KelasDokumen,
  penerima: "ini" | "induk",
  nama: string,
): AnggotaDitemukan | null {
  for (const satu of keluarga(model, kelas).slice(penerima === "induk" ? 1 : 0)) {
    const anggota = satu.node.anggota.find(
      (calon): calon is AnggotaBernama => apakahBernama(calon, "nama") && calon.kunci === nama,
    );
    if (anggota) return { kelas: satu, anggota };
  }
  return null;
}

function apakahBernama(
  anggota: AnggotaKelas,
  jenisKunci: "nama" | "privat",
): anggota is AnggotaBernama {
  const { jenis } = anggota;
  if (jenis === "galat" || jenis === "konstruktor" || jenis === "blokStatis") return false;
  return anggota.jenisKunci === jenisKunci;
}

function punyaPrivat(kelas: KelasDokumen, nama: string): boolean {
  return kelas.node.anggota.some(
    (anggota) =>
      "jenisKunci" in anggota && anggota.jenisKunci === "privat" && anggota.kunci === nama,
  );
}

function letakKunci({ kunciBaris, kunciKolom }: AnggotaBernama): Posisi {
  return { baris: kunciBaris, kolom: kunciKolom };
}

function teksLetakKunci(anggota: AnggotaKelas): string {
  if (!("kunciBaris" in anggota)) return "";
  return kunciPosisi(anggota.kunciBaris ?? 0, anggota.kunciKolom ?? 0);
}

/** The places inside a class where a private name is written, whatever class it belongs to. */
function tokenPrivat(model: ModelDokumen, kelas: KelasDokumen, nama: string): TokenPrivat[] {
  return model.semuaToken.flatMap((token) =>
    token.tipe === "PRIVAT" && token.nilai === nama && dalamRentang(kelas.rentang, token)
      ? [{ token, rantai: rantaiKelas(model, token) }]
      : [],
  );
}
