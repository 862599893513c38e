import { apakahMetode } from "../../bahasa/anggota-nilai.ts";
import { apakahAksesBawaan } from "../../bahasa/bawaan.ts";
import { PERNYATAAN_DI_HTML } from "../../inti/blok-html.ts";
import type { Ekspresi, EkspresiStatement, Pernyataan } from "../../inti/simpul.ts";
import { gantiSepanjang, sisipSebelum } from "../../inti/sunting.ts";
import { simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import type { Suntingan } from "../../kesalahan.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";
import { awalTulisan, tulisanPendek } from "../util/tulisan.ts";

export const id = "pernyataan-percuma";
export const bolehDiabaikan = false;

interface Maksud {
  pesan: string;
  perbaikan?: readonly Suntingan[];
}

const HITUNGAN = new Set(["+", "-", "*", "/", "%", "**"]);
const PERULANGAN = ["Untuk", "UntukDari", "UntukDalam", "Selama", "LakukanSelama"] as const;
const PENGULANG = new Set(["untuk_setiap", "forEach"]);
/** Names that the engine puts in place of raw JavaScript. */
const AWALAN_MESIN = "__";

/** Their answer is sent only when the page returns it. */
const JAWABAN = new Set(
  ["json", "teks", "html", "kosong", "alihkan", "wajibCsrf"].map((nama) => `respons.${nama}`),
);

/** A statement that only computes a value, which nobody gets. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast } = konteks;
  const konstruktor = new Set(badanKonstruktor(ast));
  const terakhir = new Set(
    badanFungsi(ast)
      .filter((badan) => !konstruktor.has(badan))
      .map((badan) => badan.at(-1)),
  );
  const hasil = simpulBerjenis(ast, "EkspresiStatement").flatMap((pernyataan): Temuan[] => {
    if (pernyataan.ekspor) return [];
    const jawaban = jawabanTerbuang(pernyataan.ekspresi, konteks);
    if (jawaban?.nama.startsWith("respons.")) return [jawaban];
    if (jawaban) return [potonganTerbuang(jawaban, pernyataan, konteks)];
    if (berakibat(pernyataan.ekspresi)) return [];
    const maksud = cariMaksud(pernyataan, konteks, terakhir.has(pernyataan));
    if (!maksud) return [];
    const { baris, kolom } = awalTulisan(pernyataan.ekspresi);
    return [{ jenis: id, nama: "pernyataan", baris, kolom, saran: null, ...maksud }];
  });
  return [...hasil, ...nilaiSendiri([...konstruktor])];
}

/** `html { … };` may be one piece of a page among others: to return it would lose them. */
function potonganTerbuang(
  jawaban: Temuan,
  pernyataan: EkspresiStatement,
  konteks: KonteksAnalisis,
): Temuan {
  const { ast } = konteks;
  const pilihan = simpulBerjenis(ast, "Jika");
  const berulang = apakahDi(pernyataan, [
    ...PERULANGAN.flatMap((jenis) => simpulBerjenis(ast, jenis).map(({ badan }) => badan)),
    ...simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) =>
      pemanggil.tipe === "AksesAnggota" && PENGULANG.has(pemanggil.properti) ? [argumen] : [],
    ),
  ]);
  // `jika (!masuk) { html { … }; }` sends a visitor away.
  const penolakan = pilihan.some(
    ({ kondisi, badanJika }) =>
      kondisi.tipe === "Unary" && kondisi.operator === "!" && badanJika.includes(pernyataan),
  );
  if (penolakan && !berulang) return jawaban;
  const { nama, baris, kolom, perbaikan } = jawaban;
  const temuan = { jenis: id, nama, baris, kolom, saran: null };
  const awal = "Potongan ini tidak sampai ke halaman.";
  if (berulang || apakahDi(pernyataan, pilihan)) {
    const cara = PERNYATAAN_DI_HTML.get(berulang ? "untuk" : "jika");
    return { ...temuan, pesan: `${awal} ${cara}` };
  }
  const isi = [ast.badan, ...badanFungsi(ast)].find((badan) => badan.at(-1) === pernyataan) ?? [];
  const semua = isi.filter((s) => "ekspresi" in s && tulisanJawaban(s.ekspresi, konteks));
  return semua.length === 1
    ? { ...temuan, pesan: `${awal} Tulis: kembalikan ${nama};`, perbaikan }
    : { ...temuan, pesan: `${awal} Tulis semuanya di dalam satu html { … } yang dikembalikan` };
}

function apakahDi(pernyataan: Pernyataan, wadah: readonly unknown[]): boolean {
  let ada = false;
  telusuri(wadah, (satu) => {
    ada ||= satu === pernyataan;
  });
  return ada;
}

