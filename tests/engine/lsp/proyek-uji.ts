// A project on the disk, and documents in it.

import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { pathToFileURL } from "node:url";
import type { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import type { PosisiLsp } from "../../../src/engine/lsp/protokol.ts";
import type { OpsiProyek } from "../../../src/engine/lsp/proyek.ts";
import { denganKursor } from "./kursor.ts";

/**
 * Sets up a throwaway project folder for a test and translates between file names, paths and uris
 * in it. Construction writes the files at once, and the other methods resolve names against the
 * same root. The test itself must call the removal when done.
 */
export class ProyekUji {
  /**
   * The system's temporary folder may itself be a link, and paths are compared as strings below,
   * so the root is resolved first.
   */
  readonly akar = realpathSync(mkdtempSync(join(tmpdir(), "kawung-")));

  constructor(berkas: Record<string, string>) {
    // The spread comes last, so a caller's own rute.kwg replaces the empty one.
    this.tulis({ "rute.kwg": "", ...berkas });
  }

  tulis(berkas: Record<string, string>): void {
    for (const [nama, isi] of Object.entries(berkas)) {
      mkdirSync(dirname(join(this.akar, nama)), { recursive: true });
      writeFileSync(join(this.akar, nama), isi);
    }
  }

  uri(nama: string): string {
    return pathToFileURL(join(this.akar, nama)).href;
  }

  /** A file's name for its uri. */
  nama(uri: string): string {
    // The root's uri ends without a slash, hence the extra 1.
    return uri.slice(this.uri("").length + 1);
  }

  buka(nama: string, teks: string): { dokumen: Dokumen; posisi: PosisiLsp } {
    return denganKursor(teks, this.uri(nama));
  }

  /** What a server knows when these files are open with these texts. */
  opsi(terbuka: Record<string, string> = {}): OpsiProyek {
    const daftar = Object.entries(terbuka);
    return {
      rootUri: this.uri(""),
      // An open but empty text stays "", since only a missing entry becomes null.
      teksTerbuka: (jalur) => daftar.find(([nama]) => join(this.akar, nama) === jalur)?.[1] ?? null,
      semuaTerbuka: daftar.map(([nama, teks]) => ({ uri: this.uri(nama), teks })),
    };
  }

  hapus(): void {
    rmSync(this.akar, { recursive: true });
  }
}
