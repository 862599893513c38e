import type { Server } from "node:net";

/** What a holder says of itself. Of one that is stopped, or of another version, most is missing. */
export interface Holder {
  name?: string;
  /** Of a host: null until it can be opened. */
  address?: string | null;
  /** Of a host: the folder of its programs. */
  programs?: string;
  /** It holds the folder and does not answer. */
  isSilent?: boolean;
}

export const HOST_SIGN: string;
export function dataFolder(environment: NodeJS.ProcessEnv): string;
export function hold(
  folder: string,
  sign: string,
  introduce: () => Holder,
  ifHeld: (holder: Holder) => void | Promise<void>,
): Promise<Server>;
export function findHolder(folder: string, sign: string): Promise<Holder | null>;
export function isHeld(folder: string, sign: string): Promise<boolean>;
export function listen(
  folder: string,
  sign: string,
  introduce: () => string,
): Promise<Server | null>;
