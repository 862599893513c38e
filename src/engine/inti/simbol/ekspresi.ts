// The walk of expressions, and of the functions and classes inside them.

import type {
  AnggotaKelas,
  Ekspresi,
  FungsiEkspresi,
  KelasEkspresi,
  Pernyataan,
  Posisi,
  Properti,
  Sebar,
} from "../simpul.ts";
import { PenelusurPola } from "./pola.ts";
import type { InfoDeklarasi, Scope } from "./tabel.ts";

export abstract class PenelusurEkspresi extends PenelusurPola {
  /**
   * Expressions still to be walked, the next one last. A chain of operators or calls can be far
   * longer than the stack is deep, so only functions, classes and object literals recurse.
   */
  private readonly tertunda: (Ekspresi | Sebar)[] = [];

  /** Walks a statement list in a scope that begins at `awal`, or at the list itself. */
  protected abstract telusuriDaftar(daftar: Pernyataan[], scope: Scope, awal?: Posisi): void;

  protected override telusuriEkspresi(akar: Ekspresi | Sebar, scope: Scope): void {
    const dasar = this.tertunda.length;
    let node: Ekspresi | Sebar | null | undefined = akar;
    while (node) {
      node = this.masuki(node, scope);
      if (!node && this.tertunda.length > dasar) node = this.tertunda.pop();
    }
  }

  /** Visits one node. Returns its first part to walk; the further ones wait in `tertunda`. */
  private masuki(node: Ekspresi | Sebar, scope: Scope): Ekspresi | Sebar | null {
    switch (node.tipe) {
      case "Identifier":
        this.rujuk(node, scope);
        return null;
      case "String":
      case "Angka":
        return null;
      case "RantaiOpsional":
        return node.ekspresi;
      case "AksesAnggota":
        return this.masukiObjek(node.objek, scope);
      case "AksesIndeks":
        this.tertunda.push(node.indeks);
        return this.masukiObjek(node.objek, scope);
      case "Panggilan":
        for (let i = node.argumenBernama.length - 1; i >= 0; i--) {
          this.tertunda.push(node.argumenBernama[i].nilai);
        }
        this.tunda(node.argumen);
        return node.pemanggil;
      case "Baru":
        this.tunda(node.argumen);
        return node.pemanggil;
      case "PanggilanInduk":
        this.tunda(node.argumen);
        return null;
      case "Array":
        this.tunda(node.elemen);
        return null;
      case "Sebar":
      case "Hasilkan":
        return node.nilai;
      case "Objek":
        for (const properti of node.properti) this.telusuriProperti(properti, scope);
        return null;
      case "FungsiEkspresi":
        this.telusuriFungsi(node, scope);
        return null;
      case "KelasEkspresi":
        this.telusuriKelasEkspresi(node, scope);
        return null;
      case "Biner":
        this.tertunda.push(node.kanan);
        return node.kiri;
      case "Unary": {
        if (node.operator !== "typeof" || node.operand.tipe !== "Identifier") return node.operand;
        this.rujuk(node.operand, scope);
        const resolusi = this.tabel.resolusiUntuk(node.operand);
        if (resolusi) resolusi.operandJenisDari = true;
        return null;
      }
      case "Kondisional":
        this.tertunda.push(node.jikaSalah, node.jikaBenar);
        return node.kondisi;
      case "TemplateLiteral":
      case "HtmlTemplate":
        for (let i = node.bagian.length - 1; i >= 0; i--) {
          const bagian = node.bagian[i];
          if ("ekspresi" in bagian) this.tertunda.push(bagian.ekspresi);
        }
        return null;
      default:
        return null;
    }
  }

  /** The object of an access: only there can the name `induk` mean the parent object. */
  private masukiObjek(objek: Ekspresi, scope: Scope): Ekspresi | null {
    if (objek.tipe !== "Identifier") return objek;
    this.rujuk(objek, scope, true);
    return null;
  }

  private tunda(daftar: readonly (Ekspresi | Sebar)[]): void {
    for (let i = daftar.length - 1; i >= 0; i--) this.tertunda.push(daftar[i]);
  }

  private telusuriProperti(properti: Properti, scope: Scope): void {
    if (properti.jenis === "singkat") {
      const kemunculan = this.rujuk(properti.nilai, scope);
      if (kemunculan) kemunculan.singkat = true;
      return;
    }
    if (properti.jenis === "terhitung") {
      this.telusuriEkspresi(properti.kunci, scope);
    } else if ("jenisKunci" in properti && properti.jenisKunci === "terhitung") {
      this.telusuriEkspresi(properti.kunci, scope);
    }
    this.telusuriEkspresi(properti.nilai, scope);
  }

  private telusuriFungsi(fungsi: FungsiEkspresi, scope: Scope): void {
    const dalam = this.scopeBaru("fungsi", scope, fungsi.asinkron);
    if (fungsi.panah) dalam.panah = true;
    if (fungsi.metodeObjek) dalam.metodeObjek = true;
    this.daftarkanParameter(fungsi, dalam);
    this.telusuriDaftar(fungsi.badan, dalam, fungsi);
  }

  /**
   * The name of a class expression is visible only inside the class, its base class included:
   * `kelas A turunan A { }` reads its own name too early, whatever `A` means outside.
   */
  private telusuriKelasEkspresi(kelas: KelasEkspresi, scope: Scope): void {
    if (kelas.nama === null) {
      if (kelas.turunan) this.telusuriEkspresi(kelas.turunan, scope);
      this.telusuriAnggotaKelas(kelas.anggota, scope, null);
      return;
    }
    const dalam = this.scopeBaru("blok", scope);
    const letakNama = {
      baris: kelas.namaBaris ?? kelas.baris,
      kolom: kelas.namaKolom ?? kelas.kolom,
    };
    const info = this.daftar(dalam, kelas.nama, "kelas", kelas, letakNama, 0);
    if (kelas.turunan) this.telusuriEkspresi(kelas.turunan, dalam);
    if (info) info.urutan = this.nomorUrut();
    this.telusuriAnggotaKelas(kelas.anggota, dalam, info);
  }

  /** `kelas` is the declaration of the class's name, if it has one. */
  protected telusuriAnggotaKelas(
    daftar: readonly AnggotaKelas[],
    scope: Scope,
    kelas: InfoDeklarasi | null,
  ): void {
    if (kelas) this.kelasTerbuka.add(kelas);
    for (const anggota of daftar) {
      if (anggota.jenis === "galat") continue;
      if (anggota.jenis === "blokStatis") {
        this.telusuriDaftar(anggota.badan, this.scopeBaru("fungsi", scope), anggota);
        continue;
      }
      if (anggota.jenisKunci === "terhitung") this.telusuriEkspresi(anggota.kunci, scope);
      if (anggota.jenis !== "field") {
        this.telusuriFungsi(anggota.nilai, scope);
      } else if (anggota.nilai) {
        this.telusuriEkspresi(anggota.nilai, this.scopeBaru("fungsi", scope));
      }
    }
    if (kelas) this.kelasTerbuka.delete(kelas);
  }
}
