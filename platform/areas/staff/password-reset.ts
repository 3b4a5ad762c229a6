// The owner gives somebody a new password, which is shown once.
import type { Area } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { changePassword } from "../../identity/accounts.ts";
import { drawPassword, hashPassword } from "../../identity/passwords.ts";
import { withdrawRequest } from "./password-requests.ts";
import { journalSeat, seatOf, userOf } from "./seats.ts";
import { owner, type Staff, staffRoutes } from "./staff-access.ts";

export const passwordReset: Area = {
  name: "password-reset",
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/seats/:id/reset-credential", resetPassword, {
      // With the new password, an operator could work in that person's name.
      may: (staff) => owner(staff) && staff.operatorEmail === null,
      async prepare() {
        const password = drawPassword();
        return { password, passwordHash: await hashPassword(password) };
      },
    });
  },
};

type DrawnPassword = { password: string; passwordHash: string };

function resetPassword(
  call: Call<Staff, "/api/staff/seats/:id/reset-credential">,
  { password, passwordHash }: DrawnPassword,
): { password: string } {
  const { platform, who, path } = call;
  const seat = seatOf(platform, who.clinicId, path.id);
  const userId = userOf(platform, seat.id);
  if (!userId || !seat.linked) throw new Refusal(409, "not_linked");
  // Owners who reset their own password go on working on this device.
  const keptSession = userId === who.access.userId ? who.access.sessionId : undefined;
  changePassword(platform, userId, passwordHash, keptSession);
  withdrawRequest(platform, userId);
  journalSeat(call, "staff.password_reset", seat.id);
  return { password };
}
