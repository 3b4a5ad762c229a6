// The writes that may wait for the network; every other one reaches the server or fails. A plain name is a method of
// the staff data source, one with a colon stands in the table of `replay-lanes.ts`.
import type { ClinicData } from "../../api/clinic-source.ts";
import { markNotificationDone, markNotificationPinned, markNotificationRead } from "./policy/alerts.ts";
import { approveRequest, declineRequest, markArrived } from "./policy/bookings.ts";
import type { WritePolicyEntry } from "./policy/entry.ts";
import { addMxItem, removeMxItem, updateMxItem } from "./policy/ledger.ts";
import { addComms } from "./policy/messages.ts";
import { addAnnotation } from "./policy/notes.ts";
import { addPatient, updatePatient } from "./policy/patients.ts";
import { createPayment } from "./policy/payments.ts";
import { patchRegimen } from "./policy/prescriptions.ts";
import { reportUsage } from "./policy/stock.ts";
import { clearTooth, putTooth } from "./policy/teeth.ts";
import type { LaneWrite } from "./replay-lanes.ts";

type Policy = { [Name in keyof ClinicData]?: WritePolicyEntry } & Record<LaneWrite, WritePolicyEntry>;

const POLICY = {
  addAnnotation,
  putTooth,
  clearTooth,
  updatePatient,
  markNotificationRead,
  markNotificationDone,
  markNotificationPinned,
  addMxItem,
  updateMxItem,
  removeMxItem,
  "booking:approve": approveRequest,
  "booking:decline": declineRequest,
  "arrival:markArrived": markArrived,
  "patients:addPatient": addPatient,
  "rx:patchRegimen": patchRegimen,
  "inventory:reportUsage": reportUsage,
  "chat:addComms": addComms,
  "invoice:createPayment": createPayment,
} satisfies Policy;

export type WaitingWrite = keyof typeof POLICY;

/** Any name may be looked up, because the queue may hold operations of an older version. */
export const WRITE_POLICY: Readonly<Record<string, WritePolicyEntry | undefined>> = POLICY;
