/**
 * The visitors of a site. A visitor is known by a random name in a cookie; only who has sent a form takes
 * up room here, so that programs that merely look at the pages push nobody out.
 *
 * Who saves data gets a new name: one that somebody else has slipped him must not let that one in after
 * he has signed in. The answer with the new name can get lost, or a second tap can be on its way, so the
 * old name goes on for a while, and leads to what was saved under it.
 *
 * Two products that are bought from one page before the first answer has arrived both come with the old
 * name. The token of that page tells that they belong together: they are worked on one after the other,
 * and the second finds what the first has saved. That ends as soon as somebody comes with the new name,
 * and a login is never found that way: who was at the device before may know the old name and the token.
 * For the same reason a login begins a session of its own, which no name from before can end.
 *
 * The same form is a second tap or a repeated request, and has been answered, until its visitor has a name
 * that only came with the page that shows the answer. Names that he gets otherwise, as when his page asks
 * for news while he waits, go on where the one before was. A redirect brings such a name as well: who comes
 * with it to where he was sent sees the answer next.
 */
import { createHmac, randomBytes, randomUUID, timingSafeEqual } from "node:crypto";
import { KUKI_SESI, type PemakaianSesi } from "../runtime/permintaan-lingkungan.ts";
import type { JawabanHalaman } from "./jawaban.ts";
import { Ketukan, type NamaBaru, type Terjawab } from "./ketukan.ts";
import { type Catatan, type Isi, mulaiSesi, RakSesi, type Sesi } from "./rak-sesi.ts";

/** What shows who has sent a request, and what for. */
export interface Kedatangan {
  kuki: Readonly<Record<string, string>>;
  /** Came with a form or from a script. */
  token?: string;
  /** The file of the page that is asked. */
  target: string;
  /** Where it is, with its query. */
  alamat: string;
  /** What kind of answer it accepts: so a page that is opened differs from a script that asks. */
  cara?: string;
  /** Stands for all that a form contains; absent for other requests. */
  formulir?: string;
  /** It contains a secret, as a login does. */
  rahasia?: boolean;
}

export interface Pengunjung {
  /** The name in the cookie; null for who has none yet. */
  nama: string | null;
  /** JSON text of the saved data. */
  data: string | null;
  /** What the token is made of. It stays when the name changes, so that open forms stay valid. */
  benih: string;
  token?: string;
  /** Of the name with which he came, as in `Catatan`. */
  tahap: string;
  /** Where the data was found. */
  catatan?: Catatan;
  /** The name, the page's token and the target with which he came; absent for a login. */
  tanda?: string;
  /** He logs in. */
  masuk?: boolean;
  /** He sees next what became of his form. */
  menjawab?: boolean;
  /** He came with the name before the one under which the data was found. */
  dilanjutkan?: boolean;
}

interface Lanjutan {
  nama: string;
  /** Milliseconds since 1970. */
  sampai: number;
}

const UMUR_DETIK = 24 * 60 * 60;
const UMUR_NAMA_LAMA_MS = 5 * 60_000;
/** A browser that comes with its old name after that time has never got the new one. */
const JAWABAN_HILANG_MS = 30_000;
const MAKS_TAK_TERPAKAI = 100;
const MAKS_LANJUTAN = 4000;
const PANJANG_ACAK = 36;
const POLA_NAMA = /^[\da-f-]{36}$/;
const TANPA_NAMA: NamaBaru = { nama: "", umur: 0 };

export class DaftarPengunjung {
  private readonly rak = new RakSesi();
  private readonly ketukan = new Ketukan();
  private readonly kunci = randomBytes(32);
  /** Were made for visitors whose pages have not asked for one, and are known to nobody. */
  private readonly takTerpakai: Pengunjung[] = [];
  /** By the name, token and target of a form: under which name it was saved. The oldest come first. */
  private readonly lanjutan = new Map<string, Lanjutan>();
  /** By name and token: the last form that is worked on. */
  private readonly berjalan = new Map<string, Promise<void>>();

