// Every visit has an entry in the ledger and is an invoice, so the three change together once the clinic has added or
// deleted one.
import type { Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { notifyLedgerChanged } from "./notify-ledger-changed.ts";
import type { Ledger } from "./use-mx-editor.ts";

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
}
