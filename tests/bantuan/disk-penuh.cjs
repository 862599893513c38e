// Runs before a program, on a disk where files can be made but nothing can be written into them.
const fs = require("node:fs");

const { writeFileSync } = fs;
fs.writeFileSync = (jalur, isi, opsi) => {
  writeFileSync(jalur, "", opsi);
  if (isi.length > 0) throw Object.assign(new Error("no space left"), { code: "ENOSPC" });
};
