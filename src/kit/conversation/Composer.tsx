// Where a message is written: Enter sends it, Shift and Enter begin a new line.

import type { CSSProperties, KeyboardEvent, ReactNode, Ref } from "react";
import { beginningOf } from "../../data/tables/message-length.ts";
import { AutoGrowTextarea } from "../AutoGrowTextarea.tsx";
import { Icon } from "../Icon.tsx";
import type { Marks } from "../marks.ts";
import styles from "./Composer.module.css";
import { sendOnEnter } from "./send-on-enter.ts";

type ComposerProps = {
  value: string;
  onChange: (text: string) => void;
  /** Somebody begins to write. */
  onFocus?: () => void;
  /** Called only when there is a text. */
  onSend: () => void;
  /** Nothing can be sent for the moment, but somebody can type on. */
  isBusy?: boolean;
  placeholder: string;
  sendLabel: string;
  /** On the send button. */
  sendMark?: Marks;
  /** Over the field: the message that is being answered. */
  replyBar?: ReactNode;
  /** Before the field, such as the button for tags. */
  toggle?: ReactNode;
  /** Under the field. */
  panel?: ReactNode;
  /** Of the field. */
  ref?: Ref<HTMLTextAreaElement>;
  /** In characters, as browsers count them. */
  maxLength?: number;
  /** Shift and Enter do nothing. */
  hasNoBreaks?: boolean;
  /** In place of the arrow on the send button. */
  sendFace?: ReactNode;
  /** Where the app's fields and buttons have a look of their own. */
  looks?: { field: CSSProperties; send: CSSProperties };
};

export function Composer(props: ComposerProps) {
  const { value, onChange, onSend, isBusy = false, placeholder, sendLabel, sendMark, ref } = props;
  const { maxLength, hasNoBreaks, sendFace, looks } = props;
  const maySend = !isBusy && value.trim() !== "";

  function send(): void {
    if (maySend) onSend();
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (hasNoBreaks && event.key === "Enter" && event.shiftKey) event.preventDefault();
    else sendOnEnter(send)(event);
  }

  return (
    <div className={styles.composer}>
      {props.replyBar}
      <div className={styles.line}>
        {props.toggle}
        <AutoGrowTextarea
          ref={ref}
          data-field=""
          dir="auto"
          maxHeight={120}
          maxLength={maxLength}
          style={looks?.field}
          enterKeyHint="send"
          aria-label={placeholder}
          placeholder={placeholder}
          value={value}
          onFocus={props.onFocus}
          onChange={(event) => onChange(event.target.value)}
          onKeyDown={onKeyDown}
        />
        <button
          type="button"
          data-btn="solid"
          className={sendFace ? undefined : styles.send}
          style={looks?.send}
          aria-label={sendLabel}
          // `disabled` would take the focus away when the message has gone.
          aria-disabled={!maySend}
          aria-busy={isBusy}
          // The focus stays in the field, and so does a phone's keyboard.
          onMouseDown={(event) => event.preventDefault()}
          onClick={send}
          {...sendMark}
        >
          {sendFace ?? <Icon name="send" />}
        </button>
      </div>
      {props.panel}
    </div>
  );
}

type ReplyBarProps = { label: string; who: string; text: string; cancelLabel: string; onCancel: () => void };

export function ReplyBar({ label, who, text, cancelLabel, onCancel }: ReplyBarProps) {
  return (
    <div className={styles.replyBar} data-reply-bar="">
      <p>
        <b>
          {label}
          {who && (
            <>
              {" · "}
              <bdi>{who}</bdi>
            </>
          )}
        </b>
        <span dir="auto">{beginningOf(text)}</span>
      </p>
      <button type="button" aria-label={cancelLabel} onClick={onCancel} data-reply-cancel="">
        <Icon name="cross" />
      </button>
    </div>
  );
}
