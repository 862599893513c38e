/** The page that a visitor sees in place of the one that he has asked for. */

/**
 * `pesan` and `petunjuk` may hold what the visitor has sent. `depan` is the address of the site's first
 * page.
 */
export function halamanPesan(status: number, pesan: string, depan: string, petunjuk = ""): string {
  return `<!doctype html>
<html lang="id">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${lolos(pesan)}</title>
<style>
  :root { color-scheme: light dark; }
  body { margin: 0; padding: 20vh 1.5rem 2rem; font: 1.1rem/1.5 system-ui, sans-serif; text-align: center; overflow-wrap: anywhere; }
  h1 { max-width: 24rem; margin: 0.5rem auto 2rem; font-size: 1.4rem; }
  a { display: inline-block; padding: 0.75rem 1.5rem; border: 1px solid; border-radius: 0.5rem; color: inherit; }
</style>
<p>${status}</p>
<h1>${lolos(pesan)}</h1>
${petunjuk && `<p>${lolos(petunjuk)}</p>\n`}<a href="${depan}">Ke halaman depan</a>
</html>
`;
}

function lolos(teks: string): string {
  return teks.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
}
