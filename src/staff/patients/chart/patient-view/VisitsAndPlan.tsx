// The patient's coming visits and plan. They are changed elsewhere in the app.
import { useMemo } from "react";
import type { PatientView } from "../../../../data/records/portal.ts";
import { clinicNow } from "../../../../data/requests/clinic-clock.ts";
import { CALLED_OFF, UNANSWERED, visitStart } from "../../../../data/tables/coming-visits.ts";
import { fmtClock, fmtDMY } from "../../../../data/tables/dates.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { joinParts } from "../../../../kit/join-parts.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useViewCopy } from "./copy.ts";
import { ItemList, Pointer, type ViewPart, ViewSection } from "./ViewSection.tsx";
import styles from "./VisitsAndPlan.module.css";

/**
 * While editing, a pointer takes the place of the buttons, as visits can't be changed here.
 */
export function VisitsPart(part: ViewPart) {
  const copy = useViewCopy();
  const { upcoming } = part.view.sections;
  return (
    <ViewSection
      {...part}
      name="upcoming"
      count={upcoming.length}
      isEmpty={upcoming.length === 0}
      list={
        <ItemList>
          {upcoming.map((visit) => (
            <Visit key={visit.id} visit={visit} />
          ))}
        </ItemList>
      }
    >
      {part.isEditing && <Pointer>{copy.doorRes}</Pointer>}
    </ViewSection>
  );
}

/**
 * A row shows words about its status only for "requested" and "canceled"; with another status, the
 * day, time and title stand alone.
 */
function Visit({ visit }: { visit: PatientView["sections"]["upcoming"][number] }) {
  const { lang, isAr } = useStaff();
  const { statuses } = useViewCopy();
  // Needed only to compare the start with the present moment. The clock text is formatted as UTC
  // from a string marked as UTC, so the hour isn't shifted; "9:05" is padded to "09:05" first,
  // because the ISO form needs two digits.
  const zone = useClinicZone();
  const { dateKey, time, status, kind, title, titleAr } = visit;
  // As in the portal, only a new answer of the clinic changes it: somebody may have accepted the request in time.
  const hasBegun = useMemo(() => visitStart(visit, zone) <= clinicNow(), [visit, zone]);
  // Day and time are the clinic's already.
  const clock = fmtClock(lang, `${dateKey}T${time.padStart(5, "0")}Z`, "UTC");
  // A request for 10:00 that is still "requested" when this is worked out at 10:05 counts as
  // unanswered. A confirmed visit doesn't, however late it is.
  const isUnanswered = status === "requested" && hasBegun;
  // The order matters: an unanswered request keeps its words even if its kind is "called_off".
  // Null means that the status has no special words, and the usual ones from `statuses` are used.
  const portalWords = isUnanswered ? UNANSWERED : kind === "called_off" ? CALLED_OFF : null;
  return (
    <li className={styles.visit}>
      <strong>{joinParts([fmtDMY(dateKey, "UTC"), clock])}</strong>
      {(status === "requested" || status === "canceled") && (
        <span className={styles.status} data-status={status}>
          {portalWords?.[lang] ?? statuses[status]}
        </span>
      )}
      <bdi>{inLanguage(title, titleAr, isAr)}</bdi>
    </li>
  );
}

/**
 * No `count` is passed, because the plan is text and not a list.
 */
export function PlanPart(part: ViewPart) {
  const { isAr } = useStaff();
  const copy = useViewCopy();
  // Without a plan the empty object makes all four texts undefined, and the section shows as empty
  // instead of failing.
  const { planAr, planEn, nextAr, nextEn } = part.view.sections.plan ?? {};
  // Both texts come from the language of the staff member who is looking. One of them is enough
  // for the section to count as filled.
  const [plan, next] = isAr ? [planAr, nextAr] : [planEn, nextEn];
  return (
    <ViewSection
      {...part}
      name="plan"
      isEmpty={!plan && !next}
      list={
        <div className={styles.plan}>
          {plan && (
            <p>
              <bdi>{plan}</bdi>
            </p>
          )}
          {next && (
            <p className={styles.next}>
              {copy.next}: <bdi>{next}</bdi>
            </p>
          )}
        </div>
      }
    >
      {part.isEditing && <Pointer>{copy.doorPlan}</Pointer>}
    </ViewSection>
  );
}
