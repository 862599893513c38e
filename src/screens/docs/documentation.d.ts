/** The documents whose Markdown lies in the named folder, in the order of the list. */
declare module "*?dokumentasi" {
  const pages: import("./document.ts").DocPage[];
  export default pages;
}
