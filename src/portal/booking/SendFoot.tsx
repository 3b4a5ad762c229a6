// Sends the request, and says what it still lacks or why it didn't go through.
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnPrimary, ppType } from "../look/style-tokens.ts";
import { MAY_HAVE_ARRIVED } from "../look/unclear-copy.ts";
import { portalLocale } from "../portal-dates.ts";
import { ONLY_PREVIEW } from "../provider/preview-copy.ts";
import styles from "./SendFoot.module.css";

const COPY = {
  en: {
    past: "That time has passed — please pick another time. Your request was not sent.",
    refused: "The clinic has changed its services or times — please choose again. Your request was not sent.",
    unseen:
      "The clinic hasn’t looked at its latest online bookings yet — to book another visit, please call. Your request was not sent.",
    unclear: MAY_HAVE_ARRIVED.en,
    preview: ONLY_PREVIEW.en,
  },
  ar: {
    past: "مضى وقت هذا الموعد — اختر وقتاً آخر. لم يُرسَل طلبك.",
    refused: "غيّرت العيادة خدماتها أو أوقاتها — اختر من جديد. لم يُرسَل طلبك.",
    unseen: "لم تطّلع العيادة بعد على آخر الحجوزات — لحجز زيارة أخرى اتصل بالعيادة. لم يُرسَل طلبك.",
    unclear: MAY_HAVE_ARRIVED.ar,
    preview: ONLY_PREVIEW.ar,
  },
};

/**
 * The keys of the result are what SendError is made of. Because either language may be picked,
 * only messages that COPY has in both languages count as keys; one added to a single language
 * can't be passed as `error`.
 */
const textsOf = (isAr: boolean, t: PortalTexts) => ({
  ...COPY[isAr ? "ar" : "en"],
  rate_limited: t.bkErrRateLimited,
  offline: t.bkErrNetwork,
  slot_taken: t.bkErrSlotTaken,
});

const LACKS = {
  en: {
    before: "Before you send it:",
    what: {
      service: "choose what you need",
      time: "pick a time",
      timeAgain: "pick a time again",
      reason: "write the reason for your visit",
    },
  },
  ar: {
    before: "قبل الإرسال،",
    what: {
      service: "اختر الخدمة",
      time: "اختر الموعد",
      timeAgain: "اختر الموعد من جديد",
      reason: "اكتب سبب الزيارة",
    },
  },
};

/**
 * Taken from the English half alone. The Arabic half needs the same keys, since whatIsMissing
 * looks up either one with them.
 */
export type Missing = keyof typeof LACKS.en.what;

export type SendError = keyof ReturnType<typeof textsOf>;

type SendFootProps = {
  isAr: boolean;
  t: PortalTexts;
  /** What people are to be told of. */
  missing: Missing[];
  error: SendError | null;
  /**
   * Changes the label of the button and nothing else; it neither dims the button nor stops a
   * press.
   */
  sending: boolean;
  /**
   * Only the look and `aria-disabled` follow from this. The button keeps its focus and still calls
   * onSend when it is false, so whoever passes onSend has to decide what a press does then.
   */
  canSend: boolean;
  onSend: () => void;
};

export const SendFoot = ({ isAr, t, missing, error, sending, canSend, onSend }: SendFootProps) => (
  <div className={styles.foot}>
    {error && (
      <p role="alert" data-portal-book-error="" style={{ ...ppType.small, color: "var(--danger)" }}>
        {textsOf(isAr, t)[error]}
      </p>
    )}
    {missing.length > 0 && (
      <p role="status" style={ppType.small}>
        {whatIsMissing(missing, isAr)}
      </p>
    )}
    <button
      type="button"
      data-btn="solid"
      aria-disabled={!canSend}
      style={ppBtnPrimary({ opacity: canSend ? 1 : 0.6 })}
      onClick={onSend}
    >
      {sending ? t.bkSending : t.sendRequest}
    </button>
  </div>
);

/**
 * Joins the gaps into one sentence by the list rules of the locale: ["service", "time"] in English
 * gives "Before you send it: choose what you need and pick a time." The parts keep the order of
 * `missing`. An empty list would leave a lead-in with nothing after it, which is why SendFoot
 * calls this only when there is at least one part.
 */
function whatIsMissing(missing: Missing[], isAr: boolean): string {
  const { before, what } = LACKS[isAr ? "ar" : "en"];
  const parts = missing.map((one) => what[one]);
  return `${before} ${new Intl.ListFormat(portalLocale(isAr)).format(parts)}.`;
}
