/** What a program may take, and what it may be asked with, wherever it runs. */

/** Of a page. The preview's are a server's, too, so that what was tried there also works here. */
export const BATAS_HALAMAN = { batasWaktuMs: 3000, batasTotalMs: 8000 };

/** Of a program that the user starts by a command. */
export const BATAS_PERINTAH = { batasWaktuMs: 10_000, batasTotalMs: 60_000 };

/** Of a request's body: bytes as it arrives, and UTF-16 units as the page reads it. */
export const MAKS_BADAN = 262_144;
