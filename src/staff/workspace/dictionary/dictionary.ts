// The texts of the staff screens.
import { lateTexts } from "../../../shell/boot/late-texts.ts";
import type { StaffTexts } from "./en.ts";

export const { STR, loadTexts } = lateTexts<StaffTexts>({
  ar: () => import("./ar.ts"),
  en: () => import("./en.ts"),
});
