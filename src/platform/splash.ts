/**
 * The splash screen is the first thing in the page's HTML and stays up by itself, from the first
 * paint until `hideSplash`.
 */
const FADE_MS = 160;

export function hideSplash(): void {
  const splash = document.getElementById("splash");
  if (!splash || splash.getAnimations().length > 0) return;
  splash.style.pointerEvents = "none";
  const fade = splash.animate({ opacity: [1, 0] }, { duration: FADE_MS, fill: "forwards" });
  fade.onfinish = () => splash.remove();
}
