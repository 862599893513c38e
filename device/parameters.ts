/** Reads the parameters of a request, which came from outside: each has its type or is refused. */
import { RequestError } from "./request-error.ts";

export type Received = Record<string, unknown>;
/** Only these names are known to pages; their values may be anything. */
export type Unchecked<Request> = { readonly [Name in keyof Request]?: unknown };

type Function = (...request: never[]) => unknown;
type RequestOf<Own extends Function> = Parameters<Own> extends [infer Request] ? Request : object;
/** One function for each request that pages can make, with the result that they expect. */
export type Methods<Protocol extends Record<keyof Protocol, Function>> = {
  [Name in keyof Protocol]: (
    parameters: Unchecked<RequestOf<Protocol[Name]>>,
  ) => ReturnType<Protocol[Name]>;
};

export type Method = (parameters: Received) => unknown;

export function findMethod(methods: Record<string, Method>, name: string): Method {
  const found = Object.entries(methods).find(([known]) => known === name)?.[1];
  if (found) return found;
  throw new RequestError("BAD_REQUEST", `Permintaan tidak dikenal: ${name}`);
}

function refuse(name: string, expected: string): never {
  throw new RequestError("BAD_REQUEST", `Permintaan tidak sah: ${name} harus ${expected}.`);
}

export function toParameters(value: unknown): Received {
  if (typeof value !== "object" || value === null || Array.isArray(value)) {
    refuse("isinya", "berupa objek");
  }
  return Object.fromEntries(Object.entries(value));
}

export function textOf<Name extends string>(
  parameters: Unchecked<Record<Name, string>>,
  name: Name,
): string {
  const value = parameters[name];
  return typeof value === "string" ? value : refuse(name, "berupa teks");
}

export function numberOf<Name extends string>(
  parameters: Unchecked<Record<Name, number>>,
  name: Name,
): number {
  const value = parameters[name];
  return typeof value === "number" && Number.isFinite(value) ? value : refuse(name, "bilangan");
}

export function textsOf<Name extends string>(
  parameters: Unchecked<Record<Name, string[]>>,
  name: Name,
): string[] {
  const value = parameters[name];
  if (!Array.isArray(value)) refuse(name, "daftar teks");
  return value.map((item) => (typeof item === "string" ? item : refuse(name, "daftar teks")));
}
