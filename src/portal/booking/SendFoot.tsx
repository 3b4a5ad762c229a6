// Sends the request, and says why it didn't go through.
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnPrimary, ppType } from "../look/style-tokens.ts";
import styles from "./SendFoot.module.css";

export type SendError = "rate_limited" | "network" | "slot_taken" | "past" | "refused" | "invalid";

const PAST = {
  en: "That time has passed — please pick another time. Your request was not sent.",
  ar: "مضى وقت هذا الموعد — اختر وقتًا آخر. لم يُرسَل طلبك.",
};

const TEXT_OF = {
  rate_limited: "bkErrRateLimited",
  network: "bkErrNetwork",
  slot_taken: "bkErrSlotTaken",
  refused: "bkErrInvalid",
  invalid: "bkErrInvalid",
} satisfies Record<Exclude<SendError, "past">, keyof PortalTexts>;

type SendFootProps = {
  isAr: boolean;
  t: PortalTexts;
  error: SendError | null;
  sending: boolean;
  canSend: boolean;
  onSend: () => void;
};

export const SendFoot = ({ isAr, t, error, sending, canSend, onSend }: SendFootProps) => (
  <div className={styles.foot}>
    {error && (
      <p role="alert" data-portal-book-error="" style={{ ...ppType.small, color: "var(--danger)" }}>
        {error === "past" ? PAST[isAr ? "ar" : "en"] : t[TEXT_OF[error]]}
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
