// The drawer has one reply box at a time. It keeps its text until that is sent or another box is opened.
import { useCallback, useMemo, useState } from "react";
import { addCommsDurable } from "../../../data/clinic-data/durable-writes.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { isUnsent } from "../../../data/requests/request-errors.ts";
import { isWritten, useWarnWhileOpen } from "../drafts.tsx";
import { useFormReference, whyNotSaved } from "../form-reference.ts";
import { useStaff } from "../staff-context.tsx";
import { useGuardedWrite } from "../use-guarded-write.ts";

const COPY = {
  en: {
    sent: "Reply sent",
    failed: "Could not send the reply",
    unsent: "Could not send the reply — not recorded, not queued; try again when the connection is back",
  },
  ar: {
    sent: "تم إرسال الرد",
    failed: "تعذّر إرسال الرد",
    unsent: "تعذّر إرسال الرد — لم يُسجَّل ولن يُرسَل لاحقًا، أعد المحاولة عند عودة الاتصال",
  },
};

export type Reply = ReturnType<typeof useReply>;

export function useReply() {
  const { db, lang, t, refreshNotifications, showToast } = useStaff();
  const [openId, setOpenId] = useState<string | null>(null);
  const [text, setText] = useState("");
  const reference = useFormReference(text === "");
  const { busy, save } = useGuardedWrite();
  // The device keeps what is being sent.
  useWarnWhileOpen(isWritten(text) && !busy, t.notifications);

  /** Does nothing while a reply is being sent, because its text is needed if that fails. */
  const toggle = useCallback(
    (id: string) => {
      if (busy) return;
      setOpenId((open) => (open === id ? null : id));
      setText("");
    },
    [busy],
  );

  const send = useCallback(
    async ({ id, toStaffId }: Notification) => {
      const body = text.trim();
      if (!body) return;
      const message = { audience: "direct" as const, toId: toStaffId, ref: id, body };
      const isSent = await save(
        () => reference.save(message, (sent) => addCommsDurable(db, sent)),
        (error) => (isUnsent(error) ? COPY[lang].unsent : whyNotSaved(error, lang, COPY[lang].failed)),
      );
      if (!isSent) return;
      setOpenId(null);
      setText("");
      void refreshNotifications();
      showToast(COPY[lang].sent);
    },
    [save, text, reference, db, lang, refreshNotifications, showToast],
  );

  // The same object until something changes here: the row with the reply box doesn't render for other notifications.
  return useMemo(() => ({ openId, text, setText, busy, toggle, send }), [openId, text, busy, toggle, send]);
}
