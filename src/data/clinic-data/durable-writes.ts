// Writes that are not lost when there is no network or the server is in trouble. They wait on this device then, and the
// answer is provisional: new records have pending ids, decisions and arrivals are marked `queued`. Screens call these
// instead of the data source's methods.
import { approveRequestRaw, declineRequestRaw } from "../api/booking-decisions.ts";
import type { NewMessage } from "../api/clinic/alerts.ts";
import type { StockUse } from "../api/clinic/rooms-and-stock.ts";
import type { ClinicData } from "../api/clinic-source.ts";
import { writeThroughOp } from "../offline/writes/write-through.ts";
import type { ArrivalResult, Reservation } from "../records/bookings.ts";
import type { Regimen } from "../records/chart.ts";
import type { CommsMessage } from "../records/messages.ts";
import type { AddPatientResult, NewPatient } from "../records/patients.ts";
import type { Id, Iso } from "../records/session.ts";
import type { InventoryUsageEvent } from "../records/stock.ts";
import { refuseAfterSignOut } from "./until-sign-out.ts";

/** Nothing that a screen still saves for somebody who has signed out waits for the next person. */
async function writeFor<Answer>(
  data: ClinicData,
  ...write: Parameters<typeof writeThroughOp<Answer>>
): Promise<Answer> {
  refuseAfterSignOut(data, write[0]);
  return writeThroughOp(...write);
}

type DecidedRequest = { reservation: Reservation } | { reservation: null; queued: true };

/** `atAnyHour`: also when no dentist is at work then. */
export function approveRequestDurable(id: Id, atAnyHour = false): Promise<DecidedRequest> {
  const args = atAnyHour ? [id, true] : [id];
  return writeThroughOp<DecidedRequest>("booking:approve", args, async (known) => ({
    reservation: await approveRequestRaw(known, atAnyHour),
  }));
}

export function declineRequestDurable(id: Id, reason: string): Promise<DecidedRequest> {
  return writeThroughOp<DecidedRequest>("booking:decline", [id, reason], async (known) => ({
    reservation: await declineRequestRaw(known, reason),
  }));
}

/** For a booking of another day: the `booking`, and with `cameAt` its patient came on that day. */
export function markArrivedDurable(
  data: ClinicData,
  id: Id,
  { booking, cameAt }: { booking?: Reservation; cameAt?: Iso } = {},
): Promise<ArrivalResult | null> {
  const send: ClinicData["markArrived"] = (known, request) =>
    data.markArrived(known, { ...request, ...(cameAt && { pressedAt: cameAt }) });
  return writeFor(data, "arrival:markArrived", [id, undefined, cameAt, booking], send);
}

export function patchRegimenDurable(
  data: ClinicData,
  id: Id,
  changes: Parameters<ClinicData["patchRegimen"]>[1],
): Promise<Regimen | null> {
  return writeFor(data, "rx:patchRegimen", [id, changes], data.patchRegimen);
}

export function addPatientDurable(
  data: ClinicData,
  fields: NewPatient,
  options?: Parameters<ClinicData["addPatient"]>[1],
): Promise<AddPatientResult> {
  return writeFor(data, "patients:addPatient", [fields, options], data.addPatient);
}

export function reportInventoryUsageDurable(data: ClinicData, usage: StockUse): Promise<InventoryUsageEvent> {
  return writeFor(data, "inventory:reportUsage", [usage], data.reportInventoryUsage);
}

export function addCommsDurable(data: ClinicData, draft: NewMessage): Promise<CommsMessage> {
  return writeFor(data, "chat:addComms", [draft], data.addComms);
}
