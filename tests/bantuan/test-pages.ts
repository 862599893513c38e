/**
 * Pages of the tests' own. Each module in "tests/app/pages" is one: what it starts or puts on `window`,
 * a test reaches in the page "tests/app/NAME.html", which exists only in the build.
 */
import { readdirSync } from "node:fs";
import { join, parse } from "node:path";
import type { Plugin } from "vite";

export function testPages(project: string): { files: string[]; plugin: Plugin } {
  const folder = join(project, "tests", "app");
  const pages = new Map(
    readdirSync(join(folder, "pages")).map((module) => [
      join(folder, `${parse(module).name}.html`),
      pageOf(module),
    ]),
  );
  return {
    files: [...pages.keys()],
    plugin: {
      name: "test-pages",
      enforce: "pre",
      resolveId: (id) => (pages.has(id) ? id : null),
      load: (id) => pages.get(id),
    },
  };
}

const pageOf = (module: string) => `<!doctype html>
<html lang="id">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
  </head>
  <body>
    <div id="app"></div>
    <script type="module" src="./pages/${module}"></script>
  </body>
</html>
`;
