// What the operator did last, newest first.
import type { ClinicSummary, OperatorAuditEntry } from "../../../data/records/operator.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ConsoleRead } from "../ConsoleRead.tsx";
import { useConsoleTexts } from "../use-console-texts.ts";
import styles from "./TrailCard.module.css";
import { relativeAuditTime, summaryOf, tagOf } from "./trail-texts.ts";

const COPY = {
  en: { failed: "Your recent activity could not be loaded." },
  ar: { failed: "تعذّر تحميل نشاطك الأخير." },
};

/**
 * Ages are counted up to `readAt`, not to the present: an entry made 5 minutes before the read
 * stays 5 minutes old until the trail is read again.
 */
type Trail = { rows: OperatorAuditEntry[]; readAt: number };

/** Without `clinics`, their names aren't known yet. */
export function TrailCard({ read, clinics = [] }: { read: Read<Trail>; clinics?: ClinicSummary[] }) {
  const { lang } = useStaff();
  const t = useConsoleTexts();
  // Rows appear in the order in which they were read; nothing here sorts them. Time, action and
  // clinic together form the key, so they have to tell two rows apart.
  return (
    <section className={form.card} data-sa-audit="">
      <h2>{t.saAuditTitle}</h2>
      <ConsoleRead read={read} failed={COPY[lang].failed} mark="data-sa-audit">
        {({ rows, readAt }) =>
          rows.length === 0 ? (
            <p className={form.hint}>{t.saAuditEmpty}</p>
          ) : (
            <ul className={styles.rows}>
              {rows.map((entry) => (
                <AuditRow
                  key={`${entry.at} ${entry.action} ${entry.clinicId}`}
                  {...{ entry, readAt, clinics }}
                />
              ))}
            </ul>
          )
        }
      </ConsoleRead>
    </section>
  );
}

type AuditRowProps = { entry: OperatorAuditEntry; readAt: number; clinics: ClinicSummary[] };

function AuditRow({ entry, readAt, clinics }: AuditRowProps) {
  // `shared` holds the staff app's texts, from which `summaryOf` takes the role's label; `t` below
  // holds the console's own.
  const { isAr, lang, t: shared } = useStaff();
  const t = useConsoleTexts();
  // Either part may be empty. An "exit" has neither, so its row shows just tag and time, and the
  // dash needs both. The clinic's name stands in `bdi`, so an Arabic name in an English row
  // doesn't reorder the text around it.
  const { about, clinic } = summaryOf(entry, clinics, { t, shared, isAr });
  const subject = joinParts(about);
  return (
    <li data-sa-audit-row="">
      <b data-action={entry.action}>{tagOf(entry.action, t)}</b>
      <span>
        {subject}
        {subject.length > 0 && clinic && " — "}
        {clinic && <bdi>{clinic}</bdi>}
      </span>
      <time dateTime={entry.at}>{relativeAuditTime(entry, readAt, lang)}</time>
    </li>
  );
}
