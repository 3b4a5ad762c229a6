// How to install the app with Safari's Share menu.
import { Icon } from "../../kit/Icon.tsx";
import type { Marks } from "../../kit/marks.ts";
import { ppInset, ppType } from "../look/style-tokens.ts";

/**
 * The sentence comes in two parts because the share icon stands between them.
 */
const COPY = {
  en: { share: "Tap the Share button", choose: 'then choose "Add to Home Screen"' },
  ar: { share: "اضغط على زر المشاركة", choose: "ثم اختر «إضافة إلى الشاشة الرئيسية»" },
};

/**
 * All props but `isAr` go onto the paragraph as they are. The card marks its hint this way with
 * `data-portal-install-hint`; the invitation passes no marks.
 */
export function IosSteps({ isAr, ...marks }: { isAr: boolean } & Marks) {
  const { share, choose } = COPY[isAr ? "ar" : "en"];
  return (
    <p style={ppInset(ppType.small)} {...marks}>
      <b>{share}</b>{" "}
      <span style={{ display: "inline-block", verticalAlign: "text-bottom" }}>
        <Icon name="share" />
      </span>{" "}
      {choose}
    </p>
  );
}
