// Where an alert leads that says so itself. The booking or note of another one has to be looked up first.
import { isToOneColleague, type Notification } from "../records/alerts.ts";

export type AlertLink = { kind: "chat" | "profile" | "requests"; path: string };

type Linked = Pick<Notification, "type" | "ref" | "refKind" | "toStaffId" | "audience">;

export function alertLink(alert: Linked): AlertLink | null {
  if (alert.refKind === "patient") return { kind: "profile", path: `/app/profiles/${alert.ref}` };
  if (isToOneColleague(alert)) return { kind: "chat", path: `/app/chats?thread=team:${alert.toStaffId}` };
  if (alert.type === "username") return { kind: "requests", path: "/app/settings?section=team" };
  return null;
}
