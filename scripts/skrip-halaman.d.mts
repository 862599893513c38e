/*
 * Types the Vite plugin that bundles a suffixed import into one string.
 */
import type { Plugin } from "vite";

export function skripHalaman(): Plugin;
