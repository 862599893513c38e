/** Visitors of a site, who ask for one page over and over. */
import { connect } from "node:net";

const KONEKSI = 50;

/** The milliseconds until so many requests were answered. Throws for an answer that is no page. */
export async function mintaBerkali(port: number, jumlah: number, jalur = "/"): Promise<number> {
  const mulai = performance.now();
  let sisa = jumlah;
  await Promise.all(
    Array.from({ length: KONEKSI }, () => pengunjung(port, jalur, () => sisa-- > 0)),
  );
  return performance.now() - mulai;
}

/** `lagi` tells whether to ask once more. */
function pengunjung(port: number, jalur: string, lagi: () => boolean): Promise<void> {
  const permintaan = `GET ${jalur} HTTP/1.1\r\nHost: localhost:${port}\r\n\r\n`;
  return new Promise((selesai, gagal) => {
    const sambungan = connect(port, "127.0.0.1");
    let kepala = "";
    let kurang = 0;
    const minta = () => {
      if (lagi()) sambungan.write(permintaan);
      else sambungan.end(selesai);
    };
    sambungan.setNoDelay(true).on("connect", minta).on("error", gagal);
    sambungan.on("data", (potongan) => {
      if (kurang > 0) {
        kurang -= potongan.length;
      } else {
        kepala += potongan.toString("latin1");
        const akhir = kepala.indexOf("\r\n\r\n");
        if (akhir < 0) return;
        const panjang = /^HTTP\/1\.1 200 .*\r\ncontent-length: (\d+)/is.exec(kepala)?.[1];
        if (panjang === undefined) return gagal(new Error(kepala));
        kurang = Number(panjang) - (kepala.length - akhir - 4);
        kepala = "";
      }
      if (kurang === 0) minta();
    });
  });
}
