// The texts of the patients’ screens.
import { lateTexts } from "../../shell/boot/late-texts.ts";
import type { PortalTexts } from "./en.ts";

export const { STR, loadTexts } = lateTexts<PortalTexts>({
  ar: () => import("./ar.ts"),
  en: () => import("./en.ts"),
});
