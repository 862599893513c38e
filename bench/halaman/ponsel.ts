/**
 * Runs inside the app's page and does what its user does, one action after the other. Marks tell the
 * browser's trace when each of them begins, when its result is drawn, and when nothing follows any more.
 * The page's title tells whoever has opened it that all is done, or what went wrong.
 */

interface Tindakan {
  /** What must be there before, and is not measured. */
  siapkan?: () => void | Promise<void>;
  /** What is pressed. To find it is no part of the action. */
  sasaran?: () => HTMLElement;
  lakukan?: () => void;
  /** Asked before each frame, so it must be cheap. */
  terlihat: () => boolean;
  /** The result is drawn in a frame that nobody can look into: all that follows counts until its picture. */
  diBingkai?: boolean;
  /** What an action puts off belongs to it as well, in milliseconds. */
  reda?: number;
}

const REDA_MS = 1000;
const REDA_LAMA_MS = 3000;
const BATAS_TUNGGU_MS = 60_000;

/** The first ones take longer, until the browser has compiled the work. */
const PUTARAN_PATOKAN = 15;
const KATA_PATOKAN = 20_000;

const TEMUAN = '[aria-label="Pencarian cepat"] [aria-selected="true"]';
const BINGKAI_PRATINJAU = "Halaman Pratinjau";

let pratinjauTermuat = false;

const TINDAKAN = {
  mulai: {
    terlihat: () => !ada("#splash") && teksEditor().includes("Kartu"),
    // The engine and the first program's thread come behind the first picture.
    reda: REDA_LAMA_MS,
  },
  laci: {
    sasaran: () => tombol("Berkas"),
    terlihat: () => ada('[aria-label="Buka panjang.indo"]'),
  },
  palet: {
    siapkan: () => tekan("Tutup"),
    sasaran: () => tombol("Pencarian cepat berkas"),
    terlihat: () => ada(TEMUAN),
  },
  cari: {
    siapkan: () => tekan("Tutup pencarian cepat"),
    sasaran: () => tombol("Cari dan ganti teks"),
    terlihat: () => ada('[aria-label="Kata atau pola yang dicari"]'),
  },
  bukaPanjang: {
    siapkan() {
      tekan("Tutup panel Cari");
      return temukan("panjang.indo");
    },
    sasaran: () => elemen(TEMUAN),
    terlihat: () => teksEditor().includes("Persediaan"),
  },
  format: {
    async siapkan() {
      ketikDiAwal("  ");
      // Until the check of these letters has ended, too.
      await jeda(REDA_LAMA_MS);
    },
    sasaran: () => tombol("Format"),
    terlihat: () => teksEditor().startsWith("/"),
  },
  huruf: {
    siapkan: () => ketikDiAwal("k"),
    lakukan: () => ketik("o"),
    terlihat: () => teksEditor().startsWith("ko"),
  },
  bukaPendek: {
    siapkan: () => temukan("sapa.indo"),
    sasaran: () => elemen(TEMUAN),
    terlihat: () => teksEditor().includes("Formulir"),
  },
  gantiTab: {
    sasaran: () => tombol("Tab halaman/beranda.indo"),
    terlihat: () => teksEditor().includes("Kartu"),
  },
  jalankan: {
    sasaran: () => tombol("Jalankan"),
    terlihat: () => teksDari('[aria-label="Keluaran konsol"]').includes("</html>"),
  },
  pratinjau: {
    sasaran: () => tombol("Pratinjau"),
    terlihat: () => pratinjauTermuat,
  },
  artikel: {
    async siapkan() {
      tekan("Dokumentasi");
      await sampai(() => ada('[aria-label="Kategori"]'));
      tekan("Bahasa");
    },
    sasaran: () => tombol("Dasar"),
    terlihat: () => ada("article"),
  },
  terminal: {
    async siapkan() {
      tekan("Terminal");
      await sampai(() => ada('[aria-label^="Mulai sesi"]:enabled'));
      tekan("Mulai sesi");
      await sampai(() => ada('[aria-label="Kirim Tab"]:enabled'));
    },
    // The session's program waits for a key, prints its lines and ends.
    sasaran: () => tombol("Kirim Tab"),
    terlihat: () => ada('[aria-label^="Mulai ulang sesi"]'),
    diBingkai: true,
  },
} satisfies Record<string, Tindakan>;

export type NamaTindakan = keyof typeof TINDAKAN;

/** The names of the actions, in their order, stand at the script's own element. */
const daftar = document.currentScript?.dataset.tindakan ?? "";

