// The owner gives somebody a new password, which is shown once. For one of their own they need the present one: otherwise
// whoever finds their page open would be the owner from then on.
import type { Area } from "../../core/platform.ts";
import { Refusal, refused } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { changePassword } from "../../identity/accounts.ts";
import { drawPassword, hashPassword } from "../../identity/passwords.ts";
import { withdrawRequest } from "./password-requests.ts";
import { type PresentPassword, readPresentPassword, whyUnproven } from "./present-password.ts";
import { journalSeat, seatOf, userOf } from "./seats.ts";
import { owner, type Staff, staffRoutes } from "./staff-access.ts";

export const passwordReset: Area = {
  name: "password-reset",
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/seats/:id/reset-credential", resetPassword, {
      // With the new password, an operator could work in that person's name.
      may: (staff) => owner(staff) && staff.operatorEmail === null,
      async prepare(call) {
        const password = drawPassword();
        const passwordHash = await hashPassword(password);
        return { password, passwordHash, present: await readPresentPassword(call) };
      },
    });
  },
};

type Prepared = { password: string; passwordHash: string; present: PresentPassword };

function resetPassword(
  call: Call<Staff, "/api/staff/seats/:id/reset-credential">,
  { password, passwordHash, present }: Prepared,
): { password: string } | Response {
  const { platform, who, path } = call;
  const seat = seatOf(platform, who.clinicId, path.id);
  const userId = userOf(platform, seat.id);
  if (!userId || !seat.linked) throw new Refusal(409, "not_linked");
  const isOwn = userId === who.access.userId;
  const reason = isOwn && whyUnproven(call, present);
  if (reason) return refused(400, reason).answer();
  // They go on working on this device.
  changePassword(platform, userId, passwordHash, isOwn ? who.access.sessionId : undefined);
  withdrawRequest(platform, userId);
  journalSeat(call, "staff.password_reset", seat.id);
  return { password };
}
