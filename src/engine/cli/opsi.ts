/** The options of the commands that run programs. */
import type { BatasProgram } from "../eksekusi/jam-program.ts";

/** What was chosen. */
type OpsiJalan = Partial<BatasProgram & { ketat: boolean; port: number; host: string }>;

interface ArgumenJalan {
  opsi: OpsiJalan;
  berkas: string[];
  /** Why the call is refused. */
  salah?: string;
}

interface Opsi {
  kunci: keyof OpsiJalan;
  /** What must follow it; without this it stands alone. */
  bentuk?: string;
  /** It is a number, up to this one. */
  maks?: number;
}

const MILIDETIK = { maks: Number.POSITIVE_INFINITY, bentuk: "jumlah milidetik, mis. 5000" };
const OPSI_SITUS: Record<string, Opsi> = {
  "--port": { kunci: "port", maks: 65535, bentuk: "angka sampai 65535, mis. 8080" },
  "--host": { kunci: "host", bentuk: "alamat, mis. 0.0.0.0" },
};
const OPSI = {
  run: {
    "--ketat": { kunci: "ketat" },
    "--batas-waktu": { kunci: "batasWaktuMs", ...MILIDETIK },
    "--batas-total": { kunci: "batasTotalMs", ...MILIDETIK },
    ...OPSI_SITUS,
  },
  preview: OPSI_SITUS,
} satisfies Record<string, Record<string, Opsi>>;

/** `argumen` is what follows the command's name. `--port 80` and `--port=80` say the same. */
export function bacaOpsi(perintah: keyof typeof OPSI, argumen: readonly string[]): ArgumenJalan {
  const dikenal = new Map<string, Opsi>(Object.entries(OPSI[perintah]));
  const opsi: OpsiJalan = {};
  const berkas: string[] = [];
  for (let i = 0; i < argumen.length; i++) {
    if (!argumen[i].startsWith("-")) {
      berkas.push(argumen[i]);
      continue;
    }
    const [nama, tertulis] = argumen[i].split("=", 2);
    const { kunci, bentuk, maks } = dikenal.get(nama) ?? {};
    if (!kunci || (!bentuk && tertulis !== undefined)) {
      const salah = `Opsi tidak dikenal untuk kwg ${perintah}: ${argumen[i]}`;
      return { opsi, berkas, salah };
    }
    const nilai = bentuk ? bacaNilai(tertulis ?? argumen[++i] ?? "", maks) : true;
    if (nilai === undefined) return { opsi, berkas, salah: `${nama} membutuhkan ${bentuk}` };
    Object.assign(opsi, { [kunci]: nilai });
  }
  return { opsi, berkas };
}

/** Undefined for a text of another form. */
function bacaNilai(teks: string, maks?: number): string | number | undefined {
  if (maks === undefined) return teks || undefined;
  return /^\d+$/.test(teks) && Number(teks) <= maks ? Number(teks) : undefined;
}
