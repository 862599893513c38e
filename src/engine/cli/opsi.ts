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
    const teks = bentuk ? (tertulis ?? argumen[++i] ?? "") : "";
    const angka = /^\d+$/.test(teks) ? Number(teks) : Number.NaN;
    if (bentuk && !(maks === undefined ? teks : angka <= maks)) {
      return { opsi, berkas, salah: `${nama} membutuhkan ${bentuk}` };
    }
    const nilai = maks === undefined ? teks : angka;
    Object.assign(opsi, { [kunci]: bentuk ? nilai : true });
  }
  return { opsi, berkas };
}
