// What the page is about. It stands there before the figures are known.
import type { Marks } from "../../kit/marks.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

export function AnalyticsHead(marks: Marks) {
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  return (
    <div {...marks}>
      <ScreenHead lede={!isPhone && t.anLede} />
    </div>
  );
}
