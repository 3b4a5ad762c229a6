// The names and colours of the notification types.
import type { NotificationType } from "../../../data/records/alerts.ts";
import { NOTIFY_BRIEF_TITLES } from "../../../data/tables/notify-detail.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import type { StaffTexts } from "../dictionary/en.ts";

const COLORS: Record<NotificationType, string> = {
  arrived: "var(--ok)",
  new_booking: "var(--info)",
  change: "var(--warn)",
  chat: "var(--accent-deep)",
  note: "var(--shared)",
  password: "var(--warn)",
  username: "var(--warn)",
};

export function notifTypeMeta(type: string, lang: Lang, t: StaffTexts): { label: string; color: string } {
  // The server may have newer types than this build of the app.
  if (!Object.hasOwn(COLORS, type)) return { label: type, color: "var(--ink-soft)" };
  const known = type as NotificationType;
  const labels: Partial<Record<NotificationType, string>> = {
    chat: t.notifChat,
    note: t.noteAnchorPrefix,
    password: t.notifPassword,
  };
  return { label: labels[known] ?? NOTIFY_BRIEF_TITLES[known][lang], color: COLORS[known] };
}
