/*
 * Renders one canceled or missed booking as a list item: who it was, what became of the visit, and
 * two ways to follow up. The call link is derived from the phone number. The button stores the
 * booking for the reservations screen and goes there, after noting which row was left so that the
 * list can return to it. Texts, language and the clinic's time zone come from hooks, so the list
 * passes in only the booking and whether this is a phone.
 */
import { memo } from "react";
import { writeRebookHandoff } from "../../../data/rebook-handoff.ts";
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { num } from "../../../data/tables/money.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { staffChipStyle } from "../../../kit/staff-row/staff-row.tsx";
import { telHref } from "../../../kit/tel-href.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { NO_SHOW_CHIP, ScamFlag } from "../../staff-kit/PatientFlags.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { noteLeftRow } from "../../workspace/use-as-left.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./MissedVisitRow.module.css";

const CANCELED = staffChipStyle("var(--ink-soft)", "transparent", "var(--ink-soft)");
const RESOLVED = staffChipStyle("var(--ok)", "transparent", "var(--ok)");

/** Whoever has missed more than this stands out. */
const MISSES_TO_EXPECT = 2;

type MissedVisitRowProps = { missed: AnalyticsReport["misses"][number]; isPhone: boolean };

/**
 * Memoised because the list can be long: a row renders again only if `missed` is another object,
 * `isPhone` changes, or a context it reads does. The tally stands out from 3 on, while 2 stays
 * plain. Its `|| undefined` drops the attribute, since React would write `data-many="false"`,
 * which a selector for the bare attribute also matches.
 */
export const MissedVisitRow = memo(function MissedVisitRow({ missed, isPhone }: MissedVisitRowProps) {
  const { lang, isAr, t: shared } = useStaff();
  const t = useAnalyticsTexts();
  // The day depends on the zone: 21:30 UTC on 8 March is 00:30 on 9 March in Baghdad, so the row
  // says 09/03/2025.
  const zone = useClinicZone();
  const router = useShellRouter();
  const { id, name, nameAr, mobilePhone, slotStart, status, missCount } = missed;
  // Empty for a number that can't be dialled, such as "12". The anchor then has no `href` and
  // thereby loses its link role, so the role is set by hand together with `aria-disabled`; screen
  // readers still find a link, though a disabled one.
  const call = telHref(mobilePhone);
  return (
    <li className={styles.row} data-anx-miss-row="">
      <div className={styles.who}>
        <p className={styles.first}>
          <strong {...AUTO_DIR}>{inLanguage(name, nameAr, isAr) || shared.rbUnnamed}</strong>
          {status === "no_show" ? (
            <span style={NO_SHOW_CHIP}>{t.anxStatusNoShow}</span>
          ) : (
            <span style={CANCELED}>{t.anxStatusCanceled}</span>
          )}
          {missed.resolved && (
            <span style={RESOLVED} data-anx-miss-resolved="">
              <Icon name="tick" /> {t.rbResolved}
            </span>
          )}
          {missed.scamRisk && <ScamFlag lang={lang} data-anx-scam="" />}
        </p>
        <p className={styles.second}>
          {joinParts([
            <span key="phone" dir="ltr">
              {formatPhoneDisplay(mobilePhone) || "—"}
            </span>,
            fmtDMY(slotStart, zone),
            isPhone ? null : (
              <span key="tally">
                {t.anxMissTally}:{" "}
                <b data-many={missCount > MISSES_TO_EXPECT || undefined}>{num(lang, missCount)}</b>
              </span>
            ),
          ])}
        </p>
      </div>
      <div className={styles.actions}>
        <a
          className={styles.action}
          href={call ?? undefined}
          role={call ? undefined : "link"}
          aria-disabled={call ? undefined : true}
          aria-label={t.anxCallBack}
          data-btn="back"
          data-anx-callback=""
        >
          <Icon name="call" />
          {!isPhone && t.anxCallBack}
        </a>
        <button
          type="button"
          onClick={(event) => {
            // Must come first: a second press that got through would note the row and push the
            // route again.
            if (isSecondPress(event)) return;
            // Noted before the route changes. The id is the same one the button carries in
            // `data-anx-miss-id`, the attribute by which `MissedVisits` looks for the row on the
            // way back.
            noteLeftRow(id);
            // Writes the booking to the session storage and returns the path to open. As an
            // argument it is evaluated before `push` runs, so the data is there when the
            // reservations screen starts.
            router.push(writeRebookHandoff(missed));
          }}
          className={styles.action}
          data-btn="back"
          data-anx-bookagain=""
          data-anx-miss-id={id}
        >
          {t.anxBookAgain}
        </button>
      </div>
    </li>
  );
});
