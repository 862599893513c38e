/** A small web server for repositories, with git's own program behind it. */
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, writeFileSync } from "node:fs";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { join } from "node:path";

export class GitServer {
  /** Answers wait for it. */
  gate: Promise<void> = Promise.resolve();
  private readonly root: string;
  private readonly server: Server;

  private constructor(root: string) {
    this.root = root;
    this.server = createServer((request, response) => {
      void this.gate.then(() => answer(root, request, response));
    });
  }

  static async start(root: string): Promise<GitServer> {
    const server = new GitServer(root);
    server.server.listen(0, "127.0.0.1");
    await once(server.server, "listening");
    return server;
  }

  /** The user's git settings, by which `https://git.test/` leads here. */
  writeSettings(file: string): void {
    const address = this.server.address();
    const port = typeof address === "object" ? address?.port : null;
    writeFileSync(file, `[url "http://127.0.0.1:${port}/"]\n\tinsteadOf = https://git.test/\n`);
  }

  /** A repository with one commit. */
  add(name: string, files: Record<string, string>): void {
    const folder = join(this.root, name);
    mkdirSync(folder, { recursive: true });
    const git = (...args: string[]) =>
      execFileSync("git", ["-c", "user.name=Ayu", "-c", "user.email=ayu@contoh.id", ...args], {
        cwd: folder,
      });
    git("init", "-q", "-b", "main");
    for (const [path, text] of Object.entries(files)) writeFileSync(join(folder, path), text);
    git("add", ".");
    git("commit", "-q", "-m", "Awal");
  }

  stop(): void {
    this.server.closeAllConnections();
    this.server.close();
  }
}

function answer(root: string, request: IncomingMessage, response: ServerResponse): void {
  const { pathname, search } = new URL(request.url ?? "/", "http://git.test");
  const backend = spawn("git", ["http-backend"], {
    env: {
      ...process.env,
      GIT_PROJECT_ROOT: root,
      GIT_HTTP_EXPORT_ALL: "1",
      PATH_INFO: pathname,
      QUERY_STRING: search.slice(1),
      REQUEST_METHOD: request.method,
      CONTENT_TYPE: request.headers["content-type"] ?? "",
      HTTP_CONTENT_ENCODING: String(request.headers["content-encoding"] ?? ""),
      GIT_PROTOCOL: String(request.headers["git-protocol"] ?? ""),
    },
    stdio: ["pipe", "pipe", "ignore"],
  });
  request.pipe(backend.stdin);
  const chunks: Buffer[] = [];
  backend.stdout.on("data", (chunk: Buffer) => chunks.push(chunk));
  backend.on("close", () => {
    const output = Buffer.concat(chunks);
    const end = output.indexOf("\r\n\r\n");
    for (const line of output.subarray(0, end).toString().split("\r\n")) {
      const [name = "", value = ""] = line.split(": ", 2);
      if (name === "Status") response.statusCode = Number.parseInt(value, 10);
      else response.setHeader(name, value);
    }
    response.end(output.subarray(end + 4));
  });
}
