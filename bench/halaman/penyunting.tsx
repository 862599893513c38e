/** The code editor and the one that it is compared with, each shown alone in the same place. */
import "../../src/ui/base.css";
import { javascript } from "@codemirror/lang-javascript";
import { basicSetup, EditorView } from "codemirror";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { CodeEditor } from "../../src/editor/CodeEditor.tsx";
import { useAppFonts } from "../../src/ui/layout/fonts.ts";

export type NamaPenyunting = "kita" | "codemirror";

const TANPA_MASALAH: never[] = [];

/** One for all files, as in the app. */
const akar = createRoot(tempat("kita"));
/** Takes the shown editor away. */
let tutup = () => {};
let urutan = 0;
let waktuTombol = Promise.resolve(0);

const halaman = {
  /** Resolves when the text is on the screen, with the time that it took. */
  async buka(nama: NamaPenyunting, teks: string): Promise<number> {
    tutup();
    await tergambar();
    const mulai = performance.now();
    tutup = nama === "kita" ? bukaKita(teks) : bukaCodeMirror(teks);
    await tergambar();
    return performance.now() - mulai;
  },
  /** Most typing happens somewhere in a file, not at its start. */
  keTengah(): void {
    for (const satu of document.querySelectorAll("body *")) {
      satu.scrollTop = (satu.scrollHeight - satu.clientHeight) / 2;
    }
  },
  /** Gets ready for the next key press. */
  tungguTombol(): void {
    waktuTombol = new Promise((selesai) => {
      const padaTombol = () => {
        const mulai = performance.now();
        tergambar().then(() => selesai(performance.now() - mulai));
      };
      window.addEventListener("keydown", padaTombol, { capture: true, once: true });
    });
  },
  /** From that press to the frame that shows it. */
  waktuTombol: () => waktuTombol,
};
declare global {
  interface Window {
    halaman: typeof halaman;
  }
}
window.halaman = halaman;

function tempat(nama: NamaPenyunting): HTMLElement {
  const elemen = document.getElementById(nama);
  if (!elemen) throw new Error(`Tidak ada tempat "${nama}".`);
  return elemen;
}

/** Whatever changed before the call is painted when this resolves. */
function tergambar(): Promise<void> {
  return new Promise((selesai) => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => selesai();
      port2.postMessage(null);
    });
  });
}

function bukaKita(teks: string): () => void {
  const jalur = `berkas-${++urutan}.js`;
  flushSync(() => akar.render(<Kita jalur={jalur} teks={teks} />));
  return () => flushSync(() => akar.render(null));
}

function Kita({ jalur, teks }: { jalur: string; teks: string }) {
  const isi = useRef(teks);
  const [versi, ubahVersi] = useState(0);
  useAppFonts();
  return (
    <CodeEditor
      path={jalur}
      language="JavaScript"
      readText={() => isi.current}
      textVersion={versi}
      fontSize={14}
      diagnostics={TANPA_MASALAH}
      reveal={null}
      onChange={(baru) => {
        isi.current = baru;
        ubahVersi((lama) => lama + 1);
      }}
    />
  );
}

function bukaCodeMirror(teks: string): () => void {
  const tampilan = new EditorView({
    doc: teks,
    extensions: [basicSetup, javascript(), EditorView.theme({ "&": { height: "100%" } })],
    parent: tempat("codemirror"),
  });
  return () => tampilan.destroy();
}
