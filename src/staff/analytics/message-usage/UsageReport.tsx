// The counts of one period: the whole clinic, each dentist, and the bookings without one.
import type { ReactNode } from "react";
import type { DentistUsage, MessageCounts, WhatsAppUsage } from "../../../data/records/message-usage.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { num } from "../../../data/tables/money.ts";
import { STAFF_LABEL_FALLBACK, staffLabel } from "../../../data/tables/staff-label.ts";
import { doctorInitial } from "../../../kit/name-initial.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./UsageReport.module.css";

/**
 * The names of the counts double as keys here: `WaStat` looks up its label by the name of the
 * count. A new count to be shown therefore needs a text under the same name in both languages.
 */
const COPY = {
  en: {
    truncated:
      "This period is longer than the report can scan in one pass — the numbers below are incomplete. Pick a shorter period.",
    attempted: "Send attempts",
    sent: "Sent",
    delivered: "Delivered",
    read: "Read",
    failed: "Failed",
    stages: "“Delivered” includes read — these are funnel stages, not separate slices.",
    zone: "Period boundaries in the clinic timezone",
    from: "",
    to: "→",
    noDentists: "No dentists on the roster yet.",
    noMessages: "No outbound messages in this period.",
    unattributed: "Appointments with no assigned dentist",
    unattributedNote:
      "These belong to appointments with no dentist assigned, so they cannot go on a card. Shown here so the counts still add up to the totals.",
  },
  ar: {
    truncated: "الفترة أطول مما يستطيع هذا التقرير مسحه دفعة واحدة — الأرقام أدناه ناقصة. اختر فترة أقصر.",
    attempted: "محاولات الإرسال",
    sent: "أُرسلت",
    delivered: "وصلت",
    read: "قُرئت",
    failed: "فشلت",
    stages: "«وصلت» تشمل المقروءة — هذه مراحل متتابعة وليست أقساماً منفصلة.",
    zone: "حدود الفترة بتوقيت العيادة",
    from: "من ",
    to: "إلى",
    noDentists: "لا يوجد أطباء في القائمة بعد.",
    noMessages: "لا رسائل صادرة في هذه الفترة.",
    unattributed: "مواعيد بلا طبيب محدّد",
    unattributedNote:
      "هذه الرسائل تخص مواعيد لم يُسند إليها طبيب، فلا يمكن نسبها إلى بطاقة. تُعرض هنا كي تبقى الأعداد مطابقة للمجموع.",
  },
};

/**
 * Reads the language from the staff context, so it may be called in components and hooks alone.
 */
const useCopy = () => COPY[useStaff().lang];

/**
 * The totals card is there for any period, even one without messages, and the notice about missing
 * messages then comes in addition to the dentists' cards. Messages without a dentist get their
 * section once there is at least one attempt. The warning about a cut-off count stands first,
 * since it qualifies all numbers below it.
 */
export function UsageReport({ usage }: { usage: WhatsAppUsage }) {
  const { dentists, totals, unattributed, truncated } = usage;
  const t = useCopy();
  return (
    <>
      {truncated && (
        <p className={`${styles.card} ${styles.truncated}`} data-wa-truncated="">
          {t.truncated}
        </p>
      )}
      <div className={styles.card} data-screen-section="totals">
        <dl className={styles.totals}>
          <WaStat name="attempted" counts={totals} />
          <Stages counts={totals} />
        </dl>
        <p className={styles.note}>{t.stages}</p>
        <PeriodLine usage={usage} />
      </div>
      {dentists.length > 0 ? (
        <div className={styles.dentists} data-screen-section="dentists">
          {dentists.map((dentist) => (
            <WaDentistCard key={dentist.id} dentist={dentist} />
          ))}
        </div>
      ) : (
        <p className={styles.card}>{t.noDentists}</p>
      )}
      {totals.attempted === 0 && <p className={styles.noMessages}>{t.noMessages}</p>}
      {unattributed.attempted > 0 && (
        <section className={styles.card} data-wa-unattributed="">
          <h3>{t.unattributed}</h3>
          <p className={styles.note}>{t.unattributedNote}</p>
          <dl className={styles.stages}>
            <Stages counts={unattributed} />
          </dl>
        </section>
      )}
    </>
  );
}

