/** The engine's name and version. The build writes the same version into the engine's manifest. */
export const NAMA = "Kawung";
export const VERSI = "0.1.0";