jalani(daftar.split(" ")).then(
  () => {
    document.title = "selesai";
  },
  (galat: unknown) => {
    document.title = `gagal: ${galat}`;
  },
);

async function jalani(daftar: string[]): Promise<void> {
  document.addEventListener("load", perhatikanBingkai, { capture: true });
  for (const [nama, tindakan] of Object.entries<Tindakan>(TINDAKAN)) {
    if (!daftar.includes(nama)) continue;
    if (tindakan.siapkan) {
      await tindakan.siapkan();
      await jeda(REDA_MS);
    }
    const sasaran = tindakan.sasaran?.();
    // Otherwise what was done until here would be a part of the first task.
    if (sasaran || tindakan.lakukan) await jeda(0);
    performance.mark(`${nama}:awal`);
    sasaran?.click();
    tindakan.lakukan?.();
    await sampai(tindakan.terlihat);
    if (!tindakan.diBingkai) performance.mark(`${nama}:gambar`);
    await jeda(tindakan.reda ?? REDA_MS);
    if (tindakan.diBingkai) performance.mark(`${nama}:gambar`);
    performance.mark(`${nama}:akhir`);
    await jeda(0);
    patokan();
  }
}

/** Always the same work, by which the machine's speed at this moment is known. */
function patokan(): void {
  for (let putaran = 0; putaran < PUTARAN_PATOKAN; putaran++) {
    performance.mark("patokan");
    let acak = 1;
    const kata = Array.from({ length: KATA_PATOKAN }, () => {
      acak = (acak * 48271) % 2147483647;
      return `${acak} kopi`;
    });
    const jumlah = new Map<string, number>();
    for (const satu of kata.sort()) {
      const awal = satu.slice(0, 3);
      jumlah.set(awal, (jumlah.get(awal) ?? 0) + 1);
    }
    performance.mark("patokan");
  }
}

/** A frame's load doesn't bubble. */
function perhatikanBingkai({ target }: Event): void {
  if (target instanceof HTMLIFrameElement && target.title === BINGKAI_PRATINJAU) {
    pratinjauTermuat = true;
  }
}

/** Resolves once the frame is drawn in which this has become true. */
async function sampai(benar: () => boolean): Promise<void> {
  const batas = performance.now() + BATAS_TUNGGU_MS;
  while (!benar()) {
    if (performance.now() > batas) throw new Error(`tidak terjadi: ${benar}`);
    await new Promise(requestAnimationFrame);
  }
  await new Promise(requestAnimationFrame);
  await jeda(0);
}

function jeda(ms: number): Promise<void> {
  return new Promise((lanjut) => setTimeout(lanjut, ms));
}

function ada(pilihan: string): boolean {
  return document.querySelector(pilihan)?.checkVisibility() ?? false;
}

function elemen(pilihan: string): HTMLElement {
  const ditemukan = document.querySelector<HTMLElement>(pilihan);
  if (!ditemukan) throw new Error(`${pilihan} tidak ada`);
  return ditemukan;
}

function teksDari(pilihan: string): string {
  return document.querySelector(pilihan)?.textContent ?? "";
}

function teksEditor(): string {
  return teksDari("div[translate=no][aria-hidden]");
}

/** `nama` is what a screen reader says of the button, or its text, or how they begin. */
function tombol(nama: string): HTMLElement {
  const terjangkau = Array.from(document.querySelectorAll("button")).filter(
    (satu) => satu.checkVisibility() && !satu.closest("[inert]"),
  );
  const namaDari = (satu: HTMLElement) => satu.ariaLabel ?? satu.textContent;
  const ditemukan =
    terjangkau.find((satu) => namaDari(satu) === nama) ??
    terjangkau.find((satu) => namaDari(satu).startsWith(nama));
  if (!ditemukan) throw new Error(`tombol "${nama}" tidak ada`);
  return ditemukan;
}

function tekan(nama: string): void {
  tombol(nama).click();
}

/** As a soft keyboard does it, where the focus is. */
function ketik(teks: string): void {
  document.execCommand("insertText", false, teks);
}

function ketikDiAwal(teks: string): void {
  const kolom = Array.from(document.querySelectorAll("textarea")).find(
    (satu) => satu.ariaLabel?.startsWith("Editor ") && satu.checkVisibility(),
  );
  kolom?.focus();
  kolom?.setSelectionRange(0, 0);
  ketik(teks);
}

async function temukan(berkas: string): Promise<void> {
  tekan("Pencarian cepat berkas");
  await sampai(() => ada(TEMUAN));
  ketik(berkas);
  await sampai(() => teksDari(TEMUAN).includes(berkas));
}
