// Where a message is written: Enter sends it, Shift and Enter begin a new line.
import type { ReactNode } from "react";
import type { Marks } from "../marks.ts";

type ComposerProps = {
  value: string;
  onChange: (text: string) => void;
  onSend: () => void;
  placeholder: string;
  sendLabel: string;
  /** On the send button. */
  sendMark: Marks;
  disabled?: boolean;
  /** Over the field: the message that is being answered. */
  replyBar?: ReactNode;
  /** Before the field, such as the button for tags. */
  toggle?: ReactNode;
  /** Under the field. */
  panel?: ReactNode;
};

export function Composer(_props: ComposerProps) {
  return null;
}

type ReplyBarProps = { label: string; who: string; text: string; cancelLabel: string; onCancel: () => void };

export function ReplyBar(_props: ReplyBarProps) {
  return null;
}
