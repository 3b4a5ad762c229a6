// People change the e-mail with which they sign in: once in 30 days.
import type { OwnSignIn } from "../../../src/data/records/administration.ts";
import type { Area, Platform } from "../../core/platform.ts";

const periodMs = 30 * 24 * 60 * 60_000;

export const ownEmail: Area = {
  name: "own-email",
  tables: `
    -- A change counts for 30 days.
    create table if not exists emailChanges (userId text not null, at text not null);
  `,
};

export function emailAllowance(
  { store, clock }: Platform,
  userId: string,
): Pick<OwnSignIn, "changesLeft" | "nextEditableAt"> {
  const last = store.get<{ at: string | null }>(
    "select max(at) as at from emailChanges where userId = ?",
    userId,
  );
  const next = last?.at ? Date.parse(last.at) + periodMs : 0;
  if (next <= clock.now()) return { changesLeft: 1, nextEditableAt: null };
  return { changesLeft: 0, nextEditableAt: new Date(next).toISOString() };
}
