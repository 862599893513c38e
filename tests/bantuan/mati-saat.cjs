// Runs before a program, and kills it just before the nth call that renames a file or folder.
const fs = require("node:fs");

let sisa = Number(process.env.MATI_SAAT);
const { renameSync } = fs;
fs.renameSync = (...argumen) => {
  if (--sisa === 0) process.kill(process.pid, "SIGKILL");
  renameSync(...argumen);
};
