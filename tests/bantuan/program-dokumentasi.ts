import { readdirSync, readFileSync } from "node:fs";

const DOKUMENTASI = "src/screens/docs/isi";

/** The programs that stand whole in the documentation, so that a reader can try them. */
export function programDokumentasi(): string[] {
  return readdirSync(DOKUMENTASI)
    .filter((nama) => nama.endsWith(".md") && nama !== "README.md")
    .flatMap((nama) => readFileSync(`${DOKUMENTASI}/${nama}`, "utf8").split(/^```/m))
    .flatMap((blok) => /^(?:kawung jalan|\S+\.indo)\n(.*)\n$/s.exec(blok)?.[1] ?? []);
}
