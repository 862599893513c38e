import { GLOBAL_JS_STANDAR_MINIMAL } from "./global-js.ts";

/** No name at all, and what would turn texts into code or reach what is hidden from a program. */
const DITOLAK = new Set(["null", "globalThis", "eval", "Function"]);

/** The standard globals that a program sees, where the host has them. */
export const GLOBAL_DIIZINKAN: readonly string[] = [
  ...GLOBAL_JS_STANDAR_MINIMAL.filter((nama) => !DITOLAK.has(nama)),
  ..."structuredClone TextEncoder TextDecoder URL URLSearchParams atob btoa".split(" "),
];
