// One message: its bubble on the side of whoever wrote it, and what it quotes.
import type { ReactNode } from "react";
import type { Marks } from "../marks.ts";

type MessageRowProps = {
  id: string;
  /** "end" is the side of whoever reads. */
  align: "start" | "end";
  isMarked?: boolean;
  /** In percent of the column. */
  maxWidth?: number;
  children: ReactNode;
};

export function MessageRow(_props: MessageRowProps) {
  return null;
}

type MessageBubbleProps = { isMine?: boolean; isUrgent?: boolean; isMarked?: boolean; children: ReactNode };

export function MessageBubble(_props: MessageBubbleProps) {
  return null;
}

type TagChipProps = {
  tone?: "default" | "danger" | "info" | "accent";
  isOnMine?: boolean;
  children: ReactNode;
};

export function TagChip(_props: TagChipProps) {
  return null;
}

type QuoteProps = {
  who: string;
  text: string;
  /** Shown for an empty name or text, such as those of a message that is gone. */
  missing: string;
  /** Without it the quote can't be pressed. */
  onJump?: () => void;
};

export function Quote(_props: QuoteProps) {
  return null;
}

type ReplyButtonProps = Marks & { label: string; onClick: () => void };

export function ReplyButton(_props: ReplyButtonProps) {
  return null;
}
