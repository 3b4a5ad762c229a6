// Tells the sign-in pages which seat the signed-in person has in a clinic.
import type { Hono } from "hono";
import type { Platform } from "../core/platform.ts";
import { closeSwitches } from "../identity/operator.ts";
import { effectiveSeat, ownSeat } from "../identity/people.ts";
import { accountRoutes } from "./requests.ts";

export function profileRoutes(service: Hono, platform: Platform): void {
  const routes = accountRoutes(service, platform);

  routes.get("/staff-profiles", ({ who, query }) => {
    // People see only their own row.
    const seat = query.get("user_id") === who.userId ? ownSeat(platform, who.userId) : undefined;
    return seat ? [{ id: seat.id }] : [];
  });

  routes.post("/rpc/effective_staff_profile", ({ who }) => {
    const seat = effectiveSeat(platform, who.userId);
    return seat ? [{ id: seat.id, role: seat.role }] : [];
  });

  routes.post("/rpc/superadmin_exit", ({ who }) => ({ closed: closeSwitches(platform, who.userId) }));
}
