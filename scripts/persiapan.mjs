// What must be there before anything can be built or run.
import { statfsSync } from "node:fs";
import { bergiliran } from "./giliran.mjs";
import { AKAR, berhenti } from "./langkah.mjs";
import { paketTerpasang, pasangPaket, pulihkanPaket } from "./paket-npm.mjs";
import { lengkapiPustaka, pustakaLengkap } from "./pustaka-native.mjs";

/** Packages, what npm keeps while it unpacks them, and what is built from them. */
const RUANG_MB = 550;
/** In a path the bundler takes them for the end of a file's name. */
const TIDAK_DIDUKUNG = /[#?]/;

/** Throws why the packages are not there; those from before are then as they were. */
export async function siapkan() {
  periksaMesin();
  if (paketTerpasang() && pustakaLengkap()) return;
  await bergiliran(async () => {
    pulihkanPaket();
    if (!paketTerpasang()) {
      periksaRuang();
      await pasangPaket();
    }
    await lengkapiPustaka();
  });
}

function periksaMesin() {
  const [mayor, minor] = process.versions.node.split(".").map(Number);
  if (mayor < 20 || (mayor === 20 && minor < 19)) {
    berhenti(
      `Kawung IDE membutuhkan Node.js 20.19 atau lebih baru; yang terpasang ${process.version}.`,
    );
  }
  const [aneh] = TIDAK_DIDUKUNG.exec(AKAR) ?? [];
  if (aneh) {
    berhenti(`Kawung IDE tidak dapat dibangun di folder yang namanya memuat "${aneh}": ${AKAR}`);
  }
}

function periksaRuang() {
  const { bavail, bsize } = statfsSync(AKAR);
  const sisa = Math.floor((bavail * bsize) / 1024 ** 2);
  if (sisa >= RUANG_MB) return;
  throw new Error(
    `Pemasangan membutuhkan sekitar ${RUANG_MB} MB ruang kosong; di sini tersisa ${sisa} MB.`,
  );
}
