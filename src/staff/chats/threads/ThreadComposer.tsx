// Where staff write in a conversation. What they press Send for leaves the field at once, so that they can type on. It comes
// back if it can't be sent.
import { type ReactNode, type Ref, useEffect } from "react";
import type { Id } from "../../../data/records/session.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { newWords } from "../../../data/tables/new-words.ts";
import { Composer, ReplyBar } from "../../../kit/conversation/Composer.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { isWritten, useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    arrived: "Your message has arrived",
    rest: "Your first message had arrived. What you wrote since is still in the field.",
  },
  ar: {
    arrived: "وصلت رسالتك",
    rest: "رسالتك الأولى كانت قد وصلت. ما كتبته بعدها ما زال في الحقل ولم يُرسَل.",
  },
};

/** The message that is being answered. */
export type Quoted = { id: Id; who: string; text: string };

export type Typed = {
  body: string;
  clientRef: string;
  quoted: Quoted | null;
  /** The last message of the conversation when it was first sent, or "". */
  lastId: Id;
};

export type ComposerTexts = { placeholder: string; sendLabel: string; sendMark: Marks };

type ThreadComposerProps = ComposerTexts & {
  quoted: Quoted | null;
  onQuote: (quoted: Quoted | null) => void;
  onCancelQuote: () => void;
  lastId: Id;
  /** Answers the text that the clinic has now, or null. */
  onSend: (typed: Typed) => Promise<string | null>;
  /** Whether the conversation shows it. */
  hasArrived: (typed: Typed) => boolean;
  isBusy: boolean;
  onFocus?: () => void;
  toggle?: ReactNode;
  panel?: ReactNode;
  ref: Ref<HTMLTextAreaElement>;
};

export function ThreadComposer(props: ThreadComposerProps) {
  const { quoted, onQuote, onCancelQuote, lastId, onSend, hasArrived, ...others } = props;
  const { t, lang, showToast, showFailure } = useStaff();
  const [text, setText] = useDraft("text", "", isWritten);
  /**
   * The clinic may have it although no answer came, or get it late. So the next message goes under the same name, whatever
   * was changed: the clinic keeps the first one that arrives.
   */
  const [failed, setFailed] = useDraft<Typed | null>("failed", null);

  async function send(): Promise<void> {
    const { clientRef, lastId: last } = failed ?? { clientRef: newClientRef(), lastId };
    const typed = { body: text.trim(), clientRef, quoted, lastId: last };
    setText("");
    setFailed(null);
    onQuote(null);
    const arrived = await onSend(typed);
    const rest = arrived === null ? typed.body : newWords(typed.body, arrived);
    if (arrived === null) setFailed(typed);
    else if (rest) showFailure(COPY[lang].rest);
    if (!rest) return;
    setText((now) => [rest, now].filter(Boolean).join("\n"));
    if (quoted) onQuote(quoted);
  }

  function type(next: string): void {
    setText(next);
    if (!next.trim()) setFailed(null);
  }

  // The conversation is read again whenever somebody comes back to it.
  const isLate = failed !== null && hasArrived(failed);
  useEffect(() => {
    if (!isLate) return;
    const rest = newWords(text.trim(), failed.body);
    setText(rest);
    setFailed(null);
    if (rest) return showFailure(COPY[lang].rest);
    onQuote(null);
    showToast(COPY[lang].arrived);
  }, [isLate, failed, text, setText, setFailed, onQuote, showToast, showFailure, lang]);

  return (
    <Composer
      {...others}
      value={text}
      onChange={type}
      onSend={() => void send()}
      replyBar={
        quoted && (
          <ReplyBar
            label={t.chatReplyingTo}
            who={quoted.who}
            text={quoted.text}
            cancelLabel={t.chatReplyCancel}
            onCancel={onCancelQuote}
          />
        )
      }
    />
  );
}
