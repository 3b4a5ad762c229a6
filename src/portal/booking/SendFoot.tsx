// Sends the request, and says why it didn't go through.
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnPrimary, ppType } from "../look/style-tokens.ts";
import { MAY_HAVE_ARRIVED } from "../look/unclear-copy.ts";
import { ONLY_PREVIEW } from "../provider/preview-copy.ts";
import styles from "./SendFoot.module.css";

const COPY = {
  en: {
    past: "That time has passed — please pick another time. Your request was not sent.",
    refused: "The clinic has changed its services or times — please choose again. Your request was not sent.",
    unclear: MAY_HAVE_ARRIVED.en,
    preview: ONLY_PREVIEW.en,
  },
  ar: {
    past: "مضى وقت هذا الموعد — اختر وقتاً آخر. لم يُرسَل طلبك.",
    refused: "غيّرت العيادة خدماتها أو أوقاتها — اختر من جديد. لم يُرسَل طلبك.",
    unclear: MAY_HAVE_ARRIVED.ar,
    preview: ONLY_PREVIEW.ar,
  },
};

const textsOf = (isAr: boolean, t: PortalTexts) => ({
  ...COPY[isAr ? "ar" : "en"],
  rate_limited: t.bkErrRateLimited,
  offline: t.bkErrNetwork,
  slot_taken: t.bkErrSlotTaken,
});

export type SendError = keyof ReturnType<typeof textsOf>;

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
        {textsOf(isAr, t)[error]}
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
