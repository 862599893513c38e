import type { DaftarParameter, Ekspresi, Pola, Posisi } from "../simpul.ts";
import { tambah } from "./daftar.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { apakahAwalPola, parseNilaiAwalPola, parsePola, tolakSesudahSisa } from "./pola.ts";

/** Reads "( … )". */
export function parseDaftarParameter(parser: KeadaanParser, pesanKurung: string): DaftarParameter {
  parser.harapkan("LPAREN", pesanKurung);
  let parameter: string[] = [];
  let posisiParameter: Posisi[] = [];
  let nilaiAwal: (Ekspresi | null)[] | undefined;
  let polaParameter: (Pola | null)[] | undefined;
  let sisaParameter = false;
  while (parameter.length > 0 || !parser.cek("RPAREN")) {
    const urutan = parameter.length;
    sisaParameter = parser.cek("SPREAD");
    if (sisaParameter) parser.maju();
    const awal = parser.tokenSekarang();
    let pola: Pola | null = null;
    if (apakahAwalPola(awal)) {
      pola = parsePola(parser, false);
      parameter = tambah(parameter, pola.tipe === "PolaObjek" ? "{...}" : "[...]");
    } else {
      const pesan = sisaParameter
        ? "Diharapkan nama parameter setelah '...'"
        : "Diharapkan nama parameter";
      parameter = tambah(parameter, parser.harapkanNama(pesan).nilai);
    }
    posisiParameter = tambah(posisiParameter, { baris: awal.baris, kolom: awal.kolom });
    polaParameter = sejajarkan(polaParameter, urutan, pola);
    nilaiAwal = sejajarkan(nilaiAwal, urutan, sisaParameter ? null : parseNilaiAwalPola(parser));
    if (sisaParameter) {
      tolakSesudahSisa(
        parser,
        'Parameter sisa "..." harus parameter TERAKHIR dan tidak boleh punya nilai awal',
      );
      break;
    }
    if (!parser.cek("KOMA")) break;
    parser.maju();
  }
  parser.harapkan("RPAREN", "Diharapkan ')' setelah daftar parameter");
  const daftar: DaftarParameter = { parameter, posisiParameter };
  if (nilaiAwal !== undefined) daftar.nilaiAwal = nilaiAwal;
  if (sisaParameter) daftar.sisaParameter = true;
  if (polaParameter !== undefined) daftar.polaParameter = polaParameter;
  return daftar;
}

/** Adds an entry to a list that comes into being with its first entry that is not null. */
function sejajarkan<T>(
  daftar: (T | null)[] | undefined,
  urutan: number,
  isi: T | null,
): (T | null)[] | undefined {
  if (daftar === undefined && isi === null) return undefined;
  const hasil = daftar ?? new Array<T | null>(urutan).fill(null);
  hasil.push(isi);
  return hasil;
}
