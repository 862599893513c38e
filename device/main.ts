/** Starts the device host, prints the address to open, and ends everything when told to stop. */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { Access } from "./access.ts";
import { listen, listenAnywhere, listenForPages } from "./address.ts";
import { AlreadyRunning, claimDataFolder } from "./data-folder.ts";
import { childEnvironment, type Environment, findProgram } from "./environment.ts";
import { fileMethods } from "./files.ts";
import { createFramePort } from "./frame-port.ts";
import { dataFolder } from "./holding.mjs";
import { keyValueMethods } from "./key-value.ts";
import { Lease } from "./lease.ts";
import type { Page } from "./page.ts";
import { createPageWork, type Features, findFeatures } from "./page-work.ts";
import { textOf } from "./parameters.ts";
import { PrivateFolder } from "./private-folder.ts";
import { toRequestError } from "./request-error.ts";
import { serveHost } from "./server.ts";
import { Sessions } from "./sessions.ts";
import { FRAME_SOCKET, KEPT, Keeper, PAGE_SOCKET } from "./succession.ts";

const COMPILERS = ["c++", "make", "python3"];
const CONNECT = "periksa sambungan internet, lalu jalankan npm start lagi.";

/**
 * Puts the host's own commands where terminal sessions find them. One that is right already is left
 * alone, so that the host starts on a full disk, too.
 */
function installCommands(folder: string, data: string, environment: Environment): void {
  const tool = pathToFileURL(join(import.meta.dirname, "kwg.js"));
  tool.searchParams.set("data", data);
  const commands = {
    kwg: [process.execPath, `import(${JSON.stringify(tool.href)});`],
    // The system's own often erases also the lines that have scrolled away. Node.js would be slow to start.
    clear: [findProgram("sh", environment) ?? "/bin/sh", String.raw`printf '\033[H\033[2J'`],
  };
  mkdirSync(folder, { recursive: true });
  for (const [name, [program, code]] of Object.entries(commands)) {
    const file = join(folder, name);
    const script = `#!${program}\n${code}\n`;
    if (existsSync(file) && readFileSync(file, "utf8") === script) continue;
    writeFileSync(file, script, { mode: 0o755 });
  }
}

/** What this device lacks, each with what helps; the next start looks for it anew. */
function missingFeatures({ terminal, database }: Features, environment: Environment): string[] {
  // Where these are, the libraries can be made, and only their sources have not arrived.
  const canCompile = COMPILERS.every((tool) => findProgram(tool, environment));
  const [forTerminal, forDatabase] = canCompile
    ? [CONNECT, CONNECT]
    : ["pasang kompiler C++, make, dan Python.", "pasang Node.js 22.16 atau lebih baru."];
  return [
    ...(terminal ? [] : [`Terminal belum tersedia: ${forTerminal}`]),
    ...(database ? [] : [`Basis data belum tersedia: ${forDatabase}`]),
  ];
}

async function start(): Promise<void> {
  const keeper = process.argv[2] === KEPT ? new Keeper() : null;
  const { before = 0, secrets = null, page: open = null } = keeper?.notes ?? {};
  const data = resolve(dataFolder(process.env));
  let address: string | null = null;
  const claim = await claimDataFolder(data, () => address);
  const folder = new PrivateFolder(join(data, "documents"));
  const commands = join(data, "bin");
  const environment = childEnvironment(process.env, commands);
  installCommands(commands, data, environment);
  const features = findFeatures(environment);
  const sessions = features.terminal && new Sessions(features.terminal, environment);

  const pages = new Set<Page>();
  const lease = new Lease((page) => {
    pages.clear();
    pages.add(page);
    keeper?.note({ page: page.id });
    const programs = import.meta.dirname;
    return createPageWork({ folder, environment, sessions, programs }, page);
  }, before);
  if (open !== null) lease.resume(open);
  const framePort = createFramePort((address) => {
    for (const page of pages) page.tell("onFrameNavigation", { address }, true);
  });
  const { address: host, port } = await (keeper
    ? listen(framePort.server, FRAME_SOCKET)
    : listenAnywhere(framePort.server));
  const frames = `http://${host}:${port}`;
  const server = createServer();
  const own = await (keeper ? listen(server, PAGE_SOCKET) : listenForPages(server, host));
  const access = new Access(`${host}:${own.port}`, data, secrets);
  serveHost(server, {
    access,
    lease,
    folder,
    methods: {
      ...fileMethods(folder),
      ...keyValueMethods(join(data, "records")),
      "device.ping": () => null,
      "frame.show": (p) => framePort.show(textOf(p, "name"), textOf(p, "page")),
    },
    app: join(import.meta.dirname, "..", "app"),
    frames,
    information: {
      documents: folder.path,
      frames,
      git: features.git,
      database: features.database,
      node: process.versions.node.split(".")[0],
      processor: process.arch,
    },
  });

  let stopping = false;
  const stop = async () => {
    if (stopping) return;
    stopping = true;
    // Whoever starts the next host now waits for the end of this one.
    address = null;
    server.close();
    framePort.server.close();
    await Promise.all([lease.end(), sessions?.stopAll()]);
    claim.close();
    process.exit(0);
  };
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, stop);
  // After its terminal is gone, nothing that is printed arrives, and that must not end the host
  // before its sessions have ended.
  process.stdout.on("error", () => {});
  process.stderr.on("error", () => {});
  keeper?.ready(access.secrets, stop);
  address = access.invitation;
  if (before > 0) {
    console.log(
      "Kawung IDE sempat berhenti dan sudah berjalan lagi. Halamannya tetap dapat dipakai.",
    );
    return;
  }
  for (const missing of missingFeatures(features, environment)) console.log(missing);
  console.log(`Kawung IDE siap. Buka di browser:\n\n  ${address}\n`);
  console.log("Hentikan dengan Ctrl-C.");
}

start().catch((error: unknown) => {
  if (error instanceof AlreadyRunning) {
    console.log(`Kawung IDE sudah berjalan. Buka di browser:\n\n  ${error.address}\n`);
    process.exit(0);
  }
  console.error(toRequestError(error).message);
  process.exit(1);
});
