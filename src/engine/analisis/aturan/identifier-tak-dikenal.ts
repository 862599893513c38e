import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { GLOBAL_KLIEN_RUNTIME } from "../../bahasa/global-klien.ts";
import { ALIAS_ANGGOTA } from "../../bahasa/metode.ts";
import type { InfoDeklarasi, Scope } from "../../inti/simbol.ts";
import type { Ekspresi, LangkahUntuk, Posisi } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import { apakahSaranPasti, cariSaran } from "../../util/jarak-edit.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import {
  type Maksud,
  maksudAnggota,
  maksudCetak,
  maksudHitung,
  maksudImpor,
  maksudKlien,
  maksudMenyatu,
  maksudMetode,
  maksudNama,
  maksudPustaka,
  maksudPustakaProyek,
  maksudTerakhir,
  type PeranNama,
} from "../util/maksud-nama.ts";
import { cariPelanggaranTdz, dideklarasikanDiRantaiFinal } from "../util/tdz.ts";

export const id = "identifier-tak-dikenal";
export const bolehDiabaikan = false;

const HITUNGAN = new Set(["-", "*", "/", "%", "**", "<", ">", "<=", ">="]);
/** Stands where a raw JavaScript block was taken out of the text. */
const PENANDA_JS_ASLI = /^__js_asli_\d+__$/;

/** A name that is declared nowhere and is no known global. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast, globalSah, kataJsAsli, tabel } = konteks;
  const apakahGlobal = (nama: string) =>
    globalSah.has(nama) || kataJsAsli.has(nama) || PENANDA_JS_ASLI.test(nama);
  const temuan: Temuan[] = [];
  const laporkan = pelapor(konteks, temuan);

  for (const [simpul, resolusi] of tabel.resolusi) {
    const { nama } = simpul;
    if (
      resolusi.asal !== "tidak-terdefinisi" ||
      // `jenis_dari` never fails on an unknown name.
      resolusi.operandJenisDari ||
      apakahGlobal(nama) ||
      // Declared further down: either fine, or reported as a use before the declaration.
      cariPelanggaranTdz(nama, resolusi) ||
      dideklarasikanDiRantaiFinal(nama, resolusi.scopeReferensi, resolusi.urutan)
    ) {
      continue;
    }
    laporkan(nama, simpul, resolusi.scopeReferensi);
  }
  for (const { langkah } of simpulBerjenis(ast, "Untuk")) {
    const rujukan = tabel.rujukanLangkahUntuk.get(langkah);
    if (!rujukan || apakahMembacaNamanya(langkah) || apakahGlobal(langkah.nama)) continue;
    if (!dideklarasikanDiRantaiFinal(langkah.nama, rujukan.scopeReferensi)) {
      laporkan(langkah.nama, rujukan, rujukan.scopeReferensi);
    }
  }
  return temuan;
}

/** In `i++` and `i += 1` the name is a reference like any other, in `i = …` it is not. */
function apakahMembacaNamanya({ nilai, namaBaris, namaKolom }: LangkahUntuk): boolean {
  const { baris, kolom } = nilai.tipe === "Biner" ? nilai.kiri : nilai;
  return baris === namaBaris && kolom === namaKolom;
}

