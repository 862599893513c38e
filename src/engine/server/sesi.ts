/**
 * The visitors of a site. A visitor is known by a random name in a cookie; only who has saved something takes up room
 * here, so that programs that merely look at the pages push nobody out.
 *
 * Who saves data gets a new name: one that somebody else has slipped him must not let that one in. The answer with the
 * new name can get lost, and other requests can be on their way, so the old name goes on until the new one has come
 * back. Whoever comes with it from where the data was saved finds that data. Anybody else finds what was there before,
 * and so does everybody once the owner has logged in: a login begins a session of its own, to which no name from before
 * leads, and which none can end.
 *
 * Pages that may change what is saved take turns, so that each adds to what the one before has left.
 */
import { createHmac, randomUUID, timingSafeEqual } from "node:crypto";
import type { PemakaianSesi } from "../runtime/permintaan-lingkungan.ts";
import { GiliranSesi } from "./giliran-sesi.ts";
import type { JawabanHalaman } from "./jawaban.ts";
import { Ketukan, type Terjawab } from "./ketukan.ts";
import { type Catatan, mulaiSesi, RakSesi, type Sesi } from "./rak-sesi.ts";

/** What shows who has sent a request, and what for. */
export interface Kedatangan {
  /** The name in his cookie. */
  nama?: string;
  /** Another one once he has seen the answer of a form. */
  tahap: string;
  /** The same for all that a browser sends, as long as its device stays where it is. */
  tempat: string;
  /** Came with a form or from a script. */
  token?: string;
  /** Stands for all that a form contains; absent for other requests. */
  formulir?: string;
  /** It contains a secret, as a login does. */
  rahasia?: boolean;
}

export interface Pengunjung {
  /** The name in the cookie; null for who has none yet. */
  nama: string | null;
  /** Every name of his begins with it. His tokens are made of it, so that open forms outlive names and restarts. */
  benih: string;
  /** JSON text of the saved data. */
  data: string | null;
  token?: string;
  /** Where the data was found. */
  catatan?: Catatan;
}

/** `mengubah`: the page may change what is saved, and waits until the ones before it have done so. */
export type PembukaSesi = (mengubah: boolean) => Promise<Pengunjung>;

/** So long data is kept after the last visit. */
const UMUR_MS = 24 * 60 * 60_000;
/** So long a request with the name before can be on its way. */
const DI_JALAN_MS = 30_000;
/** More than anybody's thumb sends while he logs in. */
const MAKS_DIMINTA_LAGI = 100;
/** The form can be quicker than the new name, also the second time. Browsers follow no more than some twenty. */
const MAKS_KALI_DIMINTA = 5;
const MAKS_TAK_TERPAKAI = 100;
const PANJANG_BENIH = 36;
const PANJANG_ACAK = 36;
const POLA_NAMA = /^(?:[\da-f-]{36}){1,2}$/;

/**
 * A form came with the name from before a login whose answer was on its way. Sent again, it has the new name: what
 * it saves would else stay behind in a session that its visitor has left.
 */
export class KirimSekaliLagi extends Error {}

export class DaftarPengunjung {
  private readonly rak = new RakSesi();
  private readonly ketukan = new Ketukan();
  private readonly giliran = new GiliranSesi();
  /** Were made for visitors whose pages have not asked for one, and are known to nobody. */
  private readonly takTerpakai: Pengunjung[] = [];

  async layani(
    datang: Kedatangan,
    kerja: (buka: PembukaSesi) => Promise<JawabanHalaman>,
  ): Promise<Terjawab> {
    const nama = POLA_NAMA.test(datang.nama ?? "") ? (datang.nama ?? null) : null;
    if (nama !== null) this.sambut(nama);
    const { tempat, tahap, token, formulir } = datang;
    if (formulir === undefined) return this.jawab(nama, datang, kerja);
    const { jawaban, sesi } = await this.ketukan.sekali(
      `${nama?.slice(0, PANJANG_BENIH) ?? tempat} ${token} ${formulir}`,
      nama && tahap,
      () => this.jawab(nama, datang, kerja),
    );
    const boleh = nama === null || this.bolehMenerima(datang, nama, sesi);
    return { jawaban, sesi: boleh ? sesi : null };
  }

  /** Another one for each page that is made, valid as long as its visitor has a name. */
  token(pengunjung: Pengunjung): string {
    pengunjung.token ??= buatToken(pengunjung, randomUUID());
    return pengunjung.token;
  }

  tokenSah(pengunjung: Pengunjung, token: string | undefined): boolean {
    if (pengunjung.nama === null || token === undefined) return false;
    const benar = Buffer.from(buatToken(pengunjung, token.slice(0, PANJANG_ACAK)));
    const diterima = Buffer.from(token);
    return diterima.length === benar.length && timingSafeEqual(diterima, benar);
  }

  private async jawab(
    nama: string | null,
    datang: Kedatangan,
    kerja: (buka: PembukaSesi) => Promise<JawabanHalaman>,
  ): Promise<Terjawab> {
    let pengunjung: Pengunjung | undefined;
    let usai = () => {};
    try {
      const jawaban = await kerja(async (mengubah) => {
        if (mengubah && nama !== null) {
          usai = await this.giliran.ambil(nama.slice(0, PANJANG_BENIH));
        }
        pengunjung = this.cari(nama, datang.tempat);
        if (mengubah) mintaLagi(pengunjung, datang);
        return pengunjung;
      });
      pengunjung ??= this.cari(nama, datang.tempat);
      return { jawaban, sesi: this.terapkan(pengunjung, jawaban.perubahan ?? {}, datang) };
    } finally {
      usai();
    }
  }

