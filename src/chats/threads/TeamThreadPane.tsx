// The conversation of all staff, or the one with a colleague. Messages can be about a patient, belong to a topic, and be urgent.
import type { Id } from "../../data/records/session.ts";
import type { Chats } from "../use-chats.ts";

type TeamThreadPaneProps = {
  /** Null: the conversation of all staff. */
  colleagueId: Id | null;
  chats: Chats;
};

export function TeamThreadPane(_props: TeamThreadPaneProps) {
  return null;
}
