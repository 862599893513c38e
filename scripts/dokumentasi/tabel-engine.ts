/**
 * Every reference table. What a row names, and what that is in JavaScript, comes from the tables by which
 * the engine itself works.
 */
import { ATURAN_BAWAAN } from "../../src/engine/analisis/registri.ts";
import { ALIAS_ANGGOTA, ALIAS_ANGGOTA_KLIEN } from "../../src/engine/bahasa/metode.ts";
import { ENTRI, JENIS, type Jenis } from "../../src/engine/bahasa/registri.ts";
import { cariPerintah, DAFTAR_PERINTAH } from "../../src/engine/cli/bantuan.ts";
import { buatBasisData } from "../../src/engine/eksekusi/basis-data.ts";
import { buatLingkungan } from "../../src/engine/eksekusi/lingkungan.ts";
import { ANGGOTA_PERMINTAAN, ANGGOTA_RESPONS } from "../../src/engine/lsp/completion/http.ts";
import { daftarEkspor } from "../../src/engine/lsp/pustaka-navigasi.ts";
import { bawaan } from "../../src/host/engine-texts.ts";
import { KAWUNG_JS, padanan, type Tabel } from "./bentuk-tabel.ts";
import { TABEL_KATA } from "./tabel-kata.ts";

/** One value of each kind that has members with Indonesian names. */
const CONTOH_NILAI: Record<string, object> = {
  teks: Object(""),
  larik: [],
  angka: Object(0),
  tanggal: new Date(),
  regex: /a/,
  galat: new Error(),
  janji: Promise.resolve(),
  "peta-himpunan": Object.assign(new Map(), { add: Set.prototype.add }),
  // Node.js has no keyboard events.
  peristiwa: Object.assign(new Event("click"), { key: "", code: "" }),
  // Of a response its `type` is left out: that name is the one for events.
  jawaban: { text: "", statusText: "", headers: "", redirected: "" },
};

export const TABEL = new Map<string, Tabel>([
  ...TABEL_KATA,
  ["kelas-bawaan", entri(JENIS.KELAS)],
  ["fungsi-bawaan", entri(JENIS.FUNGSI)],
  ["fungsi-klien", entri(JENIS.RUNTIME_KLIEN)],
  ...ENTRI.filter(({ anggota }) => anggota.size > 0).map(({ nama, anggota }): [string, Tabel] => [
    nama,
    {
      kolom: KAWUNG_JS,
      baris: Array.from(anggota, ([satu, js]) => ({ nama: satu, sel: [`${nama}.${satu}`, js] })),
    },
  ]),
  ...Object.entries(CONTOH_NILAI).map(([nama, nilai]): [string, Tabel] => [
    `metode-${nama}`,
    padanan([...ALIAS_ANGGOTA].filter(([, js]) => punyaAnggota(nilai, js))),
  ]),
  [
    "metode-elemen",
    padanan(Array.from(ALIAS_ANGGOTA_KLIEN, ([nama, [pertama]]) => [nama, pertama])),
  ],
  ["basis-data", basisData()],
  ["lingkungan", lingkungan()],
  ["permintaan", anggotaHttp("permintaan", ANGGOTA_PERMINTAAN)],
  ["respons", anggotaHttp("respons", ANGGOTA_RESPONS)],
  [
    "perintah",
    {
      kolom: ["Perintah"],
      baris: DAFTAR_PERINTAH.map(({ nama, pemakaian, ringkas }) => ({
        nama,
        sel: [pemakaian],
        arti: ringkas,
      })),
    },
  ],
  ["opsi-run", opsi("run")],
  [
    "aturan",
    { kolom: ["Aturan"], baris: ATURAN_BAWAAN.map(({ id }) => ({ nama: id, sel: [id] })) },
  ],
  ...Object.entries(bawaan).map(([berkas, isi]): [string, Tabel] => [
    `bawaan:${berkas.replace(/\.indo$/, "")}`,
    pustaka(isi),
  ]),
]);

/** What every object has doesn't count. */
function punyaAnggota(nilai: object, nama: string): boolean {
  return nama in nilai && Reflect.get(nilai, nama) !== Reflect.get(Object.prototype, nama);
}

function entri(jenis: Jenis): Tabel {
  const dipilih = ENTRI.filter((satu) => satu.jenis === jenis);
  const berpadanan = dipilih.some(({ js }) => js !== null);
  return {
    kolom: berpadanan ? KAWUNG_JS : ["Kawung"],
    baris: dipilih.map(({ nama, js }) => ({ nama, sel: js === null ? [nama] : [nama, js] })),
  };
}

function basisData(): Tabel {
  const basisData = buatBasisData(undefined, "");
  const baris = [
    ...Object.keys(basisData).map((nama) => ({ nama, sel: [`basisData.${nama}`] })),
    ...Object.keys(basisData.buka("data")).map((nama) => ({ nama, sel: [`data.${nama}`] })),
  ];
  return { kolom: ["Kawung"], baris };
}

function lingkungan(): Tabel {
  const kosong = buatLingkungan({ nilai: {}, deklarasi: [], rahasia: [] });
  const baris = Object.getOwnPropertyNames(kosong).map((nama) => {
    return { nama, sel: [`lingkungan.${nama}`] };
  });
  return { kolom: ["Kawung"], baris };
}

function anggotaHttp(objek: string, anggota: readonly { label: string; detail: string }[]): Tabel {
  return {
    kolom: ["Kawung"],
    baris: anggota.map(({ label, detail }) => ({
      nama: label,
      sel: [`${objek}.${label}`],
      arti: detail,
    })),
  };
}

/** The help of a command has a line for each option: the option, blanks, and what it does. */
function opsi(perintah: string): Tabel {
  const baris = (cariPerintah(perintah)?.rincian ?? []).flatMap((satu) => {
    const [, tulisan, arti] = /^(--.*?) {2,}(.+)$/.exec(satu) ?? [];
    return tulisan ? [{ nama: tulisan.split(" ", 1)[0], sel: [tulisan], arti }] : [];
  });
  return { kolom: ["Opsi"], baris };
}

/** Each exported function has a remark right above it. */
function pustaka(isi: string): Tabel {
  const baris = isi.split("\n");
  return {
    kolom: ["Fungsi"],
    baris: daftarEkspor(isi).map(({ nama, tandaTangan }) => {
      const akhir = baris.findIndex((satu) => satu.startsWith(`ekspor fungsi ${nama}(`));
      let awal = akhir;
      while (baris[awal - 1]?.startsWith("// ")) awal--;
      const arti = baris.slice(awal, akhir).map((satu) => satu.slice("// ".length));
      return {
        nama,
        sel: [tandaTangan.replace(/^ekspor fungsi | \{$/g, "")],
        arti: arti.join(" "),
      };
    }),
  };
}