  /** He knows this name: those before it can go, but for what is still on its way. */
  private sambut(nama: string): void {
    const catatan = this.rak.cari(nama);
    if (!catatan) return;
    this.rak.sambut(catatan);
    const sampai = Date.now() + DI_JALAN_MS;
    // One that has been replaced goes soon, whoever comes with it.
    if (catatan.sampai > sampai) catatan.sampai = Date.now() + UMUR_MS;
    let { pendahulu } = catatan;
    catatan.pendahulu = undefined;
    for (; pendahulu; pendahulu = pendahulu.pendahulu) {
      pendahulu.sampai = Math.min(pendahulu.sampai, sampai);
    }
  }

  private cari(nama: string | null, tempat: string): Pengunjung {
    if (nama === null) {
      return this.takTerpakai.pop() ?? { nama, benih: randomUUID(), data: null };
    }
    const asal = this.rak.cari(nama);
    let catatan = asal;
    while (catatan?.penerus?.tempat === tempat) catatan = catatan.penerus.catatan;
    // The next time it is one step, however often he saves something under this name.
    if (asal && catatan && asal !== catatan) asal.penerus = { catatan, tempat };
    return { nama, benih: nama.slice(0, PANJANG_BENIH), data: catatan?.data ?? null, catatan };
  }

  /**
   * Whoever has come with his new name needs it no more, and nobody else shall get it. Into the session of
   * a login leads only the form with the password.
   */
  private bolehMenerima({ rahasia }: Kedatangan, lama: string, baru: string | null): boolean {
    const catatan = this.rak.cari(baru ?? "");
    if (!catatan) return baru === lama.slice(0, PANJANG_BENIH);
    if (catatan.dikenal || baruMasuk(catatan.sesi)) return false;
    return rahasia || catatan.sesi === this.rak.cari(lama)?.sesi;
  }

  /** Does what the page has asked for. Gives the name that the visitor gets, or null. */
  private terapkan(
    pengunjung: Pengunjung,
    { sesi, csrf }: PemakaianSesi,
    datang: Kedatangan,
  ): string | null {
    const { nama, benih, data, catatan } = pengunjung;
    if (typeof sesi === "string") return this.simpan(pengunjung, sesi, datang);
    if (nama !== null) {
      if (sesi === undefined) return null;
      // Who knows only the name that a visitor had before must not log him out.
      if (catatan && data !== null) this.rak.akhiri(catatan.sesi);
      // Leads to nothing, but the forms that he has open stay valid.
      return benih;
    }
    if (csrf) return benih;
    if (this.takTerpakai.length < MAKS_TAK_TERPAKAI) this.takTerpakai.push(pengunjung);
    return null;
  }

  private simpan(
    { nama, benih, catatan }: Pengunjung,
    data: string,
    { tempat, rahasia }: Kedatangan,
  ): string | null {
    // He has logged out while this page was still being made for him.
    if (catatan?.sesi.berakhir) return null;
    const sampai = Date.now() + UMUR_MS;
    const baru = benih + randomUUID();
    if (nama === null) {
      this.rak.taruh(baru, mulaiSesi(), { data, sampai });
      return baru;
    }
    const pendahulu = catatan ?? this.rak.taruh(nama, mulaiSesi(), { data: null, sampai });
    const { sesi } = pendahulu;
    if (rahasia) {
      this.rak.taruh(baru, this.rak.gantikan(sesi), { data, sampai, pendahulu });
      return baru;
    }
    // Was on its way when he got the name that he has now. Whoever else comes with an old one gets none of his own.
    if (pendahulu.dikenal && pendahulu !== this.rak.cari(nama)) {
      this.rak.ubah(pendahulu, data);
      return null;
    }
    const penerus = this.rak.taruh(baru, sesi, { data, sampai, pendahulu });
    pendahulu.penerus = { catatan: penerus, tempat };
    // It would take the place of the name with which he has logged in meanwhile.
    return baruMasuk(sesi) ? null : baru;
  }
}

function mintaLagi({ catatan }: Pengunjung, { formulir, rahasia }: Kedatangan): void {
  if (!catatan || formulir === undefined || rahasia || !baruMasuk(catatan.sesi)) return;
  const { dimintaLagi } = catatan.sesi;
  const kali = dimintaLagi.get(formulir) ?? 0;
  // The answer with the new name may have been lost.
  if (kali === MAKS_KALI_DIMINTA || dimintaLagi.size >= MAKS_DIMINTA_LAGI) return;
  dimintaLagi.set(formulir, kali + 1);
  throw new KirimSekaliLagi();
}

function baruMasuk({ ditinggalkan }: Sesi): boolean {
  return Date.now() - ditinggalkan < DI_JALAN_MS;
}

function buatToken({ benih }: Pengunjung, acak: string): string {
  return acak + createHmac("sha256", benih).update(acak).digest("base64url");
}
