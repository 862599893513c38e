// Runs before a program: an older Node.js gets the SQLite that newer ones have by themselves.
const modul = require("node:module");

const muat = modul._load;
modul._load = (nama, ...lain) => {
  const ada = nama !== "node:sqlite" || modul.isBuiltin(nama);
  return ada ? muat(nama, ...lain) : require("@photostructure/sqlite");
};
