// The writes that may wait for the network; every other one reaches the server or fails. A name with a colon names a
// replay lane and a function in it, a plain one a method of the staff data source.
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

export const WRITE_POLICY: Readonly<Record<string, WritePolicyEntry | undefined>> = {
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
};
