/** Reads the parameters of a request, which came from outside: each has its type or is refused. */
import { RequestError } from "./request-error.ts";

export type Parameters = Record<string, unknown>;

export type Method = (parameters: Parameters) => unknown;
/** One function for each request, with the result that pages expect. */
export type Methods<Results> = {
  [Name in keyof Results]: (parameters: Parameters) => Results[Name];
};

export function findMethod<Results>(methods: Methods<Results>, name: string): Method {
  const found = Object.entries(methods).find(([known]) => known === name)?.[1];
  if (typeof found === "function") return (parameters) => found(parameters);
  throw new RequestError("BAD_REQUEST", `Permintaan tidak dikenal: ${name}`);
}

function refuse(name: string, expected: string): never {
  throw new RequestError("BAD_REQUEST", `Permintaan tidak sah: ${name} harus ${expected}.`);
}

export function toParameters(value: unknown): Parameters {
  if (typeof value !== "object" || value === null || Array.isArray(value)) {
    refuse("isinya", "berupa objek");
  }
  return Object.fromEntries(Object.entries(value));
}

export function textOf(parameters: Parameters, name: string): string {
  const value = parameters[name];
  return typeof value === "string" ? value : refuse(name, "berupa teks");
}

export function numberOf(parameters: Parameters, name: string): number {
  const value = parameters[name];
  return typeof value === "number" && Number.isFinite(value) ? value : refuse(name, "bilangan");
}

export function textsOf(parameters: Parameters, name: string): string[] {
  const value = parameters[name];
  if (!Array.isArray(value)) refuse(name, "daftar teks");
  return value.map((item) => (typeof item === "string" ? item : refuse(name, "daftar teks")));
}
