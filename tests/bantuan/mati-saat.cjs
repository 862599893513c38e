// Runs before a program, and kills it just before the nth call of a function that changes files.
const fs = require("node:fs");

let sisa = Number(process.env.MATI_SAAT);
for (const nama of process.env.MATI_DI.split(" ")) {
  const asli = fs[nama];
  fs[nama] = (...argumen) => {
    if (--sisa === 0) process.kill(process.pid, "SIGKILL");
    return asli(...argumen);
  };
}
