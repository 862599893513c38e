export const APP_NAME = "Kawung IDE";
export const APP_VERSION = "0.1.0";

/** Version of the engine that comes with the app; an installed engine package has its own. */
export const BUILTIN_ENGINE_VERSION = "0.1.0";

export const RUNTIME_PROFILE = "WebView Client";

/** The workspace that a fresh or reset IDE starts from. It is the app's own code, so always trusted. */
export const SAMPLE_WORKSPACE_NAME = "contoh-proyek";

/** Of a workspace whose own name is not known, or lost with the file that keeps it. */
export const UNNAMED_WORKSPACE = "Workspace";
