/** The pages outside the app: on the way in, and for whoever is not let in. */
import { KEY_STORAGE } from "../src/platform/device-protocol.ts";

const STYLE = `<style>
    html { color-scheme: light dark; }
    body {
      max-width: 28rem; margin: 0 auto; padding: 12vh 24px 24px;
      font: 1.0625rem/1.6 system-ui, sans-serif;
    }
    h1 { font-size: 1.5rem; line-height: 1.3; }
    li { margin: 0.6rem 0; }
    code { font-size: 1.05em; font-weight: 700; }
  </style>`;

/** What a person sees who opens an address that does not let him in. */
export const REFUSAL_PAGE = `<!doctype html>
<html lang="id">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <title>Kawung IDE: alamat tidak berlaku</title>
  ${STYLE}
  <h1>Alamat ini tidak berlaku lagi</h1>
  <p>Setiap kali programnya dimulai, Kawung IDE mendapat alamat baru.</p>
  <ol>
    <li>Buka terminal di folder Kawung IDE.</li>
    <li>Jalankan <code>npm start</code>, juga bila programnya masih berjalan.</li>
    <li>Buka alamat baru yang dicetaknya.</li>
  </ol>
  <p>Halaman ini muncul lagi? Izinkan cookie untuk alamat ini di setelan browser, lalu ulangi.</p>
  <p>Proyek dan setelan Anda tetap tersimpan.</p>
</html>
`;

/**
 * Leaves the key in the page's own storage and goes on to the app, without the secret in view. A browser that
 * refuses cookies refuses that storage as well.
 */
export function welcomePage(key: string): string {
  return `<!doctype html>
<html lang="id">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <title>Kawung IDE</title>
  ${STYLE}
  <main hidden>
    <h1>Browser ini menolak cookie</h1>
    <p>Tanpa cookie, Kawung IDE tidak dapat mengenali browser Anda. Cookie itu tidak keluar dari perangkat ini.</p>
    <ol>
      <li>Izinkan cookie untuk alamat ini di setelan browser.</li>
      <li>Muat ulang halaman ini.</li>
    </ol>
  </main>
  <script>
    try {
      if (!navigator.cookieEnabled) throw new Error("No cookies");
      localStorage.setItem(${JSON.stringify(KEY_STORAGE)}, ${JSON.stringify(key)});
      location.replace("/");
    } catch {
      document.querySelector("main").hidden = false;
    }
  </script>
</html>
`;
}
