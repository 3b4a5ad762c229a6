// The alerts about notes, and which notes they say are done.
import type { Notification } from "../records/alerts.ts";
import type { Id } from "../records/session.ts";

/** Null when the alert doesn't say which note it is about. */
export function noteIdOf({ ref, refKind, refAnnotationId }: Notification): Id | null {
  if (!refKind) return ref || null;
  return refKind === "unknown" ? null : refAnnotationId || null;
}

/** `unknown` counts the done alerts whose note is not known any more. */
export function doneNotes(alerts: Notification[]): { ids: Set<Id>; unknown: number } {
  const done = alerts.filter(({ type, doneAt }) => type === "note" && doneAt);
  return {
    ids: new Set(done.flatMap((alert) => noteIdOf(alert) ?? [])),
    unknown: done.filter(({ refKind }) => refKind === "unknown").length,
  };
}
