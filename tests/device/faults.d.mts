export interface Fault {
  kill?: number;
  call?: string;
  code?: string;
  path?: string;
  append?: string;
  while?: string;
}
export function injectFaults(planOf: () => Fault | null, end: () => never): void;
