/** What the terminal remembers over a reload of the page. The sessions themselves go on in the device. */

export interface KeptTab {
  title: string;
  /** The tab's last session, running or ended; null when there was none or its text was cleared. */
  session: string | null;
  /** How it ended, as the user was told; null while it runs. */
  end: string | null;
}

export interface KeptTabs {
  tabs: readonly KeptTab[];
  /** Place of the tab that was shown. */
  active: number;
}

/** Null when there is nothing, or nothing of this kind. */
export function parseKeptTabs(value: unknown): KeptTabs | null {
  if (typeof value !== "object" || value === null) return null;
  const { tabs, active }: { tabs?: unknown; active?: unknown } = value;
  if (!Array.isArray(tabs) || tabs.length === 0 || !tabs.every(isKeptTab)) return null;
  return { tabs, active: typeof active === "number" ? active : 0 };
}

function isKeptTab(value: unknown): value is KeptTab {
  if (typeof value !== "object" || value === null) return false;
  const { title, session, end }: { title?: unknown; session?: unknown; end?: unknown } = value;
  return typeof title === "string" && isTextOrNull(session) && isTextOrNull(end);
}

function isTextOrNull(value: unknown): value is string | null {
  return value === null || typeof value === "string";
}
