/**
 * The members of the language's own objects, as the script engines of Node.js 20 to 24 have them. What
 * all visitors of a site share may hold nothing else: a member that is not known here could lead to
 * something that nobody has fixed. Those of "X.prototype" are what every X has; "@@" stands for "Symbol.".
 */
const DAFTAR = `
Object: assign getOwnPropertyDescriptor getOwnPropertyDescriptors getOwnPropertyNames
  getOwnPropertySymbols hasOwn is preventExtensions seal create defineProperties defineProperty
  freeze getPrototypeOf setPrototypeOf isExtensible isFrozen isSealed keys entries fromEntries
  values groupBy
Object.prototype: __defineGetter__ __defineSetter__ hasOwnProperty __lookupGetter__ __lookupSetter__
  isPrototypeOf propertyIsEnumerable toString valueOf __proto__ toLocaleString
Function.prototype: arguments caller apply bind call toString @@hasInstance
Array: isArray from of fromAsync
Array.prototype: at concat copyWithin fill find findIndex findLast findLastIndex lastIndexOf pop
  push reverse shift unshift slice sort splice includes indexOf join keys entries values forEach
  filter flat flatMap map every some reduce reduceRight toLocaleString toString toReversed toSorted
  toSpliced with @@iterator @@unscopables
Array.prototype.@@unscopables: at copyWithin entries fill find findIndex findLast findLastIndex flat
  flatMap includes keys values toReversed toSorted toSpliced
String: fromCharCode fromCodePoint raw
String.prototype: anchor at big blink bold charAt charCodeAt codePointAt concat endsWith fontcolor
  fontsize fixed includes indexOf isWellFormed italics lastIndexOf link localeCompare match matchAll
  normalize padEnd padStart repeat replace replaceAll search slice small split strike sub substr
  substring sup startsWith toString toWellFormed trim trimStart trimLeft trimEnd trimRight
  toLocaleLowerCase toLocaleUpperCase toLowerCase toUpperCase valueOf @@iterator
Number: isFinite isInteger isNaN isSafeInteger parseFloat parseInt MAX_VALUE MIN_VALUE NaN
  NEGATIVE_INFINITY POSITIVE_INFINITY MAX_SAFE_INTEGER MIN_SAFE_INTEGER EPSILON
Number.prototype: toExponential toFixed toPrecision toString valueOf toLocaleString
Boolean.prototype: toString valueOf
BigInt: asUintN asIntN
BigInt.prototype: toLocaleString toString valueOf
Math: abs acos acosh asin asinh atan atanh atan2 ceil cbrt expm1 clz32 cos cosh exp floor fround
  hypot imul log log1p log2 log10 max min pow random round sign sin sinh sqrt tan tanh trunc E LN10
  LN2 LOG10E LOG2E PI SQRT1_2 SQRT2 f16round
Date: now parse UTC
Date.prototype: toString toDateString toTimeString toISOString toUTCString toGMTString getDate
  setDate getDay getFullYear setFullYear getHours setHours getMilliseconds setMilliseconds
  getMinutes setMinutes getMonth setMonth getSeconds setSeconds getTime setTime getTimezoneOffset
  getUTCDate setUTCDate getUTCDay getUTCFullYear setUTCFullYear getUTCHours setUTCHours
  getUTCMilliseconds setUTCMilliseconds getUTCMinutes setUTCMinutes getUTCMonth setUTCMonth
  getUTCSeconds setUTCSeconds valueOf getYear setYear toJSON toLocaleString toLocaleDateString
  toLocaleTimeString @@toPrimitive
RegExp: escape
RegExp.prototype: exec dotAll flags global hasIndices ignoreCase multiline source sticky unicode
  compile toString test unicodeSets @@match @@matchAll @@replace @@search @@split
JSON: parse stringify rawJSON isRawJSON
Error: captureStackTrace stackTraceLimit isError
Error.prototype: toString pesan jejak
Map: groupBy
Map.prototype: get set has delete clear entries forEach keys size values @@iterator toJSON
Set.prototype: has add delete clear entries forEach size values keys @@iterator union intersection
  difference symmetricDifference isSubsetOf isSupersetOf isDisjointFrom toJSON
WeakMap.prototype: delete get set has
WeakSet.prototype: delete has add
WeakRef.prototype: deref
FinalizationRegistry.prototype: register unregister
Promise: all allSettled any race resolve reject withResolvers try
Promise.prototype: then catch finally
Symbol: for keyFor asyncIterator hasInstance isConcatSpreadable iterator match matchAll replace
  search species split toPrimitive toStringTag unscopables dispose asyncDispose
Symbol.prototype: toString valueOf description @@toPrimitive
Proxy: revocable
Reflect: defineProperty deleteProperty apply construct get getOwnPropertyDescriptor getPrototypeOf
  has isExtensible ownKeys preventExtensions set setPrototypeOf
Atomics: load store add sub and or xor exchange compareExchange isLockFree wait waitAsync notify
  pause
ArrayBuffer: isView
ArrayBuffer.prototype: byteLength slice maxByteLength resizable resize transfer
  transferToFixedLength detached
SharedArrayBuffer.prototype: byteLength slice maxByteLength growable grow
DataView.prototype: buffer byteLength byteOffset getInt8 setInt8 getUint8 setUint8 getInt16 setInt16
  getUint16 setUint16 getInt32 setInt32 getUint32 setUint32 getFloat32 setFloat32 getFloat64
  setFloat64 getBigInt64 setBigInt64 getBigUint64 setBigUint64 getFloat16 setFloat16
TypedArray: of from
TypedArray.prototype: buffer byteLength byteOffset entries keys values at copyWithin every fill
  filter find findIndex findLast findLastIndex forEach includes indexOf join lastIndexOf map reverse
  reduce reduceRight set slice some sort subarray toLocaleString toString toReversed toSorted with
  @@iterator
Iterator: from
Iterator.prototype: @@iterator reduce toArray forEach some every find map filter take drop flatMap
  @@dispose
AsyncIterator.prototype: @@asyncIterator @@asyncDispose
Generator.prototype: next return throw
AsyncGenerator.prototype: next return throw
ArrayIterator: next
StringIterator: next
MapIterator: next
SetIterator: next
RegExpStringIterator: next
IteratorHelper: next return
WrapForValidIterator: next return
Intl: getCanonicalLocales supportedValuesOf DateTimeFormat NumberFormat Collator PluralRules
  RelativeTimeFormat ListFormat Locale DisplayNames Segmenter DurationFormat
Intl.Collator: supportedLocalesOf
Intl.Collator.prototype: resolvedOptions compare
Intl.DateTimeFormat: supportedLocalesOf
Intl.DateTimeFormat.prototype: resolvedOptions formatToParts format formatRange formatRangeToParts
Intl.DisplayNames: supportedLocalesOf
Intl.DisplayNames.prototype: resolvedOptions of
Intl.DurationFormat: supportedLocalesOf
Intl.DurationFormat.prototype: resolvedOptions format formatToParts
Intl.ListFormat: supportedLocalesOf
Intl.ListFormat.prototype: resolvedOptions format formatToParts
Intl.Locale.prototype: toString maximize minimize language script region baseName calendar caseFirst
  collation hourCycle numeric numberingSystem calendars collations hourCycles numberingSystems
  textInfo timeZones weekInfo firstDayOfWeek getCalendars getCollations getHourCycles
  getNumberingSystems getTimeZones getTextInfo getWeekInfo
Intl.NumberFormat: supportedLocalesOf
Intl.NumberFormat.prototype: resolvedOptions formatToParts format formatRange formatRangeToParts
Intl.PluralRules: supportedLocalesOf
Intl.PluralRules.prototype: resolvedOptions select selectRange
Intl.RelativeTimeFormat: supportedLocalesOf
Intl.RelativeTimeFormat.prototype: resolvedOptions format formatToParts
Intl.Segmenter: supportedLocalesOf
Intl.Segmenter.prototype: resolvedOptions segment
SegmentIterator: next
Segments: containing @@iterator
WebAssembly: compile validate instantiate Module Instance Table Memory Global Tag Exception
  CompileError LinkError RuntimeError
WebAssembly.Module: imports exports customSections
WebAssembly.Instance.prototype: exports
WebAssembly.Table.prototype: grow set get
WebAssembly.Memory.prototype: grow buffer
WebAssembly.Global.prototype: valueOf value
WebAssembly.Exception.prototype: getArg is stack
`;