function badanFungsi(ast: KonteksAnalisis["ast"]): Pernyataan[][] {
  const jenisFungsi = ["DeklarasiFungsi", "FungsiEkspresi"] as const;
  return jenisFungsi.flatMap((jenis) => simpulBerjenis(ast, jenis).map(({ badan }) => badan));
}

/** A constructor gives its object, and nothing else. */
function badanKonstruktor(ast: KonteksAnalisis["ast"]): Pernyataan[][] {
  const kelas = [...simpulBerjenis(ast, "DeklarasiKelas"), ...simpulBerjenis(ast, "KelasEkspresi")];
  return kelas.flatMap(({ anggota }) =>
    anggota.flatMap((satu) => (satu.jenis === "konstruktor" ? [satu.nilai.badan] : [])),
  );
}

/** `nama = nama;` in a constructor: only `ini.nama` would keep the value. */
function nilaiSendiri(konstruktor: readonly Pernyataan[][]): Temuan[] {
  return konstruktor.flat().flatMap((pernyataan): Temuan[] => {
    if (pernyataan.tipe !== "Assignment") return [];
    const { target, nilai } = pernyataan;
    if (target.tipe !== "Identifier" || nilai.tipe !== "Identifier") return [];
    if (target.nama !== nilai.nama) return [];
    const { nama, baris, kolom } = target;
    const pesan = `Ini tidak mengubah apa-apa. Untuk menyimpannya di objek tulis: ini.${nama} = ${nama};`;
    const perbaikan = [sisipSebelum(target, "ini.")];
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null, perbaikan }];
  });
}

/** `jika (!masuk) { respons.teks("Masuk dulu", 403); }` goes on to what it should protect. */
function jawabanTerbuang(ekspresi: Ekspresi, konteks: KonteksAnalisis): Temuan | null {
  const { tipe } = ekspresi;
  if (tipe === "Unary" && ekspresi.operator === "await") {
    return jawabanTerbuang(ekspresi.operand, konteks);
  }
  // Whatever comes last is the value: `masuk atau respons.teks(…)`.
  if (tipe === "Biner") return jawabanTerbuang(ekspresi.kanan, konteks);
  if (tipe === "Kondisional") {
    const { jikaBenar, jikaSalah } = ekspresi;
    return jawabanTerbuang(jikaBenar, konteks) ?? jawabanTerbuang(jikaSalah, konteks);
  }
  const tulisan = tulisanJawaban(ekspresi, konteks);
  if (tulisan === null) return null;
  const awal = awalTulisan(ekspresi);
  const { baris, kolom } = awal;
  const temuan = { jenis: id, nama: tulisan, baris, kolom, saran: null, menolakBuild: true };
  if (tulisan === "respons.wajibCsrf(…)") {
    const pesan =
      "Penolakan ini tidak dikirim, dan halamannya berjalan terus. Tulis: tetap tolak = respons.wajibCsrf(); jika (tolak) { kembalikan tolak; }";
    return { ...temuan, pesan };
  }
  const pesan = `Jawaban ini tidak dikirim, dan halamannya berjalan terus. Tulis: kembalikan ${tulisan};`;
  const diAwal = konteks.sisaBaris({ baris, kolom: 1 }).slice(0, kolom - 1);
  const perbaikan = /(?:^|[{;)])\s*$/.test(diAwal)
    ? [sisipSebelum(awal, "kembalikan ")]
    : undefined;
  return { ...temuan, pesan, perbaikan };
}

/** How an answer is written: `html { … }`, a component or one of `respons`; null for any other value. */
function tulisanJawaban(nilai: Ekspresi, { tabel }: KonteksAnalisis): string | null {
  if (nilai.tipe === "HtmlTemplate") return "html { … }";
  if (nilai.tipe !== "Panggilan") return null;
  const { pemanggil } = nilai;
  const info = tabel.deklarasiDari(awalTulisan(pemanggil));
  const tulisan = tulisanPendek(pemanggil);
  const jawaban = info ? info.jenis === "komponen" : JAWABAN.has(tulisan ?? "");
  return jawaban ? `${tulisan}(…)` : null;
}

