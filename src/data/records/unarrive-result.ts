import type { Id } from "./session.ts";

/** The answer of taking back a patient's arrival. */
export type UnarriveResult =
  | {
      ok: true;
      /** The booking's status afterwards. */
      status: string;
      /** The booking had not arrived: nothing changed. */
      noop: boolean;
      archivedVisits: number;
      /** Earlier versions of the platform don't name it. */
      archivedVisitId?: Id;
    }
  | {
      ok: false;
      /** "visit_has_data" when the visit that the arrival opened is already in use. */
      reason: string;
      blockedBy?: "payments" | "mx_items" | "rx" | "invoice_no" | "visit_closed" | "clinical_notes";
    };
