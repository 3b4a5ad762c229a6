// The texts of the staff screens, as `useStaff().t` has them. Those of the frame and the home are there first. The others
// come with the code of the first screen that needs them: `src/pages/page-modules.ts` shows none without them.
import { type Lang, resolveShellLang } from "../../../shell/boot/language.ts";
import { lateTexts } from "../../../shell/boot/late-texts.ts";
import type { FrameTexts, StaffTexts } from "./en.ts";
import type { ScreenTexts } from "./en-screens.ts";

const frame = lateTexts<FrameTexts>({
  ar: () => import("./ar.ts"),
  en: () => import("./en.ts"),
});
const screens = lateTexts<ScreenTexts>({
  ar: () => import("./ar-screens.ts"),
  en: () => import("./en-screens.ts"),
});

/** A language is missing until one of the functions below has loaded it. */
export const STR: Partial<Record<Lang, StaffTexts>> = {};

/** Answers whether all texts of the language are there now. */
export async function loadTexts(lang: Lang): Promise<boolean> {
  const [hasFrame, hasScreens] = await Promise.all([frame.loadTexts(lang), screens.loadTexts(lang)]);
  if (hasFrame && hasScreens) put(lang);
  return hasFrame && hasScreens;
}

/** For the frame and the home: the other texts are not waited for, unless some screen has needed them already. */
export async function loadFrameTexts(lang: Lang): Promise<boolean> {
  if (Object.keys(screens.STR).length > 0) return loadTexts(lang);
  const hasFrame = await frame.loadTexts(lang);
  if (hasFrame) put(lang);
  return hasFrame;
}

/** The object of a language stays the same, because what is on the screen holds it. */
function put(lang: Lang): void {
  STR[lang] = Object.assign(STR[lang] ?? {}, frame.STR[lang], screens.STR[lang]) as StaffTexts;
}

/** To be called before any screen but the home shows. Fails when the texts can't be loaded. */
export async function loadScreenTexts(): Promise<void> {
  // Another window may have chosen another language meanwhile, so what this one shows counts too.
  const inUse = new Set([resolveShellLang("staff"), ...(Object.keys(STR) as Lang[])]);
  const loaded = await Promise.all([...inUse].map(loadTexts));
  if (loaded.includes(false)) throw new Error("The texts of the screens could not be loaded");
}
