/** Where a project's own pages begin. */
const FRONT_PAGE = "halaman/beranda.indo";

/** What a project that has just come is opened with. Null when it has no file. */
export function frontPage(files: readonly string[]): string | null {
  if (files.includes(FRONT_PAGE)) return FRONT_PAGE;
  return (
    files.find((path) => path.endsWith(`/${FRONT_PAGE}`)) ??
    files.find((path) => path.toLowerCase().endsWith(".indo")) ??
    files[0] ??
    null
  );
}
