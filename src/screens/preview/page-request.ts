/** What a link or a form of a previewed page asks for, or why the preview doesn't follow it. */
import { MAKS_BADAN } from "../../engine/eksekusi/batas.ts";
import type { RekamanPermintaan } from "../../host/engine-facade.ts";
import { type FormSubmission, formBadan, formQuery } from "./forms.ts";
import { PREVIEW_ORIGIN, type PreviewNavigation, parsePreviewNavigation } from "./navigation.ts";

export interface PageRequest extends Omit<Extract<PreviewNavigation, { kind: "route" }>, "kind"> {
  metode: "GET" | "POST";
  /** Of a POST request. */
  badan?: RekamanPermintaan["badan"];
  /** How messages name what was followed. */
  subjek: "Tautan rute" | "Formulir GET" | "Formulir POST";
}

export type Refusal = { refusal: string };

const URL_ENCODED = "application/x-www-form-urlencoded";

/** Null for a place in the page itself. */
export function requestOfLink(address: string): PageRequest | Refusal | null {
  const target = parsePreviewNavigation(address);
  switch (target.kind) {
    case "anchor":
      return null;
    case "blocked":
      return {
        refusal: `Tautan ke ${target.label} tidak dibuka. Pratinjau tanpa jaringan; hanya rute workspace dan jangkar sehalaman yang dibuka.`,
      };
    case "route":
      return { ...target, metode: "GET", subjek: "Tautan rute" };
  }
}

/** A form without an action goes to the page that it stands on; `url` is null when that has no route. */
export function requestOfForm(
  { metode, action, enctype, entries }: FormSubmission,
  url: string | null,
): PageRequest | Refusal {
  if (metode === "POST" && enctype !== URL_ENCODED) {
    return {
      refusal: `Formulir ${enctype} tidak dikirim di Pratinjau. Hanya ${URL_ENCODED} yang didukung.`,
    };
  }
  if (action === "" && url === null) {
    return {
      refusal:
        'Formulir tanpa action di halaman berkas editor tidak punya rute tujuan: beri action alamat rute (mis. action="/kirim") dan daftarkan di rute.kwg.',
    };
  }
  const address = action || `${PREVIEW_ORIGIN}${url}`;
  const target = parsePreviewNavigation(address);
  if (target.kind !== "route") {
    const label = target.kind === "blocked" ? target.label : address;
    return {
      refusal: `Formulir ke ${label} tidak dikirim: Pratinjau terisolasi tanpa jaringan, tujuan harus rute workspace.`,
    };
  }
  if (metode === "GET") {
    // The form's fields take the place of the address's own query.
    const { search, query, queryDaftar } = formQuery(entries);
    const newUrl = target.jalur + search;
    return { ...target, url: newUrl, query, queryDaftar, metode, subjek: "Formulir GET" };
  }
  const badan = formBadan(entries);
  // The engine would drop it, and the page would take the form for an empty one.
  if (badan.teks.length > MAKS_BADAN) {
    return { refusal: "Isian formulir terlalu panjang, jadi tidak dikirim di Pratinjau." };
  }
  return { ...target, metode, badan, subjek: "Formulir POST" };
}
