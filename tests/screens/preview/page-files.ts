/** What a previewed page may name. */
const FILES: Record<string, string> = {
  "gaya.css": "AKAR{}",
  "p/gaya baru.css": "BARU{}",
  "p/r&d.css": "RISET{}",
  "p/a.css": '@import "b.css";A{}',
  "p/b.css": '@import "a.css";@import url(sub/c.css);B{}',
  "p/sub/c.css": "C{background:url( ../ikon.svg#x )}",
  "p/ikon.svg": "<svg a='1'/>",
  "p/app.mjs": "m()",
};

export const read = (path: string) => FILES[path] ?? null;
