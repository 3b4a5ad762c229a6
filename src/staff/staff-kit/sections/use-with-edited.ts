import { useRef } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { Id } from "../../../data/records/session.ts";

/**
 * The records of a list, with the one that somebody is writing in even if a colleague has deleted it meanwhile: what is typed
 * doesn't vanish, and whoever saves it reads that it can't be saved.
 */
export function useWithEdited<Item extends { id: Id }>(items: Item[], edited: Id | undefined): Item[] {
  const last = useRef(items);
  const place = last.current.findIndex(({ id }) => id === edited);
  const item = last.current[place];
  // A record that was added without a network isn't gone, but gets another id.
  const isGone = item && !isPendingId(item.id) && !items.some(({ id }) => id === edited);
  last.current = isGone ? [...items.slice(0, place), item, ...items.slice(place)] : items;
  return last.current;
}
