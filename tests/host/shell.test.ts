import { beforeEach, describe, expect, test, vi } from "vitest";
import { bootVfs, WORKSPACE_ROOT } from "../../src/host/program-host.ts";
import { jadiSatuBaris, pecahRantai } from "../../src/host/shell/baris.ts";
import { isWorkspaceExecution } from "../../src/host/shell/perintah.ts";
import { type OpsiShell, Shell } from "../../src/host/shell.ts";
import type { Vfs } from "../../src/host/vfs.ts";
import { pasangPerangkat } from "../bantuan/perangkat.ts";

let vfs: Vfs;
let layar: string[];

beforeEach(() => {
  vfs = bootVfs({ contoh: false });
  layar = [];
});

function buatShell(opsi: OpsiShell = {}): Shell {
  return new Shell({ onKeluaran: ({ kind, text }) => layar.push(`${kind}: ${text}`), ...opsi });
}

/** The exit code, and what the line printed below its echo. */
async function ketik(baris: string, shell = buatShell()): Promise<[number, ...string[]]> {
  layar = [];
  const kode = await shell.jalankan(baris);
  return [kode, ...layar.slice(1)];
}

/** Each command as its connector, its words, and where its output goes. */
function baca(baris: string): string[][] {
  return pecahRantai(baris).map(({ sambung, kata, pengalihan }) => [
    sambung,
    ...kata.map(({ nilai }) => nilai),
    ...(pengalihan ? [`${pengalihan.tambah ? ">>" : ">"} ${pengalihan.tujuan.nilai}`] : []),
  ]);
}

describe("membaca baris", () => {
  test.each<[string, ...string[][]]>([
    [""],
    [" \t "],
    ["  ls   -l  ", [";", "ls", "-l"]],
    ["ls; cd x&&pwd\nls", [";", "ls"], [";", "cd", "x"], ["&&", "pwd"], [";", "ls"]],
    ["echo 'a;b' ; pwd", [";", "echo", "a;b"], [";", "pwd"]],
    ["a &&\n\nb;\n", [";", "a"], ["&&", "b"]],
    ["a\u00a0b\tc", [";", "a\u00a0b", "c"]],
    [String.raw`a\;b`, [";", "a;b"]],
    [`echo "" ''`, [";", "echo", "", ""]],
    [`a"b c"'d e'f`, [";", "ab cd ef"]],
    ["a>>b c", [";", "a", "c", ">> b"]],
    [`a ">" '|' \\> \\|`, [";", "a", ">", "|", ">", "|"]],
    [
      String.raw`"C:\nama\"\$" 'a\n' a\ b c\ `,
      [";", String.raw`C:\nama"$`, String.raw`a\n`, "a b", "c "],
    ],
    ["a\\", [";", "a\\"]],
    [String.raw`'it'\''s.indo'`, [";", "it's.indo"]],
    ["rm a#b c # bukan d; rm 'e", [";", "rm", "a#b", "c"]],
    ["cat catatan(1).txt R&D <x", [";", "cat", "catatan(1).txt", "R&D", "<x"]],
    ["echo '$HOME' {a} a,b $", [";", "echo", "$HOME", "{a}", "a,b", "$"]],
    [`echo "{a,b}" "5">c`, [";", "echo", "{a,b}", "5", "> c"]],
  ])("%s", (baris, ...harapan) => {
    expect(baca(baris)).toEqual(harapan);
  });

  test.each([
    ["echo 'a", "kutip tidak ditutup"],
    ["ls | pwd", "pipa (|) belum didukung; pakai `>` untuk mengalihkan ke berkas"],
    ["cd hilang && ", "tidak ada perintah di depan ;"],
    ["echo a >", "pengalihan tanpa berkas tujuan"],
    ["echo a > b > c", "pengalihan ganda belum didukung; pakai satu `>`/`>>`"],
    ["clear > a", "clear tidak mendukung pengalihan keluaran"],
    ["rm a & b", "& punya arti khusus di terminal"],
    ["rm a& b", "& punya arti khusus di terminal"],
    ["rm a < a.txt", "< punya arti khusus di terminal"],
    ["rm -r proyek (lama)", "( punya arti khusus di terminal"],
  ])("%s: tidak ada yang dijalankan, juga bukan sisa barisnya", async (baris, pesan) => {
    vfs.writeText(`${WORKSPACE_ROOT}/a.txt`, "");
    expect(await ketik(`${baris}; rm a.txt`)).toEqual([
      2,
      expect.stringContaining(`err: ✖ ${pesan}`),
    ]);
    expect(vfs.listFiles(WORKSPACE_ROOT)).toEqual(["a.txt"]);
  });

  test.each([
    ["rm lama.txt\ncat 'a b'\n", "rm lama.txt; cat 'a b'"],
    [
      "# dulu\n mkdir a # baru\r\n\r\n# lalu\r\ncd a &&\r\n  ls; \r\npwd",
      "mkdir a; cd a && ls; pwd",
    ],
    ["cp a.txt \\\n  b.txt", "cp a.txt   b.txt"],
    ["echo 'a\nb' >\nc", "echo 'a b' >; c"],
  ])("beberapa baris dalam satu: %j", (teks, harapan) => {
    expect(jadiSatuBaris(teks)).toBe(harapan);
  });

  test.each([
    ["kwg run a.indo", true],
    ["cd x && kwg build", true],
    ["pwd;kwg  db status", true],
    ['kwg "run" a.indo', true],
    ["'kw'g r\\un a.indo", true],
    ["> keluar.txt kwg 'preview'", true],
    // The shell refuses the whole line.
    ['kwg "run" a.indo; ls | cat', false],
    ["kwg versi", false],
    ["echo kwg run x", false],
    ["kwg bantuan run", false],
    ["kwg 'run", false],
  ])("%s menjalankan kode proyek: %s", (baris, harapan) => {
    expect(isWorkspaceExecution(baris)).toBe(harapan);
  });
});

