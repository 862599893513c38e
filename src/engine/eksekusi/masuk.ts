/** Where a room's script begins: finds the way to the host. */
import { kosongkanGlobal } from "./evaluasi.ts";
import type { PengukurMemori } from "./memori.ts";
import { panaskan, siapkanRuang } from "./pelaksana.ts";
import { tutupPembuatKode } from "./pembuat-kode.ts";
import { pengukurNode } from "./pengukur-node.ts";
import type { PesanHost } from "./pesan.ts";

/** One end of a message channel. */
interface Saluran {
  postMessage(pesan: unknown): void;
  onmessage: ((peristiwa: { data: PesanHost }) => void) | null;
}

const ruang = globalThis as unknown as {
  process?: NodeJS.Process;
  onmessage: (peristiwa: { ports: Saluran[] }) => void;
};

if (ruang.process) {
  const { parentPort } = ruang.process.getBuiltinModule("node:worker_threads");
  buka(parentPort as unknown as Saluran, pengukurNode(ruang.process));
  tutupPembuatKode();
} else {
  // In the app the frame that has opened the room hands it one end of a channel to the app.
  ruang.onmessage = ({ ports }) => {
    buka(ports[0]);
    kosongkanGlobal();
    void panaskan();
  };
}

function buka(saluran: Saluran, pengukur?: PengukurMemori): void {
  // Taken before any program runs, and out of its reach.
  const kirim = saluran.postMessage.bind(saluran);
  const terima = siapkanRuang(kirim, pengukur);
  saluran.onmessage = ({ data }) => terima(data);
}
