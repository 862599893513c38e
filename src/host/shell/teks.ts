/** Commands that print text. */
import { KODE, type Pelaksana } from "./konteks.ts";

export const echo: Pelaksana = (argumen, { out }) => {
  out(argumen.join(" "));
  return KODE.selesai;
};
