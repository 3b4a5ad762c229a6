// How many messages the clinic's patients got about their bookings, by dentist. For the clinic's owner only.
import { useRef, useState } from "react";
import { readMessageUsage } from "../../../data/api/message-usage.ts";
import { USAGE_PERIODS, type UsagePeriod } from "../../../data/records/message-usage.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { ScreenHead } from "../../staff-kit/ScreenHead.tsx";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { Chip } from "../Chip.tsx";
import { UsageReport } from "./UsageReport.tsx";
import styles from "./WhatsAppUsagePage.module.css";

/**
 * Both languages need the same keys, and `periods` needs one label for each entry of
 * `USAGE_PERIODS`, because the chips look their label up by that key. Every other text on the page
 * that isn't part of the report itself comes from here too.
 */
const COPY = {
  en: {
    denied: "This page is for the clinic owner only.",
    title: "WhatsApp messages per dentist",
    lede: "Every message sent to a patient in the chosen period counts for the dentist of their appointment.",
    period: "Period",
    periods: {
      day: "Today",
      week: "This week",
      month: "This month",
      year: "This year",
      all: "All time",
    },
    loading: "Loading…",
    failed: "Could not load the report.",
    retry: "Retry",
  },
  ar: {
    denied: "هذه الصفحة لمالك العيادة فقط.",
    title: "رسائل واتساب لكل طبيب",
    lede: "عدد الرسائل المرسلة إلى المرضى في الفترة المختارة، لكل طبيب بحسب مواعيده.",
    period: "الفترة",
    periods: { day: "اليوم", week: "الأسبوع", month: "الشهر", year: "السنة", all: "الكل" },
    loading: "جارٍ التحميل…",
    failed: "تعذّر تحميل التقرير.",
    retry: "إعادة المحاولة",
  },
};

/**
 * The check stands outside `Usage` on purpose: the hooks in there, the read among them, run only
 * once that component is mounted. If the read moved up here, the report would be requested for
 * everybody, including people who then see only the denial.
 */
export function WhatsAppUsagePage() {
  const { session, lang } = useStaff();
  return (
    <section className={styles.screen} data-screen="wa-usage">
      {session.isSuperAdmin ? (
        <Usage />
      ) : (
        <p className={styles.card} data-wa-denied="">
          {COPY[lang].denied}
        </p>
      )}
    </section>
  );
}

/**
 * Picks one of three views from the read. A value wins, so a report that is already there stays
 * visible and `ReadFailure` gets its place above it; without a value it is either the loading line
 * or the alert with Retry. The order of the checks matters: asking for `isLoading` first would
 * hide a report during each new read.
 */
function Usage() {
  const { lang } = useStaff();
  const { isPhone } = usePhoneTier();
  const [period, setPeriod] = useState<UsagePeriod>("month");
  // The period is part of the key, so choosing another one is a read of its own. An answer that
  // comes late for "all" therefore doesn't replace the report for "day".
  const read = useRead(`whatsappUsage ${period}`, () => readMessageUsage(period));
  const { value, isLoading, retry } = read;
  // Points to the pressed chip. It moves along with the period, because only the chip whose key
  // equals `period` receives the ref.
  const chosen = useRef<HTMLButtonElement>(null);
  // These props go on the alert. Pressing Retry removes the alert and the focused button in it,
  // and the focus then goes to the chosen chip instead of being lost.
  const lostFocus = useLostFocus(chosen);
  const t = COPY[lang];
  return (
    <>
      <div data-screen-section="head">
        <ScreenHead title={t.title} lede={!isPhone && t.lede} />
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this */}
      <div
        role="group"
        aria-label={t.period}
        className={`${styles.card} ${styles.periods}`}
        data-screen-section="filters"
      >
        {!isPhone && <span>{t.period}</span>}
        {USAGE_PERIODS.map((key) => (
          <Chip
            key={key}
            ref={key === period ? chosen : undefined}
            isFilled={key === period}
            aria-pressed={key === period}
            onClick={() => setPeriod(key)}
            data-wa-period={key}
          >
            {t.periods[key]}
          </Chip>
        ))}
      </div>
      {value && <ReadFailure reads={[read]} mark="data-wa-old" />}
      {value ? (
        <UsageReport usage={value} />
      ) : isLoading ? (
        <p role="status" className={styles.card}>
          {t.loading}
        </p>
      ) : (
        <div role="alert" className={`${styles.card} ${styles.failure}`} data-wa-error="" {...lostFocus}>
          <p>{t.failed}</p>
          <button type="button" data-btn="solid" onClick={retry}>
            {t.retry}
          </button>
        </div>
      )}
    </>
  );
}
