// People change the e-mail with which they sign in.
import type { Area } from "../../core/platform.ts";

export const ownEmail: Area = {
  name: "own-email",
  tables: `
    -- A change counts for 30 days.
    create table if not exists emailChanges (userId text not null, at text not null);
  `,
};
