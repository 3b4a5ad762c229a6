// One message: its bubble on the side of whoever wrote it, and what it quotes.

import type { ReactNode } from "react";
import { beginningOf } from "../../data/tables/message-length.ts";
import { Icon } from "../Icon.tsx";
import styles from "./Message.module.css";
import { MessageText } from "./MessageText.tsx";

type MessageProps = {
  /** Written by the side that reads it. */
  isMine?: boolean;
  isUrgent?: boolean;
  /** Over the bubble: who wrote it. */
  who?: string;
  quote?: ReactNode;
  tags?: ReactNode;
  text: string;
  /** The button that shows the rest of a very long text. */
  more: string;
  /** Under the bubble, such as the time. */
  note: ReactNode;
  /** After the note: what one can do with the message. */
  children?: ReactNode;
};

export function Message({ isMine, isUrgent, who, quote, tags, text, more, note, children }: MessageProps) {
  return (
    <div className={styles.message} data-mine={isMine || undefined}>
      {who && (
        <bdi dir="auto" className={styles.who}>
          {who}
        </bdi>
      )}
      <div className={styles.bubble} data-urgent={isUrgent || undefined}>
        {quote}
        {tags && <div className={styles.tags}>{tags}</div>}
        <MessageText text={text} more={more} />
      </div>
      <div className={styles.foot}>
        <span>{note}</span>
        {children}
      </div>
    </div>
  );
}

type TagChipProps = { tone?: "default" | "danger" | "accent"; children: ReactNode };

export const TagChip = ({ tone = "default", children }: TagChipProps) => (
  <span className={styles.chip} data-tone={tone}>
    {children}
  </span>
);

type QuoteProps = {
  who: string;
  text: string;
  /** Shown for an empty name or text, such as those of a message that is gone. */
  missing: string;
  /** Without it the quote can't be pressed. */
  onJump?: () => void;
};

export function Quote({ who, text, missing, onJump }: QuoteProps) {
  const lines = (
    <>
      <b dir="auto">{who || missing}</b>
      <span dir="auto">{beginningOf(text) || missing}</span>
    </>
  );
  if (!onJump) {
    return (
      <div className={styles.quote} data-msg-quote="">
        {lines}
      </div>
    );
  }
  return (
    <button type="button" className={styles.quote} onClick={onJump} data-msg-quote="">
      {lines}
    </button>
  );
}

export const ReplyButton = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <button type="button" className={styles.reply} onClick={onClick} data-msg-reply="">
    <Icon name="reply" />
    {label}
  </button>
);
