import type { Plugin } from "vite";

export function letakEngine(): Plugin;
export function letakEngineApp(): Plugin;
