// Patients who forgot the username of the patient app and asked the clinic for it.
import type { UsernameRestoreRequest } from "../../../src/data/records/administration.ts";
import type { Area } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import type { Call } from "../../core/route.ts";
import { desk, type Staff, staffRoutes } from "../staff/staff-access.ts";

const requests = new Records<UsernameRestoreRequest>("usernameRequests", [
  "id",
  "status",
  "phone",
  "patientId",
  "createdAt",
]);

export const usernameRequests: Area = {
  name: "username-requests",
  tables: `
    create table if not exists usernameRequests (
      id text primary key, clinicId text not null references clinics (id), patientId text references patients (id),
      phone text not null, status text not null, createdAt text not null, resolvedAt text, resolvedBy text,
      archivedAt text
    );
    create index if not exists usernameRequestsOfPatient on usernameRequests (patientId);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/username-requests", (call) => requests.listOfClinic(call), { may: desk });
    staff.post("/api/staff/username-requests/:id/resolve", resolve, { may: desk });
  },
};

/** A colleague may have done it already. Then it stays theirs. */
function resolve(call: Call<Staff, "/api/staff/username-requests/:id/resolve">): UsernameRestoreRequest {
  const { platform, who, path } = call;
  const request = requests.own(call, path.id);
  if (request.status === "resolved") return request;
  const resolvedAt = platform.clock.iso();
  platform.store.update("usernameRequests", path.id, {
    status: "resolved",
    resolvedAt,
    resolvedBy: who.seatId,
  });
  return requests.made(call, path.id);
}
