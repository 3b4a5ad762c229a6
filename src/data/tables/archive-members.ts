// What there is in an archive of the clinic's data.
import { MEBIBYTE } from "./upload-limits.ts";

/** No other name is ever followed: anybody may have written an archive, and its names become paths and requests. */
export const ARCHIVE_MEMBER_PATTERN = /^(?:manifest\.json|data\.ndjson|objects\/[0-9a-f]{64})$/;

/** The manifest is held in memory as a whole. */
export const MAX_MANIFEST_BYTES = 64 * MEBIBYTE;
