export interface Fault {
  kill?: number;
  call?: string | null;
  code?: string;
  path?: string;
  append?: string;
}
export function injectFaults(planOf: () => Fault | null, end: () => never): void;
