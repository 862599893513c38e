/**
 * What Node.js has beside the language: addresses, encodings, answers from the network. Behind each of
 * them stands more that all pages of a room would share, down to the classes of its errors, and every
 * version of Node.js has other things there. So pages get objects of our own in their place, with the
 * members that stand here, and the real ones never leave this module.
 */

type Kelas = new (...argumen: unknown[]) => object;

interface BentukKelas {
  /** Absent for what only Node.js makes. */
  Asli?: Kelas;
  statis?: string;
  /** What is read; with "=" behind it what can be written, too. */
  sifat: string;
  metode: string;
  /** Its objects can be gone through: by pairs, or as a stream by parts that come later. */
  ulang?: "pasangan" | "aliran";
}

const PASANGAN = "append delete get getAll has set";
const BADAN = "arrayBuffer blob bytes text";
const BERKAS = "arrayBuffer bytes slice stream text";
const PEMBACA: BentukKelas = { sifat: "closed", metode: "cancel read releaseLock" };

/** By the name under which their objects introduce themselves. */
const BENTUK: Readonly<Record<string, BentukKelas>> = {
  URL: {
    Asli: URL as Kelas,
    statis: "canParse parse",
    sifat:
      "href= origin protocol= username= password= host= hostname= port= pathname= search= searchParams hash=",
    metode: "toString toJSON",
  },
  URLSearchParams: {
    Asli: URLSearchParams as Kelas,
    sifat: "size",
    metode: `${PASANGAN} sort toString`,
    ulang: "pasangan",
  },
  TextEncoder: { Asli: TextEncoder, sifat: "encoding", metode: "encode encodeInto" },
  TextDecoder: {
    Asli: TextDecoder as Kelas,
    sifat: "encoding fatal ignoreBOM",
    metode: "decode",
  },
  Response: {
    sifat: "body bodyUsed headers ok redirected status statusText type url",
    metode: `${BADAN} clone formData json`,
  },
  Headers: { sifat: "", metode: "append delete get getSetCookie has set", ulang: "pasangan" },
  FormData: { sifat: "", metode: PASANGAN, ulang: "pasangan" },
  Blob: { sifat: "size type", metode: BERKAS },
  File: { sifat: "lastModified name size type", metode: BERKAS },
  ReadableStream: { sifat: "locked", metode: "cancel getReader tee", ulang: "aliran" },
  ReadableStreamDefaultReader: PEMBACA,
  ReadableStreamBYOBReader: PEMBACA,
};

/** Of these classes a page may get what Node.js gives: they belong to the language. */
const KELAS_BAHASA: ReadonlySet<unknown> = new Set([
  null,
  ...[Object, ArrayBuffer, Uint8Array].map(({ prototype }) => prototype),
]);

const JENIS_GALAT = [TypeError, RangeError, SyntaxError];

/** The page's object → that of Node.js, and back. */
const asliDari = new WeakMap<object, object>();
const wakilDari = new WeakMap<object, object>();
const kelas = new Map(
  Object.entries(BENTUK).map(([nama, bentuk]) => [nama, buatKelas(nama, bentuk)]),
);

/** By the names that programs have for them. */
export const MILIK_NODE: Readonly<Record<string, unknown>> = {
  ...Object.fromEntries([...kelas].filter(([nama]) => BENTUK[nama].Asli)),
  structuredClone: (...argumen: Parameters<typeof structuredClone>) =>
    jaga(() => structuredClone(...argumen)),
  atob: (...argumen: Parameters<typeof atob>) => jaga(() => atob(...argumen)),
  btoa: (...argumen: Parameters<typeof btoa>) => jaga(() => btoa(...argumen)),
};

/** All of this module that a page can come to see. */
export const TAMPAK_DARI_NODE: readonly unknown[] = [
  ...Object.values(MILIK_NODE),
  ...kelas.values(),
  ulangi,
  ulangiAliran,
];

/** `ambil` is the function `fetch` of a program, which works with the objects of Node.js. */
export function bungkusFetch(ambil: unknown): unknown {
  if (typeof ambil !== "function") return ambil;
  return async (alamat: unknown, opsi: unknown) => {
    const isi = Object.entries(opsi ?? {}).map(([nama, nilai]) => [nama, keNode(nilai)]);
    return keHalaman(Reflect.apply(ambil, null, [keNode(alamat), Object.fromEntries(isi)]));
  };
}

