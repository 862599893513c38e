/**
 * A file that is dropped on a page opens in its place, and whatever was there is gone. Parts that take
 * files have said so before.
 */
export function refuseDroppedFiles(): void {
  for (const type of ["dragover", "drop"] as const) {
    window.addEventListener(type, (event) => {
      const { dataTransfer, defaultPrevented } = event;
      if (defaultPrevented || !dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      dataTransfer.dropEffect = "none";
    });
  }
}
