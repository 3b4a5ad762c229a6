/*
 * Draws the form for one reply. The text and the busy state belong to `reply`, which the drawer
 * holds, so both outlast this form when its row moves or the drawer closes.
 */
import type { FormEvent } from "react";
import type { Notification } from "../../../data/records/alerts.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./ReplyBox.module.css";
import type { Reply } from "./use-reply.ts";

export function ReplyBox({ n, reply }: { n: Notification; reply: Reply }) {
  const { t } = useStaff();
  // Enter and the button both end here. Without `preventDefault` the browser would submit the form
  // itself and load a page.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void reply.send(n);
  };
  // A box that is built anew with text in it doesn't take the focus.
  return (
    <form className={styles.box} onSubmit={submit}>
      <input
        data-field=""
        {...AUTO_DIR}
        // biome-ignore lint/a11y/noAutofocus: the person has just asked to write
        autoFocus={reply.text === ""}
        enterKeyHint="send"
        autoComplete="off"
        aria-label={t.notifReplyPh}
        placeholder={t.notifReplyPh}
        value={reply.text}
        readOnly={reply.busy}
        onChange={(event) => reply.setText(event.target.value)}
        data-notif-reply-input=""
      />
      <button
        type="submit"
        data-btn="solid"
        aria-label={t.notifReply}
        // `disabled` would take the focus away.
        aria-disabled={reply.busy}
        data-notif-reply-send=""
      >
        <Icon name="send" />
      </button>
    </form>
  );
}