/** Days and zone stand as the clinic's server wrote them, from left to right in Arabic too. */
function PeriodLine({ usage: { timezone, fromDayKey, toDayKey } }: { usage: WhatsAppUsage }) {
  const t = useCopy();
  // `fromDayKey` decides for both days: without it the line ends after the time zone, and
  // `toDayKey` isn't looked at.
  return (
    <p className={styles.note}>
      {t.zone} (<AsWritten>{timezone}</AsWritten>)
      {fromDayKey && (
        <>
          {" · "}
          {t.from}
          <AsWritten>{fromDayKey}</AsWritten> {t.to} <AsWritten>{toDayKey}</AsWritten>
        </>
      )}
    </p>
  );
}

/**
 * `bdi` sets the text apart from its surroundings, and `dir` fixes its direction. Otherwise the
 * parts of a day like 2025-03-01 could change places after Arabic words.
 */
const AsWritten = ({ children }: { children: ReactNode }) => <bdi dir="ltr">{children}</bdi>;

/**
 * One dentist's card. `dentist` carries the counts next to the personal fields, so it is handed to
 * `Stages` whole.
 */
function WaDentistCard({ dentist }: { dentist: DentistUsage }) {
  const { id, fullName, fullNameAr, specialty, specialtyAr, avatar, attempted } = dentist;
  const { lang, isAr } = useStaff();
  const t = useCopy();
  // May come out empty, and then the card leaves out the line rather than showing a blank one.
  const specialtyShown = inLanguage(specialty, specialtyAr, isAr);
  // `avatar` is used as a CSS background, not as the address of an `img`. Without it, `undefined`
  // drops the inline style, so the stylesheet's own background holds, and an initial fills the
  // disc. The disc is hidden from screen readers because the name follows. Name and specialty
  // stand in a `bdi` without `dir`, which takes its direction from the text: a Latin name in the
  // Arabic page keeps its own order.
  return (
    <article className={styles.card} data-wa-dentist={id}>
      <header className={styles.dentist}>
        <span className={styles.disc} style={{ background: avatar || undefined }} aria-hidden="true">
          {!avatar && doctorInitial(fullNameAr, fullName, isAr, STAFF_LABEL_FALLBACK)}
        </span>
        <div>
          <h3>
            <bdi>{staffLabel(dentist, isAr)}</bdi>
          </h3>
          {specialtyShown && (
            <p>
              <bdi>{specialtyShown}</bdi>
            </p>
          )}
        </div>
      </header>
      <dl className={styles.stages}>
        <Stages counts={dentist} />
      </dl>
      <footer className={styles.attempts}>
        {t.attempted}: <AsWritten>{num(lang, attempted)}</AsWritten>
      </footer>
    </article>
  );
}

/**
 * The order is that of the stages. `attempted` is left out because its place varies: first among
 * the totals, in the footer of a dentist's card, and absent from the section without a dentist.
 * The numbers mustn't be added up, as read messages count as delivered too: 8 delivered and 5 read
 * are 8 messages that arrived, not 13.
 */
const Stages = ({ counts }: { counts: MessageCounts }) =>
  (["sent", "delivered", "read", "failed"] as const).map((name) => (
    <WaStat key={name} name={name} counts={counts} />
  ));

/**
 * Gives a `dt` and `dd` pair in a `div`, so it has to stand inside a `dl`, as it does wherever
 * `Stages` is used.
 */
function WaStat({ name, counts }: { name: keyof MessageCounts; counts: MessageCounts }) {
  const { lang } = useStaff();
  const t = useCopy();
  const count = counts[name];
  // `|| undefined` takes the attribute away altogether. React would write a plain false as the
  // text "false", and a style rule that asks whether `data-is-bad` is present would match it. So 2
  // failed messages get the mark, while 0 failed or any number of sent ones don't.
  return (
    <div className={styles.stat} data-is-bad={(name === "failed" && count > 0) || undefined}>
      <dt>{t[name]}</dt>
      <dd>
        <AsWritten>{num(lang, count)}</AsWritten>
      </dd>
    </div>
  );
}
