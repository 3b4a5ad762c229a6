// The medicines that the patient takes now, those whose time is over, and the dentist's advice. Warnings stand out from the
// rest.

import { use } from "react";
import type { SharedAdvice, SharedRegimen } from "../../data/records/portal.ts";
import { Icon } from "../../kit/Icon.tsx";
import { joinParts } from "../../kit/join-parts.tsx";
import { asWritten } from "../../kit/text-language.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppCard, ppChip, ppEmpty, ppInset, ppType } from "../look/style-tokens.ts";
import { PortalContext } from "../portal-context.ts";
import { clinicZone } from "../portal-dates.ts";
import styles from "./Guidance.module.css";
import { type AdviceGroup, adviceGroups, type MedicationRow, medicationRow } from "./plan-rows.ts";

/**
 * The other headings of this section come from t; this one is kept here in both languages and
 * picked by isAr.
 */
const EARLIER = { en: "Earlier medications", ar: "أدوية سابقة" };

/**
 * The regimens come unsorted by time: medicines in use and those that are over share one list, and
 * it is split only when drawn.
 */
type GuidanceProps = { isAr: boolean; t: PortalTexts; regimens: SharedRegimen[]; advice: SharedAdvice[] };

export function Guidance({ isAr, t, regimens, advice }: GuidanceProps) {
  // The empty message below asks these groups and not the advice itself. Advice of a kind that
  // adviceGroups leaves out therefore counts as none: with one such card and no medicine, the
  // patient reads that there is no guidance.
  const groups = adviceGroups(advice, isAr, t);
  // The days of a medicine follow the clinic's calendar, not that of the device. Without a context
  // the brand is undefined, and clinicZone has to settle for a zone by itself.
  const zone = clinicZone(use(PortalContext)?.brand);
  return (
    <section className={styles.guidance} aria-label={t.guidanceTitle} data-screen-label="Patient guidance">
      <header>
        <h2 className={styles.heading} style={ppType.h2}>
          <Icon name="shield" />
          {t.guidanceTitle}
        </h2>
        <p className={styles.soft} style={ppType.small} data-r9-copy="guidanceLede">
          {t.guidanceLede}
        </p>
      </header>
      {regimens.length > 0 && (
        <Medications isAr={isAr} t={t} rows={regimens.map((regimen) => medicationRow(regimen, isAr, zone))} />
      )}
      {groups.map((group) => (
        <Advice key={group.kind} isAr={isAr} group={group} />
      ))}
      {regimens.length === 0 && groups.length === 0 && (
        <div style={ppEmpty()}>
          <p style={{ ...ppType.body, fontWeight: 700 }}>{t.guidanceEmpty}</p>
          <p className={styles.soft} style={ppType.small}>
            {t.guidanceEmptyBody}
          </p>
        </div>
      )}
    </section>
  );
}

/**
 * Rows of both sorts, still mixed; isOver tells them apart.
 */
type MedicationsProps = { isAr: boolean; t: PortalTexts; rows: MedicationRow[] };

/**
 * Filters the same rows twice by isOver, so a row lands in exactly one of the two lists and keeps
 * its place among its like. The safety note stands below both lists, so it is also there when
 * every medicine is over.
 */
function Medications({ isAr, t, rows }: MedicationsProps) {
  return (
    <div className={styles.card} style={ppCard()} data-clay="">
      <MedicationList title={t.medsTitle} rows={rows.filter(({ isOver }) => !isOver)} />
      <MedicationList title={EARLIER[isAr ? "ar" : "en"]} rows={rows.filter(({ isOver }) => isOver)} />
      <p className={styles.soft} style={ppType.micro}>
        {t.medsSafety}
      </p>
    </div>
  );
}

function MedicationList({ title, rows }: { title: string; rows: MedicationRow[] }) {
  // Without rows the heading must go too. If all medicines are over, the patient sees only the
  // earlier ones, with no bare title for current ones above them.
  if (rows.length === 0) return null;
  return (
    <>
      <h3 className={styles.heading} style={{ ...ppType.lead, fontWeight: 700 }}>
        <Icon name="capsule" />
        {title}
      </h3>
      <ul className={styles.list}>
        {rows.map(({ id, drug, strength, how, instructions }) => (
          <li key={id} style={ppInset()}>
            <p className={styles.drug}>
              <bdi {...asWritten(drug)} dir="ltr" style={{ ...ppType.body, fontWeight: 800 }}>
                {drug}
              </bdi>
              {strength && (
                <span dir="ltr" style={ppChip({ whiteSpace: "normal" })}>
                  {strength}
                </span>
              )}
            </p>
            {how.length > 0 && <p style={ppType.small}>{joinParts(how)}</p>}
            {instructions && (
              <p className={styles.instructions} style={ppType.micro} {...asWritten(instructions)}>
                {instructions}
              </p>
            )}
          </li>
        ))}
      </ul>
    </>
  );
}

/**
 * Draws one kind of advice under its label. An item may have only a title or only a body, and the
 * part that is missing leaves no empty element behind.
 */
function Advice({ isAr, group }: { isAr: boolean; group: AdviceGroup }) {
  // Sets three things apart: the color of the group's label, the class of its items, and the icon.
  // The icon sits inside the title, so a warning that has only a body shows by label and class
  // alone. For other kinds, spreading false into the style adds nothing.
  const isWarning = group.kind === "warning";
  return (
    <div className={styles.group}>
      <h3 style={{ ...ppType.eyebrow(isAr), ...(isWarning && { color: "var(--danger)" }) }}>{group.label}</h3>
      <ul className={styles.list}>
        {group.items.map(({ id, title, body }) => (
          <li key={id} className={isWarning ? styles.warning : styles.advice}>
            {title && (
              <h4
                className={styles.heading}
                style={{ ...ppType.body, fontWeight: 700 }}
                {...asWritten(title)}
              >
                {isWarning && <Icon name="warning" />}
                <span className={styles.typed}>{title}</span>
              </h4>
            )}
            {body && (
              <p className={styles.typed} style={ppType.body} {...asWritten(body)}>
                {body}
              </p>
            )}
          </li>
        ))}
      </ul>
    </div>
  );
}