function pelapor(
  konteks: KonteksAnalisis,
  temuan: Temuan[],
): (nama: string, letak: Posisi, scope: Scope | null | undefined) => void {
  // A name that is misspelled the same way a thousand times is looked up once.
  const ejaan = new Map<string, Maksud | null>();
  const peranDari = pembacaPeran(konteks);
  const diTempatLain = pencariDiTempatLain(konteks);
  const hurufLain = pencariHurufLain(konteks);
  let anggotaDikenal: Set<string> | undefined;
  const anggota = (nama: string) => {
    anggotaDikenal ??= namaAnggota(konteks);
    return anggotaDikenal.has(nama) || ALIAS_ANGGOTA.has(nama);
  };
  const milik = { dikenal: konteks.dideklarasikan, anggota };
  /** `siswa[nama]` */
  const apakahKunci = (nama: string, { baris, kolom }: Posisi) => {
    const sebelum = konteks.sisaBaris({ baris, kolom: 1 }).slice(0, kolom - 1);
    return /[\w)\]]\[$/.test(sebelum) && anggota(nama) && !ALIAS_ANGGOTA.has(nama);
  };
  const tulisan = penghitungTulisan(konteks);
  const cariMaksud = (nama: string, letak: Posisi, scope?: Scope | null): Maksud | null => {
    const peran = peranDari(nama, letak);
    const sisa = konteks.sisaBaris(letak);
    const dikenal =
      maksudAnggota(nama, letak, konteks.sisaBaris({ ...letak, kolom: 1 }), milik) ??
      maksudCetak(letak, sisa) ??
      hurufLain(nama, scope) ??
      (konteks.opsi.profil === "klien" ? null : maksudKlien(nama)) ??
      maksudHitung(sisa) ??
      maksudNama(nama, peran) ??
      diTempatLain(nama, letak);
    if (dikenal) {
      const sendiri = dikenal.saran !== null && konteks.dideklarasikan(dikenal.saran);
      // A function of the program's own may only be misspelled.
      const mirip = !sendiri && cariSaran(nama, konteks.namaProgram()) !== null;
      return dikenal.pasti && mirip ? { ...dikenal, pasti: false } : dikenal;
    }
    if (peran === "dipanggil") {
      const metode = maksudImpor(sisa) ?? maksudMetode(nama, letak, sisa) ?? maksudPustaka(nama);
      if (metode) return metode;
    }
    let salahTulis = ejaan.get(nama);
    if (salahTulis === undefined) {
      salahTulis = salahEja(nama, konteks);
      ejaan.set(nama, salahTulis);
    }
    const menyatu = maksudMenyatu(nama, letak, milik);
    // `namaa` may be `nama` just as well as `nama.a`.
    if (menyatu && salahTulis?.pasti) return { ...menyatu, perbaikan: undefined };
    return (
      menyatu ??
      salahTulis ??
      maksudTerakhir(nama, peran, letak, {
        sisa,
        sendiri: tulisan(nama) < 2,
        // `Tetap harga = 5;` declares nothing yet.
        hurufLain: konteks.opsi.sumberMentah?.includes(nama.toLowerCase()) ?? false,
        kunci: sisa.startsWith(`${nama}]`) && apakahKunci(nama, letak),
      })
    );
  };
  return (nama, { baris, kolom }, scope) => {
    if (nama === "ini") {
      const pesan =
        '"ini" hanya bermakna di dalam fungsi atau metode (merujuk objek pemanggil); di tingkat atas ia tidak dikenal.';
      temuan.push({ jenis: id, nama, pesan, baris, kolom, saran: null });
      return;
    }
    const pustaka = konteks.opsi.pustakaProyek?.(nama) ?? null;
    const maksud =
      pustaka === null
        ? cariMaksud(nama, { baris, kolom }, scope)
        : maksudPustakaProyek(nama, pustaka);
    const petunjuk = maksud ? ` ${maksud.petunjuk}` : "";
    const pesan = `"${nama}" tidak dikenal: tidak dideklarasikan di file ini dan bukan global bawaan.${petunjuk}`;
    const saran = maksud?.saran ?? null;
    const diganti =
      saran !== null && maksud?.pasti
        ? [gantiSepanjang({ baris, kolom }, nama.length, saran)]
        : undefined;
    const perbaikan = maksud?.perbaikan ?? diganti;
    temuan.push({ jenis: id, nama, pesan, baris, kolom, saran, perbaikan });
  };
}

/** What the program reads of its values, and what it puts into its objects. */
function namaAnggota({ ast }: KonteksAnalisis): Set<string> {
  const kunci = simpulBerjenis(ast, "Objek").flatMap(({ properti }) =>
    properti.map((satu) => ("kunci" in satu ? satu.kunci : null)),
  );
  const dibaca = simpulBerjenis(ast, "AksesAnggota").map(({ properti }) => properti);
  return new Set([...dibaca, ...kunci.filter((satu) => typeof satu === "string")]);
}

/** `tampilkan()` where `Tampilkan` is declared: phones begin a line with a capital. */
function pencariHurufLain({ tabel }: KonteksAnalisis) {
  let nama: Map<string, Set<string>> | undefined;
  const baca = () => {
    const hasil = new Map<string, Set<string>>();
    for (const satu of tabel.semuaScope.flatMap(({ deklarasi }) => [...deklarasi.keys()])) {
      const kecil = satu.toLowerCase();
      hasil.set(kecil, (hasil.get(kecil) ?? new Set()).add(satu));
    }
    return hasil;
  };
  return (dicari: string, scope: Scope | null | undefined): Maksud | null => {
    nama ??= baca();
    const saran = [...(nama.get(dicari.toLowerCase()) ?? [])].find((satu) =>
      dideklarasikanDiRantaiFinal(satu, scope),
    );
    return saran === undefined ? null : { saran, pasti: true, petunjuk: `Maksud Anda "${saran}"?` };
  };
}

