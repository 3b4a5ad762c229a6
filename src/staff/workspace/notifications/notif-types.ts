// The names and colours of the notification types.
import { type Notification, type NotificationType, WRITTEN_TYPES } from "../../../data/records/alerts.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import type { StaffTexts } from "../dictionary/en.ts";

const COPY = {
  en: { arrived: "Arrived", new_booking: "New booking", change: "Change" },
  ar: { arrived: "وصول", new_booking: "حجز جديد", change: "تغيير" },
};

type Meta = { label: string; color: string };

export function notifTypeMeta(type: string, lang: Lang, t: StaffTexts): Meta {
  const { arrived, new_booking, change } = COPY[lang];
  const metas: Record<NotificationType, Meta> = {
    arrived: { label: arrived, color: "var(--ok)" },
    new_booking: { label: new_booking, color: "var(--info)" },
    change: { label: change, color: "var(--warn)" },
    chat: { label: t.notifChat, color: "var(--accent-deep)" },
    note: { label: t.noteAnchorPrefix, color: "var(--shared)" },
    password: { label: t.notifPassword, color: "var(--warn)" },
  };
  // The server may have newer types than this build of the app.
  return Object.hasOwn(metas, type)
    ? metas[type as NotificationType]
    : { label: type, color: "var(--ink-soft)" };
}

/** The colleague who wrote the message or the note. Other notifications have no sender. */
export const senderOf = ({ type, toStaffId }: Notification): string | null =>
  WRITTEN_TYPES.includes(type) ? toStaffId : null;
