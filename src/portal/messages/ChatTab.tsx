// The patient's questions to the clinic and its answers, in one thread.

import { type CSSProperties, useRef } from "react";
import type { PatientQuery } from "../../data/records/messages.ts";
import type { ClinicBrand } from "../../data/records/portal.ts";
import { lettersLeft } from "../../data/tables/message-length.ts";
import { Composer } from "../../kit/conversation/Composer.tsx";
import type { ConversationHandle } from "../../kit/conversation/Conversation.tsx";
import { Icon } from "../../kit/Icon.tsx";
import hidden from "../../kit/visually-hidden.module.css";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnPrimary, ppInput, ppType } from "../look/style-tokens.ts";
import { portalLocale } from "../portal-dates.ts";
import styles from "./ChatTab.module.css";
import { QuestionThread } from "./QuestionThread.tsx";
import { useRoomOverKeyboard } from "./use-room-over-keyboard.ts";
import { withinLength } from "./within-length.ts";

const COPY = {
  en: { left: "Letters left:", over: "Too long to send. Letters over the limit:", sent: "Message sent" },
  ar: {
    left: "الأحرف المتبقية:",
    over: "الرسالة طويلة ولا يمكن إرسالها. الأحرف الزائدة:",
    sent: "تم إرسال رسالتك",
  },
};

/** From here on, the field says how many more letters it takes. */
const NEAR_END = 100;

const LOOKS = { field: ppInput(), send: ppBtnPrimary() };

type ChatTabProps = {
  isAr: boolean;
  t: PortalTexts;
  brand: ClinicBrand;
  /** The oldest first. */
  queries: PatientQuery[];
  chatDraft: string;
  onChatDraft: (text: string) => void;
  chatSending: boolean;
  /** The clinic has what was sent last. */
  wasSent: boolean;
  onSend: () => void;
};

export function ChatTab(props: ChatTabProps) {
  const { isAr, t, brand, queries, chatDraft, onChatDraft, chatSending, wasSent, onSend } = props;
  const thread = useRef<ConversationHandle>(null);
  const { page, room } = useRoomOverKeyboard();
  const left = lettersLeft(chatDraft);
  const copy = COPY[isAr ? "ar" : "en"];

  function send(): void {
    // Whoever writes wants to see what they have written, also when they had scrolled up.
    thread.current?.toEnd();
    onSend();
  }

  return (
    <div ref={page} className={styles.page} style={{ "--room": `${room}px` } as CSSProperties}>
      <header className={styles.head}>
        <span className={styles.sign}>
          <Icon name="speech" />
        </span>
        <h1 style={ppType.h2}>{t.askTitle}</h1>
        <p style={ppType.small} data-r9-copy="chatLede">
          {t.chatLede}
        </p>
      </header>
      <QuestionThread ref={thread} isAr={isAr} t={t} brand={brand} queries={queries} />
      <p role="status" className={hidden.hidden}>
        {chatSending ? t.bkSending : wasSent && copy.sent}
      </p>
      <Composer
        value={chatDraft}
        onChange={(text) => onChatDraft(withinLength(chatDraft, text))}
        onSend={send}
        // A text that couldn't be sent comes back to what was written meanwhile. Together they may be too long.
        isBusy={chatSending || left < 0}
        placeholder={t.chatPh}
        sendLabel={t.chatSend}
        sendFace={t.chatSend}
        looks={LOOKS}
        hasNoBreaks
        // So that a full field refuses letters without moving the cursor.
        maxLength={left > 0 ? undefined : chatDraft.length}
        panel={
          left <= NEAR_END && (
            <p className={styles.left} role="status">
              {left < 0 ? copy.over : copy.left} {Math.abs(left).toLocaleString(portalLocale(isAr))}
            </p>
          )
        }
      />
    </div>
  );
}
