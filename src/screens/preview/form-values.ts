/** Named values of a query or a form. A name may occur more than once. */

/** Both inherit nothing: "constructor" and "__proto__" are names like any other. */
export interface FieldValues {
  /** The first value of each name. */
  nilai: Record<string, string>;
  daftar: Record<string, string[]>;
}

/** The names keep the order in which they first occur. */
export function nilaiDaftar(entries: Iterable<readonly [string, string]>): FieldValues {
  const nilai: Record<string, string> = Object.create(null);
  const daftar: Record<string, string[]> = Object.create(null);
  for (const [name, value] of entries) {
    const values = daftar[name];
    if (values) {
      values.push(value);
    } else {
      nilai[name] = value;
      daftar[name] = [value];
    }
  }
  return { nilai, daftar };
}
