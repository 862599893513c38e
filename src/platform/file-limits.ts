/** What a project's files may be, wherever they come from and whoever writes them. */

/** Of one name in UTF-8. No file system of a phone takes a longer one. */
export const MAX_NAME_BYTES = 255;
/** Segments of a path. */
export const MAX_WORKSPACE_DEPTH = 128;
/** Of a whole path in an archive. */
export const MAX_ARCHIVED_PATH_BYTES = 2048;
/** Of one text file. */
export const MAX_WORKSPACE_FILE_BYTES = 2 * 1024 * 1024;
