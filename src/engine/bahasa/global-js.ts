/** Allowed everywhere, whatever JavaScript engine runs the code. */
export const GLOBAL_JS_STANDAR_MINIMAL: readonly string[] = Object.freeze(
  `
  undefined NaN Infinity null globalThis Math JSON Object Array String Number Boolean BigInt Date
  RegExp Error Map Set Promise Symbol Intl WeakMap WeakSet WeakRef FinalizationRegistry Proxy
  Reflect Atomics WebAssembly ArrayBuffer SharedArrayBuffer DataView Int8Array Uint8Array
  Uint8ClampedArray Int16Array Uint16Array Int32Array Uint32Array Float32Array Float64Array
  BigInt64Array BigUint64Array AggregateError EvalError RangeError ReferenceError SyntaxError
  TypeError URIError parseInt parseFloat isNaN isFinite encodeURIComponent decodeURIComponent
  encodeURI decodeURI escape unescape eval Function
  `
    .trim()
    .split(/\s+/),
);
