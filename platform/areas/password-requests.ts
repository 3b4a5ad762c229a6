// Password changes that wait for the owner, and the owner's own, which a colleague decides.
import type { Area } from "../core/platform.ts";

export const passwordRequests: Area = {
  name: "password-requests",
  tables: `
    create table if not exists passwordRequests (
      id text primary key, clinicId text not null references clinics (id), requesterKind text not null,
      requesterStaffId text, requesterLabel text not null, passwordHash text, status text not null,
      createdAt text not null, decidedBy text, archivedAt text
    );
  `,
};
