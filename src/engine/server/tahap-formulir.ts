/**
 * Whether a visitor has seen what became of his form. What he sends before that is a second tap, or a request that his
 * browser repeats; what he sends afterwards he means once more. A cookie of its own tells it, which comes with the
 * answer: nothing else that is on its way for him can take its place.
 *
 * An answer that redirects him has not been seen yet. Its cookie says where he is sent, and the next answer from there
 * brings a new one, be it a page, a file, or a mistake.
 */
import { createHash, randomUUID } from "node:crypto";
import type { Jawaban } from "./jawaban.ts";

export interface Tahap {
  /** Empty until the first form is answered. */
  nama: string;
  /** Stands for the request whose answer he sees next. */
  menuju?: string;
}

/** A request as far as a redirect repeats it. */
export interface Tujuan {
  /** With its query. */
  alamat: string;
  /** What kind of answer it accepts: so a page that is opened differs from a script that asks. */
  cara?: string;
}

const POLA_TAHAP = /^([\da-f-]{0,36})(?:\.([\w-]{16}))?$/;
const PANJANG_SIDIK = 16;
const TANPA_FORMULIR: Tahap = { nama: "" };

export function bacaTahap(kuki: string | undefined): Tahap {
  const [, nama = "", menuju] = (kuki && POLA_TAHAP.exec(kuki)) || [];
  return nama === "" && menuju === undefined ? TANPA_FORMULIR : { nama, menuju };
}

export function sampaiDiTujuan({ menuju }: Tahap, tujuan: Tujuan): boolean {
  return menuju !== undefined && menuju === sidik(tujuan);
}

/** The cookie that comes with an answer which the visitor has waited for. */
export function tahapBerikut({ nama }: Tahap, { header }: Jawaban, { cara }: Tujuan): string {
  const lokasi = header?.location;
  if (typeof lokasi !== "string") return randomUUID();
  // As browsers write it.
  const { pathname, search } = new URL(lokasi, "http://localhost");
  return `${nama}.${sidik({ alamat: pathname + search, cara })}`;
}

function sidik({ alamat, cara }: Tujuan): string {
  const hasil = createHash("sha256").update(`${cara} ${alamat}`).digest("base64url");
  return hasil.slice(0, PANJANG_SIDIK);
}
