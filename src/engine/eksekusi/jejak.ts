/**
 * What programs read as `galat.jejak`. The script engine's own text names lines of generated code, and
 * calls of the engine that has started it.
 */
import { PREFIKS_BARIS } from "../kompilasi/unit.ts";
import { jejakBersumber, pencariSumber } from "./evaluasi.ts";

/** To be called once where programs run, when `jejak` is there. `peta` holds the line maps of their sources. */
export function pasangJejak(peta: ReadonlyMap<string, readonly number[]>): void {
  const cariSumber = pencariSumber(peta, PREFIKS_BARIS);
  const sifat = Object.getOwnPropertyDescriptor(Error.prototype, "jejak");
  Object.defineProperty(Error.prototype, "jejak", {
    ...sifat,
    get(this: Error) {
      const { stack } = this;
      return typeof stack === "string" ? jejakBersumber(stack, cariSumber) : stack;
    },
  });
}
