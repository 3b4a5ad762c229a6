/*
 * Looks up the name and the tag of a screen in the given texts, through the keys that `SCREENS`
 * holds.
 */
import type { StaffTexts } from "../dictionary/en.ts";
import { SCREENS, type ScreenKey } from "./screen-table.ts";

export const screenTitle = (screen: ScreenKey, t: StaffTexts): string => t[SCREENS[screen].title];

/** Empty for most screens. */
export function screenTag(screen: ScreenKey, t: StaffTexts): string {
  // The `in` check also narrows the type, since entries without a tag don't have the property at
  // all.
  const shown = SCREENS[screen];
  return "tag" in shown ? t[shown.tag] : "";
}
