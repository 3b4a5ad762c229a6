// The messages between the patient and the clinic.
import { memo, type Ref, useMemo } from "react";
import type { PatientQuery } from "../../data/records/messages.ts";
import type { ClinicBrand } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { beginningOf } from "../../data/tables/message-length.ts";
import { Conversation, type ConversationHandle } from "../../kit/conversation/Conversation.tsx";
import { asWritten } from "../../kit/text-language.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppEmpty, ppType } from "../look/style-tokens.ts";
import { clinicZone, formatSentAt } from "../portal-dates.ts";
import styles from "./QuestionThread.module.css";
import { WrittenText } from "./WrittenText.tsx";

const COPY = {
  en: { toNewest: "Newest messages" },
  ar: { toNewest: "أحدث الرسائل" },
};

type QuestionThreadProps = {
  isAr: boolean;
  t: PortalTexts;
  brand: ClinicBrand;
  /**
   * Ids must differ: of two messages with the same one, quotes would find the later. A new array
   * on each render would undo both the `memo` and the map below.
   */
  queries: PatientQuery[];
  /**
   * Goes straight on to `Conversation`. `ChatTab` scrolls to the end through it when the patient
   * sends.
   */
  ref: Ref<ConversationHandle>;
};

/** It isn't drawn again for every letter that somebody types below it. */
export const QuestionThread = memo(({ isAr, t, brand, queries, ref }: QuestionThreadProps) => {
  // Finds a quoted message without a search through the list for each reply.
  const byId = useMemo(() => new Map(queries.map((message) => [message.id, message])), [queries]);
  const zone = clinicZone(brand);
  const isMine = ({ authorRole }: PatientQuery) => authorRole === "patient";
  // Any role but "patient" goes by the clinic's name.
  const whoWrote = (message: PatientQuery) =>
    isMine(message) ? t.chatYou : inLanguage(brand.nameEn, brand.nameAr, isAr);
  // Bubble, quote and announcement all take their text from here, so they agree. If `body` is
  // empty, an English page shows `bodyAr`.
  const textOf = ({ body, bodyAr }: PatientQuery) => inLanguage(body, bodyAr, isAr);

  // The message answered may not be in the list. Then the same general words stand for both its
  // writer and its text.
  function drawQuote(id: string) {
    const quoted = byId.get(id);
    // A quote is cut at the length that `withinLength` allows a message.
    const text = quoted ? beginningOf(textOf(quoted)) : t.chatQuotedMsg;
    return (
      <div className={styles.quote} style={ppType.micro} data-msg-quote="">
        <b>
          {t.chatInReplyTo} · <bdi>{quoted ? whoWrote(quoted) : t.chatQuotedMsg}</bdi>
        </b>
        <span {...asWritten(text)}>{text}</span>
      </div>
    );
  }

  // `data-mine` is undefined for the clinic's messages because React would write out a false, and
  // a `[data-mine]` selector would match that too. The `bdi` keeps a name in another script from
  // disturbing the order of the text around it.
  function draw(message: PatientQuery) {
    const { createdAt, replyTo } = message;
    return (
      <div className={styles.message} data-mine={isMine(message) || undefined}>
        <bdi className={styles.who} style={ppType.micro}>
          {whoWrote(message)}
        </bdi>
        {replyTo && drawQuote(replyTo)}
        <div className={styles.bubble} style={ppType.body}>
          <WrittenText isAr={isAr} text={textOf(message)} />
        </div>
        <span className={styles.time} style={ppType.micro}>
          {createdAt ? (
            <time dateTime={createdAt} dir="auto" data-msg-stamp="">
              {formatSentAt(createdAt, isAr, zone)}
            </time>
          ) : (
            // The clinic doesn't have it yet.
            t.bkSending
          )}
        </span>
      </div>
    );
  }

  // `draw` is handed over as a function, so `Conversation` decides when a message is drawn. For
  // the patient's own messages, `announce` gives an empty text. The empty state is a span, which
  // needs `display: "block"` for its padding to push the surroundings away.
  return (
    <Conversation
      ref={ref}
      messages={queries}
      empty={<span style={ppEmpty({ display: "block" })}>{t.chatEmpty}</span>}
      toNewest={COPY[isAr ? "ar" : "en"].toNewest}
      announce={(message) => (isMine(message) ? "" : `${whoWrote(message)}: ${textOf(message)}`)}
    >
      {draw}
    </Conversation>
  );
});
