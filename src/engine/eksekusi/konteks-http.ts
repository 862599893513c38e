/** The request of a page run: what the preview or a server tells about it. */
import {
  type BadanPermintaan,
  buatPermintaanLingkungan,
  type DataServer,
  type PermintaanLingkungan,
  susunPermintaanLingkungan,
} from "../runtime/permintaan-lingkungan.ts";
import { MAKS_BADAN } from "./batas.ts";

/** Every field is optional and checked, since it may come from a page. */
export interface RekamanPermintaan {
  metode?: unknown;
  jalur?: unknown;
  url?: unknown;
  params?: unknown;
  query?: unknown;
  queryDaftar?: unknown;
  badan?: unknown;
  header?: unknown;
  kuki?: unknown;
  /** Only a server gives this, and it has made it itself. */
  server?: DataServer;
}

const TANPA_LINGKUNGAN = { nilai: {}, rahasia: [] };

export function buatKonteksHttp(rekaman: RekamanPermintaan = {}): PermintaanLingkungan {
  const permintaan = {
    metode: teksAtau(rekaman.metode, "GET"),
    jalur: teksAtau(rekaman.jalur, "/"),
    url: teksAtau(rekaman.url, "/"),
    query: objekAtauKosong(rekaman.query),
    queryDaftar: objekAtauKosong(rekaman.queryDaftar),
    header: objekAtauKosong(rekaman.header),
    kuki: objekAtauKosong(rekaman.kuki),
    badan: bacaBadan(rekaman.badan),
    server: rekaman.server,
  };
  return buatPermintaanLingkungan(
    JSON.stringify(permintaan),
    JSON.stringify(objekAtauKosong(rekaman.params)),
    JSON.stringify(TANPA_LINGKUNGAN),
  );
}

/** The same for a record, as JSON, that a server has made itself. */
export function buatKonteksServer(rekaman: string): PermintaanLingkungan {
  const data = JSON.parse(rekaman);
  return susunPermintaanLingkungan(data, data.params, TANPA_LINGKUNGAN);
}

function bacaBadan(badan: unknown): BadanPermintaan {
  if (!adalahObjek(badan)) return { tipe: "", teks: "" };
  const { tipe, teks, form, mentah, charset } = badan;
  // A longer one counts as none.
  if (typeof tipe !== "string" || typeof teks !== "string" || teks.length > MAKS_BADAN) {
    return { tipe: "", teks: "" };
  }
  const hasil: BadanPermintaan = { tipe, teks };
  if (adalahTeks(mentah)) hasil.mentah = mentah;
  if (adalahTeks(charset)) hasil.charset = charset;
  if (!adalahObjek(form)) return hasil;
  const { nilai, daftar } = form;
  return adalahPeta(nilai, adalahTeks) && adalahPeta(daftar, adalahDaftarTeks)
    ? { ...hasil, form: { nilai, daftar } }
    : hasil;
}

function teksAtau(nilai: unknown, bawaan: string): string {
  return typeof nilai === "string" && nilai !== "" ? nilai : bawaan;
}

function objekAtauKosong(nilai: unknown): object {
  return adalahObjek(nilai) ? nilai : {};
}

function adalahObjek(nilai: unknown): nilai is Record<string, unknown> {
  return typeof nilai === "object" && nilai !== null;
}

function adalahPeta<T>(
  nilai: unknown,
  isi: (satu: unknown) => satu is T,
): nilai is Record<string, T> {
  return adalahObjek(nilai) && Object.values(nilai).every(isi);
}

function adalahTeks(nilai: unknown): nilai is string {
  return typeof nilai === "string";
}

function adalahDaftarTeks(nilai: unknown): nilai is string[] {
  return Array.isArray(nilai) && nilai.every(adalahTeks);
}