  async layani(
    datang: Kedatangan,
    kerja: (pengunjung: Pengunjung) => Promise<JawabanHalaman>,
  ): Promise<Terjawab> {
    const pengunjung = this.kenali(datang.kuki);
    const jawab = async (untuk: Pengunjung): Promise<Terjawab> => {
      const jawaban = await kerja(untuk);
      const menuju = bacaAlihan(jawaban, datang);
      return { jawaban, sesi: this.terapkan(untuk, jawaban.perubahan ?? {}, menuju) };
    };
    const { nama, tahap, catatan } = pengunjung;
    const { token, formulir, rahasia: masuk } = datang;
    if (nama === null) return jawab(pengunjung);
    const menjawab = formulir !== undefined || catatan?.menuju === tujuan(datang);
    if (token === undefined) return jawab({ ...pengunjung, masuk, menjawab });
    const halaman = `${nama} ${token}`;
    // A token from before the site began anew proves nothing, but still belongs to one page.
    const sah = this.tokenSah(pengunjung, token);
    const bergiliran = () =>
      this.bergiliran(halaman, () => {
        const terbaru = sah ? this.teruskan(nama, halaman, datang) : this.cari(nama);
        return jawab({ ...terbaru, tahap, masuk, menjawab });
      });
    if (formulir === undefined) return bergiliran();
    const { jawaban, sesi } = await this.ketukan.sekali(
      `${tahap} ${token} ${formulir}`,
      bergiliran,
    );
    return { jawaban, sesi: sesi && this.bolehMenerima(datang, nama, sesi) ? sesi : null };
  }

  kenali(kuki: Readonly<Record<string, string>>): Pengunjung {
    const nama = POLA_NAMA.test(kuki[KUKI_SESI] ?? "") ? kuki[KUKI_SESI] : null;
    if (nama === null) return this.takTerpakai.pop() ?? tanpaCatatan(null, randomUUID());
    const pengunjung = this.cari(nama);
    const { catatan } = pengunjung;
    if (catatan) {
      this.rak.sambut(catatan);
      if (catatan.tanda !== undefined) this.lanjutan.delete(catatan.tanda);
      if (catatan.pendahulu) gantikan(catatan.pendahulu);
      catatan.pendahulu = undefined;
    }
    return pengunjung;
  }

  /** Another one for each page that is made, valid as long as the session. */
  token(pengunjung: Pengunjung): string {
    pengunjung.token ??= this.buatToken(pengunjung, randomUUID());
    return pengunjung.token;
  }

  tokenSah(pengunjung: Pengunjung, token: string | undefined): boolean {
    if (pengunjung.nama === null || token === undefined) return false;
    const benar = Buffer.from(this.buatToken(pengunjung, token.slice(0, PANJANG_ACAK)));
    const diterima = Buffer.from(token);
    return diterima.length === benar.length && timingSafeEqual(diterima, benar);
  }

  private buatToken({ benih }: Pengunjung, acak: string): string {
    const segel = createHmac("sha256", this.kunci).update(`${benih} ${acak}`).digest("base64url");
    return acak + segel;
  }

  private cari(nama: string): Pengunjung {
    const catatan = this.rak.cari(nama);
    if (!catatan) return tanpaCatatan(nama, nama);
    const { data, tahap, sesi } = catatan;
    return { nama, data, benih: sesi.benih, tahap, catatan };
  }

  /** Works on the forms of one page one after the other. */
  private async bergiliran<Hasil>(halaman: string, kerja: () => Promise<Hasil>): Promise<Hasil> {
    const hasil = (this.berjalan.get(halaman) ?? Promise.resolve()).then(kerja);
    const usai = hasil.then(
      () => {},
      () => {},
    );
    this.berjalan.set(halaman, usai);
    await usai;
    if (this.berjalan.get(halaman) === usai) this.berjalan.delete(halaman);
    return hasil;
  }

  /** Who has sent a form, with what the one before it from the same page has saved. */
  private teruskan(nama: string, halaman: string, datang: Kedatangan): Pengunjung {
    const tanda = `${halaman} ${datang.target}`;
    const lanjutan = this.lanjutan.get(tanda);
    if (datang.rahasia) this.lanjutan.delete(tanda);
    else if (lanjutan && lanjutan.sampai >= Date.now()) {
      const terbaru = this.cari(lanjutan.nama);
      if (terbaru.catatan) return { ...terbaru, tanda, dilanjutkan: true };
    }
    const pengunjung = this.cari(nama);
    return datang.rahasia ? pengunjung : { ...pengunjung, tanda };
  }

  /**
   * Whoever has come with his new name needs it no more, and nobody else shall get it. Into the session of
   * a login leads only the form with the password.
   */
  private bolehMenerima({ rahasia }: Kedatangan, lama: string, { nama }: NamaBaru): boolean {
    const catatan = this.rak.cari(nama);
    if (!catatan) return nama === "";
    return !catatan.dikenal && (rahasia || catatan.sesi === this.rak.cari(lama)?.sesi);
  }

