// Messages that are on their way to the clinic. They show in their conversation at once, also for somebody who looks at
// another one and comes back.
import { flushSync } from "react-dom";
import type { Id } from "../../../data/records/session.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";

const COPY = {
  en: { failed: "Could not send the message" },
  ar: { failed: "تعذّر إرسال الرسالة" },
};

/** How long the conversation may take when it is read after a lost answer. */
const READ_MS = 5000;

/** What its writer had before them when they pressed Send. */
export type Before = {
  /** The last message of the conversation, or "". */
  lastId: Id;
  /** The newest one that they had time to read, or "". */
  seenId: Id;
};

type Sending<Message> = {
  /** With whom. Named when somebody looks at another conversation by the time that a message fails. */
  title: string;
  write: (message: Message, before: Before) => Promise<Message>;
  /** The conversation as the clinic has it, the oldest message first. */
  read: () => Promise<Message[]>;
  /** Whether it was written by the side that sends. */
  isMine: (message: Message) => boolean;
  /** Shows the message as the clinic, or this device's queue, has it. */
  onSaved: (message: Message, before: Before) => void;
};

type Sent = { id: Id; body: string; patientId: Id | null };

export function useSending<Message extends Sent>(props: Sending<Message>) {
  const { title, write, read, isMine, onSaved } = props;
  const { lang, showFailure, closeFailure } = useStaff();
  const [sending, setSending] = useDraft<Message[]>("on their way", []);
  const isHere = useIsHere();

  /** Looks into the conversation before it gives up: perhaps only the answer was lost. */
  async function deliver(message: Message, before: Before): Promise<Message> {
    try {
      return await write(message, before);
    } catch (error) {
      if (!isRetryable(statusOf(error))) throw error;
      const messages = await withinTime(read(), READ_MS).catch(() => []);
      const arrived = findArrived(messages, isMine, message, before.lastId);
      if (!arrived) throw error;
      return arrived;
    }
  }

  /**
   * Answers the message that the clinic has. After a lost answer this may be an earlier text of it. Null when it wasn't
   * sent: people are told so, unless they have to sign in again.
   */
  async function send(message: Message, before: Before): Promise<Message | null> {
    const done = () => setSending((all) => all.filter(({ id }) => id !== message.id));
    closeFailure();
    setSending((all) => [...all, message]);
    try {
      const saved = await whileSignedIn(deliver(message, before));
      // In one step, or the conversation would be without the message for a moment.
      flushSync(() => {
        if (saved) onSaved(saved, before);
        done();
      });
      return saved;
    } catch (error) {
      const why = whyNotSaved(error, lang, COPY[lang].failed);
      showFailure(isHere.current ? why : `${title}: ${why}`);
      done();
      return null;
    }
  }

  return { sending, send };
}

/** One with the same text, about the same patient, that has come after all that was there when it was sent. */
export function findArrived<Message extends Sent>(
  messages: Message[],
  isMine: (message: Message) => boolean,
  { body, patientId }: Message,
  lastId: Id,
): Message | undefined {
  const last = messages.findIndex(({ id }) => id === lastId);
  const isKnown = last >= 0 || !lastId;
  const isIt = (one: Message) => isMine(one) && one.body === body && one.patientId === patientId;
  return isKnown ? messages.slice(last + 1).find(isIt) : undefined;
}
