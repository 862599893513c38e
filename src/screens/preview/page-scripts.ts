/** The IDE's own script in a previewed page, as a text. It lets no error out into the page. */
export { default as FIRST_SCRIPT } from "./page/first-script.ts?script";
