export function programNpm(): string[];
/** Rejects with the reason when the program fails. */
export function jalankanDiam(
  perintah: string[],
  opsi?: { env?: Record<string, string> },
): Promise<void>;
