/**
 * Answers for `node:vm` inside the app. A page has no second realm: programs run in the program
 * host, and only the check of a script's syntax works here.
 */

const PESAN = "vm tidak tersedia di IDE";

export class Script {
  constructor(kode: string) {
    new Function(kode);
  }

  runInContext(): never {
    throw new Error("vm.runInContext tidak tersedia di IDE");
  }
}

export function createContext(): never {
  throw new Error(PESAN);
}

export function runInContext(): never {
  throw new Error(PESAN);
}

export function runInNewContext(): never {
  throw new Error(PESAN);
}

export default { Script, createContext, runInContext, runInNewContext };
