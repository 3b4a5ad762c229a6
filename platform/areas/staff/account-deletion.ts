// People leave the clinic's workspace for good. Their clinical records stay with the clinic.
import { LONGEST_DELETION_REASON } from "../../../src/data/records/administration.ts";
import { flag, optional, readFields, text } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { liveSeats } from "../../identity/people.ts";
import { ownerOf, raiseAlert } from "../alerts/alerts.ts";
import { seatInAlert } from "./activity.ts";
import { revoke } from "./seats.ts";
import { type Staff, staffRoutes } from "./staff-access.ts";

/**
 * The handler acts for the person who is signed in: it takes the seat from the session, never from
 * the body.
 */
export const accountDeletion: Area = {
  name: "account-deletion",
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/account/delete", deleteAccount, {
      // An operator in somebody's seat must not end that person's work here.
      may: ({ operatorEmail }) => operatorEmail === null,
    });
  },
};

function deleteAccount(call: Call<Staff>): { ok: true } {
  const { platform, who } = call;
  const { confirm, reason } = readFields(call.body, {
    confirm: flag,
    reason: optional(text(LONGEST_DELETION_REASON), ""),
  });
  // Without a true confirm nothing has been written yet, as both the revoke and the alert come
  // after this.
  if (!confirm) throw badRequest("confirm");
  revoke(call, who.seatId);
  // The name is looked up by seat id alone, without regard to archivedAt. A reason of spaces trims
  // to nothing and is filtered out, so the body ends without a stray separator.
  const facts = [seatInAlert(platform, who.seatId), "حذف الحساب", "account deleted", reason.trim()];
  // When an owner leaves, the live seats are listed as recipients; for others that list is empty
  // and toStaffId alone names the owner.
  raiseAlert(platform, who.clinicId, who.seatId, {
    type: "change",
    body: facts.filter(Boolean).join(" · "),
    ref: who.seatId,
    toStaffId: ownerOf(platform, who.clinicId),
    audience: "direct",
    recipients: who.isOwner ? liveSeats(platform, who.clinicId).map(({ id }) => id) : [],
  });
  return { ok: true };
}
