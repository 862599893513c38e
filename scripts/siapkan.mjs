// Prepares a fresh machine: the npm packages and, with "--peramban", Chromium for the tests.
// Does nothing when all is there, so that every npm command can call it.
import { berhenti } from "./langkah.mjs";
import { pasangPeramban } from "./pasang-peramban.mjs";
import { siapkan } from "./persiapan.mjs";

try {
  await siapkan();
  // Whoever sets the variable has begun this already, and goes on meanwhile.
  if (process.argv.includes("--peramban") && !process.env.PERAMBAN_MENYUSUL) await pasangPeramban();
} catch (galat) {
  berhenti(`Persiapan gagal. ${galat.message}`);
}
