/** Where a server can be reached. */
import { once } from "node:events";
import { createServer, type Server } from "node:net";
import { networkInterfaces } from "node:os";
import { KesalahanKawung, kodeSistem, pesanGalat } from "../kesalahan.ts";

/** Why a server could not begin; the message is for the user. */
export class KesalahanServer extends KesalahanKawung {
  override readonly name = "KesalahanServer";
}

export const PORT_DEFAULT = 3000;
export const HOST_DEFAULT = "127.0.0.1";
export const PORT_TERBESAR = 65_535;
const PORT_DICOBA = 20;
const HOST_SETEMPAT = /^(?:localhost|127(?:\.\d+){3}|::1)$/;

/**
 * Gives the port: for 0 the system chooses one. Without a host every address of the device is meant.
 * `denganPort` is how the user would name another port.
 */
export async function dengarkan(
  server: Server,
  port: number,
  host: string | undefined,
  denganPort: (port: number) => string,
): Promise<number> {
  try {
    server.listen(port, host);
    await once(server, "listening");
    const alamat = server.address();
    return typeof alamat === "object" && alamat ? alamat.port : port;
  } catch (galat) {
    switch (kodeSistem(galat)) {
      case "EADDRINUSE": {
        const bebas = await portBebas(port + 1, host);
        const saran = bebas === null ? "" : ` Coba: ${denganPort(bebas)}`;
        throw new KesalahanServer(`Port ${port} sedang dipakai program lain.${saran}`);
      }
      case "EACCES":
        throw new KesalahanServer(`Port ${port} tidak boleh dipakai; pilih angka di atas 1023.`);
      case "EADDRNOTAVAIL":
      case "ENOTFOUND":
        throw new KesalahanServer(`Alamat ${host} bukan milik perangkat ini.`);
      default:
        throw new KesalahanServer(`Server tidak dapat dimulai: ${pesanGalat(galat)}`);
    }
  }
}

/** What a user should know about the address before he opens it. */
export function sambutan(host: string, port: number): string[] {
  const setempat = `Situs ini berjalan di http://localhost:${port}/`;
  if (HOST_SETEMPAT.test(host)) return [setempat];
  const alamat = Object.values(networkInterfaces())
    .flatMap((daftar) => daftar ?? [])
    .filter(({ family, internal, address }) => {
      return (
        family === "IPv4" && !internal && (host === "0.0.0.0" || host === "::" || host === address)
      );
    })
    .map(({ address }) => `Dari perangkat lain: http://${address}:${port}/`);
  return [
    setempat,
    ...alamat,
    "Peringatan: semua orang di jaringan yang sama dapat menjalankan halaman-halaman ini.",
  ];
}

async function portBebas(mulai: number, host: string | undefined): Promise<number | null> {
  for (let port = mulai; port <= PORT_TERBESAR && port < mulai + PORT_DICOBA; port++) {
    const percobaan = createServer();
    try {
      percobaan.listen(port, host);
      await once(percobaan, "listening");
      return port;
    } catch {
      // Taken as well.
    } finally {
      percobaan.close();
    }
  }
  return null;
}
