// Runs before a program: takes away the libraries that a device may lack, SQLite and the terminal's.
import modul from "node:module";

const muat = modul._load;
modul._load = (nama, ...lain) => {
  if (/^(?:better-sqlite3|@photostructure\/sqlite|(?:@lydell\/)?node-pty)$/.test(nama))
    throw new Error(`${nama} is missing`);
  return muat(nama, ...lain);
};
const { getBuiltinModule } = process;
process.getBuiltinModule = (nama) => (nama === "node:sqlite" ? undefined : getBuiltinModule(nama));
