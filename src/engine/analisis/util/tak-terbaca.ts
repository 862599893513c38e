import { telusuri } from "../../inti/telusur.ts";

/**
 * Whether a statement in here could not be read. What is missing may stand in it, so whoever concludes
 * something from its absence is silent.
 */
export function adaTakTerbaca(simpul: unknown): boolean {
  let ada = false;
  telusuri(simpul, ({ tipe }) => {
    ada ||= tipe === "Galat";
  });
  return ada;
}
