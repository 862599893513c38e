/**
 * Pairs each Node.js module name with the file path that replaces it.
 */
export const penggantiNode: { find: string; replacement: string }[];