/** They lead to nothing that has no row or name of its own. */
const UMUM =
  "length name prototype constructor message @@toStringTag @@species BYTES_PER_ELEMENT".split(" ");

/** By the path that leads to the object. */
const ANGGOTA: ReadonlyMap<string, ReadonlySet<string>> = new Map(
  // Only the first line of a row is not indented.
  DAFTAR.trim()
    .split(/\n(?! )/)
    .map((baris) => {
      const [objek, ...anggota] = baris.split(/:?\s+/);
      return [objek, new Set(anggota)];
    }),
);

const SEMUA: ReadonlySet<string> = new Set([
  ...UMUM,
  ...[...ANGGOTA.values()].flatMap((a) => [...a]),
]);

export function apakahAnggotaJs(objek: string, anggota: string): boolean {
  return UMUM.includes(anggota) || (ANGGOTA.get(objek)?.has(anggota) ?? false);
}

/** The members that a text can name, without those that all such objects have. */
export function daftarAnggotaJs(objek: string): string[] {
  return [...(ANGGOTA.get(objek) ?? [])].filter((nama) => !nama.startsWith("@@"));
}

/** Whether any of the language's own objects has a member of this name. */
export function apakahNamaAnggotaJs(nama: string): boolean {
  return SEMUA.has(nama);
}
