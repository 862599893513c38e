/**
 * The IDE's own scripts in a previewed page, as texts. Each installs itself once and lets no error out
 * into the page. All run before the page's content; the last one waits until it has loaded.
 */

export { default as FORM_SNIPPET } from "./page/capture-forms.ts?script";
export { default as CONNECT_SNIPPET } from "./page/connect-page.ts?script";
export { default as LOOP_SNIPPET } from "./page/end-loops.ts?script";
export { default as PAGE_ERROR_SNIPPET } from "./page/forward-errors.ts?script";
export { default as PERF_SNIPPET } from "./page/measure-load.ts?script";
