// Where staff write in a conversation. What they press Send for leaves the field at once, so that they can type on. It comes
// back if it can't be sent.
import type { ReactNode, Ref } from "react";
import type { Id } from "../../data/records/session.ts";
import { newClientRef } from "../../data/requests/client-ref.ts";
import { Composer, ReplyBar } from "../../kit/conversation/Composer.tsx";
import type { Marks } from "../../kit/marks.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";

/** The message that is being answered. */
export type Quoted = { id: Id; who: string; text: string };

export type Typed = { body: string; clientRef: string; quoted: Quoted | null };

export type ComposerTexts = { placeholder: string; sendLabel: string; sendMark: Marks };

type ThreadComposerProps = ComposerTexts & {
  quoted: Quoted | null;
  onQuote: (quoted: Quoted | null) => void;
  onCancelQuote: () => void;
  /** Answers whether it was sent. */
  onSend: (typed: Typed) => Promise<boolean>;
  isBusy: boolean;
  onFocus?: () => void;
  toggle?: ReactNode;
  panel?: ReactNode;
  ref: Ref<HTMLTextAreaElement>;
};

export function ThreadComposer({ quoted, onQuote, onCancelQuote, onSend, ...others }: ThreadComposerProps) {
  const { t } = useStaff();
  const [text, setText] = useDraft("text", "");
  /** The clinic may have it although no answer came. Sent again as it is, it arrives once. */
  const [failed, setFailed] = useDraft<Typed | null>("failed", null);

  async function send(): Promise<void> {
    const body = text.trim();
    const clientRef = failed?.body === body ? failed.clientRef : newClientRef();
    const typed = { body, clientRef, quoted };
    change("");
    onQuote(null);
    if (await onSend(typed)) return;
    setFailed(typed);
    setText((now) => [body, now].filter(Boolean).join("\n"));
    if (quoted) onQuote(quoted);
  }

  function change(next: string): void {
    setText(next);
    if (!next.trim()) setFailed(null);
  }

  return (
    <Composer
      {...others}
      value={text}
      onChange={change}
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
