#!/usr/bin/env node
// Writes the files with which other code editors colour and edit Kawung into the current folder.
// With "--periksa" it writes nothing, and fails when one of them is missing or out of date.
"use strict";

const fs = require("fs");
const path = require("path");
const { buatGrammar, buatKonfigurasiBahasa, serial } = require("../src/lsp/grammar");

const BERKAS = [
  ["editor/syntaxes/kawung.tmLanguage.json", serial(buatGrammar())],
  ["editor/language-configuration.json", serial(buatKonfigurasiBahasa())],
];

for (const [nama, isi] of BERKAS) {
  if (!process.argv.includes("--periksa")) {
    fs.mkdirSync(path.dirname(nama), { recursive: true });
    fs.writeFileSync(nama, isi);
    console.log(`${nama} ditulis.`);
  } else if (!fs.existsSync(nama) || fs.readFileSync(nama, "utf8") !== isi) {
    console.error(`${nama} tidak ada atau sudah usang. Perbarui dengan: npm run buat-grammar`);
    process.exitCode = 1;
  }
}