function buatKelas(nama: string, { Asli, statis, sifat, metode, ulang }: BentukKelas): Kelas {
  const { [nama]: Wakil } = {
    [nama]: class {
      constructor(...argumen: unknown[]) {
        if (!Asli) throw new TypeError("Illegal constructor");
        pasangkan(
          this,
          jaga(() => new Asli(...argumen.map(keNode))),
        );
      }
    },
  };
  const { prototype } = Wakil;
  const tambah = (kunci: PropertyKey, isi: PropertyDescriptor): void => {
    Object.defineProperty(prototype, kunci, { configurable: true, ...isi });
  };
  const tambahMetode = (kunci: PropertyKey, value: unknown): void =>
    tambah(kunci, { value, writable: true, enumerable: typeof kunci === "string" });
  tambah(Symbol.toStringTag, { value: nama });
  for (const satu of kata(sifat)) {
    const anggota = satu.replace("=", "");
    const { get, set } = {
      get(this: unknown) {
        return jaga(() => keHalaman(Reflect.get(asli(this), anggota)));
      },
      set(this: unknown, nilai: unknown) {
        jaga(() => Reflect.set(asli(this), anggota, nilai));
      },
    };
    tambah(anggota, { get, set: anggota === satu ? undefined : set, enumerable: true });
  }
  for (const anggota of kata(metode)) tambahMetode(anggota, buatMetode(anggota));
  for (const anggota of kata(statis)) {
    const fungsi: unknown = Reflect.get(Asli ?? {}, anggota);
    if (typeof fungsi !== "function") continue;
    const value = (...argumen: unknown[]) =>
      jaga(() => keHalaman(Reflect.apply(fungsi, Asli, argumen.map(keNode))));
    Object.defineProperty(Wakil, anggota, { value, writable: true, configurable: true });
  }
  if (ulang === "pasangan") {
    for (const anggota of ["keys", "values", "entries"]) {
      tambahMetode(anggota, buatMetode(anggota, ulangi));
    }
    tambahMetode(Symbol.iterator, Reflect.get(prototype, "entries"));
    tambahMetode("forEach", untukSetiap);
  } else if (ulang === "aliran") {
    tambahMetode("values", buatMetode("values", ulangiAliran));
    tambahMetode(Symbol.asyncIterator, Reflect.get(prototype, "values"));
  }
  return Wakil;
}

/** `terima` makes of what Node.js gives what the page gets. */
function buatMetode<T>(nama: string, terima: (hasil: T) => unknown = keHalaman): unknown {
  return {
    [nama](this: unknown, ...argumen: unknown[]) {
      return jaga(() => {
        const objek = asli(this);
        const fungsi: unknown = Reflect.get(objek, nama);
        // Older versions of Node.js don't have all of them.
        if (typeof fungsi !== "function") throw new TypeError(`${nama} is not a function`);
        return terima(Reflect.apply(fungsi, objek, argumen.map(keNode)));
      });
    },
  }[nama];
}

function untukSetiap(
  this: Iterable<[unknown, unknown]>,
  panggilan: (nilai: unknown, kunci: unknown, semua: unknown) => void,
  ini?: unknown,
): void {
  for (const [kunci, nilai] of this) Reflect.apply(panggilan, ini, [nilai, kunci, this]);
}

function* ulangi(isi: Iterator<unknown>): Generator<unknown> {
  for (;;) {
    const { done, value } = jaga(() => isi.next());
    if (done) return;
    yield keHalaman(value);
  }
}

async function* ulangiAliran(isi: AsyncIterator<unknown>): AsyncGenerator<unknown> {
  try {
    for (;;) {
      const { done, value } = await isi.next().catch(lemparSalinan);
      if (done) return;
      yield keHalaman(value);
    }
  } finally {
    await isi.return?.().catch(lemparSalinan);
  }
}

function keNode(nilai: unknown): unknown {
  return (adalahObjek(nilai) && asliDari.get(nilai)) || nilai;
}

function keHalaman(nilai: unknown): unknown {
  if (typeof nilai === "function") return undefined;
  if (!adalahObjek(nilai)) return nilai;
  if (nilai instanceof Promise) return nilai.then(keHalaman, lemparSalinan);
  if (Array.isArray(nilai)) return nilai.map(keHalaman);
  const ada = wakilDari.get(nilai);
  if (ada) return ada;
  const Wakil = kelas.get(Object.prototype.toString.call(nilai).slice("[object ".length, -1));
  if (!Wakil) return KELAS_BAHASA.has(Object.getPrototypeOf(nilai)) ? nilai : undefined;
  const wakil: object = Object.create(Wakil.prototype);
  pasangkan(wakil, nilai);
  return wakil;
}

function pasangkan(wakil: object, asli: object): void {
  asliDari.set(wakil, asli);
  wakilDari.set(asli, wakil);
}

function asli(wakil: unknown): object {
  const objek = adalahObjek(wakil) ? asliDari.get(wakil) : undefined;
  if (!objek) throw new TypeError("Illegal invocation");
  return objek;
}

function jaga<T>(kerja: () => T): T {
  try {
    return kerja();
  } catch (galat) {
    return lemparSalinan(galat);
  }
}

/** An error of the language that says the same as the one of Node.js. */
function salinGalat(galat: unknown): unknown {
  if (!(galat instanceof Error)) return galat;
  const Jenis = JENIS_GALAT.find((satu) => galat instanceof satu) ?? Error;
  const memuatObjek = Reflect.ownKeys(galat).some((nama) => adalahObjek(Reflect.get(galat, nama)));
  if (Object.getPrototypeOf(galat) === Jenis.prototype && !memuatObjek) return galat;
  const salinan = new Jenis(galat.message);
  // Its stack knows the line of the page.
  for (const nama of ["name", "code", "input", "cause", "stack"]) {
    const nilai: unknown = Reflect.get(galat, nama);
    if (nilai === undefined || nilai === Reflect.get(salinan, nama)) continue;
    const value = salinGalat(nilai);
    const enumerable = Object.getOwnPropertyDescriptor(galat, nama)?.enumerable ?? false;
    Object.defineProperty(salinan, nama, { value, enumerable, writable: true, configurable: true });
  }
  return salinan;
}

function lemparSalinan(galat: unknown): never {
  throw salinGalat(galat);
}

function kata(teks = ""): string[] {
  return teks.split(" ").filter(Boolean);
}

function adalahObjek(nilai: unknown): nilai is object {
  return typeof nilai === "object" && nilai !== null;
}