describe("menjalankan baris", () => {
  test("rantai berhenti pada yang gagal, sampai titik koma", async () => {
    expect(await ketik("cd x && echo a && echo b; echo c")).toEqual([
      0,
      "err: cd: x: tidak ada folder itu",
      "out: c",
    ]);
    expect(await ketik("apa; echo a")).toEqual([
      0,
      "err: apa: perintah tidak ditemukan. Ketik help.",
      "out: a",
    ]);
  });

  test("yang dihentikan tidak menjalankan perintah berikutnya", async () => {
    const henti = new AbortController();
    const shell = buatShell({ onCwd: () => henti.abort() });
    vfs.fs.mkdirSync(`${WORKSPACE_ROOT}/a`);
    expect(await shell.jalankan("cd a; pwd", { signal: henti.signal })).toBe(130);
    expect(layar).toEqual(["cmd: ~ $ cd a; pwd"]);
    expect(shell.prompt()).toBe("~/a");
  });

  test("riwayat: tanpa yang kosong, berulang, atau terlalu panjang; 200 terakhir", async () => {
    const onRiwayat = vi.fn();
    const lama = Array.from({ length: 250 }, (_, i) => `echo ${i}`);
    const shell = buatShell({
      riwayatAwal: [" ", ...lama, "x".repeat(1001), "pwd", "pwd"],
      onRiwayat,
    });
    expect([shell.riwayat.length, shell.riwayat[0], shell.riwayat.at(-1)]).toEqual([
      200,
      "echo 51",
      "pwd",
    ]);
    for (const baris of ["pwd", "", `echo ${"x".repeat(1000)}`]) await shell.jalankan(baris);
    expect(onRiwayat).not.toHaveBeenCalled();
    await shell.jalankan("ls");
    expect(onRiwayat.mock.calls).toEqual([[shell.riwayat]]);
    expect([shell.riwayat.length, shell.riwayat.at(-1)]).toEqual([200, "ls"]);
    expect(onRiwayat.mock.calls[0][0]).not.toBe(shell.riwayat);
  });

  test("pengalihan membuat, mengganti, dan menambah; tanpa perintah tidak menyentuh", async () => {
    const berkas = `${WORKSPACE_ROOT}/baru/a b.txt`;
    await ketik("echo satu > 'baru/a b.txt'");
    await ketik("echo dua >> 'baru/a b.txt'");
    expect(vfs.readText(berkas)).toBe("satu\ndua\n");
    expect(await ketik("> 'baru/a b.txt'")).toEqual([0]);
    expect(vfs.readText(berkas)).toBe("satu\ndua\n");
    expect(await ketik("cd hilang > 'baru/a b.txt'")).toEqual([
      1,
      "err: cd: hilang: tidak ada folder itu",
    ]);
    expect(vfs.readText(berkas)).toBe("");
    expect(await ketik("echo a > baru")).toEqual([
      1,
      expect.stringContaining("✖ tidak dapat menulis baru: "),
    ]);
  });

  test("folder kerja ikut pindah selagi perintah berjalan", async () => {
    vfs.writeText(`${WORKSPACE_ROOT}/lama/a`, "");
    const shell = buatShell({
      kwgDbRunner: async () => {
        vfs.rename(`${WORKSPACE_ROOT}/lama`, `${WORKSPACE_ROOT}/baru`);
        shell.ikuti((jalur) => jalur.replace("/lama", "/baru"));
        return 0;
      },
    });
    expect(await ketik("cd lama; kwg db; pwd", shell)).toEqual([0, "out: /workspace/baru"]);
  });

  test.each([
    ["kwg db >> log", "lain\nhasil\n"],
    ["kwg db > log", "hasil\n"],
  ])("%s, walau program lain menulis berkasnya selagi perintah berjalan", async (baris, isi) => {
    const { berkas } = pasangPerangkat(vfs);
    const shell = buatShell({
      kwgDbRunner: async (_argumen, _folder, out) => {
        berkas.set("log", "lain\n");
        out("hasil");
        return 0;
      },
    });
    expect((await ketik(baris, shell))[0]).toBe(0);
    expect(berkas.get("log")).toBe(isi);
  });
});
