// The clinic's brand: its editors read and change it, and stage changes that visitors don't see yet.
import type { Area, Platform } from "../../core/platform.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { Standing } from "./revisions.ts";

export const siteBrand: Area = { name: "site-brand" };

/** Puts the brand back as it stood after a revision. */
export function bringBackBrand(_platform: Platform, _who: Staff, _standing: Standing): void {}
