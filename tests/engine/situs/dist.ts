/** Builds a project as a user does, and runs what comes of it. */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { symlinkSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

export const KWG = fileURLToPath(new URL("../../../dist/engine/bin/kwg.js", import.meta.url));
const PAKET = fileURLToPath(new URL("../../../node_modules", import.meta.url));

export function kwg(cwd: string, ...argumen: string[]) {
  return spawnSync(process.execPath, [KWG, ...argumen], { cwd, encoding: "utf8" });
}

export function bangun(cwd: string) {
  return kwg(cwd, "build");
}

/** Older versions of Node.js have no databases themselves. */
export function beriPustakaBasisData(dist: string): void {
  symlinkSync(PAKET, join(dist, "node_modules"));
}

export function jalankanServer(cwd: string, variabel: Record<string, string> = {}): ChildProcess {
  const env = { ...process.env, PORT: "0", HOST: "127.0.0.1", ...variabel };
  return spawn(process.execPath, ["server.js"], { cwd, env });
}

/** As `kwg run` or as it is published. Port 0 leaves the choice to the system. */
export function jalankanSitus(cwd: string, perintah: string[], port: number): ChildProcess {
  if (perintah.length === 1) return jalankanServer(cwd, { PORT: String(port) });
  return spawn(process.execPath, [...perintah, `--port=${port}`], { cwd });
}

export async function portDari({ stdout }: ChildProcess): Promise<number> {
  for await (const potongan of stdout ?? []) {
    const port = Number(/localhost:(\d+)/.exec(String(potongan))?.[1]);
    if (port) return port;
  }
  throw new Error("Server berakhir sebelum mulai");
}
