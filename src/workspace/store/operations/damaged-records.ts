/** Says of each damaged record once that it was damaged, and where what is left of it lies. */
import { damagedRecords } from "../../../platform/kept-record.ts";
import { warn } from "../console-lines.ts";

let said = 0;
let isListening = false;

/** Some are read later than others. */
export function tellOfDamagedRecords(): void {
  tell();
  if (!isListening) damagedRecords.subscribe(tell);
  isListening = true;
}

function tell(): void {
  const records = damagedRecords.get();
  const warnings = records
    .slice(said)
    .map(
      ({ title, key }) =>
        `⚠ ${title} rusak dan dimulai baru. Salinannya ada di folder data: records/${key}.txt`,
    );
  said = records.length;
  warn("Sebagian data rusak", warnings);
}
