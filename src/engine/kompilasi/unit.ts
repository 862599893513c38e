/** The form in which a program's generated code is evaluated. */

/** Lines that the wrapper puts in front of the code. */
export const PREFIKS_BARIS = 1;

export function bungkusProgram(badan: string): string {
  return `(function() {'use strict';\n${badan}\n})()`;
}
