/**
 * Evaluates generated code with chosen names in scope and none of the host's others, and finds the
 * line of that code in the stack of an error.
 */
import { GLOBAL_DIIZINKAN } from "../bahasa/global-program.ts";
import { buatFungsi } from "./pembuat-kode.ts";

export interface Lingkup {
  nama: string[];
  nilai: unknown[];
}

/** Names without a value in every program, also where the host does not have them. */
const NAMA_DITOLAK: readonly string[] = [
  ..."globalThis window self global require process module exports eval Function".split(" "),
  ..."XMLHttpRequest WebSocket document navigator localStorage sessionStorage".split(" "),
  ..."importScripts postMessage".split(" "),
];

/** What this module itself needs of the global object, always. */
const TINGGAL = [...GLOBAL_DIIZINKAN, "Function", "globalThis"];

const POLA_NAMA = /^[A-Za-z_$][\w$]*$/;
/** Calls of what has no lines. */
const POLA_TANPA_LETAK = /^\s+at |@\[native code\]$/;
const NAMA_KALIBRASI = "__kalibrasi";

/** The names of `sandbox` win over the standard globals; every other name of the host is hidden. */
export function buatLingkup(sandbox: Readonly<Record<string, unknown>>): Lingkup {
  const lingkup = new Map<string, unknown>();
  for (const nama of GLOBAL_DIIZINKAN) {
    if (nama in globalThis) lingkup.set(nama, Reflect.get(globalThis, nama));
  }
  for (const [nama, nilai] of Object.entries(sandbox)) lingkup.set(nama, nilai);
  for (const nama of [...NAMA_DITOLAK, ...namaGlobalHost()]) {
    if (!lingkup.has(nama)) lingkup.set(nama, undefined);
  }
  const sah = [...lingkup].filter(([nama]) => POLA_NAMA.test(nama));
  return { nama: sah.map(([nama]) => nama), nilai: sah.map(([, nilai]) => nilai) };
}

/**
 * Takes out of the global object what no program may see, so that there is little left to hide. To be
 * called once all that the program's room needs itself has been taken.
 */
export function kosongkanGlobal(): void {
  for (const objek of rantaiGlobal()) {
    for (const nama of Object.getOwnPropertyNames(objek)) {
      if (!TINGGAL.includes(nama)) Reflect.deleteProperty(objek, nama);
    }
  }
}

export function evaluasi(kode: string, sumber: string, { nama, nilai }: Lingkup): unknown {
  return buatFungsi(bungkusKode(kode, sumber), nama)(...nilai);
}

/** The body of the function that is evaluated; `sumber` names it in error stacks. */
export function bungkusKode(kode: string, sumber: string): string {
  return `\nreturn ${kode}\n//# sourceURL=${namaDiStack(sumber)}`;
}

/**
 * The form in which stacks name a source. Script engines ignore a name that holds blanks or quotes,
 * and one that held a line end would go on as code.
 */
export function namaDiStack(sumber: string): string {
  return sumber.replace(/[^\p{L}\p{N}_./-]/gu, (k) => `%${k.codePointAt(0)?.toString(16)}`);
}

interface LetakStack {
  /** As `namaDiStack` gives it. */
  nama: string;
  baris: number;
}

interface LetakSumber {
  sumber: string;
  baris: number;
}

/**
 * Finds where a place of a stack was written, if that is in one of the sources. `peta` gives for each source
 * its line map; `prefiks` lines of a wrapper stand before the code to which it belongs.
 */
export function pencariSumber(
  peta: ReadonlyMap<string, readonly number[]>,
  prefiks: number,
): (letak: LetakStack) => LetakSumber | undefined {
  const offset = ukurOffset();
  if (offset === null) return () => undefined;
  const sumberDari = new Map(Array.from(peta.keys(), (sumber) => [namaDiStack(sumber), sumber]));
  return ({ nama, baris: dilaporkan }) => {
    const sumber = sumberDari.get(nama);
    const baris = peta.get(sumber ?? "")?.[dilaporkan - offset - 1 - prefiks];
    return sumber !== undefined && baris ? { sumber, baris } : undefined;
  };
}

/** undefined until it is measured, null when stacks name no lines. */
let offsetTerukur: number | null | undefined;

/** How many lines script engines count before the second line of an evaluated body. */
function ukurOffset(): number | null {
  if (offsetTerukur !== undefined) return offsetTerukur;
  offsetTerukur = null;
  try {
    const lempar = '(function(){\nthrow new Error("x")\n})()';
    evaluasi(lempar, NAMA_KALIBRASI, { nama: ["Error"], nilai: [Error] });
  } catch (galat) {
    const stack = galat instanceof Error ? (galat.stack ?? "") : "";
    const letak = letakDiStack(stack).find(({ nama }) => nama === NAMA_KALIBRASI);
    if (letak) offsetTerukur = letak.baris - 2;
  }
  return offsetTerukur;
}

/** The places that a stack names, topmost first: "at f (nama:3:5)" or "f@nama:3:5". */
export function letakDiStack(stack: string): LetakStack[] {
  return stack.split("\n").flatMap((baris) => letakDiBaris(baris) ?? []);
}

function letakDiBaris(baris: string): LetakStack | null {
  // Other lines are those of the message, which may hold anything.
  if (!/^\s+at |@/.test(baris)) return null;
  const cocok = /^(.+):(\d+):\d+\)?$/.exec(baris.split(/[\s(@]/).at(-1) ?? "");
  return cocok && { nama: cocok[1], baris: Number(cocok[2]) };
}

/** A stack as its program would write it: with the lines of its own sources, and without other places. */
export function jejakBersumber(
  stack: string,
  cariSumber: (letak: LetakStack) => LetakSumber | undefined,
): string {
  return stack
    .split("\n")
    .flatMap((baris) => {
      const letak = letakDiBaris(baris);
      if (!letak) return POLA_TANPA_LETAK.test(baris) ? [] : [baris];
      const asal = cariSumber(letak);
      if (!asal) return [];
      // Browsers call a program's code "eval" where no function of its own has a name.
      const polos = baris.replace(/eval \((.*)\)$/, "$1");
      return [polos.replace(/[^\s(@]+:\d+:\d+(?=\)?$)/, () => `${asal.sumber}:${asal.baris}`)];
    })
    .join("\n");
}

let namaHost: string[] | undefined;

function namaGlobalHost(): string[] {
  namaHost ??= [...new Set(rantaiGlobal().flatMap(Object.getOwnPropertyNames))].filter(
    (nama) => !GLOBAL_DIIZINKAN.includes(nama),
  );
  return namaHost;
}

/** The global object and what it inherits from, but for what every object inherits. */
function rantaiGlobal(): object[] {
  const rantai: object[] = [];
  for (
    let objek: object = globalThis;
    objek && objek !== Object.prototype;
    objek = Object.getPrototypeOf(objek)
  ) {
    rantai.push(objek);
  }
  return rantai;
}
