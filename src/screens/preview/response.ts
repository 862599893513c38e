/** What a page program answered, as HTML, and what the user should know about the answer. */
import type { ResponsHalaman } from "../../engine/eksekusi/program.ts";

const DEFAULT_REDIRECT_STATUS = 303;

/** `nilai` is what the program returned. It only counts when there is no response with a status. */
export function responsBodyHtml(
  respons: ResponsHalaman | null | undefined,
  nilai: unknown,
): string {
  if (respons?.status === undefined) return valueHtml(nilai);
  const { badan = "", jenis = "" } = respons;
  if (badan === "" || jenis.startsWith("text/html")) return badan;
  return `<!doctype html>
<html>
<head><meta charset="utf-8"></head>
<body><pre>${escapeText(badan)}</pre></body>
</html>`;
}

/** Null when there is nothing to tell. */
export function responsNote(respons: ResponsHalaman | null | undefined): string | null {
  if (!respons) return null;
  const parts = [describeStatus(respons), describeCookies(respons.kuki)].filter(Boolean);
  return parts.length === 0 ? null : `${parts.join(". ")}.`;
}

function valueHtml(value: unknown): string {
  if (typeof value === "string") return value;
  if (value === undefined || value === null) return "";
  try {
    // The texts in a list or record are data. Only a text that the program returns is a page.
    return (JSON.stringify(value) ?? "").replaceAll("&", "&amp;").replaceAll("<", "&lt;");
  } catch {
    return "";
  }
}

function escapeText(text: string): string {
  return text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;");
}

function describeStatus({ status, jenis, lokasi }: ResponsHalaman): string | null {
  if (lokasi) return `Respons ${status ?? DEFAULT_REDIRECT_STATUS} mengalihkan ke ${lokasi}`;
  if (status === undefined || status === 200) return null;
  return `Respons ${status}${jenis ? ` · ${jenis.split(";", 1)[0]}` : ""}`;
}

function describeCookies(cookies: readonly string[]): string | null {
  if (cookies.length === 0) return null;
  const names = cookies.map((cookie) => cookie.split("=", 1)[0]).filter(Boolean);
  return `${cookies.length} kuki dipasang halaman (${names.join(", ")}) tetapi tidak disimpan: Pratinjau terisolasi tanpa kuki jar, jadi permintaan berikutnya tidak membawanya; coba dengan kwg run`;
}