/** Tells of a name whether a class has it as a member, or another function or block as its own. */
function pencariDiTempatLain({ ast, tabel }: KonteksAnalisis) {
  let anggota: Map<string, number> | undefined;
  let deklarasi: Map<string, InfoDeklarasi> | undefined;
  /** The lines with `ini.nama`, by that name. */
  let denganIni: Map<string, number[]> | undefined;
  const semuaKelas = [
    ...simpulBerjenis(ast, "DeklarasiKelas"),
    ...simpulBerjenis(ast, "KelasEkspresi"),
  ];
  const anggotaKelasDi = (nama: string, baris: number): boolean => {
    const dipakai = denganIni?.get(nama);
    if (!dipakai) return false;
    return semuaKelas.some((kelas) => {
      const diKelas = (satu: number) => kelas.baris <= satu && satu <= kelas.akhirBaris;
      return diKelas(baris) && dipakai.some(diKelas);
    });
  };
  const baca = () => {
    anggota = new Map();
    denganIni = new Map();
    for (const { objek, properti, baris } of simpulBerjenis(ast, "AksesAnggota")) {
      if (objek.tipe !== "Identifier" || objek.nama !== "ini") continue;
      const daftar = denganIni.get(properti);
      if (daftar) daftar.push(baris);
      else denganIni.set(properti, [baris]);
    }
    for (const kelas of semuaKelas) {
      for (const satu of kelas.anggota) {
        if (!("kunci" in satu) || typeof satu.kunci !== "string") continue;
        anggota.set(satu.kunci, Math.min(kelas.baris, anggota.get(satu.kunci) ?? kelas.baris));
      }
    }
    deklarasi = new Map(tabel.semuaScope.flatMap((scope) => [...scope.deklarasi]));
  };
  return (nama: string, { baris }: Posisi): Maksud | null => {
    if (!anggota) baca();
    const milikKelas = (anggota?.get(nama) ?? Number.POSITIVE_INFINITY) <= baris;
    if (milikKelas || anggotaKelasDi(nama, baris)) {
      return { saran: `ini.${nama}`, petunjuk: `Maksud Anda "ini.${nama}"?` };
    }
    const info = deklarasi?.get(nama);
    if (!info) return null;
    const petunjuk = `Nama dari baris ${info.baris} hanya berlaku di dalam { … } tempat nama itu dibuat.`;
    return { saran: null, petunjuk };
  };
}

/** Tells of a place in the text what the name there is used for. */
function pembacaPeran({ ast }: KonteksAnalisis): (nama: string, letak: Posisi) => PeranNama {
  let peran: Map<string, PeranNama> | undefined;
  /** The names that are given a value somewhere: they stand for one, and are no texts without their quotes. */
  const variabel = new Set<string>();
  const kunci = ({ baris, kolom }: Posisi) => `${baris}:${kolom}`;
  const baca = () => {
    const hasil = new Map<string, PeranNama>();
    const catat = (simpul: Ekspresi, satu: PeranNama) => {
      if (simpul.tipe === "Identifier") hasil.set(kunci(simpul), satu);
    };
    for (const { operator, kiri, kanan } of simpulBerjenis(ast, "Biner")) {
      if (!HITUNGAN.has(operator)) continue;
      catat(kiri, "dihitung");
      catat(kanan, "dihitung");
    }
    for (const { objek } of simpulBerjenis(ast, "AksesAnggota")) catat(objek, "pemilik");
    for (const { objek } of simpulBerjenis(ast, "AksesIndeks")) catat(objek, "pemilik");
    for (const { pemanggil } of simpulBerjenis(ast, "Panggilan")) catat(pemanggil, "dipanggil");
    for (const { pemanggil } of simpulBerjenis(ast, "Baru")) catat(pemanggil, "dipanggil");
    for (const simpul of [
      ...simpulBerjenis(ast, "Assignment"),
      ...simpulBerjenis(ast, "AssignmentGabungan"),
      ...simpulBerjenis(ast, "Pembaruan"),
    ]) {
      if (!("target" in simpul) || simpul.target.tipe !== "Identifier") continue;
      const { target } = simpul;
      variabel.add(target.nama);
      // `total = total + harga;` needs a value from before, and no declaration of its own.
      const baru = simpul.tipe === "Assignment" && !membaca(simpul.nilai, target.nama);
      if (baru) catat(target, "diisi");
    }
    return hasil;
  };
  return (nama, letak) => {
    peran ??= baca();
    return peran.get(kunci(letak)) ?? (variabel.has(nama) ? "dihitung" : "nilai");
  };
}

function membaca(nilai: Ekspresi, nama: string): boolean {
  let ada = false;
  telusuri(nilai, (simpul) => {
    ada ||= simpul.tipe === "Identifier" && simpul.nama === nama;
  });
  return ada;
}

/** Tells how often the program uses a name. */
function penghitungTulisan({ tabel }: KonteksAnalisis): (nama: string) => number {
  let jumlah: Map<string, number> | undefined;
  return (nama) => {
    if (!jumlah) {
      jumlah = new Map();
      for (const satu of tabel.resolusi.keys()) {
        jumlah.set(satu.nama, (jumlah.get(satu.nama) ?? 0) + 1);
      }
    }
    return jumlah.get(nama) ?? 0;
  };
}

function salahEja(nama: string, { dideklarasikan, kandidatSaran }: KonteksAnalisis): Maksud | null {
  const kandidat = kandidatSaran();
  const saran = cariSaran(nama, kandidat);
  if (saran === null) return null;
  const dikenal = (satu: string) =>
    dideklarasikan(satu) || OBJEK_BAWAAN.has(satu) || GLOBAL_KLIEN_RUNTIME.includes(satu);
  // `konsole` is near `console` too, which nobody is told of.
  const lain = dikenal(saran) ? [...kandidat].filter(dikenal) : kandidat;
  const pasti = apakahSaranPasti(nama, saran, lain);
  return { saran, pasti, petunjuk: `Maksud Anda "${saran}"?` };
}
