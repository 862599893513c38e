import type { AnggotaKonstruktor, Identifier, Induk, Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { adaTakTerbaca } from "../util/tak-terbaca.ts";

export const id = "induk-sebelum-ini";
export const butuhUtuh = true;

/** Whether `induk(...)` has run where the path stands; "berakhir" once the path has left. */
type Keadaan = "berakhir" | "belum" | "mungkin" | "sudah";

/** A derived constructor that touches the new object before `induk(...)` has made it. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  const semuaKelas = [
    ...simpulBerjenis(ast, "DeklarasiKelas"),
    ...simpulBerjenis(ast, "KelasEkspresi"),
  ];
  for (const kelas of semuaKelas) {
    if (!kelas.turunan) continue;
    const konstruktor = kelas.anggota.find((anggota) => anggota.jenis === "konstruktor");
    if (!konstruktor || adaTakTerbaca(konstruktor.nilai)) continue;
    const salah = periksaKonstruktor(konstruktor);
    if (salah) temuan.push(salah);
  }
  return temuan;
}

function periksaKonstruktor(konstruktor: AnggotaKonstruktor): Temuan | null {
  const penelusur = new PenelusurKonstruktor();
  const { nilaiAwal, badan } = konstruktor.nilai;
  const akhir = penelusur.daftar(badan, false, penelusur.daftar(nilaiAwal ?? [], false, "belum"));

  const simpul = penelusur.pasti ?? penelusur.mungkin;
  if (simpul) {
    const nama = simpul.tipe === "Induk" ? "induk" : "ini";
    const pesan = penelusur.pasti
      ? `'${nama}' dipakai sebelum 'induk(...)' dipanggil di konstruktor kelas turunan: objek baru belum ada sebelum konstruktor induk selesai (program akan error saat dijalankan). Panggil 'induk(...)' lebih dulu.`
      : `'${nama}' dipakai padahal 'induk(...)' hanya dipanggil pada sebagian jalur sebelum titik ini (mis. di dalam 'jika' tanpa 'melainkan'): pada jalur lain objek belum ada (program akan error saat dijalankan). Panggil 'induk(...)' di semua jalur, atau sebelum percabangan.`;
    return { jenis: id, nama, pesan, baris: simpul.baris, kolom: simpul.kolom, saran: null };
  }
  // A constructor that always throws keeps others from making such an object, and means it.
  if (penelusur.adaPanggilan || penelusur.adaKembalikan || akhir === "berakhir") return null;
  return {
    jenis: id,
    nama: "konstruktor",
    pesan: `Konstruktor kelas turunan tidak memanggil 'induk(...)' dan tidak mengembalikan objek: membuat instans akan error (program akan error saat dijalankan). Tambahkan 'induk(...)' sebelum memakai 'ini', atau hapus konstruktornya.`,
    baris: konstruktor.kunciBaris,
    kolom: konstruktor.kunciKolom,
    saran: null,
  };
}

/** Follows the paths of one constructor in the order in which the code runs. */
class PenelusurKonstruktor {
  /** An `induk(...)` was seen, also in an arrow function. */
  adaPanggilan = false;
  /** The constructor returns a value of its own. */
  adaKembalikan = false;
  /** The first use where `induk(...)` has certainly not run, and where it has run on some paths only. */
  pasti: Identifier | Induk | null = null;
  mungkin: Identifier | Induk | null = null;
  /** How many `induk(...)` stand outside arrow functions. */
  private panggilanLangsung = 0;

  daftar(daftar: readonly (Simpul | null)[], dalamPanah: boolean, keadaan: Keadaan): Keadaan {
    let kini = keadaan;
    for (const simpul of daftar) if (simpul) kini = this.alur(simpul, dalamPanah, kini);
    return kini;
  }

  /** Walks a node from the given state and returns the state behind it. */
  private alur(simpul: Simpul, dalamPanah: boolean, keadaan: Keadaan): Keadaan {
    switch (simpul.tipe) {
      case "DeklarasiFungsi":
      case "DeklarasiKelas":
      case "KelasEkspresi":
        return keadaan;
      case "FungsiEkspresi":
        if (simpul.panah) {
          this.daftar(simpul.badan, true, this.daftar(simpul.nilaiAwal ?? [], true, keadaan));
        }
        // The body of an arrow function runs later, if at all.
        return keadaan;
      case "PanggilanInduk": {
        const setelah = this.daftar(simpul.argumen, dalamPanah, keadaan);
        this.adaPanggilan = true;
        if (dalamPanah) return setelah;
        this.panggilanLangsung++;
        return "sudah";
      }
      case "Identifier":
        if (simpul.nama === "ini") this.catatPemakaian(simpul, dalamPanah, keadaan);
        return keadaan;
      case "Induk":
        this.catatPemakaian(simpul, dalamPanah, keadaan);
        return keadaan;
      case "Kembalikan":
      case "Lempar": {
        const setelah = this.daftar([simpul.nilai], dalamPanah, keadaan);
        if (dalamPanah) return setelah;
        if (simpul.tipe === "Kembalikan" && simpul.nilai) this.adaKembalikan = true;
        return "berakhir";
      }
      case "Jika": {
        const kondisi = this.alur(simpul.kondisi, dalamPanah, keadaan);
        return gabung(
          this.daftar(simpul.badanJika, dalamPanah, kondisi),
          this.daftar([simpul.cabangLain], dalamPanah, kondisi),
        );
      }
      case "Kondisional": {
        const kondisi = this.alur(simpul.kondisi, dalamPanah, keadaan);
        return gabung(
          this.alur(simpul.jikaBenar, dalamPanah, kondisi),
          this.alur(simpul.jikaSalah, dalamPanah, kondisi),
        );
      }
      case "Biner": {
        const kiri = this.alur(simpul.kiri, dalamPanah, keadaan);
        const kanan = this.alur(simpul.kanan, dalamPanah, kiri);
        return ["&&", "||", "??"].includes(simpul.operator) ? gabung(kiri, kanan) : kanan;
      }
      case "Selama":
        return this.majemuk([[simpul.kondisi], simpul.badan], dalamPanah, keadaan);
      case "LakukanSelama":
        return this.majemuk([simpul.badan, [simpul.kondisi]], dalamPanah, keadaan);
      case "Untuk": {
        const kepala = [[simpul.inisialisasi], [simpul.kondisi], [simpul.langkah]];
        return this.majemuk([...kepala, simpul.badan], dalamPanah, keadaan);
      }
      case "UntukDari":
      case "UntukDalam": {
        const kepala = [[simpul.pola ?? null], [simpul.sumber]];
        return this.majemuk([...kepala, simpul.badan], dalamPanah, keadaan);
      }
      case "Pilih": {
        const klausa = simpul.klausa.flatMap((k) =>
          k.jenis === "kasus" ? [k.nilai, ...k.badan] : k.badan,
        );
        return this.majemuk([[simpul.diskriminan], klausa], dalamPanah, keadaan);
      }
      case "Coba": {
        const { tangkap, akhirnya } = simpul;
        const penangkap = tangkap ? [tangkap.pola ?? null, ...tangkap.badan] : [];
        return this.majemuk([simpul.badan, penangkap, akhirnya?.badan ?? []], dalamPanah, keadaan);
      }
      default: {
        let kini = keadaan;
        kunjungiAnak(simpul, (anak) => {
          kini = this.alur(anak, dalamPanah, kini);
        });
        return kini;
      }
    }
  }

  /**
   * A statement whose parts may run any number of times. An `induk(...)` inside it counts as done
   * behind it: doubt there would blame sound code.
   */
  private majemuk(
    bagian: readonly (readonly (Simpul | null)[])[],
    dalamPanah: boolean,
    keadaan: Keadaan,
  ): Keadaan {
    const panggilanSebelum = this.panggilanLangsung;
    let kini = keadaan;
    for (const daftar of bagian) {
      kini = this.daftar(daftar, dalamPanah, kini === "berakhir" ? keadaan : kini);
    }
    const adaInduk = this.panggilanLangsung > panggilanSebelum;
    return adaInduk && keadaan !== "berakhir" ? "sudah" : keadaan;
  }

  private catatPemakaian(simpul: Identifier | Induk, dalamPanah: boolean, keadaan: Keadaan): void {
    if (keadaan === "belum" && !dalamPanah) this.pasti ??= simpul;
    else if (keadaan === "mungkin") this.mungkin ??= simpul;
  }
}

/** The state behind two paths that meet. */
function gabung(a: Keadaan, b: Keadaan): Keadaan {
  if (a === "berakhir") return b;
  if (b === "berakhir" || a === b) return a;
  return "mungkin";
}
