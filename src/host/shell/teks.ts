/** Commands that print text. What is no text is never printed, since a redirection would damage it. */
import { bacaTeks, galatBerkas, KODE, type Pelaksana, salahPakai, tanpaGaris } from "./konteks.ts";

/** Lines in the panel. */
const BATAS_CAT = 500;
const BATAS_HEAD = 1000;
const BARIS_HEAD = 10;

export const echo: Pelaksana = (argumen, { out }) => {
  out(argumen.join(" "));
  return KODE.selesai;
};

export const cat: Pelaksana = async (argumen, konteks) => {
  const { shell, out, err, dialihkan, mentah, giliran } = konteks;
  const jalur = tanpaGaris(argumen);
  if (jalur.length === 0) return salahPakai("cat", konteks);
  let kode: number = KODE.selesai;
  for (const kata of jalur) {
    await giliran.napas();
    let teks: string | null;
    try {
      teks = await bacaTeks(shell.abs(kata));
    } catch (galat) {
      err(`cat: ${galatBerkas(kata, galat)}`);
      kode = KODE.gagal;
      continue;
    }
    if (teks === null) {
      err(
        `cat: ${kata}: berkas biner; Konsol teks tidak menampilkannya dan pengalihan akan merusaknya (pakai Duplikat di daftar berkas atau Terminal sistem)`,
      );
      kode = KODE.gagal;
      continue;
    }
    if (dialihkan) {
      mentah(teks);
      continue;
    }
    const baris = teks.replace(/\n$/, "").split("\n");
    out(baris.slice(0, BATAS_CAT).join("\n"));
    const sisa = baris.length - BATAS_CAT;
    if (sisa > 0) {
      out(
        `… (${sisa} baris lagi tidak ditampilkan; pakai head -n N ${kata} atau alihkan ke berkas)`,
      );
    }
  }
  return kode;
};

export const head: Pelaksana = async (argumen, konteks) => {
  const { shell, out, err, dialihkan, mentah } = konteks;
  const { jumlah, berkas } = bacaArgumenHead(argumen);
  if (!Number.isInteger(jumlah) || jumlah < 0 || berkas.length !== 1) {
    return salahPakai("head", konteks);
  }
  const [kata] = berkas;
  let teks: string | null;
  try {
    teks = await bacaTeks(shell.abs(kata));
  } catch (galat) {
    err(`head: ${galatBerkas(kata, galat)}`);
    return KODE.gagal;
  }
  if (teks === null) {
    err(`head: ${kata}: berkas biner; tidak ditampilkan di Konsol teks`);
    return KODE.gagal;
  }
  if (dialihkan) {
    mentah(teks.split(/(?<=\n)/, jumlah).join(""));
    return KODE.selesai;
  }
  const baris = teks.split("\n");
  const tampak = Math.min(jumlah, BATAS_HEAD);
  if (tampak > 0) out(baris.slice(0, tampak).join("\n"));
  if (tampak < jumlah && baris.length > tampak) {
    out(`… (head dibatasi ${BATAS_HEAD} baris di panel; alihkan ke berkas untuk hasil penuh)`);
  }
  return KODE.selesai;
};

function bacaArgumenHead(argumen: readonly string[]): { jumlah: number; berkas: string[] } {
  let jumlah = BARIS_HEAD;
  const berkas: string[] = [];
  for (let i = 0; i < argumen.length; i++) {
    const kata = argumen[i];
    if (kata === "--") {
      berkas.push(...argumen.slice(i + 1));
      break;
    }
    if (kata === "-n") jumlah = Number(argumen[++i] || Number.NaN);
    else if (/^-n\d+$/.test(kata)) jumlah = Number(kata.slice(2));
    else berkas.push(kata);
  }
  return { jumlah, berkas };
}
