/*
 * Merges the Arabic texts that load first, checked against the English keys.
 */
import { home } from "./ar/home.ts";
import { workspace } from "./ar/workspace.ts";
import type { FrameTexts } from "./en.ts";

export const texts: FrameTexts = { ...home, ...workspace };
