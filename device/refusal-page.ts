/** What a person sees who opens an address that does not let him in. */
export const REFUSAL_PAGE = `<!doctype html>
<html lang="id">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <title>Kawung IDE: alamat tidak berlaku</title>
  <style>
    html { color-scheme: light dark; }
    body {
      max-width: 28rem; margin: 0 auto; padding: 12vh 24px 24px;
      font: 1.0625rem/1.6 system-ui, sans-serif;
    }
    h1 { font-size: 1.5rem; line-height: 1.3; }
    li { margin: 0.6rem 0; }
    code { font-size: 1.05em; font-weight: 700; }
  </style>
  <h1>Alamat ini tidak berlaku lagi</h1>
  <p>Alamat Kawung IDE hanya dapat dibuka di satu browser, dan hanya selama programnya berjalan.</p>
  <ol>
    <li>Buka terminal di folder Kawung IDE.</li>
    <li>Jalankan <code>npm start</code>, juga bila programnya masih berjalan.</li>
    <li>Buka alamat baru yang dicetaknya.</li>
  </ol>
  <p>Proyek dan setelan Anda tetap tersimpan.</p>
</html>
`;
