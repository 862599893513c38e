/** Commands that speak to the IDE: help, history, the check of a file, the editor, and `kwg`. */
import { jalankanKwg } from "../cli-runner.ts";
import { modul } from "../engine-modules.ts";
import { loadEngine } from "../engine-registry.ts";
import type { Giliran } from "../giliran.ts";
import { WORKSPACE_ROOT } from "../program-host.ts";
import { relative } from "../shims/path.ts";
import { BANTUAN } from "./bantuan.ts";
import {
  bacaTeks,
  diLuarProyek,
  galatBerkas,
  KODE,
  type Pelaksana,
  salahPakai,
  tanpaGaris,
} from "./konteks.ts";

/** Findings in the panel. */
const BATAS_TEMUAN = 200;
const LEBAR_NOMOR = 4;

interface TemuanBerkas {
  /** From 1, like `kolom`. */
  baris: number;
  kolom: number;
  jenis: "galat" | "peringatan";
  pesan: string;
}

export const bantuan: Pelaksana = (_argumen, { out }) => {
  out(BANTUAN.join("\n"));
  return KODE.selesai;
};

export const clear: Pelaksana = (argumen, konteks) => {
  if (argumen.length > 0) return salahPakai("clear", konteks);
  konteks.shell.onKeluaran({ kind: "clear", text: "" });
  return KODE.selesai;
};

export const history: Pelaksana = (argumen, konteks) => {
  const { shell, out } = konteks;
  if (argumen.length === 1 && argumen[0] === "-c") {
    shell.hapusRiwayat();
    out("Riwayat perintah dihapus.");
    return KODE.selesai;
  }
  if (argumen.length > 0) return salahPakai("history", konteks);
  for (const [i, baris] of shell.riwayat.entries()) {
    out(`${String(i + 1).padStart(LEBAR_NOMOR)}  ${baris}`);
  }
  return KODE.selesai;
};

export const periksa: Pelaksana = async (argumen, konteks) => {
  const { shell, out, err, dialihkan, giliran } = konteks;
  const [kata, ...lain] = tanpaGaris(argumen);
  if (kata === undefined || lain.length > 0 || !/\.indo$/i.test(kata)) {
    return salahPakai("periksa", konteks);
  }
  const berkas = shell.abs(kata);
  if (!shell.fs.existsSync(berkas)) {
    err(`✖ File tidak ditemukan: ${berkas}`);
    return KODE.gagal;
  }
  let teks: string | null;
  try {
    teks = await bacaTeks(berkas);
  } catch (galat) {
    err(`✖ ${galatBerkas(kata, galat)}`);
    return KODE.gagal;
  }
  if (teks === null) {
    err(`✖ ${kata}: bukan berkas teks UTF-8`);
    return KODE.gagal;
  }
  await loadEngine();
  const temuan = (await periksaTeks(berkas, teks, giliran)).map((satu) => ({
    ...satu,
    // Redirected, only warnings go into the file.
    tulis: satu.jenis === "galat" ? err : out,
  }));
  if (temuan.length === 0) {
    out("✓ Tidak ada galat atau peringatan.");
    return KODE.selesai;
  }
  const tampak = dialihkan ? temuan : temuan.slice(0, BATAS_TEMUAN);
  for (const { tulis, baris, kolom, jenis, pesan } of tampak) {
    tulis(`${kata}:${baris}:${kolom}  ${jenis}  ${pesan}`);
  }
  if (tampak.length < temuan.length) {
    const sisa = temuan.length - tampak.length;
    out(`… (${sisa} temuan lagi tidak ditampilkan; panel Masalah menyaringnya)`);
  }
  return temuan[0].jenis === "galat" ? KODE.gagal : KODE.selesai;
};

/** What the editor would mark in this file, errors first. */
async function periksaTeks(
  berkas: string,
  teks: string,
  giliran: Giliran,
): Promise<TemuanBerkas[]> {
  const { diagnostikBerkas } = modul("lsp/server");
  const semua = await giliran.selesaikan(diagnostikBerkas(berkas, teks, WORKSPACE_ROOT));
  return semua
    .sort((a, b) => a.severity - b.severity)
    .map(({ range: { start }, severity, message }) => ({
      baris: start.line + 1,
      kolom: start.character + 1,
      jenis: severity === 1 ? "galat" : "peringatan",
      pesan: message,
    }));
}

export const buka: Pelaksana = (argumen, konteks) => {
  const { shell, out, err } = konteks;
  const [kata, ...lain] = tanpaGaris(argumen);
  if (kata === undefined || lain.length > 0) return salahPakai("buka", konteks);
  const berkas = shell.abs(kata);
  if (!shell.fs.statSync(berkas, { throwIfNoEntry: false })?.isFile()) {
    err(`buka: ${kata}: bukan berkas`);
    return KODE.gagal;
  }
  if (diLuarProyek(berkas)) {
    err(`buka: ${kata}: di luar folder proyek`);
    return KODE.gagal;
  }
  shell.onBuka(berkas);
  out(`membuka ${relative(WORKSPACE_ROOT, berkas) || kata} di editor`);
  return KODE.selesai;
};

export const kwg: Pelaksana = (argumen, { shell, out, err, signal }) => {
  const { cwd, basisDataQuery, kwgDbRunner } = shell;
  // The tool knows no "~", which Tab leaves in front of a path.
  const kata = argumen.map((satu) => (/^~(\/|$)/.test(satu) ? shell.abs(satu) : satu));
  return jalankanKwg(kata, { cwd, out, err, signal, basisDataQuery, kwgDbRunner });
};
