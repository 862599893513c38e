/**
 * One transfer of a whole project at a time: whoever backs up the old one while an import still copies
 * would else end up with neither.
 */

let current: { readonly label: string } | null = null;

/**
 * For import, clone and export; a reset takes it by itself. Gives the way to end it, or why it must
 * wait. `label` names the work in that reason ("Impor folder").
 */
export function beginTransfer(
  label: string,
): { ok: true; end: () => void } | { ok: false; message: string } {
  if (current !== null) {
    return {
      ok: false,
      message: `${current.label} masih berjalan. Tunggu sampai selesai, lalu coba lagi.`,
    };
  }
  const own = { label };
  current = own;
  const end = () => {
    if (current === own) current = null;
  };
  return { ok: true, end };
}
