// One conversation: its messages, and where the next one is written.
import { type ReactNode, useMemo, useRef } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { CommsMessage } from "../../../data/records/messages.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Conversation, type ConversationHandle } from "../../../kit/conversation/Conversation.tsx";
import { Message, Quote, ReplyButton } from "../../../kit/conversation/Message.tsx";
import type { Older } from "../../../kit/conversation/OlderMessages.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { PatientLink } from "./PatientLink.tsx";
import styles from "./Thread.module.css";
import { type ComposerTexts, type Quoted, ThreadComposer, type Typed } from "./ThreadComposer.tsx";
import { type Before, findArrived, useSending } from "./use-sending.ts";

const COPY = {
  en: { toNewest: "Newest messages", nothing: "No messages yet.", more: "More" },
  ar: { toNewest: "أحدث الرسائل", nothing: "لا رسائل بعد.", more: "المزيد" },
};

const OLDER = {
  en: {
    more: "Older messages",
    loading: "Loading older messages…",
    failed: "Older messages could not be loaded",
    again: "Try again",
    whole: "The conversation begins here",
  },
  ar: {
    more: "الرسائل الأقدم",
    loading: "جارٍ تحميل الرسائل الأقدم…",
    failed: "تعذّر تحميل الرسائل الأقدم",
    again: "أعد المحاولة",
    whole: "هنا بداية المحادثة",
  },
};

/**
 * The fields that `Thread` fills in itself for a new message. `make` adds what the kind of
 * conversation needs.
 */
export type Written = Pick<CommsMessage, "id" | "body" | "bodyAr" | "replyTo" | "createdAt">;

export type Look = {
  /** Who wrote it, for quotes and screen readers. */
  by: string;
  isMine: boolean;
  /** The same over the bubble, where that isn't clear. */
  who?: string;
  isUrgent?: boolean;
  tags?: ReactNode;
  time: ReactNode;
};

type ThreadProps<Message> = {
  pane: "patient" | "team-all" | "team-1to1";
  title: string;
  /** Leads from the title to their chart. */
  patient?: Patient | undefined;
  /** After the title. */
  detail: ReactNode;
  /** The oldest first. */
  messages: Message[];
  /** How to get to those that came before. Null while nobody knows of any. */
  older: Pick<Older, "state" | "read"> | null;
  /**
   * Called again and again for the same message, for drawing, quoting, announcing and telling
   * whose it is, so it should only compute and change nothing.
   */
  lookOf: (message: Message) => Look;
  composer: ComposerTexts & { onFocus?: () => void; toggle?: ReactNode; panel?: ReactNode };
  /** Instead of the composer, for those who may only read. */
  readOnly?: string | false;
  /** Whether the next message can be sent only when the last one has been. */
  isOneByOne?: boolean;
  /** The message as it shows until the clinic has it. Its id is its `clientRef`. */
  make: (written: Written) => Message;
  /** It has left the composer. */
  onPosted?: () => void;
  write: (message: Message, before: Before) => Promise<Message>;
  /** Reads `messages` anew. */
  read: () => Promise<Message[]>;
  onSaved: (message: Message, before: Before) => void;
  /** Its text, or what is new in it, is in the composer again. */
  onFailed?: (message: Message) => void;
};

/**
 * Shows the messages the caller has, followed by those on their way. A new one goes from the
 * composer to `post`, which builds it with `messageOf` and hands it to `send`; it shows from
 * `sending` until that lets go of it.
 */