function cariMaksud(
  { ekspresi }: EkspresiStatement,
  { tabel }: KonteksAnalisis,
  terakhir: boolean,
): Maksud | null {
  const awal = awalTulisan(ekspresi);
  const tulisan = tulisanPendek(ekspresi);
  switch (ekspresi.tipe) {
    case "Identifier": {
      const resolusi = tabel.resolusi.get(ekspresi);
      if (resolusi?.asal !== "user" || ekspresi.nama.startsWith(AWALAN_MESIN)) return null;
      if (resolusi.info.jenis !== "fungsi") return tampilkan(tulisan);
      const panggilan = `${ekspresi.nama}()`;
      return {
        pesan: `Fungsi baru dijalankan bila namanya diikuti tanda kurung: ${panggilan};`,
        perbaikan: [gantiSepanjang(ekspresi, ekspresi.nama.length, panggilan)],
      };
    }
    case "AksesAnggota": {
      const { objek } = ekspresi;
      const bawaan =
        objek.tipe === "Identifier" &&
        tabel.resolusi.get(objek)?.asal === "bawaan" &&
        apakahAksesBawaan(objek.nama, ekspresi.properti);
      const jenis = bawaan ? null : jenisNilai(objek, tabel);
      if (jenis && apakahMetode(jenis, ekspresi.properti)) {
        const { properti, baris, kolom } = ekspresi;
        return {
          pesan: `Metode baru dijalankan bila diikuti tanda kurung: ${tulisan ?? `….${properti}`}();`,
          perbaikan: [gantiSepanjang({ baris, kolom }, properti.length, `${properti}()`)],
        };
      }
      return bawaan || jenis ? tampilkan(tulisan) : null;
    }
    case "AksesIndeks": {
      const { objek, indeks } = ekspresi;
      const metode =
        objek.tipe === "AksesAnggota" &&
        objek.objek.tipe === "Identifier" &&
        apakahAksesBawaan(objek.objek.nama, objek.properti);
      const fungsi = tabel.deklarasiDari(objek)?.jenis === "fungsi";
      if (!metode && !fungsi) return null;
      const panggilan = `${tulisanPendek(objek) ?? "…"}(${tulisanPendek(indeks) ?? "…"})`;
      return { pesan: `Fungsi dijalankan dengan kurung bulat, bukan kurung siku: ${panggilan};` };
    }
    case "String":
      return ekspresi.nilai === "use strict" ? null : tampilkan(tulisan);
    case "Angka":
      return tampilkan(tulisan);
    case "Biner":
      break;
    default:
      return null;
  }
  const { operator, kiri } = ekspresi;
  const tujuan = kiri.tipe === "Identifier" || kiri.tipe === "AksesAnggota";
  if (operator === "===" && tujuan) {
    return {
      pesan: `"sama_dengan" hanya membandingkan. Untuk memberi nilai tulis "=": ${tulisanPendek(kiri) ?? "…"} = ${tulisanPendek(ekspresi.kanan) ?? "…"};`,
      perbaikan: [gantiSepanjang(ekspresi, "sama_dengan".length, "=")],
    };
  }
  if (!HITUNGAN.has(operator)) return null;
  const hitungan = `${tulisanPendek(kiri) ?? "…"} ${operator} ${tulisanPendek(ekspresi.kanan) ?? "…"}`;
  const parameter = tabel.deklarasiDari(kiri)?.jenis === "parameter";
  if (terakhir) {
    return {
      pesan: `Hasil hitungan ini tidak sampai ke pemanggil fungsinya. Tulis: kembalikan ${hitungan};`,
      // Whatever outlives the function may have been meant to change.
      perbaikan: tujuan && !parameter ? undefined : [sisipSebelum(awal, "kembalikan ")],
    };
  }
  const nama = tujuan ? tulisanPendek(kiri) : null;
  if (nama !== null && operator === "+" && jenisNilai(kiri, tabel) === "larik") {
    const isi = tulisanPendek(ekspresi.kanan) ?? "…";
    return { pesan: `Isi baru ditambahkan dengan tambah: ${nama}.tambah(${isi});` };
  }
  if (nama === null) return tampilkan(hitungan);
  return {
    pesan: `Hasil hitungan ini tidak disimpan. Untuk mengubah ${nama} tulis: ${nama} = ${hitungan};`,
    // Of a parameter, the result may be what the function was to return.
    perbaikan: parameter ? undefined : [sisipSebelum(awal, `${nama} = `)],
  };
}

function tampilkan(tulisan: string | null): Maksud {
  return {
    pesan: `Baris ini tidak melakukan apa-apa. Untuk menampilkan nilainya tulis konsol.catat(${tulisan ?? "…"});`,
  };
}

/** Whether something may happen when the value is computed. */
function berakibat(ekspresi: Ekspresi): boolean {
  if (ekspresi.tipe === "Panggilan") return true;
  let ada = false;
  telusuri(ekspresi, ({ tipe, ...simpul }) => {
    if (
      tipe === "Panggilan" ||
      tipe === "Baru" ||
      tipe === "Hasilkan" ||
      tipe === "PanggilanInduk"
    ) {
      ada = true;
    }
    if (tipe === "Unary" && "operator" in simpul) {
      ada ||= simpul.operator === "await" || simpul.operator === "delete";
    }
  });
  return ada;
}
