// Every visit has an entry in the ledger and is an invoice, so the three change together once the clinic has added or
// deleted one.
import { useEffect, useEffectEvent } from "react";
import type { Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { notifyLedgerChanged } from "./notify-ledger-changed.ts";
import type { Ledger } from "./use-mx-editor.ts";

const listeners = new Set<(deletedId: Id) => void>();

/** Whoever deletes a visit, in whichever card, also deletes what they were writing in it: `forget` is called with its id. */
export function useDeletedVisits(forget: (deletedId: Id) => void): void {
  const latest = useEffectEvent(forget);
  useEffect(() => {
    const listener = (deletedId: Id) => latest(deletedId);
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, []);
}

export function showAddedVisit({ patientId, visits, mx }: Ledger, added: Visit): void {
  visits.change((now) => [added, ...now.filter(({ id }) => id !== added.id)]);
  // A device without a network can add lines only to visits that are in its ledger.
  mx.change((now) => ({ [added.id]: { procedures: [], drugs: [] }, ...now }));
  notifyLedgerChanged(patientId);
}

export function hideDeletedVisit({ patientId, visits, mx }: Ledger, deletedId: Id): void {
  visits.change((now) => now.filter(({ id }) => id !== deletedId));
  mx.change(({ [deletedId]: _deleted, ...others }) => others);
  notifyLedgerChanged(patientId, (now) => now.filter(({ visitId }) => visitId !== deletedId));
  for (const forget of listeners) forget(deletedId);
}
