/** How much larger than asked for the device draws text; 1 where the browser hides it. */
const PROBE_SIZE = 100;

/** Found once: a page that is loaded keeps its scale, and measuring makes the browser lay out. */
let scale: number | null = null;

export function fontScale(): number {
  scale ??= measure();
  return scale;
}

function measure(): number {
  const probe = document.createElement("span");
  probe.textContent = "x";
  probe.ariaHidden = "true";
  probe.style.cssText = `position:fixed;visibility:hidden;display:block;font:${PROBE_SIZE}px/1 monospace`;
  document.body.append(probe);
  const height = probe.getBoundingClientRect().height;
  probe.remove();
  return height > 0 ? height / PROBE_SIZE : 1;
}