  /**
   * Does what the page has asked for. Gives the name that the visitor gets, or null. `menuju` is the request
   * to which he is redirected.
   */
  terapkan(
    pengunjung: Pengunjung,
    { sesi, csrf }: PemakaianSesi,
    menuju?: string,
  ): NamaBaru | null {
    const { nama, benih, data, catatan } = pengunjung;
    if (sesi === null) {
      // Who knows only the name that a visitor had before must not log him out.
      if (catatan && data !== null) this.rak.akhiri(catatan.sesi);
      return nama === null ? null : TANPA_NAMA;
    }
    if (sesi !== undefined) return this.simpan(pengunjung, sesi, menuju);
    if (this.perluNamaBaru(pengunjung)) return this.namaiLagi(pengunjung, menuju);
    if (nama !== null) return null;
    if (csrf) return { nama: benih, umur: UMUR_DETIK };
    if (this.takTerpakai.length < MAKS_TAK_TERPAKAI) this.takTerpakai.push(pengunjung);
    return null;
  }

  /** Not when he has got another one meanwhile, which may lead to newer data. */
  private perluNamaBaru({ nama, catatan, menjawab, dilanjutkan }: Pengunjung): boolean {
    if (nama === null || dilanjutkan) return false;
    const diganti = catatan?.diganti ?? Number.POSITIVE_INFINITY;
    return diganti === Number.POSITIVE_INFINITY
      ? menjawab === true
      : Date.now() - diganti > JAWABAN_HILANG_MS;
  }

  private simpan(pengunjung: Pengunjung, data: string, menuju?: string): NamaBaru | null {
    const { nama, benih, tanda, masuk } = pengunjung;
    const catatan = nama === null ? undefined : this.catatanDari(pengunjung);
    // He has logged out while this page was still being made for him.
    if (catatan?.sesi.berakhir) return null;
    if (catatan) gantikan(catatan);
    const lama = catatan?.sesi ?? mulaiSesi(benih);
    const sesi = masuk ? this.rak.gantikan(lama) : lama;
    const baru = this.namai(pengunjung, sesi, { data, tanda }, menuju);
    if (tanda !== undefined) this.catatLanjutan(tanda, baru.nama);
    return baru;
  }

  private namaiLagi(pengunjung: Pengunjung, menuju?: string): NamaBaru | null {
    const pendahulu = this.catatanDari(pengunjung);
    if (pendahulu.sesi.berakhir) return null;
    return this.namai(pengunjung, pendahulu.sesi, { data: pengunjung.data, pendahulu }, menuju);
  }

  /** The name of who has saved nothing yet is what his tokens are made of. */
  private catatanDari({ benih, catatan }: Pengunjung): Catatan {
    const ada = catatan ?? this.rak.cari(benih);
    return ada ?? this.taruh(benih, mulaiSesi(benih), { data: null, tahap: benih });
  }

  private namai(
    { tahap, catatan, menjawab }: Pengunjung,
    sesi: Sesi,
    isi: Pick<Isi, "data" | "tanda" | "pendahulu">,
    menuju?: string,
  ): NamaBaru {
    const nama = randomUUID();
    const terlihat = menjawab && menuju === undefined;
    this.taruh(nama, sesi, {
      ...isi,
      tahap: terlihat ? nama : tahap,
      menuju: menjawab ? menuju : catatan?.menuju,
    });
    return { nama, umur: UMUR_DETIK };
  }

  private taruh(nama: string, sesi: Sesi, isi: Omit<Isi, "sampai">): Catatan {
    return this.rak.taruh(nama, sesi, { ...isi, sampai: Date.now() + UMUR_DETIK * 1000 });
  }

  private catatLanjutan(tanda: string, nama: string): void {
    this.lanjutan.delete(tanda);
    this.lanjutan.set(tanda, { nama, sampai: Date.now() + UMUR_NAMA_LAMA_MS });
    if (this.lanjutan.size <= MAKS_LANJUTAN) return;
    const [tertua = ""] = this.lanjutan.keys();
    this.lanjutan.delete(tertua);
  }
}

function tanpaCatatan(nama: string | null, benih: string): Pengunjung {
  return { nama, data: null, benih, tahap: benih };
}

function tujuan({ alamat, cara }: Pick<Kedatangan, "alamat" | "cara">): string {
  return `${cara} ${alamat}`;
}

function bacaAlihan({ header }: JawabanHalaman, { cara }: Kedatangan): string | undefined {
  const lokasi = header?.location;
  if (typeof lokasi !== "string") return undefined;
  // As browsers write it.
  const { pathname, search } = new URL(lokasi, "http://localhost");
  return tujuan({ alamat: pathname + search, cara });
}

/** Its visitor has another name now. */
function gantikan(catatan: Catatan): void {
  const kini = Date.now();
  catatan.diganti = Math.min(catatan.diganti, kini);
  catatan.sampai = Math.min(catatan.sampai, kini + UMUR_NAMA_LAMA_MS);
}

export function susunKuki({ nama, umur }: NamaBaru, aman: boolean): string {
  const kuki = `${KUKI_SESI}=${nama}; Path=/; Max-Age=${umur}; SameSite=Lax; HttpOnly`;
  return aman ? `${kuki}; Secure` : kuki;
}
