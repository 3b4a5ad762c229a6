import type { OpenProfile } from "../open-profile.ts";

/** The shared and pinned notes of the clinic, those of the last week apart. */
export const HomeHighlights = (_: { onOpenProfile: OpenProfile }) => null;
