// The pages of the measured site, from templates on the server that most of JavaScript's sites run on. With
// "semua-inti" there is a process of it for each core.
import cluster from "node:cluster";
import { availableParallelism } from "node:os";
import { fileURLToPath } from "node:url";
import express from "express";

const bersama = process.argv.includes("semua-inti");

if (bersama && cluster.isPrimary) {
  let siap = 0;
  const jumlah = availableParallelism();
  for (let i = 0; i < jumlah; i++) {
    cluster.fork().on("listening", ({ port }) => {
      if (++siap === jumlah) console.log(`http://localhost:${port}/`);
    });
  }
} else {
  const siapkan = await bukaBasisData(process.env.BASIS_DATA);
  const sepuluh = Array.from({ length: 10 }, (_, i) => ({
    nama: `Kopi ${i}`,
    harga: 15000 + i * 1000,
    keterangan: "Biji pilihan & segar",
  }));
  const seratus = siapkan("SELECT id, nama, harga, keterangan FROM produk ORDER BY id LIMIT 100");
  const situs = express();
  situs.set("views", fileURLToPath(new URL(".", import.meta.url)));
  situs.enable("view cache");
  situs.get("/", (_permintaan, jawaban) =>
    jawaban.render("produk.ejs", { judul: "Toko", produk: sepuluh }),
  );
  situs.get("/basis-data", (_permintaan, jawaban) =>
    jawaban.render("produk.ejs", { judul: "Toko", produk: seratus.all() }),
  );
  const server = situs.listen(0, "127.0.0.1", () => {
    if (!bersama) console.log(`http://localhost:${server.address().port}/`);
  });
}

/** With the same library that the measured site finds. */
async function bukaBasisData(berkas) {
  const [utama, kecil] = process.versions.node.split(".").map(Number);
  const milikNode = utama > 22 || (utama === 22 && kecil >= 16);
  const { DatabaseSync } = await import(milikNode ? "node:sqlite" : "@photostructure/sqlite");
  const basisData = new DatabaseSync(berkas);
  return (sql) => basisData.prepare(sql);
}
