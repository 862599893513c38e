import type { Plugin } from "vite";
export function letakEngine(): Plugin;
