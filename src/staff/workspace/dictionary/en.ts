// The texts of the frame around the screens, and of the home. They load first.
import { home } from "./en/home.ts";
import { workspace } from "./en/workspace.ts";
import type { ScreenTexts } from "./en-screens.ts";

export const texts = { ...home, ...workspace };

/** Every other language has exactly these keys. */
export type FrameTexts = typeof texts;

export type StaffTexts = FrameTexts & ScreenTexts;
