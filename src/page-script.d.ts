/** A module and all that it imports, as the text of one script for a page that stands in a frame. */
declare module "*?script" {
  const text: string;
  export default text;
}

/** The same as a program for Node.js. */
declare module "*?program" {
  const text: string;
  export default text;
}

/** The same for visitors of Kawung pages; its variable `__kwg` holds what the module exports. */
declare module "*?kwg" {
  const text: string;
  export default text;
}
