/** Checks the address of a repository before git sees it: only over HTTPS, and without a password. */

export type CloneUrlCheck =
  | {
      ok: true;
      url: string;
      /** The repository's name. */
      name: string;
    }
  | { ok: false; message: string };

export const EXAMPLE_CLONE_URL = "https://github.com/pemilik/repo.git";

export function checkCloneUrl(input: string): CloneUrlCheck {
  const url = input.trim();
  if (url === "") return refuse("Isi URL repositori HTTPS.");
  if (/^(?:git@|ssh:\/\/|git:\/\/|[^/\s@]+@[^/\s:]+:)/i.test(url)) {
    return refuse("SSH tidak didukung git terbundel. Pakai URL HTTPS repositori.");
  }
  if (/[\s\x00-\x1f\x7f]/.test(url)) return refuse("URL mengandung spasi atau karakter kontrol.");
  const invalid = `URL tidak valid. Contoh: ${EXAMPLE_CLONE_URL}`;
  const parsed = parseUrl(url);
  if (!parsed) return refuse(invalid);
  if (parsed.protocol !== "https:") {
    return refuse("Hanya clone HTTPS yang didukung panel ini. SSH tidak didukung git terbundel.");
  }
  // URLs forgive "https:host/x" and backslashes. Git takes the first for an SSH address and reads
  // another host than the one checked here from the second.
  if (!url.startsWith("https://") || url.includes("\\")) return refuse(invalid);
  if (parsed.hostname === "") return refuse("URL tidak memuat nama host.");
  if (parsed.username !== "" || parsed.password !== "") {
    return refuse(
      "URL berisikan kredensial tidak diterima. Clone publik HTTPS, atau pakai Terminal sistem untuk repo privat.",
    );
  }
  const name = repositoryName(parsed.pathname);
  if (name === null) return refuse("Nama repositori tidak terbaca dari URL itu.");
  return { ok: true, url, name };
}

function refuse(message: string): CloneUrlCheck {
  return { ok: false, message };
}

function parseUrl(url: string): URL | null {
  try {
    return new URL(url);
  } catch {
    return null;
  }
}

function repositoryName(path: string): string | null {
  const last = path.split("/").findLast((segment) => segment !== "") ?? "";
  try {
    const name = decodeURIComponent(last)
      .replace(/\.git$/i, "")
      .trim();
    return name === "" || name === "." || name === ".." || /[/\\]/.test(name) ? null : name;
  } catch {
    return null;
  }
}
