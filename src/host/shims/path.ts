/**
 * POSIX paths over a current folder that the shell and the in-app `kwg` set. It answers for
 * `node:path` inside the app, so it offers the names that the engine imports from there.
 */

export const sep = "/";
export const delimiter = ":";

let folderSaatIni = "/";

/** Sets the folder against which `resolve` reads relative paths; it must be absolute. */
export function setCwd(folder: string): void {
  folderSaatIni = normalize(folder);
}

export function cwd(): string {
  return folderSaatIni;
}

export function isAbsolute(jalur: string): boolean {
  return jalur.startsWith("/");
}

export function normalize(jalur: string): string {
  if (jalur === "") return ".";
  const mutlak = isAbsolute(jalur);
  const hasil: string[] = [];
  for (const bagian of jalur.split("/")) {
    if (bagian === "" || bagian === ".") continue;
    if (bagian !== "..") hasil.push(bagian);
    else if (hasil.length > 0 && hasil[hasil.length - 1] !== "..") hasil.pop();
    else if (!mutlak) hasil.push("..");
  }
  const isi = hasil.join("/");
  if (isi === "") return mutlak ? "/" : jalur.endsWith("/") ? "./" : ".";
  return (mutlak ? "/" : "") + isi + (jalur.endsWith("/") ? "/" : "");
}

export function join(...bagian: string[]): string {
  return normalize(bagian.filter((b) => b !== "").join("/"));
}

export function resolve(...bagian: string[]): string {
  let jalur = "";
  for (let i = bagian.length - 1; i >= 0 && !isAbsolute(jalur); i--) {
    if (bagian[i] !== "") jalur = jalur === "" ? bagian[i] : `${bagian[i]}/${jalur}`;
  }
  if (!isAbsolute(jalur)) jalur = `${folderSaatIni}/${jalur}`;
  return tanpaGarisAkhir(normalize(jalur));
}

export function relative(dari: string, ke: string): string {
  const asal = resolve(dari).split("/").filter(Boolean);
  const tujuan = resolve(ke).split("/").filter(Boolean);
  let sama = 0;
  while (sama < asal.length && sama < tujuan.length && asal[sama] === tujuan[sama]) sama++;
  return [...asal.slice(sama).map(() => ".."), ...tujuan.slice(sama)].join("/");
}

export function dirname(jalur: string): string {
  const bersih = tanpaGarisAkhir(jalur);
  const batas = bersih.lastIndexOf("/");
  if (batas < 0) return ".";
  return tanpaGarisAkhir(bersih.slice(0, batas)) || "/";
}

export function basename(jalur: string, akhiran = ""): string {
  const bersih = tanpaGarisAkhir(jalur);
  const nama = bersih.slice(bersih.lastIndexOf("/") + 1);
  return akhiran !== "" && nama !== akhiran && nama.endsWith(akhiran)
    ? nama.slice(0, -akhiran.length)
    : nama;
}

export function extname(jalur: string): string {
  const nama = basename(jalur);
  const titik = nama.lastIndexOf(".");
  return titik <= 0 || nama === ".." ? "" : nama.slice(titik);
}

function tanpaGarisAkhir(jalur: string): string {
  let akhir = jalur.length;
  while (akhir > 1 && jalur[akhir - 1] === "/") akhir--;
  return jalur.slice(0, akhir);
}

export const posix = {
  sep,
  delimiter,
  isAbsolute,
  normalize,
  join,
  resolve,
  relative,
  dirname,
  basename,
  extname,
};

export default { ...posix, posix };
