// The items of the home's attention panel in their order, and how repeated alerts are folded into one row.
import { isWarning, type Notification } from "../../../data/records/alerts.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Note } from "../../../data/records/chart.ts";

export type HomeAttentionItem =
  | { kind: "note"; note: Note }
  | { kind: "overdue" | "no_show"; booking: Reservation }
  | { kind: "alert"; alert: Notification };

/** A row of the panel. */
export type HomeAttentionGroup = {
  key: string;
  /** The first of the group. */
  item: HomeAttentionItem;
  /** For alerts: all that say the same. Otherwise empty. */
  members: Notification[];
};

type Sources = {
  notes: Note[];
  overdue: Reservation[];
  noShows: Reservation[];
  notifications: Notification[];
};

export function homeAttentionItems(sources: Sources): HomeAttentionItem[] {
  const alerts = sources.notifications
    .filter(({ urgent, readAt }) => urgent && !readAt)
    .map((alert) => ({ kind: "alert" as const, alert }));
  return [
    ...alerts.filter(warns),
    ...sources.notes.map((note) => ({ kind: "note" as const, note })),
    ...sources.overdue.map((booking) => ({ kind: "overdue" as const, booking })),
    ...sources.noShows.map((booking) => ({ kind: "no_show" as const, booking })),
    ...alerts.filter((item) => !warns(item)),
  ];
}

export const warns = (item: HomeAttentionItem): boolean => item.kind === "alert" && isWarning(item.alert);

/** Alerts of the same type and text share one row, at the place of the first. */
export function groupHomeAttention(items: HomeAttentionItem[]): HomeAttentionGroup[] {
  const groups: HomeAttentionGroup[] = [];
  const alerts = new Map<string, Notification[]>();
  for (const item of items) {
    if (item.kind !== "alert") {
      groups.push({ key: keyOf(item), item, members: [] });
      continue;
    }
    const { type, body, writer } = item.alert;
    const message = `${type} ${writer ?? ""} ${body ?? ""}`;
    const members = alerts.get(message);
    if (members) {
      members.push(item.alert);
      continue;
    }
    const opened = [item.alert];
    alerts.set(message, opened);
    groups.push({ key: keyOf(item), item, members: opened });
  }
  return groups;
}

export const alertKey = ({ id }: Notification): string => `n-${id}`;

function keyOf(item: HomeAttentionItem): string {
  if (item.kind === "note") return `note-${item.note.id}`;
  if (item.kind === "alert") return alertKey(item.alert);
  return `r-${item.booking.id}-${item.kind}`;
}
