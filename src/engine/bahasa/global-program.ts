/** The standard globals that a program sees, where the host has them. */
export const GLOBAL_DIIZINKAN: readonly string[] = [
  ..."Math JSON Date Number String Boolean Array Object Promise Map Set WeakMap WeakSet".split(" "),
  ..."WeakRef FinalizationRegistry Atomics WebAssembly SharedArrayBuffer RegExp Error".split(" "),
  ..."TypeError RangeError SyntaxError ReferenceError EvalError URIError AggregateError".split(" "),
  ..."Symbol BigInt Intl Reflect Proxy ArrayBuffer DataView Uint8Array Int8Array".split(" "),
  ..."Uint16Array Int16Array Uint32Array Int32Array Float32Array Float64Array".split(" "),
  ..."BigInt64Array BigUint64Array Uint8ClampedArray parseInt parseFloat isNaN isFinite".split(" "),
  ..."encodeURIComponent decodeURIComponent encodeURI decodeURI escape unescape".split(" "),
  ..."Infinity NaN undefined structuredClone TextEncoder TextDecoder URL".split(" "),
  ..."URLSearchParams atob btoa".split(" "),
];
