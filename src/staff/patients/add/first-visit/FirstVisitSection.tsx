// The part of the add-patient screen that books a first visit.
import { useEffect, useId, useRef } from "react";
import { intoView } from "../../../../kit/into-view.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./FirstVisitSection.module.css";
import type { VisitForm } from "./use-first-visit.ts";
import { VisitPicker } from "./VisitPicker.tsx";

const COPY = {
  en: { offline: "Booking needs a connection — the patient alone will be saved." },
  ar: { offline: "لا يمكن الحجز دون اتصال — سيُحفظ المريض فقط." },
};

/**
 * Losing the connection doesn't untick the box. The picker makes way for a note with the role
 * "status" while `isWanted` stays as it was, so the picker is back as soon as `isOnline` is true
 * again. The hint that describes the checkbox changes with the connection too.
 */
export function FirstVisitSection({ visit: { form } }: { visit: { form: VisitForm } }) {
  const { lang, t } = useStaff();
  const hintId = useId();
  const { isWanted } = form.choice;
  const card = useRef<HTMLElement>(null);
  // Starts with the value of the first render, so a form that opens with the box already ticked
  // doesn't scroll by itself.
  const wasWanted = useRef(isWanted);

  // Its fields open below the window's edge.
  useEffect(() => {
    if (isWanted && !wasWanted.current) {
      intoView(card.current);
    }
    // Must come after the check above. Set before it, the two values would be equal and nothing
    // would ever scroll.
    wasWanted.current = isWanted;
  }, [isWanted]);

  return (
    <section ref={card} className={styles.card} aria-label={t.addVisitToggle}>
      <label className={styles.toggle} data-add-visit-toggle="">
        <input
          type="checkbox"
          checked={isWanted}
          aria-label={t.addVisitToggle}
          aria-describedby={hintId}
          onChange={(event) => form.change({ isWanted: event.target.checked })}
        />
        <span>
          <strong>{t.addVisitToggle}</strong>
          <span id={hintId}>{form.isOnline ? t.addVisitHint : t.addVisitOffline}</span>
        </span>
      </label>
      {!form.isOnline && (
        <p role="status" className={styles.offline} data-testid="ap-visit-offline-note">
          {COPY[lang].offline}
        </p>
      )}
      {isWanted && form.isOnline && <VisitPicker form={form} />}
    </section>
  );
}
