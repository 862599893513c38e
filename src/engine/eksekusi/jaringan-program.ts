/** `jaringan.ambil` of a program. Requests and answers travel as plain data to whoever may use the network. */
import { bacaOpsiAmbil } from "../bahasa/opsi-ambil.ts";

export interface PermintaanJaringan {
  url: string;
  metode: string;
  header: [nama: string, nilai: string][];
  badan?: Uint8Array;
  /** What to do when the answer names another address. */
  alihan: "follow" | "manual" | "error";
}

export interface JawabanJaringan {
  /** Where the answer came from in the end. */
  url: string;
  dialihkan: boolean;
  status: number;
  teksStatus: string;
  header: [nama: string, nilai: string][];
  badan: Uint8Array;
}

export type AmbilJaringan = (permintaan: PermintaanJaringan) => Promise<JawabanJaringan>;

const STATUS_TANPA_BADAN = new Set([101, 204, 205, 304]);

/** The app lets no program into the network. */
export const TANPA_JARINGAN: AmbilJaringan = () =>
  Promise.reject(
    new Error(
      'Jaringan tidak dipakai di sini. Coba dengan "kwg run" di tab Terminal, atau di terminal komputer Anda',
    ),
  );

export function buatFetch(ambil: AmbilJaringan): typeof fetch {
  if (ambil === TANPA_JARINGAN) return ambil as () => Promise<never>;
  return async (masukan, opsi) => {
    const permintaan = new Request(masukan, bacaOpsiAmbil(opsi));
    const { url, status, teksStatus, header, badan, dialihkan } = await ambil({
      url: permintaan.url,
      metode: permintaan.method,
      header: [...permintaan.headers],
      badan: permintaan.body ? new Uint8Array(await permintaan.arrayBuffer()) : undefined,
      alihan: permintaan.redirect,
    });
    const isi = STATUS_TANPA_BADAN.has(status) ? null : new Uint8Array(badan);
    const jawaban = new Response(isi, { status, statusText: teksStatus, headers: header });
    return Object.defineProperties(jawaban, {
      url: { value: url },
      redirected: { value: dialihkan },
    });
  };
}
