// All texts for patients and for visitors of a clinic’s web site. The patients’ screens don’t import this: they would
// download hundreds of texts that they never show.
import type { Lang } from "../../shell/boot/language.ts";
import { texts as ar } from "./ar.ts";
import { texts as arElsewhere } from "./elsewhere/ar.ts";
import { texts as enElsewhere } from "./elsewhere/en.ts";
import { texts as en, type PortalTexts } from "./en.ts";

export const PORTAL_STR: Record<Lang, PortalTexts & Record<keyof typeof enElsewhere, string>> = {
  en: { ...en, ...enElsewhere },
  ar: { ...ar, ...arElsewhere },
};
