/**
 * Most queries of a page take less time than their way to another process and back. A statement that
 * never ends could not be stopped in the room, though. So each one first runs in the process for
 * queries, and here only once it has been quick there, changes nothing, and is bound to end.
 */
import { KoneksiTetap } from "../../basisdata/koneksi.ts";
import type { Penggerak } from "../../basisdata/penggerak.ts";
import { bacaJawaban, susunParameter } from "../../basisdata/pesan.ts";
import { sifatKueri } from "../../basisdata/sql.ts";
import type { KueriBasisData } from "../../eksekusi/basis-data.ts";

/** In milliseconds. Whoever takes longer would hold up the other pages of the room. */
const CEPAT_MS = 20;
const MAKS_CEPAT = 200;
/** Who writes at the moment is waited for elsewhere. */
const ATURAN = "PRAGMA busy_timeout = 0; PRAGMA query_only = ON";

export class KueriRuang {
  private readonly milik: string;
  private readonly koneksi: KoneksiTetap | null;
  /** Statements that were quick the last time. */
  private readonly cepat = new Set<string>();

  /** `milik` is where the site's databases are. Without a library all queries go to the process. */
  constructor(milik: string, penggerak: Penggerak | null) {
    this.milik = milik;
    this.koneksi = penggerak && new KoneksiTetap(penggerak, ATURAN);
  }

  /**
   * For one run of a page. `jauh` gives the answer of the process for queries as it is; `saatMenulis` is
   * called before a query leaves that may change something.
   */
  untukHalaman(jauh: KueriBasisData, saatMenulis: () => void): KueriBasisData {
    /** What the page itself has written must be found by its next query, also when it has not waited. */
    let menulis = 0;
    return async (...kueri) => {
      const [, nama, jenis, sql, parameter] = kueri;
      if (menulis === 0 && this.koneksi && this.cepat.has(sql)) {
        const mulai = performance.now();
        try {
          const param = susunParameter(parameter);
          return this.koneksi.jalankan(this.milik, nama, jenis, { sql, param });
        } catch {
          // Whatever the reason: the process tries it again, and says why when it fails there too.
        } finally {
          if (performance.now() - mulai > CEPAT_MS) this.cepat.delete(sql);
        }
      }
      const { membaca } = sifatKueri(sql);
      if (!membaca) {
        menulis++;
        saatMenulis();
      }
      try {
        return this.baca(sql, String(await jauh(...kueri)));
      } finally {
        if (!membaca) menulis--;
      }
    };
  }

  private baca(sql: string, jawaban: string): unknown {
    const { hasil, lamaMs = CEPAT_MS } = bacaJawaban(jawaban);
    if (lamaMs < CEPAT_MS && sifatKueri(sql).berujung) {
      if (this.cepat.size === MAKS_CEPAT) this.cepat.clear();
      this.cepat.add(sql);
    }
    return hasil;
  }
}
