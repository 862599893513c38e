/** A project in a folder of its own, served as `kwg run` serves it, and requests as anybody may send them. */
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { type IncomingHttpHeaders, request, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import type { Tampilan } from "../../../src/engine/cli/tampilan.ts";
import { type OpsiServer, ServerKawung } from "../../../src/engine/server/server.ts";

export interface Balasan {
  status: number;
  header: IncomingHttpHeaders;
  teks: string;
}

export interface Permintaan {
  metode?: string;
  header?: Record<string, string>;
  badan?: string | Buffer;
}

export class Situs {
  readonly akar = mkdtempSync(join(tmpdir(), "kawung-situs-"));
  /** All that the server has printed. */
  readonly cetakan: string[] = [];
  readonly tampilan: Tampilan;
  private server: Server | undefined;
  port = 0;

  constructor(berkas: Record<string, string>) {
    for (const [rel, isi] of Object.entries(berkas)) this.tulis(rel, isi);
    const cetak = (baris: readonly string[]) => void this.cetakan.push(...baris);
    const pencetak = { blok: cetak, teks: cetak, pesan: (a: string, b: string) => cetak([a, b]) };
    this.tampilan = { keluar: pencetak, galat: pencetak };
  }

  tulis(rel: string, isi: string | Buffer): void {
    mkdirSync(dirname(join(this.akar, rel)), { recursive: true });
    writeFileSync(join(this.akar, rel), isi);
  }

  async mulai(opsi: Partial<OpsiServer> = {}): Promise<void> {
    const { akar: cwd, tampilan } = this;
    this.server = await new ServerKawung({ cwd, tampilan, env: {}, port: 0, ...opsi }).mulai();
    this.port = (this.server.address() as AddressInfo).port;
  }

  async minta(jalur: string, { metode, header, badan }: Permintaan = {}): Promise<Balasan> {
    const { port } = this;
    const host = { host: `localhost:${port}` };
    const opsi = {
      port,
      path: jalur,
      method: metode,
      headers: { ...host, ...header },
      agent: false,
    };
    const dikirim = request({ host: "127.0.0.1", ...opsi });
    dikirim.end(badan);
    const [balasan] = await once(dikirim, "response");
    const bagian: Buffer[] = [];
    for await (const satu of balasan) bagian.push(satu);
    const teks = Buffer.concat(bagian).toString("utf8");
    return { status: balasan.statusCode, header: balasan.headers, teks };
  }

  akhiri(): void {
    this.server?.closeAllConnections();
    this.server?.close();
    rmSync(this.akar, { recursive: true, force: true });
  }
}
