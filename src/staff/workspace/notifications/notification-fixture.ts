/*
 * Builds a complete notification for tests, by default unread, unpinned and not urgent; `given` is
 * spread last, so its fields win over the defaults.
 */
import type { Notification } from "../../../data/records/alerts.ts";

export function notification(id: string, given: Partial<Notification> = {}): Notification {
  return {
    id,
    type: "arrived",
    body: `About ${id}`,
    ref: "r1",
    toStaffId: "s1",
    audience: "direct",
    recipients: [],
    urgent: false,
    createdAt: "2026-03-09T08:00:00.000Z",
    readAt: null,
    doneAt: null,
    doneBy: null,
    pinned: false,
    ...given,
  };
}
