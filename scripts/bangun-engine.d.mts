/** `akar` is the project's folder; `tujuan` is "dist/engine" below it unless said otherwise. */
export function bangunEngine(akar: string, tujuan?: string): Promise<void>;
