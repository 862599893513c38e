/** The engine's name and version. The build writes the same version into the engine's manifest. */
export const NAMA = "Kawung";
export const VERSI = "0.1.0";

/** The oldest versions of Node.js that run a site, and a site with databases. */
export const NODE_TERENDAH = "20.19";
export const NODE_DENGAN_SQLITE = "22.16";
