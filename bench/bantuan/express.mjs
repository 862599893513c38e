// The page of the measured site, from a template on the server that most of JavaScript's sites run on.
import { fileURLToPath } from "node:url";
import express from "express";

const produk = Array.from({ length: 10 }, (_, i) => ({
  nama: `Kopi ${i}`,
  harga: 15000 + i * 1000,
  keterangan: "Biji pilihan & segar",
}));
const situs = express();
situs.set("views", fileURLToPath(new URL(".", import.meta.url)));
situs.enable("view cache");
situs.get("/", (_permintaan, jawaban) => jawaban.render("produk.ejs", { judul: "Toko", produk }));
const server = situs.listen(0, "127.0.0.1", () => {
  console.log(`http://localhost:${server.address().port}/`);
});
