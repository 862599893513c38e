export function cariPeramban(): string | null;
