import type { KunciAnggota, Objek, Properti, PropertiMetode } from "../simpul.ts";
import type { Token } from "../token.ts";
import { bacaPenandaAnggota, type PenandaAnggota, parseAnggotaFungsi } from "./anggota.ts";
import { tambah } from "./daftar.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { type KunciPolos, kunciPolos } from "./kunci.ts";

export function parseObjekLiteral(parser: KeadaanParser): Objek {
  const { baris, kolom } = parser.maju();
  let properti: Properti[] = [];
  while (!parser.cek("RBRACE")) {
    properti = tambah(properti, parseProperti(parser));
    if (!parser.cek("KOMA")) break;
    parser.maju();
  }
  parser.harapkan(
    "RBRACE",
    "Diharapkan '}' untuk menutup object literal (atau ',' sebelum properti berikutnya)",
  );
  return { tipe: "Objek", properti, baris, kolom };
}

function parseProperti(parser: KeadaanParser): Properti {
  const awal = parser.tokenSekarang();
  const { baris, kolom } = awal;
  if (awal.tipe === "SPREAD") {
    parser.maju();
    return { jenis: "sebar", nilai: parser.parseEkspresi(), baris, kolom };
  }
  const penanda = bacaPenandaAnggota(parser, false);
  const token = parser.tokenSekarang();
  if (token.tipe === "LBRACKET") {
    parser.maju();
    const kunci = parser.parseEkspresi();
    parser.harapkan("RBRACKET", "Diharapkan ']' untuk menutup kunci terhitung");
    if (penanda !== null || parser.cek("LPAREN")) {
      return parseMetode(parser, penanda, { jenisKunci: "terhitung", kunci }, awal, token);
    }
    if (!parser.cek("TITIK_DUA")) {
      throw parser.galatDitemukan(
        "Diharapkan ':' (nilai) atau '(' (metode) setelah kunci terhitung",
      );
    }
    parser.maju();
    return { jenis: "terhitung", kunci, nilai: parser.parseEkspresi(), baris, kolom };
  }
  const polos = kunciPolos(token);
  if (polos === null) {
    throw parser.galatDitemukan("Diharapkan kunci properti (nama, teks, angka, atau [ekspresi])");
  }
  parser.maju();
  const { jenis, kunci } = polos;
  if (penanda !== null || parser.cek("LPAREN")) {
    tolakProto(polos, token);
    return parseMetode(parser, penanda, { jenisKunci: jenis, kunci }, awal, token);
  }
  if (parser.cek("TITIK_DUA")) {
    tolakProto(polos, token);
    parser.maju();
    return { jenis, kunci, nilai: parser.parseEkspresi(), baris, kolom };
  }
  const berakhir = parser.cek("KOMA") || parser.cek("RBRACE");
  if (berakhir && token.tipe === "IDENTIFIER") {
    tolakProto(polos, token);
    parser.validasiNamaNilai(token);
    const nilai = { tipe: "Identifier", nama: kunci, baris, kolom } as const;
    return { jenis: "singkat", kunci, nilai, baris, kolom };
  }
  const tambahan = berakhir
    ? ' (properti singkat hanya untuk nama variabel; tulis "kunci: nilai")'
    : "";
  throw parser.galatDitemukan(`Diharapkan ':' setelah kunci properti${tambahan}`);
}

/** Inside a method of an object literal, `induk` is an ordinary name. */
function parseMetode(
  parser: KeadaanParser,
  penanda: PenandaAnggota | null,
  kunci: KunciAnggota,
  awal: Token,
  tokenKunci: Token,
): PropertiMetode {
  const pembangkit = parser.penandaPembangkit;
  const { jenis, nilai } = parser.denganKonteksInduk(null, () =>
    parseAnggotaFungsi(parser, penanda, tokenKunci),
  );
  nilai.metodeObjek = true;
  const { baris, kolom } = awal;
  const properti: PropertiMetode = { jenis, ...kunci, nilai, baris, kolom };
  if (pembangkit !== null) {
    properti.pembangkitBaris = pembangkit.baris;
    properti.pembangkitKolom = pembangkit.kolom;
  }
  return properti;
}

function tolakProto({ kunci, jenis }: KunciPolos, token: Token): void {
  if (kunci !== "__proto__" || jenis === "angka") return;
  throw galatDi(
    token,
    '"__proto__" tidak boleh menjadi kunci object literal: di JavaScript bentuk itu mengubah prototype objek (celah prototype pollution), bukan membuat properti. Pakai nama lain, atau kunci terhitung ["__proto__"] bila memang butuh properti bernama itu.',
  );
}
