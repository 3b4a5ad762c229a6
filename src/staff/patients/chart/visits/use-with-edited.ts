import { useRef } from "react";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { Visit } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";

/**
 * The visits, with the one that somebody is writing about even if a colleague has deleted it meanwhile: what is typed doesn't
 * vanish, and whoever saves it reads that it can't be saved.
 */
export function useWithEdited(visits: Visit[], edited: Id | undefined): Visit[] {
  const last = useRef(visits);
  const place = last.current.findIndex(({ id }) => id === edited);
  const visit = last.current[place];
  // A visit that was added without a network isn't gone, but gets another id.
  const isGone = visit && !isPendingId(visit.id) && !visits.some(({ id }) => id === edited);
  last.current = isGone ? [...visits.slice(0, place), visit, ...visits.slice(place)] : visits;
  return last.current;
}
