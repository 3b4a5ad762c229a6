// Whom to call back: the bookings that were canceled or missed, the latest first. A clinic may have thousands, so only
// the first rows are rendered, and more as the person scrolls.
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { ListEnd } from "../../../kit/list-window/ListEnd.tsx";
import { useListWindow } from "../../../kit/list-window/use-list-window.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { emptyLine } from "../../staff-kit/board/board-styles.ts";
import { useSameRows } from "../../workspace/reads/use-same.ts";
import { useLeftRow } from "../../workspace/use-as-left.ts";
import { AnalyticsCard } from "../AnalyticsCard.tsx";
import { ShortList } from "../ShortList.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import { MissedVisitRow } from "./MissedVisitRow.tsx";

/**
 * Counted from the row that was left, if there is one, and otherwise from the top.
 */
const ROWS_AT_FIRST = 48;

export function MissedVisits({ misses }: Pick<AnalyticsReport, "misses">) {
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  // `findIndex` gives -1 for a booking that has since gone from the list, which is why the next
  // line uses `Math.max`. With index 59 the window starts at 59 + 48 = 107 rows, with -1 at 48.
  const left = useLeftRow((left) => misses.findIndex(({ id }) => id === left), "data-anx-miss-id");
  const { size, grow } = useListWindow("misses", Math.max(left, 0) + ROWS_AT_FIRST);
  // `MissedVisitRow` compares its booking by identity, so an equal but new object would render the
  // row again.
  const rendered = useSameRows(misses.slice(0, size));
  return (
    <AnalyticsCard
      title={t.anxMissesTitle}
      sub={t.anxMissesSub}
      data-screen-section="misses"
      data-anx-misses=""
    >
      {misses.length === 0 ? (
        <p style={emptyLine}>{t.anxNoMisses}</p>
      ) : (
        <ShortList name="misses" rows={misses} moreRole="an-misses-more" seen={left}>
          {(_, place) => {
            // Undefined from `size` on. Of 60 bookings with a window of 48, places 0 to 47 are
            // rows, 48 is the marker, and the rest render nothing.
            const missed = rendered[place];
            if (missed) return <MissedVisitRow key={missed.id} missed={missed} isPhone={isPhone} />;
            // The marker asks for more rows when it comes near. Its key is the size, so after
            // growing it mounts afresh at the new end. Once the window covers the whole list, no
            // place equals `size` and the marker is gone.
            return (
              place === size && (
                <li key={size} aria-hidden="true">
                  <ListEnd onNear={grow} />
                </li>
              )
            );
          }}
        </ShortList>
      )}
    </AnalyticsCard>
  );
}