export function Thread<Shown extends Written & { patientId: Id | null }>(props: ThreadProps<Shown>) {
  const { title, patient, detail, messages, lookOf, composer, readOnly, isOneByOne = false } = props;
  const { make, onPosted, onFailed } = props;
  const { t, lang, isAr } = useStaff();
  const [quoted, setQuoted] = useDraft<Quoted | null>("quoted", null);
  const isMine = (message: Shown) => lookOf(message).isMine;
  const { sending, send } = useSending({ ...props, isMine });
  // Those being sent come last, whatever their time. They are in `byId` as well, so a quote of one
  // can be drawn.
  const all = useMemo(() => [...messages, ...sending], [messages, sending]);
  const byId = useMemo(() => new Map(all.map((message) => [message.id, message])), [all]);
  const conversation = useRef<ConversationHandle>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  // Taken from `messages`, not from `all`, so it is never the temporary id of a message still
  // being sent. Empty in a conversation without messages.
  const newestId = messages.at(-1)?.id ?? "";
  /** Whoever opens a conversation reads it before they write. */
  const seenId = useRef(newestId);
  const textOf = (message: Shown) => inLanguage(message.body, message.bodyAr, isAr);

  // Both choosing and cancelling a quote put the cursor back in the text field, since the button
  // pressed may disappear.
  function quote(next: Quoted | null): void {
    setQuoted(next);
    field.current?.focus();
  }

  // The same text goes into both languages, so `textOf` finds it in either. Also used by
  // `hasArrived`, to build a message for comparison without sending it.
  function messageOf({ body, clientRef, quoted }: Typed): Shown {
    const createdAt = new Date().toISOString();
    return make({ id: clientRef, body, bodyAr: body, replyTo: quoted?.id ?? null, createdAt });
  }

  // Resolves to the text that was saved, or to null if nothing was. The message must be built
  // before `onPosted`, which may clear what `make` puts into it.
  async function post(typed: Typed): Promise<string | null> {
    const message = messageOf(typed);
    const focused = document.activeElement;
    // `seenId.current` is read at this moment, so messages seen while this one is being sent don't
    // count as seen before it. The promise is awaited only further down, so that the view moves to
    // the end at once.
    const sent = send(message, { lastId: typed.lastId, seenId: seenId.current });
    onPosted?.();
    conversation.current?.toEnd();
    // The panel for tags begins anew.
    if (!focused?.isConnected) field.current?.focus();
    const saved = await sent;
    // Covers two cases: nothing was saved, or what was saved has another text than was typed. With
    // "Hello" typed and "Hello" saved, `onFailed` isn't called.
    if (saved?.body !== typed.body) onFailed?.(message);
    return saved?.body ?? null;
  }

  // The quoted message may be older than those loaded. Then there is no name, text or jump, and
  // `missing` is given for the quote to show instead.
  function drawQuote(id: string): ReactNode {
    const found = byId.get(id);
    return (
      <Quote
        who={found ? lookOf(found).by : ""}
        text={found ? textOf(found) : ""}
        missing={t.chatQuotedMsg}
        onJump={found && (() => conversation.current?.jumpTo(id))}
      />
    );
  }

  function draw(message: Shown): ReactNode {
    const { id, replyTo } = message;
    // `time` is held back from the bubble's other properties because it goes into `note`, where
    // the state may follow it.
    const { by, time, ...look } = lookOf(message);
    // Compares by identity, which works because `all` holds the very objects of `sending`.
    const isOnItsWay = sending.includes(message);
    // Being sent comes before waiting for the connection; a message that is neither shows its time
    // alone.
    const state = isOnItsWay ? t.notifySending : isPendingId(id) ? t.resWaitingSync : null;
    return (
      <Message
        {...look}
        quote={replyTo && drawQuote(replyTo)}
        text={textOf(message)}
        more={COPY[lang].more}
        note={state ? joinParts([<span key="time">{time}</span>, state]) : time}
      >
        {!readOnly && !isOnItsWay && (
          <ReplyButton label={t.chatReply} onClick={() => quote({ id, who: by, text: textOf(message) })} />
        )}
      </Message>
    );
  }

  // A message on its way has no reply button, as its id is still the temporary one and a reply
  // would refer to that. `readOnly` removes the reply buttons as well as the composer. With
  // `isOneByOne`, the composer is busy as long as `sending` holds anything.
  return (
    <div className={styles.thread} data-chats-pane={props.pane}>
      <header className={styles.head}>
        <h3 dir="auto">{patient ? <PatientLink patient={patient} isTitle /> : title}</h3>
        {detail}
      </header>
      <Conversation
        ref={conversation}
        messages={all}
        empty={readOnly ? COPY[lang].nothing : t.chatThreadEmpty}
        toNewest={COPY[lang].toNewest}
        older={props.older && { ...props.older, texts: OLDER[lang] }}
        announce={(message) => {
          // The viewer's own messages give an empty text, since they know what they have just
          // written.
          const { by, isMine } = lookOf(message);
          return isMine ? "" : `${by}: ${textOf(message)}`;
        }}
        onSeen={() => {
          // Moves on only when the conversation reports that its end was seen, not when a message
          // arrives. Somebody reading further up thus sends the older id along with their answer.
          seenId.current = newestId;
        }}
      >
        {draw}
      </Conversation>
      {readOnly ? (
        <p className={styles.readOnly}>{readOnly}</p>
      ) : (
        <ThreadComposer
          {...composer}
          ref={field}
          quoted={quoted}
          onQuote={setQuoted}
          onCancelQuote={() => quote(null)}
          lastId={newestId}
          onSend={post}
          hasArrived={(typed) => Boolean(findArrived(messages, isMine, messageOf(typed), typed.lastId))}
          isBusy={isOneByOne && sending.length > 0}
        />
      )}
    </div>
  );
}
