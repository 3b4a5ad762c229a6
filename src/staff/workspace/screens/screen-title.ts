import type { StaffTexts } from "../dictionary/en.ts";
import { SCREENS, type ScreenKey } from "./screen-table.ts";

export const screenTitle = (screen: ScreenKey, t: StaffTexts): string => t[SCREENS[screen].title];
